/*
 * Brings the property sets of a drawing into line with the filters of their definitions. A request
 * becomes one Pass, which first removes sets whose filter rejects their object, then walks the
 * objects and attaches the sets that are absent. The walk descends through block references and
 * keeps the path to the current object, since the same block contents can be reached through
 * several references. Changed external references are saved at the end of the pass, and only then
 * are the deferred updates run.
 */
#include "schedule/autoattach/AutoAttach.h"

#include "app/subsystems/Schedule.h"
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/properties/Maintenance.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockWalk.h"
#include "host/db/tables/SymbolTables.h"
#include "schedule/autoattach/EditContext.h"
#include "schedule/autoattach/ScheduleDataXref.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;
using ZelScheduleDataUtils::getPropSetDefId;

namespace {

// Model space and paper space are layouts, so objects placed directly there give false. So does an
// object that cannot be opened.
bool liesInBlockDefinition(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    const XoDbOpened<XoDbBlockTableRecord> owner(entity ? entity->ownerId() : XoDbObjectId());
    return owner && !owner->isLayout();
}

// Null for objects that are not a ZelDbEntity, which callers have to expect.
XoDbObjectId styleOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbEntity> entity(id);
    return entity ? entity->styleId() : XoDbObjectId();
}

// Null for anything that is not a block reference or cannot be opened.
XoDbObjectId blockShownBy(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockReference> reference(id);
    return reference ? reference->blockTableRecord() : XoDbObjectId();
}

bool isPlainExternalReference(XoDbObjectId id) {
    // Compares the exact class. An object of a class derived from the block reference does not
    // count as plain, even if its block comes from an external file.
    if (id.runtimeClass() != XoDbBlockReference::desc())
        return false;
    const XoDbOpened<XoDbBlockTableRecord> block(blockShownBy(id));
    return block && block->isFromExternalReference();
}

// While an external reference is edited in place, only its work set takes part, and the definitions that its file has.
void keepWorkSet(const XoDbDatabase& drawing, XoDbObjectIdArray& ids) {
    const XoDbOpened<XoDbLongTransaction> edit(xodbCurrentLongTransaction(drawing));
    XoDbDatabase* const file = edit ? edit->originBlock().database() : nullptr;
    // An edit whose block originates in this same drawing restricts nothing, so the list stays
    // whole.
    if (!edit || file == &drawing)
        return;
    // The list may hold definitions or objects. A definition stays if the edited file has one of
    // the same name, because ids differ between drawings. Anything else stays if it is in the work
    // set.
    std::erase_if(ids, [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbPropertySetDef> definition(id);
        XoDbObjectId counterpart;
        return definition ? getPropSetDefId(file, definition->objectName(), counterpart) != ErrorStatus::Ok
                          : !edit->workSetHas(id);
    });
}

// Whether the object, or the style, belongs to an external reference that is being edited in place. Its file has
// definitions of its own, which can apply to it.
bool belongsToEditedFile(const XoDbDatabase& drawing, const ZelObjectEntry& object) {
    const XoDbOpened<XoDbLongTransaction> edit(xodbCurrentLongTransaction(drawing));
    if (!edit || edit->originBlock().database() == &drawing)
        return false;
    // For an object inside references the outermost one decides, as that is what the work set is
    // asked about. The second test also covers ids among the copied definitions, such as a style.
    return edit->workSetHas(object.path.isEmpty() ? object.id : object.path.front()) ||
           edit->copiedDefinitions().contains(object.id);
}

// Nothing is held open between the steps, because a new set writes to its definition.
class Pass {
public:
    explicit Pass(XoApDocument& document) : m_context(&document), m_drawing(*document.database()) {
        Zelu::getSysVar(L"ZELXREFPSDAUTOATTACH", m_includesReferences);  // stays on if it cannot be read
    }

    ErrorStatus run(const ZelPsdAutoAttachRequest& request, bool force) {
        // With force the request's own lists are ignored: all definitions are taken, and the walk
        // over the layouts replaces the list of objects.
        const XoDbObjectIdArray definitions = force ? collectPropertySetDefinitions() : request.definitions;
        if (!definitions.isEmpty()) {
            // Removal goes first, so that a set about to go is not counted as present when the
            // attaching step looks for gaps.
            removeInapplicablePropertySets(definitions);
            attachToLayoutObjects(definitions);
        }
        if (!force && !request.entities.isEmpty())
            attachToObjects(request.entities, collectPropertySetDefinitions());
        // Has to come last. The pass opens no transaction that would save the references, and the
        // context releases them unsaved when it is destroyed.
        m_context.xrefLocks().saveAndReleaseAll();
        return m_lastFailure;
    }

private:
    struct Definition {
        ZelRmCString name;  // empty if the definition cannot be read
        ZelPsdFilters filter;
    };

