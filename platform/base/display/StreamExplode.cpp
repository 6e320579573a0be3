/*
 * Turns what an entity draws into separate host entities. Each overridden primitive fills in a
 * record or builds an entity, which gets the traits that are current at that moment and joins one
 * list of pieces. Meshes, shells and other primitives that are not overridden arrive as polygons
 * or lines, because the base class breaks them down. `explode` fills the list and prepares a
 * reference with the object's properties; `collect` and `flushInto` then move the pieces into a
 * block and leave the list empty.
 */
#include "base/display/StreamExplode.h"

#include "base/display/DisplayObjects.h"
#include "base/display/NestedView.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"
#include "siblings/modeler/SolidModeler.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelStreamExplode, ZelStreamVolo, nullptr)

namespace {

constexpr int kMostCornersOfFace = 4;

XoGiRecord recordOf(XoGiRecordKind kind, std::vector<XoGePoint3d> points = {}) {
    XoGiRecord record;
    record.kind = kind;
    record.points = std::move(points);
    return record;
}

}  // namespace

ZelStreamExplode::ZelStreamExplode(XoDbDatabase* database, XoDbObjectId configuration, const XoGeMatrix3d& blockToWorld)
    : ZelStreamVolo(database), m_configuration(configuration), m_blockToWorld(blockToWorld) {
    // With this off, `isShown` is true for everything, also for entities that are marked
    // invisible, so their graphics become pieces too.
    setHonourLayers(false);
}

ZelStreamExplode::~ZelStreamExplode() = default;

ErrorStatus ZelStreamExplode::explode(XoDbEntity& object, const XoGeMatrix3d& placement) {
    m_pieces.clear();
    const ZelNestedViewScope view(*this, m_configuration, m_blockToWorld * placement);
    if (!XoDbOpened<ZelDbDispRepSet>(view.displaySet()))
        return ErrorStatus::NotApplicable;
    // Made anew for each object, because `collect` moves the previous one away.
    m_reference = std::make_unique<XoDbBlockReference>();
    m_reference->setDatabaseDefaults(database());
    m_reference->takeProperties(&object);
    // The inverse brings what is drawn into the coordinates of `placement`. If that moves by 10
    // along X, a point drawn at x = 12 ends up in a piece at x = 2.
    pushModelTransform(placement.inverse());
    if (!drawOwnPieces(object))
        streamEntity(&object);
    popModelTransform();
    return ErrorStatus::Ok;
}

// Product entities can define how they explode. Returns false if this one doesn't, or if its explode fails; the
// graphics that the display shows are used then.
bool ZelStreamExplode::drawOwnPieces(const XoDbEntity& object) {
    const auto* const product = xoCast<ZelDbEntity>(&object);
    if (!product || !product->wantsOwnExplode(viewportId(), XoDbOpened<ZelDbDispRepConfig>(m_configuration).get()))
        return false;
    XoArray<XoDbEntity*> made;
    const bool isExploded = product->explode(made) == ErrorStatus::Ok;
    // Takes ownership before the status is looked at, so that entities from a failed explode are
    // deleted as well. They are only drawn, not kept: the pieces come from streaming them, with
    // transform and traits applied.
    const Zel::NewEntities pieces(made.begin(), made.end());
    if (isExploded)
        for (const auto& piece : pieces)
            streamEntity(piece.get());
    return isExploded;
}

ErrorStatus ZelStreamExplode::collect(std::unique_ptr<XoDbBlockReference>& reference) {
    reference = nullptr;
    if (m_pieces.empty())
        return ErrorStatus::Ok;
    XoDbObjectId block;
    // The exchange empties the list even if this fails, so a second call returns Ok with a null
    // reference.
    ErrorStatus status = Zel::makeUnnamedBlock(database(), std::exchange(m_pieces, {}), block);
    if (status == ErrorStatus::Ok)
        status = m_reference->setBlockTableRecord(block);
    if (status == ErrorStatus::Ok)
        reference = std::move(m_reference);
    return status;
}

ErrorStatus ZelStreamExplode::flushInto(XoDbObjectId block, XoDbObjectIdArray& added) {
    const auto isOnOtherLayer = [this](const auto& piece) { return piece->layerId() != m_reference->layerId(); };
    // Without pieces, `none_of` is true and `m_reference` is not touched, so this works even
    // before the first `explode`. An object on a frozen layer A with pieces on A and B needs the
    // block; with all pieces on A it doesn't.
    if (std::ranges::none_of(m_pieces, isOnOtherLayer) ||
        !XoGiSurroundings::get().layerLook(m_reference->layerId(), viewportId()).isFrozen)
        return Zel::appendAllToBlock(block, std::exchange(m_pieces, {}), added);
    std::unique_ptr<XoDbBlockReference> reference;
    const ErrorStatus status = collect(reference);
    // The reference can't be null here, since at least one piece was on another layer. `added`
    // grows only if `collect` succeeded.
    return status == ErrorStatus::Ok ? Zel::appendOneToBlock(block, std::move(reference), &added.emplace_back())
                                     : status;
}

// ---- primitives ----

