// Commands for blocks, external references and attributes.
#include <numbers>

#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/DependentSymbols.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/selection/Selection.h"
#include "system/files/Path.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

bool pickReference(const wchar_t* prompt, XoDbObjectId& id) {
    XoGePoint3d point;
    if (!XoEdAsk::forObject(prompt, id, point))
        return false;
    // Opening as a block reference fails for an object of another type. A missed pick was reported
    // by forObject already, so only this case needs a message.
    if (XoDbOpened<XoDbBlockReference>(id))
        return true;
    xoutReportFailure(L"\nThis is not a block reference.");
    return false;
}

// Asks for the value of each attribute of the block that is not constant.
void askForAttributes(XoDbObjectId referenceId) {
    XoDbObjectIdArray contents;
    XoGeMatrix3d transform;
    {
        // The block's contents are copied within this scope, so that the reference is closed again
        // before the prompts and can be opened for writing below.
        const XoDbOpened<XoDbBlockReference> reference(referenceId);
        if (!reference)
            return;
        transform = reference->blockTransform();
        if (const XoDbOpened<XoDbBlockTableRecord> block(reference->blockTableRecord()); block)
            contents = block->entityIds();
    }
    for (const XoDbObjectId id : contents) {
        // Made for each object of the block. If the object turns out to be no definition, or a
        // constant one, the unique pointer drops it at the continue.
        auto attribute = std::make_unique<XoDbAttribute>();
        std::wstring prompt;
        {
            const XoDbOpened<XoDbAttributeDefinition> definition(id);
            if (!definition || definition->isConstant())
                continue;
            // The transform takes the attribute from the coordinates of the block to its place in
            // the drawing.
            attribute->setAttributeFromBlock(definition.get(), transform);
            prompt = xoFormat(L"\n%s <%s>: ", definition->prompt().empty() ? definition->tag() : definition->prompt(),
                              definition->textString());
        }
        // Enter and Esc both keep the text from the definition, and the attribute is appended in
        // either case. So a cancelled prompt does not leave the new reference without some of its
        // attributes.
        if (std::wstring text; xoedGetString(true, prompt.c_str(), text) == XoResult::Normal && !text.empty())
            attribute->setTextString(text.c_str());
        // The new reference lies on the current layer, which can be locked. That must not keep its
        // attributes out.
        const XoDbOpened<XoDbBlockReference> reference(referenceId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        const ErrorStatus status = reference ? reference->appendAttribute(attribute.get()) : reference.status();
        xoedReport(status);
        // Ownership passes to the reference only if the append succeeded; otherwise the unique
        // pointer deletes the attribute.
        if (status == ErrorStatus::Ok)
            attribute.release()->close();
    }
}

// Returns whether a drawing can contain the file, and prints why not.
bool canContain(const std::wstring& path) {
    // The comparison ignores case, so PLAN.DXF is refused like plan.dxf.
    const bool isExchangeFile = xoEqualNoCase(XoPath::extension(path), L".dxf");
    if (isExchangeFile)
        xoutReportFailure(
            xoFormat(L"\nOnly \".dwg\" files can be inserted. Open %s and save it as a \".dwg\" first.", path));
    return !isExchangeFile;
}

// Finds the block, or else makes it from the drawing file of that name. Returns null after printing what failed.
XoDbObjectId findOrImportBlock(const std::wstring& name) {
    XoDbDatabase& database = *xoapDocManager()->curDocument()->database();
    // A block with the typed name wins over a file of that name, so no file is searched for or
    // read in that case.
    XoDbObjectId block = xodbFindRecord(database, XoDbTable::Blocks, name.c_str());
    if (!block.isNull())
        return block;
    const std::wstring path = xoapFindFile(xoedDrawingFileName(name));
    if (path.empty()) {
        xoutReportFailure(xoFormat(L"\nThere is no block or drawing file %s.", name));
        return {};
    }
    std::wstring imported = xodbReferenceNameFor(path);
    // The user can have typed a path, which is not the name of a block. So the drawing is searched
    // again, now for the name that the file would give.
    block = xodbFindRecord(database, XoDbTable::Blocks, imported.c_str());
    if (XoDbOpened<XoDbBlockTableRecord> present(block); present && present->isFromExternalReference()) {
        imported = xoedXrefNameFor(path, database);  // The reference can show another file of this name.
        block = xodbFindRecord(database, XoDbTable::Blocks, imported.c_str());
    }
    // An ordinary block with this name is used as it is, and the file is not read.
    if (!block.isNull()) {
        xoutPrintf(L"\nThe drawing has a block %s already, which is used.", imported);
        return block;
    }
    if (!canContain(path))
        return {};
    // The source starts without default contents, since readDwgFile supplies them. It lives only
    // until the end of this function, by which time the insertion has copied what is needed.
    XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
    ErrorStatus status = source.readDwgFile(path.c_str());
    if (status == ErrorStatus::Ok) {
        // This must come before the next line, which changes the folder that relative paths count
        // from, and before the insertion, which copies the references.
        xodbKeepReferencesFound(xodbReferenceBlocks(source), path, database.getFilename());
        source.setFilename(database.getFilename());  // Its paths count from there now.
        status = database.insert(block, imported.c_str(), &source);
    }
    // Each step runs only if those before it succeeded, so `status` holds the first failure and is
    // reported once at the end.
    if (status == ErrorStatus::Ok) {
        xodbCopyDependentSymbols(source, database);
        status = xoedXrefResolve(&database);  // loads the references of the inserted drawing
    }
    if (status == ErrorStatus::Ok && imported != xodbReferenceNameFor(path))
        xoutPrintf(L"\nThe name of the block is %s.", imported);
    // If only the loading of nested references failed, the block exists by now. The failure is
    // printed, but the block is still returned and can be inserted.
    xoedReport(status);
    return block;
}

// Returns the scale of a reference to the block, which converts between the units of the two drawings.
double unitScale(XoDbObjectId blockId) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockId);
    const int drawingUnits = blockId.database()->header().integer(XoDbSetting::InsertionUnits);
    double factor = 1;
    // A block in metres gives 1000 in a drawing in millimetres. The factor is 1 if the block
    // cannot be opened or the units have no conversion.
    return block && xodbUnitsFactor(block->insertionUnits(), drawingUnits, factor) ? factor : 1;
}

