// A block is a named list of entities. Model space, the sheets of layouts and external references are also blocks.
#pragma once

#include "host/db/tables/SymbolTables.h"

class XoDbBlockReference;
class XoDbEntity;
class XoDbSortentsTable;

// Iterates over the entities of a block. Skips those that are added after the iterator was created.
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

    // Adds an entity to the drawing and to this block, and leaves it open for write. An entity made for another drawing
    // gets the layer and linetype of the same name. Returns BlockInsideItself for a reference that would put the block
    // into itself. After a failure the caller still owns the entity.
    Volo::ErrorStatus append(XoDbEntity* entity, XoDbObjectId& id);
    // Moves an entity of the drawing from its owner to this block. It keeps its id.
    Volo::ErrorStatus takeOver(XoDbObjectId entity);
    // For an external reference, these return the entities in the model space of its drawing. The caller owns the
    // iterator.
    XoDbBlockIterator* entities(bool skipErased = true) const;
    XoDbObjectIdArray entityIds(bool skipErased = true) const;

    const XoGePoint3d& origin() const { return m_origin; }
    int insertionUnits() const { return m_insertionUnits; }  // XoDbUnits
    const wchar_t* pathName() const { return m_path.c_str(); }
    const std::wstring& description() const { return m_description; }
    bool isExplodable() const { return m_isExplodable; }
    Volo::ErrorStatus setOrigin(const XoGePoint3d& origin);
    Volo::ErrorStatus setInsertionUnits(int units);
    Volo::ErrorStatus setPathName(const wchar_t* path);  // doesn't make the block an external reference
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setExplodable(bool isExplodable);
    bool isAnnotative() const { return m_isAnnotative; }  // whether new references to it are annotative
    Volo::ErrorStatus setAnnotative(bool isAnnotative);

    bool isLayout() const { return !m_layout.isNull(); }
    XoDbObjectId layoutId() const { return m_layout; }
    bool isAnonymous() const;
    bool isFromExternalReference() const { return m_referenceKind != ReferenceKind::None; }  // also true for overlays
    bool isFromOverlayReference() const { return m_referenceKind == ReferenceKind::Overlay; }
    int referenceStatus() const;  // a ReferenceStatus
    // Returns the drawing of an external reference, or null if it is not loaded. With `load`, tries to load it first.
    // The drawing that contains the reference owns it.
    XoDbDatabase* referenceDatabase(bool load = false) const;
    // Returns the block whose entities this one shows: for a loaded external reference the model space of its drawing,
    // and otherwise the block itself.
    const XoDbBlockTableRecord& shownBlock() const;

    // Returns the references to this block, except erased ones and those in erased blocks. Without `directOnly`, also
    // returns references to blocks that contain it. If the block is being edited in place, the edited reference comes
    // first.
    Volo::ErrorStatus referenceIds(XoDbObjectIdArray& ids, bool directOnly = true) const;
    bool hasSeveralReferences() const;  // whether that would find two or more direct ones; fast even for thousands

    // Opens the table with the draw order. Returns KeyNotFound if there is none and it should not be created.
    Volo::ErrorStatus openDrawOrder(XoDbSortentsTable*& table, XoDb::OpenMode mode, bool makeIfMissing);

    Volo::ErrorStatus setName(const wchar_t* name) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void subRestored() override;

private:
    friend class XoDbBlockAccess;
    enum class ReferenceKind : uint8_t { None, Attached, Overlay };
    const XoDbObjectIdArray& contents() const { return shownBlock().m_entities; }

    XoDbObjectIdArray m_entities;
    XoDbObjectIdArray m_beforeRestore;  // used to keep entities that undo doesn't know
    XoGePoint3d m_origin;
    XoDbObjectId m_layout;
    std::wstring m_path, m_description;
    int16_t m_insertionUnits = 0;
    ReferenceKind m_referenceKind = ReferenceKind::None;
    bool m_isUnloaded = false;  // the user unloaded it, so it isn't loaded with the drawing
    bool m_isExplodable = true, m_isAnnotative = false;
};

// Returns whether `block` is `container` or shows it, directly or through other blocks.
bool xodbBlockReaches(XoDbObjectId block, XoDbObjectId container);

XoDbObjectId currentSpaceId(const XoDbDatabase* database = nullptr);  // the block to which new entities are added

// These iterate over the entities of the working drawing's current space. After an entity with vertices or attributes
// come those and the sequence end. They return XoResult::Normal, or XoResult::Error if there is no such entity.
int xodbEntLast(XoDbEntityName& name);
int xodbEntNext(const XoDbEntityName* after, XoDbEntityName& name);  // null returns the first entity
int xodbEntUpd(const XoDbEntityName& name);                          // redraws the entity

void xodbQueueForRegen(const XoDbObjectIdArray& ids);                       // asks the editor to redraw the entities
const XoDbObjectIdArray& xodbQueuedForRegen(const XoDbDatabase& database);  // since the last undo group began
void applyCurDwgLayerTableChanges();  // redraws the working drawing after changes to layers
