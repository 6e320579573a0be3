// The names that a layer has by default, and the linetypes that come with the product.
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

// Loads a linetype that the drawing lacks from `file`, or without one from the product's file for the drawing's
// measurement system. Returns a null id if it is not there either.
XoDbObjectId findOrLoadLinetype(XoDbDatabase& database, const ZelRmCString& name, const ZelRmCString& file = {});

}  // namespace Zel
