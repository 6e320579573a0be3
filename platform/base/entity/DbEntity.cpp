/*
 * Implements what product entities have in common: a coordinate system, a style, an appearance,
 * overrides, drawing and filing. setLocation, setRotation and subTransformBy all end in
 * setCoordinateSystem, which validates the frame. The screen, the extents and the picking of parts
 * each use a stream of their own to receive the entity's graphics. Properties that are not set on
 * the entity itself are looked up in its style. Many methods are plain defaults for subclasses to
 * override. Changes to the filed fields have to be made in fileOut and fileIn together.
 */
#include "base/entity/DbEntity.h"

#include <numbers>

#include "base/anchors/Frames.h"
#include "base/app/EditorServices.h"
#include "base/data/ClassificationArray.h"
#include "base/data/Dictionaries.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayObjects.h"
#include "base/display/DisplayProps.h"
#include "base/display/Markers.h"
#include "base/display/NestedView.h"
#include "base/display/StreamXoGi.h"
#include "base/display/SubentityPicker.h"
#include "base/entity/Warnings.h"
#include "base/grip/GripManager.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/materials/MaterialOverrides.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/ExplodeInView.h"
#include "host/gs/ViewState.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEntity, XoDbCurve, nullptr, nullptr)

static constexpr int16_t kVersionWithAppearance = 2;  // also added the classifications

ZelDbEntity::ZelDbEntity() = default;
ZelDbEntity::~ZelDbEntity() = default;

// --- Position ---

XoGePoint3d ZelDbEntity::location() const {
    return XoGePoint3d() + m_frame.translation();
}

ErrorStatus ZelDbEntity::setLocation(const XoGePoint3d& location) {
    // The translation is applied from the left, that is in world coordinates, so the axes keep
    // their directions.
    return setCoordinateSystem(XoGeMatrix3d::translation(location - this->location()) * m_frame);
}

XoGeVector3d ZelDbEntity::normal() const {
    return m_frame * XoGeVector3d::kZAxis;
}

double ZelDbEntity::rotation() const {
    // The angle is measured from a direction that depends on the normal alone. Angles above pi are
    // shifted by a full turn, so 3/2 pi is returned as -1/2 pi.
    const double angle = normal().perpVector().angleTo(m_frame * XoGeVector3d::kXAxis, normal());
    return angle > std::numbers::pi ? angle - 2 * std::numbers::pi : angle;
}

ErrorStatus ZelDbEntity::setRotation(double rotation) {
    // Turns by the difference to the present angle. From 30 to 90 degrees, the frame turns by 60
    // degrees about the normal through the location, which therefore stays fixed.
    return setCoordinateSystem(XoGeMatrix3d::rotation(rotation - this->rotation(), normal(), location()) * m_frame);
}

// The points of a curve say in which plane it lies, but not which side of that plane is up.
ErrorStatus ZelDbEntity::plane(XoGePlane& plane, int& planarity) const {
    const ErrorStatus status = XoDbCurve::plane(plane, planarity);
    // Only the direction of the normal is replaced. A plane that is not parallel to the entity's
    // own is returned as the base class found it.
    if (status == ErrorStatus::Ok && planarity == kPlanar && plane.normal().isParallelTo(normal()))
        plane = XoGePlane(plane.origin(), normal());
    return status;
}

// The frame stores position and directions but no scale. Scaling by 2 about the origin moves a
// location of (3, 0, 0) to (6, 0, 0) and leaves the axes at length 1. A frame whose axes span no
// volume is refused, because worldToLocal needs an inverse.
ErrorStatus ZelDbEntity::setCoordinateSystem(const XoGeMatrix3d& frame) {
    const XoGeMatrix3d unitAxes = Zel::withUnitAxes(frame);
    return unitAxes.isSingular() ? ErrorStatus::InvalidInput : assign(m_frame, unitAxes);
}

XoGeMatrix3d ZelDbEntity::placementTransform() const {
    return {};
}

ErrorStatus ZelDbEntity::subTransformBy(const XoGeMatrix3d& matrix) {
    // The scale of the matrix gets lost here, except for its effect on the location. Callers that
    // want the sizes to grow too use transformWithSizes.
    return setCoordinateSystem(matrix * m_frame);
}

ErrorStatus ZelDbEntity::transformWithSizes(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = transformWithOverrides(matrix);
    // Sizes are scaled only after the move has succeeded, so that a refused matrix doesn't change
    // them.
    if (status == ErrorStatus::Ok)
        scaleSizes(matrix.scale());
    return status;
}

