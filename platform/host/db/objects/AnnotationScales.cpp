#include "host/db/objects/AnnotationScales.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/ViewRecords.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbAnnotationScale, XoDbObject, &xorxMake<XoDbAnnotationScale>, L"SCALE")

ErrorStatus XoDbAnnotationScale::setName(const wchar_t* name) {
    return name && *name ? assign(m_name, name) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbAnnotationScale::setUnits(double paperUnits, double drawingUnits) {
    if (!(paperUnits > 0 && drawingUnits > 0))
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_paperUnits, paperUnits);
    if (status == ErrorStatus::Ok)
        m_drawingUnits = drawingUnits;
    return status;
}

ErrorStatus XoDbAnnotationScale::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeString(m_name);
    filer->writeDouble(m_paperUnits);
    filer->writeDouble(m_drawingUnits);
    return filer->writeInt64(m_identifier);
}
ErrorStatus XoDbAnnotationScale::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readString(m_name);
    filer->readDouble(m_paperUnits);
    filer->readDouble(m_drawingUnits);
    filer->readInt64(m_identifier);
    if (filer->status() == ErrorStatus::Ok && filer->kind() != XoDbDwgFiler::kIdFiler &&
        !(m_paperUnits > 0 && m_drawingUnits > 0))
        filer->setStatus(ErrorStatus::DamagedDrawing);
    return filer->status();
}

// ---- the scales of a drawing ----

namespace {

struct CommonScale {
    const wchar_t* name;
    double paperUnits, drawingUnits;
};
constexpr CommonScale kCommonScales[] = {
    {L"1:1", 1, 1},
    {L"1:2", 1, 2},
    {L"1:5", 1, 5},
    {L"1:10", 1, 10},
    {L"1:20", 1, 20},
    {L"1:25", 1, 25},
    {L"1:50", 1, 50},
    {L"1:100", 1, 100},
    {L"1:200", 1, 200},
    {L"1:250", 1, 250},
    {L"1:500", 1, 500},
    {L"1:1000", 1, 1000},
    {L"1/32\" = 1'-0\"", 1. / 32, 12},
    {L"1/16\" = 1'-0\"", 1. / 16, 12},
    {L"3/32\" = 1'-0\"", 3. / 32, 12},
    {L"1/8\" = 1'-0\"", 1. / 8, 12},
    {L"3/16\" = 1'-0\"", 3. / 16, 12},
    {L"1/4\" = 1'-0\"", 1. / 4, 12},
    {L"3/8\" = 1'-0\"", 3. / 8, 12},
    {L"1/2\" = 1'-0\"", 1. / 2, 12},
    {L"3/4\" = 1'-0\"", 3. / 4, 12},
    {L"1\" = 1'-0\"", 1, 12},
    {L"1-1/2\" = 1'-0\"", 1.5, 12},
    {L"3\" = 1'-0\"", 3, 12},
    {L"1'-0\" = 1'-0\"", 12, 12},
};

}  // namespace

XoDbObjectId XoDbObjectContextCollection::find(const wchar_t* name) const {
    XoDbObjectId id;
    if (const auto* scales =
            XoDbObjectAccess::peek<XoDbDictionary>(m_database.dictionaryId(XoDbHostDictionary::AnnotationScales)))
        scales->find(name, id);
    return id;
}

XoDbObjectIdArray XoDbObjectContextCollection::scales() const {
    XoDbObjectIdArray ids;
    if (const auto* scales =
            XoDbObjectAccess::peek<XoDbDictionary>(m_database.dictionaryId(XoDbHostDictionary::AnnotationScales)))
        for (XoDbDictionaryIterator at(*scales); !at.done(); at.next())
            ids.push_back(at.objectId());
    return ids;
}

ErrorStatus XoDbObjectContextCollection::add(const wchar_t* name, double paperUnits, double drawingUnits,
                                             XoDbObjectId& id) {
    XoDbWriteScope<XoDbDictionary> scales(m_database.dictionaryId(XoDbHostDictionary::AnnotationScales));
    if (!scales)
        return scales.status();
    auto scale = std::make_unique<XoDbAnnotationScale>();
    if (const auto status = scale->setName(name); status != ErrorStatus::Ok)
        return status;
    if (const auto status = scale->setUnits(paperUnits, drawingUnits); status != ErrorStatus::Ok)
        return status;
    scale->m_identifier = static_cast<int64_t>(m_database.objects().nextHandle().value());
    if (const auto status = scales->add(name, scale.get(), id); status != ErrorStatus::Ok)
        return status;
    return scale.release()->close();
}

