// The host's rings written as text, for tests: "0,0 100,0 100,50,1 0,50" is a ring whose third edge has the bulge 1;
// "/" starts the next ring. "@50,50 20" is a circle about 50,50 with the radius 20. ProfileText.h has the product's.
#pragma once

#include <string>

#include "host/ge/PlanarEdge.h"

std::vector<XoGeRing2d> rings(const std::string& text);
XoGeRing2d ring(const std::string& text);  // the first one
std::vector<XoGeEdge2d> edgesOf(const std::vector<XoGeRing2d>& rings, int group = 0);
double area(const std::vector<XoGeRing2d>& rings);
