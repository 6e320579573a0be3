// The commands that make and change entity references.
#include <optional>

#include "app/subsystems/Tools.h"
#include "base/app/Messages.h"
#include "base/data/Append.h"
#include "base/entity/EntRef.h"
#include "base/inplace/InplaceEdits.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "tools/references/ReferenceTexts.h"
#include "ui/cmd/MenuRows.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/placement/PlaceAndTurn.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/documents/PreparedChanges.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using namespace ZelEntRefText;

namespace {

// This points to the function that finds the palette, not to the palette itself. The command table
// can therefore be a constant, and the instance is looked up only when commands are registered or
// the palette is opened.
constexpr auto kPalette = &zelDialog<XoApHostDialogZelUiPropertiesPalette>;

// --- Questions. After a cancel, the ids are null. ---

// A reference to the temporary shape of an edit in place would be empty after the edit.
XoDbObjectId unlessTemporary(XoDbObjectId source) {
    if (ZelInplaceEdits::editorOf(source).isNull())
        return source;
    // The null id returned next makes the callers stop exactly as they do after a cancel, so the
    // reason has to be printed here.
    zelPrintFailure(Text::SourceIsTemporary);
    return {};
}

// The caller chooses the class: add() takes any entity because it asks for a base point, while
// place() needs a ZelDbEntity, which has a location of its own.
XoDbObjectId selectSource(XoRxClass* allowedClass) {
    ZelUiPrEntitySetSingle prompt(zelText(Text::SelectSource));
    prompt.addAllowedClass(allowedClass);
    return prompt.go() == PromptResult::Value ? unlessTemporary(prompt.selectedIds().front()) : XoDbObjectId();
}

// Unlike selectSource, this sets no allowed class. A source that doesn't suit the reference is
// refused later, by setEntityId in attach().
XoDbObjectId pickNewSource() {
    ZelUiPrEntity prompt(zelText(Text::PickNewSource));
    return prompt.go() == PromptResult::Value ? unlessTemporary(prompt.objectId()) : XoDbObjectId();
}

XoDbObjectId selectReference(Text message) {
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(ZelDbEntRef::desc());
    // The callers open the reference for writing, so one on a locked layer is turned down while
    // the user can still pick another.
    prompt.setRejectLocked(true);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds().front() : XoDbObjectId();
}

// The prompt answers in the current UCS, but entities are stored in world coordinates. With an
// unrotated UCS whose origin is at (100, 0, 0), the input 5,0 becomes the world point (105, 0, 0).
std::optional<XoGePoint3d> askForWorldPoint(Text message) {
    ZelUiPromptPoint prompt(zelText(message));
    return prompt.go() == PromptResult::Value ? std::optional(Zel::ucsToWcs(prompt.point)) : std::nullopt;
}

// --- Commands ---

void dragAndAppend(XoDbObjectId source, const XoGePoint3d& basePoint) {
    // This lives until the function returns, so it spans the defaults, the drag and the append.
    const ZelPreparedChanges preparations(xodbWorkingDatabase());
    // The pointer owns the reference until it is appended. If placing fails or the drag is
    // cancelled, the reference is deleted and the drawing gets no new entity.
    auto reference = std::make_unique<ZelDbEntRef>(source);
    reference->initFromDatabase(xodbWorkingDatabase());
    // The reference has to lie over its source before its rotation is adjusted and the drag
    // begins; a failure is reported and ends the command here.
    if (const ErrorStatus status = reference->placeOverSource(basePoint); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // The drag turns the entity into the UCS, but a reference starts with the rotation of its source.
    reference->setRotation(reference->rotation() + Zel::ucsAngle());
    if (Zelu::jigLocateAndRotate(reference.get(), true))
        zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(reference)));
}

void add() {
    // A null source skips the second question, so a cancel at either prompt leaves basePoint empty
    // and nothing is dragged.
    const XoDbObjectId source = selectSource(XoDbEntity::desc());
    if (const auto basePoint = source.isNull() ? std::nullopt : askForWorldPoint(Text::AskBasePoint))
        dragAndAppend(source, *basePoint);
}

void place() {
    const XoDbObjectId id = selectSource(ZelDbEntity::desc());
    // After a cancel the id is null, nothing can be opened, and the test below ends the command.
    XoDbOpened<ZelDbEntity> source(id);
    if (!source)
        return;
    // The location is copied and the source closed before the drag starts. The drag gets only the
    // id, and the source would otherwise stay open while the user moves the cursor.
    const XoGePoint3d location = source->location();
    source.close();
    dragAndAppend(id, location);
}

