// How "%show" writes values, so that all subjects agree and scripts can compare them as text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"

using XoScriptLines = std::vector<std::wstring>;

// Up to six decimals without trailing zeros, so rounding noise prints as "0" and 1e7 prints in full.
std::wstring xoScriptNumber(double value);
std::wstring xoScriptAngle(double radians);            // In degrees.
std::wstring xoScriptPoint(const XoGePoint3d& point);  // "(1, 2.5, 0)"
std::wstring xoScriptVector(const XoGeVector3d& vector);
std::wstring xoScriptVertex(const XoGePoint3d& point, double bulge);  // The bulge is left out if it is 0.
std::wstring xoScriptHandle(XoDbObjectId id);
// The name of a table record or of an entry in a dictionary; the handle of any other object; "none" for a null id.
std::wstring xoScriptName(XoDbObjectId id);
// The object's line of "%show objects": handle, class, and for an entity its layer and extents.
std::wstring xoScriptSummary(XoDbObjectId id);

// Appends a line for each dimension that is shown.
void xoScriptListDimensions(const XoEdDimDataArray& dimensions, XoScriptLines& lines);
// Appends the line "LABEL VALUE", or replaces the one that an entry for a base class has added.
void xoScriptSetLine(XoScriptLines& lines, std::wstring_view label, std::wstring_view value);
