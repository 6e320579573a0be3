#pragma once

#include "host/ge/Polyhedron.h"

class ZelGeProfile;

namespace Zel {

// The body between the profile in the plane z = 0 and its copy at the height, which must be above 0. Arcs become
// chords. The bottom has the tag 1, the top 2, and the sides count on from 3, with one tag for each segment.
XoGePolyhedron extrude(const ZelGeProfile& profile, double height);

}  // namespace Zel
