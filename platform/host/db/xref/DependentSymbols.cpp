/*
 * Gives the symbols of a reference their records in the drawing that shows it, and updates these
 * value by value. For a symbol that the reference itself owns, forward lets counterpartOf find,
 * rename or copy the root drawing's record, and follow then merges the file's values into it.
 * SymbolValues takes a record apart for this, and the check sums in the extended data tell at the
 * next load which side has changed. One XoDbDependentSymbols object gathers the records in use in
 * m_dependents, so the references must have passed through forward or keep before eraseLeftovers
 * runs.
 */
#include "host/db/xref/DependentSymbols.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/db/xref/ReferenceFiles.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Format.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kSumOwner = L"VOLO";  // the application that every drawing has
constexpr std::wstring_view kSumStart = L"REFERENCE ";
namespace ExtendedData = XoDbDxfCode::ExtendedData;

// The values of a record, except its name, each as the bytes that an image contains for it.
class SymbolValues : public XoDbDwgFiler {
public:
    // The object is itself the filer: plain values end up in m_values and ids in m_ids. The name
    // has to be the first plain value that fileOut writes, because the first entry is dropped
    // unseen.
    explicit SymbolValues(const XoDbSymbolTableRecord& record) {
        XoDbBlockAccess::fileOut(record, *this);
        m_values.erase(m_values.begin());  // the name
    }

    void translateIds(const XoDbSymbolTranslation& translate) {
        for (XoDbObjectId& id : m_ids.ids)
            if (!id.isNull())
                id = translate(id);
    }
    // Puts the record's present name in front again, since the constructor dropped it and fileIn
    // expects the order of fileOut. The record thus gets new values but keeps its name.
    void writeTo(XoDbSymbolTableRecord& record) const {
        XoDbObjectImage image = m_ids;
        XoDbImageWriter(image, kind()).writeString(record.name());
        for (const std::string& value : m_values)
            image.bytes += value;
        XoDbImageReader reader(image, kind());
        XoDbBlockAccess::fileIn(record, reader);
    }

    // Returns a check sum for each value, as text. Other symbols count by their names, since their ids differ between
    // the drawings.
    std::vector<std::wstring> sums() const {
        // The sums of plain values come first, then those of the ids. takeUnmarked counts its
        // marks in the same order.
        std::vector<std::wstring> sums;
        for (const std::string& value : m_values)
            sums.push_back(sumOf(value));
        for (const XoDbObjectId id : m_ids.ids) {
            // Neither prefix nor case counts: "Ref|Dashed" and "DASHED" give the same sum. A
            // layer's linetype therefore doesn't seem changed when the reference gets another
            // prefix.
            const auto* pointed = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
            sums.push_back(sumOf(pointed ? xoToUtf8(xoUpper(xodbNameInReference(pointed->name())))
                                         : std::to_string(id.handle().value())));
        }
        return sums;
    }
    // Takes over those values of the other record that are not marked. Both must have the same number of values.
    void takeUnmarked(const SymbolValues& other, const std::vector<bool>& marks) {
        for (size_t i = 0; i < marks.size(); ++i) {
            if (marks[i])
                continue;
            // With 10 plain values and 3 ids, mark 11 belongs to the id at index 1.
            if (i < m_values.size())
                m_values[i] = other.m_values[i];
            else
                m_ids.ids[i - m_values.size()] = other.m_ids.ids[i - m_values.size()];
        }
    }

