// Commands that show, update and repair the relations between the product's objects.
#include "app/subsystems/Commands.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Field.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/commands/GeneralCommandTexts.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/WholeDrawings.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
namespace Text = ZelGeneralCommandText;

namespace {

constexpr int32_t kSelectObjects = 11873;
constexpr int kFieldContext = 32;

// Can return null, for instance when there is no session, so every caller tests the result before
// using it.
ZelRelationGraph* graphOf(XoDbDatabase* db) {
    return zelBaseSession() ? zelBaseSession()->relationGraph(db) : nullptr;
}

// --- Showing ---

void showPicked(void (ZelRelationGraph::*show)(XoDbObjectId)) {
    // Asks for one object after another until getEntity returns false. An object that can't be
    // opened is reported, and the loop goes on with the next question.
    for (XoDbObjectId id; Zelu::getEntity(id);) {
        const XoDbOpened<XoDbObject> object(id);
        // The graph comes from the object's own database rather than from the working one, so the
        // id is looked up in the drawing it belongs to.
        ZelRelationGraph* const graph = object ? graphOf(object->database()) : nullptr;
        zelBaseReportStatus(object.status());
        if (graph)
            (graph->*show)(id);
    }
}

void dumpAll(void (ZelRelationGraph::*dump)()) {
    XoArray<XoApDocument*> documents;
    Zelu::getOpenDocuments(documents);
    bool isFirst = true;
    for (const XoApDocument* const document : documents) {
        ZelRelationGraph* const graph = graphOf(document->database());
        if (!graph)
            continue;
        // Pauses between drawings but not before the first: exchange returns true just once.
        // Drawings without a graph are skipped earlier and cause no pause, so with three drawings
        // of which the second has no graph, there is a single pause.
        if (!std::exchange(isFirst, false))
            Zelu::waitForEnter(L"\n\nPAUSE: Press <Enter> to continue >>> ");
        (graph->*dump)();
    }
}

// --- Updating ---

// Returns the object if it has texts with fields, or the objects inside it if it is a block reference.
XoDbObjectIdArray fieldBearersIn(XoDbObjectId object) {
    // This array works as a queue that starts with the given object. The loop uses an index
    // because appending may move the elements, which would invalidate iterators.
    XoDbObjectIdArray objects{object}, bearers;
    std::set<XoDbObjectId> visited;
    for (size_t i = 0; i < objects.size(); ++i) {  // nested objects are appended meanwhile
        // A multi-view block is taken as a whole: it goes into the result, and its content isn't
        // searched.
        if (objects[i].isKindOf(ZelDbMvBlockRef::desc())) {
            bearers.append(objects[i]);
            continue;
        }
        const XoDbOpened<XoDbBlockReference> reference(objects[i]);
        // Each block definition is expanded once per call, however many references to it are met.
        // This avoids duplicate results and keeps the queue from growing without end.
        if (reference && visited.insert(reference->blockTableRecord()).second)
            Zel::blockEntityIds(reference->blockTableRecord(), objects);
    }
    return bearers;
}

// Changes no property of the reference. What it shows has changed inside its block, so the
// reference itself has to be marked explicitly.
void markModified(XoDbObjectId reference) {
    const XoDbOpened<XoDbBlockReference> opened(reference, OpenMode::ForWrite);
    if (opened)
        opened->assertWritable();
    else
        zelBaseReportStatus(opened.status());
}

// Objects that can't be opened for writing as the product's entities are skipped without a
// message.
void redraw(const XoDbObjectIdArray& ids) {
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<ZelDbEntity> entity(id, OpenMode::ForWrite); entity)
            entity->refresh(true);
}

// The relations are updated before the fields are evaluated, so the fields work with updated
// objects; the redrawing comes last and shows the new texts.
void update(const XoDbObjectIdArray& selection) {
    if (ZelRelationGraph* const graph = graphOf(xodbWorkingDatabase()))
        graph->update(selection);
    std::map<uint32_t, XoDbObjectIdArray> byDrawing;  // external references contain objects of other drawings
    for (const XoDbObjectId id : selection) {
        const XoDbObjectIdArray bearers = fieldBearersIn(id);
        for (const XoDbObjectId bearer : bearers)
            byDrawing[bearer.drawingNumber()].append(bearer);
        // An object with its own fields is returned as the only element. A different first element
        // therefore means that the selected object is a block reference around the bearers, and it
        // needs the mark itself.
        if (!bearers.isEmpty() && bearers.front() != id)
            markModified(id);
    }
    for (const auto& [drawing, ids] : byDrawing) {
        // A group exists only once an id has been appended, so front() is valid, and its database
        // is right for the whole group because the groups are formed by drawing.
        xodbEvaluateFields(ids.front().database(), &ids, kFieldContext);
        redraw(ids);
    }
}

// Updates the referenced drawings first, because their objects are shown in this one. Appends the blocks that stand for
// other drawings.
void updateWithReferences(XoDbXrefGraphNode& node, XoDbObjectIdArray& blocks) {
    // Marked before the recursion: a drawing that is reached by two routes is handled once, and
    // drawings that refer to each other in a circle don't recurse forever.
    node.setMarked(true);
    for (int i = 0; i < node.numOut(); ++i)
        if (!node.out(i)->isMarked())
            updateWithReferences(*node.out(i), blocks);
    // Tested after the recursion, so the references of an unresolved drawing have still been
    // visited.
    if (!node.database() || node.xrefStatus() != XoDbBlockTableRecord::kResolved)
        return;
    // Collects entities and other product objects for the graph; the redrawing then takes effect
    // on those that open as entities.
    XoDbObjectIdArray ids = Zel::objectsOfClass(node.database(), ZelDbEntity::desc());
    ids.append(Zel::objectsOfClass(node.database(), ZelDbObject::desc()));
    if (ZelRelationGraph* const graph = graphOf(node.database()))
        graph->update(ids);
    redraw(ids);
    if (!node.btrId().isNull())
        blocks.append(node.btrId());
}

