/*
 * Shows the two common dialogs, one that creates or changes a dictionary entry and one that
 * changes properties of objects. Both add the current state to the form's texts, ask, and then
 * make their changes inside zelChangeWhole(). Any refusal in there is an exception that passes
 * through the transaction on its way to ZelDialogForm::run(), so the next round starts from an
 * unchanged drawing.
 */
#include "companion/dialogs/StandardDialogs.h"

#include "base/data/Dictionaries.h"
#include "companion/Properties.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionScope.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/SymbolNames.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t *kDefinitionName = L"name", *kDescription = L"description";

void createDefinition(ZelDict& definitions, const std::wstring& typedName, const ZelDialogForm& form,
                      const std::function<void(ZelDbDictRecord&)>& fill) {
    const std::wstring name = xoTrimmed(typedName);
    if (const std::wstring reason = xodbWhyNoSymbolName(name); !reason.empty())
        form.refuse(reason);
    // The unique_ptr owns the entry until add() has succeeded, so a refusal in between deletes it.
    std::unique_ptr<ZelDbDictRecord> entry(definitions.newEntry());
    form.require(entry ? ErrorStatus::Ok : ErrorStatus::NotApplicable);
    fill(*entry);
    form.require(definitions.add(name.c_str(), entry.get()));
    // The dictionary has the entry now, so it must be released and closed, not deleted.
    entry.release()->close();
}

}  // namespace

void zelChangeWhole(XoDbDatabase& drawing, const std::function<void()>& change) {
    XoDbTransactionScope transaction(drawing);
    change();
    // Reached only if change() returns; when it throws, the scope is left without end() and the
    // changes are taken back.
    transaction.end();
}

ZelDialogFields zelDefinitionFields(const ZelDialogFields& ownFields) {
    ZelDialogFields fields = {{kDefinitionName, L"", L"the entry to create or change"}, {kDescription}};
    fields.insert(fields.end(), ownFields.begin(), ownFields.end());
    return fields;
}

void zelListDefinitions(ZelDict& definitions, ZelDialogForm& form, const XoDbObjectIdArray& offered,
                        const wchar_t* title) {
    ZelRmCStringArray names;
    definitions.names(names);
    std::wstring line;
    for (const ZelRmCString& name : names)
        if (offered.isEmpty() || offered.contains(definitions.idOf(name.c_str())))
            line += (line.empty() ? L"" : L", ") + name;
    form.addText(xoFormat(L"%s: %s", title, line.empty() ? L"none" : line));
}

ErrorStatus zelShowDefinitionDialog(ZelDict* definitions, ZelDialogForm& form,
                                    const std::function<void(ZelDbDictRecord&)>& setOwnFields) {
    if (!definitions || !definitions->open())
        return ErrorStatus::NoDictionary;
    zelListDefinitions(*definitions, form);
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    const std::wstring name = form.text(kDefinitionName);
    // A blank name is not a cancel here: the user has just looked at the list, so the result is Ok
    // and nothing changes.
    if (xoTrimmed(name).empty())
        return ErrorStatus::Ok;

    const auto fill = [&](ZelDbDictRecord& entry) {
        if (setOwnFields)
            setOwnFields(entry);
        // An existing entry keeps its description unless the field was filled in.
        if (form.has(kDescription))
            form.require(entry.setDescription(form.text(kDescription).c_str()));
    };
    zelChangeWhole(*definitions->database(), [&] {
        if (definitions->has(name.c_str())) {
            const XoDbOpened<ZelDbDictRecord> entry(definitions->idOf(name.c_str()), XoDb::OpenMode::ForWrite);
            // The status must be checked before `entry` is dereferenced.
            form.require(entry.status());
            fill(*entry);
        } else {
            createDefinition(*definitions, name, form, fill);
        }
    });
    return ErrorStatus::Ok;
}

ZelDialogFields zelModifyFields(const ZelDialogFields& ownFields) {
    ZelDialogFields fields = ownFields;
    // The form's constructor turns this marker into permission for any NAME=VALUE.
    fields.push_back({kZelOtherFields});
    return fields;
}

ErrorStatus zelShowModifyDialog(const XoDbObjectIdArray& ids, ZelDialogForm& form,
                                const std::function<void(XoDbEntity&)>& setOwnFields) {
    for (const std::wstring& line : zelSharedProperties(ids))
        form.addText(line);
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    const auto changeOne = [&](XoDbObjectId id) {
        form.forOtherFields([&](const std::wstring& property, const std::wstring& value) {
            // An empty reason means that the property was set. Otherwise refuseValue() names the
            // property, so that it is the one asked for again.
            if (const std::wstring reason = ZelObjectProperties(id).set(property, value); !reason.empty())
                form.refuseValue(property, reason);
        });
        if (setOwnFields) {
            const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
            form.require(entity.status());
            setOwnFields(*entity);
        }
    };
    // One transaction spans all objects, so a refusal at the third also takes back the first two.
    // An empty list has no first id to give the database, and the result is still Ok.
    if (!ids.isEmpty())
        zelChangeWhole(*ids.front().database(), [&] { std::for_each(ids.begin(), ids.end(), changeOne); });
    return ErrorStatus::Ok;
}
