/*
 * Creates and changes grid volumes on the user's commands, with X, Y and Z handled by the same
 * templates. The axis is a template argument that also picks the prompts and keywords from one
 * table, so the three axes differ in data and not in code. A command selects volumes, reads the
 * first one for its shape or rubber band, asks for values and passes them to the axis edits that
 * flat grids use too. Keyword menus, the command table and the context menu all lead to these
 * functions.
 */
#include "layout/volumes/VolumeCommands.h"

#include "app/subsystems/Layout.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutGrid3d.h"
#include "layout/create/PromptLayoutGrid3dCreate.h"
#include "layout/grids/AxisEdits.h"
#include "layout/grids/GridTexts.h"
#include "layout/volumes/VolumeTexts.h"
#include "ui/cmd/MenuRows.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/ModifyDialogs.h"

using Volo::ErrorStatus;
using namespace ZelLayout;
using namespace ZelAxisText;
using namespace ZelVolumeText;

namespace {

// The address of a function that yields the dialog, so that constexpr tables can hold it;
// modifyVolumes makes the call.
constexpr auto kModifyDialog = &zelDialog<XoApHostDialogZelUiPromptLayoutGrid3dModify>;
// 45 degrees, proposed when a bay is measured as an angle.
constexpr double kDefaultBayAngle = ZelGe::halfTurn / 4;

// The texts of the commands for one axis.
struct AxisTexts {
    // The number of the menu text that offers the three keywords below.
    int32_t keywordMenu;
    ZelKeywordTexts add, remove, mode;
    int32_t askNewLine, askLineToRemove, askBaySize;
    ModeQuestion modeQuestion;
};
// Indexed with a ZelGridAxis value, so the rows must stay in the order of X, Y and Z. A swapped
// row would show the prompts of one axis while another is edited.
constexpr AxisTexts kAxisTexts[] = {
    {kXKeywords,
     Keyword::kXAdd,
     Keyword::kXRemove,
     Keyword::kXMode,
     kAskNewXLine,
     kAskXLineToRemove,
     kAskXBaySize,
     {kAskXMode, {Keyword::kXManual, Keyword::kXRepeat, Keyword::kXSpace}}},
    {kYKeywords,
     Keyword::kYAdd,
     Keyword::kYRemove,
     Keyword::kYMode,
     kAskNewYLine,
     kAskYLineToRemove,
     kAskYBaySize,
     {kAskYMode, {Keyword::kYManual, Keyword::kYRepeat, Keyword::kYSpace}}},
    {kZKeywords,
     Keyword::kZAdd,
     Keyword::kZRemove,
     Keyword::kZMode,
     kAskNewZLine,
     kAskZLineToRemove,
     kAskZBaySize,
     {kAskZMode, {Keyword::kZManual, Keyword::kZRepeat, Keyword::kZSpace}}},
};

XoDbObjectIdArray selectGridVolumes() {
    return selectObjects(kSelectVolumes, ZelDbLayoutGrid3d::desc());
}

// Returns no ids if the volumes differ in shape.
XoDbObjectIdArray selectAlikeVolumes() {
    const XoDbObjectIdArray volumes = selectGridVolumes();
    // The caller can't tell mixed shapes from an empty selection and needn't: both mean that there
    // is nothing to do.
    return haveOneGridShape(volumes, kMixedShapes) ? volumes : XoDbObjectIdArray();
}

template <ZelGridAxis axis, LineEdit edit>
void editLine() {
    // Volumes of different shapes may be edited together here, because the first one only provides
    // the rubber band.
    const XoDbObjectIdArray volumes = selectGridVolumes();
    const std::optional<FirstGrid> first = firstGridOf(volumes);
    const int32_t message = edit == LineEdit::Add ? kAxisTexts[axis].askNewLine : kAxisTexts[axis].askLineToRemove;
    // The question is asked only if there is a first volume, and without an answer no volume is
    // edited.
    if (const auto offset = first ? askSize(message, defaultLength(), first->rubberBand) : std::nullopt)
        editLines(volumes, axis, edit, *offset, kRepeatingSkipped);
}

template <ZelGridAxis axis>
void setMode() {
    const AxisTexts& texts = kAxisTexts[axis];
    const XoDbObjectIdArray volumes = selectGridVolumes();
    const std::optional<FirstGrid> first = firstGridOf(volumes);
    // The mode is asked only if there is a first volume, so a mode in hand also means that `first`
    // may be read below.
    const std::optional<ZelLayoutMode> mode = first ? askMode(texts.modeQuestion) : std::nullopt;
    if (!mode)
        return;
    AxisLayout layout{*mode};
    // Only a repeating axis needs a further value. Other modes are applied by themselves, without
    // the offsets that flat grids are asked for.
    if (*mode == ZelLayoutMode::Repeat) {
        // X is a length in every shape, and so is each axis of a box.
        const bool isAngular = axis != kZelAxisX && first->shape != ZelDbLayoutGrid3d::kBox;
        layout.baySize =
            isAngular ? askSweep(texts.askBaySize, kDefaultBayAngle) : askSize(texts.askBaySize, defaultLength());
        // Leaving here keeps the old mode too, as nothing has been applied yet.
        if (!layout.baySize)
            return;
    }
    setAxisLayout(volumes, axis, layout);
}

// The extents are asked for with the prompts of new lines.
void setDimensions() {
    // One shape is needed because the second extent is a length for a box and an angle for other
    // shapes.
    const XoDbObjectIdArray volumes = selectAlikeVolumes();
    const std::optional<FirstGrid> first = firstGridOf(volumes);
    const std::optional<double> width = first ? askSize(kAskNewXLine, defaultLength()) : std::nullopt;
    if (!width)
        return;
    // `first` may be read without a test, since a width exists only if there was a first volume.
    const std::optional<double> depth = first->shape == ZelDbLayoutGrid3d::kBox ? askSize(kAskNewYLine, defaultLength())
                                                                                : askSweep(kAskAngle, ZelGe::halfTurn);
    // The height is the last question, and the change comes after it, so giving up at any point
    // leaves all three extents alone. They are passed in the order X, Y, Z.
    if (const auto height = depth ? askSize(kAskNewZLine, defaultLength()) : std::nullopt)
        setExtents(volumes, {*width, *depth, *height});
}

void addVolumes() {
    ZelUiPromptLayoutGrid3dCreateEx().run();
}

void addVolumesWithoutPalette() {
    ZelUiPromptLayoutGrid3dCreateEx().run(true, false);
}

void showVolumeProperties() {
    // For mixed shapes the list is empty, and the request is still made with it.
    requestProperties(ZelDbLayoutGrid3d::desc(), selectAlikeVolumes());
}

void modifyVolumes() {
    ZelUiPromptLayoutGrid3dModifyParams request;
    request.ids = selectAlikeVolumes();
    // The dialog is not opened for an empty list, which is also what mixed shapes give.
    if (!request.ids.isEmpty())
        kModifyDialog()->showDialog(&request);
}

template <ZelGridAxis axis>
void offerAxisCommands() {
    // A compile-time copy of the axis's row, which lets the keyword table below be constexpr as
    // well. The handlers are instances for the same axis, so texts and edits can't drift apart.
    constexpr AxisTexts kTexts = kAxisTexts[axis];
    constexpr ZelKeywordCommand kKeywords[] = {{L"Add", kTexts.add, &editLine<axis, LineEdit::Add>},
                                               {L"Remove", kTexts.remove, &editLine<axis, LineEdit::Remove>},
                                               {L"Mode", kTexts.mode, &setMode<axis>}};
    zelRunKeywordCommands(kTexts.keywordMenu, kKeywords);
}

void offerCommands() {
    // Modify is the only row that names a dialog and is marked as not listed. The three axis rows
    // open a further menu each.
    constexpr ZelKeywordCommand kKeywords[] = {
        {L"Add", Keyword::kAdd, &addVolumes},
        {.keyword = {L"Modify", Keyword::kModify}, .run = &modifyVolumes, .dialog = kModifyDialog, .isListed = false},
        {L"Properties", Keyword::kProperties, &showVolumeProperties},
        {L"X", Keyword::kX, &offerAxisCommands<kZelAxisX>},
        {L"Y", Keyword::kY, &offerAxisCommands<kZelAxisY>},
        {L"Z", Keyword::kZ, &offerAxisCommands<kZelAxisZ>},
    };
    zelRunKeywordCommands(kVolumeKeywords, kKeywords);
}

// The axis is repeated in the name, the text number and the template argument of a row, and all
// three have to agree. The compiler doesn't notice if they don't.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelGridVolume", Command::kVolume, &offerCommands, kCreates | kRedraw},
    {L"ZelGridVolumeAdd", Command::kAdd, &addVolumes, kCreates},
    {L"ZelGridVolumeProps", Command::kProperties, &showVolumeProperties, kPickfirst | kRedraw},
    {L"ZelGridVolumeXAdd", Command::kXAdd, &editLine<kZelAxisX, LineEdit::Add>, kPickfirst},
    {L"ZelGridVolumeXRemove", Command::kXRemove, &editLine<kZelAxisX, LineEdit::Remove>, kPickfirst},
    {L"ZelGridVolumeXMode", Command::kXMode, &setMode<kZelAxisX>, kPickfirst},
    {L"ZelGridVolumeYAdd", Command::kYAdd, &editLine<kZelAxisY, LineEdit::Add>, kPickfirst},
    {L"ZelGridVolumeYRemove", Command::kYRemove, &editLine<kZelAxisY, LineEdit::Remove>, kPickfirst},
    {L"ZelGridVolumeYMode", Command::kYMode, &setMode<kZelAxisY>, kPickfirst},
    {L"ZelGridVolumeZAdd", Command::kZAdd, &editLine<kZelAxisZ, LineEdit::Add>, kPickfirst},
    {L"ZelGridVolumeZRemove", Command::kZRemove, &editLine<kZelAxisZ, LineEdit::Remove>, kPickfirst},
    {L"ZelGridVolumeZMode", Command::kZMode, &setMode<kZelAxisZ>, kPickfirst},
    {L"ZelGridVolumeDims", Command::kDimensions, &setDimensions, kPickfirst},
    {L"-ZelGridVolumeAdd", Command::kAddCommandLine, &addVolumesWithoutPalette, kModal},
    {L"-ZelGridVolumeModify", Command::kModify, &modifyVolumes, kModal, kModifyDialog},
};

}  // namespace

