// The ways in which the grips of a profile can be dragged. The user steps through them with the Ctrl key.
#pragma once

#include <cstdint>

#include "host/ge/Matrix3d.h"

class XoDbEntity;
class ZelGeProfile;
class ZelGripProfileEdge;
class ZelGripProfileVertex;

// A profile for which grips are made.
struct ZelPlacedProfile {
    XoDbEntity* object;
    const ZelGeProfile& profile;
    int32_t index, ordinal;      // see ZelGripProfile::profileIndex and profileOrdinal
    XoGeVector3d viewDirection;  // towards the viewer
    const XoGeMatrix3d& toWorld;
    XoGeVector3d xAxis, yAxis, zAxis;  // of the plane in which the grips move
};

// These two add the edit modes of a grip that already has its point and a constraint to the profile's plane.
void addEditModes(ZelGripProfileVertex& grip, const ZelPlacedProfile& placed);
void addEditModes(ZelGripProfileEdge& grip, const ZelPlacedProfile& placed);
