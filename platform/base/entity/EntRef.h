// An entity reference shows another entity of the drawing, its source, at a second position and rotation.
//
// The base point of the source appears at the reference's insertion point. The source is shown in its own coordinates,
// so its references don't follow when it is moved or rotated. If an open curve is stretched, the base point moves with
// the end that it is nearer to. If the source is erased, the reference draws nothing.
#pragma once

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

    // Earlier versions showed a plain source along the axes of the world. Call this when such a drawing has been read,
    // before anything in it is transformed.
    void adoptSourceFrame();

    const wchar_t* layerKeyName() const override { return L"ENTREF"; }
    void draw(ZelStreamVolo& stream) override;
    bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const override;
    XoDbExtents anchoredExtents() const override;
    void relations(ZelRelations& out) const override;
    void neededEntities(XoDbObjectIdArray& ids) const override { ids.append(m_source); }
    void follow(XoDbObjectId cause) override;

protected:
    void scaleSizes(double factor) override;
    void scaleWithoutDefinition(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool leadsBackHere(XoDbObjectId source) const;
    XoGeMatrix3d sourceToOwn(const XoDbEntity& source) const;
    XoGeMatrix3d frameOf(const XoDbEntity& source) const;
    double scaleOf(const XoDbEntity& source) const;
    void drawSource(ZelStreamVolo& stream) const;  // in own coordinates
    void setBasePoint(const XoDbEntity& source, const XoGePoint3d& point);

    XoDbObjectId m_source;
    XoGeVector3d m_baseOffset;     // the base point in the source's own coordinates
    XoGeMatrix3d m_sourceAxes;     // those of a plain source when it was chosen, so that it is shown as it was then
    bool m_isBaseAtEnd = false;    // whether these coordinates start at the end of an open curve
    int64_t m_sourceChanges = 0;   // filed, so that undoing a change of the source also redraws the reference
    bool m_usesWorldAxes = false;  // see adoptSourceFrame
    mutable bool m_isDrawing = false;
};
