// The subjects of "%show" that describe the current drawing, and files.
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/ViewState.h"
#include "program/show/Linework.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

using Arguments = XoScriptArguments;
using Lines = XoScriptLines;

// The table is open only during this call. What comes back are ids, and callers open each record
// themselves.
XoDbObjectIdArray recordsOf(XoDbTable kind) {
    const XoDbOpened<XoDbSymbolTable> table(xoScriptDrawing().tableId(kind));
    xoScriptRequire(table.status());
    return table->records();
}

// Without a name it is the model space.
XoDbObjectId blockNamed(const std::wstring& name) {
    const XoDbDatabase& drawing = xoScriptDrawing();
    const XoDbObjectId id =
        name.empty() ? drawing.modelSpaceId() : xodbFindRecord(drawing, XoDbTable::Blocks, name.c_str());
    // Covers a name that is not in the block table, for every subject that takes a block.
    if (id.isNull())
        throw XoScriptError{L"no block " + name};
    return id;
}

// ---- Objects ----

void listObjects(const Arguments& arguments, Lines& lines) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockNamed(arguments.optionalWord(0)));
    xoScriptRequire(block.status());
    for (const XoDbObjectId id : block->entityIds())
        lines.push_back(xoScriptSummary(id));
}

// The summary line is added even if the object can't be opened; only the indented details are then
// missing. The dictionary listing relies on this too, for entries that are not dictionaries.
void addDescription(XoDbObjectId id, Lines& lines) {
    lines.push_back(xoScriptSummary(id));
    if (const XoDbOpened<XoDbObject> object(id); object)
        for (const std::wstring& line : XoScriptObjectLines::linesOf(*object))
            lines.push_back(L"  " + line);
}

void describeObject(const Arguments& arguments, Lines& lines) {
    addDescription(arguments.object(0), lines);
}

void describeLines(const Arguments& arguments, Lines& lines) {
    // Here an id that can't be opened as an entity is an error, because without one there is
    // nothing to draw.
    const XoDbOpened<XoDbEntity> entity(arguments.object(0));
    xoScriptRequire(entity.status());
    // The view and the layer setting must be in place before draw, since both affect what is
    // recorded. The same entity can therefore give other numbers after the view or its layer
    // changes.
    XoGiRecorder picture(&xoScriptDrawing());
    picture.setView(XoGsViewState::current(&xoScriptDrawing()).viewInfo());
    picture.setHonourLayers(true);
    picture.draw(entity.get());
    lines.push_back(describeLinework(picture));
}

void listDrawOrder(const Arguments& arguments, Lines& lines) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockNamed(arguments.optionalWord(0)));
    xoScriptRequire(block.status());
    int position = 0;
    for (const XoDbObjectId id : xodbDrawOrder(*block)) {
        const std::wstring summary = xoScriptSummary(id);
        // The summary must start with the handle and a space. From "2A circle" the part " circle"
        // is kept, and its own space follows the colon: "order 1: circle handle 2A". If there were
        // no space, substr would throw.
        const size_t handleEnd = summary.find(L' ');  // The handle is printed last, so that a script can leave it out.
        lines.push_back(xoFormat(L"order %d:%s handle %s", ++position, summary.substr(handleEnd), xoScriptHandle(id)));
    }
}

// ---- Dictionaries and tables ----

// The steps of the path are separated by slashes; an empty path is the drawing's root dictionary.
XoDbObjectId dictionaryEntry(std::wstring path) {
    // Each round opens the dictionary that id names and lets find replace id with the entry's.
    // Only the steps before the last have to be dictionaries; the last may be any object.
    XoDbObjectId id = xoScriptDrawing().rootDictionaryId();
    while (!path.empty()) {
        // For "A/B" end is 1, the step is "A" and two characters are erased, leaving "B". There
        // min turns npos into the length 1, and erase, which stops at the end of the string,
        // empties the path and ends the loop.
        const size_t end = std::min(path.find(L'/'), path.size());
        const std::wstring step = path.substr(0, end);
        path.erase(0, end + 1);
        const XoDbOpened<XoDbDictionary> dictionary(id);
        // Empty steps are skipped, so "/A//B" means the same as "A/B". The message names the step
        // that failed, also when the object before it is no dictionary.
        if (!step.empty() && (!dictionary || dictionary->find(step.c_str(), id) != ErrorStatus::Ok))
            throw XoScriptError{L"no entry " + step};
    }
    return id;
}

void listDictionary(const Arguments& arguments, Lines& lines) {
    const XoDbObjectId id = dictionaryEntry(arguments.optionalWord(0));
    const XoDbOpened<XoDbDictionary> dictionary(id);
    // The path may end at something else than a dictionary, which is then described like any
    // object.
    if (!dictionary)
        return addDescription(id, lines);
    // The iterator belongs to the caller. Being declared after the dictionary, it is deleted
    // before the dictionary is closed.
    const std::unique_ptr<XoDbDictionaryIterator> entry(dictionary->newIterator());
    for (; !entry->done(); entry->next())
        lines.push_back(entry->name() + std::wstring(L": ") + xoScriptSummary(entry->objectId()));
}

