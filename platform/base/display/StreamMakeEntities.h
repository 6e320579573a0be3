#pragma once

#include <memory>
#include <vector>

#include "base/display/StreamVolo.h"

// Converts everything that is drawn into lines with the current traits and puts them into a new unnamed block.
class ZelStreamMakeEntities : public ZelStreamVolo {
    XO_CLASS(ZelStreamMakeEntities)

public:
    using Entities = std::vector<std::unique_ptr<XoDbEntity>>;

    // `made` must outlive the stream. Layers, linetypes and other records that are pushed must belong to the drawing.
    ZelStreamMakeEntities(XoDbDatabase* database, Entities& made);
    ~ZelStreamMakeEntities() override;

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;

    // Appends a reference to the new block to `made`. It is at the origin, has the normal Z and is not in a drawing
    // yet. If nothing was drawn, or on failure, neither the block nor the reference is created.
    Volo::ErrorStatus finish();

private:
    Entities& m_made;
    Entities m_lines;
};

namespace Zel {
// Returns a new line with the given traits, which is not in a drawing yet.
std::unique_ptr<XoDbEntity> makeLine(const XoGePoint3d& start, const XoGePoint3d& end, const XoGiTraits& traits);
}  // namespace Zel
