// Lists of reactors, the objects that are notified of events. Reactors can be added, removed and destroyed at any time,
// also during a notification and when their library is unloaded. An exception in a reactor doesn't reach the caller,
// who may be a destructor: the others are notified all the same, and the running command fails.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

class XoReactorListBase;

// Sets what is called with the description of an exception in a reactor, until the handler's library is unloaded. By
// default it is reported as a failure.
using XoReactorFailureHandler = void (*)(const std::wstring& problem);
void xorxSetReactorFailureHandler(XoReactorFailureHandler handler);  // null: the host's own again

// The base of all classes whose objects can be in a reactor list. The destructor removes the object from all its lists.
class XoListedReactor {
public:
    // Called by a reactor, during a notification that allows it, to refuse what is about to happen.
    void veto() { m_vetoed = true; }
    // Returns whether the reactor called veto(), and clears the flag.
    bool takeVeto();

protected:
    XoListedReactor() = default;
    XoListedReactor(const XoListedReactor&) {}  // a copy is in no list
    XoListedReactor& operator=(const XoListedReactor&) { return *this; }
    virtual ~XoListedReactor();  // XoRxLibraryRange::owns relies on the virtual function table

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

    // Removes reactors whose library was closed from every list of the process, and calls `found` for each. `isStale`
    // returns whether a reactor is one of them; otherwise they are not accessed.
    static void sweep(const std::function<bool(const void* reactor)>& isStale, const std::function<void()>& found);

protected:
    bool add(XoListedReactor* reactor);
    bool remove(XoListedReactor* reactor);
    bool contains(const XoListedReactor* reactor) const;
    static void handleException();  // Call it only in a catch block.

    // Iterates over the list. While a Walk exists, removed reactors are replaced by null instead of erased, so that the
    // iteration neither skips nor repeats a reactor.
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

// Keeps the order in which reactors were added. Adding null or a present reactor, or removing an absent one, does
// nothing.
template <class T>  // T derives from XoListedReactor
class XoReactorList : public XoReactorListBase {
public:
    bool add(T* reactor) { return XoReactorListBase::add(reactor); }        // false if nothing changed
    bool remove(T* reactor) { return XoReactorListBase::remove(reactor); }  // false if nothing changed
    bool contains(const T* reactor) const { return XoReactorListBase::contains(reactor); }

    // Calls `call` for each reactor that was in the list at the start and has not been removed since.
    template <class Call>
    void notify(Call call) {
        Walk walk(*this);
        while (XoListedReactor* reactor = walk.next()) {
            try {
                call(*static_cast<T*>(reactor));
            } catch (...) {
                handleException();
            }
        }
    }
    // The same for a notification that reactors can refuse. Returns whether one of them called veto().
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
