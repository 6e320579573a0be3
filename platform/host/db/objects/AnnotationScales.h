// The annotation scales of a drawing, and the data that annotative entities have for each scale.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

class XoDbEntity;

class XoDbAnnotationScale : public XoDbObject {
    XO_CLASS(XoDbAnnotationScale)

public:
    const wchar_t* name() const { return m_name.c_str(); }
    double paperUnits() const { return m_paperUnits; }
    double drawingUnits() const { return m_drawingUnits; }
    double scale() const { return m_paperUnits / m_drawingUnits; }
    Volo::ErrorStatus setName(const wchar_t* name);
    Volo::ErrorStatus setUnits(double paperUnits, double drawingUnits);  // both must be above 0

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    friend class XoDbObjectContextCollection;
    std::wstring m_name;
    double m_paperUnits = 1, m_drawingUnits = 1;
    int64_t m_identifier = 0;
};

inline constexpr wchar_t xodbAnnotationScaleCollectionName[] = L"XODB_ANNOTATIONSCALES";

// The annotation scales of a drawing, in the order in which they were added.
class XoDbObjectContextCollection {
public:
    explicit XoDbObjectContextCollection(XoDbDatabase& database) : m_database(database) {}

    XoDbObjectId find(const wchar_t* name) const;  // null if there is none
    XoDbObjectIdArray scales() const;
    Volo::ErrorStatus add(const wchar_t* name, double paperUnits, double drawingUnits, XoDbObjectId& id);
    // Adds the common scale of this name, such as 1:50. Returns KeyNotFound for any other name.
    Volo::ErrorStatus addCommon(const wchar_t* name, XoDbObjectId& id);
    void addAllCommon();
    Volo::ErrorStatus remove(const wchar_t* name);  // returns NotApplicable for the current scale
    XoDbObjectId current() const;                   // the locked scale, or that of the drawing if none is locked
    Volo::ErrorStatus lock(XoDbObjectId scale);     // makes this scale current in all viewports until unlock
    Volo::ErrorStatus unlock();
    bool isLocked() const { return !m_locked.isNull(); }

private:
    XoDbDatabase& m_database;
    XoDbObjectId m_locked;
};

class XoDbObjectContextManager {
public:
    explicit XoDbObjectContextManager(XoDbDatabase& database) : m_scales(database) {}
    // Returns null for any name except xodbAnnotationScaleCollectionName.
    XoDbObjectContextCollection* contextCollection(const wchar_t* name);

private:
    XoDbObjectContextCollection m_scales;
};
XoDbObjectContextManager* xodbObjectContextManager(XoDbDatabase* database);  // null if the database is null
XoDbObjectContextCollection* xodbAnnotationScales(XoDbDatabase* database);   // likewise

// Data of a derived class that an entity has for each scale.
struct XoDbScaleRecord {
    virtual ~XoDbScaleRecord();
    virtual std::unique_ptr<XoDbScaleRecord> copy() const = 0;
    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const = 0;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler& filer) = 0;
};

// The data that an annotative entity has for each of its scales.
class PerScaleData {
public:
    struct Entry {
        XoDbObjectId scale;
        XoGeVector3d offset;                      // moves the entity while this scale is shown
        std::unique_ptr<XoDbScaleRecord> record;  // may be null
    };
    using Maker = std::unique_ptr<XoDbScaleRecord> (*)();
    explicit PerScaleData(Maker maker = nullptr) : m_maker(maker) {}

    bool isAnnotative() const { return m_isAnnotative; }
    void setAnnotative(bool isAnnotative) { m_isAnnotative = isAnnotative; }
    bool has(XoDbObjectId scale) const;
    bool add(XoDbObjectId scale);  // copies the first entry; returns false if it exists
    bool remove(XoDbObjectId scale);
    const std::vector<Entry>& entries() const { return m_entries; }
    // The entry for the scale that is shown, or null if the entity doesn't have that scale. The scale shown is the
    // first of these that is set: the one an XoDbEntityScaleIterator visits, the locked one, that of the viewport being
    // drawn, and that of the drawing.
    Entry* current(const XoDbEntity& entity);
    const Entry* current(const XoDbEntity& entity) const;

    // The sizes stored in the entity are those for its first scale. For other scales they are drawn multiplied by this
    // factor, so that they are the same on paper. Returns 1 if the entity is not annotative or doesn't have the scale.
    double sizeFactor(const XoDbEntity& entity) const;
    XoGeVector3d offset(const XoDbEntity& entity) const;  // for the scale that is shown

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    std::vector<Entry> m_entries;
    Maker m_maker;
    double m_firstScale = 0;  // paper units per drawing unit of the first scale; 0 if there was none
    bool m_isAnnotative = false;
};

// Iterates over the scales of an entity. The visited scale is the current one of that entity, so it determines how the
// entity is drawn and its extents.
class XoDbEntityScaleIterator {
public:
    explicit XoDbEntityScaleIterator(const XoDbEntity& entity);
    ~XoDbEntityScaleIterator();
    XoDbEntityScaleIterator(const XoDbEntityScaleIterator&) = delete;
    XoDbEntityScaleIterator& operator=(const XoDbEntityScaleIterator&) = delete;

    bool done() const { return m_at >= m_scales.size(); }
    void next();
    XoDbObjectId scaleId() const { return m_scales[m_at]; }

private:
    void visit();
    const XoDbEntity& m_entity;
    XoDbObjectIdArray m_scales;
    size_t m_at = 0;
    const XoDbEntity* m_formerEntity;
    XoDbObjectId m_formerScale;
};

// During this scope, entities are drawn for a viewport of a layout, which determines their scale.
class XoDbDrawnViewportScope {
public:
    explicit XoDbDrawnViewportScope(XoDbObjectId viewport);
    ~XoDbDrawnViewportScope();
    XoDbDrawnViewportScope(const XoDbDrawnViewportScope&) = delete;
    XoDbDrawnViewportScope& operator=(const XoDbDrawnViewportScope&) = delete;

private:
    XoDbObjectId m_former;
};

// Extensions of the classes that can be annotative: entities with PerScaleData, and dimension styles.
class XoDbAnnotativeObjectPE : public XoRxObject {
    XO_CLASS(XoDbAnnotativeObjectPE)

public:
    virtual bool annotative(const XoDbObject* object) const;
    virtual Volo::ErrorStatus setAnnotative(XoDbObject* object, bool isAnnotative);
};
class XoDbObjectContextPE : public XoRxObject {
    XO_CLASS(XoDbObjectContextPE)

public:
    virtual Volo::ErrorStatus addContext(XoDbObject* object, XoDbObjectId scale);
};

// Returns the extension object for one of these two classes, and null for any other class.
XoRxObject* xodbScaleProtocol(const XoRxClass* protocol);

// Prevents modules from adding scales to annotative entities automatically: they check isOff first. The host itself
// never adds any.
class AnnotativeAutoScaleGuard {
public:
    explicit AnnotativeAutoScaleGuard(XoDbDatabase* database);
    ~AnnotativeAutoScaleGuard();
    AnnotativeAutoScaleGuard(const AnnotativeAutoScaleGuard&) = delete;
    AnnotativeAutoScaleGuard& operator=(const AnnotativeAutoScaleGuard&) = delete;
    static bool isOff(const XoDbDatabase* database);

private:
    uint32_t m_drawing;  // a number, since the drawing can be destroyed before the guard
};
