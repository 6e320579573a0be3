// Small commands that describe and count objects.
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "graphics/streams/StreamCountEntity.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/GetInput.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
namespace Text = ZelCoreCommandText;

namespace {

// The product's entities and its styles both have a description, but no common base class for it.
template <class Use>
bool withDescribedObject(XoDbObject* object, Use use) {
    // The first matching class wins, so `use` runs at most once. It has to accept both types,
    // which is why callers pass a generic lambda. False means that neither cast matched and `use`
    // was not called.
    if (auto* entity = xoCast<ZelDbEntity>(object))
        use(*entity);
    else if (auto* record = xoCast<ZelDbDictRecord>(object))
        use(*record);
    else
        return false;
    return true;
}

// Also receives ErrorStatus::Ok, because editDescription passes on the result of storing without
// checking it. Only a locked layer gets a text of its own here.
void reportOpenFailure(ErrorStatus status) {
    if (status == ErrorStatus::OnLockedLayer)
        zelPrintFailure(Text::kOnLockedLayer);
    else
        zelBaseReportStatus(status);
}

// Opens the object for write, so that the user learns about a locked layer before typing. Prints why it fails.
std::optional<ZelRmCString> editableDescription(XoDbObjectId id) {
    // Stays empty if the object can't be opened or has no description. A description that is
    // merely an empty string still counts as a value, so the user can fill it in.
    std::optional<ZelRmCString> description;
    const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
    if (!object)
        reportOpenFailure(object.status());
    else if (!withDescribedObject(object.get(), [&](const auto& described) { description = described.description(); }))
        zelPrintFailure(Text::kHasNoDescription);
    return description;
}

// Opens the object again by id, since editableDescription let go of it before the prompt. The
// status starts as the result of opening and is replaced by that of setDescription when the lambda
// runs.
ErrorStatus storeDescription(XoDbObjectId id, const ZelRmCString& description) {
    const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
    ErrorStatus status = object.status();
    withDescribedObject(object.get(), [&](auto& described) { status = described.setDescription(description.c_str()); });
    return status;
}

}  // namespace

void ZelCoreCommands::editDescription() {
    XoDbObjectId id;
    if (!Zelu::getEntity(id))
        return;
    const std::optional<ZelRmCString> description = editableDescription(id);
    if (!description)
        return;
    const ZelRmCString message = zelText(Text::kDescription) + L" ";
    ZelUiPromptStringDef prompt(message, *description, /*spacesAllowed=*/true);
    if (prompt.go() == PromptResult::Value)
        reportOpenFailure(storeDescription(id, prompt.value));
}

void ZelCoreCommands::switchDxfNames() {
    ZelBaseSession* session = zelBaseSession();
    bool isShown = false;
    // The default is the opposite of the present setting, so accepting it toggles the flag: if the
    // names are hidden now, the default is yes. Without an answer the flag stays as it is.
    if (session && Zelu::getYesNo(zelText(Text::kShowDxfNames).c_str(), isShown, !session->showDxfClassNames) ==
                       PromptResult::Value)
        session->showDxfClassNames = isShown;
}

void ZelCoreCommands::countEntities() {
    XoEdPromptKeyword prompt;
    prompt.setMessageAndKeywords(zelText(Text::kCountInsideBlocks).c_str(), L"Yes No");
    prompt.setDefaultKeyword(L"Yes");
    if (prompt.go() == XoEdPromptResult::Other)
        return;

    XoDbDatabase* database = xodbWorkingDatabase();
    const XoDbOpened<XoDbBlockTableRecord> modelSpace(database->modelSpaceId());
    if (!modelSpace)
        return zelBaseReportStatus(modelSpace.status());
    ZelStreamCountEntity stream(database);
    // Must be set before streaming, which fills the counts printed below. Any keyword but No, so
    // also the default, expands blocks.
    stream.expandBlocks = prompt.keyword() != L"No";
    stream.streamBlockRecord(modelSpace.get());

    xoutPrint(L"\nObject Count Start");
    for (const auto& [className, count] : stream.counts)
        xoutPrintf(L"\n%s -> [%d]", className, count);
    xoutPrint(L"\nObject Count End");
}