ErrorStatus XoDbObjectContextCollection::addCommon(const wchar_t* name, XoDbObjectId& id) {
    const auto scale = std::ranges::find_if(
        kCommonScales, [&](const CommonScale& common) { return name && xoEqualNoCase(common.name, name); });
    return scale == std::end(kCommonScales) ? ErrorStatus::KeyNotFound
                                            : add(scale->name, scale->paperUnits, scale->drawingUnits, id);
}

void XoDbObjectContextCollection::addAllCommon() {
    XoDbObjectId id;
    for (const CommonScale& common : kCommonScales)
        add(common.name, common.paperUnits, common.drawingUnits, id);
}

ErrorStatus XoDbObjectContextCollection::remove(const wchar_t* name) {
    const XoDbObjectId id = find(name);
    if (id.isNull())
        return ErrorStatus::KeyNotFound;
    if (id == m_database.header().id(XoDbSetting::AnnotationScale))
        return ErrorStatus::NotApplicable;
    XoDbWriteScope<XoDbAnnotationScale> scale(id);
    return scale ? scale->erase() : scale.status();
}

XoDbObjectId XoDbObjectContextCollection::current() const {
    return isLocked() ? m_locked : m_database.header().id(XoDbSetting::AnnotationScale);
}

ErrorStatus XoDbObjectContextCollection::lock(XoDbObjectId scale) {
    if (!XoDbObjectAccess::peek<XoDbAnnotationScale>(scale))
        return ErrorStatus::InvalidInput;
    m_locked = scale;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbObjectContextCollection::unlock() {
    if (!isLocked())
        return ErrorStatus::NotApplicable;
    m_locked = {};
    return ErrorStatus::Ok;
}

XoDbObjectContextCollection* XoDbObjectContextManager::contextCollection(const wchar_t* name) {
    return name && xoEqualNoCase(name, xodbAnnotationScaleCollectionName) ? &m_scales : nullptr;
}

XoDbObjectContextManager* xodbObjectContextManager(XoDbDatabase* database) {
    return database ? &database->parts().contexts : nullptr;
}
XoDbObjectContextCollection* xodbAnnotationScales(XoDbDatabase* database) {
    XoDbObjectContextManager* const manager = xodbObjectContextManager(database);
    return manager ? manager->contextCollection(xodbAnnotationScaleCollectionName) : nullptr;
}

// ---- what entities keep for each scale ----

XoDbScaleRecord::~XoDbScaleRecord() = default;

namespace {

struct Visited {
    const XoDbEntity* entity = nullptr;
    XoDbObjectId scale;
};
Visited visited;
XoDbObjectId drawnViewport;

bool isOnSheet(const XoDbEntity& entity) {
    return entity.database() && entity.database()->spaces().spaceOf(entity.ownerId()) == XoDbSpaces::Sheet;
}

// Returns the scale at which a drawing shows an entity of its own or of a reference.
XoDbObjectId scaleShownBy(XoDbDatabase& drawing, const XoDbEntity& entity) {
    const auto& scales = *xodbAnnotationScales(&drawing);
    if (scales.isLocked())
        return scales.current();
    const XoDbSpaces& spaces = drawing.spaces();
    if (isOnSheet(entity))
        return spaces.scaleOfSheets();
    // If no viewport is being drawn, the model has the scale of the viewport in which the user works.
    if (drawnViewport.isNull() && (entity.ownerId().isNull() || spaces.current() == XoDbSpaces::Model))
        return spaces.annotationScale();
    const auto* viewport = XoDbObjectAccess::peek<XoDbViewport>(drawnViewport);
    return viewport && !viewport->annotationScaleId().isNull() ? viewport->annotationScaleId() : scales.current();
}

XoDbObjectId currentScaleOf(const XoDbEntity& entity) {
    if (visited.entity == &entity)
        return visited.scale;
    XoDbDatabase* const own = entity.database();
    if (!own)
        return {};
    XoDbDatabase* const shownBy = own->rootDatabase();
    const XoDbObjectId scale = scaleShownBy(*shownBy, entity);
    const auto* record = own == shownBy ? nullptr : XoDbObjectAccess::peek<XoDbAnnotationScale>(scale);
    return record ? xodbAnnotationScales(own)->find(record->name()) : scale;
}

}  // namespace

XoDbDrawnViewportScope::XoDbDrawnViewportScope(XoDbObjectId viewport)
    : m_former(std::exchange(drawnViewport, viewport)) {}
XoDbDrawnViewportScope::~XoDbDrawnViewportScope() {
    drawnViewport = m_former;
}

bool PerScaleData::has(XoDbObjectId scale) const {
    return std::any_of(m_entries.begin(), m_entries.end(), [&](const Entry& entry) { return entry.scale == scale; });
}

bool PerScaleData::add(XoDbObjectId scale) {
    if (has(scale))
        return false;
    if (const auto* record = XoDbObjectAccess::peek<XoDbAnnotationScale>(scale); record && m_firstScale == 0)
        m_firstScale = record->scale();
    Entry entry{scale, {}, nullptr};
    if (!m_entries.empty()) {
        entry.offset = m_entries.front().offset;
        entry.record = m_entries.front().record ? m_entries.front().record->copy() : nullptr;
    } else if (m_maker) {
        entry.record = m_maker();
    }
    m_entries.push_back(std::move(entry));
    return true;
}

bool PerScaleData::remove(XoDbObjectId scale) {
    return std::erase_if(m_entries, [&](const Entry& entry) { return entry.scale == scale; }) > 0;
}

const PerScaleData::Entry* PerScaleData::current(const XoDbEntity& entity) const {
    const XoDbObjectId scale = currentScaleOf(entity);
    for (const Entry& entry : m_entries)
        if (entry.scale == scale)
            return &entry;
    // Earlier versions gave objects on sheets the scale of the model.
    return isOnSheet(entity) && !m_entries.empty() ? &m_entries.front() : nullptr;
}
PerScaleData::Entry* PerScaleData::current(const XoDbEntity& entity) {
    return const_cast<Entry*>(std::as_const(*this).current(entity));
}

double PerScaleData::sizeFactor(const XoDbEntity& entity) const {
    const Entry* shown = m_isAnnotative ? current(entity) : nullptr;
    const auto* scale = shown ? XoDbObjectAccess::peek<XoDbAnnotationScale>(shown->scale) : nullptr;
    return scale && m_firstScale > 0 ? m_firstScale / scale->scale() : 1;
}
XoGeVector3d PerScaleData::offset(const XoDbEntity& entity) const {
    const Entry* shown = m_isAnnotative ? current(entity) : nullptr;
    return shown ? shown->offset : XoGeVector3d();
}

ErrorStatus PerScaleData::fileOut(XoDbDwgFiler& filer) const {
    filer.writeBool(m_isAnnotative);
    filer.writeDouble(m_firstScale);
    filer.writeCount(m_entries.size());
    for (const Entry& entry : m_entries) {
        filer.writeHardPointerId(entry.scale);
        filer.writeVector3d(entry.offset);
        filer.writeBool(entry.record != nullptr);
        if (entry.record)
            entry.record->fileOut(filer);
    }
    return filer.status();
}

ErrorStatus PerScaleData::fileIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readBool(m_isAnnotative);
    filer.readDouble(m_firstScale);
    filer.readCount(count);
    m_entries.clear();
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        Entry entry;
        bool hasRecord = false;
        filer.readHardPointerId(entry.scale);
        filer.readVector3d(entry.offset);
        filer.readBool(hasRecord);
        if (hasRecord && !m_maker) {
            filer.setStatus(ErrorStatus::DamagedDrawing);
        } else if (hasRecord) {
            entry.record = m_maker();
            entry.record->fileIn(filer);
        }
        if (!entry.scale.isNull())
            m_entries.push_back(std::move(entry));
    }
    return filer.status();
}