// Differs from transformWithSizes only in the function that receives the scale. transformedCopy
// uses it for its clone.
ErrorStatus ZelDbEntity::transformWithoutDefinition(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = transformWithOverrides(matrix);
    if (status == ErrorStatus::Ok)
        scaleWithoutDefinition(matrix.scale());
    return status;
}

ErrorStatus ZelDbEntity::transformWithOverrides(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = transformBy(matrix);
    // Overrides hold sizes of their own, which the frame doesn't cover, so each one is transformed
    // separately.
    if (status == ErrorStatus::Ok)
        for (auto& one : m_overrides)
            one->transformWithSizes(matrix);
    return status;
}

// A subclass that stores lengths has to override this, or they stay unscaled.
void ZelDbEntity::scaleSizes(double) {}

ErrorStatus ZelDbEntity::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    // The entity can represent only one scale for all directions. Other matrices, such as one that
    // stretches x alone, are left to another class.
    if (!matrix.isScaledOrtho())
        return ErrorStatus::NeedsOtherClass;
    // The clone is handed over only on success, and the caller then owns it. On failure it is
    // deleted here and `copy` remains unchanged.
    std::unique_ptr<ZelDbEntity> made(static_cast<ZelDbEntity*>(clone()));
    const ErrorStatus status = made ? made->transformWithoutDefinition(matrix) : ErrorStatus::NotApplicable;
    if (status == ErrorStatus::Ok)
        copy = made.release();
    return status;
}

ErrorStatus ZelDbEntity::gripPoints(XoArray<XoGePoint3d>& points) const {
    return ZelGripManager::instance().gripPoints(this, points);
}
ErrorStatus ZelDbEntity::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (ZelAppEditorServices* const services = id().isNull() ? nullptr : ZelAppEditorServices::get())
        services->setAnchorRememberedId(id());  // protects the objects that are anchored to this entity
    return ZelGripManager::instance().moveGripPoints(this, indices, offset);
}

// --- Style and defaults ---

const wchar_t* ZelDbEntity::styleDictionaryKey() const {
    return nullptr;
}
const wchar_t* ZelDbEntity::layerKeyName() const {
    return L"";
}

// A null style stands for the standard style of the dictionary, which is looked up on each call.
// Classes without a style dictionary return the stored id as it is.
XoDbObjectId ZelDbEntity::styleId() const {
    if (!m_style.isNull() || !styleDictionaryKey())
        return m_style;
    return ZelDict(styleDictionaryKey(), nullptr, database()).idOf(Zel::kStandardName);
}

ErrorStatus ZelDbEntity::setStyleId(XoDbObjectId style) {
    if (!styleDictionaryKey())
        return ErrorStatus::NotApplicable;
    // Null is allowed and selects the standard style. An id whose class cannot be determined is
    // refused like one of a wrong class.
    if (!style.isNull() && !(style.runtimeClass() && style.runtimeClass()->isDerivedFrom(ZelDbStyle::desc())))
        return ErrorStatus::WrongClass;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_style = style;
    return ErrorStatus::Ok;
}

// Without a database, only the style is reset and the base defaults are set. The layer key is
// applied after these defaults, because they would otherwise replace the layer that it assigns.
void ZelDbEntity::initFromDatabase(XoDbDatabase* db) {
    m_style = {};
    setDatabaseDefaults(db);
    if (!db)
        return;
    Zel::setupId(db, true);
    if (*layerKeyName())
        Zel::applyLayerKey(*this, layerKeyName(), db);
}

ErrorStatus ZelDbEntity::setDescription(const wchar_t* text) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_description = ZelRmCString(text);
    return ErrorStatus::Ok;
}

// --- Graphics, shape and other properties of subclasses ---

void ZelDbEntity::displayItems(const ZelDbDispRep&, ZelDispItems&) const {}

// Levels run from the general to the specific: representation, style, object. The style level is
// missing if no style is found, so callers cannot rely on a fixed position of the object level.
void ZelDbEntity::displayLevels(const ZelDbDispRep& representation, XoArray<ZelDisplayLevel>& levels) const {
    levels.append({ZelDisplayLevel::kDefaults, representation.id(), representation.defaultPropsId()});
    if (const XoDbObjectId style = styleId(); !style.isNull())
        levels.append(ZelDisplayLevel::ofStyle(ZelDisplayLevel::kStyle, style, representation.id()));
    levels.append({ZelDisplayLevel::kObject, id(), m_appearance.displayPropsFor(representation.id())});
}

