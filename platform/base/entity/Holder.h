#pragma once

#include "base/entity/AnchorableEntity.h"

// The container of the base extension: it holds other objects by their ids and shows them where they are.
class ZelDbHolder : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbHolder)

public:
    void heldIds(XoDbObjectIdArray& ids) const { ids.append(m_held); }  // appended
    Volo::ErrorStatus setHeldIds(const XoDbObjectIdArray& ids);         // holders may hold one another
    void redraw() const;                                                // asks the host to draw it again

    void draw(ZelStreamVolo& stream) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_held;
    bool m_isDrawing = false;
};
