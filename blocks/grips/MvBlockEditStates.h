// The edit states of multi-view block references. Each selects the factory that makes the reference's grips.
#pragma once

#include "base/grip/EditState.h"

// Names an attribute of a reference.
struct ZelMvAttributeKey {
    XoDbObjectId viewBlock{};
    int32_t index = -1;
    bool operator==(const ZelMvAttributeKey&) const = default;
};

// Grips that move, turn and resize the attributes.
class ZelEditStateGripEditAttribute : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateGripEditAttribute)
};

// An offset grip for each view block.
class ZelEditStateGripEditViewBlock : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateGripEditViewBlock)
};

// The justification grips of one attribute.
class ZelEditStateGripEditAttributeJustification : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateGripEditAttributeJustification)

public:
    explicit ZelEditStateGripEditAttributeJustification(const ZelMvAttributeKey& attribute = {})
        : m_attribute(attribute) {}
    const ZelMvAttributeKey& attribute() const { return m_attribute; }

private:
    ZelMvAttributeKey m_attribute;
};
