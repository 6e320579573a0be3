#pragma once

#include <functional>
#include <unordered_map>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

class XoDbBlockTableRecord;

// The draw order of a block's entities. It is stored in the block's extension dictionary under kXoDbSortentsKey, and
// lists only the entities that were moved to the top or bottom.
class XoDbSortentsTable : public XoDbObject {
    XO_CLASS(XoDbSortentsTable)

public:
    XoDbObjectId blockId() const { return m_block; }
    Volo::ErrorStatus setBlockId(XoDbObjectId block);
    // The moved entities keep their order among each other. Returns InvalidInput for an entity of another block.
    Volo::ErrorStatus moveToTop(const XoDbObjectIdArray& ids);
    Volo::ErrorStatus moveToBottom(const XoDbObjectIdArray& ids);
    // Puts these entities below all others, in the given order. Returns InvalidInput for an entity of another block.
    Volo::ErrorStatus setOrder(const XoDbObjectIdArray& ids);
    // Puts one or more new entities directly above another one. Returns InvalidInput for an entity of another block.
    Volo::ErrorStatus insertAbove(XoDbObjectId lower, const XoDbObjectIdArray& ids);
    // The entities that stay above all new ones, from bottom to top; some can be erased.
    const XoDbObjectIdArray& movedToTop() const { return m_top; }
    // Returns all entities from bottom to top.
    Volo::ErrorStatus getFullDrawOrder(XoDbObjectIdArray& ids, bool skipErased = true) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool ownsAll(const XoDbObjectIdArray& ids) const;
    Volo::ErrorStatus move(const XoDbObjectIdArray& ids, bool toTop);

    XoDbObjectId m_block;
    XoDbObjectIdArray m_bottom, m_top;  // both from bottom to top
};

inline constexpr wchar_t kXoDbSortentsKey[] = L"VOLO_SORTENTS";

const XoDbSortentsTable* xodbDrawOrderTable(const XoDbBlockTableRecord& block);  // null if it has none
// Returns the block's entities from bottom to top, also if it has no such table.
XoDbObjectIdArray xodbDrawOrder(const XoDbBlockTableRecord& block, bool skipErased = true);

// For each new entity, the one from which it was made.
using XoDbOrigins = std::unordered_map<XoDbObjectId, XoDbObjectId>;
// Call this after new entities have replaced others, since they lie on top of all. Gives them the places that their
// origins had in the draw order `former`. Entities without a place there stay on top. `isLeftOut` returns true for
// entities whose place doesn't matter.
Volo::ErrorStatus xodbTakePlacesOfOrigins(XoDbObjectId block, const XoDbObjectIdArray& former,
                                          const XoDbOrigins& origins,
                                          const std::function<bool(XoDbObjectId)>& isLeftOut = {});
