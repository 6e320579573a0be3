/*
 * Runs the commands that create and change layout curves. The command table and the keyword menus
 * lead to the same functions. Creating and modifying share modifyLayoutCurve, which works on a
 * curve outside the drawing; the result is then appended to the drawing or copied onto the
 * original. The other changing commands select their curves first, ask their questions once and
 * apply the answers to each curve in turn, so a cancelled question leaves the selected curves as
 * they were.
 */
#include "layout/curves/LayoutCurveCommands.h"

#include "app/subsystems/Layout.h"
#include "base/data/Append.h"
#include "base/layout/LayoutCurve.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "layout/LayoutPrompts.h"
#include "layout/curves/LayoutCurveTexts.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrValues.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/documents/PreparedChanges.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelLayout;
using namespace ZelLayoutCurveText;

namespace {

constexpr ModeQuestion kModeQuestion{kAskMode, {Keyword::kManual, Keyword::kRepeat, Keyword::kSpace}};
constexpr ModeQuestion kModifyQuestion{kAskMode,
                                       {Keyword::kModifyManual, Keyword::kModifyRepeat, Keyword::kModifySpace}};

constexpr int32_t kDefaultNodeCount = 3;
constexpr double kDefaultNodeStep = 12;  // in drawing units; not converted from inches
constexpr double kModifySpacingInInches = 12;

using OpenQuestions = ZelUiCmdLayoutCurveSetLayoutCurveParams;

// The answers for a mode; a value that was not asked for stays empty.
struct LayoutValues {
    std::optional<double> startOffset{}, endOffset{}, spacing{};
};

// Returns nullopt as soon as a question gets no answer, which differs from a LayoutValues with
// empty members. Manual asks for nothing, SpaceEvenly for the offsets, and Repeat for the spacing
// as well. A question whose flag in `open` is off is skipped.
std::optional<LayoutValues> askForValues(ZelLayoutMode mode, const OpenQuestions& open, double defaultSpacing) {
    LayoutValues values;
    if (mode == ZelLayoutMode::Manual)
        return values;
    // The condition stores the answer and tests whether there is one, not whether it is zero, so
    // an offset of 0 counts as an answer.
    if (open.askStartOffset && !(values.startOffset = askOffset(kAskStartOffset)))
        return std::nullopt;
    if (open.askEndOffset && !(values.endOffset = askOffset(kAskEndOffset)))
        return std::nullopt;
    if (mode == ZelLayoutMode::Repeat && open.askSpacing && !(values.spacing = askSize(kAskSpacing, defaultSpacing)))
        return std::nullopt;
    return values;
}

// An empty value leaves the curve's own value alone. The first refused value stops the rest, but
// values set before it stay on the curve.
ErrorStatus applyValues(const LayoutValues& values, ZelDbLayoutCurve& curve) {
    ErrorStatus status = values.startOffset ? curve.setStartOffset(*values.startOffset) : ErrorStatus::Ok;
    if (status == ErrorStatus::Ok && values.endOffset)
        status = curve.setEndOffset(*values.endOffset);
    if (status == ErrorStatus::Ok && values.spacing)
        status = curve.setSpacing(*values.spacing);
    // This check needs both offsets in place, so it follows the setters. It only prints a message;
    // the status stays Ok and the values are kept.
    if (status == ErrorStatus::Ok && curve.layoutMode() != ZelLayoutMode::Manual &&
        !curve.hasRoomBetween(curve.startOffset(), curve.endOffset()))
        zelPrint(kNoRoomForNodes);
    return status;
}

// The layout of a curve before its mode and values were changed.
class FormerLayout {
public:
    // Must be constructed before setLayoutMode() or any node change, since it records the mode and
    // nodes that the curve has at that moment.
    explicit FormerLayout(const ZelDbLayoutCurve& curve) : m_mode(curve.layoutMode()), m_nodes(curve.layoutNodes()) {}