bool ZelStreamExplode::add(XoGiRecord record) {
    // The fill type of the record must survive the new traits: `filledArea` sets it, while the
    // stream's own fill type may differ.
    const XoGiFillType fillType = record.traits.fillType;
    record.traits = currentTraits();
    record.traits.fillType = fillType;
    std::unique_ptr<XoDbEntity> piece(xodbEntityFromRecord(record));
    // Only `polygon` uses this result, to fall back on edges. For the other callers, the primitive
    // then leaves no piece.
    if (!piece)
        return false;
    m_pieces.push_back(std::move(piece));
    return true;
}

// For entities that are built directly, without a record to carry the traits. `piece` must not be
// null.
void ZelStreamExplode::add(std::unique_ptr<XoDbEntity> piece) {
    const XoGiTraits traits = currentTraits();
    piece->setLayerId(traits.layer);
    piece->setColor(traits.color);
    piece->setLinetypeId(traits.linetype);
    piece->setLinetypeScale(traits.linetypeScale);
    piece->setLineweight(traits.lineweight);
    piece->setMaterialId(traits.material);
    piece->setPlotStyle(static_cast<XoDbEntity::PlotStyleType>(traits.plotStyleType), traits.plotStyle);
    m_pieces.push_back(std::move(piece));
}

void ZelStreamExplode::text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                            const wchar_t* string, int length, bool, double height, double widthFactor,
                            double oblique) {
    // A negative length means that the string ends at its null character. Otherwise exactly
    // `length` characters are taken.
    const std::wstring shown = length < 0 ? std::wstring(string) : std::wstring(string, length);
    XoGiRecord record = recordOf(XoGiRecordKind::Text);
    record.text =
        std::make_shared<XoGiText>(XoGiText{position, normal, direction, height, widthFactor, oblique, shown});
    add(std::move(record));
}

void ZelStreamExplode::body(const Ostrel::Body& body) {
    if (body.faceCount() == 0)
        return;
    // Only a valid body can become a solid. Others keep their faces as a surface.
    if (body.isValid())
        return add(ZelSolidBody(body).makeSolid());
    auto surface = std::make_unique<XoDbSurface>();
    surface->setBody(body.polyhedron());
    add(std::move(surface));
}

void ZelStreamExplode::circularArc(const XoGeCircArc3d& arc) {
    XoGiRecord record = recordOf(XoGiRecordKind::Arc);
    record.arc = std::make_shared<XoGeCircArc3d>(arc);
    add(std::move(record));
}

// The host's face entity can have hidden edges, but at most four corners. Of larger polygons with hidden edges, only
// the visible edges are kept.
void ZelStreamExplode::polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    const bool hasHiddenEdge = edgeFlags && std::count(edgeFlags, edgeFlags + count, 0) > 0;
    XoGiRecord record = recordOf(XoGiRecordKind::Polygon, {vertices, vertices + count});
    if (hasHiddenEdge)
        record.edgeFlags.assign(edgeFlags, edgeFlags + count);
    // For example, the flags 1, 0, 1 become 1, 0, 1, 1.
    if (hasHiddenEdge && count == 3)  // A triangular face repeats its last corner, so it closes with its fourth edge.
        record.edgeFlags.push_back(edgeFlags[2]);
    // The base class sends each visible edge to `lineSegment`, so a pentagon with one hidden edge
    // becomes four lines.
    if ((hasHiddenEdge && count > kMostCornersOfFace) || !add(std::move(record)))
        ZelStreamVolo::polygon(vertices, edgeFlags, count);
}

void ZelStreamExplode::filledArea(const XoGePoint3d* vertices, int count) {
    XoGiRecord record = recordOf(XoGiRecordKind::Polygon, {vertices, vertices + count});
    XoGePlane plane;
    // Without a plane there is no area to fill, so the closed outline is kept. It is passed as
    // `kLines`, because `kFilledArea` would lead back here.
    if (count < 3 || !XoGePlane::fit(record.points, plane))
        return polyline(vertices, count, true, kLines, 0);
    if (count > kMostCornersOfFace) {
        record.traits.fillType = XoGiFillType::Filled;
        add(std::move(record));
        return;
    }
    auto area = std::make_unique<XoDbSolid>();
    area->setNormal(plane.normal());
    // A solid takes its corners in zigzag order, not around the outline. Four corners are set as
    // 0, 1, 3, 2 and three as 0, 1, 2, 2, which repeats the last one.
    const int zigzag[] = {0, 1, count - 1, 2};
    for (int i = 0; i < kMostCornersOfFace; ++i)
        area->setPointAt(i, vertices[zigzag[i]]);
    add(std::move(area));
}

void ZelStreamExplode::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t) {
    if (count <= 0)
        return;
    if (kind == kFilledArea)
        return filledArea(vertices, count);
    XoGiRecord record = recordOf(XoGiRecordKind::Polyline, {vertices, vertices + count});
    record.isClosed = isClosed;
    add(std::move(record));
}

int ZelStreamExplode::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    add(recordOf(XoGiRecordKind::Polyline, {start, end}));
    return 0;
}

void ZelStreamExplode::endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay) {
    // The second point only gives the direction. Unlike in the base class, the line isn't cut to
    // the view.
    if (!direction.isZeroLength())
        add(recordOf(isRay ? XoGiRecordKind::Ray : XoGiRecordKind::Xline, {point, point + direction}));
}
