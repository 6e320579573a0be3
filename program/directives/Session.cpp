// Directives that control the session: documents, modules and the clock.
#include "host/ap/HostSession.h"
#include "host/ap/ProfileManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/rx/DynamicLinker.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

namespace {

using Arguments = XoScriptArguments;

// Any word other than "metric", or none, asks for a drawing that is not metric.
void newDrawing(const Arguments& a) {
    xoapHostSession()->newDocument(a.optionalWord(0) == L"metric");
}

// Reads the file as one word, since "readonly" may follow it; the directives below that take only
// a name use the rest of the line.
void openDrawing(const Arguments& a) {
    if (!xoapHostSession()->openDocument(a.word(0).c_str(), a.optionalWord(1) == L"readonly"))
        throw XoScriptError{L"not opened"};
}

void activate(const Arguments& a) {
    const std::wstring file = a.rest(0);
    // A name with a folder must match the whole path; a bare name is compared with the file name
    // alone, ignoring case. If drawings of the same name are open from two folders, the bare name
    // activates whichever documents() lists first.
    const bool hasFolder = !XoPath::folder(file).empty();
    for (XoApDocument* document : xoapDocManager()->documents())
        if (hasFolder ? XoPath::isSame(document->fileName(), file)
                      : xoEqualNoCase(XoPath::name(document->fileName()), file))
            return xoScriptRequire(xoapDocManager()->activateDocument(document));
    throw XoScriptError{L"no document " + file};
}

// A drawing can't be closed and a module can't be unloaded under a command that runs.
void requireIdle(Volo::ErrorStatus status) {
    // This one status gets a message that tells the user what to do; every other status goes
    // through the usual check.
    if (status == Volo::ErrorStatus::NotUsableHere)
        throw XoScriptError{L"a command is waiting for input; finish or cancel it first"};
    xoScriptRequire(status);
}

// Closes the document that xoScriptDocument() gives. It is saved only on the exact word "save".
void closeDrawing(const Arguments& a) {
    requireIdle(xoapHostSession()->closeDocument(&xoScriptDocument(), a.optionalWord(0) == L"save"));
}

void advanceClock(const Arguments& a) {
    xoapHostSession()->advance(static_cast<int>(a.integer(0)));
}

void setScriptRuns(const Arguments& a) {
    xoedCommandRunner().setScriptRuns(a.isOn(0));
}

void setProfile(const Arguments& a) {
    xoapProfileManager()->setCurrent(a.rest(0).c_str());
}

void loadModule(const Arguments& a) {
    xoScriptRequire(xoapHostSession()->load(a.rest(0).c_str()));
}

void unloadModule(const Arguments& a) {
    // Goes through requireIdle, unlike loading, because a running command can make the host refuse
    // to unload.
    requireIdle(xoapHostSession()->unload(a.rest(0).c_str()));
}

void declareModule(const Arguments& a) {
    xorxDynamicLinker()->declareModule(a.rest(0).c_str());
}

// The functions report failure by throwing XoScriptError or through xoScriptRequire; a new
// directive should do the same, so that its failure does not pass unnoticed.
const XoScriptDirective kSessionDirectives[] = {
    {L"new [metric]", L"Starts a new drawing.", &newDrawing},
    {L"open FILE [readonly]", L"Opens a drawing.", &openDrawing},
    {L"activate FILE", L"Switches to another open drawing.", &activate},
    {L"close [save]", L"Closes the current drawing without asking.", &closeDrawing},
    {L"time MILLISECONDS", L"Advances the clock and fires timers.", &advanceClock},
    {L"script on|off", L"Makes commands see the input as a script rather than as typed.", &setScriptRuns},
    {L"profile NAME", L"Switches to another settings profile.", &setProfile},
    {L"load MODULE", L"Loads a module.", &loadModule},
    {L"unload MODULE", L"Unloads a module.", &unloadModule},
    {L"declare MODULE", L"Makes a module of this name count as loaded.", &declareModule},
};

}  // namespace