    // Reads each definition once per pass. The returned reference stays valid while further
    // definitions are added, because std::map does not move its elements; attachToObject relies on
    // this when it looks up a second definition.
    const Definition& definitionOf(XoDbObjectId id) {
        auto known = m_definitions.find(id);
        if (known == m_definitions.end()) {
            const XoDbOpened<ZelDbPropertySetDef> opened(id);
            const Definition definition{opened ? opened->objectName() : ZelRmCString(), ZelPsdFilters(id)};
            known = m_definitions.emplace(id, definition).first;
        }
        return known->second;
    }

    // Keeps the latest failure and lets the pass go on, so one object that fails does not stop the
    // rest.
    void note(ErrorStatus status) {
        if (status != ErrorStatus::Ok)
            m_lastFailure = status;
    }

    XoDbObjectIdArray collectPropertySetDefinitions() const {
        XoDbObjectIdArray ids;
        ZelDbPropertySetDefDictionary(&m_drawing).ids(ids);
        keepWorkSet(m_drawing, ids);
        return ids;
    }

    // --- Attaching ---

    void attachToLayoutObjects(const XoDbObjectIdArray& definitions) {
        // All ids are collected and the block records closed again before the first object is
        // visited.
        XoDbObjectIdArray ids;
        for (const XoDbObjectId blockId : Zel::objectsOfClass(&m_drawing, XoDbBlockTableRecord::desc()))
            if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block && block->isLayout())
                ids.append(block->entityIds());
        keepWorkSet(m_drawing, ids);
        attachToObjects(ids, definitions);
    }

    void attachToObjects(const XoDbObjectIdArray& ids, const XoDbObjectIdArray& definitions) {
        for (const XoDbObjectId id : ids) {
            if (!XoDbBlockWalk::goesOn())
                return;
            // An empty path means the object was named directly. If it lies in a block definition
            // it is skipped here, since the contents of blocks are handled only through a
            // reference, with a path.
            if (id.isErased() || (m_path.isEmpty() && liesInBlockDefinition(id)))
                continue;
            // Skips the reference together with its contents.
            if (!m_includesReferences && isPlainExternalReference(id))
                continue;
            // The contents come before the reference itself, which can carry sets of its own.
            if (id.isKindOf(XoDbBlockReference::desc()))
                attachToBlockContents(id, definitions);
            attachToObject(id, definitions);
        }
    }

    void attachToBlockContents(XoDbObjectId reference, const XoDbObjectIdArray& definitions) {
        const XoDbObjectId block = blockShownBy(reference);
        // Only blocks on the current path are barred. If references A and B both show block D, its
        // contents are visited twice, with the paths A and B.
        if (m_blocksOnPath.contains(block))
            return;  // a damaged block holds itself
        const XoDbBlockWalk walk(block);
        XoDbObjectIdArray contents;
        Zel::blockEntityIds(block, contents);
        // The outermost reference is at the front, which attachToObject relies on. Both lists grow
        // and shrink together, and the removal below also runs when the inner walk stops early.
        m_path.append(reference);
        m_blocksOnPath.append(block);
        attachToObjects(contents, definitions);
        m_blocksOnPath.pop_back();
        m_path.pop_back();
    }

    void attachToObject(XoDbObjectId id, const XoDbObjectIdArray& definitions) {
        const XoDbObjectId style = styleOf(id);
        // Must precede locatePropertySets below, or a set that has just been removed would still
        // block its replacement.
        removeInapplicableFromObject(id, m_path);
        if (!style.isNull())
            removeInapplicableFromObject(style, {});
        ZelLocatedPropertySetMap located;
        ZelScheduleDataUtils::locatePropertySets(id, m_path, located);
        for (const XoDbObjectId definitionId : definitions) {
            const Definition& definition = definitionOf(definitionId);
            if (located.contains(definition.name))
                continue;
            // An object under in-place editing is judged by the filter of the definition with this
            // name in the edited file, if there is one. Otherwise the drawing's own definition
            // decides.
            const XoDbObjectId inEditedFile =
                Zel::definitionInEditedFile(m_path.isEmpty() ? id : m_path.front(), definition.name);
            const ZelPsdFilters& filter = definitionOf(inEditedFile.isNull() ? definitionId : inEditedFile).filter;
            // A definition goes either to the object, along its path, or to the style, never to
            // both. Objects that share a style therefore share that set.
            if (!filter.isStyleBased() && filter.appliesTo(id))
                note(ZelScheduleDataXref::attachPropertySet(m_context, definition.name, id, m_path, 0, false));
            else if (filter.isStyleBased() && filter.appliesTo(style))
                note(ZelScheduleDataXref::attachPropertySetToTarget(m_context, definitionId, style));
        }
    }

    // --- Removing. Sets that are stored in other drawings, or will be, are left alone. ---

    void removeInapplicableFromObject(XoDbObjectId id, const XoDbObjectIdArray& path) {
        if (belongsToEditedFile(m_drawing, {id, path}))
            return;
        ZelLocatedPropertySetMap located;
        ZelScheduleDataUtils::locatePropertySets(id, path, located);
        // Sets of one name can sit at several levels, so each is tested alone and removed at the
        // level where it was found.
        for (const auto& [name, record] : located)
            for (const ZelLocatedPropertySets::Found& found : record.sets)
                if (found.set.database() == &m_drawing && isMisplaced(found.set, id))
                    note(ZelScheduleDataXref::removePropertySet(m_context, name, id, path, found.level));
    }

    // Starts from the sets that use a definition and works back to their objects, so it does not
    // depend on the walk over the layouts.
    void removeInapplicablePropertySets(const XoDbObjectIdArray& definitions) {
        for (const XoDbObjectId definitionId : definitions) {
            const Definition& definition = definitionOf(definitionId);
            for (const XoDbObjectId set : Zel::propertySetsUsing(definitionId))
                if (const auto object = objectWith(set);
                    object && isMisplaced(set, object->id) && !belongsToEditedFile(m_drawing, *object))
                    note(ZelScheduleDataXref::removePropertySet(m_context, definition.name, object->id, object->path,
                                                                0));
        }
    }

    // Judges a set by the definition it refers to itself. Guest sets and sets that cannot be
    // opened are never misplaced, and so are kept.
    bool isMisplaced(XoDbObjectId setId, XoDbObjectId object) {
        const XoDbOpened<ZelDbPropertySet> set(setId);
        return set && !set->isGuest() && definitionOf(set->definitionId()).filter.rejects(object);
    }

    // Returns nothing for an object inside a reference that is not loaded.
    static std::optional<ZelObjectEntry> objectWith(XoDbObjectId setId) {
        const XoDbOpened<ZelDbPropertySet> set(setId);
        ZelObjectEntry object;
        bool isHeld = false;
        if (!set || ZelScheduleDataUtils::forwardedObject(set->ownerObjectId(), object, isHeld) != ErrorStatus::Ok)
            return std::nullopt;
        return object;
    }

    ZelScheduleDataEditContext m_context;
    XoDbDatabase& m_drawing;
    int m_includesReferences = 1;
    std::map<XoDbObjectId, Definition> m_definitions;
    XoDbObjectIdArray m_path, m_blocksOnPath;  // of the objects being visited
    ErrorStatus m_lastFailure = ErrorStatus::Ok;
};

}  // namespace

ErrorStatus autoAttachPropertySets(const ZelPsdAutoAttachRequest& request, bool force) {
    // Comes before the document check, so an empty request succeeds even when no document is open.
    if (!force && request.entities.isEmpty() && request.definitions.isEmpty())
        return ErrorStatus::Ok;
    XoApDocument* const document = request.document ? request.document : xoapCurrentDocument();
    if (!document || !document->database())
        return ErrorStatus::InvalidInput;
    // The Pass is a temporary that is gone at the end of this statement, along with its edit
    // context, before the updates below run.
    const ErrorStatus status = Pass(*document).run(request, force);
    // The command's own updates have run already, so tags learn of the new sets here, in the same undo step.
    if (ZelUpdateController* const updates = zelBaseDeferredUpdates(zelBaseSession(), document->database()))
        updates->commandFinished();
    return status;
}

void autoAttachPropertySets(XoApDocument* document, const XoDbObjectIdArray& objects,
                            const XoDbObjectIdArray& definitions, bool force) {
    autoAttachPropertySets({objects, definitions, document}, force);  // its failures are not the command's
}
