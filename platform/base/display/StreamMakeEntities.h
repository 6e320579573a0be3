#pragma once

#include <memory>
#include <vector>

#include "base/display/StreamVolo.h"

// Turns everything that is drawn into lines with the current traits, and puts them into a new unnamed block.
class ZelStreamMakeEntities : public ZelStreamVolo {
    XO_CLASS(ZelStreamMakeEntities)

public:
    using Entities = std::vector<std::unique_ptr<XoDbEntity>>;

    // `made` must outlive the stream. The traits that are pushed must belong to the drawing.
    ZelStreamMakeEntities(XoDbDatabase* database, Entities& made);
    ~ZelStreamMakeEntities() override;

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;

    // Appends one reference to the new block to `made`: at the origin, with the normal Z, and in no drawing yet. If
    // nothing was drawn, or on failure, there is neither block nor reference.
    Volo::ErrorStatus finish();

private:
    Entities& m_made;
    Entities m_lines;
};

namespace Zel {
// Returns a line with the traits that is in no drawing yet.
std::unique_ptr<XoDbEntity> makeLine(const XoGePoint3d& start, const XoGePoint3d& end, const XoGiTraits& traits);
}  // namespace Zel