void showInPalette() {
    ZelUiPrEntitySet prompt(zelText(Text::SelectReferences));
    prompt.addAllowedClass(ZelDbEntRef::desc());
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return;
    // The request itself names no objects. The chosen references become the pickfirst set once the
    // palette has been asked to open.
    ZelUiPropertiesPaletteParams request;
    request.request = ZelUiPropertiesPaletteParams::Open;
    kPalette()->showDialog(&request);
    Zelu::setPickfirstIds(prompt.selectedIds());
}

void moveInsertionPoint() {
    const XoDbObjectId id = selectReference(Text::SelectReferenceToMove);
    // Both questions are asked while the reference is closed; it is opened for writing only once
    // there is a point to set.
    const auto point = id.isNull() ? std::nullopt : askForWorldPoint(Text::AskInsertionPoint);
    if (!point)
        return;
    if (const XoDbOpened<ZelDbEntRef> reference(id, OpenMode::ForWrite); reference)
        zelBaseReportStatus(reference->setInsertionPoint(*point));
}

void attach() {
    const XoDbObjectId id = selectReference(Text::SelectReferenceToAttach);
    // A cancel at the first prompt yields a null source as well, so the single test below covers
    // both prompts.
    const XoDbObjectId source = id.isNull() ? XoDbObjectId() : pickNewSource();
    if (source.isNull())
        return;
    const XoDbOpened<ZelDbEntRef> reference(id, OpenMode::ForWrite);
    const ErrorStatus status = reference ? reference->setEntityId(source) : ErrorStatus::Ok;
    // InvalidInput is how setEntityId answers a source through which the reference would show
    // itself, so it gets a message of its own; other results go to the general report.
    status == ErrorStatus::InvalidInput ? zelPrintFailure(Text::WouldShowItself) : zelBaseReportStatus(status);
}

constexpr ZelKeywordCommand kKeywords[] = {
    {L"ADd", Keyword::kAdd, &add},
    {L"Properties", Keyword::kProperties, &showInPalette},
    {L"Insertion", Keyword::kInsertion, &moveInsertionPoint},
    {L"ATtach", Keyword::kAttach, &attach},
};

// The two rows with kRedraw are those that can reach showInPalette, which leaves a pickfirst set
// behind when the command ends.
constexpr int32_t kPickfirst = XoEdCommandFlag::UsePickfirst, kRedraw = XoEdCommandFlag::Redraw;

// ZelEntRef offers the keywords above, and the other rows start one operation directly. Only the
// palette's row names a dialog, so that command is not registered where the palette is
// unavailable. The lambda captures nothing, as a handler must be a plain function pointer.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelEntRef", Command::kEntRef, [] { zelRunKeywordCommands(Text::EntRefKeywords, kKeywords); }, kRedraw},
    {L"ZelEntRefAdd", Command::kAdd, &add},
    {L"ZelEntRefProps", Command::kProperties, &showInPalette, kPickfirst | kRedraw, kPalette},
    {L"ZelEntRefInsertPoint", Command::kInsertPoint, &moveInsertionPoint, kPickfirst},
    {L"ZelEntRefAttach", Command::kAttach, &attach, kPickfirst},
    {L"ZelEntRefPlace", Command::kPlace, &place, kPickfirst},
};

// The menu item is paired with the number of the command's local name, so choosing it runs the
// registered command instead of calling showInPalette directly.
constexpr ZelMenuRow kMenuRows[] = {{MenuItem::kProperties, Command::kProperties}, ZelSharedMenuRow::kDrawAgain};

class ZelUiCmdEntRef : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCommands); }
    // Without this override the group would serve all entities, as the base class does.
    void getServedClasses(XoArray<XoRxClass*>& classes) override { classes.append(ZelDbEntRef::desc()); }
    int onMenuCommand(int32_t item) override { return zelSendMenuCommand(*this, kMenuRows, item); }
    // The base class answers InvalidInput, which would mean that the group doesn't serve the
    // object.
    ErrorStatus setObjectDefaults(XoDbObject*, XoDbDatabase*) override { return ErrorStatus::Ok; }  // It needs none.
};

}  // namespace

std::unique_ptr<ZelUiCmd> newEntRefCommands() {
    return std::make_unique<ZelUiCmdEntRef>();
}
