#pragma once

#include "base/entity/AnchorableEntity.h"

// The container entity of the base extension. It refers to other entities and draws them at their own positions.
class ZelDbHolder : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbHolder)

public:
    void heldIds(XoDbObjectIdArray& ids) const { ids.append(m_held); }  // appends to `ids`
    Volo::ErrorStatus setHeldIds(const XoDbObjectIdArray& ids);         // two holders can contain each other
    void redraw() const;

    void draw(ZelStreamVolo& stream) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_held;
    bool m_isDrawing = false;
};
