// The command that removes the product family's data from a drawing.
#include "app/subsystems/Commands.h"
#include "base/purge/ProductClasses.h"
#include "base/purge/Purger.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/TransactionScope.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/Variables.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/commands/ForceCrash.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kCommand = L"ZELPURGEZELDATA";

enum PurgeMessage : int32_t {
    kNothing = 0,
    kName = 24565,
    kQuestion = 24566,
    kNotPurged = 24567,
    kPurged = 24568,
    kNothingToPurge = 24569,
    kEditedElsewhere = 24570,
    kNotAvailable = 24571,
    kNoProductDrawing = 24572,
    kHasReferences = 24573,
    kTraceEdited = 24575,
    kTraceShown = 24576,
};

// Prints the reason itself, so the caller just stops. If TRACEMODE can't be read or is neither 1
// nor 2, the purge may go on.
bool isKeptByTrace() {
    resbuf mode;
    if (xoedGetVar(L"TRACEMODE", &mode) != XoResult::Normal || (mode.int16 != 1 && mode.int16 != 2))
        return false;
    zelPrintFailure(mode.int16 == 1 ? kTraceEdited : kTraceShown, kCommand);
    return true;
}

// The first purger that fails ends the work, and its status is returned. The transaction's end()
// is reached only after every purger has succeeded. A transaction that can't be started is
// reported as InvalidInput, whatever its own status was.
ErrorStatus purge(XoDbDatabase& db, const XoArray<ZelPurger*>& purgers, const XoDbObjectIdArray& ids, bool isVerbose) {
    XoDbTransactionScope transaction(db);
    if (transaction.status() != ErrorStatus::Ok)
        return ErrorStatus::InvalidInput;
    for (ZelPurger* const purger : purgers)
        if (const ErrorStatus status = purger->purge(&db, ids, isVerbose); status != ErrorStatus::Ok)
            return status;
    // Comes after the last purger but still before the transaction ends.
    Zel::forgetProductClasses(db);
    transaction.end();
    return ErrorStatus::Ok;
}

// Returns why the purgers can't run, as the number of a message, or `kNothing` if the reason needs no message. Returns
// no value if they can run.
std::optional<int32_t> findObstacle(XoDbDatabase& db, const XoArray<ZelPurger*>& purgers, XoDbObjectIdArray& ids,
                                    bool isVerbose) {
    // An empty list passes this test, since all_of is true for no elements; it is caught by the
    // isEmpty test below.
    if (!std::all_of(purgers.begin(), purgers.end(), [](ZelPurger* purger) { return purger->isAvailable(); }))
        return kNotAvailable;
    if (!xodbReferenceBlocks(db).isEmpty())
        return kHasReferences;
    if (purgers.isEmpty())
        return kNotPurged;
    // All purgers add to the same list before the first check, so each check sees the complete
    // set. The caller later hands this list to purge.
    for (ZelPurger* const purger : purgers)
        purger->collect(&db, ids);
    // The first status other than Ok decides the message, and the remaining purgers aren't asked.
    for (ZelPurger* const purger : purgers)
        switch (purger->check(&db, ids, isVerbose)) {
            case ErrorStatus::Ok:
                // Leaves only the switch; the loop goes on with the next purger.
                break;
            case ErrorStatus::NotDone:
                return kEditedElsewhere;
            case ErrorStatus::NotApplicable:
                return kNothingToPurge;
            case ErrorStatus::InvalidInput:
                return kNotPurged;
            default:
                return kNothing;
        }
    return {};
}

void purgeProductData() {
    if (isKeptByTrace())
        return;
    const bool isVerbose = XoRxVariablesDictionary::theDictionary()->getInt16(L"ZELPURGEZELDATAVERBOSE") > 0;
    // Prints nothing unless verbose mode is on. Texts without a %s simply leave the status unused.
    const auto explain = [isVerbose](const wchar_t* text, ErrorStatus status) {
        if (isVerbose)
            xoutPrintf(text, voloErrorStatusText(status));
    };
    explain(L"Purge Verbose mode ON", ErrorStatus::Ok);

    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelPurgerManager* const manager = zelBasePurgerManager();
    // The exact cause is given only in verbose mode; the general failure message appears in either
    // case.
    if (!db || !manager) {
        if (!db)
            explain(L"\n\t ERROR: Database not found. %s", ErrorStatus::NoDatabase);
        else
            explain(L"\n\t ERROR: ZelDataPurgerManager not found. %s", ErrorStatus::NullHandle);
        return zelPrintFailure(kNotPurged);
    }

    XoDbObjectIdArray ids;
    // Tests whether there is a number, not whether it differs from zero: kNothing is 0 but still
    // counts as an obstacle, and it ends the command without a message.
    if (const std::optional<int32_t> obstacle = findObstacle(*db, manager->purgers(), ids, isVerbose))
        return *obstacle == kNothing ? void() : zelPrintFailure(*obstacle);
    explain(L"\n\t PURGEZELDATA is supported in this drawing.", ErrorStatus::Ok);

    // Starts as false, so nothing is purged unless the prompt sets it to true.
    bool isWanted = false;
    Zelu::getYesNoPrompt(zelText(kQuestion).c_str(), isWanted);
    if (!isWanted)
        return zelPrint(kNotPurged);
    if (!Zel::isProductDrawing(db))
        return zelPrint(kNoProductDrawing);

    // Works on the ids that findObstacle collected and checked before the question was asked.
    const ErrorStatus status = purge(*db, manager->purgers(), ids, isVerbose);
    if (status != ErrorStatus::Ok)
        explain(L"\n\t ERROR: Purge failed due to %s", status);
    status == ErrorStatus::Ok ? zelPrint(kPurged) : zelPrintFailure(kNotPurged);
}

}  // namespace

class ZelUiCmdPurgeZel : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override {
        addCommandByResourceId(L"ZelPurgeZelData", kName, &purgeProductData, XoEdCommandFlag::NotInBlockEditor);
        // The short name is an extra for users who pass this test. It runs the same function with
        // the same flag as the full command.
        if (ZelForceCrashUtils::isUserInBrennixDomain())
            addCommand(L"PZD", L"PZD", &purgeProductData, XoEdCommandFlag::NotInBlockEditor);
    }
};

std::unique_ptr<ZelUiCmd> newPurgeCommands() {
    return std::make_unique<ZelUiCmdPurgeZel>();
}