void ZelDbEntity::draw(ZelStreamVolo& stream) {
    stream.drawRepresentations(*this);
    Zel::drawWarningSymbol(*this, stream);
}

bool ZelDbEntity::subWorldDraw(XoGiWorldDraw* context) {
    ZelStreamXoGi stream(context->database() ? context->database() : database(), context);
    // The path can contain this entity itself and links without an id. What remains are the
    // references through which the entity is being displayed.
    const std::vector<XoGiPathLink>& path = context->path();
    XoDbObjectIdArray references;
    for (const XoGiPathLink& link : path)
        if (link.drawable != this && !link.id.isNull())
            references.append(link.id);
    // Declared outside the condition, so that the scope lasts until the entity has been streamed.
    // It is destroyed before the stream that it refers to.
    std::optional<ZelNestedViewScope> nested;
    if (!references.isEmpty())
        nested.emplace(stream, Zel::xrefDisplayConfiguration(references), path.back().toWorld);
    stream.streamEntity(this);
    return true;
}
// Measures the graphics in own coordinates. If they reach from (1, 2, 0) to (5, 3, 0), the corner
// is (1, 2, 0) and the edges are (4, 0, 0), (0, 1, 0) and a zero vector. Without graphics it
// returns false and leaves the output unchanged.
bool ZelDbEntity::localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const {
    ZelStreamExtents stream(database() ? database() : xodbWorkingDatabase());
    stream.setHonourLayers(false);
    stream.setHonourMasks(false);
    stream.pushModelTransform(worldToLocal());
    stream.drawRepresentations(*this);
    const auto& box = stream.extents();
    if (box.isEmpty())
        return false;
    const auto size = box.size();
    corner = box.minPoint();
    edges[0] = {size.x, 0, 0}, edges[1] = {0, size.y, 0}, edges[2] = {0, 0, size.z};
    return true;
}

// The EXPLODE command gets the parts that the current view shows. Other callers always get those of the plan view.
ErrorStatus ZelDbEntity::explode(XoArray<XoDbEntity*>& parts) const {
    ZelAppEditorServices* const editor = ZelAppEditorServices::get();
    const bool isCommand = editor && database() && editor->isExplodeActive(database());
    const ErrorStatus status = isCommand
                                   ? xodbExplodeInView(*this, XoGsViewState::current(database()).viewInfo(), parts)
                                   : XoDbCurve::explode(parts);
    ZelRelationGraph* const graph = zelBaseSession() ? zelBaseSession()->relationGraph(database()) : nullptr;
    if (status != ErrorStatus::Ok || !editor || !graph)
        return status;
    // Components that belong to overrides would be left over after the explosion. Those that no
    // other object uses are handed to the editor for erasing.
    ZelRelations added;
    for (const auto& one : m_overrides)
        one->relations(added);
    for (const ZelRelation& relation : added) {
        XoDbObjectIdArray users;
        graph->referringTo(relation.id, users);
        // This entity refers to the component itself and must not count as a user. If a second
        // entity refers to it too, the list isn't empty and the component is kept.
        users.remove(id());
        if (relation.kind == ZelRelationKind::Component && users.isEmpty())
            editor->eraseAfterExplode(relation.id);
    }
    return status;
}
bool ZelDbEntity::wantsOwnExplode(XoDbObjectId, const ZelDbDispRepConfig*) const {
    return false;
}
// A vertex is found through its edge: first the nearest edge, then the nearer of its ends. A
// request for a face ends in KeyNotFound, because the search yields edges and vertices only.
ErrorStatus ZelDbEntity::getSubentPathsAtGsMarker(int type, int64_t marker, const XoGePoint3d& pickPoint,
                                                  const XoGeMatrix3d&, XoArray<XoDbFullSubentPath>& paths) const {
    const ZelSubentityPicker parts(*this);
    XoDbSubentId part = parts.nearestEdge(pickPoint, marker);
    if (type == XoDbSubentId::kVertex)
        part = parts.nearestEnd(part, pickPoint);
    if (part.type != type || part.isNull())
        return ErrorStatus::KeyNotFound;
    paths.append({{id()}, part});
    return ErrorStatus::Ok;
}

