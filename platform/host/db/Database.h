// A drawing: its objects and settings, its undo journal, reading and writing files, and copying between drawings.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "host/db/DrawingHeader.h"
#include "host/db/OpenObject.h"
#include "host/db/Spaces.h"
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

struct XoDbDatabaseOptions {
    bool defaultContents = true;   // otherwise the drawing is empty until a file is read into it
    bool withoutDocument = false;  // only a drawing that is made for a document records undo steps
};

class XoDbDatabase : public XoRxObject {
    XO_CLASS(XoDbDatabase)

public:
    explicit XoDbDatabase(XoDbDatabaseOptions options = {});
    ~XoDbDatabase() override;  // deletes all objects, even those that are still open
    XoDbDatabase(const XoDbDatabase&) = delete;
    XoDbDatabase& operator=(const XoDbDatabase&) = delete;

    // ---- files ----
    // What other programs can do with the file until closeInput.
    enum ShareMode : int {
        kReadOnlySharing = 1,
        kNoSharing = 2,
        kFullSharing = 3,
        kReadCompletely = 4,  // full sharing, and closeInput is called immediately
    };
    // Objects are created when they are first opened. closeInput creates the remaining ones, so some damage is found
    // only there. Files have no passwords and no code pages.
    Volo::ErrorStatus readDwgFile(const wchar_t* name, int shareMode = kFullSharing, bool convertCodePage = false,
                                  const wchar_t* password = nullptr);
    Volo::ErrorStatus closeInput(bool readAll = true);
    // Reads a damaged file and erases the objects that can't be read. `droppedObjects` receives their number.
    Volo::ErrorStatus recoverDwgFile(const wchar_t* name, int* droppedObjects = nullptr);
    // If saving fails, an existing file stays unchanged. `backup` keeps it with the extension ".bak". An untitled
    // drawing takes the name. Files are never encrypted or signed: `security` must be null.
    Volo::ErrorStatus saveAs(const wchar_t* name, bool backup = false, int version = XoDb::kCurrentVersion,
                             const void* security = nullptr);
    Volo::ErrorStatus dxfIn(const wchar_t* name, int* skippedObjects = nullptr);
    Volo::ErrorStatus dxfOut(const wchar_t* name, int precision = 16, int version = XoDb::kCurrentVersion,
                             bool preview = false);
    const wchar_t* getFilename() const;  // empty for an untitled drawing
    void setFilename(const wchar_t* name);
    int originalFileVersion() const;  // version of the file that it was read from or last saved to
    bool hasBeenSaved() const;        // since it was created or read
    bool isReading() const;           // a file is being read into it
    bool keepsStoredPreview() const;
    void keepStoredPreview(bool keep = true);  // the next save writes the preview that is stored
    XoDbFileProperties& fileProperties();

