#pragma once

class XoGeVector3d;

struct XoGeTol {
    double equalPoint = 1e-10;
    double equalVector = 1e-10;
};

struct XoGeContext {
    static XoGeTol gTol;
    // The arbitrary-axis rule: the X axis that belongs to a normal. Zero gives zero.
    static XoGeVector3d gOrthoVector(const XoGeVector3d& normal);
};