XoDbEntityScaleIterator::XoDbEntityScaleIterator(const XoDbEntity& entity)
    : m_entity(entity), m_formerEntity(visited.entity), m_formerScale(visited.scale) {
    if (const PerScaleData* data = entity.perScaleData(); data && data->isAnnotative())
        for (const PerScaleData::Entry& entry : data->entries())
            m_scales.append(entry.scale);
    visit();
}
XoDbEntityScaleIterator::~XoDbEntityScaleIterator() {
    visited = {m_formerEntity, m_formerScale};
}

void XoDbEntityScaleIterator::visit() {
    visited = done() ? Visited{m_formerEntity, m_formerScale} : Visited{&m_entity, scaleId()};
}
void XoDbEntityScaleIterator::next() {
    ++m_at;
    visit();
}

// ---- extensions ----

XO_HOST_CLASS_BODY(XoDbAnnotativeObjectPE, XoRxObject, &xorxMake<XoDbAnnotativeObjectPE>, nullptr)
XO_HOST_CLASS_BODY(XoDbObjectContextPE, XoRxObject, &xorxMake<XoDbObjectContextPE>, nullptr)

namespace {

PerScaleData* dataOf(const XoDbObject* object) {
    const auto* entity = xoCast<XoDbEntity>(object);
    return entity ? const_cast<XoDbEntity*>(entity)->perScaleData() : nullptr;
}

// Calls with the data of the object, after checking that it can be changed.
template <class Call>
ErrorStatus change(XoDbObject* object, Call call) {
    PerScaleData* data = dataOf(object);
    if (!data)
        return ErrorStatus::NotApplicable;
    const auto status = object->assertWritable();
    return status != ErrorStatus::Ok ? status : call(*data);
}

}  // namespace