    // ---- copying ----
    // The first overload copies the whole drawing with its handles, the second only the given objects and what they
    // need, with `base` as the origin. The caller owns the new drawing, which has the file name of this one, since
    // paths of external references can be relative to it.
    Volo::ErrorStatus wblock(XoDbDatabase*& out);
    Volo::ErrorStatus wblock(XoDbDatabase*& out, const XoDbObjectIdArray& ids, const XoGePoint3d& base);
    // The first overload copies the source's model space into model space, the second into a new block. Pass false for
    // `preserveSource` if the source is no longer needed.
    Volo::ErrorStatus insert(const XoGeMatrix3d& transform, XoDbDatabase* source, bool preserveSource = true);
    Volo::ErrorStatus insert(XoDbObjectId& block, const wchar_t* name, XoDbDatabase* source,
                             bool preserveSource = true);
    // Copies objects within this drawing. The ids that the copies refer to are translated before the call returns, also
    // with `deferTranslation`. Pairs that the mapping already holds take part in the translation.
    Volo::ErrorStatus deepCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                       bool deferTranslation = false);
    // What happens to an object of this drawing that has the same name as a copied one. It keeps its id in both cases.
    enum Duplicates : int { kKeepExisting = 1, kReplaceExisting = 2 };
    // Copies objects of another drawing into this one.
    Volo::ErrorStatus wblockCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                         int duplicates, bool deferTranslation = false);
    // Removes from the list the ids of objects that the drawing needs. The remaining ones can be erased.
    Volo::ErrorStatus purge(XoDbObjectIdArray& ids);

    // ---- references ----
    // The block record that shows this drawing in the drawing that loaded it; null if it is not a loaded reference.
    XoDbObjectId xrefBlockId() const;
    // The drawing at the top of the chain of drawings that loaded this one; the drawing itself if it is no reference.
    XoDbDatabase* rootDatabase() const;
    // By default, opening a layer or style of a loaded reference opens the record "Ref|Name" that the root drawing
    // keeps for it. The first function turns this off, so that the reference can be saved under its own names; the
    // second turns it on again. Both return AlreadyInState if nothing changes, and NotApplicable if this is not a
    // loaded reference.
    Volo::ErrorStatus restoreOriginalXrefSymbols();
    Volo::ErrorStatus restoreForwardingXrefSymbols();

    // ---- settings ----
    XoDbDrawingHeader& header();
    const XoDbDrawingHeader& header() const;
    XoDbSpaces& spaces() const;                     // what is current in the model and on the sheets
    resbuf headerValue(const wchar_t* name) const;  // has type 5000 if the name is unknown
    Volo::ErrorStatus setHeaderValue(const wchar_t* name, const resbuf& value);
    // The scale of the Model tab, and of viewports without one of their own. It is not opened: read it immediately, and
    // don't close it.
    XoDbAnnotationScale* cannoscale() const;
    Volo::ErrorStatus setCannoscale(const XoDbAnnotationScale* scale, bool isInitializing = false);

    // ---- objects ----
    // Adds the object to the drawing and leaves it open for write. After a failure the caller still owns the object.
    Volo::ErrorStatus addObject(XoDbObject* object, XoDbObjectId owner, XoDbObjectId& id);
    XoDbObjectId idOfHandle(XoDbHandle handle) const;  // null if no object has this handle
    XoDbObjectId tableId(XoDbTable table) const;
    XoDbObjectId rootDictionaryId() const;
    XoDbObjectId dictionaryId(XoDbHostDictionary dictionary) const;  // null if the drawing has none
    XoDbObjectId modelSpaceId() const;
    XoDbObjectId paperSpaceId() const;  // the block of the paper layout shown last
    // Calls with the id of every object of the class or a derived class that is not erased, in order of creation.
    // Doesn't open the objects.
    void forEachObject(const XoRxClass* objectClass, const std::function<void(XoDbObjectId)>& call) const;
    XoDbObjectIdArray openObjects() const;
    // The number of objects of the class that were ever added to the drawing, erased ones included. A class whose count
    // was cleared is not listed in saved files, unless objects of it remain.
    int dbInstanceCount(const XoRxClass* objectClass) const;               // includes derived classes
    Volo::ErrorStatus clearDbInstanceCount(const XoRxClass* objectClass);  // clears only this class
    bool isInHatchContourCalculation() const;
    void setInHatchContourCalculation(bool isCalculating);

    // ---- changes ----
    void addReactor(XoDbDatabaseReactor* reactor);
    void removeReactor(XoDbDatabaseReactor* reactor);
    ChangeJournal* journal() const;
    XoDbTransactionManager* transactionManager() const;  // shared with the root drawing
    bool isModified() const;                             // since the document was saved
    void setModified(bool isModified = true);
    void pushDbmod();  // stores the modified flag until the matching popDbmod restores it
    void popDbmod();

    // ---- for code of the host ----
    struct Parts;
    Parts& parts() const { return *m_parts; }
    uint32_t number() const;
    XoDbObjectTable& objects() const;

private:
    std::unique_ptr<Parts> m_parts;
};

// The drawing that functions use if they are called without one. The document manager sets it. Null without a document.
XoDbDatabase* xodbWorkingDatabase();
void xodbSetWorkingDatabase(XoDbDatabase* database);
const std::vector<XoDbDatabase*>& xodbLivingDatabases();  // in order of creation

// Finds the factor that converts lengths from one XoDbUnits unit to another. Returns false if one of them is
// XoDbUnits::None or unknown.
bool xodbUnitsFactor(int from, int to, double& factor);

// Creates, reads and saves the drawings of documents, which know only the interface XoDatabaseFactory.
class XoDatabaseFactory;
XoDatabaseFactory* xodbDatabaseFactory();

// A hook that recoverDwgFile calls before it reads the file, and the object that registers it.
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