void ZelDbEntity::highlightParts(const XoArray<int64_t>& markers, bool on) const {
    const ZelSubentityPicker parts(*this);
    XoDbFullSubentPath path;
    path.objectIds.append(id());
    path.subentId.type = XoDbSubentId::kEdge;
    for (const ZelSubentityPicker::Edge& edge : parts.edges()) {
        // Has to count every edge, also those that don't match, because the index must agree with
        // the picker's numbers, which start at 1.
        ++path.subentId.index;
        if (markers.contains(edge.marker))
            on ? highlight(path) : unhighlight(path);
    }
}

bool ZelDbEntity::wantsDisplayTab() const {
    return true;
}
std::unique_ptr<XoGeCurve3d> ZelDbEntity::getCurve() const {
    return nullptr;
}
bool ZelDbEntity::isAnchorHostCurve() const {
    return false;
}
bool ZelDbEntity::offersFaces() const {
    return false;
}
bool ZelDbEntity::supportsLinework() const {
    return false;
}
std::shared_ptr<const ZelGeProfile> ZelDbEntity::profile() const {
    return nullptr;
}
ErrorStatus ZelDbEntity::setProfile(const ZelGeProfile&, const XoGePlane&) {
    return ErrorStatus::NotApplicable;
}

// Asks the override for this component and sub-number first, then the entity's appearance, then
// the style. An override whose material is null or erased is passed over, so that the next level
// applies.
XoDbObjectId ZelDbEntity::componentMaterial(int component, int32_t subNumber) const {
    const auto* own = xoCast<ZelComponentMaterialOverride>(
        overrideAt(ZelComponentMaterialOverride::indexIn(*this, component, subNumber)));
    if (own && !own->material.isNull() && !own->material.isErased())
        return own->material;
    if (const XoDbObjectId material = m_appearance.material(component); !material.isNull())
        return material;
    const XoDbOpened<ZelDbStyle> style(styleId());
    return style ? style->appearance().material(component) : XoDbObjectId();
}

void ZelDbEntity::materialIds(XoDbObjectIdArray& ids) const {
    // Components are numbered from 1. A material that several components share is listed once.
    for (int component = 1; component <= materialComponentCount(); ++component)
        if (const XoDbObjectId material = componentMaterial(component); !material.isNull() && !ids.contains(material))
            ids.append(material);
}

void ZelDbEntity::subObjects(XoDbObjectIdArray&) const {}
ErrorStatus ZelDbEntity::assignComponentMaterials(const XoArray<int>& components, const XoDbObjectIdArray& materials) {
    return m_appearance.assignMaterials(*this, materialComponentCount(), components, materials);
}
void ZelDbEntity::follow(XoDbObjectId) {}
void ZelDbEntity::recompute(int32_t& passes, bool) {
    passes = 1;
}
void ZelDbEntity::refresh(bool redraw) {
    if (redraw)
        assertWritable();  // marks the entity as modified, so that it is redrawn
}
ErrorStatus ZelDbEntity::setClassifications(const XoDbObjectIdArray& classifications) {
    return assign(m_classifications, ZelClassificationArray::share(classifications));
}
void ZelDbEntity::warnings(XoArray<ZelWarning*>&) const {}
void ZelDbEntity::warningsAtMarker(int64_t marker, XoArray<ZelWarning*>& out) const {
    // Other markers add nothing here.
    if (marker == ZelMarker::kWarningSymbol)
        warnings(out);
}
bool ZelDbEntity::iconData(int& iconId, ZelRmCString& resourceModule) const {
    return ZelDecoratorManager::classIconData(isA(), iconId, resourceModule);
}

XoGuid ZelDbEntity::automationClass() const {
    return {};
}

void ZelDbEntity::relations(ZelRelations& out) const {
    // Uses the stored id, not styleId(), so an entity that falls back on the standard style
    // reports no relation to it.
    if (!m_style.isNull())
        out.append({m_style, ZelRelationKind::Style});
    m_appearance.relations(out);
    for (const auto& one : m_overrides)
        one->relations(out);
}

// --- Overrides ---

const ZelOverride* ZelDbEntity::overrideAt(int index) const {
    // The range check for the other override functions, which treat null as out of range. Negative
    // indices, such as those of a failed search, are covered as well.
    return index >= 0 && index < overrideCount() ? m_overrides[static_cast<size_t>(index)].get() : nullptr;
}

