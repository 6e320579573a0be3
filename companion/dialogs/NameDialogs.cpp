// The dialogs that ask for a new name or for an existing definition.
#include "base/data/Dictionaries.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/db/tables/SymbolNames.h"
#include "system/text/Format.h"
#include "util/dialogs/DefinitionDialogs.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t *kName = L"name", *kErase = L"erase", *kCrossing = L"crossing";

// A null list means that no name is taken. Case is ignored, so "WALL" collides with "Wall".
bool isTaken(const ZelRmCStringArray* names, const ZelRmCString& name) {
    return names && std::any_of(names->begin(), names->end(),
                                [&](const ZelRmCString& taken) { return taken.equalsNoCase(name); });
}

// An empty name cancels the dialog unless it is allowed.
bool askForNewName(ZelDialogForm& form, const ZelRmCStringArray* taken, ZelRmCString& out, bool mayBeEmpty = false) {
    if (!form.ask())
        return false;
    // Trimming comes first, so a name of blanks counts as empty.
    const ZelRmCString name = xoTrimmed(form.text(kName));
    if (name.isEmpty() && !mayBeEmpty)
        return false;
    // An empty name that gets this far is allowed, so the rules for symbol names are not applied
    // to it.
    if (const std::wstring reason = xodbWhyNoSymbolName(name); !name.isEmpty() && !reason.empty())
        form.refuse(reason);
    // "name" was the last field read, so run() asks a person at the terminal for it again.
    if (isTaken(taken, name))
        form.refuse(xoFormat(L"The name \"%s\" is in use.", name));
    // Written after all checks, so a refused name never reaches the caller's record.
    out = name;
    return true;
}

ErrorStatus nameSymbol(ZelUiDlgSymbolNameParams& record, ZelDialogForm& form) {
    form.addText(record.prompt);
    // With the flag, the caller proposes a name and also accepts none.
    const bool mayBeEmpty = record.flag != 0;
    // With this default, leaving the field alone gives currentName, while an answer of empty text
    // means no name. Without the flag there is no default, and leaving it alone cancels.
    if (mayBeEmpty)
        form.setDefault(kName, record.currentName);
    const bool isNamed = askForNewName(form, record.takenNames, record.newName, mayBeEmpty);
    return isNamed ? ErrorStatus::Ok : ErrorStatus::RefusedByUser;
}
const ZelDialogRow kSymbolName(L"ZelUiDlgSymbolName", {{kName}}, &nameSymbol);

ErrorStatus nameMask(ZelUiDlgMaskBlockWSHTParams& record, ZelDialogForm& form) {
    form.setDefault(kName, record.proposedName);
    if (!askForNewName(form, record.takenNames, record.name))
        return ErrorStatus::RefusedByUser;
    // The name is already in the record when a flag is refused, so the record is complete only if
    // the result is Ok.
    record.eraseLinework = form.flag(kErase);
    record.selectCrossingObjects = form.flag(kCrossing);
    return ErrorStatus::Ok;
}
const ZelDialogRow kMaskName(L"ZelUiDlgMaskBlockWSHT",
                             {{kName},
                              {kErase, L"no", L"erase the linework"},
                              {kCrossing, L"no", L"mask the objects that it crosses"}},
                             &nameMask);

ErrorStatus chooseDefinition(ZelUiDlgGenericDefIdParams& record, ZelDialogForm& form) {
    // Checked before the dictionary is dereferenced for the list below.
    if (!record.definitions)
        return ErrorStatus::InvalidInput;
    form.addText(record.prompt);
    zelListDefinitions(*record.definitions, form, record.offered);
    // A cancelled dialog yields an empty name, so cancelling and leaving the name blank share one
    // way out.
    const std::wstring name = form.ask() ? form.text(kName) : std::wstring();
    if (xoTrimmed(name).empty())
        return ErrorStatus::RefusedByUser;
    const XoDbObjectId id = record.definitions->idOf(name.c_str());
    // The id is checked before it is stored, so an unknown name leaves the record's selection as
    // it was.
    if (id.isNull())
        form.refuse(xoFormat(L"There is no definition \"%s\".", name));
    record.setSelectedId(id);
    return ErrorStatus::Ok;
}
const ZelDialogRow kDefinition(L"ZelUiDlgGenericDefId", {{kName}}, &chooseDefinition);

}  // namespace
