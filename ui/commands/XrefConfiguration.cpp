/*
 * Lets the user pick one block reference and decide which display configuration it is shown with.
 * The drawing behind the reference is found first, because the configurations on offer come from
 * that drawing and not from the one being edited. Answers are gathered in local variables, and the
 * reference is changed only in the last step, so cancelling a prompt leaves it as it was.
 */
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "ui/commands/VersionInfo.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

enum XrefMessage : int32_t {
    kSelectReference = 11922,
    kNoReference = 11923,
    kOwnConfiguration = 11924,
    kNumber = 11925,
    kShowsNoProductDrawing = 12098,
};

// Returns the drawing that the block reference shows. If there is none, prints a message and returns null.
XoDbDatabase* drawingShownBy(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockReference> reference(id);
    // A reference that can't be opened leads to a null id, so the single test of the block below
    // covers both failures. The status reported is that of the first object that failed to open.
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
    if (!block) {
        zelBaseReportStatus(reference ? block.status() : reference.status());
        return nullptr;
    }
    XoDbDatabase* const shown = block->referenceDatabase();
    if (!block->isFromExternalReference())
        zelPrint(kNoReference);
    if (!Zel::isProductDrawing(shown)) {
        zelPrintFailure(kShowsNoProductDrawing);
        return nullptr;
    }
    return shown;
}

// Returns false if there are no configurations or the user cancels.
bool askConfiguration(XoDbDatabase* shown, ZelRmCString& name) {
    ZelStrObjIdList configurations;
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), shown);
    if (!manager || manager->currentConfiguration().isNull() ||
        manager->configurations().fill(configurations) != ErrorStatus::Ok)
        return false;
    // The list is numbered from 1 for the user while the indexes start at 0. With three
    // configurations the prompt accepts 1 to 3, and the answer 3 reads the name at index 2.
    for (int i = 0; i < configurations.length(); ++i)
        xoutPrintf(L"\n%d. %s", i + 1, configurations.nameAt(i));
    ZelUiPrInt prompt(zelText(kNumber), {}, PromptMode::InRange);
    prompt.setRange(1, configurations.length());
    if (prompt.go() != PromptResult::Value)
        return false;
    name = configurations.nameAt(prompt.value() - 1);
    return true;
}

}  // namespace

void zelAskXrefConfiguration() {
    ZelUiPrEntitySetSingle prompt(zelText(kSelectReference));
    prompt.addAllowedClass(XoDbBlockReference::desc());
    if (prompt.go() != PromptResult::Value)
        return;
    const XoDbObjectId id = prompt.selectedIds().front();
    XoDbDatabase* const shown = drawingShownBy(id);
    // Passed by reference to receive the answer. Answering no is not a cancel: it skips the list
    // of configurations and goes on with an empty name.
    bool isWanted = true;
    if (!shown || Zelu::getYesNo(zelText(kOwnConfiguration).c_str(), isWanted, true) != PromptResult::Value)
        return;
    ZelRmCString name;  // empty means that the reference has no configuration of its own
    if (isWanted && !askConfiguration(shown, name))
        return;
    // Opened for writing only after the last prompt, so the reference isn't held open while the
    // user is thinking. The read access in drawingShownBy has ended by then.
    const XoDbOpened<XoDbBlockReference> reference(id, XoDb::OpenMode::ForWrite);
    zelBaseReportStatus(reference ? ZelDisplayManager::setXrefConfiguration(*reference, name) : reference.status());
}
