#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"

// A face, edge or vertex of an entity.
struct XoDbSubentId {
    enum Type : int { kNone = 0, kFace = 1, kEdge = 2, kVertex = 3 };
    int type = kNone;
    int64_t index = 0;

    bool isNull() const { return type == kNone; }
    bool operator==(const XoDbSubentId&) const = default;
};

// The path through nested block references to an entity, and optionally to a part of it.
class XoDbFullSubentPath {
public:
    XoDbObjectIdArray objectIds;  // the outermost reference first, the entity last
    XoDbSubentId subentId;

    XoDbObjectId entityId() const { return objectIds.empty() ? XoDbObjectId() : objectIds.back(); }
    bool operator==(const XoDbFullSubentPath&) const = default;
};
