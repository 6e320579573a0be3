// The base of the entities that show a definition at a place: multi-view blocks and masks. The definition is the
// entity's style. The scale factors apply along the entity's own axes, and a change of units leaves them alone because
// it scales the definition.
#pragma once

#include "base/entity/AnchorableEntity.h"

class ZelDbBlockRef : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbBlockRef)

public:
    XoDbObjectId blockRefDefinitionId() const { return styleId(); }
    Volo::ErrorStatus setDefinition(XoDbObjectId definition) { return setStyleId(definition); }

    double blockRefRotation() const { return rotation(); }
    Volo::ErrorStatus blockRefSetRotation(double angle) { return setRotation(angle); }

    const XoGeScale3d& blockRefScale() const { return m_scale; }
    // A negative factor mirrors. Returns InvalidInput for a factor that is zero or not finite.
    Volo::ErrorStatus blockRefSetScale(const XoGeScale3d& scale);

    XoGeMatrix3d placementTransform() const override { return XoGeMatrix3d::scaling(m_scale); }
    XoGeMatrix3d definitionToWorld() const { return localToWorld() * placementTransform(); }
    Volo::ErrorStatus fitToSize(const XoGeVector3d& size) override;  // by changing the scale factors

protected:
    void scaleWithoutDefinition(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeScale3d m_scale;
};

namespace Zel {

// Returns null unless all the objects are block references with the same definition.
XoDbObjectId commonDefinition(const XoDbObjectIdArray& references);

}  // namespace Zel
