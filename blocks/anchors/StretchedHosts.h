// Keeps what follows a curve in place while a command stretches the curve.
//
// What lies on an edge that gets longer or shorter stays where it is, and what lies on one that is moved goes along. On
// a single line or arc, everything keeps its distance from the end that was moved less. What lies beyond a shortened
// end is erased.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "base/anchors/HostCurve.h"
#include "host/db/ObjectId.h"

class ZelStretchedHosts {
public:
    bool record(const XoDbCurve& curve);  // Must be called before the curve changes. Returns false if it is known.
    // `moved` has the objects that the command has moved itself.
    void finish(const std::unordered_set<XoDbObjectId>& moved);

private:
    std::unordered_map<XoDbObjectId, ZelHostCurve> m_former;
};
