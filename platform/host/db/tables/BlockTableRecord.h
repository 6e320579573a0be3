// A block: entities under a name. The spaces of the drawing and external references are blocks too.
#pragma once

#include "host/db/tables/SymbolTables.h"

class XoDbBlockReference;
class XoDbEntity;
class XoDbSortentsTable;

// The entities of a block, as many as it had when the iterator was made: what is appended meanwhile is not met.
class XoDbBlockIterator {
public:
    XoDbBlockIterator(const XoDbObjectIdArray& entities, bool skipErased);

    bool done() const { return m_at >= m_end; }
    void step();
    void seekLast();
    XoDbObjectId entityId() const { return done() ? XoDbObjectId() : (*m_entities)[m_at]; }
    Volo::ErrorStatus getEntity(XoDbEntity*& entity, XoDb::OpenMode mode, bool openErased = false) const;

private:
    void skip();
    const XoDbObjectIdArray* m_entities;
    size_t m_at = 0, m_end;
    bool m_skipErased;
};

class XoDbBlockTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbBlockTableRecord)

public:
    enum ReferenceStatus : int { kNoReference, kResolved, kNotLoaded, kFileNotFound, kRefused };

    // The entity gets its place and stays open for write. It takes what it lacks (layer, linetype...) from the drawing.
    // BlockInsideItself for a reference that would put the block into itself. On failure it still belongs to the
    // caller.
    Volo::ErrorStatus append(XoDbEntity* entity, XoDbObjectId& id);
    // Moves a resident entity here from wherever it is owned; the id stays.
    Volo::ErrorStatus takeOver(XoDbObjectId entity);
    // The caller owns it. A block of an external reference walks the model space of its drawing.
    XoDbBlockIterator* entities(bool skipErased = true) const;
    XoDbObjectIdArray entityIds(bool skipErased = true) const;

    const XoGePoint3d& origin() const { return m_origin; }
    int insertionUnits() const { return m_insertionUnits; }  // XoDbUnits
    const wchar_t* pathName() const { return m_path.c_str(); }
    const std::wstring& description() const { return m_description; }
    bool isExplodable() const { return m_isExplodable; }
    Volo::ErrorStatus setOrigin(const XoGePoint3d& origin);
    Volo::ErrorStatus setInsertionUnits(int units);
    Volo::ErrorStatus setPathName(const wchar_t* path);  // plain text: makes nothing external
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setExplodable(bool isExplodable);
    bool isAnnotative() const { return m_isAnnotative; }  // new references to it are
    Volo::ErrorStatus setAnnotative(bool isAnnotative);

    bool isLayout() const { return !m_layout.isNull(); }
    XoDbObjectId layoutId() const { return m_layout; }
    bool isAnonymous() const;
    bool isFromExternalReference() const { return m_referenceKind != ReferenceKind::None; }  // overlays too
    bool isFromOverlayReference() const { return m_referenceKind == ReferenceKind::Overlay; }
    int referenceStatus() const;  // a ReferenceStatus
    // Its drawing, owned by the host drawing; null while it is not loaded. With `load` that is tried first.
    XoDbDatabase* referenceDatabase(bool load = false) const;

    // References to this block in live blocks; without `directOnly` also those that show it through other blocks.
    // While a block is being edited in place, the reference through which that happens comes first.
    Volo::ErrorStatus referenceIds(XoDbObjectIdArray& ids, bool directOnly = true) const;

    // The draw order, kept in the extension dictionary; KeyNotFound when there is none and none is to be made.
    Volo::ErrorStatus openDrawOrder(XoDbSortentsTable*& table, XoDb::OpenMode mode, bool makeIfMissing);

    Volo::ErrorStatus setName(const wchar_t* name) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void subRestored() override;

private:
    friend class XoDbBlockAccess;  // layouts, references and the clone engine
    enum class ReferenceKind : uint8_t { None, Attached, Overlay };
    const XoDbObjectIdArray& contents() const;

    XoDbObjectIdArray m_entities;
    XoDbObjectIdArray m_beforeRestore;  // entities that came meanwhile are not lost
    XoGePoint3d m_origin;
    XoDbObjectId m_layout;
    std::wstring m_path, m_description;
    int16_t m_insertionUnits = 0;
    ReferenceKind m_referenceKind = ReferenceKind::None;
    bool m_isUnloaded = false;  // by the user: stays so in the file
    bool m_isExplodable = true, m_isAnnotative = false;
};

// True when drawing `block` would draw `container` too, directly or below.
bool xodbBlockReaches(XoDbObjectId block, XoDbObjectId container);

XoDbObjectId currentSpaceId(const XoDbDatabase* database = nullptr);  // the block that takes new entities

// Top-level entities of the working drawing's current space, with their vertices, attributes and sequence end between.
int xodbEntLast(XoDbEntityName& name);                               // XoResult::Normal or Error
int xodbEntNext(const XoDbEntityName* after, XoDbEntityName& name);  // null: the first
// Group codes: -1 name, 0 type, -2 owner, 5 handle, 8 layer, 62 colour, 67 paper. Freed by xoutRelRb; null for no
// entity.
resbuf* xodbEntData(const XoDbEntityName& name);
int xodbEntUpd(const XoDbEntityName& name);  // asks for its regeneration

void xodbQueueForRegen(const XoDbObjectIdArray& ids);
const XoDbObjectIdArray& xodbQueuedForRegen(const XoDbDatabase& database);  // since the last undo group began
void applyCurDwgLayerTableChanges();                                        // what layers show may have changed
