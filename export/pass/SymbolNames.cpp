/*
 * Renames the records of nine symbol tables so that their names have no blanks and fit a given
 * length. For each table the names are first collected, then fitted all together by one
 * NameFitter, and only then written back in two rounds by renameAll. The fitting itself touches no
 * drawing, so fitSharedNames offers it for plain lists as well. The first failure ends the work,
 * but the drawing's setting for extended names is put back in either case.
 */
#include "export/pass/SymbolNames.h"

#include <unordered_map>
#include <unordered_set>

#include "export/ExportTexts.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"

using Volo::ErrorStatus;
using namespace ZelExport;
namespace Text = ZelExportText;

namespace {

using Names = std::vector<std::wstring>;

constexpr struct {
    XoDbTable table;
    int32_t message;
} kTables[] = {
    {XoDbTable::Blocks, Text::kShorteningBlocks},
    {XoDbTable::DimensionStyles, Text::kShorteningDimensionStyles},
    {XoDbTable::Layers, Text::kShorteningLayers},
    {XoDbTable::Linetypes, Text::kShorteningLinetypes},
    {XoDbTable::Applications, Text::kShorteningApplications},
    {XoDbTable::TextStyles, Text::kShorteningTextStyles},
    {XoDbTable::Ucs, Text::kShorteningUcs},
    {XoDbTable::Views, Text::kShorteningViews},
    {XoDbTable::Viewports, Text::kShorteningViewports},
};

// Hands out each name once. Numbers that were tried for a stem are not tried again.
class NameFitter {
public:
    // A length of zero or less, which a caller can get by subtracting, counts as 1.
    explicit NameFitter(int length) : m_length(static_cast<size_t>(std::max(length, 1))) {}

    // Tries the cut name first, then stems that give up one more character for each further digit.
    // With length 8, "LongNameA" becomes "LongName" and "LongNameB" becomes "LongNa~1". After
    // "LongNa~9" comes "LongN~10", so the result keeps to 8 characters.
    std::wstring fit(const std::wstring& name) {
        const std::wstring base = name.substr(0, m_length);
        if (take(base))
            return base;
        size_t suffixLength = 2;
        for (int64_t lowest = 1;; lowest *= 10, ++suffixLength) {
            // The inner minimum keeps the unsigned subtraction from wrapping round when the suffix
            // is longer than the whole length.
            const std::wstring stem = base.substr(0, m_length - std::min(m_length, suffixLength)) + L'~';
            int64_t& next = m_nextNumbers.try_emplace(xoUpper(stem) + std::to_wstring(lowest), lowest).first->second;
            while (next < lowest * 10)
                if (const std::wstring numbered = stem + std::to_wstring(next++); take(numbered))
                    return numbered;
        }
    }

private:
    // Names are compared in upper case, so "Wall" and "WALL" count as the same name. A name that
    // is free is reserved by the same call.
    bool take(const std::wstring& name) { return m_taken.insert(xoUpper(name)).second; }

    size_t m_length;
    std::unordered_set<std::wstring> m_taken;
    std::unordered_map<std::wstring, int64_t> m_nextNumbers;  // by the first name with that many digits
};

// A name of nothing but blanks becomes "_", since a record needs some name.
std::wstring withoutBlanks(std::wstring name) {
    std::erase(name, L' ');
    return name.empty() ? L"_" : name;
}

// Fits `bases`; entries whose `names` are equal share their result.
Names fitByName(const Names& names, const Names& bases, int length) {
    NameFitter fitter(length);
    std::unordered_map<std::wstring, std::wstring> known;
    Names fitted;
    for (size_t i = 0; i < names.size(); ++i) {
        // The key is the full name and not its base. Equal names thus share one result, while
        // different names with equal bases get different ones: "A B" and "AB" both have the base
        // "AB", and the second becomes "AB~1".
        const auto [entry, isNew] = known.try_emplace(xoUpper(names[i]));
        if (isNew)
            entry->second = fitter.fit(bases[i]);
        fitted.push_back(entry->second);
    }
    return fitted;
}

ErrorStatus rename(XoDbObjectId id, const std::wstring& name) {
    const XoDbOpened<XoDbSymbolTableRecord> record(id, XoDb::OpenMode::ForWrite);
    return record ? record->setName(name.c_str()) : record.status();
}

// A new name may still belong to a later record, so the records first step aside to temporary names. Those contain a
// blank, which no new name does.
ErrorStatus renameAll(const XoDbSymbolTable& table, const XoDbObjectIdArray& ids, const Names& names,
                      const Names& fitted) {
    // The counter runs on through all calls, so no temporary name is given twice, and names that
    // the table already holds are passed over.
    int number = 0;
    const auto temporaryName = [&] {
        for (;;)
            if (const std::wstring name = xoFormat(L"Renamed %d", ++number); !table.has(name.c_str()))
                return name;
    };
    // The first round moves every record that will change to a temporary name, and the second
    // gives the final ones. Records whose name stays the same are skipped in both, and since the
    // fitted names are distinct, no other record wants their name.
    for (const bool isFinal : {false, true})
        for (size_t i = 0; i < ids.size(); ++i)
            if (names[i] != fitted[i])
                if (const ErrorStatus status = rename(ids[i], isFinal ? fitted[i] : temporaryName());
                    status != ErrorStatus::Ok)
                    return status;
    return ErrorStatus::Ok;
}

ErrorStatus renameTableRecords(const XoDbSymbolTable& table, const Options& options) {
    XoDbObjectIdArray ids;
    Names names, bases;
    for (const XoDbObjectId id : table.records()) {
        const XoDbOpened<XoDbSymbolTableRecord> record(id);
        if (!record)
            return record.status();
        if (record->isDependent())
            continue;
        // The three lists grow together, so one index means the same record in each of them and in
        // the fitted names.
        ids.append(id);
        names.push_back(record->name());
        bases.push_back(withoutBlanks(record->name()));
    }
    const Names fitted = fitByName(names, bases, options.nameLength);
    const ErrorStatus status = renameAll(table, ids, names, fitted);
    for (size_t i = 0; options.verbose && status == ErrorStatus::Ok && i < ids.size(); ++i)
        zelPrint(xoEqualNoCase(names[i], fitted[i]) ? Text::kNameKept : Text::kNameChanged, names[i], fitted[i]);
    return status;
}

ErrorStatus renameInAllTables(XoDbDatabase& database, const Options& options) {
    for (const auto& row : kTables) {
        if (options.verbose)
            zelPrint(row.message);
        const XoDbOpened<XoDbSymbolTable> table(database.tableId(row.table));
        if (const ErrorStatus status = table ? renameTableRecords(*table, options) : table.status();
            status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

}  // namespace

Names ZelExport::fitSharedNames(const Names& names, int length) {
    return fitByName(names, names, length);
}

// Without extended names the drawing would refuse both "~" and the temporary names.
ErrorStatus ZelExport::shortenSymbolNames(XoDbDatabase& database, const Options& options) {
    const int64_t hadExtendedNames = database.header().integer(XoDbSetting::ExtendedNames);
    database.header().setSilently(XoDbSetting::ExtendedNames, int64_t{1});
    // No early return may come between the two changes of the setting, or a failure would leave it
    // switched on.
    const ErrorStatus status = renameInAllTables(database, options);
    database.header().setSilently(XoDbSetting::ExtendedNames, hadExtendedNames);
    return status;
}
