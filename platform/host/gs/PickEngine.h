// Finds entities on the screen, for single and nested picks, all selection methods, hover and nearest points.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

class XoGsViewState;

struct XoGsHit {
    XoDbObjectId entity;           // the innermost one; can be an attribute or the vertex of a polyline
    int64_t marker = 0;            // of the part that was hit
    XoDbObjectIdArray containers;  // enclosing block references, outermost first, after the viewport if there is one
    XoGeMatrix3d blockToWorld;     // from the coordinates in which the entity is placed
    XoDbObjectId viewport;         // the viewport on a sheet through which the model was picked, or null
    XoGePoint3d point;             // world coordinates, of the model if picked through a viewport
    double distance = 0;           // from the cursor on the screen, in drawing units; 0 for an area
    double depth = 0;              // increases towards the viewer
    bool area = false;             // whether the inside of a face was hit instead of a line
    XoDbObjectId top;

    XoDbObjectId topEntity() const { return top; }  // the entity of the space itself
};

struct XoGsPickAlso {
    bool areas = false;             // the insides of faces; always found if the view is shaded
    bool throughViewports = false;  // the contents of floating viewports at the cursor
};

class XoGsPickEngine {
public:
    // Picks in a block as the current view of its drawing shows it. A sheet that is not current is picked as its
    // overall viewport shows it.
    explicit XoGsPickEngine(XoDbObjectId space);
    XoGsPickEngine(XoDbObjectId space, const XoGsViewState& view);
    ~XoGsPickEngine();

    // Returns the hits in a square of 2 x `apertureHalf` drawing units about the cursor, the best first: lines by
    // distance, then areas by depth. Of equal hits, the one on top is first. Each entity is reported once for each path
    // of containers. Hits through viewports come last, those of the topmost viewport first.
    std::vector<XoGsHit> at(const XoGePoint3d& world, double apertureHalf, XoGsPickAlso also = {}) const;

    // The corners define a window on the screen. With `crossing`, also finds entities that are only partly inside.
    // Returns top-level entities in drawing order. With `nested`, the contents of block references are tested
    // individually.
    std::vector<XoGsHit> window(const XoGePoint3d& corner, const XoGePoint3d& opposite, bool crossing,
                                bool nested = false) const;
    std::vector<XoGsHit> polygon(const std::vector<XoGePoint3d>& points, bool crossing, bool nested = false) const;
    std::vector<XoGsHit> fence(const std::vector<XoGePoint3d>& points,
                               bool nested = false) const;  // `points` are an open chain
    std::vector<XoGsHit> last() const;                      // the newest visible entity, if there is one
    // Includes entities on layers that are off, but neither those on frozen layers nor a layout's overall viewport.
    std::vector<XoGsHit> all() const;

    // Gets the point of a hit on a line. Returns false for an area.
    static bool near(const XoGsHit& hit, XoGePoint3d& point);

    double pickAperture() const;  // half the pick box, in drawing units

private:
    class Selector;
    std::vector<XoGsHit> select(const Selector& selector, bool nested) const;
    void addThroughViewports(const XoGePoint3d& onSheet, double apertureHalf, bool areas,
                             std::vector<XoGsHit>& hits) const;

    XoDbObjectId m_space;
    std::unique_ptr<const XoGsViewState> m_view;
};

// Returns whether the line through the point in this direction hits the filled part of a hatch, that is, inside its
// loops but not on an island. Returns false for other entities.
bool xodbHatchHitTest(XoDbObjectId hatch, const XoGePoint3d& point, const XoGeVector3d& direction);
