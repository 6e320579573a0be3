// Measures how far everything that is drawn into it extends along an axis. Endless lines do not count.
#pragma once

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "host/ge/Curves3d.h"

class ZelStreamAxisExtent : public ZelStreamVolo {
    XO_CLASS(ZelStreamAxisExtent)
public:
    ZelStreamAxisExtent() = default;
    ZelStreamAxisExtent(XoDbDatabase* database, const XoGeLine3d& axis) : ZelStreamVolo(database), axis(axis) {}

    void measure(XoDbObjectId entity);  // Skips an entity that cannot be opened.
    bool isEmpty() const { return minParam > maxParam; }
    double middle() const { return (minParam + maxParam) / 2; }
    void clear() { minParam = ZelGe::noDistance, maxParam = -ZelGe::noDistance; }

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void endlessLine(const XoGePoint3d&, const XoGeVector3d&, bool) override {}

    XoGeLine3d axis;
    double minParam = ZelGe::noDistance, maxParam = -ZelGe::noDistance;
};
