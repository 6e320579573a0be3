// The access path to the records that the layer code keeps in a drawing:
//
//   root dictionary / "XoZel" / dictionary name / entry name  ->  an xrecord or an XoZelBinRecord
//
// A direct cache reads and writes the drawing immediately. A deferring cache holds writes and removals in memory until
// `flush`, and reads see the held records first.
#pragma once

#include <map>

#include "base/data/BinRecord.h"
#include "base/data/ObjectPtr.h"
#include "host/db/objects/Dictionary.h"
#include "host/rx/ResultBuffer.h"

class ZelLayerDwgRecordCache {
public:
    static constexpr const wchar_t* kRootDictionary = L"XoZel";
    static constexpr const wchar_t* kLayerManagerDictionary = L"XoZelLayerManager";
    static constexpr const wchar_t* kSnapshotsDictionary = L"SnapShots";
    static constexpr const wchar_t* kStandardsEntry = L"Standards";
    static constexpr const wchar_t* kDefaultStandardEntry = L"DefaultStandard";
    static constexpr const wchar_t* kTreeStateEntry = L"TreeState";

    enum Flags : uint32_t { kDirect = 0, kDeferring = 1 };

    // A null database means that of the current document, looked up at each use. A cache on any other database than
    // the current document's is always direct.
    explicit ZelLayerDwgRecordCache(XoDbDatabase* database, uint32_t flags = kDirect);

    XoDbDatabase* database() const;
    bool isDeferring() const { return m_isDeferring; }
    void reset() { m_held.clear(); }
    // Writes the held changes to the drawing. Those that fail stay held, and the first failure is returned.
    Volo::ErrorStatus flush();

    // A direct cache makes a missing root dictionary even for reading, and the named dictionary for writing. A
    // deferring cache makes neither.
    ZelObjExPtr<XoDbDictionary> openDictionary(const ZelRmCString& dictionary, XoDb::OpenMode mode) const;
    // Closes an object that was detached from its pointer.
    static void closeRecord(XoDbObject* record);

    Volo::ErrorStatus setResbufRecord(const ZelRmCString& dictionary, const ZelRmCString& entry, const resbuf* chain);
    Volo::ErrorStatus setBinaryRecord(const ZelRmCString& dictionary, const ZelRmCString& entry,
                                      std::vector<uint8_t> bytes);
    // In a deferring cache a removed record can still be read until the flush.
    Volo::ErrorStatus removeRecord(const ZelRmCString& dictionary, const ZelRmCString& entry);

    // These return null if the entry is missing or of the other kind.
    XoResbufPtr getResbufRecord(const ZelRmCString& dictionary, const ZelRmCString& entry) const;
    ZelObjExPtr<XoZelBinRecord> openBinaryRecord(const ZelRmCString& dictionary, const ZelRmCString& entry) const;

    // Returns the entry names of a dictionary as they will be after the flush, the held ones first.
    ZelRmCStringArray entryNames(const ZelRmCString& dictionary) const;
    // Returns the record that the drawing stores under the names, or a null id. It never changes the drawing.
    static XoDbObjectId storedRecordId(XoDbDatabase* database, const ZelRmCString& dictionary,
                                       const ZelRmCString& entry);

    // Held chains keep only the types of extended data and of the host. Returns null for an element of another type.
    static XoResbufPtr cloneResbuf(const resbuf& element);
    // Makes `head` the first element of a copy of `source`, without the elements of other types.
    static void cloneChain(resbuf& head, const resbuf* source);

private:
    using Key = std::pair<ZelRmCString, ZelRmCString>;  // The dictionary and the entry, compared with case.
    struct HeldRecord {
        XoResbufPtr chain{};  // Null for a record of bytes.
        std::vector<uint8_t> bytes{};
        bool isRemoved = false;
    };

    const HeldRecord* findHeld(const ZelRmCString& dictionary, const ZelRmCString& entry) const;
    XoDbObjectId findStored(const ZelRmCString& dictionary, const ZelRmCString& entry) const;
    Volo::ErrorStatus writeHeld(const Key& key, const HeldRecord& record) const;

    XoDbDatabase* m_database;
    std::map<Key, HeldRecord> m_held;
    bool m_isDeferring;
};
