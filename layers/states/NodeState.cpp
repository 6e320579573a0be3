/*
 * Keeps the flags in an array whose slots follow kFlags, so that one table drives the lookup by
 * kind, the merging of layers and the stored record. Reordering kFlags would therefore change the
 * record.
 */
#include "layers/states/NodeState.h"

#include "layers/storage/Archives.h"

XO_SERIAL_BODY(NodeState, CObject, 3)

namespace {

struct StoredFlag {
    ZelLayerFlag kind;
    int firstSchema;
};

// In the order of the record.
constexpr StoredFlag kFlags[] = {
    {ZelLayerFlag::On, 0},     {ZelLayerFlag::Locked, 0},   {ZelLayerFlag::VpDefault, 0},
    {ZelLayerFlag::Frozen, 0}, {ZelLayerFlag::VpFrozen, 2}, {ZelLayerFlag::Plot, 3},
};

// Yields 6, one past the last slot, for an unknown kind, and both callers test for that.
size_t indexOf(ZelLayerFlag kind) {
    return static_cast<size_t>(std::ranges::find(kFlags, kind, &StoredFlag::kind) - std::begin(kFlags));
}

// An own value above 3 gives unset. Own 1 with other 0 gives mixed, own 3 with other 1 gives 1,
// and mixed stays mixed.
uint32_t combined(uint32_t own, uint32_t other) {
    if (own > NodeState::kUnset)
        return NodeState::kUnset;
    if (own == NodeState::kUnset && other <= NodeState::kUnset)
        return other;
    return other == own || other == NodeState::kUnset ? own : NodeState::kMixed;
}

}  // namespace

uint32_t NodeState::state(ZelLayerFlag kind) const {
    const size_t index = indexOf(kind);
    return index < m_values.size() ? m_values[index] : kUnset;
}

void NodeState::setState(ZelLayerFlag kind, uint32_t value) {
    if (const size_t index = indexOf(kind); index < m_values.size())
        m_values[index] = value;
}

void NodeState::combine(const NodeState& other) {
    std::ranges::transform(m_values, other.m_values, m_values.begin(), &combined);
}

void NodeState::Serialize(CArchive& archive, int schema) {
    if (archive.isLoading() && schema < 0)
        schema = Zel::schemaToRead(archive, classRecord);
    // Storing writes all six words. A record of schema 2 has only five, so Plot becomes unset on
    // reading.
    for (size_t index = 0; index < m_values.size(); ++index) {
        if (archive.isStoring())
            archive << m_values[index];
        else if (schema >= kFlags[index].firstSchema)
            archive >> m_values[index];
        else
            m_values[index] = kUnset;
    }
}
