#pragma once

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

// The draw order of a block's entities, in its extension dictionary under "VOLO_SORTENTS". Only moved ones are listed.
class XoDbSortentsTable : public XoDbObject {
    XO_CLASS(XoDbSortentsTable)

public:
    XoDbObjectId blockId() const { return m_block; }
    Volo::ErrorStatus setBlockId(XoDbObjectId block);
    // The given ones keep their order among each other. InvalidInput for an entity of another block.
    Volo::ErrorStatus moveToTop(const XoDbObjectIdArray& ids);
    Volo::ErrorStatus moveToBottom(const XoDbObjectIdArray& ids);
    // All live entities, from the bottom up.
    Volo::ErrorStatus getFullDrawOrder(XoDbObjectIdArray& ids) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus move(const XoDbObjectIdArray& ids, bool toTop);

    XoDbObjectId m_block;
    XoDbObjectIdArray m_bottom, m_top;  // from the bottom up
};

inline constexpr wchar_t kXoDbSortentsKey[] = L"VOLO_SORTENTS";