void updateAll() {
    xodbEvaluateFields(xodbWorkingDatabase(), nullptr, kFieldContext);
    XoDbXrefGraph drawings;
    if (xoedGetCurDwgXrefGraph(drawings, false) != ErrorStatus::Ok || drawings.isEmpty())
        return;
    XoDbObjectIdArray blocks;
    updateWithReferences(*drawings.hostDwg(), blocks);
    // Marks the references in a separate pass, once the recursion has updated all the drawings it
    // can reach.
    for (const XoDbObjectId id : blocks) {
        XoDbObjectIdArray references;
        if (const XoDbOpened<XoDbBlockTableRecord> block(id); block)
            block->referenceIds(references);
        for (const XoDbObjectId reference : references)
            markModified(reference);
    }
}

void updateSelected() {
    ZelUiPrEntitySet prompt(zelText(kSelectObjects));
    const int result = prompt.go();
    // An empty answer means the whole drawing with its references, and a value means just the
    // selection. Any other result, such as cancelling, does nothing.
    if (result == PromptResult::Empty)
        updateAll();
    else if (result == PromptResult::Value)
        update(prompt.selectedIds());
}

// --- Repairing objects that lost their owners in an interchange file ---

void mendOwner(XoDbObjectId owner, XoDbObjectId id) {
    // Opened for reading first, because an object that already has an owner is left as it is and
    // never needs to be opened for writing.
    const XoDbOpened<XoDbObject> object(id);
    if (!object || !object->ownerId().isNull())
        return;
    // OpenForWrite is accepted as well: the object is then already open in the mode that
    // setOwnerId needs.
    if (const ErrorStatus status = object->upgradeOpen();
        status != ErrorStatus::Ok && status != ErrorStatus::OpenForWrite)
        return zelBaseReportStatus(status);

    std::wstring name = L"???";
    if (const XoDbOpened<XoDbObject> opened(owner); opened) {
        const auto* const dictionary = xoCast<XoDbDictionary>(opened.get());
        name = dictionary && dictionary->has(id) ? dictionary->nameOf(id) : L"Extension Dictionary";
    }
    const ErrorStatus status = object->setOwnerId(owner);
    if (status == ErrorStatus::Ok)
        xoutPrintf(L"\nFixed owner of dictionary: %s", name);
    else
        xoutPrintf(L"\nERROR: Could not fix owner of dictionary: %s (%s)", name, voloErrorStatusText(status));
    xoutPrintf(L"\nOwner is %s", Zel::handleText(owner));
}

// Gathers all pairs before changing anything, so no iterator or dictionary is still in use when
// mendOwner opens objects for writing. If an object occurs in several pairs, the first successful
// one wins, since mendOwner skips objects with an owner; dictionary entries come before extension
// dictionaries.
void mendOwners() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> owned;  // owner and object
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbDictionary::desc())) {
        const XoDbOpened<XoDbDictionary> dictionary(id);
        // Stays null if the dictionary can't be opened, which is why the loop tests the iterator
        // before each step.
        const std::unique_ptr<XoDbDictionaryIterator> entry(dictionary ? dictionary->newIterator() : nullptr);
        for (; entry && !entry->done(); entry->next())
            owned.emplace_back(id, entry->objectId());
    }
    // Extension dictionaries are gathered separately because they belong directly to an object and
    // are found through it, not through an entry.
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbObject::desc()))
        if (const XoDbOpened<XoDbObject> object(id); object && !object->extensionDictionaryId().isNull())
            owned.emplace_back(id, object->extensionDictionaryId());
    for (const auto& [owner, id] : owned)
        mendOwner(owner, id);
}

// The showing and dumping commands come in pairs that share one loop and differ only in the graph
// method they pass.
constexpr ZelUiCmd::CommandRow kRelationCommands[] = {
    {L"ZelObjRelShow", Text::kRelationShow, [] { showPicked(&ZelRelationGraph::show); }},
    {L"ZelObjRelUpdate", Text::kRelationUpdate, &updateSelected, XoEdCommandFlag::UsePickfirst},
    {L"ZelObjRelUpdateAll", Text::kRelationUpdateAll, &updateAll,
     XoEdCommandFlag::NotRepeated | XoEdCommandFlag::UsePickfirst},
    {L"ZelObjRelDump", Text::kRelationDump, [] { dumpAll(&ZelRelationGraph::dump); }},
    {L"ZelPostDxfinFix", Text::kPostDxfinFix, &mendOwners},
    {L"ZelObjRelShowEnhancedReferences", Text::kEnhancedReferenceShow,
     [] { showPicked(&ZelRelationGraph::showEnhanced); }},
    {L"ZelObjRelDumpEnhancedReferences", Text::kEnhancedReferenceDump,
     [] { dumpAll(&ZelRelationGraph::dumpEnhanced); }},
};

}  // namespace

class ZelUiCmdObjRelGraph : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kRelationCommands); }
};

std::unique_ptr<ZelUiCmd> newObjRelGraphCommands() {
    return std::make_unique<ZelUiCmdObjRelGraph>();
}
