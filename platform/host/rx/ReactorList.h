// Lists of reactors that stay sound while reactors come and go, also in the middle of a notice and at an unload.
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

class XoReactorListBase;

// Base of everything that can stand in a reactor list: its end takes the object out of each list still holding it.
class XoListedReactor {
public:
    // Called by a reactor inside a notice that can be refused.
    void veto() { m_vetoed = true; }
    // The host's side: whether the last notice was vetoed; clears the mark.
    bool takeVeto();

protected:
    XoListedReactor() = default;
    XoListedReactor(const XoListedReactor&) {}  // a copy stands in no list
    XoListedReactor& operator=(const XoListedReactor&) { return *this; }
    virtual ~XoListedReactor();  // virtual also so that its first word tells whose object it is

private:
    friend class XoReactorListBase;
    std::vector<XoReactorListBase*> m_lists;
    bool m_vetoed = false;
};

class XoReactorListBase {
public:
    XoReactorListBase() = default;
    XoReactorListBase(const XoReactorListBase&) = delete;
    XoReactorListBase& operator=(const XoReactorListBase&) = delete;
    ~XoReactorListBase();

    size_t size() const { return m_count; }
    bool isEmpty() const { return m_count == 0; }

    // Takes the reactors that `isStale` claims out of every list of the process, without touching them, and calls
    // `found` for each: for reactors whose library is gone.
    static void sweep(const std::function<bool(const void* reactor)>& isStale, const std::function<void()>& found);

protected:
    bool add(XoListedReactor* reactor);
    bool remove(XoListedReactor* reactor);
    bool contains(const XoListedReactor* reactor) const;

    // While one lives, removed entries leave a hole, so that a walk by index meets everybody once.
    class Walk {
    public:
        explicit Walk(XoReactorListBase& list) : m_list(list), m_end(list.m_reactors.size()) { ++list.m_walks; }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk();
        XoListedReactor* next();  // null at the end

    private:
        XoReactorListBase& m_list;
        size_t m_at = 0, m_end;
    };

private:
    friend class XoListedReactor;
    void drop(size_t index);

    std::vector<XoListedReactor*> m_reactors;
    size_t m_count = 0;
    int m_walks = 0;
};

// Keeps the order of adding. Adding twice, adding null and removing what is absent are harmless.
template <class T>  // T derives from XoListedReactor
class XoReactorList : public XoReactorListBase {
public:
    bool add(T* reactor) { return XoReactorListBase::add(reactor); }        // false when nothing changed
    bool remove(T* reactor) { return XoReactorListBase::remove(reactor); }  // false when nothing changed
    bool contains(const T* reactor) const { return XoReactorListBase::contains(reactor); }

    // Calls everybody who was there at the start and has not left since.
    template <class Call>
    void notify(Call call) {
        Walk walk(*this);
        while (XoListedReactor* reactor = walk.next())
            call(*static_cast<T*>(reactor));
    }
    // The same for a notice that can be refused: true when somebody vetoed it.
    template <class Call>
    bool notifyVetoable(Call call) {
        bool vetoed = false;
        notify([&](T& reactor) {
            reactor.takeVeto();
            call(reactor);
            vetoed |= reactor.takeVeto();
        });
        return vetoed;
    }
};
