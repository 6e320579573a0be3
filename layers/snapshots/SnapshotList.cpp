// A snapshot as a LISP list. Each state is one sublist:
//
//   (name flags colour description-is-set description linetype linetype-file)
//
// When reading, a sublist may end early; the remaining values then stay as they are.
#include "layers/snapshots/SnapShot.h"
#include "system/process/Output.h"

namespace {

constexpr ZelLayerFlag kListFlagBits[] = {ZelLayerFlag::On, ZelLayerFlag::Locked, ZelLayerFlag::Frozen,
                                          ZelLayerFlag::VpDefault};  // From the lowest bit up.

enum Item : size_t { kName, kFlags, kColor, kIsDescriptionSet, kDescription, kLinetype, kLinetypeFile };
constexpr int16_t kItemTypes[] = {XoRb::Text, XoRb::Short, XoRb::Short, XoRb::Short,
                                  XoRb::Text, XoRb::Text,  XoRb::Text};

using Items = std::vector<const resbuf*>;

resbuf* sublistOf(const CLayerStateInfo& state) {
    int flags = 0;
    for (size_t bit = 0; bit < std::size(kListFlagBits); ++bit)
        flags |= state.flags().state(kListFlagBits[bit]) != NodeState::kNo ? 1 << bit : 0;
    return xoutBuildList(XoRb::ListBegin, XoRb::Text, state.name().c_str(), XoRb::Short, flags, XoRb::Short,
                         state.color().colorIndex(), XoRb::Short, state.isDescriptionSet(), XoRb::Text,
                         state.description().c_str(), XoRb::Text, state.linetype().c_str(), XoRb::Text,
                         state.linetypeFile().c_str(), XoRb::ListEnd, 0);
}

// Reads the sublist that begins at `at` and moves behind it. Returns false if it is malformed.
bool readSublist(const resbuf*& at, Items& items) {
    items.clear();
    for (at = at->next; at && items.size() < std::size(kItemTypes) && at->type == kItemTypes[items.size()];
         at = at->next)
        items.push_back(at);
    if (!at || at->type != XoRb::ListEnd)
        return items.size() == std::size(kItemTypes);
    at = at->next;
    return true;
}

void assignItems(const Items& items, CLayerStateInfo& state) {
    const auto has = [&](Item item) { return items.size() > item; };
    state.setName(items[kName]->text);
    for (size_t bit = 0; has(kFlags) && bit < std::size(kListFlagBits); ++bit)
        state.setState(kListFlagBits[bit], (items[kFlags]->int16 & (1 << bit)) != 0);
    if (has(kColor))
        state.setColor(XoCmColor::ofIndex(items[kColor]->int16));
    if (has(kDescription))
        state.setDescription(items[kIsDescriptionSet]->int16 != 0 ? items[kDescription]->text : std::wstring());
    if (has(kLinetype))
        state.setLinetype(items[kLinetype]->text);
    if (has(kLinetypeFile))
        state.setLinetypeFile(items[kLinetypeFile]->text);
}

}  // namespace

XoResbufPtr SnapShot::toResbufList() const {
    resbuf* first = nullptr;
    resbuf** end = &first;
    for (const auto& state : m_states)
        for (*end = sublistOf(*state); *end;)
            end = &(*end)->next;
    return XoResbufPtr(first);
}

void SnapShot::fromResbufList(const resbuf* chain) {
    std::map<ZelRmCString, CLayerStateInfo*, XoLessNoCase> byName;
    for (const auto& state : m_states)
        byName.emplace(state->name(), state.get());

    Items items;
    bool isWellFormed = true;
    while (chain && chain->type == XoRb::ListBegin && (isWellFormed = readSublist(chain, items))) {
        if (items.empty())
            continue;
        CLayerStateInfo*& state = byName[items[kName]->text];
        if (!state) {
            state = &stateAt(m_states.add(std::make_unique<CLayerStateInfo>(m_database)));
            state->setVpFrozen(NodeState::kNo);
        }
        assignItems(items, *state);
    }
    if (!isWellFormed || (chain && (chain->type != XoRb::ListEnd || chain->next)))
        xoutPrint(L"bad arguments\n");
}
