#pragma once

#include <string>

class XoGiRecorder;

// Returns "lines N length L", followed by the count of texts and the extents where there are any. A straight segment,
// an arc and a visible edge of an area each count as one line; endless lines add no length.
std::wstring describeLinework(const XoGiRecorder& picture);
