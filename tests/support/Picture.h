// Describes what a drawing shows as text, so that tests can compare it.
#pragma once

#include <set>
#include <string>

#include "host/gi/DrawRecorder.h"

// A line for each segment and arc, with its layer, colour and linetype.
using Picture = std::set<std::string>;

// The transform is applied to what was recorded.
Picture pictureOf(const XoGiRecorder& recorder, const XoGeMatrix3d& transform = {});
Picture pictureOf(const std::vector<XoGiRecord>& records, const XoGeMatrix3d& transform = {});
// Lists the first few lines that only one of the two has.
std::string differences(const Picture& expected, const Picture& actual);