    int kind() const override { return kDrawingFiler; }
    ErrorStatus writeHardOwnerId(XoDbObjectId id) override {
        return XoDbImageWriter(m_ids, kind()).writeHardOwnerId(id);
    }
    ErrorStatus writeSoftOwnerId(XoDbObjectId id) override {
        return XoDbImageWriter(m_ids, kind()).writeSoftOwnerId(id);
    }
    ErrorStatus writeHardPointerId(XoDbObjectId id) override {
        return XoDbImageWriter(m_ids, kind()).writeHardPointerId(id);
    }
    ErrorStatus writeSoftPointerId(XoDbObjectId id) override {
        return XoDbImageWriter(m_ids, kind()).writeSoftPointerId(id);
    }
    ErrorStatus writeBool(bool value) override { return add(&XoDbImageWriter::writeBool, value); }
    ErrorStatus writeInt8(int8_t value) override { return add(&XoDbImageWriter::writeInt8, value); }
    ErrorStatus writeInt16(int16_t value) override { return add(&XoDbImageWriter::writeInt16, value); }
    ErrorStatus writeInt32(int32_t value) override { return add(&XoDbImageWriter::writeInt32, value); }
    ErrorStatus writeInt64(int64_t value) override { return add(&XoDbImageWriter::writeInt64, value); }
    ErrorStatus writeDouble(double value) override { return add(&XoDbImageWriter::writeDouble, value); }
    ErrorStatus writeString(std::wstring_view text) override { return add(&XoDbImageWriter::writeString, text); }
    ErrorStatus writeBytes(const void* bytes, size_t count) override {
        return add(&XoDbImageWriter::writeBytes, bytes, count);
    }

private:
    // Writes the value to an image of its own, so that it can be compared and replaced alone.
    // writeTo simply joins the pieces, which requires that the bytes of a value don't depend on
    // what precedes them.
    template <class Write, class... Values>
    ErrorStatus add(Write write, Values... values) {
        XoDbObjectImage image;
        XoDbImageWriter writer(image, kind());
        const ErrorStatus status = (writer.*write)(values...);
        m_values.push_back(std::move(image.bytes));
        return status;
    }
    // Folds the top byte into the lowest one to get 24 bits: 0x12345678 becomes 34566A. The width
    // must stay at six digits, because follow finds the sums in the joined text by their length.
    static std::wstring sumOf(std::string_view bytes) {
        constexpr uint32_t kBits = 0xFFFFFF;  // six digits
        const uint32_t sum = xodbCheckSum(bytes);
        return xoFormat(L"%06X", (sum ^ sum >> 24) & kBits);
    }

    std::vector<std::string> m_values;
    XoDbObjectImage m_ids;  // has no bytes
};

std::wstring joinedSums(const std::vector<std::wstring>& sums) {
    std::wstring text(kSumStart);
    for (const std::wstring& sum : sums)
        text += sum;
    return text;
}

std::wstring prefixOf(const std::wstring& name) {
    return xoUpper(name.substr(0, name.find(L'|')));
}

// Returns the prefixes of the symbols of references that only the first drawing shows.
std::unordered_set<std::wstring> prefixesOfOthers(const XoDbDatabase& from, const XoDbDatabase& to) {
    std::unordered_set<std::wstring> copied, others;
    for (const XoDbObjectId id : xodbReferenceBlocks(from)) {
        const std::wstring name = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)->name();
        const auto* copy =
            XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(xodbFindRecord(to, XoDbTable::Blocks, name.c_str()));
        // A reference counts as copied only if the target's block of that name is an external
        // reference too, not an ordinary block.
        auto& prefixes = copy && copy->isFromExternalReference() ? copied : others;
        prefixes.insert(xoUpper(name));
        // The references inside a reference are known only while it is loaded. They share the fate
        // of the outer one.
        if (const XoDbLoadedReference* const file = xodbLoadedReference(id))
            xodbForEachReference(*file->drawing, [&](XoDbObjectId, const XoDbReferenceState& state) {
                if (state.loaded)
                    prefixes.insert(xoUpper(state.loaded->drawing->parts().symbolPrefix));
            });
    }
    // A reference that is inside both a copied one and another one counts as copied, so its
    // symbols are not left out.
    std::erase_if(others, [&](const std::wstring& prefix) { return copied.contains(prefix); });
    return others;
}

// Returns an empty text if the first value after the application's name is missing or isn't a list
// of sums.
std::wstring storedSums(const XoDbSymbolTableRecord& record) {
    const XoResbufPtr data(record.extendedData(kSumOwner));
    const resbuf* text = data ? data->next : nullptr;
    return text && text->type == ExtendedData::Text && text->text.starts_with(kSumStart) ? text->text : std::wstring();
}

void storeSums(XoDbSymbolTableRecord& record, const std::wstring& sums) {
    const XoResbufPtr data(xoutNewRb(ExtendedData::Application));
    data->text = kSumOwner;
    if (!sums.empty()) {
        data->next = xoutNewRb(ExtendedData::Text);
        data->next->text = sums;
    }
    record.setExtendedData(data.get());
}

}  // namespace

