/*
 * Turns a status into its display text. A fixed table supplies the wording, and a status without
 * an entry gets a text that is built on demand and kept for later calls. Both paths return a
 * pointer into storage owned here, so callers must not free it.
 */
#include "host/rx/ErrorStatus.h"

#include <map>
#include <string>

namespace {

using enum Volo::ErrorStatus;

// Lookup goes by status, so the order of the entries is free. If a status were listed twice, the
// first entry would stay and the second would be dropped silently. A new enumerator needs an entry
// here too: nothing fails to compile without one, and the user would see only its number.
const std::map<Volo::ErrorStatus, const wchar_t*> kTexts = {
    {Ok, L"Done"},
    {NotDone, L"Not done"},
    {NotApplicable, L"Not applicable"},
    {InvalidInput, L"Invalid input"},
    {ServicesGone, L"The services are no longer available"},
    {NoDocumentData, L"No data for this document"},
    {MissingArgument, L"An argument is missing"},
    {NullObjectId, L"Null object id"},
    {NullProfile, L"No profile"},
    {NotUsableHere, L"Not usable here"},
    {KeyNotFound, L"Key not found"},
    {DuplicateKey, L"Duplicate key"},
    {AlreadyInState, L"Already in that state"},
    {NoExtents, L"No extents"},
    {NameNotFound, L"Not found"},
    {NullObject, L"No object, or an object of the wrong kind"},
    {OtherDocument, L"Belongs to another document"},
    {WrongClass, L"Wrong class of object"},
    {NotVisualFile, L"Not a visual file"},
    {FileNotFound, L"File not found"},
    {WasErased, L"The object was erased"},
    {OpenForWrite, L"The object is open for write already"},
    {OnLockedLayer, L"The object is on a locked layer"},
    {DuplicateRecordName, L"Duplicate record name"},
    {RefusedByUser, L"Refused by the user"},
    {NoDatabase, L"No drawing"},
    {NoIterator, L"No iterator"},
    {OutOfRange, L"Out of range"},
    {DegenerateGeometry, L"Degenerate geometry"},
    {NoLevelChosen, L"No level was chosen"},
    {NotAttached, L"Not attached"},
    {AlreadyListed, L"Already listed"},
    {NotListed, L"Not listed"},
    {LockFailed, L"The document could not be locked"},
    {LockVetoed, L"The change of the document lock was vetoed"},
    {InsertRefused, L"The drawing could not be inserted"},
    {NoCurrentDocument, L"No current document"},
    {NoDictionary, L"No dictionary"},
    {ServiceNotRegistered, L"The service is not registered"},
    {NullPointer, L"Null pointer"},
    {NullHandle, L"Null handle"},
    {UseCreatedObject, L"Go through the object that is being created"},
    {AlreadyThere, L"There already"},
    {NotThere, L"Not there"},
    {EmptyPath, L"Empty path"},
    {PreviewRefused, L"The preview was refused"},
    {OpenForReadElsewhere, L"The object is open for read elsewhere"},
    {NotOpenForWrite, L"The object is not open for write"},
    {BlockInsideItself, L"A block cannot contain itself"},
    {DamagedDrawing, L"Not a drawing, or the file is damaged"},
    {FileHeld, L"The file is in use"},
    {NameNotAllowedInVersion, L"A name is not allowed in that file version"},
    {NeedsOtherClass, L"The result would need another class of object"},
    {FileChanged, L"The file was changed meanwhile: reload it first"},
    {DiskFull, L"The disk is full"},
    {FileReadOnly, L"The file is read-only"},
    {ViewLocked, L"The viewport is locked, so its view stays as it is"},
    {AccessDenied, L"Access to the file or its folder is denied"},
    {NotBuiltYet, L"Not available"},
};

}  // namespace

const wchar_t* voloErrorStatusText(Volo::ErrorStatus status) {
    const auto at = kTexts.find(status);
    if (at != kTexts.end())
        return at->second;
    // Inserting into a std::map doesn't move its existing elements, so a pointer returned for one
    // status stays valid when texts for others are added.
    static std::map<Volo::ErrorStatus, std::wstring> others;  // the text must outlive the call
    // An existing text is left untouched, so asking again returns the same pointer. The enum's
    // underlying type is fixed, so a number without an enumerator can arrive too: 4 isn't in the
    // table and gives "Error 4".
    return others.try_emplace(status, L"Error " + std::to_wstring(Volo::toNumber(status))).first->second.c_str();
}
