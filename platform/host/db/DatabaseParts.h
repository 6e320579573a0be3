// The private data of a drawing, and functions that only the host uses.
#pragma once

#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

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

// An index of the block references by the block that they show. It is built by the first call of `of` and then kept up
// to date.
class XoDbBlockReferences {
public:
    explicit XoDbBlockReferences(XoDbDatabase& database) : m_database(database) {}
    const std::set<XoDbObjectId>& of(XoDbObjectId block);  // in order of creation, including erased ones
    void update(const XoDbEntity& entity);                 // call when it was added or could show another block now

private:
    void assign(XoDbObjectId reference, XoDbObjectId block);
    XoDbDatabase& m_database;
    bool m_isKnown = false;
    std::unordered_map<XoDbObjectId, std::set<XoDbObjectId>> m_byBlock;
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_shown;
};

// The highlighted parts of an entity. A part that was highlighted twice is in it twice, and a null part stands for the
// whole entity.
struct XoDbPartOrder {
    bool operator()(const XoDbSubentId& a, const XoDbSubentId& b) const {
        return std::tie(a.type, a.index) < std::tie(b.type, b.index);
    }
};
using XoDbHighlightedParts = std::multiset<XoDbSubentId, XoDbPartOrder>;

// Creates the objects of a file that was read, each when it is first needed.
class XoDbStoredObjects {
public:
    virtual ~XoDbStoredObjects();
    virtual XoDbObject* make(uint32_t place, XoDbObjectId id) = 0;  // null if the object's data is damaged
    virtual int countDamaged() const = 0;                           // compares check sums without creating the objects
};

// A file that a root drawing shows as a reference. All block records that show the file refer to this object, so a
// reload replaces the drawing for all of them.
struct XoDbLoadedReference {
    std::wstring path;        // full path of the file
    XoFileFacts facts;        // size and time of the file when it was last read or written
    int changesByOthers = 0;  // how often the file had changed when it was read again
    std::unique_ptr<XoDbDatabase> drawing;
    int damagedObjects = 0;  // those that could not be read, and so are not shown
};

// What a block record of an external reference shows.
struct XoDbReferenceState {
    XoDbLoadedReference* loaded = nullptr;
    std::wstring path;                                  // the path in the record when its file was last looked for
    Volo::ErrorStatus failure = Volo::ErrorStatus::Ok;  // why the file could not be loaded
};

// The file that a drawing was read from or first saved to, as the drawing has last read or written it.
class XoDbKnownFile {
public:
    XoDbKnownFile() = default;
    explicit XoDbKnownFile(std::wstring_view path) : m_path(path) { XoFile::facts(m_path, m_facts); }

    // Returns true if this is the file at `path` and somebody else has changed it.
    bool isChanged(std::wstring_view path) const;
    void noteWritten(std::wstring_view path);  // does nothing for another file

private:
    bool isAt(std::wstring_view path) const;

    std::wstring m_path;
    XoFileFacts m_facts;
};

struct XoDbDatabase::Parts {
    Parts(XoDbDatabase& database, uint32_t number);

    const uint32_t number;
    XoDbObjectTable objects;
    XoDbDrawingHeader header;
    XoDbSpaces spaces;
    XoDbObjectSlot headerSlot;  // for the journal, which records the header like an object
    ChangeJournal journal;
    XoDbTransactionManager transactions;
    XoReactorList<XoDbDatabaseReactor> reactors;
    XoDbBlockReferences blockReferences;
    XoDbObjectContextManager contexts;

    XoDbObjectId tables[static_cast<size_t>(XoDbTable::Count)];
    XoDbObjectId rootDictionary;
    std::unordered_map<const XoRxClass*, int32_t> instances;  // see dbInstanceCount; by exact class
    std::unordered_map<XoDbObjectId, XoDbHighlightedParts> highlighted;
    XoDbObjectIdArray queuedForRegen;
    XoDbObjectIdArray carried;  // inserted along with this drawing though no entity refers to them

