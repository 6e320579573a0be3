// The commands of flat layout grids.
#include "layout/grids/GridCommands.h"

#include "app/subsystems/Layout.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutGrid2d.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "layout/create/PromptLayoutGrid2dCreate.h"
#include "layout/grids/AxisEdits.h"
#include "layout/grids/GridTexts.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelLayout;
using namespace ZelAxisText;
using namespace ZelGridText;

namespace {

// Creates and changes flat layout grids on the user's commands. A command on existing grids
// selects them first, then asks for its values, and makes the change once the answers are there; a
// missing answer ends it with the grids as they were. Values along X are lengths for every shape,
// so those commands accept mixed shapes and leave out custom grids. Values along Y depend on the
// shape, so those commands insist on one shape for the whole selection. The same functions are
// reached through the command table and through nested keyword menus, so a change to one shows on
// both routes.
constexpr ModeQuestion kXModeQuestion{kAskXMode, {Keyword::kXManual, Keyword::kXRepeat, Keyword::kXSpace}};
constexpr ModeQuestion kYModeQuestion{kAskYMode, {Keyword::kYManual, Keyword::kYRepeat, Keyword::kYSpace}};
// This is the address of the function that yields the dialog, not the dialog itself. The constexpr
// tables below can therefore hold it, and modifyGrids calls it when it needs the dialog.
constexpr auto kModifyDialog = &zelDialog<XoApHostDialogZelUiPromptLayoutGrid2dModify>;
// An eighth of a full turn, 45 degrees: the bay angle proposed for radial grids.
constexpr double kDefaultBayAngle = ZelGe::halfTurn / 4;

XoDbObjectIdArray selectLayoutGrids() {
    return selectObjects(kSelectGrids, ZelDbLayoutGrid2d::desc());
}

// Prints a message and returns false if one of the grids may only be changed through the object that owns it.
bool areIndependent(const XoDbObjectIdArray& grids) {
    // An empty list has no owned grid and passes, so a caller that needs at least one grid has to
    // test for that itself, as modifyGrids does.
    const bool hasOwned = std::any_of(grids.begin(), grids.end(), &Zel::isOwnedColumnGrid);
    if (hasOwned)
        zelPrintFailure(kOwnedByOther);
    return !hasOwned;
}

// The selection of the commands whose questions depend on the shape.
struct AlikeGrids {
    XoDbObjectIdArray ids;
    // Read from the first grid. It holds for all of `ids`, because selectAlikeGrids gives up on
    // mixed shapes.
    ZelGridShape shape;
    // Comes from the first grid too and is handed to the prompts for single Y lines.
    RubberBand rubberBand;