// Gives a word for both states of each flag, in a fixed order, such as "on thawed unlocked plot",
// so a script can look for either state.
std::wstring layerFlags(const XoDbLayerTableRecord& layer) {
    std::wstring flags = layer.isOff() ? L"off" : L"on";
    flags += layer.isFrozen() ? L" frozen" : L" thawed";
    flags += layer.isLocked() ? L" locked" : L" unlocked";
    return flags + (layer.isPlottable() ? L" plot" : L" noplot");
}

// Returns the viewports in which each layer is frozen, as text.
std::unordered_map<XoDbObjectId, std::wstring> viewportFreezes() {
    // Built in one pass over the viewports, instead of one pass for each layer. The texts are
    // joined: a layer frozen in viewports 2 and 3 gets " frozen in viewport 2 frozen in viewport
    // 3". Viewports that can't be opened are left out.
    std::unordered_map<XoDbObjectId, std::wstring> textOf;
    xoScriptDrawing().forEachObject(XoDbViewport::desc(), [&](XoDbObjectId id) {
        if (const XoDbOpened<XoDbViewport> viewport(id); viewport)
            for (const XoDbObjectId layer : viewport->frozenLayers())
                textOf[layer] += xoFormat(L" frozen in viewport %d", viewport->number());
    });
    return textOf;
}

void listLayers(const Arguments&, Lines& lines) {
    const XoDbObjectId current = xoScriptDrawing().header().id(XoDbSetting::CurrentLayer);
    // Not const, because the lookup below uses [], which adds an empty text for a layer that is
    // frozen in no viewport.
    std::unordered_map<XoDbObjectId, std::wstring> frozenInViewports = viewportFreezes();
    for (const XoDbObjectId id : recordsOf(XoDbTable::Layers)) {
        const XoDbOpened<XoDbLayerTableRecord> layer(id);
        xoScriptRequire(layer.status());
        // The last three parts are empty when they don't apply and otherwise bring their own
        // leading space, hence no spaces between the final %s. A negative lineweight is printed as
        // "default"; a value such as 25 is printed as it is.
        lines.push_back(xoFormat(L"layer %s: %s colour %s linetype %s lineweight %s%s%s%s", layer->name(),
                                 layerFlags(*layer), layer->color().colorNameForDisplay(),
                                 layer->linetypeId().isNull() ? L"Continuous" : xoScriptName(layer->linetypeId()),
                                 layer->lineweight() < 0 ? L"default" : std::to_wstring(layer->lineweight()),
                                 layer->isFrozenInNewViewports() ? L" frozen in new viewports" : L"",
                                 frozenInViewports[id], id == current ? L" current" : L""));
    }
}

void listBlocks(const Arguments&, Lines& lines) {
    for (const XoDbObjectId id : recordsOf(XoDbTable::Blocks)) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        xoScriptRequire(block.status());
        XoDbObjectIdArray references;
        xoScriptRequire(block->referenceIds(references));
        std::wstring line = xoFormat(L"block %s: objects %d references %d", block->name(), block->entityIds().length(),
                                     references.length());
        // Only a block that comes from another file has a path worth printing, so for others the
        // line ends with the counts.
        if (block->isFromExternalReference())
            line += xoFormat(L" path %s", block->pathName());
        lines.push_back(line);
    }
}

void describeFile(const Arguments& arguments, Lines& lines) {
    XoDbFileSummary summary;
    // Works from the path alone, so the answer does not depend on the current drawing.
    xoScriptRequire(xodbSummarizeFile(arguments.word(0).c_str(), summary));
    lines.push_back(xoFormat(L"version %d", summary.version));
    for (const std::wstring& name : summary.classes)
        lines.push_back(L"class " + name);
}

const XoScriptSubject kDrawingSubjects[] = {
    {L"objects [BLOCK]", L"A line for each object of the model or a block.", &listObjects},
    {L"object H", L"One object in detail.", &describeObject},
    {L"lines H", L"The count and total length of the lines that it draws in this view.", &describeLines},
    {L"order [BLOCK]", L"The objects in draw order, from the bottom up.", &listDrawOrder},
    {L"dictionary [PATH]", L"The entries of a dictionary, or one entry in detail.", &listDictionary},
    {L"layers", L"The layers with their flags, colour, linetype and lineweight.", &listLayers},
    {L"blocks", L"The blocks, with counts of their objects and references.", &listBlocks},
    {L"file PATH", L"The version code and the classes of a drawing file.", &describeFile},
};

}  // namespace
