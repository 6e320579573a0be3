// Values typed into the dynamic dimensions of a grip drag.
//
// Each value becomes an offset: the one its handler moves by, or what the constraint makes of it after the values
// before. The offsets add up to T, and the constraint locks what T fixes, so that the cursor moves only the rest. A
// value typed again into the same dimension has all of them worked out anew, in their order.
#pragma once

#include <memory>
#include <vector>

#include "base/grip/Grip.h"

class ZelGripTypedValues {
public:
    // `start`: the object as it was when the drag began.
    ZelGripTypedValues(ZelGrip& grip, const XoDbEntity& start) : m_grip(grip), m_start(start) {}

    enum class Taken {
        Locked,    // the drag goes on with the next dimension
        Finishes,  // the constraint has no locks: there is nothing left to drag
        Refused
    };
    Taken take(const std::shared_ptr<XoEdDimData>& dimension, double value);

    bool isEmpty() const { return m_values.empty(); }
    const XoGeVector3d& offset() const { return m_offset; }
    void clear();  // and the locks
    // Moves the object by what was typed alone, whatever the cursor says, and tells by how much.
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
    XoGeVector3d m_offset;        // T
    bool m_isCombined = false;    // the constraint had a say: T counts, not the handlers one by one
};