void insertBlock() {
    std::wstring name;
    if (!XoEdAsk::forName(L"\nEnter name of the block or drawing file: ", name))
        return;
    // The block is in the drawing before the point is asked for. Cancelling a later prompt leaves
    // it there without a reference.
    const XoDbObjectId block = findOrImportBlock(name);
    if (block.isNull())
        return;
    XoGePoint3d position;
    // These values are also the defaults in the prompts: Enter gives the result None and leaves
    // them as they are.
    double scale = 1, rotation = 0;
    // Enter is not accepted here, since the insertion point has no default. The setting holds for
    // the next prompt only, so the scale prompt needs its own.
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(nullptr, L"\nSpecify insertion point: ", position) != XoResult::Normal)
        return;
    // A scale of 0 would flatten the block to a point, and the matrix could not be inverted.
    xoedInitGet(XoInit::NoZero, nullptr);
    const int scaled = xoedGetReal(L"\nEnter scale factor <1>: ", scale);
    if (scaled != XoResult::Normal && scaled != XoResult::None)
        return;
    const int turned = xoedGetOrient(&position, L"\nSpecify rotation angle <0>: ", rotation);
    if (turned != XoResult::Normal && turned != XoResult::None)
        return;

    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(), block);
    // The product acts from right to left: scale, rotate, move, then convert from the UCS to world
    // coordinates. With scale 2, equal units, a quarter turn and position (10,0), the block's
    // point (1,0) goes to (2,0), (0,2) and (10,2) in the UCS.
    reference->transformBy(ucs * XoGeMatrix3d::translation(position.asVector()) *
                           XoGeMatrix3d::rotation(rotation, XoGeVector3d::kZAxis) *
                           XoGeMatrix3d::scaling(scale * unitScale(block)));
    // The attributes are appended to the reference through its id, so it must be in the drawing
    // first.
    if (const XoDbObjectId id = xoedAddToCurrentSpace(std::move(reference)); !id.isNull())
        askForAttributes(id);
}

