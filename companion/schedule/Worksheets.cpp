// The worksheets that show and change the property data of objects.
#include "base/properties/PropertySet.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/ScheduleDataUtils.h"
#include "companion/dialogs/StandardDialogs.h"
#include "companion/schedule/DataLines.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/autoattach/EditContext.h"
#include "schedule/autoattach/ScheduleDataXref.h"
#include "schedule/autoattach/XrefEdit.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/text/Format.h"
#include "util/dialogs/PropertyDataDialogs.h"

using Volo::ErrorStatus;
namespace Xref = ZelScheduleDataXref;

namespace {

constexpr const wchar_t *kAttachSets = L"attach", *kDetach = L"detach";

void addLines(const XoScriptLines& lines, ZelDialogForm& form) {
    for (const std::wstring& line : lines)
        form.addText(line);
}

// Changes the data of objects on the level that the project allows. Without a project, a nested object gets its own
// property set in the current drawing. A refused value takes back the whole worksheet. Objects to which a change does
// not apply are passed over and counted.
class Worksheet {
public:
    // If the command passes its own locks, the worksheet works with them and leaves saving the
    // referenced drawings to the command. With null it uses the locks of its context and saves
    // them itself at the end of edit. The form is kept by reference and has to outlive the
    // worksheet.
    Worksheet(const ZelDialogForm& form, ZelXrefWriteLockSet* commandLocks)
        : m_form(form), m_context(xoapCurrentDocument()), m_savesReferences(!commandLocks) {
        // Has to come first: the transaction flag that is read and cleared below must be that of
        // the lock set in use.
        if (commandLocks)
            m_context.useXrefLocks(*commandLocks);
        // Files that are locked from now on belong to the worksheet's own transaction.
        m_hadTransactions = m_context.xrefLocks().inTransaction();
        m_context.xrefLocks().setInTransaction(false);
    }
    // Puts the flag back on every way out, also when a refusal leaves edit early. A lock set that
    // belongs to the command thus returns to it in its former state.
    ~Worksheet() { m_context.xrefLocks().setInTransaction(m_hadTransactions); }

    // Attaches sets, then sets values, then detaches. A form can therefore attach a set and fill
    // it in one go, and a set that is named for both ends up detached. Each step handles all
    // objects before the next begins.
    void edit(const std::vector<ZelObjectEntry>& objects) {
        zelChangeWhole(*xodbWorkingDatabase(), [&] {
            for (const std::wstring& name : m_form.list(kAttachSets))
                forEach(objects, name, L"The property set \"%s\" does not apply to %d object(s).",
                        [&](const ZelObjectEntry& object) { return attach(object, name); });
            // Passes on the fields other than the named ones; their names are read as
            // Definition:Property.
            m_form.forOtherFields([&](const std::wstring& field, const std::wstring& value) {
                forEach(objects, propertyNamed(field).definition, kLackSet,
                        [&](const ZelObjectEntry& object) { return setValue(object, field, value); });
            });
            for (const std::wstring& name : m_form.list(kDetach))
                forEach(objects, name, kLackSet, [&](const ZelObjectEntry& object) { return detach(object, name); });
        });
        // Reached only if the whole change went through. After a refusal neither the saving nor
        // the notes take place.
        if (m_savesReferences)
            m_context.xrefLocks().saveAndReleaseAll();
        // A change that applied to no object is reported as a failure, one that missed only some
        // of them as plain output.
        for (const Note& note : m_notes)
            note.isFailure ? xoutReportFailure(note.text) : xoutPrint(note.text);
    }

private:
    static constexpr const wchar_t* kLackSet = L"The property set \"%s\" is missing on %d object(s).";

    // `change` returns false for an object that it passes over.
    void forEach(const std::vector<ZelObjectEntry>& objects, const std::wstring& definition, const wchar_t* passedOver,
                 const std::function<bool(const ZelObjectEntry&)>& change) {
        // The changes are made inside the predicate. That works because count_if calls it exactly
        // once for each object and does not stop at the first one passed over.
        const auto count = std::ranges::count_if(objects, [&](const auto& object) { return !change(object); });
        // The name is looked up only when no object took the change, as a set that was found
        // proves the name right. Without any objects both numbers are 0, so the name is still
        // checked but no note is added.
        if (count == std::ssize(objects))
            definitionNamed(definition);  // refuses a name that is misspelt
        // With 3 objects, 1 passed over gives an ordinary note and 3 give a failure.
        if (count > 0)
            m_notes.push_back({L"\n" + xoFormat(passedOver, definition, count), count == std::ssize(objects)});
    }

