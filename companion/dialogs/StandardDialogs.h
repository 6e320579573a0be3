// The two kinds of dialog that every subsystem has. A row needs one line for each:
//
//   ErrorStatus editProfiles(ZelUiDlgProfileDefDictParams& record, ZelDialogForm& form) {
//       return zelShowDefinitionDialog(record.definitions, form);
//   }
//   const ZelDialogRow kProfiles(L"ZelUiDlgProfileDefDict", zelDefinitionFields(), &editProfiles);
//
// Fields of its own are passed to zelDefinitionFields or zelModifyFields, and read in `setOwnFields`.
#pragma once

#include "companion/dialogs/DialogRow.h"
#include "host/db/ObjectId.h"

class XoDbEntity;
class ZelDbDictRecord;
class ZelDict;

// Calls `change`. If it refuses a value, takes back what it has changed so far, also in external references.
void zelChangeWhole(XoDbDatabase& drawing, const std::function<void()>& change);

// The fields "name" and "description", followed by `ownFields`.
ZelDialogFields zelDefinitionFields(const ZelDialogFields& ownFields = {});
// Lists the entries of the dictionary. If "name" is filled in, changes that entry or creates it. `setOwnFields` gets
// the entry writable; a new one is added to the dictionary only afterwards. Changes nothing if a value is refused.
Volo::ErrorStatus zelShowDefinitionDialog(ZelDict* definitions, ZelDialogForm& form,
                                          const std::function<void(ZelDbDictRecord&)>& setOwnFields = {});

// `ownFields`, followed by any property that the palette can change (Layer, Color, StyleName, Rotation and so on).
ZelDialogFields zelModifyFields(const ZelDialogFields& ownFields = {});
// Sets the named properties of each object, and then calls `setOwnFields` with the object open for write. Changes none
// of them if a value is refused.
Volo::ErrorStatus zelShowModifyDialog(const XoDbObjectIdArray& ids, ZelDialogForm& form,
                                      const std::function<void(XoDbEntity&)>& setOwnFields = {});

// Adds a line with the names of the dictionary's entries to the texts of the form.
void zelListDefinitions(ZelDict& definitions, ZelDialogForm& form, const XoDbObjectIdArray& offered = {},
                        const wchar_t* title = L"Entries");
