// The default linetype and plot style of layers, and the linetype files that come with the product.
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Text.h"

class XoDbDatabase;

namespace Zel {

inline constexpr const wchar_t* kDefaultLinetype = L"Continuous";
inline constexpr const wchar_t* kDefaultPlotStyle = L"Normal";
inline constexpr const wchar_t* kMetricLinetypeFile = L"linetypes-metric.txt";
inline constexpr const wchar_t* kImperialLinetypeFile = L"linetypes-imperial.txt";

// How the product shows the host's reserved linetypes "ByLayer" and "ByBlock".
inline constexpr const wchar_t* kLocalByLayer = L"By Layer";
inline constexpr const wchar_t* kLocalByBlock = L"By Block";

// If the drawing lacks the linetype, loads it from `file`. An empty name means the product's file for the drawing's
// measurement system. Returns a null id if the file lacks it too.
XoDbObjectId findOrLoadLinetype(XoDbDatabase& database, const ZelRmCString& name, const ZelRmCString& file = {});

}  // namespace Zel