    // Keeps objects on the nodes under them, if the curve has begun to repeat.
    void keepObjectsInPlace(ZelDbLayoutCurve& curve) const {
        // m_mode is the mode from before the change. A curve that was already repeating is left
        // alone here.
        if (m_mode != ZelLayoutMode::Repeat)
            curve.takeKeysByPlace(m_nodes);
    }

private:
    ZelLayoutMode m_mode;
    std::vector<ZelLayoutNode> m_nodes;
};

bool succeeds(ErrorStatus status) {
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// A distance beyond the curve is reported, and the questions go on with the next node.
bool askForManualNodes(ZelDbLayoutCurve& curve) {
    const std::optional<int32_t> count = askCount(kAskManualCount, kDefaultNodeCount);
    // A count above the limit is turned into a status so that it is reported in the same way as a
    // refusal by the curve.
    if (!count || !succeeds(*count <= Zel::kMaxLayoutLines ? ErrorStatus::Ok : ErrorStatus::OutOfRange))
        return false;
    // `asked` counts questions and `added` counts accepted nodes, so a refused distance uses up a
    // question but does not move the suggestion on. With a count of 3 the suggestions are 0, 12
    // and 24; if the second distance is refused, the third question suggests 12 again.
    for (int32_t asked = 0, added = 0; asked < *count; ++asked) {
        const std::optional<double> distance = askOffset(kAskNodeDistance, added * kDefaultNodeStep);
        if (!distance)
            return false;
        added += succeeds(curve.addNode(*distance));
    }
    return true;
}

bool askForEvenNodes(ZelDbLayoutCurve& curve) {
    const std::optional<int32_t> count = askCount(kAskEvenCount, kDefaultNodeCount);
    // A count no greater than the present number of nodes is accepted without a change; only a
    // larger one reaches setNodeCount(). No answer gives false.
    return count && (*count <= curve.nodeCount() || succeeds(curve.setNodeCount(*count)));
}

XoDbObjectIdArray selectCurves() {
    return selectObjects(kSelectCurves, ZelDbLayoutCurve::desc());
}

// --- Commands ---

void addCurve() {
    const ZelPreparedChanges preparations(xodbWorkingDatabase());
    const XoDbObjectId base = selectObject(kPickBase, XoDbCurve::desc(), LockedLayers::Allowed);
    if (base.isNull())
        return;
    auto curve = std::make_unique<ZelDbLayoutCurve>();
    Zel::setUpNewEntity(*curve);  // a straight base does not define a plane, so the curve gets that of the UCS
    if (curve->setBaseCurve(base) != ErrorStatus::Ok)
        return zelPrintFailure(kCannotAdd);
    curve->initFromDatabase(xodbWorkingDatabase());
    // If the questions end in false, the unique_ptr deletes the curve and nothing is appended.
    // Otherwise ownership moves on with the curve.
    if (modifyLayoutCurve(*curve, {.asksForNodes = true, .usesDialog = true}))
        zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(curve)));
}

// The questions work on a copy, so the curve is not open while the user is asked.
void modifyCurve() {
    const XoDbObjectId id = selectObject(kSelectCurve, ZelDbLayoutCurve::desc(), LockedLayers::Refused);
    if (id.isNull())
        return;
    std::unique_ptr<ZelDbLayoutCurve> copy;
    // The opened curve goes out of scope at the end of this statement, before the questions start.
    // If it cannot be opened, the failure is reported and `copy` stays null, which skips the rest.
    if (const XoDbOpened<ZelDbLayoutCurve> curve(id); succeeds(curve.status()))
        copy.reset(xoCast<ZelDbLayoutCurve>(curve->clone()));
    if (copy && modifyLayoutCurve(*copy, {}))
        changeEach<ZelDbLayoutCurve>({id}, [&](ZelDbLayoutCurve& curve) { return curve.copyLayoutFrom(*copy); });
}

