// Annotation scales of a drawing, and what entities keep for each of them.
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
    int64_t uniqueIdentifier() const { return m_identifier; }
    Volo::ErrorStatus setName(const wchar_t* name);
    Volo::ErrorStatus setUnits(double paperUnits, double drawingUnits);  // InvalidInput unless above 0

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

// The scales of one drawing, in order of entry.
class XoDbObjectContextCollection {
public:
    explicit XoDbObjectContextCollection(XoDbDatabase& database) : m_database(database) {}

    XoDbObjectId find(const wchar_t* name) const;  // null without it
    XoDbObjectIdArray scales() const;
    Volo::ErrorStatus add(const wchar_t* name, double paperUnits, double drawingUnits, XoDbObjectId& id);
    Volo::ErrorStatus remove(const wchar_t* name);  // NotApplicable for the current one
    XoDbObjectId current() const;                   // the locked one, else that of the drawing
    XoDbObjectId defaultScale() const;              // 1:1
    Volo::ErrorStatus lock(XoDbObjectId scale);     // current until unlock, whatever is drawn
    Volo::ErrorStatus unlock();
    bool isLocked() const { return !m_locked.isNull(); }

private:
    XoDbDatabase& m_database;
    XoDbObjectId m_locked;
};

class XoDbObjectContextManager {
public:
    explicit XoDbObjectContextManager(XoDbDatabase& database) : m_scales(database) {}
    // Null for any name but that of the annotation scales.
    XoDbObjectContextCollection* contextCollection(const wchar_t* name);

private:
    XoDbObjectContextCollection m_scales;
};
XoDbObjectContextManager* xodbObjectContextManager(XoDbDatabase* database);  // null for null

// What an entity keeps for one scale.
struct XoDbScaleRecord {
    virtual ~XoDbScaleRecord();
    virtual std::unique_ptr<XoDbScaleRecord> copy() const = 0;
    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const = 0;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler& filer) = 0;
};

class PerScaleData {
public:
    struct Entry {
        XoDbObjectId scale;
        XoGeVector3d offset;                      // from the entity's own place
        std::unique_ptr<XoDbScaleRecord> record;  // may be null
    };
    using Maker = std::unique_ptr<XoDbScaleRecord> (*)();
    explicit PerScaleData(Maker maker = nullptr) : m_maker(maker) {}

    bool isAnnotative() const { return m_isAnnotative; }
    void setAnnotative(bool isAnnotative) { m_isAnnotative = isAnnotative; }
    bool has(XoDbObjectId scale) const;
    bool add(XoDbObjectId scale);  // false when it is there; starts as a copy of the first one
    bool remove(XoDbObjectId scale);
    const std::vector<Entry>& entries() const { return m_entries; }
    // The one that is shown: of the scale being visited, else the locked one, the viewport being drawn, the drawing's.
    // Null when the entity has no such scale.
    Entry* current(const XoDbEntity& entity);
    const Entry* current(const XoDbEntity& entity) const;

    // The entity's own sizes hold for the scale that it got first; for another one they show larger or smaller by this
    // factor, so that they come out alike on paper. 1 unless it is annotative and has that scale.
    double sizeFactor(const XoDbEntity& entity) const;
    XoGeVector3d offset(const XoDbEntity& entity) const;  // of the scale that is shown

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    std::vector<Entry> m_entries;
    Maker m_maker;
    double m_firstScale = 0;  // paper to drawing; 0 while there was none
    bool m_isAnnotative = false;
};

// Walks the scales of an entity. Each is current for that entity while it is visited: drawing and extents follow it.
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

// While one lives, what is drawn is drawn through that viewport of a layout.
class XoDbDrawnViewportScope {
public:
    explicit XoDbDrawnViewportScope(XoDbObjectId viewport);
    ~XoDbDrawnViewportScope();
    XoDbDrawnViewportScope(const XoDbDrawnViewportScope&) = delete;
    XoDbDrawnViewportScope& operator=(const XoDbDrawnViewportScope&) = delete;

private:
    XoDbObjectId m_former;
};

// Extensions of the classes that can be annotative: objects whose entity class keeps PerScaleData, dimension styles.
class XoDbAnnotativeObjectPE : public XoRxObject {
    XO_CLASS(XoDbAnnotativeObjectPE)

public:
    virtual bool annotative(const XoDbObject* object) const;
    virtual Volo::ErrorStatus setAnnotative(XoDbObject* object, bool isAnnotative);
};
class XoDbObjectContextPE : public XoRxObject {
    XO_CLASS(XoDbObjectContextPE)

public:
    virtual bool supportsCollection(const XoDbObject* object, const wchar_t* collection) const;
    virtual bool hasContext(const XoDbObject* object, XoDbObjectId scale) const;
    virtual Volo::ErrorStatus addContext(XoDbObject* object, XoDbObjectId scale);
    virtual Volo::ErrorStatus removeContext(XoDbObject* object, XoDbObjectId scale);
};

// The extension for one of these two protocols, null for any other: objects that can be annotative offer it.
XoRxObject* xodbScaleProtocol(const XoRxClass* protocol);

// While one lives, the drawing shall add no scales by itself. This host never does: others only ask whether one lives.
class AnnotativeAutoScaleGuard {
public:
    explicit AnnotativeAutoScaleGuard(XoDbDatabase* database);
    ~AnnotativeAutoScaleGuard();
    AnnotativeAutoScaleGuard(const AnnotativeAutoScaleGuard&) = delete;
    AnnotativeAutoScaleGuard& operator=(const AnnotativeAutoScaleGuard&) = delete;
    static bool isOff(const XoDbDatabase* database);

private:
    uint32_t m_drawing;  // may go before the guard
};
