/*
 * Answers a question about the session with lines of text, or with nothing when the thing asked
 * for cannot be found. `describe` picks a helper by the kind of thing, and helpers that look into
 * a drawing get the database of the current document. Objects and dictionary entries are both
 * printed through `lineOf`, so they look alike. Nothing is kept between two calls, and database
 * objects stay open just for the scope that reads them.
 */
#include "program/Show.h"

#include "host/ap/DocumentManager.h"
#include "host/ap/EventLog.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Variables.h"
#include "system/text/Format.h"

namespace {

using Lines = std::vector<std::wstring>;

std::wstring spelled(const XoGePoint3d& point) {
    return xoFormat(L"(%g, %g, %g)", point.x, point.y, point.z);
}

std::wstring handleOf(XoDbObjectId id) {
    return xoFormat(L"%X", id.handle().value());
}

// An object that cannot be opened still gets a line, with the status in place of its class, so it
// does not end a listing. The corners are left out for an entity without extents. The handle is
// hexadecimal: 42 is printed as 2A.
std::wstring lineOf(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    if (!object)
        return xoFormat(L"%s: %s", handleOf(id), voloErrorStatusText(object.status()));
    std::wstring line = xoFormat(L"%s %s", handleOf(id), object->isA()->name());
    if (const auto* entity = xoCast<XoDbEntity>(object.get())) {
        line += xoFormat(L" layer %s", entity->layer());
        XoDbExtents extents;
        if (entity->getGeomExtents(extents) == Volo::ErrorStatus::Ok)
            line += L" " + spelled(extents.minPoint()) + L" " + spelled(extents.maxPoint());
    }
    return line;
}

std::optional<Lines> objectsOf(XoDbDatabase& database, const std::wstring& block) {
    // `find` replaces this id when a block is named; with an empty name the model space stays.
    XoDbObjectId id = database.modelSpaceId();
    if (!block.empty()) {
        const XoDbOpened<XoDbSymbolTable> blocks(database.tableId(XoDbTable::Blocks));
        if (!blocks || blocks->find(block.c_str(), id) != Volo::ErrorStatus::Ok)
            return std::nullopt;
    }
    const XoDbOpened<XoDbBlockTableRecord> record(id);
    if (!record)
        return std::nullopt;
    Lines lines;
    for (const XoDbObjectId entity : record->entityIds())
        lines.push_back(lineOf(entity));
    return lines;
}

// Steps of the path are parted by slashes; none is the drawing's own dictionary.
std::optional<Lines> entriesOf(XoDbDatabase& database, std::wstring path) {
    XoDbObjectId id = database.rootDictionaryId();
    // For "A/B" the first round looks up "A" and leaves "B", and the second looks up "B" in what
    // was found. Empty steps are skipped, so "/A" and "A/" mean the same as "A". A step below
    // something that is not a dictionary gives none.
    while (!path.empty()) {
        const size_t end = std::min(path.find(L'/'), path.size());
        const std::wstring step = path.substr(0, end);
        path.erase(0, end + 1);
        const XoDbOpened<XoDbDictionary> dictionary(id);
        if (!step.empty() && (!dictionary || dictionary->find(step.c_str(), id) != Volo::ErrorStatus::Ok))
            return std::nullopt;
    }
    const XoDbOpened<XoDbDictionary> dictionary(id);
    // The path may lead to an object of another class, which is then described itself.
    if (!dictionary)
        return Lines{lineOf(id)};
    Lines lines;
    const std::unique_ptr<XoDbDictionaryIterator> entry(dictionary->newIterator());
    for (; !entry->done(); entry->next())
        lines.push_back(entry->name() + std::wstring(L": ") + lineOf(entry->objectId()));
    return lines;
}

std::optional<Lines> variable(const std::wstring& name) {
    resbuf value;
    if (xoedGetVar(name.c_str(), &value) != XoResult::Normal)
        return std::nullopt;
    const std::wstring start = xoUpper(name) + L" = ";
    switch (xoutKindOf(value.type)) {
        case XoResbufKind::Text:
            return Lines{start + value.text};
        case XoResbufKind::Real:
            return Lines{start + xoFormat(L"%g", value.real)};
        case XoResbufKind::Point:
            return Lines{start + spelled({value.point[0], value.point[1], value.point[2]})};
        // The remaining kinds are read as a 16-bit integer.
        default:
            return Lines{start + std::to_wstring(value.int16)};
    }
}

Lines documents() {
    Lines lines;
    // The star marks the active document, which is asked for separately from the current one that
    // `describe` uses.
    for (const XoApDocument* document : xoapDocManager()->documents())
        lines.push_back((document == xoapDocManager()->activeDocument() ? L"* " : L"  ") +
                        std::wstring(document->fileName()));
    return lines;
}

std::optional<Lines> commandsOf(const std::wstring& group) {
    Lines lines;
    for (const XoEdCommand* command : xoedCommandStack()->commands())
        if (xoEqualNoCase(command->groupName(), group))
            lines.push_back(command->globalName());
    // A group without commands cannot be told from one that does not exist, so both give none.
    return lines.empty() ? std::nullopt : std::optional(lines);
}

}  // namespace

XoDbObjectId objectOfHandle(const std::wstring& handle) {
    const XoApDocument* document = xoapDocManager()->curDocument();
    wchar_t* end = nullptr;
    const uint64_t value = std::wcstoull(handle.c_str(), &end, 16);
    // The whole text must be digits: "1F" is 31, but "1G" stops at the G and gives null. Empty
    // text needs its own test, since it would otherwise pass as handle 0.
    return document && !handle.empty() && !*end ? document->database()->idOfHandle(XoDbHandle(value)) : XoDbObjectId();
}

std::optional<Lines> describe(const std::wstring& what, const std::wstring& which) {
    XoApDocument* const document = xoapDocManager()->curDocument();
    if (what == L"documents")
        return documents();
    if (what == L"events")
        return xoapEventLog().lines();
    if (what == L"commands")
        return commandsOf(which);
    if (what == L"var")
        return variable(which);
    // The kinds above work without a drawing; those below dereference the document.
    if (!document)
        return std::nullopt;
    if (what == L"objects")
        return objectsOf(*document->database(), which);
    if (what == L"dictionary")
        return entriesOf(*document->database(), which);
    if (what == L"object") {
        const XoDbObjectId id = objectOfHandle(which);
        return id.isNull() ? std::nullopt : std::optional(Lines{lineOf(id)});
    }
    return std::nullopt;
}
