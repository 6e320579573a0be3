#pragma once

#include <cstdint>

class XoGeCurve2d;

// The interface of product entities that consist of lines and arcs drawn by the user, such as a grid with custom lines.
// The elements are in the plane z = 0 of the entity's own coordinates. The entity must be open for write.
class ZelLineworkElements {
public:
    // Adds a line segment or an arc and returns the key that the entity gives it.
    virtual int32_t addElement(const XoGeCurve2d& curve) = 0;
    virtual void updateElements() = 0;  // to be called once after elements were added

protected:
    ~ZelLineworkElements() = default;
};
