// The anchor reactor's record of an object on a curve that is about to change, with the operations on that object.
// An object that cannot be opened is skipped silently.
#pragma once

#include <vector>

#include "base/anchors/HostCurve.h"
#include "host/db/ObjectId.h"

struct ZelAnchorRecord {
    // Returns a record for each object that has a curve anchor on the host.
    static std::vector<ZelAnchorRecord> onHost(XoDbObjectId host, const ZelHostCurve& hostCopy);

    // The distance from the start of the former curve to the middle of the object.
    double middleDistance() const;

    void followStretch(const ZelHostCurve& curve) const;  // which has got this shape
    // Anchors the object to a curve that contains its foot, without moving it, and brings it back if it was erased.
    void reattach(XoDbObjectId host, const ZelHostCurve& curve);
    // Erases the object if `erases` is set. One that is not erased stays where it is, beyond the end of
    // `remainingCurve`.
    void cutOff(const ZelHostCurve& remainingCurve, bool erases);

    XoDbObjectId objectId;
    ZelHostCurve hostCopy;  // the curve before the change
    XoGePoint3d foot;       // the point of that curve at which the object is anchored
    double distance;        // the same point's distance from the start
    double overhang;        // how far beyond the end of the curve the anchor's distance reaches
    bool isCutOff = false;
};
