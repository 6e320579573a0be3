// A drawing: its objects, settings, undo, files, and copying from and into other drawings.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "host/db/DrawingHeader.h"
#include "host/db/OpenObject.h"
#include "host/ge/Extents.h"
#include "host/rx/Class.h"

class ChangeJournal;
class XoDbAnnotationScale;
class XoDbBlockReferences;
class XoDbDatabaseReactor;
class XoDbIdMapping;
class XoDbObjectTable;
class XoDbTransactionManager;

enum class XoDbTable : uint8_t {
    Blocks,
    Layers,
    Linetypes,
    TextStyles,
    DimensionStyles,
    Applications,
    Views,
    Ucs,
    Viewports,
    Count
};
enum class XoDbHostDictionary : uint8_t {
    Groups,
    Layouts,
    Materials,
    PlotStyleNames,
    VisualStyles,
    AnnotationScales,
    LongTransactions,
    Count
};

class XoDbDatabase : public XoRxObject {
    XO_CLASS(XoDbDatabase)

public:
    // Without contents it holds nothing until a file is read into it. Only a drawing made for a document keeps undo
    // steps.
    explicit XoDbDatabase(bool defaultContents = true, bool withoutDocument = false);
    ~XoDbDatabase() override;  // the objects still open are deleted too
    XoDbDatabase(const XoDbDatabase&) = delete;
    XoDbDatabase& operator=(const XoDbDatabase&) = delete;

    // ---- files ----
    // `mode`: 1 others may read, 2 exclusive, 3 all sharing, 4 as 3 with everything read at once. Objects are made at
    // their first opening; closeInput makes the rest and lets the file go, so damage may show as late as there.
    Volo::ErrorStatus readDwgFile(const wchar_t* name, int mode = 3, bool convertCodePage = false,
                                  const wchar_t* password = nullptr);
    Volo::ErrorStatus closeInput(bool readAll = true);
    // Reads what can be read of a damaged file.
    Volo::ErrorStatus recoverDwgFile(const wchar_t* name, int* droppedObjects = nullptr);
    // A failure leaves an old file as it was. An untitled drawing takes the name.
    Volo::ErrorStatus saveAs(const wchar_t* name, bool backup = false, int version = XoDb::kCurrentVersion,
                             const void* security = nullptr);
    Volo::ErrorStatus dxfIn(const wchar_t* name, int* skippedObjects = nullptr);
    Volo::ErrorStatus dxfOut(const wchar_t* name, int precision = 16, int version = XoDb::kCurrentVersion,
                             bool preview = false);
    const wchar_t* getFilename() const;  // empty for an untitled drawing
    void setFilename(const wchar_t* name);
    int originalFileVersion() const;  // of the file it was read from or last saved to
    bool hasBeenSaved() const;        // since it was made or read
    bool isReading() const;           // a file is being read into it
    bool keepsStoredPreview() const;
    void keepStoredPreview(bool keep = true);  // the next save writes the picture it has
    XoDbFileProperties& fileProperties();