ErrorStatus ZelDbEntity::appendOverride(std::unique_ptr<ZelOverride> made) {
    if (!made)
        return ErrorStatus::NullObject;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Numbers are not reused. If the override with the last number 3 is removed, the next one
    // still gets 4, so a stored number cannot come to mean another override.
    made->m_number = ++m_lastOverrideNumber;
    m_overrides.push_back(std::move(made));
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbEntity::replaceOverrideAt(int index, std::unique_ptr<ZelOverride> made) {
    if (!made)
        return ErrorStatus::NullObject;
    if (!overrideAt(index))
        return ErrorStatus::OutOfRange;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The replacement takes over the number, so that references by number remain valid. It must be
    // read before the assignment below destroys the old override.
    made->m_number = overrideAt(index)->number();
    m_overrides[static_cast<size_t>(index)] = std::move(made);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbEntity::removeOverrideAt(int index) {
    if (!overrideAt(index))
        return ErrorStatus::OutOfRange;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Later overrides move down by one index but keep their numbers.
    m_overrides.erase(m_overrides.begin() + index);
    return ErrorStatus::Ok;
}

// --- Copying and filing ---

ErrorStatus ZelDbEntity::copyFrom(const XoRxObject* other) {
    // Has to be saved before the base class copies, because finishCopy needs both the source's
    // appearance and the one that this entity had.
    const ZelAppearance previous = m_appearance;
    const ErrorStatus status = XoDbCurve::copyFrom(other);
    return status == ErrorStatus::Ok
               ? m_appearance.finishCopy(*this, xoCast<ZelDbEntity>(other)->m_appearance, previous)
               : status;
}

void ZelDbEntity::subAppended() {
    m_appearance.takeOwnership(*this);  // display properties that cannot be copied are dropped
}

ErrorStatus ZelDbEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    // The version precedes the fields, so that fileIn knows which of them follow. A new field
    // needs a higher version and a matching condition there.
    ZelClassVersion::write(filer, kVersionWithAppearance);
    filer->writeMatrix3d(m_frame);
    filer->writeHardPointerId(m_style);
    filer->writeString(m_description);
    ZelClassificationArray::fileOut(*filer, m_classifications);
    m_appearance.fileOut(filer);
    // Filed separately from the overrides, because the last number can be higher than that of any
    // override still present.
    filer->writeInt32(m_lastOverrideNumber);
    ErrorStatus status = filer->writeCount(m_overrides.size());
    for (const auto& one : m_overrides)
        status = ZelOverride::write(*filer, *one);
    return status;
}

ErrorStatus ZelDbEntity::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t count = 0;
    XoDbCurve::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kVersionWithAppearance);
        status != ErrorStatus::Ok)
        return status;
    filer->readMatrix3d(m_frame);
    filer->readHardPointerId(m_style);
    filer->readString(m_description);
    // Data of version 1 goes straight from the description to the last override number. Reading
    // the newer fields there would misplace everything after them.
    if (version >= kVersionWithAppearance) {
        ZelClassificationArray::fileIn(*filer, m_classifications);
        m_appearance.fileIn(filer);
    }
    filer->readInt32(m_lastOverrideNumber);
    ErrorStatus status = filer->readCount(count);
    // Without this, the overrides read below would be added to those that the entity already has.
    m_overrides.clear();
    for (size_t i = 0; i < count && status == ErrorStatus::Ok; ++i) {
        std::unique_ptr<ZelOverride> made;
        status = ZelOverride::read(*filer, made);
        // A read can succeed without producing an override. Such an entry is skipped, which keeps
        // null pointers out of the list, since loops over it don't check for them.
        if (made)
            m_overrides.push_back(std::move(made));
    }
    return status;
}

const ZelAppearance* Zel::appearanceOf(const XoDbObject& object) {
    if (const auto* entity = xoCast<ZelDbEntity>(&object))
        return &entity->appearance();
    const auto* style = xoCast<ZelDbStyle>(&object);
    return style ? &style->appearance() : nullptr;
}

// Null means either that the object has no appearance or that it cannot be written. The cast is
// allowed because the caller passed an object that isn't const.
ZelAppearance* Zel::writableAppearanceOf(XoDbObject& object) {
    const ZelAppearance* appearance = appearanceOf(object);
    return appearance && object.assertWritable() == ErrorStatus::Ok ? const_cast<ZelAppearance*>(appearance) : nullptr;
}
