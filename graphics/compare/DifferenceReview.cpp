/*
 * Walks through the differing entities of a compare result and turns the user's answers into edits
 * of a merged snapshot. The merged snapshot starts as the baseline, so keeping the baseline needs
 * no edit, while the other answers erase records or copy them from the result. Each difference is
 * drawn before its question is asked. A cancelled question is passed up as false through all the
 * review functions, and the outermost one then discards the partial merge.
 */
#include "graphics/compare/DifferenceReview.h"

#include "host/db/Database.h"
#include "host/gs/Screen.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/view/StreamGrDraw.h"
#include "util/view/ZoomToObjects.h"

using Flags = ZelVisualFlags;

namespace {

enum ColorIndex : int { kYellow = 2, kCyan = 4, kLightGray = 9 };
constexpr double kRoomAroundDifference = 1.2;

bool reviewOnlyInBaseline(ZelVisualFile& merged, const ZelVisualFile& result, XoDbHandle handle) {
    bool isKept = false;
    if (Zelu::getYesNo(L"Only in baseline drawing - keep? ", isKept) != PromptResult::Value)
        return false;
    // The loop runs over the result and erases from `merged`, so its iterators stay valid. Records
    // of this entity with other flags are kept.
    if (!isKept)
        for (const auto& [record, flags] : result.records())
            if (record.handle() == handle && flags.masked() == Flags::kInBaseline)
                merged.records().erase(record);
    return true;
}

bool reviewOnlyInValidate(ZelVisualFile& merged, const ZelVisualFile& result, XoDbHandle handle) {
    bool isKept = false;
    if (Zelu::getYesNo(L"Only in validate drawing - keep? ", isKept) != PromptResult::Value)
        return false;
    // `merged` began as the baseline and lacks these records, so a "no" needs no edit.
    if (isKept)
        merged.copyEntityRecords(result, handle, Flags::kInValidate);
    return true;
}

bool reviewChanged(ZelVisualFile& merged, const ZelVisualFile& result, XoDbHandle inBaseline, XoDbHandle inValidate) {
    // The values are the positions of the keywords added below, so both orders must change
    // together.
    enum Choice : int { kBaseline, kValidate, kSkip };
    ZelKeywordArray keywords(L"ZelVDiff.wzt");
    keywords.addKeyword(L"Baseline(cyan)", L"Baseline");
    keywords.addKeyword(L"Validate(yellow)", L"Validate");
    keywords.addKeyword(L"Skip", L"Skip");
    const auto message = [](const ZelRmCString& list) { return xoFormat(L"Merge options %s", list); };
    const std::optional<int> choice = Zelu::askChoice(message, std::move(keywords), kSkip, Zelu::ListedKeywords::All);
    if (!choice)
        return false;
    if (choice == kValidate) {
        // Erasing has to come first: reviewAll passes the same handle for both sides, and the new
        // records must not be exposed to the erasure.
        merged.eraseEntityRecords(inBaseline);
        merged.copyEntityRecords(result, inValidate, Flags::kInValidate);
    }
    return true;
}

bool reviewAll(const ZelVisualFile& result, ZelVisualFile& merged) {
    ZelVisualFile::CountsByHandle onlyInBaseline, onlyInValidate;
    result.countOnlyInBaseline(onlyInBaseline);
    result.countOnlyInValidate(onlyInValidate);
    for (const auto& [handle, count] : onlyInBaseline) {
        // Taking the handle out of the second map keeps the later loop from asking about it again.
        // With 5 and 7 in the baseline and 7 and 9 in the other drawing, the questions are for 5,
        // for 7 as changed, and for 9.
        const bool isOnBothSides = onlyInValidate.erase(handle) > 0;
        if (!ZelVisualCompare::reviewDifference(merged, result, handle, isOnBothSides ? handle : XoDbHandle()))
            return false;
    }
    for (const auto& [handle, count] : onlyInValidate)
        if (!ZelVisualCompare::reviewDifference(merged, result, {}, handle))
            return false;
    return true;
}

}  // namespace

bool ZelVisualCompare::reviewDifferences(const ZelVisualFile& baseline, const ZelVisualFile& result,
                                         ZelVisualFile& merged) {
    merged = baseline;
    const bool isComplete = reviewAll(result, merged);
    if (!isComplete)
        merged.records().clear();
    merged.clearFlags();
    return isComplete;
}

bool ZelVisualCompare::reviewDifference(ZelVisualFile& merged, const ZelVisualFile& result, XoDbHandle inBaseline,
                                        XoDbHandle inValidate) {
    showDifference(result, inBaseline, inValidate);
    // True if both handles are set, which means a change, and also if both are null.
    if (inBaseline.isNull() == inValidate.isNull())
        return reviewChanged(merged, result, inBaseline, inValidate);
    return inValidate.isNull() ? reviewOnlyInBaseline(merged, result, inBaseline)
                               : reviewOnlyInValidate(merged, result, inValidate);
}

void ZelVisualCompare::showDifference(const ZelVisualFile& result, XoDbHandle inBaseline, XoDbHandle inValidate) {
    XoDbExtents box;
    // Both sides extend the same box, so an entity that has moved is shown at its old and its new
    // place.
    result.entityExtents(inBaseline, box, Flags::kInBaseline);
    result.entityExtents(inValidate, box, Flags::kInValidate);
    zoomToExtents(box, kRoomAroundDifference, /*sendAsText=*/false);
    // The redraw must come before the drawing below, which it would otherwise wipe out.
    xoedRedraw(nullptr, 0);

    ZelStreamGrDraw stream(xodbWorkingDatabase());
    stream.pushColor(kLightGray);
    // The common curves are drawn first, so the coloured ones lie on top of them.
    result.drawFlagged(Flags::kInBoth, stream);
    stream.pushColor(kCyan);
    result.drawEntity(inBaseline, Flags::kInBaseline, stream);
    stream.pushColor(kYellow);
    result.drawEntity(inValidate, Flags::kInValidate, stream);
    stream.flush();
}

void ZelVisualCompare::zoomToExtents(const XoDbExtents& box, double factor, bool sendAsText) {
    if (!box.isEmpty())
        Zelu::zoomToBox(box, factor, sendAsText);
}
