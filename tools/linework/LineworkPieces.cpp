/*
 * Pieces wait in a writer until one of its two last steps gives them the look of the source and
 * puts them into the drawing, beside the source or in its place. Looks are taken before the first
 * piece is added, so a piece that can't take its look leaves the drawing as it was. Widths are
 * matched by position, through a box tree over the source segments. The writer keeps only a
 * reference to the source, which must therefore outlive it. The functions after the writer work on
 * pieces that are already in the drawing: they look for polygons that hide linework near them and
 * change the draw order.
 */
#include "tools/linework/LineworkPieces.h"

#include "base/data/Append.h"
#include "base/geometry/Constants.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/cloning/RelinkCopies.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/BoxTree.h"
#include "host/rx/ResultBuffer.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

constexpr const wchar_t* kHiddenLayerKey = L"HIDDEN";
constexpr int kLineweightByLayer = -1;

// The index wraps round for the closing segment: with 4 vertices, segment 3 runs from vertex 3
// back to vertex 0.
XoGeEdge2d edgeAt(const XoDbPolyline& polyline, int index) {
    return {.start = polyline.pointAt(index),
            .end = polyline.pointAt((index + 1) % polyline.vertexCount()),
            .bulge = polyline.bulgeAt(index)};
}

// The position of a box is the number of its segment. The box tree hands that number back as its
// item, so no segment may be left out here.
std::vector<XoGeBox2d> segmentBoxes(const XoDbPolyline& polyline) {
    std::vector<XoGeBox2d> boxes;
    for (int i = 0; i < polyline.segmentCount(); ++i)
        boxes.push_back(edgeAt(polyline, i).box());
    return boxes;
}

// Calls `use` with the entity as the class that has a thickness, if it has one.
template <class Entity, class Use>
void withThickCurve(Entity& entity, const Use& use) {
    if (auto* const line = xoCast<XoDbLine>(&entity))
        use(*line);
    else if (auto* const arc = xoCast<XoDbArc>(&entity))
        use(*arc);
    else if (auto* const circle = xoCast<XoDbCircle>(&entity))
        use(*circle);
    else if (auto* const polyline = xoCast<XoDbPolyline>(&entity))
        use(*polyline);
}

XoDbExtents extentsOf(XoDbObjectId id) {
    XoDbExtents extents;
    if (const XoDbOpened<XoDbEntity> entity(id); entity)
        entity->getGeomExtents(extents);  // It stays empty on failure.
    return extents;
}

// Drops the height, so boxes that meet here may still lie above one another.
XoGeBox2d planBox(const XoDbExtents& box, double margin) {
    return {box.minPoint().x - margin, box.minPoint().y - margin, box.maxPoint().x + margin, box.maxPoint().y + margin};
}

XoDbObjectIdArray hidingPolygonsBeside(XoDbObjectId piece) {
    XoDbObjectIdArray polygons;
    const XoDbOpened<XoDbEntity> entity(piece);
    if (!entity)
        return polygons;
    // This walks the polygons of the whole database, so those with another owner than the piece
    // are dropped before their style is opened.
    piece.database()->forEachObject(ZelDbPolygon::desc(), [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbPolygon> polygon(id);
        if (!polygon || polygon->ownerId() != entity->ownerId())
            return;
        if (const XoDbOpened<ZelDbPolygonStyle> style(polygon->styleId()); style && style->hidesLineworkBelow())
            polygons.append(id);
    });
    return polygons;
}

}  // namespace

// Finds the source segment under each segment of a piece.
class ZelPieceWriter::Widths {
public:
    explicit Widths(const XoDbPolyline& source) : m_source(source), m_tree(segmentBoxes(source)) {}

    void copyTo(XoDbPolyline& piece) const {
        // Source and piece can have different planes, for example opposite normals, so points go
        // from the piece's plane to the world and on into the source's plane.
        const XoGeMatrix3d toSource = m_source.getEcs().inverse() * piece.getEcs();
        for (int i = 0; i < piece.segmentCount(); ++i) {
            if (piece.segmentKind(i) == XoDbPolyline::SegmentKind::Coincident)
                continue;
            // The middle identifies the segment, because an end point can be a corner that two
            // source segments share. If no segment lies under it, the piece keeps the widths it
            // has.
            const XoGePoint2d middle = edgeAt(piece, i).middle();
            const int under = segmentUnder((toSource * XoGePoint3d(middle.x, middle.y, piece.elevation())).convert2d());
            if (double start = 0, end = 0; m_source.widthsAt(under, start, end) == ErrorStatus::Ok)
                piece.setWidthsAt(i, start, end);
        }
    }

private:
    // Returns the number of vertices if there is none.
    int segmentUnder(const XoGePoint2d& point) const {
        // The reach serves twice: it widens the search box, and it is the largest distance at
        // which a segment counts as being under the point.
        const double reach = std::max(ZelGe::smallLength, XoGeContext::gTol.at(point).equalPoint);
        int first = m_source.vertexCount();
        // The result doesn't depend on the order in which the tree visits the boxes. If segments 5
        // and 2 both lie under the point, 2 wins, and a segment above the best one so far is
        // skipped without measuring its distance.
        m_tree.visitIn({point.x - reach, point.y - reach, point.x + reach, point.y + reach}, [&](uint32_t item) {
            const int segment = static_cast<int>(item);
            if (segment < first && edgeAt(m_source, segment).closestPoint(point).distanceTo(point) <= reach)
                first = segment;
        });
        return first;
    }