    // Asks for a length or an angle along Y. A custom grid has no such value and refuses the change anyway.
    std::optional<double> askY(int32_t lengthMessage, int32_t angleMessage, const RubberBand& from = {}) const {
        // The result holds the value 0, which is not the same as no value: callers test whether
        // there is an answer, so a custom grid gets through to the edit without a question.
        if (shape == ZelGridShape::Custom)
            return 0;
        // Only radial grids measure Y as an angle, with a half turn as the proposed value. Other
        // shapes get the length prompt with the default length.
        return shape == ZelGridShape::Radial ? askSweep(angleMessage, ZelGe::halfTurn, from)
                                             : askSize(lengthMessage, defaultLength(), from);
    }
};

// Gives no value for each reason to stop: nothing selected, mixed shapes, an owned grid or no
// readable first grid. Callers need just one test before they go on.
std::optional<AlikeGrids> selectAlikeGrids() {
    const XoDbObjectIdArray grids = selectLayoutGrids();
    // The test for an empty selection has to come first, since front() needs an element.
    if (grids.isEmpty() || !haveOneGridShape(grids, kMixedShapes) || !areIndependent({grids.front()}))
        return std::nullopt;
    const std::optional<FirstGrid> first = firstGridOf(grids);
    if (!first)
        return std::nullopt;
    // The shape in FirstGrid is not tied to flat grids, as the commands for volumes compare the
    // same field with their own shapes. Hence the cast.
    return AlikeGrids{grids, static_cast<ZelGridShape>(first->shape), first->rubberBand};
}

// Passes all but the custom grids to `change`, and then counts those in one message.
template <class Change>
void skipCustomGrids(const XoDbObjectIdArray& grids, const Change& change) {
    XoDbObjectIdArray others;
    // A grid that can't be opened counts as not custom and stays in the list, so it is left to
    // `change` to deal with it and the message doesn't report it as custom.
    for (const XoDbObjectId id : grids)
        if (const XoDbOpened<ZelDbLayoutGrid2d> grid(id); !grid || grid->shape() != ZelGridShape::Custom)
            others.append(id);
    // `change` also runs when no grid is left, so it has to accept an empty list.
    change(others);
    // The skipped number is the difference of the two lengths: with 5 grids selected and 2 of them
    // custom, `others` holds 3 and the call gets 2 and 5.
    zelPrintSkipped(kCustomSkipped, grids.length() - others.length(), grids.length());
}

// --- Single lines ---

template <LineEdit edit>
void editXLine() {
    // The shape isn't compared here, because an X offset is a length in rectangular and radial
    // grids alike. One answer then serves the whole selection.
    const XoDbObjectIdArray grids = selectLayoutGrids();
    const std::optional<FirstGrid> first = firstGridOf(grids);
    const int32_t message = edit == LineEdit::Add ? kAskNewXLine : kAskXLineToRemove;
    // Without a first grid there is no rubber band to start from, so the question is left out and
    // nothing is edited.
    if (const auto offset = first ? askSize(message, defaultLength(), first->rubberBand) : std::nullopt)
        skipCustomGrids(grids, [&](const auto& ids) { editLines(ids, kZelAxisX, edit, *offset, kRepeatingSkipped); });
}

template <LineEdit edit>
void editYLine() {
    // Unlike editXLine this needs grids of one shape, since a single number can't be a length for
    // one grid and an angle for another.
    const std::optional<AlikeGrids> grids = selectAlikeGrids();
    if (!grids)
        return;
    // Both the length and the angle prompt are passed, and askY picks one by shape. For custom
    // grids it asks nothing and gives 0.
    const std::optional<double> offset = edit == LineEdit::Add
                                             ? grids->askY(kAskNewYLine, kAskNewYAngle, grids->rubberBand)
                                             : grids->askY(kAskYLineToRemove, kAskYAngleToRemove, grids->rubberBand);
    if (offset)
        editLines(grids->ids, kZelAxisY, edit, *offset, kRepeatingSkipped);
}

// --- Layout modes and dimensions ---

struct LayoutQuestions {
    ModeQuestion mode;
    // The offsets are asked for in each mode but Manual, and the bay size only when the mode is
    // neither Manual nor SpaceEvenly.
    int32_t startOffset, endOffset, baySize;
};
constexpr LayoutQuestions kXQuestions{kXModeQuestion, kAskXStartOffset, kAskXEndOffset, kAskXBaySize};
constexpr LayoutQuestions kYQuestions{kYModeQuestion, kAskYStartOffset, kAskYEndOffset, kAskYBaySize};

// `shape` says what kind of values the axis has: lengths, angles, or none for a custom grid.
std::optional<AxisLayout> askForLayout(const LayoutQuestions& questions, ZelGridShape shape) {
    // The mode comes first because it decides which further questions make sense. No value is
    // returned as soon as one needed answer is missing, so callers never apply half a layout.
    const std::optional<ZelLayoutMode> mode = askMode(questions.mode);
    if (!mode)
        return std::nullopt;
    AxisLayout layout{*mode};
    // Manual takes no further values, and a custom grid has no lengths or angles to ask for, so
    // the mode alone is the full answer.
    if (*mode == ZelLayoutMode::Manual || shape == ZelGridShape::Custom)
        return layout;
    const bool isAngular = shape == ZelGridShape::Radial;
    const auto offset = [&](int32_t message) { return isAngular ? askAngularOffset(message) : askOffset(message); };
    // The condition stores each answer and tests it at once. If the start offset is missing, the
    // end offset is not asked for.
    if (!(layout.startOffset = offset(questions.startOffset)) || !(layout.endOffset = offset(questions.endOffset)))
        return std::nullopt;
    // Even spacing follows from the offsets, so a bay size is not needed and the layout goes back
    // without one.
    if (*mode == ZelLayoutMode::SpaceEvenly)
        return layout;
    // The remaining case repeats bays of one size: an angle that starts at 45 degrees for a radial
    // grid, otherwise a length that starts at the default length.
    layout.baySize =
        isAngular ? askSweep(questions.baySize, kDefaultBayAngle) : askSize(questions.baySize, defaultLength());
    return layout.baySize ? std::optional(layout) : std::nullopt;
}

void setXMode() {
    const XoDbObjectIdArray grids = selectLayoutGrids();
    // Rectangular is passed whatever the selected shapes are, which makes askForLayout ask for
    // lengths. That fits X, and the custom grids are taken out before the layout is applied.
    if (const auto layout = grids.isEmpty() ? std::nullopt : askForLayout(kXQuestions, ZelGridShape::Rectangular))
        skipCustomGrids(grids, [&](const auto& ids) { setAxisLayout(ids, kZelAxisX, *layout); });
}

void setYMode() {
    const std::optional<AlikeGrids> grids = selectAlikeGrids();
    // The shared shape decides between lengths and angles. For custom grids only the mode is
    // asked, and they are not filtered out here as they are for X.
    if (const auto layout = grids ? askForLayout(kYQuestions, grids->shape) : std::nullopt)
        setAxisLayout(grids->ids, kZelAxisY, *layout);
}

void setDimensions() {
    const std::optional<AlikeGrids> grids = selectAlikeGrids();
    // Width and depth are both collected before setExtents runs, so giving up at the second
    // question leaves the width unchanged as well.
    const std::optional<double> width = grids ? askSize(kAskWidth, defaultLength()) : std::nullopt;
    // For a radial grid the second extent is its angle, asked with kAskAngle in place of
    // kAskDepth.
    if (const auto depth = width ? grids->askY(kAskDepth, kAskAngle) : std::nullopt)
        setExtents(grids->ids, {*width, *depth});
}

// --- Clipping ---

template <int32_t message, ErrorStatus (ZelDbLayoutGrid2d::*change)(XoDbObjectId)>
void changeClip() {
    const XoDbObjectIdArray grids = selectLayoutGrids();
    // The polyline is asked for only if grids were selected. A null id stands both for an empty
    // selection and for a pick without result, so one test covers both.
    const XoDbObjectId polyline = grids.isEmpty() ? XoDbObjectId() : pickObject(message, XoDbPolyline::desc());
    // The member function given as template argument is called on each grid with the same
    // polyline, and its status goes back to changeEach. A new clip command needs just another
    // instance of this template with the same signature.
    if (!polyline.isNull())
        changeEach<ZelDbLayoutGrid2d>(grids, [&](ZelDbLayoutGrid2d& grid) { return (grid.*change)(polyline); });
}

// --- Whole grids ---

void addGrids() {
    ZelUiPromptLayoutGrid2dCreateEx().run();
}

void addGridsWithoutPalette() {
    ZelUiPromptLayoutGrid2dCreateEx().run(true, false);
}

void addGridsLikeSelected() {
    // The pattern may lie on a locked layer, which is asked for explicitly here.
    const XoDbObjectId pattern = selectObject(kSelectPattern, ZelDbLayoutGrid2d::desc(), LockedLayers::Allowed);
    if (pattern.isNull() || !areIndependent({pattern}))
        return;
    ZelUiPromptLayoutGrid2dCreateEx jig;
    // The jig has to take over the pattern before it runs, or the new grids would not follow it.
    jig.setFromObject(pattern);
    jig.run(false);
}

void showGridProperties() {
    if (const XoDbObjectIdArray grids = selectLayoutGrids(); haveOneGridShape(grids, kMixedShapes))
        requestProperties(ZelDbLayoutGrid2d::desc(), grids);
}

void modifyGrids() {
    ZelUiPromptLayoutGrid2dModifyParams request;
    request.ids = selectLayoutGrids();
    // The whole selection is tested, so one owned grid is enough to keep the dialog closed.
    if (!request.ids.isEmpty() && areIndependent(request.ids))
        kModifyDialog()->showDialog(&request);
}

// --- Keyword menus ---

void offerXCommands() {
    // The table is constexpr, so the handlers are plain function pointers and each template
    // instance is named in full.
    constexpr ZelKeywordCommand kKeywords[] = {{L"Add", Keyword::kXAdd, &editXLine<LineEdit::Add>},
                                               {L"Remove", Keyword::kXRemove, &editXLine<LineEdit::Remove>},
                                               {L"Mode", Keyword::kXMode, &setXMode}};
    zelRunKeywordCommands(kXKeywords, kKeywords);
}

void offerYCommands() {
    constexpr ZelKeywordCommand kKeywords[] = {{L"Add", Keyword::kYAdd, &editYLine<LineEdit::Add>},
                                               {L"Remove", Keyword::kYRemove, &editYLine<LineEdit::Remove>},
                                               {L"Mode", Keyword::kYMode, &setYMode}};
    zelRunKeywordCommands(kYKeywords, kKeywords);
}

void offerClipCommands() {
    constexpr ZelKeywordCommand kKeywords[] = {
        {L"Set", Keyword::kClipSet, &changeClip<kPickBoundary, &ZelDbLayoutGrid2d::setClipBoundary>},
        {L"Add", Keyword::kClipAdd, &changeClip<kPickClipPolyline, &ZelDbLayoutGrid2d::addClipHole>},
        {L"Remove", Keyword::kClipRemove, &changeClip<kPickClipPolyline, &ZelDbLayoutGrid2d::removeClip>},
    };
    zelRunKeywordCommands(kClipKeywords, kKeywords);
}

void offerCommands() {
    // Modify is the one row that is marked as not listed and that carries a dialog, so it needs
    // the named fields. X, Y and Clip lead to further keyword menus.
    constexpr ZelKeywordCommand kKeywords[] = {
        {L"Add", Keyword::kAdd, &addGrids},
        {.keyword = {L"Modify", Keyword::kModify}, .run = &modifyGrids, .dialog = kModifyDialog, .isListed = false},
        {L"Properties", Keyword::kProperties, &showGridProperties},
        {L"X", Keyword::kX, &offerXCommands},
        {L"Y", Keyword::kY, &offerYCommands},
        {L"Clip", Keyword::kClip, &offerClipCommands},
        {L"Custom", Keyword::kCustom, &ZelUiCmdLayoutGrid2d::customGridAdd},
    };
    zelRunKeywordCommands(kGridKeywords, kKeywords);
}

// Each row joins the global name, the number of the local name, the function and its flags. The
// numbers are also what the context menu sends, so both have to use the same Command entry.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelLayoutGrid", Command::kGrid, &offerCommands, kCreates | kRedraw},
    {L"ZelLayoutGridAdd", Command::kAdd, &addGrids, kCreates},
    {L"ZelLayoutGridProps", Command::kProperties, &showGridProperties, kPickfirst | kRedraw},
    {L"ZelLayoutGridXAdd", Command::kXAdd, &editXLine<LineEdit::Add>, kPickfirst},
    {L"ZelLayoutGridXRemove", Command::kXRemove, &editXLine<LineEdit::Remove>, kPickfirst},
    {L"ZelLayoutGridXMode", Command::kXMode, &setXMode, kPickfirst},
    {L"ZelLayoutGridYAdd", Command::kYAdd, &editYLine<LineEdit::Add>, kPickfirst},
    {L"ZelLayoutGridYRemove", Command::kYRemove, &editYLine<LineEdit::Remove>, kPickfirst},
    {L"ZelLayoutGridYMode", Command::kYMode, &setYMode, kPickfirst},
    {L"ZelLayoutGridDims", Command::kDimensions, &setDimensions, kPickfirst},
    {L"ZelLayoutGridClip", Command::kClip, &offerClipCommands, kModal},
    {L"ZelLayoutGridAddSelected", Command::kAddSelected, &addGridsLikeSelected, kCreates | kPickfirst},
    {L"-ZelLayoutGridAdd", Command::kAddCommandLine, &addGridsWithoutPalette, kModal},
    {L"-ZelLayoutGridModify", Command::kModify, &modifyGrids, kModal, kModifyDialog},
    {L"ZelCustomLayoutGridAdd", Command::kCustomAdd, &ZelUiCmdLayoutGrid2d::customGridAdd, kPickfirst},
    {L"ZelCustomLayoutGridAddLines", Command::kCustomAddLines, &ZelUiCmdLayoutGrid2d::customGridAddLines, kPickfirst},
    {L"ZelCustomLayoutGridRemoveLines", Command::kCustomRemoveLines, &ZelUiCmdLayoutGrid2d::customGridRemoveLines,
     kPickfirst},
};

}  // namespace

