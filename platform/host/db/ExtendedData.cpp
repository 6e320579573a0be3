/*
 * Converts between the flat chain of values that callers see and the stored lists, in which
 * applications and layers are ids. set resolves names to ids and chain looks the names up again,
 * so a renamed record appears under its current name. Both rely on one rule: a list has one id in
 * layers for each of its layer items, in the same order. fileIn checks that rule before it keeps a
 * list. xodbRegApp makes the application records that set must find.
 */
#include "host/db/ExtendedData.h"

#include "host/db/ObjectAccess.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/objects/Xrecord.h"
#include "host/db/tables/SymbolTables.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;
namespace Code = XoDbDxfCode;

namespace {

// Gives an empty name if the id leads to no such record; chain then leaves out that application's
// whole list.
std::wstring recordName(XoDbObjectId id) {
    const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
    return record ? record->name() : L"";
}

}  // namespace

resbuf* XoDbExtendedData::chain(const wchar_t* application) const {
    resbuf* first = nullptr;
    // Points to the link that is filled next, so the first list needs no special case.
    resbuf** end = &first;
    for (const List& list : m_lists) {
        const std::wstring name = recordName(list.application);
        if (name.empty() || (application && !xoEqualNoCase(name, application)))
            continue;
        *end = xoutNewRb(Code::ExtendedData::Application);
        (*end)->text = name;
        (*end)->next = xoutCopyRb(list.items.get());
        size_t layer = 0;
        // Stops at the null link behind the last item, which is where the next list is attached.
        for (end = &(*end)->next; *end; end = &(*end)->next)
            if ((*end)->type == Code::ExtendedData::Layer)
                (*end)->text = recordName(list.layers[layer++]);
    }
    return first;
}

ErrorStatus XoDbExtendedData::set(XoDbDatabase* database, const resbuf* chain) {
    if (!database)
        return ErrorStatus::NoDatabase;
    if (!chain || chain->type != Code::ExtendedData::Application)
        return ErrorStatus::InvalidInput;
    // Collected apart from m_lists, so that an unknown name or a wrong code returns early and
    // leaves the stored data as it was.
    std::vector<List> lists;
    resbuf** end = nullptr;
    for (const resbuf* item = chain; item; item = item->next) {
        if (item->type == Code::ExtendedData::Application) {
            List& list = lists.emplace_back();
            list.application = xodbFindRecord(*database, XoDbTable::Applications, item->text.c_str());
            if (list.application.isNull())
                return ErrorStatus::KeyNotFound;
            end = nullptr;
            continue;
        }
        if (item->type < Code::ExtendedData::First || item->type > Code::ExtendedData::Last)
            return ErrorStatus::InvalidInput;
        auto copy = std::make_unique<resbuf>(*item);
        copy->next = nullptr;
        if (item->type == Code::ExtendedData::Layer) {
            lists.back().layers.append(xodbFindRecord(*database, XoDbTable::Layers, item->text.c_str()));
            if (lists.back().layers.back().isNull())
                return ErrorStatus::KeyNotFound;
            // The id in layers replaces the name; chain fills in the text again.
            copy->text.clear();
        }
        resbuf* added = xoutNewRb(copy->type);
        *added = std::move(*copy);
        if (end)
            *end = added;
        else
            lists.back().items.reset(added);
        end = &added->next;
    }
    for (List& list : lists) {
        // If the chain names an application twice, the later list replaces the earlier one.
        std::erase_if(m_lists, [&](const List& former) { return former.application == list.application; });
        if (list.items)  // an application name without values removes the application's data
            m_lists.push_back(std::move(list));
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbExtendedData::fileOut(XoDbDwgFiler& filer) const {
    filer.writeCount(m_lists.size());
    for (const List& list : m_lists) {
        filer.writeHardPointerId(list.application);
        filer.writeIds(XoDbReferenceKind::HardPointer, list.layers);
        xodbFileChain(filer, list.items.get());
    }
    return filer.status();
}

ErrorStatus XoDbExtendedData::fileIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    m_lists.clear();
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        List list;
        filer.readHardPointerId(list.application);
        filer.readIds(XoDbReferenceKind::HardPointer, list.layers);
        xodbReadChain(filer, list.items);
        // chain takes one id for each layer item without checking their number, so a list with 2
        // such items and 1 id must not be kept.
        size_t layers = 0;
        for (const resbuf* item = list.items.get(); item; item = item->next)
            layers += item->type == Code::ExtendedData::Layer;
        if (layers != list.layers.size())
            filer.setStatus(ErrorStatus::DamagedDrawing);
        else if (!list.application.isNull())
            m_lists.push_back(std::move(list));
    }
    return filer.status();
}

ErrorStatus xodbRegApp(const wchar_t* name, XoDbDatabase* database) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    // Looked up first, so that the table isn't opened for write if the name is already registered.
    if (name && !xodbFindRecord(*drawing, XoDbTable::Applications, name).isNull())
        return ErrorStatus::Ok;
    XoDbWriteScope<XoDbSymbolTable> table(drawing->tableId(XoDbTable::Applications));
    if (!table)
        return table.status();
    auto record = std::make_unique<XoDbRegAppTableRecord>();
    XoDbObjectId id;
    auto status = record->setName(name);
    if (status == ErrorStatus::Ok)
        status = table->add(record.get(), id);
    // After a successful add the record belongs to the drawing and is only closed; after a failure
    // the unique_ptr deletes it.
    return status == ErrorStatus::Ok ? record.release()->close() : status;
}
