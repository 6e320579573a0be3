/*
 * Turns numbers, points, ids, entities and dimensions into the text that scripts compare. Plain
 * values go through xoScriptNumber, on which angles, vectors, points and vertices build, so one
 * rounding rule governs them; the extents in a summary use a shorter format of their own. Names
 * and summaries open the object just for the call and still give a text when it cannot be opened.
 * The last two functions change a list of lines that the caller owns.
 */
#include "host/ed/script/ScriptText.h"

#include <numbers>

#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/SymbolTables.h"
#include "system/text/Format.h"

namespace {

constexpr double kNoise = 5e-7;         // Anything smaller rounds to zero at six decimals.
constexpr double kLargestPlain = 1e15;  // Larger numbers get an exponent.

// Six significant digits keep the lines of "%show objects" short, but far from the origin they are too few.
std::wstring shortNumber(double value) {
    constexpr double kFar = 1e5;
    // 12345.678 prints as "12345.7" here, while 123456.7891 takes the other branch, is rounded to
    // three decimals and prints as "123456.789".
    if (std::abs(value) < kFar)
        return xoFormat(L"%g", std::abs(value) < kNoise ? 0.0 : value);
    return xoScriptNumber(std::round(value * 1000) / 1000);
}

std::wstring shortPoint(const XoGePoint3d& point) {
    return xoFormat(L"(%s, %s, %s)", shortNumber(point.x), shortNumber(point.y), shortNumber(point.z));
}

}  // namespace

std::wstring xoScriptNumber(double value) {
    // The comparison is negated so that NaN, which is not less than anything, also takes this
    // branch.
    if (!(std::abs(value) < kLargestPlain))
        return xoFormat(L"%g", value);
    std::wstring text = xoFormat(L"%.6f", value);
    // The text has six decimals, so this stops at the decimal point at the latest: "100.000000"
    // becomes "100." and then "100".
    text.erase(text.find_last_not_of(L'0') + 1);
    if (text.ends_with(L'.'))
        text.pop_back();
    // A tiny negative value such as -1e-7 is formatted as "-0.000000" and arrives here as "-0".
    return text == L"-0" ? L"0" : text;
}

std::wstring xoScriptAngle(double radians) {
    return xoScriptNumber(radians * 180 / std::numbers::pi);
}

std::wstring xoScriptPoint(const XoGePoint3d& point) {
    return xoScriptVector(point.asVector());
}

std::wstring xoScriptVector(const XoGeVector3d& vector) {
    return xoFormat(L"(%s, %s, %s)", xoScriptNumber(vector.x), xoScriptNumber(vector.y), xoScriptNumber(vector.z));
}

std::wstring xoScriptVertex(const XoGePoint3d& point, double bulge) {
    return xoScriptPoint(point) + (std::abs(bulge) < kNoise ? L"" : L" bulge " + xoScriptNumber(bulge));
}

std::wstring xoScriptHandle(XoDbObjectId id) {
    return xoFormat(L"%X", id.handle().value());
}

std::wstring xoScriptName(XoDbObjectId id) {
    if (id.isNull())
        return L"none";
    const XoDbOpened<XoDbObject> object(id);
    if (const auto* const record = xoCast<XoDbSymbolTableRecord>(object.get()))
        return record->name();
    // A dictionary entry doesn't know its own name, so the owner is asked for it.
    const XoDbOpened<XoDbDictionary> owner(object ? object->ownerId() : XoDbObjectId());
    return owner ? std::wstring(owner->nameOf(id)) : xoScriptHandle(id);
}

std::wstring xoScriptSummary(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    if (!object)
        return xoFormat(L"%s: %s", xoScriptHandle(id), voloErrorStatusText(object.status()));
    std::wstring line = xoFormat(L"%s %s", xoScriptHandle(id), object->isA()->name());
    if (const auto* entity = xoCast<XoDbEntity>(object.get())) {
        line += xoFormat(L" layer %s", entity->layer());
        XoDbExtents extents;
        if (entity->getGeomExtents(extents) == Volo::ErrorStatus::Ok)
            line += L" " + shortPoint(extents.minPoint()) + L" " + shortPoint(extents.maxPoint());
    }
    return line;
}

void xoScriptListDimensions(const XoEdDimDataArray& dimensions, XoScriptLines& lines) {
    for (const auto& data : dimensions) {
        if (!data || !data->dimension || !data->isShown())
            continue;
        const double value = data->dimension->measurement();
        lines.push_back(
            xoFormat(L"dimension %s %s",
                     data->dimension->isAngular() ? xoScriptAngle(value) + L" degrees" : xoScriptNumber(value),
                     data->isEditable() ? L"editable" : L"fixed"));
    }
}

void xoScriptSetLine(XoScriptLines& lines, std::wstring_view label, std::wstring_view value) {
    // The space makes the whole label count: "width" does not replace a line that starts with
    // "widths".
    const std::wstring start = std::wstring(label) + L" ";
    const auto known =
        std::find_if(lines.begin(), lines.end(), [&](const std::wstring& line) { return line.starts_with(start); });
    (known == lines.end() ? lines.emplace_back() : *known) = start + std::wstring(value);
}