std::unique_ptr<ZelUiCmd> newLayoutGrid3dCommands() {
    return std::make_unique<ZelUiCmdLayoutGrid3d>();
}

void ZelUiCmdLayoutGrid3d::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

int ZelUiCmdLayoutGrid3d::showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd*, bool& handled) {
    // For a class other than the volume's the right side is skipped, so `handled` keeps the
    // caller's value and the result is 0.
    return objectClass == ZelDbLayoutGrid3d::desc() && (handled = showInPalette(ids));
}

ErrorStatus ZelUiCmdLayoutGrid3d::setObjectDefaults(XoDbObject* object, XoDbDatabase*) {
    // Evenly divided, the bays are about 116.67 wide (350 over 3), 125 deep (500 over 4) and 75
    // high (150 over 2).
    constexpr double kWidth = 350, kDepth = 500, kHeight = 150;
    constexpr int32_t kXBays = 3, kYBays = 4, kZBays = 2;
    auto* const volume = xoCast<ZelDbLayoutGrid3d>(object);
    // An object of another class casts to null and gives InvalidInput.
    const ErrorStatus status = volume ? volume->setShape(ZelDbLayoutGrid3d::kBox) : ErrorStatus::InvalidInput;
    // The axes are set only after the box shape was accepted; otherwise the first failure is
    // returned.
    if (status != ErrorStatus::Ok)
        return status;
    return volume->setAxes({evenBays(kWidth, kXBays), evenBays(kDepth, kYBays), evenBays(kHeight, kZBays)});
}

