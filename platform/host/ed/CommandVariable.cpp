#include "host/ed/CommandVariable.h"

#include <algorithm>

namespace {

std::vector<XoEdSwappedState*>& states() {
    static auto* all = new std::vector<XoEdSwappedState*>;  // outlives the static objects of every library
    return *all;
}

// Holds the changes of the running command, the latest one last. The changes of a sleeping command are taken back in
// reverse order, and made again in their first order.
class TemporaryChanges : public XoEdSwappedState {
public:
    static TemporaryChanges& instance() {
        static auto* changes = new TemporaryChanges;
        return *changes;
    }

    Restore putAway() override {
        std::vector<Restore> repeats;
        for (auto change = m_changes.rbegin(); change != m_changes.rend(); ++change)
            repeats.push_back((*change)->takeBack());
        return [this, repeats, own = std::exchange(m_changes, {})] {
            std::for_each(repeats.rbegin(), repeats.rend(), [](const Restore& repeat) { repeat(); });
            m_changes = own;
        };
    }
    void add(XoEdTemporaryChange* change) { m_changes.push_back(change); }
    void remove(XoEdTemporaryChange* change) { std::erase(m_changes, change); }

private:
    std::vector<XoEdTemporaryChange*> m_changes;
};

}  // namespace

XoEdSwappedState::XoEdSwappedState() {
    states().push_back(this);
}
XoEdSwappedState::~XoEdSwappedState() {
    std::erase(states(), this);
}

XoEdTemporaryChange::XoEdTemporaryChange() {
    TemporaryChanges::instance().add(this);
}
XoEdTemporaryChange::~XoEdTemporaryChange() {
    TemporaryChanges::instance().remove(this);
}

XoEdStatePutAway::XoEdStatePutAway() {
    for (XoEdSwappedState* const state : states())
        m_restores.push_back(state->putAway());
}
XoEdStatePutAway::~XoEdStatePutAway() {
    std::for_each(m_restores.rbegin(), m_restores.rend(), [](const XoEdSwappedState::Restore& restore) { restore(); });
}