void editAttributes() {
    XoDbObjectId id;
    if (!pickReference(L"\nSelect block reference: ", id))
        return;
    XoDbObjectIdArray attributes;
    // The ids are copied so that the reference is not kept open during the prompts.
    if (const XoDbOpened<XoDbBlockReference> reference(id); reference)
        attributes = reference->attributeIds();
    for (const XoDbObjectId attributeId : attributes) {
        std::wstring prompt, text;
        // The attribute is open for reading only while the prompt is made, and is opened again for
        // writing after the answer. The prompt stays empty if the attribute is constant or cannot
        // be opened, which the next test uses to skip it.
        if (const XoDbOpened<XoDbAttribute> attribute(attributeId); attribute && !attribute->isConstant())
            prompt = xoFormat(L"\n%s <%s>: ", attribute->tag(), attribute->textString());
        if (prompt.empty())
            continue;
        const int result = xoedGetString(true, prompt.c_str(), text);
        // Esc ends the command, but the attributes answered before it keep their new texts.
        if (result != XoResult::Normal)
            return;
        // Enter keeps the present text, so an attribute cannot be emptied here.
        if (text.empty())
            continue;
        // Unlike the attributes of a new reference, these are opened without the exception for
        // locked layers, so a refusal is reported.
        const XoDbOpened<XoDbAttribute> attribute(attributeId, XoDb::OpenMode::ForWrite);
        xoedReport(attribute ? attribute->setTextString(text.c_str()) : attribute.status());
    }
}

// ---- external references ----

// Prints which references are not shown completely, except those that are already known.
void reportProblems(const XoDbDatabase& drawing, const std::vector<XoDbReferenceProblem>& known) {
    // Callers take `known` before they change anything, so only the problems that their change
    // caused are printed. Whole entries are compared, so a known reference whose problem has
    // changed is printed again.
    for (const XoDbReferenceProblem& problem : xodbReferenceProblems(drawing)) {
        if (std::ranges::find(known, problem) != known.end())
            continue;
        // A failure of Ok means that the file was loaded but some of its objects are damaged,
        // which is the last case.
        if (problem.failure == ErrorStatus::FileNotFound)
            xoutPrintf(L"\nThe external reference %s was not found: %s", problem.name, problem.path);
        else if (problem.failure != ErrorStatus::Ok)
            xoutPrintf(L"\nThe external reference %s cannot be shown: %s: %s", problem.name, problem.path,
                       voloErrorStatusText(problem.failure));
        else
            xoutPrintf(L"\nThe external reference %s is damaged: %s. %d of its objects cannot be shown.", problem.name,
                       problem.path, problem.damagedObjects);
    }
}

// Prints the name of a reference if it is not the one that the user expects: names can't have all characters that file
// names can, and another block can have the name.
void reportName(const std::wstring& expected, const std::wstring& name) {
    if (!xoEqualNoCase(expected, name))
        xoutPrintf(L"\nThe name of the reference is %s.", name);
}

// Finds the file that the user has typed, and makes `path` lead to it from the current drawing.
ErrorStatus findTypedFile(std::wstring& path) {
    // If the file is not found, `path` keeps the typed text, which the caller can then show in its
    // message.
    const std::wstring file = xoapFindFile(path);
    if (file.empty())
        return ErrorStatus::FileNotFound;
    path = xodbReferencePath(xoapDocManager()->curDocument()->database()->getFilename(), path, file);
    return ErrorStatus::Ok;
}

using Attach = ErrorStatus (*)(const wchar_t*, const wchar_t*, XoDbObjectId&, XoDbDatabase*);

