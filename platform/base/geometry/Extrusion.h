#pragma once

#include "host/ge/Polyhedron.h"

class ZelGeProfile;

namespace Zel {

// The tags of an extrusion's faces. The sides are numbered like the segments of the profile; numbers repeat after 126.
enum ExtrusionFace : uint8_t { kExtrusionBottom = 1, kExtrusionTop, kFirstExtrusionSide };

// Extrudes a valid profile from z = 0 up to the height. Arcs become facets of at most 5 degrees.
XoGePolyhedron extrude(const ZelGeProfile& profile, double height);

}  // namespace Zel
