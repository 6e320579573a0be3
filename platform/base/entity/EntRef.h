// An entity reference shows another entity of the drawing, its source, at a second position and rotation.
//
// The base point of the source appears at the reference's insertion point. A product entity is shown in its own
// coordinates, so its references don't follow when it is moved or rotated. Those of any other entity follow only a
// rotation. If an open curve is stretched, the base point moves with the end that it is nearer to. If the source is
// erased, the reference draws nothing.
#pragma once

#include <functional>

#include "base/entity/AnchorableEntity.h"

class ZelDbEntRef : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbEntRef)

public:
    ZelDbEntRef() = default;
    explicit ZelDbEntRef(XoDbObjectId source);  // has no source if setEntityId rejects this one

    XoDbObjectId entityId() const { return m_source; }
    // The base point becomes the location of a product entity, or the lowest corner of any other entity's extents.
    // Returns InvalidInput if the source is this reference or another one that leads back to it.
    Volo::ErrorStatus setEntityId(XoDbObjectId source);

    XoGePoint3d insertionPoint() const { return location(); }
    Volo::ErrorStatus setInsertionPoint(const XoGePoint3d& point) { return setLocation(point); }
    // Places the reference exactly over its source, with `point` as both the base point and the insertion point.
    Volo::ErrorStatus placeOverSource(const XoGePoint3d& point);

    // The transform from the place of the source to where the reference shows it, in world coordinates.
    XoGeMatrix3d sourceToShown() const;
    // Keeps the picture where it was, also if the source now begins elsewhere or is of another class. Takes what
    // sourceToShown returned before that change.
    Volo::ErrorStatus keepShown(const XoGeMatrix3d& sourceToShown);

    // Call this after the reference and its source were both transformed by the matrix, if it shows a plain entity,
    // directly or through other references. The picture would otherwise be turned twice. `hasScaledSizes` says whether
    // the sizes of the reference were scaled too.
    Volo::ErrorStatus transformedWithSource(const XoGeMatrix3d& matrix, bool hasScaledSizes);

    const wchar_t* layerKeyName() const override { return L"ENTREF"; }
    void draw(ZelStreamVolo& stream) override;
    bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const override;
    XoDbExtents anchoredExtents() const override;
    void relations(ZelRelations& out) const override;
    void neededEntities(XoDbObjectIdArray& ids) const override { ids.append(m_source); }
    void follow(XoDbObjectId cause) override;

protected:
    void scaleSizes(double factor) override { m_baseOffset *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool leadsBackHere(XoDbObjectId source) const;
    XoGeMatrix3d sourceToOwn(const XoDbEntity& source) const;
    void drawSource(ZelStreamVolo& stream) const;  // in own coordinates
    void setBasePoint(const XoDbEntity& source, const XoGePoint3d& point);

    XoDbObjectId m_source;
    XoGeVector3d m_baseOffset;  // the base point in the source's own coordinates
    // Undoes the rotation that a plain source has made together with this reference, for which the reference turns
    // already.
    XoGeMatrix3d m_turnBack;
    bool m_isBaseAtEnd = false;   // whether these coordinates start at the end of an open curve
    int64_t m_sourceChanges = 0;  // filed, so that undoing a change of the source also redraws the reference
    mutable bool m_isDrawing = false;
};

namespace Zel {

// Calls transformedWithSource for the entity references in the list that need it.
void keepShownEntities(const XoDbObjectIdArray& transformed, const XoGeMatrix3d& matrix, bool hasScaledSizes,
                       const std::function<bool(XoDbObjectId)>& isTransformed);

}  // namespace Zel
