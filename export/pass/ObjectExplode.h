// Turns product entities into the host's entities. The originals stay until the clean-up.
#pragma once

#include "export/pass/Pass.h"
#include "host/ge/Matrix3d.h"

namespace ZelExport {

// The block references through which objects are seen, outermost first.
struct ReferencePath {
    XoDbObjectIdArray references{};
    XoGeMatrix3d blockToWorld{};
};

// Explodes the visible objects as the viewport shows them. A null target means each object's own block, and a null
// viewport the current view. With a path, the pieces stay in the coordinates of the objects' block. An entity
// reference always leaves loose pieces, even with the option Maintain.
Volo::ErrorStatus explodeObjects(Pass& pass, const XoDbObjectIdArray& ids, XoDbObjectId target, XoDbObjectId viewport,
                                 const ReferencePath* path = nullptr);
// Explodes objects of one block into the viewport's block, and shows that in the objects' block.
Volo::ErrorStatus explodeIntoBlock(Pass& pass, const ViewportBlock& viewport, const XoDbObjectIdArray& ids);

XoGeVector3d currentViewDirection(const XoDbDatabase* database);
// Makes the viewport's annotation scale, or else the drawing's, hold for everything that is drawn.
Volo::ErrorStatus lockViewAnnotationScale(XoDbDatabase* database, XoDbObjectId viewport);
Volo::ErrorStatus unlockAnnotationScale(XoDbDatabase* database);

// Switches off the updates of the drawing's schedule tables.
class StoppedScheduleTables {
public:
    explicit StoppedScheduleTables(XoDbDatabase& database);
    void restart() const;  // Restores their switches; needed only if the tables stay in the drawing.

private:
    struct Switches {
        XoDbObjectId table;
        bool isAutoUpdate, isAutoAdd;
    };
    std::vector<Switches> m_switches;
};

}  // namespace ZelExport
