// The prompts and guards that several drafting commands share.
#include "base/display/DisplayManager.h"
#include "base/display/DisplayObjects.h"
#include "base/inplace/InplaceEdits.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/picking/ConstructionLineMonitor.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using namespace ZelDrafting;

namespace {

// The editor is known here only by its class name. Without a working drawing, or if the first
// editor yields no class, the answer is false.
bool isEditingWith(std::wstring_view editorClassName) {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    const XoRxClass* const editorClass = database ? ZelInplaceEdits::firstEditor(database).runtimeClass() : nullptr;
    return editorClass && editorClass->name() == editorClassName;
}

// Writes `ids` only after a successful prompt, so a cancelled selection leaves the caller's array
// as it was.
bool select(ZelUiPrEntitySet& prompt, std::initializer_list<XoRxClass*> classes, XoDbObjectIdArray& ids) {
    for (XoRxClass* const allowed : classes)
        prompt.addAllowedClass(allowed);
    if (prompt.go() != PromptResult::Value)
        return false;
    ids = prompt.selectedIds();
    return true;
}

}  // namespace

// Crosses the UCS normal with the direction: normal (0,0,1) and direction (1,0,0) give (0,1,0).
// For a line parallel to the normal that product would be zero and could not be normalised, so
// some perpendicular vector is taken instead.
XoGeVector3d ZelReferenceLine::left() const {
    const XoGeVector3d up = Zel::ucsNormal();
    return (up.isParallelTo(direction()) ? direction().perpVector() : up.crossProduct(direction())).normal();
}

bool ZelUiCmdDraftingTools::selectObjects(int32_t message, XoDbObjectIdArray& ids,
                                          std::initializer_list<XoRxClass*> classes) {
    ZelUiPrEntitySet prompt(zelText(message));
    return select(prompt, classes, ids);
}

// Differs from selectObjects() only in refusing locked objects during the prompt, so that callers
// can open the result for writing.
bool ZelUiCmdDraftingTools::selectObjectsToChange(int32_t message, XoDbObjectIdArray& ids,
                                                  std::initializer_list<XoRxClass*> classes) {
    ZelUiPrEntitySet prompt(zelText(message));
    prompt.setRejectLocked(true);
    return select(prompt, classes, ids);
}

// `base` and the result are in world coordinates, while the prompt works in the UCS. Hence the
// conversion on the way in and again on the way out.
std::optional<XoGePoint3d> ZelUiCmdDraftingTools::askPoint(int32_t message, const XoGePoint3d* base) {
    ZelUiPromptPoint prompt(zelText(message));
    if (base)
        prompt.setBasePoint(Zel::wcsToUcs(*base));
    if (prompt.go() != PromptResult::Value)
        return {};
    return Zel::ucsToWcs(prompt.point);
}

// The first point becomes the base point of the second prompt. Cancelling either one gives no
// result; equal points are passed on, and the caller has to check for them.
std::optional<std::pair<XoGePoint3d, XoGePoint3d>> ZelUiCmdDraftingTools::askTwoPoints(int32_t firstMessage,
                                                                                       int32_t secondMessage) {
    const auto first = askPoint(firstMessage);
    const auto second = first ? askPoint(secondMessage, &*first) : std::nullopt;
    if (!second)
        return {};
    return std::pair(*first, *second);
}

// Enter switches to asking for two points, and a picked object must supply a straight edge. Other
// answers, such as a cancel, end without a message.
std::optional<ZelReferenceLine> ZelUiCmdDraftingTools::pickReferenceLine(int32_t message, int32_t tooltip,
                                                                         bool rejectParallelToUcsNormal) {
    ZelConstructionLineMonitor monitor(zelText(tooltip));
    monitor.rejectParallelToUcsNormal = rejectParallelToUcsNormal;
    const int answer = monitor.ask(message, ZelConstructionLineMonitor::Enter::Allowed);
    if (answer == PromptResult::Empty) {
        const auto points = askTwoPoints(LineFirstPoint, LineSecondPoint);
        // Two equal points would make a line without a direction, from which left() could not be
        // derived.
        if (points && !points->first.isEqualTo(points->second))
            return ZelReferenceLine{.start = points->first, .end = points->second, .isFromTwoPoints = true};
    } else if (answer == PromptResult::Value) {
        if (monitor.hasStraightEdge())
            return ZelReferenceLine{.start = monitor.start, .end = monitor.end};
        zelPrintFailure(ZelSharedText::kNothingSelected);
    }
    return {};
}

// The caller owns the returned wrapper. Null means that there is no display manager or that the
// configuration could not be opened; in the second case the status has already been reported.
std::unique_ptr<XoDbOpened<ZelDbDispRepConfig>> ZelUiCmdDraftingTools::openCurrentDisplayObject() {
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase());
    if (!manager)
        return nullptr;
    auto configuration = std::make_unique<XoDbOpened<ZelDbDispRepConfig>>(manager->currentConfiguration());
    zelBaseReportStatus(configuration->status());
    return *configuration ? std::move(configuration) : nullptr;
}

bool ZelUiCmdDraftingTools::isWallEndcapEditing() {
    return isEditingWith(L"ZelDbWallEndcapEditor");
}

bool ZelUiCmdDraftingTools::isWallCleanupEditing() {
    return isEditingWith(L"ZelDbWallCleanupEditor");
}
