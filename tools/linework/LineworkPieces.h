// Turns the pieces that a cut leaves into entities that look like their source, and puts them in its place or beside
// it.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;
class XoDbPolyline;

// Collects the pieces of one source. The drawing changes only in the last step, which adds all pieces or none.
class ZelPieceWriter {
public:
    enum class Look { LikeSource, Hidden };  // Hidden pieces take everything from the layer of the key "HIDDEN".

    // A null owner means the current space of the working drawing.
    ZelPieceWriter(const XoDbEntity& source, XoDbObjectId owner);
    ~ZelPieceWriter();
    ZelPieceWriter(const ZelPieceWriter&) = delete;
    ZelPieceWriter& operator=(const ZelPieceWriter&) = delete;

    bool sourceHasWidths() const { return m_widths != nullptr; }
    // The piece is in the owner's coordinates. A null piece makes the last step fail.
    void add(std::unique_ptr<XoDbEntity> piece, Look look);
    bool isEmpty() const { return m_pieces.empty(); }

    // The last steps. Both append the ids of the pieces to `made`.
    Volo::ErrorStatus putBesideSource(XoDbObjectIdArray& made);
    // The first piece that isn't hidden keeps the id of the source. The source must be closed.
    Volo::ErrorStatus putInPlaceOfSource(XoDbObjectIdArray& made);

private:
    class Widths;
    friend void copyPolylineWidths(const XoDbPolyline& source, XoDbPolyline& piece);
    struct Piece {
        std::unique_ptr<XoDbEntity> entity;
        Look look;
    };

    Volo::ErrorStatus takeLooks();
    Volo::ErrorStatus takeLook(const Piece& piece) const;

    const XoDbEntity& m_source;
    XoDbObjectId m_owner;
    std::unique_ptr<Widths> m_widths;
    std::vector<Piece> m_pieces;
};

// Adds a single piece. Appends its id to `newPieces` if there is no owner.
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
