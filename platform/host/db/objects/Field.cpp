/*
 * Recomputes the text that fields supply to other objects. The ids of the fields are collected
 * first, then each field is opened, its evaluator is looked up in a shared map that ignores case,
 * and a changed result is stored in the field and passed to the protocol extension of the host,
 * which writes it into the text entity. An evaluator has to be registered before the evaluation,
 * since a field without one is skipped and counts as a success. Converting to text uses the same
 * collection but erases the fields and leaves the hosts alone.
 */
#include "host/db/objects/Field.h"

#include "host/db/Database.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/MText.h"
#include "host/db/entities/Text.h"
#include "host/db/objects/Dictionary.h"
#include "host/rx/LibraryRange.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbField, XoDbObject, &xorxMake<XoDbField>, L"FIELD")
XO_HOST_CLASS_BODY(XoDbFieldHostPE, XoRxObject, &xorxMake<XoDbFieldHostPE>, nullptr)

namespace {

// The map is created on first use, so evaluators can be registered while other static objects are
// still being constructed. It doesn't own the evaluators; an entry goes when its evaluator is
// destroyed or unregistered, or through the check below for a library.
std::map<std::wstring, XoDbFieldEvaluator*, XoLessNoCase>& evaluators() {
    static std::map<std::wstring, XoDbFieldEvaluator*, XoLessNoCase> all;
    return all;
}
const XoRxLeftoverCheck kForgetsEvaluators(L"a field evaluator", [](const XoRxLibraryRange& library) {
    return library.eraseFrom(evaluators(), [](const auto& entry) { return entry.second; });
});

// One instance serves both classes, since it has no data of its own and setFieldText finds out the
// type of the host by casting.
XoRxObject* hostProtocol() {
    static XoDbFieldHostPE protocol;
    return &protocol;
}
const XoRxHostExtension kHosts[] = {
    {L"XoDbText", L"XoDbFieldHostPE", &hostProtocol},
    {L"XoDbMText", L"XoDbFieldHostPE", &hostProtocol},
};

// The object whose extension dictionary contains the field, and the name of its text.
struct FieldPlace {
    XoDbObjectId host;
    std::wstring textName;
};
// Walks up the owners. For a single field the chain is field, extension dictionary, host. For one
// of several it is field, dictionary of names, extension dictionary, host, so a second dictionary
// above the first tells the cases apart. A field outside a dictionary gets a null host.
FieldPlace placeOf(const XoDbField& field) {
    const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(field.ownerId());
    if (!dictionary)
        return {};
    if (const auto* extension = XoDbObjectAccess::peek<XoDbDictionary>(dictionary->ownerId()); extension)
        return {extension->ownerId(), dictionary->nameOf(field.id())};
    return {dictionary->ownerId(), {}};
}

void appendFields(XoDbObjectId entry, XoDbObjectIdArray& fields) {
    const auto* several = XoDbObjectAccess::peek<XoDbDictionary>(entry);
    if (!several)
        return fields.push_back(entry);
    const std::unique_ptr<XoDbDictionaryIterator> entries(several->newIterator());
    for (; !entries->done(); entries->next())
        fields.push_back(entries->objectId());
}

// Null means the whole drawing, but an empty list means no fields. The ids are gathered before
// anything is changed, so callers can erase or modify fields while they loop over the result.
XoDbObjectIdArray fieldsOf(const XoDbDatabase& drawing, const XoDbObjectIdArray* hosts) {
    XoDbObjectIdArray fields;
    if (!hosts) {
        drawing.forEachObject(XoDbField::desc(), [&](XoDbObjectId id) {
            if (!id.isErased(true))
                fields.push_back(id);
        });
        return fields;
    }
    for (const XoDbObjectId host : *hosts) {
        const XoDbObject* object = XoDbObjectAccess::peek(host);
        const auto* dictionary =
            object ? XoDbObjectAccess::peek<XoDbDictionary>(object->extensionDictionaryId()) : nullptr;
        XoDbObjectId entry;
        if (dictionary && dictionary->find(kXoDbFieldKey, entry) == ErrorStatus::Ok)
            appendFields(entry, fields);
    }
    return fields;
}

ErrorStatus evaluate(XoDbObjectId id, int context) {
    const XoDbWriteScope<XoDbField> field(id);
    if (!field)
        return field.status();
    const auto evaluator = evaluators().find(field->evaluatorId());
    if (evaluator == evaluators().end())
        return ErrorStatus::Ok;  // the field keeps its text
    std::wstring text;
    const FieldPlace place = placeOf(*field);
    if (const auto status = evaluator->second->evaluate(*field, place.host, context, text); status != ErrorStatus::Ok)
        return status;
    // The comparison is with the last result in the field, not with the text in the host. An
    // unchanged result leaves the host unopened and unmodified.
    if (text == field->text())
        return ErrorStatus::Ok;
    // This has to precede the call to the host, because setFieldText takes the new text from the
    // field.
    field->setText(text.c_str());
    const XoDbWriteScope<XoDbObject> host(place.host);
    if (!host)
        return host.status();
    const auto* protocol = xoCast<XoDbFieldHostPE>(host->queryX(XoDbFieldHostPE::desc()));
    return protocol ? protocol->setFieldText(host.get(), place.textName.c_str(), *field) : ErrorStatus::NotApplicable;
}

}  // namespace