// Shared by adding and removing: one distance is asked for and applied to each selected curve.
// `change` is a plain function pointer, so the lambdas passed in cannot capture anything.
void changeNodes(int32_t question, ErrorStatus (*change)(ZelDbLayoutCurve&, double distance)) {
    const XoDbObjectIdArray curves = selectCurves();
    ZelUiPrDist distance(zelText(question), {}, PromptMode::NoNegative);
    // The order of the tests matters: with an empty selection the distance is not asked for.
    if (curves.isEmpty() || distance.go() != PromptResult::Value)
        return;
    int skipped = 0;
    changeEach<ZelDbLayoutCurve>(curves, [&](ZelDbLayoutCurve& curve) {
        if (curve.layoutMode() != ZelLayoutMode::Repeat)
            return change(curve, distance.value());
        // A repeating curve is left unchanged and returns Ok, so it appears in the skipped count
        // and not as a failure.
        ++skipped;
        return ErrorStatus::Ok;
    });
    zelPrintSkipped(kRepeatingSkipped, skipped, curves.length());
}

void addNode() {
    changeNodes(kAskNewNode, [](ZelDbLayoutCurve& curve, double distance) { return curve.addNode(distance); });
}

void removeNode() {
    changeNodes(kAskNodeToRemove, [](ZelDbLayoutCurve& curve, double distance) {
        const std::vector<ZelLayoutNode> nodes = curve.layoutNodes();
        // Removes the node closest to the given distance, which need not match exactly. With nodes
        // at 0, 12 and 24, a distance of 17 is off by 17, 5 and 7, so index 1 is removed. On a tie
        // the earlier node in the list wins; with no nodes the index passed on is 0.
        const auto nearest = std::min_element(nodes.begin(), nodes.end(), [&](const auto& a, const auto& b) {
            return std::abs(a.distance - distance) < std::abs(b.distance - distance);
        });
        return curve.removeNode(static_cast<int32_t>(nearest - nodes.begin()));
    });
}

void setMode() {
    const XoDbObjectIdArray curves = selectCurves();
    // Each step runs only if the one before gave a result, so the single test of `values` below
    // covers an empty selection and both kinds of unanswered question.
    const std::optional<ZelLayoutMode> mode = curves.isEmpty() ? std::nullopt : askMode(kModeQuestion);
    const std::optional<LayoutValues> values =
        mode ? askForValues(*mode, OpenQuestions(), defaultLength()) : std::nullopt;
    if (!values)
        return;
    changeEach<ZelDbLayoutCurve>(curves, [&](ZelDbLayoutCurve& curve) {
        // Taken inside the loop, because each curve has its own former nodes, and before
        // setLayoutMode() can change them.
        const FormerLayout former(curve);
        ErrorStatus status = curve.setLayoutMode(*mode);
        if (status == ErrorStatus::Ok)
            status = applyValues(*values, curve);
        former.keepObjectsInPlace(curve);
        return status;
    });
}

void changeBase() {
    const XoDbObjectIdArray curves = selectCurves();
    const XoDbObjectId base = curves.isEmpty() ? XoDbObjectId() : pickObject(kPickBase, XoDbCurve::desc());
    if (base.isNull())
        return;
    for (const XoDbObjectId id : curves) {
        const XoDbOpened<ZelDbLayoutCurve> curve(id, XoDb::OpenMode::ForWrite);
        if (!succeeds(curve.status()))
            return;
        // A curve cannot follow itself, and one that already follows this base needs no change;
        // both are passed over silently. A refused base only prints a message and the loop goes
        // on, whereas a curve that cannot be opened ends it.
        if (base != id && base != curve->baseCurveId() && curve->setBaseCurve(base) != ErrorStatus::Ok)
            zelPrintFailure(kCannotFollow);
    }
}

void showCurveProperties() {
    requestProperties(ZelDbLayoutCurve::desc(), selectCurves());
}