    // Checks only the form of the text. Whether the definition and the property exist turns out
    // later, in forEach and read.
    ZelPropertyName propertyNamed(const std::wstring& field) const {
        const std::optional<ZelPropertyName> name = ZelPropertyName::parse(field);
        if (!name)
            m_form.refuse(xoFormat(L"\"%s\" is not of the form Definition:Property.", field));
        return *name;
    }

    // Finds how deep in the object's path its data may be changed. If there is no such level the
    // worksheet is refused as a whole, unlike a missing set, which only passes the object over.
    int levelOf(const ZelObjectEntry& object) const {
        int level = 0;
        if (Xref::findEligibleLevel(m_context.document(), m_context.mode(), object.id, object.path, level) !=
            ErrorStatus::Ok)
            m_form.refuse(L"The drawing that holds the object's data cannot be changed.");
        return level;
    }

    XoDbObjectId definitionNamed(const std::wstring& name) const {
        const XoDbObjectId id = ZelDbPropertySetDefDictionary(xodbWorkingDatabase()).idOf(name.c_str());
        if (id.isNull())
            m_form.refuse(xoFormat(L"There is no property set definition \"%s\".", name));
        return id;
    }

    // The filter is applied to the source object, which can differ from the selected one. An
    // object whose source cannot be resolved is passed over like one to which the set does not
    // apply.
    bool attach(const ZelObjectEntry& object, const std::wstring& name) {
        const XoDbObjectId definition = definitionNamed(name);
        ZelScheduleDataSource source;
        if (resolveScheduleDataSource(object.id, object.path, definition, source) != ErrorStatus::Ok ||
            !ZelPsdFilters(definition).appliesTo(source.object))
            return false;
        // A related source gets the set directly. In the other case it is attached by name along
        // the path; only then is levelOf evaluated, so a related source is not refused for lack of
        // a level.
        m_form.require(source.kind == ZelScheduleDataSource::kRelated
                           ? Xref::attachPropertySetToTarget(m_context, definition, source.object)
                           : Xref::attachPropertySet(m_context, name, object.id, object.path, levelOf(object), true));
        return true;
    }

    bool detach(const ZelObjectEntry& object, const std::wstring& name) {
        if (ZelScheduleDataUtils::effectivePropertySet(object, name).isNull())
            return false;
        const ErrorStatus status = Xref::removePropertySet(m_context, name, object.id, object.path, levelOf(object));
        // A set can be in effect for the object and yet not be found at the level where it would
        // be removed. That counts as passed over; any other error refuses the worksheet.
        m_form.require(status == ErrorStatus::KeyNotFound ? ErrorStatus::Ok : status);
        return status == ErrorStatus::Ok;
    }

    // Finds the set that is in effect, makes sure that it lies where it may be changed, parses the
    // text by the property's type and writes it. Only an object without such a set is passed over;
    // all other obstacles refuse.
    bool setValue(const ZelObjectEntry& object, const std::wstring& field, const std::wstring& text) {
        const ZelPropertyName name = propertyNamed(field);
        XoDbObjectId set = ZelScheduleDataUtils::effectivePropertySet(object, name.definition);
        if (set.isNull())
            return false;
        // A style-based set is written where it was found. For other sets the one in effect may
        // lie on another level, so the set is attached at the eligible level and looked up there,
        // which replaces the id in set.
        if (!isStyleBased(set)) {
            const int level = levelOf(object);
            // Runs for each field, so with two properties of one set it is called again when the
            // set is already there, and has to succeed then too.
            m_form.require(Xref::attachPropertySet(m_context, name.definition, object.id, object.path, level, true));
            m_form.require(Xref::findPropertySet(name.definition, object.id, object.path, level, set));
        }
        // Read from the definition that the set itself refers to, which may be in a referenced
        // drawing. It comes before the edit begins, so a text that does not fit is refused before
        // that drawing is opened for the change.
        const Value value = read(definitionOf(set), name, field, text);
        // Covers the drawing that holds the set. If the edit is refused, write is not called;
        // otherwise finish gets its result and returns the status that counts.
        ZelXrefEdit edit(&m_context.xrefLocks(), set.database());
        const ErrorStatus status = edit.isRefused() ? ErrorStatus::LockFailed : edit.finish(write(set, value));
        if (status != ErrorStatus::Ok)
            m_form.refuse(ZelTyped::refusal(field, text, ZelTyped::reasonFor(status)));
        return true;
    }

    // Gives a null id if the set cannot be opened; read then refuses through the status of the
    // definition.
    static XoDbObjectId definitionOf(XoDbObjectId setId) {
        const XoDbOpened<ZelDbPropertySet> set(setId);
        return set ? set->definitionId() : XoDbObjectId();
    }

    static bool isStyleBased(XoDbObjectId set) { return ZelPsdFilters(definitionOf(set)).isStyleBased(); }