    // ---- copying ----
    Volo::ErrorStatus wblock(XoDbDatabase*& out);  // the whole drawing, with its handles; the caller owns it
    Volo::ErrorStatus wblock(XoDbDatabase*& out, const XoDbObjectIdArray& ids, const XoGePoint3d& base);
    // The first goes into model space, the second into a new block. Without `preserveSource` the source may be left
    // empty.
    Volo::ErrorStatus insert(const XoGeMatrix3d& transform, XoDbDatabase* source, bool preserveSource = true);
    Volo::ErrorStatus insert(XoDbObjectId& block, const wchar_t* name, XoDbDatabase* source,
                             bool preserveSource = true);
    // Ids are always translated at once, with all pairs that the mapping holds: `deferTranslation` changes nothing.
    Volo::ErrorStatus deepCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                       bool deferTranslation = false);
    // From another drawing into this one. `duplicates`: 1 what is here is kept, 2 replaced in place.
    Volo::ErrorStatus wblockCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                         int duplicates, bool deferTranslation = false);
    // Takes the ids that are needed out of the list; what stays can be erased.
    Volo::ErrorStatus purge(XoDbObjectIdArray& ids);

    // ---- references ----
    XoDbObjectId xrefBlockId() const;    // in the drawing that loaded this one; null for others
    XoDbDatabase* rootDatabase() const;  // of a reference: the drawing that loaded it, to the top; else itself
    // While a reference's symbols forward to the host drawing, whatever reads their names gets "Ref|Name".
    // AlreadyInState when it is so already, NotApplicable for a drawing that is no reference.
    Volo::ErrorStatus restoreOriginalXrefSymbols();
    Volo::ErrorStatus restoreForwardingXrefSymbols();

    // ---- settings ----
    XoDbDrawingHeader& header();
    const XoDbDrawingHeader& header() const;
    resbuf headerValue(const wchar_t* name) const;  // type 5000 for an unknown name
    Volo::ErrorStatus setHeaderValue(const wchar_t* name, const resbuf& value);
    XoDbAnnotationScale* cannoscale() const;  // opened by nobody: for reading at once
    Volo::ErrorStatus setCannoscale(const XoDbAnnotationScale* scale, bool isInitializing = false);

    // ---- objects ----
    // Gives the object its place; it stays open for write. On failure it still belongs to the caller.
    Volo::ErrorStatus addObject(XoDbObject* object, XoDbObjectId owner, XoDbObjectId& id);
    XoDbObjectId idOfHandle(XoDbHandle handle) const;  // null when nothing bears it
    XoDbObjectId tableId(XoDbTable table) const;
    XoDbObjectId rootDictionaryId() const;
    XoDbObjectId dictionaryId(XoDbHostDictionary dictionary) const;  // null while there is none
    XoDbObjectId modelSpaceId() const;
    XoDbObjectId paperSpaceId() const;  // the block of the paper layout shown last
    // Live ones of the class and those below it, in order of creation, without opening them.
    void forEachObject(const XoRxClass* objectClass, const std::function<void(XoDbObjectId)>& call) const;
    XoDbObjectIdArray openObjects() const;
    // Objects of the class that ever entered the drawing. A forgotten count keeps the class out of written files.
    int dbInstanceCount(const XoRxClass* objectClass) const;               // derived classes too
    Volo::ErrorStatus clearDbInstanceCount(const XoRxClass* objectClass);  // of exactly this class
    bool isInHatchContourCalculation() const;
    void setInHatchContourCalculation(bool isCalculating);

    // ---- changes ----
    void addReactor(XoDbDatabaseReactor* reactor);
    void removeReactor(XoDbDatabaseReactor* reactor);
    ChangeJournal* journal() const;
    XoDbTransactionManager* transactionManager() const;  // that of the root drawing
    bool isModified() const;                             // since the document saved it
    void setModified(bool isModified = true);
    void pushDbmod();  // popDbmod brings the present mark back
    void popDbmod();

    // ---- for the folder ----
    struct Parts;
    Parts& parts() const { return *m_parts; }
    uint32_t number() const;
    XoDbObjectTable& objects() const;

private:
    std::unique_ptr<Parts> m_parts;
};

// The drawing that calls without one mean; null without one. Set by the document manager.
XoDbDatabase* xodbWorkingDatabase();
void xodbSetWorkingDatabase(XoDbDatabase* database);
const std::vector<XoDbDatabase*>& xodbLivingDatabases();  // in order of making

// Multiplies lengths in units `from` to give units `to`, both XoDbUnits. False when one of them is none.
bool xodbUnitsFactor(int from, int to, double& factor);

// What documents ask for: see XoDatabaseFactory. Set once by the session.
class XoDatabaseFactory;
XoDatabaseFactory* xodbDatabaseFactory();

// Registers hooks that recoverDwgFile calls before it reads the file.
class XoDbRecover : public XoRxObject {
    XO_CLASS(XoDbRecover)

public:
    virtual void recoverBegins(XoDbDatabase*) {}
};
class XoDbRecoverCallBack {
public:
    ~XoDbRecoverCallBack() { unregisterHook(); }
    void registerHook(XoDbRecover* hook);
    void unregisterHook();

private:
    XoDbRecover* m_hook = nullptr;
};