    // The tree holds boxes of this polyline by segment number, so the polyline must neither change
    // nor go away while this object is in use.
    const XoDbPolyline& m_source;
    XoGeBoxTree m_tree;
};

ZelPieceWriter::ZelPieceWriter(const XoDbEntity& source, XoDbObjectId owner) : m_source(source), m_owner(owner) {
    if (const auto* polyline = xoCast<XoDbPolyline>(&source); polyline && polyline->hasWidths())
        m_widths = std::make_unique<Widths>(*polyline);
}

// Defined here because the header only declares Widths, and the unique_ptr needs the complete
// class to delete it.
ZelPieceWriter::~ZelPieceWriter() = default;

void ZelPieceWriter::add(std::unique_ptr<XoDbEntity> piece, Look look) {
    m_pieces.push_back({std::move(piece), look});
}

ErrorStatus ZelPieceWriter::takeLooks() {
    for (const Piece& piece : m_pieces)
        if (const ErrorStatus status = piece.entity ? takeLook(piece) : ErrorStatus::NullObject;
            status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

// The source's properties come first, because the hidden look then overrides some of them. Widths
// and thickness are taken by hidden pieces too.
ErrorStatus ZelPieceWriter::takeLook(const Piece& piece) const {
    XoDbEntity& entity = *piece.entity;
    entity.takeProperties(&m_source);
    const auto* const sourcePolyline = xoCast<XoDbPolyline>(&m_source);
    if (auto* const polyline = xoCast<XoDbPolyline>(&entity); polyline && sourcePolyline) {
        polyline->setLinetypeGeneration(sourcePolyline->hasLinetypeGeneration());
        if (m_widths)
            m_widths->copyTo(*polyline);
    }
    copyThickness(m_source, entity);
    if (piece.look == Look::LikeSource)
        return ErrorStatus::Ok;
    entity.setColor(XoCmColor::byLayer());
    entity.setLinetypeId({});
    entity.setLineweight(kLineweightByLayer);
    entity.setPlotStyle(XoDbEntity::PlotStyleType::ByLayer);
    // The layer is looked up in the drawing that receives the piece, which is the working one if
    // there is no owner.
    return Zel::applyLayerKey(entity, kHiddenLayerKey, m_owner.isNull() ? xodbWorkingDatabase() : m_owner.database());
}

ErrorStatus ZelPieceWriter::putBesideSource(XoDbObjectIdArray& made) {
    const XoResbufPtr data(m_source.extendedData());
    XoDbObjectIdArray added;
    // A failure here isn't returned at once: the loop is then skipped, the pieces are dropped and
    // the status is returned at the end.
    ErrorStatus status = takeLooks();
    const XoDbOpened<XoDbBlockTableRecord> owner(m_owner.isNull() ? currentSpaceId() : m_owner, OpenMode::ForWrite);
    if (!owner)
        return owner.status();
    for (size_t i = 0; i < m_pieces.size() && status == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        status = owner->append(m_pieces[i].entity.get(), id);
        if (status != ErrorStatus::Ok)
            break;
        // The id is noted before the data is attached, so that a failure in the steps below also
        // removes this piece.
        added.append(id);
        // Once appended, the entity belongs to the database and the writer must let go of it. A
        // piece that couldn't be appended stays with the writer and is deleted by the clear below.
        XoDbEntity* const piece = m_pieces[i].entity.release();
        if (data)
            status = piece->setExtendedData(data.get());
        // Closed even if the data couldn't be attached, because the clean-up has to open the piece
        // again for writing.
        piece->close();
        XoDbIdMapping copied;
        if (status == ErrorStatus::Ok)
            status = xodbCopyExtensionDictionary(m_source.id(), id, copied);
    }
    m_pieces.clear();
    xodbTakePlaceInEdits(added, {m_source.id()});
    if (status != ErrorStatus::Ok) {
        // Undoes the pieces added so far. They may have landed on a locked layer, which must not
        // keep them from being erased.
        for (const XoDbObjectId id : added)
            if (const XoDbOpened<XoDbEntity> piece(id, OpenMode::ForWrite, {.onLockedLayer = true}); piece)
                piece->erase();
    } else {
        made.append(added);
    }
    return status;
}

ErrorStatus ZelPieceWriter::putInPlaceOfSource(XoDbObjectIdArray& made) {
    if (const ErrorStatus status = takeLooks(); status != ErrorStatus::Ok)
        return status;
    // The replacement gets the piece that is to keep the id first. The rotation leaves the others
    // in order: hidden A, hidden B, shown C, shown D become C, A, B, D. If all are hidden, the
    // order stays.
    const auto firstShown = std::ranges::find(m_pieces, Look::LikeSource, &Piece::look);
    if (firstShown != m_pieces.end())
        std::rotate(m_pieces.begin(), firstShown, firstShown + 1);
    std::vector<std::unique_ptr<XoDbEntity>> entities;
    for (Piece& piece : m_pieces)
        entities.push_back(std::move(piece.entity));
    m_pieces.clear();
    return Zel::replaceByHeirs(m_source.id(), std::move(entities), &made);
}

ErrorStatus addLineworkPiece(XoDbObjectId owner, std::unique_ptr<XoDbEntity> piece, const XoDbEntity& source,
                             ZelPieceWriter::Look look, XoDbObjectIdArray& newPieces) {
    ZelPieceWriter writer(source, owner);
    writer.add(std::move(piece), look);
    XoDbObjectIdArray made;
    return writer.putBesideSource(owner.isNull() ? newPieces : made);
}

void copyPolylineWidths(const XoDbPolyline& source, XoDbPolyline& piece) {
    ZelPieceWriter::Widths(source).copyTo(piece);
}

// A source without a thickness sets that of the piece to 0. With thickness 5, a normal of (0, 0,
// 1) and a piece normal of (0, 0, -1), the piece gets -5, which rises towards +z again.
void copyThickness(const XoDbEntity& source, XoDbEntity& piece) {
    double thickness = 0;
    XoGeVector3d up;
    withThickCurve(source, [&](const auto& curve) { thickness = curve.thickness(), up = curve.normal(); });
    // An arc cut from a clockwise segment has the opposite normal, and must still rise to the same side.
    withThickCurve(piece, [&](auto& curve) {
        curve.setThickness(thickness != 0 && curve.normal().dotProduct(up) < 0 ? -thickness : thickness);
    });
}

// The owner of the first piece decides which polygons are considered, so all pieces must be in the
// same space.
void findOverlappingPolygons(const XoDbObjectIdArray& newPieces, XoDbObjectIdArray& polygons) {
    const XoDbObjectIdArray candidates = newPieces.isEmpty() ? XoDbObjectIdArray() : hidingPolygonsBeside(newPieces[0]);
    if (candidates.isEmpty())
        return;
    const double tolerance = XoGeContext::gTol.equalPoint;
    std::vector<XoDbExtents> pieces;
    std::vector<XoGeBox2d> boxes;
    // Both lists grow together, so that an item of the tree is also the index of the full extents.
    // Pieces without extents are in neither.
    for (const XoDbObjectId id : newPieces) {
        if (const XoDbExtents extents = extentsOf(id); !extents.isEmpty()) {
            pieces.push_back(extents);
            boxes.push_back(planBox(extents, tolerance));
        }
    }
    const XoGeBoxTree tree(boxes);
    for (const XoDbObjectId id : candidates) {
        const XoDbExtents extents = extentsOf(id);
        XoGeBox2d area = planBox(extents, 0);
        // The tree compares in plan only. The second test includes the height, so a polygon far
        // above or below a piece isn't reported.
        tree.visitIn(area, [&](uint32_t piece) {
            if (extents.meets(pieces[piece], tolerance)) {
                polygons.append(id);
                area = {};  // This ends the search.
            }
        });
    }
}

ErrorStatus moveInDrawOrder(const XoDbObjectIdArray& entities, ZelDrawOrderEnd end) {
    if (entities.isEmpty())
        return ErrorStatus::Ok;
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(), OpenMode::ForWrite);
    XoDbSortentsTable* order = nullptr;
    ErrorStatus status = space ? space->openDrawOrder(order, OpenMode::ForWrite, true) : space.status();
    if (!order)
        return status;
    status = end == ZelDrawOrderEnd::Top ? order->moveToTop(entities) : order->moveToBottom(entities);
    // The table is held by a plain pointer, which no scope closes, so it is closed here whether or
    // not the move succeeded.
    order->close();
    return status;
}