XoDbObjectId xodbCopySymbol(const XoDbSymbolTableRecord& record, XoDbDatabase& target, XoDbTable kind,
                            const std::wstring& name, const XoDbSymbolTranslation& translate) {
    std::unique_ptr<XoDbSymbolTableRecord> copy(static_cast<XoDbSymbolTableRecord*>(record.isA()->create()));
    SymbolValues values(record);
    // The ids are translated before the table is opened, since `translate` may itself copy a
    // symbol and open a table of the target.
    values.translateIds(translate);
    values.writeTo(*copy);
    XoDbBlockAccess::setNameUnchecked(*copy, name);
    const XoDbWriteScope<XoDbSymbolTable> table(target.tableId(kind));
    XoDbObjectId id;
    // Only a successful add takes the copy out of the unique_ptr. Otherwise the copy is deleted
    // here.
    if (table && table->add(copy.get(), id) == ErrorStatus::Ok)
        copy.release()->close();
    return id;
}

void xodbCopyDependentSymbols(const XoDbDatabase& from, XoDbDatabase& to) {
    const std::unordered_set<std::wstring> others = prefixesOfOthers(from, to);
    // Returns the target's record of the same name, or copies the symbol along with those it
    // refers to, by passing itself on as the translation. An id that isn't a symbol in a table
    // becomes null.
    const XoDbSymbolTranslation toCopy = [&](XoDbObjectId id) {
        const auto* pointed = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
        const auto* table = pointed ? XoDbObjectAccess::peekOwn<XoDbSymbolTable>(pointed->ownerId()) : nullptr;
        if (!table)
            return XoDbObjectId();
        const XoDbObjectId present = xodbFindRecord(to, table->kind(), pointed->name());
        return present.isNull() ? xodbCopySymbol(*pointed, to, table->kind(), pointed->name(), toCopy) : present;
    };
    // The order of the tables matters: a dependent linetype is copied here, with its sums, before
    // a layer asks toCopy for it.
    for (const XoDbTable kind : xodbForwardedTables)
        for (const XoDbObjectId id : XoDbObjectAccess::peekOwn<XoDbSymbolTable>(from.tableId(kind))->records()) {
            const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
            if (!record || !record->isDependent() || others.contains(prefixOf(record->name())) ||
                !xodbFindRecord(to, kind, record->name()).isNull())
                continue;
            // The sums come from the source record and are not computed from the copy. A colour
            // that was changed in the source drawing thus still differs from its sum, and the next
            // load keeps it.
            if (const XoDbWriteScope<XoDbSymbolTableRecord> copy(toCopy(id)); copy)
                storeSums(*copy, storedSums(*record));
        }
}

std::wstring xodbNameInReference(const std::wstring& name) {
    // Without a bar, find returns npos, and npos + 1 wraps to 0, which gives the whole name.
    return name.substr(name.find(L'|') + 1);
}

void xodbMakeSymbolOrdinary(XoDbSymbolTableRecord& record, const std::wstring& name) {
    if (!storedSums(record).empty())
        storeSums(record, {});
    XoDbBlockAccess::setNameUnchecked(record, name);
}

void XoDbDependentSymbols::forward(XoDbDatabase& reference, const std::wstring& prefix) {
    XoDbDatabase::Parts& parts = reference.parts();
    // Maps the reference's symbols to the records they had before, so that counterpartOf can
    // rename these instead of losing the changes made in them.
    const auto former = std::exchange(parts.forwarded, {});
    parts.symbolPrefix = prefix;
    m_reference = &reference;
    m_root.pushDbmod();  // loading a reference doesn't modify the drawing
    for (const XoDbTable kind : xodbForwardedTables) {
        const auto* table = XoDbObjectAccess::peekOwn<XoDbSymbolTable>(reference.tableId(kind));
        for (const XoDbObjectId id : table->records()) {
            const auto* own = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
            // Dependent records here belong to references inside this one. Reserved ones get no
            // record of their own; inRoot looks them up by name.
            if (!own || own->isReserved() || own->isDependent())
                continue;
            const auto known = former.find(id);
            const XoDbObjectId dependent = counterpartOf(*own, kind, prefix + L"|" + own->name(),
                                                         known == former.end() ? XoDbObjectId() : known->second);
            if (dependent.isNull())
                continue;
            // Must precede the symbols that refer to this one, because inRoot finds their targets
            // in this map.
            parts.forwarded[id] = dependent;
            XoDbObjectAccess::slotOf(id)->set(XoDbObjectSlot::kForwarded);
            if (m_dependents.insert(dependent).second)  // of two references with the same name, the first one counts
                follow(*own, dependent);
        }
    }
    m_root.popDbmod();
}