XoDbFieldEvaluator::~XoDbFieldEvaluator() {
    // Searches by value, since one evaluator can be registered under several ids and no entry may
    // outlive it.
    std::erase_if(evaluators(), [this](const auto& entry) { return entry.second == this; });
}

// A second registration under the same id replaces the first without deleting it. The id must not
// be null, as it becomes a string key.
void xodbRegisterFieldEvaluator(const wchar_t* id, XoDbFieldEvaluator* evaluator) {
    if (evaluator)
        evaluators()[id] = evaluator;
    else
        evaluators().erase(id);
}

// The name of the text is ignored, because both classes handled here have just one text.
ErrorStatus XoDbFieldHostPE::setFieldText(XoDbObject* host, const wchar_t*, const XoDbField& field) const {
    if (auto* text = xoCast<XoDbText>(host))
        return text->setTextString(field.text());
    auto* text = xoCast<XoDbMText>(host);
    return text ? text->setContents(field.text()) : ErrorStatus::NotApplicable;
}

ErrorStatus XoDbField::set(const wchar_t* evaluatorId, const wchar_t* code) {
    const auto status = assign(m_evaluator, evaluatorId ? evaluatorId : L"");
    // The code is only replaced once the evaluator was assigned, so a failure leaves the old code
    // in place.
    if (status == ErrorStatus::Ok)
        m_code = code ? code : L"";
    return status;
}
ErrorStatus XoDbField::setText(const wchar_t* text) {
    return assign(m_text, text ? text : L"");
}

ErrorStatus XoDbField::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    // fileIn reads these strings in the same order, so a change here needs the same change there.
    filer->writeString(m_evaluator);
    filer->writeString(m_code);
    return filer->writeString(m_text);
}
ErrorStatus XoDbField::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readString(m_evaluator);
    filer->readString(m_code);
    return filer->readString(m_text);
}

ErrorStatus xodbEvaluateFields(XoDbDatabase* database, const XoDbObjectIdArray* ids, int context) {
    if (!database)
        return ErrorStatus::NoDatabase;
    auto status = ErrorStatus::Ok;  // the first failure; the other fields are still evaluated
    // The call is in the initializer, so it runs for each field even after a failure. With the
    // results Ok, NotApplicable, InvalidInput, the function returns NotApplicable.
    for (const XoDbObjectId field : fieldsOf(*database, ids))
        if (const auto failed = evaluate(field, context); status == ErrorStatus::Ok)
            status = failed;
    return status;
}

ErrorStatus xodbConvertFieldsToText(XoDbDatabase* database, const XoArray<std::wstring>& evaluatorIds, int) {
    if (!database)
        return ErrorStatus::NoDatabase;
    for (const XoDbObjectId id : fieldsOf(*database, nullptr)) {
        const XoDbWriteScope<XoDbField> field(id);
        const bool isMeant =
            field && std::any_of(evaluatorIds.begin(), evaluatorIds.end(),
                                 [&](const std::wstring& name) { return xoEqualNoCase(name, field->evaluatorId()); });
        // Stops at the first field that can't be erased, and those before it stay erased. Fields
        // that can't be opened or that belong to other evaluators are passed over.
        if (const auto status = isMeant ? field->erase() : ErrorStatus::Ok; status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}