    XoDbFileProperties properties;
    std::wstring fileName;
    int originalFileVersion = XoDb::kCurrentVersion;
    bool hasBeenSaved = false;
    bool lacksBackup = false;  // the last save could not keep one
    bool isReading = false;
    bool isRecovering = false;  // damaged objects through which others are found are repaired
    bool isPartlyRead = false;  // the file is damaged, or holds what can't be read
    bool keepsStoredPreview = false;
    bool isInHatchContourCalculation = false;
    bool isClosing = false;
    bool isModified = false;
    std::vector<bool> modifiedMarks;
    bool isInitializingScale = false;
    int autoScaleGuards = 0;
    std::unique_ptr<XoDbStoredObjects> stored;
    XoDbKnownFile knownFile;
    std::map<std::wstring, uint64_t> contentsSums;  // of the file that was last read or written; see DrawingFile.h
    XoFile inputFile;                               // kept open, and so locked, until closeInput
    std::vector<std::shared_ptr<XoDbStoredClass>> unknownClasses;  // of the file that was read

    std::map<XoDbObjectId, XoDbReferenceState> references;  // by block record
    // Only in a root drawing. Includes files that only undo can show again.
    std::vector<std::unique_ptr<XoDbLoadedReference>> loadedFiles;
    XoDbObjectIdArray symbolsMadeByUndo;  // "Ref|Name" records that were added while undo or redo was running

    // Only set for a drawing that is loaded as a reference:
    XoDbDatabase* root = nullptr;
    XoDbObjectIdArray shownBy;  // the block records that show it, in the root drawing and in other references
    std::wstring symbolPrefix;  // "Ref" in the names of its "Ref|Name" records
    std::unordered_map<XoDbObjectId, XoDbObjectId> forwarded;  // its symbols to the root's "Ref|Name" records
    bool isForwarding = true;
    XoDbChangeSet onlyShown;      // see ShownChanges.h
    bool lacksOnlyShown = false;  // whether such changes have to be made when the edit in place has ended
};

XoReactorList<XoDbAnnotationScaleReactor>& xodbAnnotationScaleReactors();
// Visits every object that the root dictionary or a symbol table owns, directly or through other objects. Skips erased
// ones. Visits owners before the objects they own. The image is valid only during the call. A status other than Ok ends
// the walk and is returned.
using XoDbOwnedVisitor = std::function<Volo::ErrorStatus(XoDbObjectId, XoDbObject&, const XoDbObjectImage&)>;
Volo::ErrorStatus xodbWalkOwned(const XoDbDatabase& drawing, int filerKind, const XoDbOwnedVisitor& visit);
// Removes from the set the ids that the drawing's header, or a hard reference of one of its objects, names.
Volo::ErrorStatus xodbRemoveNeeded(const XoDbDatabase& drawing, std::unordered_set<XoDbObjectId>& ids);

// Reads the whole file and leaves `file` open.
Volo::ErrorStatus xodbReadFile(const wchar_t* name, XoFile& file, XoFileShare share, std::string& bytes);
// A failure leaves the existing file unchanged. The drawing can replace the file that it holds open, and then holds the
// new one. Prints why there is no backup if it can't be made.
Volo::ErrorStatus xodbReplaceFile(XoDbDatabase& drawing, const wchar_t* name,
                                  std::initializer_list<std::string_view> parts, bool backup);

void xodbReleaseReferences(XoDbDatabase& database);  // call before the drawing is destroyed
// Call this after undo, redo or an aborted transaction has restored objects. Loads and unloads references accordingly.
void xodbReferencesRestored(XoDbDatabase& root, const XoDbObjectIdArray& restored);

const std::vector<XoDbRecover*>& xodbRecoverHooks();
const wchar_t* xodbDictionaryKey(XoDbHostDictionary dictionary);  // its key in the root dictionary
void xodbAddMissingDictionaries(XoDbDatabase& database);
void xodbFillNewDrawing(XoDbDatabase& database);  // adds the objects that every drawing has
void xodbMakeFirstLayouts(XoDbDatabase& database);
XoDbDatabase* xodbDrawingByNumber(uint32_t number);  // null if it has been destroyed
