/*
 * Holds the display properties that entities share and supplies default behaviour for moving,
 * measuring, highlighting and filing them. The setters change a member through assign and then
 * repeat the change on the subentities, while takeProperties and setDatabaseDefaults check
 * assertWritable once and write the members directly. transformBy and moveGripPoints wrap the
 * virtual subTransformBy and subMoveGripPoints: they read the frame before the shape changes and
 * store it afterwards as a correction. Highlights are kept in the drawing under the entity's id,
 * so they need a persistent entity. fileOut and fileIn must agree on the flags and on the order of
 * the values.
 */
#include "host/db/entities/Entity.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/ExplodeInView.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gi/DrawRecorder.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbEntity, XoDbObject, nullptr, nullptr)

namespace {

// Flags for the properties that differ from their defaults. Only these are written.
enum Filed : int16_t {
    // The flags are stored in the file, so an existing value must keep its meaning. Each is a
    // single bit, and fileIn tests the same bits that fileOut sets.
    kColor = 1,
    kLinetype = 2,
    kLinetypeScale = 4,
    kLineweight = 8,
    kPlotStyle = 16,
    kMaterial = 32,
    kInvisible = 64,
};

// Gives an empty string if the id can't be read as a symbol table record.
std::wstring nameOf(XoDbObjectId id) {
    const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
    return record ? record->name() : std::wstring();
}

// Returns the record of that name in the entity's drawing; null if there is none.
XoDbObjectId recordHere(const XoDbEntity& entity, XoDbTable table, const wchar_t* name) {
    // An entity that has no drawing yet searches the working one. A null name, or no drawing at
    // all, gives a null id, which the setters by name report as KeyNotFound.
    const XoDbDatabase* database = entity.database() ? entity.database() : xodbWorkingDatabase();
    return database && name ? xodbFindRecord(*database, table, name) : XoDbObjectId();
}

// Looks only at the upper 3 by 3 part, which holds rotation, scale and shear. The comparison has
// no tolerance: a matrix that is off by rounding takes the longer way through setFrame in
// transformBy.
bool isTranslation(const XoGeMatrix3d& matrix) {
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (matrix(row, column) != XoGeMatrix3d::kIdentity(row, column))
                return false;
    return true;
}

// Whether all points have moved by the same vector.
bool isMotion(const XoArray<XoGePoint3d>& before, const XoArray<XoGePoint3d>& after) {
    // The first point sets the expected vector. If (0,0) stays and (10,0) goes to (15,0), the
    // vector is zero, the second point is expected at (10,0), and the result is false. front() is
    // read only inside the predicate, which runs only when both arrays have an element; two empty
    // arrays count as a motion, and arrays of different length don't.
    return std::ranges::equal(before, after, [&](const XoGePoint3d& from, const XoGePoint3d& to) {
        return to.isEqualTo(from + (after.front() - before.front()), XoGeContext::gTol.at(to));
    });
}

}  // namespace

std::wstring XoDbEntity::layer() const {
    return nameOf(m_layer);
}
std::wstring XoDbEntity::linetype() const {
    // A null id stands for "by layer" and has no record to take a name from, so the reserved name
    // is returned instead.
    return m_linetype.isNull() ? xodbReservedName(0) : nameOf(m_linetype);
}

void XoDbEntity::forEachSubentity(const std::function<void(XoDbEntity&)>& call) {
    // The access object lives for one pass of the loop, so each subentity is let go before the
    // next one is opened.
    for (const XoDbObjectId id : subentityIds())
        if (const XoDbWriteAccess<XoDbEntity> entity(id); entity)
            call(*entity);
}

template <class T, class Setter>
ErrorStatus XoDbEntity::assignAll(T& member, const T& value, bool doSubentities, Setter setter) {
    // The entity itself comes first: if it refuses the value, no subentity is touched. The results
    // of the subentities are dropped, so Ok speaks for this entity alone. The setter is a pointer
    // to a virtual method, so a subentity's own override runs.
    const auto status = assign(member, value);
    if (status == ErrorStatus::Ok && doSubentities)
        forEachSubentity([&](XoDbEntity& entity) { (entity.*setter)(value, true); });
    return status;
}

