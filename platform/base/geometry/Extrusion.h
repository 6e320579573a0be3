#pragma once

#include "host/ge/Polyhedron.h"

class ZelGeProfile;

namespace Zel {

// The tags of an extrusion's faces. Each further segment of the profile takes the next number; after 126 they repeat.
enum ExtrusionFace : uint8_t { kExtrusionBottom = 1, kExtrusionTop, kFirstExtrusionSide };

// Returns the body over a valid profile from z = 0 up to the height. Arcs become facets of at most 5 degrees.
XoGePolyhedron extrude(const ZelGeProfile& profile, double height);

}  // namespace Zel