void ZelUiCmdLayoutGrid3d::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbLayoutGrid3d::desc());
}

CMenu* ZelUiCmdLayoutGrid3d::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray&) {
    // The class may be null, so it is tested before use. Derived classes get the menu too, and the
    // selected ids play no part, unlike for flat grids.
    const bool isVolume = objectClass && objectClass->isDerivedFrom(ZelDbLayoutGrid3d::desc());
    return isVolume ? loadMenu(kContextMenu) : nullptr;
}

int ZelUiCmdLayoutGrid3d::onMenuCommand(int32_t item) {
    // Connects the items of the menu with the commands registered above. A new item needs its
    // number in MenuItem and a row here.
    static constexpr ZelMenuRow kRows[] = {
        {MenuItem::kAdd, Command::kAdd},
        {MenuItem::kModify, Command::kModify},
        {MenuItem::kXAdd, Command::kXAdd},
        {MenuItem::kXRemove, Command::kXRemove},
        {MenuItem::kXMode, Command::kXMode},
        {MenuItem::kYAdd, Command::kYAdd},
        {MenuItem::kYRemove, Command::kYRemove},
        {MenuItem::kYMode, Command::kYMode},
        {MenuItem::kZAdd, Command::kZAdd},
        {MenuItem::kZRemove, Command::kZRemove},
        {MenuItem::kZMode, Command::kZMode},
        ZelSharedMenuRow::kObjectDisplay,
        ZelSharedMenuRow::kDrawAgain,
        ZelSharedMenuRow::kProperties,
    };
    return zelSendMenuCommand(*this, kRows, item);
}