ErrorStatus XoDbEntity::setLayerId(XoDbObjectId layer, bool doSubentities) {
    // A null id passes, since it is a valid value. Any other id must open as a layer record before
    // anything is changed.
    if (!layer.isNull() && !XoDbObjectAccess::peek<XoDbLayerTableRecord>(layer))
        return ErrorStatus::WrongClass;
    return assignAll(m_layer, layer, doSubentities, &XoDbEntity::setLayerId);
}
ErrorStatus XoDbEntity::setLayer(const wchar_t* layer, bool doSubentities) {
    const XoDbObjectId id = recordHere(*this, XoDbTable::Layers, layer);
    return id.isNull() ? ErrorStatus::KeyNotFound : setLayerId(id, doSubentities);
}
ErrorStatus XoDbEntity::setColor(const XoCmColor& color, bool doSubentities) {
    return assignAll(m_color, color, doSubentities, &XoDbEntity::setColor);
}
ErrorStatus XoDbEntity::setColorIndex(int index, bool doSubentities) {
    XoCmColor color;
    // The index is tried on a local colour, so a rejected index leaves the entity as it was.
    return color.setColorIndex(index) ? setColor(color, doSubentities) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbEntity::setLinetypeId(XoDbObjectId linetype, bool doSubentities) {
    if (!linetype.isNull() && !XoDbObjectAccess::peek<XoDbLinetypeTableRecord>(linetype))
        return ErrorStatus::WrongClass;
    return assignAll(m_linetype, linetype, doSubentities, &XoDbEntity::setLinetypeId);
}
ErrorStatus XoDbEntity::setLinetype(const wchar_t* linetype, bool doSubentities) {
    const XoDbObjectId id = recordHere(*this, XoDbTable::Linetypes, linetype);
    return id.isNull() ? ErrorStatus::KeyNotFound : setLinetypeId(id, doSubentities);
}
ErrorStatus XoDbEntity::setLinetypeScale(double scale, bool doSubentities) {
    // Written as "above 0" so that NaN, which fails every comparison, is rejected too.
    return scale > 0 ? assignAll(m_linetypeScale, scale, doSubentities, &XoDbEntity::setLinetypeScale)
                     : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbEntity::setLineweight(int lineweight, bool doSubentities) {
    // The check comes before the cast: values from -3 to 1000 fit into int16_t, while a larger int
    // could wrap into a valid-looking one.
    if (lineweight < -3 || lineweight > 1000)
        return ErrorStatus::InvalidInput;
    // assignAll can't be used here, because the member is an int16_t and the setter takes an int,
    // so the template would find two different types for T.
    const auto status = assign(m_lineweight, static_cast<int16_t>(lineweight));
    if (status == ErrorStatus::Ok && doSubentities)
        forEachSubentity([&](XoDbEntity& entity) { entity.setLineweight(lineweight); });
    return status;
}
ErrorStatus XoDbEntity::setPlotStyle(PlotStyleType type, XoDbObjectId id, bool doSubentities) {
    // The id must be given exactly when the type is ById. ById with a null id compares true with
    // true, and ByLayer with an id compares false with false; both are rejected.
    if ((type == PlotStyleType::ById) == id.isNull())
        return ErrorStatus::InvalidInput;
    if (const auto status = assign(m_plotStyleType, type); status != ErrorStatus::Ok)
        return status;
    // Type and id belong together. The id is written only after the type was accepted, so a
    // refused change doesn't leave a new id beside the old type.
    m_plotStyle = id;
    if (doSubentities)
        forEachSubentity([&](XoDbEntity& entity) { entity.setPlotStyle(type, id); });
    return ErrorStatus::Ok;
}
ErrorStatus XoDbEntity::setMaterialId(XoDbObjectId material, bool doSubentities) {
    return assignAll(m_material, material, doSubentities, &XoDbEntity::setMaterialId);
}
ErrorStatus XoDbEntity::setVisible(bool isVisible, bool doSubentities) {
    return assignAll(m_isVisible, isVisible, doSubentities, &XoDbEntity::setVisible);
}

ErrorStatus XoDbEntity::takeProperties(const XoDbEntity* source, bool doSubentities) {
    if (!source)
        return ErrorStatus::NullObject;
    // The members below are written without assign, so this one check has to cover them all.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The drawings count as different only if both are known. An entity without one takes the ids
    // over as they are, and through the layer id it then also takes on the source's drawing.
    const bool isForeign = database() && source->database() && database() != source->database();
    // Translates an id by name into this entity's drawing. A null id stays null, as it means the
    // same in every drawing, and an unknown name keeps the present value.
    const auto here = [&](XoDbObjectId id, XoDbTable table, XoDbObjectId present) {
        if (!isForeign || id.isNull())
            return id;
        const XoDbObjectId found = recordHere(*this, table, nameOf(id).c_str());
        return found.isNull() ? present : found;
    };
    m_layer = here(source->m_layer, XoDbTable::Layers, m_layer);
    m_linetype = here(source->m_linetype, XoDbTable::Linetypes, m_linetype);
    m_color = source->m_color;
    m_linetypeScale = source->m_linetypeScale;
    m_lineweight = source->m_lineweight;
    m_isVisible = source->m_isVisible;
    // Plot style and material are not looked up by name, and their ids would point into the other
    // drawing, so they are left alone there.
    if (!isForeign) {
        m_plotStyleType = source->m_plotStyleType;
        m_plotStyle = source->m_plotStyle;
        m_material = source->m_material;
    }
    if (doSubentities)
        forEachSubentity([&](XoDbEntity& entity) { entity.takeProperties(this); });
    return ErrorStatus::Ok;
}

void XoDbEntity::setDatabaseDefaults(XoDbDatabase* database) {
    database = database ? database : xodbWorkingDatabase();
    if (!database || assertWritable() != ErrorStatus::Ok)
        return;
    const XoDbDrawingHeader& header = database->header();
    // For an entity that isn't persistent this also decides what database() returns from now on.
    m_layer = header.id(XoDbSetting::CurrentLayer);
    m_linetype = header.id(XoDbSetting::CurrentLinetype);
    m_material = header.id(XoDbSetting::CurrentMaterial);
    // The stored number may not be a valid colour. The entity then falls back to by layer instead
    // of keeping its former colour.
    if (!m_color.setColor(static_cast<uint32_t>(header.integer(XoDbSetting::CurrentColor))))
        m_color = XoCmColor::byLayer();
    // Skips a scale that setLinetypeScale would reject, so the present one stays.
    if (header.real(XoDbSetting::CurrentLinetypeScale) > 0)
        m_linetypeScale = header.real(XoDbSetting::CurrentLinetypeScale);
    m_lineweight = static_cast<int16_t>(header.integer(XoDbSetting::CurrentLineweight));
}

XoDbDatabase* XoDbEntity::database() const {
    // Outside a drawing, the layer id is the only link to one. With a null layer there is nothing
    // to tell the drawing by.
    return isPersistent() ? XoDbObject::database() : m_layer.database();
}
bool XoDbEntity::isOnLockedLayer() const {
    const auto* layer = XoDbObjectAccess::peek<XoDbLayerTableRecord>(m_layer);
    return layer && layer->isLocked();
}

ErrorStatus XoDbEntity::subTransformBy(const XoGeMatrix3d&) {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbEntity::transformBy(const XoGeMatrix3d& matrix) {
    // A translation needs no correction, since the first grip point carries the frame along. A
    // class with a frame of its own turns that frame in subTransformBy.
    if (isTranslation(matrix) || ownFrame())
        return subTransformBy(matrix);
    // Must be computed before subTransformBy, which changes the grip points that frame() starts
    // from. Take a first grip point at (1,0,0), an identity getEcs and no correction yet: a
    // quarter turn about Z moves the point to (0,1,0), but frameOfShape still has its old
    // directions. setFrame then stores the quarter turn as the correction.
    const XoGeMatrix3d moved = matrix * frame();
    const auto status = subTransformBy(matrix);
    return status == ErrorStatus::Ok ? setFrame(moved) : status;
}

// The coordinate system of a plain entity has no origin, so its first grip point serves as one.
XoGeMatrix3d XoDbEntity::frameOfShape() const {
    if (const std::optional<XoGeMatrix3d> own = ownFrame(); own)
        return *own;
    XoArray<XoGePoint3d> points;
    // Without grip points the frame keeps the directions of getEcs and begins at the world origin.
    const bool hasPoint = gripPoints(points) == ErrorStatus::Ok && !points.isEmpty();
    return hasPoint ? XoGeMatrix3d::translation(points.front().asVector()) * getEcs() : getEcs();
}
XoGeMatrix3d XoDbEntity::frame() const {
    return frameOfShape() * frameCorrection();
}
ErrorStatus XoDbEntity::setFrame(const XoGeMatrix3d& frame) {
    // Solves frame() for the correction: the shape's frame times its inverse cancels out, so
    // frame() returns the given matrix afterwards. Call it after the shape has its final form,
    // since the correction is relative to that.
    return setFrameCorrection(frameOfShape().inverse() * frame);
}
ErrorStatus XoDbEntity::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    std::unique_ptr<XoDbEntity> made(static_cast<XoDbEntity*>(clone()));
    if (!made)
        return ErrorStatus::NotApplicable;
    // Goes through transformBy and not subTransformBy, so the copy's frame follows too. On failure
    // the copy is deleted and the caller's pointer is left unchanged.
    const auto status = made->transformBy(matrix);
    if (status == ErrorStatus::Ok)
        copy = made.release();
    return status;
}

XoRxObject* XoDbEntity::subQueryX(const XoRxClass* protocol) const {
    return perScaleData() ? xodbScaleProtocol(protocol) : nullptr;
}

bool XoDbEntity::bounds(XoDbExtents& box) const {
    return getGeomExtents(box) == ErrorStatus::Ok;
}
ErrorStatus XoDbEntity::getGeomExtents(XoDbExtents& extents) const {
    // Drawing doesn't change the entity.
    const XoDbExtents drawn = xogiDrawnExtents(const_cast<XoDbEntity&>(*this), database());
    // The caller's extents are left as they were if nothing was drawn.
    if (drawn.isEmpty())
        return ErrorStatus::NoExtents;
    extents = drawn;
    return ErrorStatus::Ok;
}
ErrorStatus XoDbEntity::explode(XoArray<XoDbEntity*>& parts) const {
    return xodbExplodeInView(*this, {}, parts);
}
ErrorStatus XoDbEntity::plane(XoGePlane&, int& planarity) const {
    // Set even though the call fails, so a caller that reads only planarity gets a defined value.
    planarity = kNonPlanar;
    return ErrorStatus::NotApplicable;
}
XoGeMatrix3d XoDbEntity::getEcs() const {
    return {};
}

ErrorStatus XoDbEntity::gripPoints(XoArray<XoGePoint3d>&) const {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbEntity::subMoveGripPoints(const XoArray<int>&, const XoGeVector3d&) {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbEntity::moveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (ownFrame())
        return subMoveGripPoints(indices, offset);
    const XoGeMatrix3d former = frame();
    XoArray<XoGePoint3d> before, after;
    gripPoints(before);
    const auto status = subMoveGripPoints(indices, offset);
    gripPoints(after);
    // If all points moved alike, the frame has moved with the first one. Otherwise the entity was
    // reshaped, and the former frame is put back so that what follows the entity stays in place,
    // even when the first grip point was dragged.
    return status == ErrorStatus::Ok && !isMotion(before, after) ? setFrame(former) : status;
}
ErrorStatus XoDbEntity::getSubentPathsAtGsMarker(int, int64_t, const XoGePoint3d&, const XoGeMatrix3d&,
                                                 XoArray<XoDbFullSubentPath>&) const {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbEntity::intersectWith(const XoDbEntity* other, int extendMode, XoArray<XoGePoint3d>& points) const {
    if (!other)
        return ErrorStatus::NullObject;
    // The two modes are separate bits: kExtendBoth is 3 and sets both, while kExtendOther is 2, so
    // 2 & 1 is 0 and this entity's linework isn't extended.
    const XoDbLinework own = xodbLineworkOf(*this, extendMode & kExtendThis);
    const XoDbLinework others = xodbLineworkOf(*other, extendMode & kExtendOther);
    for (const XoGePoint3d& point : xodbIntersections(own, others))
        points.append(point);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbEntity::highlight(const XoDbFullSubentPath& path) const {
    if (!isPersistent())
        return ErrorStatus::NoDatabase;
    // Creates the entry for this entity on first use. The table belongs to the drawing, which is
    // why a const method can change it.
    database()->parts().highlighted[id()].insert(path.subentId);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbEntity::unhighlight(const XoDbFullSubentPath& path) const {
    if (!isPersistent())
        return ErrorStatus::NoDatabase;
    auto& highlighted = database()->parts().highlighted;
    const auto at = highlighted.find(id());
    if (at == highlighted.end())
        return ErrorStatus::Ok;
    XoDbHighlightedParts& parts = at->second;
    if (const auto part = parts.find(path.subentId); part != parts.end())
        parts.erase(part);
    if (parts.empty())
        highlighted.erase(at);
    return ErrorStatus::Ok;
}
int XoDbEntity::highlightCount() const {
    if (!isPersistent())
        return 0;
    const auto& highlighted = database()->parts().highlighted;
    const auto at = highlighted.find(id());
    return at == highlighted.end() ? 0 : static_cast<int>(at->second.size());
}
bool XoDbEntity::isHighlighted(const XoDbSubentId& part) const {
    if (!isPersistent())
        return false;
    const auto& highlighted = database()->parts().highlighted;
    const auto at = highlighted.find(id());
    return at != highlighted.end() && at->second.contains(part);
}

uint32_t XoDbEntity::subSetAttributes(XoGiTraits* traits) {
    traits->layer = m_layer;
    traits->color = m_color;
    traits->linetype = m_linetype;
    traits->linetypeScale = m_linetypeScale;
    traits->lineweight = m_lineweight;
    traits->material = m_material;
    traits->plotStyleType = static_cast<int32_t>(m_plotStyleType);
    traits->plotStyle = m_plotStyle;
    // An invisible entity still reports its traits; whoever draws it has to look at the flag.
    return m_isVisible ? XoGiAttribute::kIsEntity : XoGiAttribute::kIsEntity | XoGiAttribute::kInvisible;
}
bool XoDbEntity::subWorldDraw(XoGiWorldDraw*) {
    return true;
}

ErrorStatus XoDbEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    int16_t filed = 0;
    filed |= m_color.isByLayer() ? 0 : kColor;
    filed |= m_linetype.isNull() ? 0 : kLinetype;
    filed |= m_linetypeScale == 1 ? 0 : kLinetypeScale;
    filed |= m_lineweight == -1 ? 0 : kLineweight;
    filed |= m_plotStyleType == PlotStyleType::ByLayer ? 0 : kPlotStyle;
    filed |= m_material.isNull() ? 0 : kMaterial;
    filed |= m_isVisible ? 0 : kInvisible;
    filer->writeInt16(filed);
    // The layer has no flag and is always written. A coloured entity with linetype scale 2 and
    // otherwise default values files 1 + 4 = 5, then the layer, the colour and the scale.
    filer->writeHardPointerId(m_layer);
    if (filed & kColor)
        filer->writeColor(m_color);
    if (filed & kLinetype)
        filer->writeHardPointerId(m_linetype);
    if (filed & kLinetypeScale)
        filer->writeDouble(m_linetypeScale);
    if (filed & kLineweight)
        filer->writeInt16(m_lineweight);
    if (filed & kPlotStyle) {
        // Type and id are written as a pair under one flag, even if the id is null, because fileIn
        // reads both.
        filer->writeInt8(static_cast<int8_t>(m_plotStyleType));
        filer->writeHardPointerId(m_plotStyle);
    }
    if (filed & kMaterial)
        filer->writeHardPointerId(m_material);
    return filer->status();
}

ErrorStatus XoDbEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    int16_t filed = 0;
    filer->readInt16(filed);
    filer->readHardPointerId(m_layer);
    // Values equal to their defaults are not in the file, so they are reset first. Otherwise an
    // object that is read into again would keep its old ones.
    m_color = XoCmColor::byLayer();
    m_linetype = m_material = m_plotStyle = {};
    m_linetypeScale = 1, m_lineweight = -1;
    m_plotStyleType = PlotStyleType::ByLayer;
    // Visibility has no value of its own in the file; the flag is all there is.
    m_isVisible = !(filed & kInvisible);
    if (filed & kColor)
        filer->readColor(m_color);
    if (filed & kLinetype)
        filer->readHardPointerId(m_linetype);
    if (filed & kLinetypeScale)
        filer->readDouble(m_linetypeScale);
    if (filed & kLineweight)
        filer->readInt16(m_lineweight);
    if (filed & kPlotStyle) {
        int8_t type = 0;
        filer->readInt8(type);
        filer->readHardPointerId(m_plotStyle);
        // Brings a number outside the enum to its nearest end before the cast: 7 becomes ById and
        // -5 becomes ByLayer.
        m_plotStyleType = static_cast<PlotStyleType>(std::clamp<int>(type, 0, 3));
    }
    if (filed & kMaterial)
        filer->readHardPointerId(m_material);
    return filer->status();
}
