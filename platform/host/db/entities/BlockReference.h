#pragma once

#include "host/db/entities/OwnedEntities.h"
#include "host/db/objects/AnnotationScales.h"

class XoDbAttribute;

// Shows the contents of a block at another place.
class XoDbBlockReference : public XoDbEntity {
    XO_CLASS(XoDbBlockReference)

public:
    XoDbBlockReference() = default;
    XoDbBlockReference(const XoGePoint3d& position, XoDbObjectId block);

    XoDbObjectId blockTableRecord() const { return m_block; }
    // Returns BlockInsideItself if the reference is part of that block, directly or through other blocks.
    Volo::ErrorStatus setBlockTableRecord(XoDbObjectId block);
    const XoGePoint3d& position() const { return m_position; }
    Volo::ErrorStatus setPosition(const XoGePoint3d& position);
    double rotation() const { return m_rotation; }  // from the X axis of the plane's coordinate system
    Volo::ErrorStatus setRotation(double rotation);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    const XoGeScale3d& scaleFactors() const { return m_scale; }
    Volo::ErrorStatus setScaleFactors(const XoGeScale3d& factors);  // returns InvalidInput if one is 0

    // The transform from the block's coordinates to those of the owner: it subtracts the block's origin, scales,
    // rotates, turns Z to the normal and moves to the position. If the reference is annotative, it depends on the
    // current scale.
    XoGeMatrix3d blockTransform() const;
    Volo::ErrorStatus setBlockTransform(const XoGeMatrix3d& matrix);  // InvalidInput if the axes aren't perpendicular

    // Takes ownership of the attribute, whose coordinates are those of the reference's owner. If the reference is in a
    // drawing, the attribute stays open for write.
    Volo::ErrorStatus appendAttribute(XoDbAttribute* attribute, XoDbObjectId* id = nullptr);
    int attributeCount() const { return m_attributes.count(); }
    const XoDbObjectIdArray& attributeIds() const { return m_attributes.ids(); }  // empty outside a drawing
    XoDbObjectId sequenceEndId() const { return m_attributes.sequenceEndId(); }
    void forEachAttribute(XoDb::OpenMode mode, const std::function<void(XoDbAttribute&)>& call) const;

    bool isDynamic() const { return m_isDynamic; }
    Volo::ErrorStatus setDynamic(bool isDynamic);
    Volo::ErrorStatus convertToStatic() { return setDynamic(false); }

    // Appends copies of the block's entities where the reference shows them. These include the attribute definitions,
    // but not the reference's attributes. After a failure there are no new pieces.
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;
    // Also appends for each piece the entity of the block that it is a copy of, or null if it is only a part of one.
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces, XoDbObjectIdArray& originals) const;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;  // the position and the directions of the axes
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;
    XoRxObject* clone() const override;  // includes the attributes
    XoDbObjectId shownBlockId() const override { return m_block; }
    XoDbObjectIdArray subentityIds() const override { return m_attributes.idsWithEnd(); }

    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

protected:
    std::optional<XoGeMatrix3d> ownFrame() const override { return blockTransform(); }
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;  // NeedsOtherClass if it would be skewed
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    uint32_t subSetAttributes(XoGiTraits* traits) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void subAppended() override { m_attributes.placeIn(*this); }
    void forEachSubentity(const std::function<void(XoDbEntity&)>& call) override;

private:
    XoGeMatrix3d placement() const;
    Volo::ErrorStatus setPlacement(const XoGeMatrix3d& matrix, const XoGeScale3d& signs);

    XoGePoint3d m_position;
    XoGeVector3d m_normal{0, 0, 1};
    XoGeScale3d m_scale;
    double m_rotation = 0;
    XoDbObjectId m_block;
    XoDbOwnedEntities m_attributes;
    bool m_isDynamic = false;
    PerScaleData m_scales;
};