bool XoDbDependentSymbols::keep(const XoDbDatabase& reference, const std::wstring& prefix) {
    if (reference.parts().shownBy.isEmpty() || reference.parts().symbolPrefix != prefix)
        return false;
    // Marks the records as in use, or eraseLeftovers could erase them and counterpartOf could
    // rename them for another reference.
    for (const auto& [own, dependent] : reference.parts().forwarded)
        m_dependents.insert(dependent);
    return true;
}

// Returns the root drawing's record of the given name, which is `former` under a new name or a new one if there is
// none.
XoDbObjectId XoDbDependentSymbols::counterpartOf(const XoDbSymbolTableRecord& own, XoDbTable kind,
                                                 const std::wstring& name, XoDbObjectId former) {
    if (const XoDbObjectId found = xodbFindRecord(m_root, kind, name.c_str()); !found.isNull())
        return found;
    const auto* record = former.isErased() ? nullptr : XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(former);
    // A record that a reference handled earlier already uses must keep its name, so this symbol
    // gets a copy instead.
    if (record && record->isDependent() && !m_dependents.contains(former))
        if (const XoDbWriteScope<XoDbSymbolTableRecord> opened(former);
            opened && opened->assertWritable() == ErrorStatus::Ok) {
            XoDbBlockAccess::setNameUnchecked(*opened, name);
            return former;
        }
    const XoDbObjectId made = xodbCopySymbol(own, m_root, kind, name, [this](XoDbObjectId id) { return inRoot(id); });
    if (m_isUndoing && !made.isNull())
        m_root.parts().symbolsMadeByUndo.append(made);
    return made;
}

// Reserved symbols are sought among the linetypes only. What is neither forwarded nor reserved
// becomes null.
XoDbObjectId XoDbDependentSymbols::inRoot(XoDbObjectId id) const {
    const auto& forwarded = m_reference->parts().forwarded;
    if (const auto known = forwarded.find(id); known != forwarded.end())
        return known->second;
    const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
    return record && record->isReserved() ? xodbFindRecord(m_root, XoDbTable::Linetypes, record->name())
                                          : XoDbObjectId();
}

// Gives the root drawing's record those values of the file that were not changed in the drawing.
void XoDbDependentSymbols::follow(const XoDbSymbolTableRecord& own, XoDbObjectId dependent) const {
    SymbolValues inFile(own);
    inFile.translateIds([this](XoDbObjectId id) { return inRoot(id); });
    const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(dependent);
    const std::vector<std::wstring> fileSums = inFile.sums();
    const std::wstring known = storedSums(*record), next = joinedSums(fileSums);
    // The file has the same values as at the last load, so changes made in the drawing stay as
    // they are.
    if (known == next)
        return;
    const SymbolValues present(*record);
    const std::vector<std::wstring> presentSums = present.sums();
    SymbolValues merged = present;
    // Nothing was changed in the drawing, so all values come from the file, even if their number
    // is now different.
    if (known == joinedSums(presentSums)) {
        merged = inFile;
    } else if (known.size() == next.size() && presentSums.size() == fileSums.size()) {
        // If the stored sums stand for values a, b, c, the drawing has a, x, c and the file now d,
        // b, e, the result is d, x, e. The equal sizes ensure that each sum has its place in
        // `known`: the one at index 2 starts at 10 + 2 * 6 = 22.
        std::vector<bool> isChangedHere;
        for (size_t at = kSumStart.size(); const std::wstring& sum : presentSums) {
            isChangedHere.push_back(known.compare(at, sum.size(), sum) != 0);
            at += sum.size();
        }
        merged.takeUnmarked(inFile, isChangedHere);
    }
    // If neither case applied, the present values stay. That includes a record just copied, which
    // has no sums yet but already the file's values.
    const XoDbWriteScope<XoDbSymbolTableRecord> opened(dependent);
    if (!opened || opened->assertWritable() != ErrorStatus::Ok)
        return;  // follows when the reference is loaded next
    merged.writeTo(*opened);
    // Stores the sums of the file, not of the merged values, so that a value kept from the drawing
    // still counts as changed next time.
    storeSums(*opened, next);
}

void XoDbDependentSymbols::eraseLeftovers() const {
    // Records in use stay on the list, as a later load may no longer need them. The others leave
    // it even if they can't be opened.
    std::erase_if(m_root.parts().symbolsMadeByUndo, [&](XoDbObjectId id) {
        if (m_dependents.contains(id))
            return false;
        if (const XoDbWriteScope<XoDbSymbolTableRecord> opened(id); opened)
            opened->erase();
        return true;
    });
}