std::unique_ptr<ZelUiCmd> newLayoutGrid2dCommands() {
    return std::make_unique<ZelUiCmdLayoutGrid2d>();
}

void ZelUiCmdLayoutGrid2d::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

int ZelUiCmdLayoutGrid2d::showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd*, bool& handled) {
    // `handled` is set only when the class is exactly that of flat grids. For another class the
    // right side isn't evaluated, the caller's flag keeps its value and the result is 0.
    return objectClass == ZelDbLayoutGrid2d::desc() && (handled = showInPalette(ids));
}

ErrorStatus ZelUiCmdLayoutGrid2d::setObjectDefaults(XoDbObject* object, XoDbDatabase*) {
    // Evenly divided, 350 over 7 bays gives 50 for each, and 500 over 3 bays about 166.67.
    constexpr double kWidth = 350, kDepth = 500;
    constexpr int32_t kXBays = 7, kYBays = 3;
    auto* const grid = xoCast<ZelDbLayoutGrid2d>(object);
    // The cast gives null for an object of another class, which ends in InvalidInput. The shape is
    // set before the axes, and if that fails its status is returned and the axes are not touched.
    const ErrorStatus status = grid ? grid->setShape(ZelGridShape::Rectangular) : ErrorStatus::InvalidInput;
    return status == ErrorStatus::Ok ? grid->setAxes({evenBays(kWidth, kXBays), evenBays(kDepth, kYBays)}) : status;
}

void ZelUiCmdLayoutGrid2d::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbLayoutGrid2d::desc());
}
