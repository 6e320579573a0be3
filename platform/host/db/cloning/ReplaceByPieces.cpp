/*
 * Swaps an entity for its pieces in one step that succeeds or fails as a whole. The entity's own
 * object becomes the first piece, which keeps its id, and the others are appended to the same
 * block with their own copies of the dictionary data. The variant that keeps the draw order runs
 * this first and then sorts the new pieces, for which it needs their ids.
 */
#include "host/db/cloning/ReplaceByPieces.h"

#include "host/db/AllOrNothing.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/cloning/RelinkCopies.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

namespace {

using Pieces = std::vector<std::unique_ptr<XoDbEntity>>;

ErrorStatus becomeFirstPiece(XoDbObjectId id, Pieces& pieces) {
    {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        if (!entity || pieces.empty())
            return entity ? entity->erase() : entity.status();
        const XoGeMatrix3d frame = entity->frame();
        // Runs while the entity still has its own data, before the first piece takes its place.
        // The other pieces get data and frame here too, and are appended later.
        for (const auto& piece : pieces) {
            XoDbObjectAccess::copyAttachedData(*entity, *piece);
            piece->setFrame(frame);
        }
        if (pieces.front()->isA() == entity->isA())
            return entity->copyFrom(pieces.front().get());
    }
    // Reached only for a piece of another class, which can't be copied into the existing object.
    // The scope above has closed the entity by now.
    return XoDbObjectAccess::handOver(id, pieces.front());
}

ErrorStatus appendPiece(XoDbObjectId original, XoDbObjectId blockId, std::unique_ptr<XoDbEntity> piece,
                        XoDbObjectId& id) {
    {
        const XoDbOpened<XoDbBlockTableRecord> block(blockId, XoDb::OpenMode::ForWrite);
        if (const ErrorStatus status = block ? block->append(piece.get(), id) : block.status();
            status != ErrorStatus::Ok)
            return status;
        // Ownership is given up only after the append succeeded; on the early return above, the
        // piece is still deleted here. The block is closed before dictionary data is copied.
        piece.release()->close();
    }
    XoDbIdMapping mapping;
    mapping.assign({original, id});
    return xodbCopyExtensionDictionary(original, id, mapping);
}

// Reactors that keep objects anchored to a curve need this order: the curve is changed once, into its first piece, and
// then the others are appended.
ErrorStatus replace(XoDbObjectId entity, Pieces pieces, XoDbObjectIdArray& ids) {
    const XoDbObject* const present = XoDbObjectAccess::peek(entity);
    // Read before the entity is changed, as the later pieces need the block.
    const XoDbObjectId block = present ? present->ownerId() : XoDbObjectId();
    ErrorStatus status = becomeFirstPiece(entity, pieces);
    for (size_t i = 0; i < pieces.size() && status == ErrorStatus::Ok; ++i) {
        XoDbObjectId id = entity;
        // Piece 0 already lives under the entity's id, so only its id is recorded.
        if (i > 0)
            status = appendPiece(entity, block, std::move(pieces[i]), id);
        ids.append(id);
    }
    xodbTakePlaceInEdits(ids, {entity});
    return status;
}

// The first piece has the place of the whole, and the new ones lie on top of all.
ErrorStatus putAboveFirst(const XoDbObjectIdArray& pieces) {
    const XoDbObjectId first = pieces.front();
    XoDbOrigins origins;
    for (const XoDbObjectId piece : pieces)
        origins[piece] = first;
    xodbTakeDrawOrderInEdits(origins);
    const XoDbOpened<XoDbBlockTableRecord> block(XoDbObjectAccess::peek(first)->ownerId(), XoDb::OpenMode::ForWrite);
    if (!block)
        return block.status();
    const XoDbObjectIdArray all = block->entityIds(/*skipErased=*/false);
    // If the whole was last of 10 entities and became 3 pieces, the block now lists 12, and index
    // 12 - 3 = 9 holds the first piece. The others follow it directly, so no table is needed. An
    // existing table can order things differently, hence the first test.
    if (!xodbDrawOrderTable(*block) && all[all.size() - pieces.size()] == first)
        return ErrorStatus::Ok;  // The whole was on top.
    XoDbSortentsTable* table = nullptr;
    ErrorStatus status = block->openDrawOrder(table, XoDb::OpenMode::ForWrite, true);
    if (status != ErrorStatus::Ok)
        return status;
    status = table->insertAbove(first, {pieces.begin() + 1, pieces.end()});
    table->close();
    return status;
}

}  // namespace

ErrorStatus xodbReplaceByPieces(XoDbObjectId entity, Pieces pieces, XoDbObjectIdArray* ids) {
    XoDbDatabase* const drawing = entity.database();
    if (!drawing)
        return ErrorStatus::NullObjectId;
    // Collected apart, so that the caller's list gets no ids of pieces that were rolled back.
    XoDbObjectIdArray replaced;
    const ErrorStatus status = xodbAllOrNothing(*drawing, [&] { return replace(entity, std::move(pieces), replaced); });
    if (status == ErrorStatus::Ok && ids)
        ids->append(replaced);
    return status;
}

ErrorStatus xodbReplaceInOrder(XoDbObjectId entity, Pieces pieces, XoDbObjectIdArray* ids) {
    XoDbObjectIdArray made;
    const ErrorStatus status = xodbReplaceByPieces(entity, std::move(pieces), &made);
    if (status != ErrorStatus::Ok)
        return status;
    if (ids)
        ids->append(made);
    // Zero or one piece leaves nothing to sort, and putAboveFirst() relies on there being a first
    // one.
    return made.length() > 1 ? putAboveFirst(made) : ErrorStatus::Ok;
}
