// The results of generating a section: the common base class, and the 3D result that contains the cut model.
#pragma once

#include "base/entity/DbEntity.h"
#include "base/sections/SectionItem.h"

class ZelDbSectionResult : public ZelDbEntity {
    XO_CLASS(ZelDbSectionResult)

public:
    XoDbObjectId sourceId() const { return m_source; }  // null if the result no longer has a source
    Volo::ErrorStatus setSourceId(XoDbObjectId source) { return assign(m_source, source); }

    void relations(ZelRelations& out) const override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_source;
};

// Initially, its own coordinates are the world coordinates, in which the items were collected.
class ZelDbSection3dResult : public ZelDbSectionResult {
    XO_CLASS(ZelDbSection3dResult)

public:
    ZelDbSection3dResult();  // not inline, like that of ZelDbProfileDef

    const std::vector<ZelSectionItem>& items() const { return *m_items; }
    Volo::ErrorStatus setItems(ZelSectionItems items);  // their ids must belong to the result's drawing

    XoGeMatrix3d placementTransform() const override { return XoGeMatrix3d::scaling(m_scale); }
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    bool offersFaces() const override { return true; }

protected:
    void scaleSizes(double factor) override { m_scale *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const std::vector<ZelSectionItem>> m_items = std::make_shared<std::vector<ZelSectionItem>>();
    double m_scale = 1;
};