// Serves both XATTACH and the overlay option, which differ only in the function passed. What can
// fail early is tested before the insertion point is asked for, so that the user does not pick a
// point in vain.
void attach(Attach attachFile) {
    std::wstring path;
    if (!XoEdAsk::forName(L"\nEnter name of the drawing file: ", path))
        return;
    path = xoedDrawingFileName(path);
    if (!canContain(path))
        return;
    const auto report = [](ErrorStatus status) {
        xoedReport(status);
        return status == ErrorStatus::Ok;
    };
    if (!report(findTypedFile(path)))
        return;
    const XoDbDatabase& drawing = *xoapDocManager()->curDocument()->database();
    const std::wstring block = xoedXrefNameFor(path, drawing);
    if (!report(xoedXrefCanAttach(path, block, drawing)))
        return;
    XoGePoint3d position;
    // Enter is allowed here and leaves the position at the origin.
    const int result = xoedGetPoint(nullptr, L"\nSpecify insertion point <0,0>: ", position);
    if (result != XoResult::Normal && result != XoResult::None)
        return;
    // Taken before the file is attached, so that the report at the end leaves out older problems.
    const auto known = xodbReferenceProblems(drawing);
    XoDbObjectId id;
    if (!report(attachFile(path.c_str(), block.c_str(), id, nullptr)))
        return;
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    // The attaching function takes no position, so the new reference is moved afterwards, with the
    // point converted from the UCS. If that fails, the failure is printed and the reference stays
    // attached.
    const XoDbOpened<XoDbBlockReference> reference(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    xoedReport(reference ? reference->transformBy(ucs * XoGeMatrix3d::translation(position.asVector()))
                         : reference.status());
    // The expected name is that of the file without folder and extension, so Site for
    // plans/Site.dwg.
    reportName(XoPath::withExtension(XoPath::name(path), L""), block);
    reportProblems(drawing, known);
}

std::wstring pathOfReference(const std::wstring& name) {
    const XoDbDatabase& drawing = *xoapDocManager()->curDocument()->database();
    const XoDbOpened<XoDbBlockTableRecord> block(xodbFindRecord(drawing, XoDbTable::Blocks, name.c_str()));
    // The path is empty if there is no such block. The operation that follows then finds that out
    // itself and returns the status for the message.
    return block ? block->pathName() : L"";
}

void reportChange(const std::wstring& reference, const std::wstring& path, ErrorStatus status) {
    // These statuses get messages that name the reference. The others, including Ok, go to
    // xoedReport, which prints nothing for Ok.
    if (status == ErrorStatus::KeyNotFound)
        xoutReportFailure(xoFormat(L"\nThere is no external reference named %s.", reference));
    else if (status == ErrorStatus::NotApplicable)
        xoutReportFailure(
            xoFormat(L"\n%s belongs to another external reference. Open that drawing to change it.", reference));
    else if (status == ErrorStatus::FileNotFound)
        xoutReportFailure(xoFormat(L"\nThe file of %s was not found: %s", reference, path));
    else
        xoedReport(status);
}

void manageReferences() {
    xoedInitGet(XoInit::NoEmpty, L"Attach Overlay Detach Reload Unload Bind Path");
    std::wstring option, block;
    if (xoedGetKword(L"\nEnter an option [Attach/Overlay/Detach/Reload/Unload/Bind/Path]: ", option) !=
        XoResult::Normal)
        return;
    // Attach and Overlay add a reference and ask for a file, so they leave before the test and the
    // prompt that concern an existing reference.
    if (option == L"Attach")
        return attach(&xoedXrefAttach);
    if (option == L"Overlay")
        return attach(&xoedXrefOverlay);
    // The test for an open edit comes first, so that no name is asked for when the command cannot
    // go on.
    if (xoedMustCloseReference(*xoapDocManager()->curDocument()) ||
        !XoEdAsk::forName(L"\nEnter name of the reference: ", block))
        return;
    // The repaired name is made from the old value before exchange stores it, and `typed` receives
    // what the user entered. The bar is allowed because names that come from within an external
    // reference contain one.
    const std::wstring typed = std::exchange(block, repairSymbolName(block, /*allowBar=*/true));
    reportName(typed, block);
    const XoDbDatabase& drawing = *xoapDocManager()->curDocument()->database();
    const auto known = xodbReferenceProblems(drawing);
    // The path is read before the change, since detaching can remove the block that holds it and
    // the message may still need it.
    std::wstring path = pathOfReference(block);
    if (option == L"Detach") {
        reportChange(block, path, xoedXrefDetach(block.c_str()));
    } else if (option == L"Reload") {
        reportChange(block, path, xoedXrefReload({block}));
    } else if (option == L"Unload") {
        reportChange(block, path, xoedXrefUnload(block.c_str()));
    } else if (option == L"Bind") {
        reportChange(block, path, xoedXrefBind(block.c_str(), false));
    } else if (XoEdAsk::forName(L"\nEnter new path: ", path)) {
        path = xoedDrawingFileName(path);
        if (canContain(path)) {
            // This also rewrites `path`, so it must be finished before the path is set. If the
            // file is missing, its status goes straight to the message and the reference keeps its
            // old path.
            const ErrorStatus found = findTypedFile(path);
            reportChange(block, path, found == ErrorStatus::Ok ? xoedXrefSetPath(block.c_str(), path.c_str()) : found);
        }
    }
    // Runs after each of these options. If the prompt for the path was cancelled, nothing has
    // changed and nothing is printed.
    reportProblems(drawing, known);
}

// Returns the object of the reference's block that the selected one is or belongs to. An attribute can be selected
// without its block, for instance.
XoDbObjectId editedObject(const XoEdSelected& member) {
    // The containers run from the outside in, the picked reference first. For a line in a chair
    // block within that reference they are the reference and the chair, so the chair is returned.
    // For a line directly in the reference there is one container, and the line itself is
    // returned.
    const XoDbObjectId id = member.containers.length() > 1 ? member.containers[1] : member.entity;
    const XoDbOpened<XoDbAttribute> attribute(id);
    return attribute ? attribute->ownerId() : id;
}

void editReference() {
    XoDbObjectId referenceId;
    if (!pickReference(L"\nSelect reference to edit: ", referenceId))
        return;
    xoutPrint(L"\nSelect its objects to edit; press Enter for all.");
    XoDbObjectIdArray ids;
    XoEdSetName set;
    const int result = xoedSSGet(L"_:N:D", nullptr, set);
    // Esc ends the command, while Enter gives another result and goes on with an empty list.
    if (result == XoResult::Normal) {
        const XoEdSetScope scope(set);
        for (const XoEdSelected& member : *XoEdSelectionSets::instance().members(set)) {
            // Objects picked outside the chosen reference are ignored.
            if (!member.containers.empty() && member.containers.front() == referenceId)
                ids.append(editedObject(member));
        }
    } else if (result == XoResult::Cancel) {
        return;
    }
    // An empty list stands for all objects of the block. The transaction needs them by id, so they
    // are filled in here.
    if (ids.empty()) {
        const XoDbOpened<XoDbBlockReference> reference(referenceId);
        if (const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
            block)
            ids = block->entityIds();
    }
    // Kept because checkOut can add objects to `ids`. With 3 before and 5 after, the message below
    // speaks of 2 related objects.
    const int chosen = ids.length();
    XoDbObjectId transaction;
    XoDbIdMapping errors;
    const ErrorStatus status =
        xoapLongTransactionManagerPtr()->checkOut(transaction, ids, currentSpaceId(), errors, referenceId);
    if (status == ErrorStatus::DamagedDrawing)
        xoutReportFailure(
            L"\nThe file of the reference is damaged, so an edit could not be saved in it. "
            L"Open it and save what can be read, then reload the reference.");
    else if (status == ErrorStatus::AlreadyInState)
        xoutReportFailure(L"\nThis is being edited already. End that with REFCLOSE first.");
    else
        xoedReport(status);
    if (status == ErrorStatus::Ok && ids.length() > chosen)
        xoutPrintf(L"\n%d related object(s) are edited too.", ids.length() - chosen);
    // The mapping can also hold objects that are not entities. They are not counted, since the
    // user could not have selected them.
    const auto leftOut =
        std::ranges::count_if(errors, [](const XoDbIdPair& pair) { return pair.key.isKindOf(XoDbEntity::desc()); });
    if (status == ErrorStatus::Ok && leftOut > 0)
        xoutPrintf(L"\nLeft out: objects that cannot be edited through this reference (%d).",
                   static_cast<int>(leftOut));
}

void closeReference() {
    XoApLongTransactionManager& manager = *xoapLongTransactionManagerPtr();
    // The transaction is looked up for the current document, so an edit in another document is not
    // touched.
    const XoDbObjectId transaction = manager.current(xoapDocManager()->curDocument());
    if (transaction.isNull()) {
        xoutReportFailure(L"\nNo reference is being edited.");
        return;
    }
    // Enter is allowed. It leaves `option` empty, and since only Discard aborts, an empty option
    // saves.
    xoedInitGet(0, L"Save Discard");
    std::wstring option;
    const int result = xoedGetKword(L"\nEnter an option [Save/Discard] <Save>: ", option);
    if (result != XoResult::Normal && result != XoResult::None)
        return;
    XoDbIdMapping errors;
    ErrorStatus status = option == L"Discard" ? manager.abort(transaction) : manager.checkIn(transaction, errors);
    // The question is asked only if the first attempt found the file changed. After Yes the save
    // is repeated with the last argument true, which accepts the change. After No the status stays
    // FileChanged, and the message below tells the user how to keep both versions.
    if (status == ErrorStatus::FileChanged &&
        xoedMayReplaceChanges(L"Another program has changed the file of the reference since the edit began. Save the "
                              L"edit all the same? The \".bak\" file then keeps what it replaces."))
        status = manager.checkIn(transaction, errors, /*keepObjects=*/false, /*evenIfChanged=*/true);
    if (status == ErrorStatus::NoDatabase)
        xoutReportFailure(
            L"\nThe reference is not loaded, so nothing can be saved in it. Reload it with XREF, or write the objects "
            L"to a file with WBLOCK and discard the edit.");
    else if (status == ErrorStatus::FileChanged)
        xoutReportFailure(
            L"\nThe edit goes on, since another program has changed the file of the reference. To keep both, write the "
            L"objects to a file with WBLOCK, discard the edit and reload the reference.");
    else if (status != ErrorStatus::Ok)
        xoutReportFailure(
            xoFormat(L"\nThe reference could not be saved, so the edit goes on: %s", voloErrorStatusText(status)));
}

// The functions in the table take no arguments, so XATTACH wraps its call in a lambda without
// captures, which converts to a plain function pointer.
constexpr XoEdHostCommand kReferenceCommands[] = {
    {L"INSERT", XoEdCommandFlag::Modal, &insertBlock},
    {L"DDATTE", XoEdCommandFlag::Modal, &editAttributes},
    {L"XATTACH", XoEdCommandFlag::Modal, [] { attach(&xoedXrefAttach); }},
    {L"XREF", XoEdCommandFlag::Modal, &manageReferences},
    {L"REFEDIT", XoEdCommandFlag::Modal, &editReference},
    {L"REFCLOSE", XoEdCommandFlag::Modal, &closeReference},
};

}  // namespace