bool XoDbAnnotativeObjectPE::annotative(const XoDbObject* object) const {
    if (const auto* style = xoCast<XoDbDimensionStyleTableRecord>(object))
        return style->isAnnotative();
    const PerScaleData* data = dataOf(object);
    return data && data->isAnnotative();
}

ErrorStatus XoDbAnnotativeObjectPE::setAnnotative(XoDbObject* object, bool isAnnotative) {
    if (auto* style = xoCast<XoDbDimensionStyleTableRecord>(object))
        return style->setAnnotative(isAnnotative);
    return change(object, [&](PerScaleData& data) {
        data.setAnnotative(isAnnotative);
        if (isAnnotative && data.entries().empty() && object->database())
            data.add(object->database()->spaces().annotationScale());
        return ErrorStatus::Ok;
    });
}

ErrorStatus XoDbObjectContextPE::addContext(XoDbObject* object, XoDbObjectId scale) {
    if (!XoDbObjectAccess::peek<XoDbAnnotationScale>(scale))
        return ErrorStatus::InvalidInput;
    return change(object,
                  [&](PerScaleData& data) { return data.add(scale) ? ErrorStatus::Ok : ErrorStatus::AlreadyListed; });
}

namespace {

XoRxObject* annotativeProtocol() {
    return xodbScaleProtocol(XoDbAnnotativeObjectPE::desc());
}
XoRxObject* contextProtocol() {
    return xodbScaleProtocol(XoDbObjectContextPE::desc());
}

// Lets callers query the extensions of a class, without an object.
const XoRxHostExtension kAnnotativeClasses[] = {
    {L"XoDbText", L"XoDbAnnotativeObjectPE", &annotativeProtocol},
    {L"XoDbMText", L"XoDbAnnotativeObjectPE", &annotativeProtocol},
    {L"XoDbLeader", L"XoDbAnnotativeObjectPE", &annotativeProtocol},
    {L"XoDbBlockReference", L"XoDbAnnotativeObjectPE", &annotativeProtocol},
    {L"XoDbDimensionStyleTableRecord", L"XoDbAnnotativeObjectPE", &annotativeProtocol},
    {L"XoDbText", L"XoDbObjectContextPE", &contextProtocol},
    {L"XoDbMText", L"XoDbObjectContextPE", &contextProtocol},
    {L"XoDbLeader", L"XoDbObjectContextPE", &contextProtocol},
    {L"XoDbBlockReference", L"XoDbObjectContextPE", &contextProtocol},
};

}  // namespace

XoRxObject* xodbScaleProtocol(const XoRxClass* protocol) {
    static XoDbAnnotativeObjectPE annotative;
    static XoDbObjectContextPE contexts;
    return protocol == XoDbAnnotativeObjectPE::desc() ? &annotative
           : protocol == XoDbObjectContextPE::desc()  ? static_cast<XoRxObject*>(&contexts)
                                                      : nullptr;
}

AnnotativeAutoScaleGuard::AnnotativeAutoScaleGuard(XoDbDatabase* database)
    : m_drawing(database ? database->number() : 0) {
    if (database)
        ++database->parts().autoScaleGuards;
}
AnnotativeAutoScaleGuard::~AnnotativeAutoScaleGuard() {
    if (XoDbDatabase* drawing = xodbDrawingByNumber(m_drawing))
        --drawing->parts().autoScaleGuards;
}
bool AnnotativeAutoScaleGuard::isOff(const XoDbDatabase* database) {
    return database && database->parts().autoScaleGuards > 0;
}
