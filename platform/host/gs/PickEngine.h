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
    XoGePoint3d point;             // world: where the object was hit
    double distance = 0;           // from the cursor, in display units; 0 for an area
    double depth = 0;              // towards the viewer
    bool area = false;             // hit in the middle of a face, not on a line

    XoDbObjectId topEntity() const;  // the outermost one that lies in the space itself
};

class XoGsPickEngine {
public:
    // Picks in a block as the current view of its drawing shows it.
    explicit XoGsPickEngine(XoDbObjectId space);
    XoGsPickEngine(XoDbObjectId space, const XoGsViewState& view);
    ~XoGsPickEngine();

    // All hits under an aperture that reaches `apertureHalf` drawing units each way, the best first: lines by distance,
    // then areas by depth; of equal ones the later drawn first. Each entity in its containers once. Areas count with
    // `areas`, and always in a shaded view. `throughViewports`: also what floating viewports show.
    std::vector<XoGsHit> at(const XoGePoint3d& world, double apertureHalf, bool areas = false,
                            bool throughViewports = false) const;

    // Top-level entities in drawing order. The corners are those of the window as the screen shows it.
    // `nested`: what references hold, each entity by itself in its containers.
    std::vector<XoGsHit> window(const XoGePoint3d& corner, const XoGePoint3d& opposite, bool crossing,
                                bool nested = false) const;
    std::vector<XoGsHit> polygon(const std::vector<XoGePoint3d>& points, bool crossing) const;
    std::vector<XoGsHit> fence(const std::vector<XoGePoint3d>& points) const;  // what the open chain meets
    std::vector<XoGsHit> last() const;  // the newest entity that can be seen; none or one
    std::vector<XoGsHit> all() const;   // on layers that are not frozen

    // The place of a hit on the object's curve; false for an area.
    static bool near(const XoGsHit& hit, XoGePoint3d& point);

    // Half the pick box, in drawing units of the current view.
    double pickAperture() const;

private:
    std::unique_ptr<const XoGsViewState> m_view;
    XoDbObjectId m_space;
};
