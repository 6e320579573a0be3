// Values typed into the dynamic dimensions of a grip drag.
//
// Each value is converted into an offset, either by its handler or, depending on the values before it, by the
// constraint. The total of these offsets is passed to the constraint, which locks the coordinates that it sets, so that
// the cursor changes only the others. If a value is typed again into the same dimension, all values are applied again
// in their order.
#pragma once

#include <memory>
#include <vector>

#include "base/grip/Grip.h"

class ZelGripTypedValues {
public:
    // `start` is the object as it was when the drag began.
    ZelGripTypedValues(ZelGrip& grip, const XoDbEntity& start) : m_grip(grip), m_start(start) {}

    enum class Taken {
        Locked,    // the drag continues with the next dimension
        Finishes,  // the constraint has no locks, so the value ends the drag
        Refused
    };
    Taken take(const std::shared_ptr<XoEdDimData>& dimension, double value);

    bool isEmpty() const { return m_values.empty(); }
    const XoGeVector3d& offset() const { return m_offset; }
    void clear();  // also removes the locks
    // Moves the object by the typed values alone, without regard to the cursor, and returns the offset.
    Volo::ErrorStatus apply(XoDbEntity* object, XoGeVector3d& offset);

private:
    struct Value {
        std::shared_ptr<XoEdDimData> dimension;
        ZelGripDimSetValue* handler;
        double signedValue;
    };
    Taken lock(const Value& value);

    ZelGrip& m_grip;
    const XoDbEntity& m_start;
    std::vector<Value> m_values;  // in typed order
    XoGeVector3d m_offset;        // the total of all values
    bool m_isCombined = false;  // if set, the constraint changed an offset, so the handlers must not be applied singly
};