    struct Value {
        uint32_t propertyId;
        ZelVariant data;
    };
    Value read(XoDbObjectId definitionId, const ZelPropertyName& name, const std::wstring& field,
               const std::wstring& text) const {
        const XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
        // Has to precede the access below, since a definition that did not open cannot be
        // dereferenced.
        m_form.require(definition.status());
        const ZelPropertyDef* const property = definition->property(name.property);
        if (!property)
            m_form.refuse(xoFormat(L"The property set \"%s\" has no property \"%s\".", name.definition, name.property));
        const std::optional<ZelVariant> value = Zel::parsePropertyValue(text, property->type);
        if (!value)
            m_form.refuse(ZelTyped::refusal(field, text, zelPropertyComplaint(property->type)));
        return {property->id, *value};
    }

    // Returns the reason why the set did not open, or else the result of setting the value.
    static ErrorStatus write(XoDbObjectId setId, const Value& value) {
        const XoDbOpened<ZelDbPropertySet> set(setId, XoDb::OpenMode::ForWrite);
        return set ? set->setAt(value.propertyId, value.data) : set.status();
    }

    const ZelDialogForm& m_form;
    ZelScheduleDataEditContext m_context;
    const bool m_savesReferences;
    bool m_hadTransactions = false;
    struct Note {
        std::wstring text;
        bool isFailure;  // The change applied to none of the objects.
    };
    // Collected instead of printed at once, because a later refusal takes back the changes they
    // tell of.
    std::vector<Note> m_notes;
};

// A container supplies objects with their paths. An array has only ids, so its objects get empty
// paths and count as not nested. A record of any other kind gives an empty list.
std::vector<ZelObjectEntry> objectsOf(const ZelUiWshtEditScheduleDataParams& record) {
    if (const auto* const container = xoCast<ZelUiWshtEditScheduleDataContainerParams>(&record))
        return container->objects->entries;
    std::vector<ZelObjectEntry> objects;
    if (const auto* const array = xoCast<ZelUiWshtEditScheduleDataArrayParams>(&record))
        for (const XoDbObjectId id : array->ids)
            objects.push_back({id, {}});
    return objects;
}

// Shows the number of all objects but the data of the first only; the changes then apply to all of
// them.
ErrorStatus editData(ZelUiWshtEditScheduleDataParams& record, ZelDialogForm& form) {
    const std::vector<ZelObjectEntry> objects = objectsOf(record);
    XoScriptLines lines{xoFormat(L"%d object(s)", objects.size())};
    if (!objects.empty())
        zelDescribePropertySets(objects.front(), lines);
    addLines(lines, form);
    ZelDbPropertySetDefDictionary definitions(xodbWorkingDatabase());
    zelListDefinitions(definitions, form, {}, L"Property set definitions");
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    // Only this kind of record brings locks along. For the others the pointer is null, and the
    // worksheet saves the referenced drawings itself.
    const auto* const fromTags = xoCast<ZelUiWshtEditScheduleDataContainerParams2>(&record);
    Worksheet(form, fromTags ? fromTags->xrefLocks : nullptr).edit(objects);
    return ErrorStatus::Ok;
}
// The last row accepts any further field, which is how single properties are given.
const ZelDialogRow kEditWorksheet(L"ZelUiWshtEditScheduleData",
                                  {{kAttachSets, L"", L"the names of property sets to attach"},
                                   {kDetach, L"", L"the names of property sets to remove"},
                                   {kZelOtherFields, L"", L"Definition:Property=VALUE"}},
                                  &editData);

// Only shows data and changes nothing. It covers the model space with the blocks shown in it; the
// line for an empty result keeps the dialog from being blank.
ErrorStatus browseData(ZelDialogForm& form) {
    XoScriptLines lines;
    zelDescribeBlockData(xodbWorkingDatabase()->modelSpaceId(), lines);
    if (lines.empty())
        lines.push_back(L"No object has property data.");
    addLines(lines, form);
    return form.ask() ? ErrorStatus::Ok : ErrorStatus::RefusedByUser;
}
const ZelDialogRow kBrowse(L"ZelUiWshtBrowsePropertyData", {}, &browseData);

// Passes the path along with the object, so that data of an object inside nested references is
// described as well. Nothing is changed here either.
ErrorStatus showExternalData(ZelUiDlgPropertyDataExtParams& record, ZelDialogForm& form) {
    XoScriptLines lines{L"Object " + xoScriptHandle(record.object)};
    zelDescribePropertySets({record.object, record.path}, lines);
    addLines(lines, form);
    return form.ask() ? ErrorStatus::Ok : ErrorStatus::RefusedByUser;
}
const ZelDialogRow kExternalData(L"ZelUiDlgPropertyDataExt", {}, &showExternalData);

}  // namespace