void offerNodeCommands() {
    constexpr ZelKeywordCommand kKeywords[] = {{L"Add", Keyword::kAddNode, &addNode},
                                               {L"Remove", Keyword::kRemoveNode, &removeNode}};
    zelRunKeywordCommands(kNodeKeywords, kKeywords);
}

void offerCommands() {
    constexpr ZelKeywordCommand kKeywords[] = {
        {L"Add", Keyword::kAdd, &addCurve},
        {.keyword = {L"Modify", Keyword::kModify}, .run = &modifyCurve, .isListed = false},
        {L"Properties", Keyword::kProperties, &showCurveProperties},
        {L"Node", Keyword::kNode, &offerNodeCommands},
        {L"Layout", Keyword::kLayout, &setMode},
        {L"Change", Keyword::kChange, &changeBase},
    };
    zelRunKeywordCommands(kCurveKeywords, kKeywords);
}

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelLayoutCurve", Command::kLayoutCurve, &offerCommands, kRedraw},
    {L"ZelLayoutCurveAdd", Command::kAdd, &addCurve, kCreates},
    {L"ZelLayoutCurveAddNode", Command::kAddNode, &addNode, kPickfirst},
    {L"ZelLayoutCurveRemoveNode", Command::kRemoveNode, &removeNode, kPickfirst},
    {L"ZelLayoutCurveMode", Command::kMode, &setMode, kPickfirst},
    {L"-ZelLayoutCurveModify", Command::kModify, &modifyCurve, kPickfirst},
    {L"ZelLayoutCurveChangeCurve", Command::kChangeCurve, &changeBase, kPickfirst},
    {L"ZelLayoutCurveProps", Command::kProperties, &showCurveProperties, kPickfirst | kRedraw},
};

}  // namespace

bool modifyLayoutCurve(ZelDbLayoutCurve& curve, const ZelLayoutCurveQuestions& questions) {
    // Recorded before the dialog is shown, because the dialog receives a pointer to the curve
    // through `open`.
    const FormerLayout former(curve);
    OpenQuestions open;
    open.layoutCurve = &curve;
    if (questions.usesDialog)  // the result is ignored: the flags in `open` show which questions remain
        XoApHostDialogZelUiCmdLayoutCurveSetLayoutCurve::instance()->showDialog(&open);

    // The mode is set before the values, since applyValues() looks at the curve's mode when it
    // checks for room. When the mode is not asked for, the curve's present one is used.
    const std::optional<ZelLayoutMode> mode = open.askLayoutMode ? askMode(kModifyQuestion) : curve.layoutMode();
    if (!mode || !succeeds(curve.setLayoutMode(*mode)))
        return false;
    // Manual layouts have no offsets or spacing to ask for, so they finish here, with the node
    // distances if those are wanted.
    if (*mode == ZelLayoutMode::Manual)
        return !questions.asksForNodes || askForManualNodes(curve);
    const std::optional<LayoutValues> values = askForValues(*mode, open, fromInches(kModifySpacingInInches));
    const bool asksForCount = *mode == ZelLayoutMode::SpaceEvenly && questions.asksForNodes && open.askNodeCount;
    // The order of the tests is the order of work: the offsets and spacing are already answered,
    // then the node count is asked for and set, and only then are the values applied. The first
    // failure skips the rest.
    if (!values || (asksForCount && !askForEvenNodes(curve)) || !succeeds(applyValues(*values, curve)))
        return false;
    former.keepObjectsInPlace(curve);
    return true;
}

std::unique_ptr<ZelUiCmd> newLayoutCurveCommands() {
    return std::make_unique<ZelUiCmdLayoutCurve>();
}

void ZelUiCmdLayoutCurve::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

int ZelUiCmdLayoutCurve::showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd*, bool& handled) {
    // `handled` is written only for layout curves; for another class the && stops first, the
    // caller's value stays and 0 is returned.
    return objectClass == ZelDbLayoutCurve::desc() && (handled = showInPalette(ids));
}

void ZelUiCmdLayoutCurve::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbLayoutCurve::desc());
}
