#pragma once

#include <cstdint>

class XoGeCurve2d;

// What product entities offer that are made of lines and arcs, as a grid with lines of the user's own is. The elements
// lie in the plane z = 0 of the entity's coordinates.
class ZelLineworkElements {
public:
    // Both while the entity is open for write. A line segment or an arc; answers the key that the entity gives it.
    virtual int32_t addElement(const XoGeCurve2d& curve) = 0;
    virtual void updateElements() = 0;  // after any number of them came

protected:
    ~ZelLineworkElements() = default;
};
