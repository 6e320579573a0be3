// What the editor reactor does before and after the commands that compare drawings.
#include <algorithm>

#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/CommandSteps.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Editor.h"
#include "host/rx/SystemRegistry.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

// Commands that would change or export the drawings while they are shown together.
constexpr const wchar_t* kRefusedWhileComparing[] = {L"DWGCOMPARE",
                                                     L"DWGCOMPAREPALETTETOGGLE",
                                                     L"RENOVATION",
                                                     L"LIVESECTION",
                                                     L"LIVESECTIONENABLE",
                                                     L"LIVESECTIONDISABLE",
                                                     L"EXPORTTOMORVANE",
                                                     L"EXPORTTOMORVANE2013",
                                                     L"EXPORTTOMORVANE2013DXF",
                                                     L"EXPORTTOMORVANE2018",
                                                     L"EXPORTTOMORVANE2018DXF",
                                                     L"EXPORTTOMORVANE2000",
                                                     L"EXPORTTOMORVANE2000DXF",
                                                     L"EXPORTTOMORVANE2004",
                                                     L"EXPORTTOMORVANE2004DXF",
                                                     L"EXPORTTOMORVANE2007",
                                                     L"EXPORTTOMORVANE2007DXF",
                                                     L"EXPORTTOMORVANE2010",
                                                     L"EXPORTTOMORVANE2010DXF",
                                                     L"EXPORTTOMORVANER14",
                                                     L"EXPORTTOMORVANEDXF",
                                                     L"EXPORTTOMORVANER12DXF"};

// The text has to carry each newline that answers or ends a prompt of its command, since nothing
// is added to it here.
void sendToDocument(const wchar_t* text) {
    xoapDocManager()->executeString(xoapCurrentDocument(), text, false, false, false);
}

constexpr const wchar_t* kUpdateRelations = L"OBJRELUPDATEALL\n";

// Updates schedules and multi-view blocks, which also show the objects imported from the other drawing.
void updateAfterImport() {
    // The relations come first and are updated even if the service looked up next is absent. The
    // schedule and block commands after it depend on that service.
    sendToDocument(kUpdateRelations);
    const XoRxDictionary* services = xorxServiceDictionary();
    if (!services || !services->at(L"VivAvuVeve80"))
        return;
    // Stays 0 if the variable can't be read, so that the messages are then turned on again at the
    // end.
    int isMuted = 0;
    // Must be read before the first string below sets the variable to 1, or the user's value would
    // be lost.
    Zelu::getSysVar(L"NOMUTT", isMuted);
    for (const wchar_t* text : {L"NOMUTT\n1\n", L"SCHEDULEUPDATENOW\nALL\n\n", L"MVBLOCK\nUPDATE\nALL\n\n\n"})
        sendToDocument(text);
    // Someone who had NOMUTT at 1 before keeps it. With 0 before, the sequence is 1, the two
    // updates, then 0 again.
    if (isMuted != 1)
        sendToDocument(L"NOMUTT\n0\n");
}

}  // namespace

// Sets two independent things: the command stack gets its list of refused commands, and the
// session is marked as running. Either is skipped if its object doesn't exist, without affecting
// the other.
void ZelCommandSteps::startComparing() {
    if (XoEdCommandStack* stack = xoedCommandStack())
        stack->setRefused({std::begin(kRefusedWhileComparing), std::end(kRefusedWhileComparing)}, L"COMPARECLOSE");
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->isRunning = true;
}

// Resets only the mark of the session. It doesn't touch the list that startComparing() gave to the
// command stack.
void ZelCommandSteps::stopComparing() {
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->isRunning = false;
}

// Picks at most one mode from the command and the state of the comparison, then passes it to each
// loaded application. The two tests can't both succeed, as REFCLOSE isn't among the undo commands.
void ZelCommandSteps::notifyCompareUndo(XoDbDatabase* db, std::wstring_view command) {
    enum { kNothing, kUndo, kReferenceStays } mode = kNothing;
    const ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession());
    // An undo matters only if the comparison is active for this very drawing; undo in another open
    // drawing is not reported.
    if (compare && compare->activeFor(db) && isOneOf(command, L"U", L"UNDO", L"REDO", L"MREDO"))
        mode = kUndo;
    // Here the drawing isn't checked. The session alone tells whether the reference may be closed,
    // and only a refusal is reported.
    if (compare && command == L"REFCLOSE" && !compare->mayCloseReference())
        mode = kReferenceStays;
    // The usual case, left before the list of applications is gathered.
    if (mode == kNothing)
        return;
    XoArray<ZelAppVrk*> applications;
    zelBaseLoadedApplications(applications);
    for (ZelAppVrk* application : applications)
        application->compareUndo(db, mode);
}

// Each command is matched together with its form with a leading hyphen, except COMPAREIMPORT,
// which has one form here.
void ZelCommandSteps::finishComparing(std::wstring_view command) {
    if (isOneOf(command, L"COMPARE", L"-COMPARE")) {
        // After COMPARE the update is optional: it is sent only if the variable can be read and
        // isn't 0. The other branches send theirs unconditionally.
        int isWanted = 0;
        if (Zelu::getSysVar(L"ZELPOSTCOMPAREUPDATE", isWanted) == ErrorStatus::Ok && isWanted)
            sendToDocument(kUpdateRelations);
    } else if (isOneOf(command, L"COMPARECLOSE", L"-COMPARECLOSE")) {
        // Only this pair ends the session's running state; XCOMPARECLOSE below leaves it as it is.
        stopComparing();
        sendToDocument(kUpdateRelations);
    } else if (isOneOf(command, L"XCOMPARE", L"-XCOMPARE", L"XCOMPARECLOSE", L"-XCOMPARECLOSE")) {
        sendToDocument(kUpdateRelations);
    } else if (command == L"COMPAREIMPORT") {
        updateAfterImport();
    }
}
