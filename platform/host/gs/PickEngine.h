// The one engine for every pick: single and nested picks, all selection methods, hover, forced picking, nearest points.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

class XoGsViewState;

struct XoGsHit {
    XoDbObjectId entity;           // the innermost one; attributes and vertices as themselves
    int64_t marker = 0;            // of the part that was hit
    XoDbObjectIdArray containers;  // block references around it, outermost first; before them a viewport picked through
    XoGeMatrix3d blockToWorld;     // from the coordinates that hold the entity
    XoDbObjectId viewport;         // picked through; null without one
    XoGePoint3d point;             // where the object was hit, in the world; through a viewport that of the model
    double distance = 0;           // from the cursor as the screen shows it, in drawing units; 0 for an area
    double depth = 0;              // towards the viewer
    bool area = false;             // hit in the middle of a face, not on a line
    XoDbObjectId top;

    XoDbObjectId topEntity() const { return top; }  // the one that lies in the space itself
};

class XoGsPickEngine {
public:
    // Picks in a block as the current view of its drawing shows it; a sheet that is not current as its overall viewport
    // does.
    explicit XoGsPickEngine(XoDbObjectId space);
    XoGsPickEngine(XoDbObjectId space, const XoGsViewState& view);
    ~XoGsPickEngine();

    // All hits under an aperture that reaches `apertureHalf` drawing units each way, the best first: lines by distance,
    // then areas by depth; of equal ones the later drawn first. Each entity in its containers once. Areas count with
    // `areas`, and always in a shaded view. `throughViewports`: behind them what the floating viewports there show, the
    // topmost first.
    std::vector<XoGsHit> at(const XoGePoint3d& world, double apertureHalf, bool areas = false,
                            bool throughViewports = false) const;

    // The corners are those of the window as the screen shows it. Without `crossing` only what lies inside as a whole.
    // Answers top-level entities in drawing order; with `nested` what block references hold is tested by itself.
    std::vector<XoGsHit> window(const XoGePoint3d& corner, const XoGePoint3d& opposite, bool crossing,
                                bool nested = false) const;
    std::vector<XoGsHit> polygon(const std::vector<XoGePoint3d>& points, bool crossing, bool nested = false) const;
    std::vector<XoGsHit> fence(const std::vector<XoGePoint3d>& points, bool nested = false) const;  // an open chain
    std::vector<XoGsHit> last() const;  // the newest entity that can be seen; none or one
    std::vector<XoGsHit> all() const;   // also on layers that are off, but not on frozen ones

    // The place of a hit on the object's curve; false for an area.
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

// Whether the line from the point along the direction meets the filled part of a hatch: inside its loops, not on an
// island. False for other entities.
bool xodbHatchHitTest(XoDbObjectId hatch, const XoGePoint3d& point, const XoGeVector3d& direction);