void xoedReportReferenceProblems(const XoDbDatabase& drawing) {
    // With an empty list of known problems, all of them are printed.
    reportProblems(drawing, {});
    for (const XoDbObjectId id : xodbLongTransactions(drawing)) {
        // If one of these objects cannot be opened, the next gets a null id and fails too. So a
        // single test of the block at the end is enough.
        const XoDbOpened<XoDbLongTransaction> edit(id);
        const XoDbOpened<XoDbBlockReference> reference(edit ? edit->throughReference() : XoDbObjectId());
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        if (block)
            xoutPrintf(L"\n%s was being edited when the drawing was saved. The edit goes on until REFCLOSE ends it.",
                       block->name());
    }
}

bool xoedMustCloseReference(const XoApDocument& document) {
    // If the reference is not loaded, the user must be able to reload it, and can only close the drawing otherwise.
    const bool isExternal = std::ranges::any_of(xodbLongTransactions(*document.database()), [](XoDbObjectId id) {
        const XoDbOpened<XoDbLongTransaction> edit(id);
        return edit && edit->type() == XoDbLongTransaction::kExternalReference && !edit->originBlock().isNull();
    });
    if (isExternal)
        xoutReportFailure(L"\nAn external reference is being edited. End that with REFCLOSE first.");
    return isExternal;
}

// Initialised at compile time, so the table can be used by static initialisers in other source
// files whatever their order.
constinit const XoEdHostCommands xoedReferenceCommands = kReferenceCommands;
