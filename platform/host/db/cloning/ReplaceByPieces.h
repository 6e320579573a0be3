#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;

// Replaces an entity by the pieces into which it was cut. The first piece takes over the entity's id, even if it is of
// another class, and with the id all that refers to the entity or is attached to it. The other pieces are appended to
// the entity's block and get copies of the attached data. Without pieces, the entity is erased.
//
// The entity must be closed, and the pieces not in a drawing yet. Appends the ids of the pieces to `ids` in order.
// After a failure the drawing is as it was.
Volo::ErrorStatus xodbReplaceByPieces(XoDbObjectId entity, std::vector<std::unique_ptr<XoDbEntity>> pieces,
                                      XoDbObjectIdArray* ids = nullptr);

// The same. The other pieces then lie directly above the first one, and not on top of all. A command that replaces many
// entities calls xodbTakePlacesOfOrigins once instead, since each change of the draw order stores all of it for undo.
Volo::ErrorStatus xodbReplaceInOrder(XoDbObjectId entity, std::vector<std::unique_ptr<XoDbEntity>> pieces,
                                     XoDbObjectIdArray* ids = nullptr);
