// What a drawing is made of. Used inside this folder.
#pragma once

#include <map>
#include <set>
#include <unordered_map>

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/ObjectTable.h"
#include "host/db/Reactors.h"
#include "host/db/SubentityPath.h"
#include "host/db/TransactionManager.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/files/File.h"

class XoDbEntity;
struct XoDbStoredClass;

// Which references show which block: known once it was asked for, then kept up to date.
class XoDbBlockReferences {
public:
    explicit XoDbBlockReferences(XoDbDatabase& database) : m_database(database) {}
    const std::set<XoDbObjectId>& of(XoDbObjectId block);  // in order of creation, erased ones too
    void update(const XoDbEntity& entity);                 // it came, or may show another block now

private:
    void keep(XoDbObjectId reference, XoDbObjectId block);
    XoDbDatabase& m_database;
    bool m_isKnown = false;
    std::unordered_map<XoDbObjectId, std::set<XoDbObjectId>> m_byBlock;
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_shown;
};

// The file whose objects are made at their first use.
class XoDbStoredObjects {
public:
    virtual ~XoDbStoredObjects();
    virtual XoDbObject* make(uint32_t place, XoDbObjectId id) = 0;  // null for a damaged body
};

// A drawing shown in another one. It is loaded once for a root drawing, whatever number of records show it.
struct XoDbLoadedReference {
    std::wstring path;  // where it was found
    XoFileFacts facts;  // of the file when it was read
    std::unique_ptr<XoDbDatabase> drawing;
};

// What a block record that stands for another drawing has behind it.
struct XoDbReferenceState {
    std::shared_ptr<XoDbLoadedReference> loaded;
    int status = XoDbBlockTableRecord::kNotLoaded;
};

struct XoDbDatabase::Parts {
    Parts(XoDbDatabase& database, uint32_t number);

    const uint32_t number;
    XoDbObjectTable objects;
    XoDbDrawingHeader header;
    XoDbObjectSlot headerSlot;  // for the journal, which records the header like an object
    ChangeJournal journal;
    XoDbTransactionManager transactions;
    XoReactorList<XoDbDatabaseReactor> reactors;
    XoDbBlockReferences blockReferences;
    XoDbObjectContextManager contexts;

    XoDbObjectId tables[static_cast<size_t>(XoDbTable::Count)];
    XoDbObjectId rootDictionary;
    std::unordered_map<const XoRxClass*, int32_t> instances;  // that ever entered the drawing, by exact class
    std::unordered_map<XoDbObjectId, std::vector<XoDbSubentId>> highlighted;  // null parts: the whole entity
    XoDbObjectIdArray queuedForRegen;
    XoDbObjectIdArray carried;  // travel with this drawing when it is inserted, though no entity needs them

    XoDbFileProperties properties;
    std::wstring fileName;
    int originalFileVersion = XoDb::kCurrentVersion;
    bool hasBeenSaved = false;
    bool isReading = false;
    bool keepsStoredPreview = false;
    bool isInHatchContourCalculation = false;
    bool isClosing = false;
    bool isModified = false;
    std::vector<bool> modifiedMarks;
    bool isInitializingScale = false;
    int autoScaleGuards = 0;
    XoDbObjectId lastModelViewport;  // through which the user was in the model last
    std::unique_ptr<XoDbStoredObjects> stored;
    XoFile inputFile;                                              // held until closeInput
    std::vector<std::shared_ptr<XoDbStoredClass>> unknownClasses;  // of the file

    std::map<XoDbObjectId, XoDbReferenceState> references;  // by block record

    // Of a reference:
    XoDbDatabase* loader = nullptr;                            // the drawing whose block record loaded it
    XoDbObjectId referenceBlock;                               // that record
    std::unordered_map<XoDbObjectId, XoDbObjectId> forwarded;  // own symbols to those of the root drawing
    bool isForwarding = true;
};

XoReactorList<XoDbAnnotationScaleReactor>& xodbAnnotationScaleReactors();
// Everything that is live: owned by the root dictionary or a table, directly or below. Each object once, owners before
// what they own; the image is only lent. Any status but Ok ends the walk.
using XoDbOwnedVisitor = std::function<Volo::ErrorStatus(XoDbObjectId, XoDbObject&, const XoDbObjectImage&)>;
Volo::ErrorStatus xodbWalkOwned(const XoDbDatabase& drawing, int filerKind, const XoDbOwnedVisitor& visit);

// The whole file; `file` stays open.
Volo::ErrorStatus xodbReadFile(const wchar_t* name, XoFile& file, XoFileShare share, std::string& bytes);
// Beside the target first, so that a failure leaves the old file as it was. `own` holds the target itself.
Volo::ErrorStatus xodbReplaceFile(const wchar_t* name, std::string_view bytes, bool backup,
                                  const XoFile* own = nullptr);

void xodbLetGoOfReferences(XoDbDatabase& database);  // before it goes
// Undo or redo changed the record: what is loaded follows.
void xodbReferenceRestored(const XoDbBlockTableRecord& block);

const std::vector<XoDbRecover*>& xodbRecoverHooks();
const wchar_t* xodbDictionaryKey(XoDbHostDictionary dictionary);  // in the root dictionary
void xodbAddMissingDictionaries(XoDbDatabase& database);
void xodbFillNewDrawing(XoDbDatabase& database);  // with what every drawing holds
void xodbMakeFirstLayouts(XoDbDatabase& database);
XoDbDatabase* xodbDrawingByNumber(uint32_t number);  // null when it is gone
