// The six flags of a layer, or their summary for a group of layers.
#pragma once

#include <array>

#include "system/objects/Object.h"

// The numbers are those of the layer manager's columns.
enum class ZelLayerFlag { On = 1, Frozen = 2, Locked = 3, Plot = 8, VpFrozen = 9, VpDefault = 10 };

class NodeState : public CObject {
    XO_SERIAL(NodeState)

public:
    static constexpr uint32_t kNo = 0, kYes = 1, kMixed = 2, kUnset = 3;

    // An unknown kind reads as unset and cannot be set.
    uint32_t state(ZelLayerFlag kind) const;
    void setState(ZelLayerFlag kind, uint32_t value);

    uint32_t on() const { return state(ZelLayerFlag::On); }
    uint32_t frozen() const { return state(ZelLayerFlag::Frozen); }
    uint32_t locked() const { return state(ZelLayerFlag::Locked); }
    uint32_t plot() const { return state(ZelLayerFlag::Plot); }
    uint32_t vpFrozen() const { return state(ZelLayerFlag::VpFrozen); }    // Frozen in the current viewport.
    uint32_t vpDefault() const { return state(ZelLayerFlag::VpDefault); }  // Frozen in new viewports.
    void setOn(uint32_t value) { setState(ZelLayerFlag::On, value); }
    void setFrozen(uint32_t value) { setState(ZelLayerFlag::Frozen, value); }
    void setLocked(uint32_t value) { setState(ZelLayerFlag::Locked, value); }
    void setPlot(uint32_t value) { setState(ZelLayerFlag::Plot, value); }
    void setVpFrozen(uint32_t value) { setState(ZelLayerFlag::VpFrozen, value); }
    void setVpDefault(uint32_t value) { setState(ZelLayerFlag::VpDefault, value); }

    // Adds another layer to the summary: flags that differ become mixed, and unset ones do not count.
    void combine(const NodeState& other);

    // Called by the owner of the flags. A negative schema means that of the object that is being read.
    void Serialize(CArchive& archive, int schema);
    using CObject::Serialize;

private:
    std::array<uint32_t, 6> m_values = {kUnset, kUnset, kUnset, kUnset, kUnset, kUnset};
};
