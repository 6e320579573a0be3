// A reference that shows another entity of the drawing, its source, at its own insertion point and rotation.
//
// One point of the source, the base point, appears at the insertion point. A product entity is shown in its own
// coordinates, so moving or turning it leaves its references where they are. A reference whose source is erased draws
// nothing.
#pragma once

#include "base/entity/AnchorableEntity.h"

class ZelDbEntRef : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbEntRef)

public:
    ZelDbEntRef() = default;
    explicit ZelDbEntRef(XoDbObjectId source);  // Has no source if setEntityId would refuse this one.

    XoDbObjectId entityId() const { return m_source; }
    // The base point becomes the location of a product entity, or the lowest corner of any other entity's extents.
    // Returns InvalidInput if the source is this reference, or a reference that leads back to it.
    Volo::ErrorStatus setEntityId(XoDbObjectId source);

    XoGePoint3d insertionPoint() const { return location(); }
    Volo::ErrorStatus setInsertionPoint(const XoGePoint3d& point) { return setLocation(point); }
    // Puts the reference exactly over its source, with `point` as both the base point and the insertion point.
    Volo::ErrorStatus placeOverSource(const XoGePoint3d& point);

    const wchar_t* layerKeyName() const override { return L"ENTREF"; }
    void draw(ZelStreamVolo& stream) override;
    bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const override;
    XoDbExtents anchoredExtents() const override;
    void relations(ZelRelations& out) const override;
    void follow(XoDbObjectId cause) override;

protected:
    void scaleSizes(double factor) override { m_baseOffset *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool leadsBackHere(XoDbObjectId source) const;
    void drawSource(ZelStreamVolo& stream) const;  // in own coordinates

    XoDbObjectId m_source;
    XoGeVector3d m_baseOffset;    // The base point in the source's own coordinates.
    int64_t m_sourceChanges = 0;  // It is filed, so that undoing a change of the source redraws the reference.
    mutable bool m_isDrawing = false;
};
