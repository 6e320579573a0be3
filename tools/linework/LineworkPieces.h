// Turns the pieces that a cut leaves into entities that look like their source and lie in the same block or space.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;
class XoDbPolyline;

// Adds all pieces of one source or none: the destructor erases them unless `commit` succeeded.
class ZelPieceWriter {
public:
    enum class Look { LikeSource, Hidden };  // Hidden pieces take everything from the layer of the key "HIDDEN".

    // A null owner means the current space of the working drawing.
    ZelPieceWriter(const XoDbEntity& source, XoDbObjectId owner);
    ~ZelPieceWriter();
    ZelPieceWriter(const ZelPieceWriter&) = delete;
    ZelPieceWriter& operator=(const ZelPieceWriter&) = delete;

    bool sourceHasWidths() const { return m_widths != nullptr; }
    // The piece is in the owner's coordinates. A failure is remembered for `commit`.
    void add(std::unique_ptr<XoDbEntity> piece, Look look);
    bool hasFailed() const { return m_status != Volo::ErrorStatus::Ok; }
    // Keeps the pieces and, if they have no owner block, appends them to `newPieces`. Returns the first failure.
    Volo::ErrorStatus commit(XoDbObjectIdArray& newPieces);

private:
    class Widths;
    friend void copyPolylineWidths(const XoDbPolyline& source, XoDbPolyline& piece);

    Volo::ErrorStatus takeLook(XoDbEntity& piece, Look look) const;
    Volo::ErrorStatus append(std::unique_ptr<XoDbEntity> piece);

    const XoDbEntity& m_source;
    XoDbObjectId m_owner;
    std::unique_ptr<Widths> m_widths;
    XoDbObjectIdArray m_added;
    Volo::ErrorStatus m_status = Volo::ErrorStatus::Ok;
};

// Adds a single piece.
Volo::ErrorStatus addLineworkPiece(XoDbObjectId owner, std::unique_ptr<XoDbEntity> piece, const XoDbEntity& source,
                                   ZelPieceWriter::Look look, XoDbObjectIdArray& newPieces);

// Gives each segment of the piece the widths of the first source segment on which its middle lies.
void copyPolylineWidths(const XoDbPolyline& source, XoDbPolyline& piece);
// Only lines, arcs, circles and polylines have a thickness.
void copyThickness(const XoDbEntity& source, XoDbEntity& piece);

// Appends the polygons in the space of the pieces that hide the linework below them and whose box meets a piece's.
void findOverlappingPolygons(const XoDbObjectIdArray& newPieces, XoDbObjectIdArray& polygons);

enum class ZelDrawOrderEnd { Bottom, Top };
// The entities must be in the current space of the working drawing.
Volo::ErrorStatus moveInDrawOrder(const XoDbObjectIdArray& entities, ZelDrawOrderEnd end);
