// Called only by other modules.
#pragma once

// A node of an intrusive doubly linked list, as the base class of the listed objects. It unlinks itself when destroyed.
class ZelGs_Link {
public:
    ZelGs_Link() = default;
    virtual ~ZelGs_Link() { unlink(); }
    ZelGs_Link(const ZelGs_Link&) = delete;
    ZelGs_Link& operator=(const ZelGs_Link&) = delete;

    ZelGs_Link* previous() const { return m_previous; }
    ZelGs_Link* next() const { return m_next; }

    // Put `link` next to this one and return it. Return null, and change nothing, if it is null or already linked.
    ZelGs_Link* insertBefore(ZelGs_Link* link) { return insert(link, m_previous, this); }
    ZelGs_Link* insertAfter(ZelGs_Link* link) { return insert(link, this, m_next); }

    void unlink() {
        join(m_previous, m_next);
        m_previous = m_next = nullptr;
    }

private:
    static void join(ZelGs_Link* first, ZelGs_Link* second) {
        if (first)
            first->m_next = second;
        if (second)
            second->m_previous = first;
    }

    ZelGs_Link* insert(ZelGs_Link* link, ZelGs_Link* before, ZelGs_Link* after) {
        if (!link || link == this || link->m_previous || link->m_next)
            return nullptr;
        join(before, link);
        join(link, after);
        return link;
    }

    ZelGs_Link *m_previous = nullptr, *m_next = nullptr;
};
