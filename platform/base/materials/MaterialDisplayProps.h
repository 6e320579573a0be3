// How a material looks, and the representation under which material definitions store that.
#pragma once

#include <array>

#include "base/display/DisplayObjects.h"
#include "base/display/DisplayProps.h"

struct ZelHatchSettings {
    enum Type : int32_t { kUserDefined = 0, kPredefined = 1 };

    int32_t type = kUserDefined;
    ZelRmCString patternName{};  // for predefined patterns
    double scale = 1;            // for predefined patterns
    double spacing = 1;          // for user-defined lines
    double angle = 0;
    bool isDouble = false;  // whether user-defined lines are drawn in two directions

    bool operator==(const ZelHatchSettings&) const = default;
};

class ZelMaterialDisplayProps : public ZelDbDispProps {
    XO_CLASS(ZelMaterialDisplayProps)

public:
    // Each has a look (ZelDbDispProps::look) and a hatch.
    enum Component : int { kSurfaceHatch = 1, kPlanOutline, kBodyOutline, kSection, kHiddenLines };
    // The sides of a body, named by the axes of its entity.
    enum Sides : int32_t { kTop = 1, kBottom = 2, kLeft = 4, kRight = 8, kFront = 16, kBack = 32, kAllSides = 63 };

    ZelMaterialDisplayProps();  // turns the surface hatch off
    void initFromDatabase(XoDbDatabase* db) override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

    const ZelHatchSettings& hatch(Component component) const { return m_hatches.at(component - kSurfaceHatch); }
    // Returns InvalidInput unless scale and spacing are above 0.
    Volo::ErrorStatus setHatch(Component component, const ZelHatchSettings& hatch);
    int32_t hatchedSides() const { return m_hatchedSides; }  // the sides on which the surface hatch is drawn
    Volo::ErrorStatus setHatchedSides(int32_t sides) { return assign(m_hatchedSides, sides); }

    // For sections: whether touching bodies of the material are merged, and whether its hidden lines are shown.
    bool mergeCommonMaterials() const { return m_mergesCommonMaterials; }
    Volo::ErrorStatus setMergeCommonMaterials(bool on) { return assign(m_mergesCommonMaterials, on); }
    bool showHidden() const { return m_showsHidden; }
    Volo::ErrorStatus setShowHidden(bool on) { return assign(m_showsHidden, on); }

    // The host material that bodies are rendered with. Returns KeyNotFound if there is none.
    Volo::ErrorStatus getRenderMaterialId(XoDbObjectId& id) const;
    Volo::ErrorStatus setRenderMaterialId(XoDbObjectId id);  // null clears it; WrongClass for an id of another class

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::array<ZelHatchSettings, kHiddenLines> m_hatches;
    int32_t m_hatchedSides = kAllSides;
    bool m_mergesCommonMaterials = false, m_showsHidden = false;
    XoDbObjectId m_renderMaterial;
};

class ZelDbDispRepMaterial : public ZelDbDispRep {
    XO_CLASS(ZelDbDispRepMaterial)

public:
    ZelDbDispRepMaterial() : ZelDbDispRep(L"ZelDbMaterialDef") {}
    std::unique_ptr<ZelDbDispProps> newDisplayProps() const override;
};

namespace Zel {

// Returns the first representation for materials in a display set, or null.
XoDbObjectId materialRepresentation(XoDbObjectId displaySet);
// Returns the ZelMaterialDisplayProps of a material, or the representation's defaults if the material has none. Returns
// null if the material or the representation cannot be opened.
XoDbObjectId materialDisplayProps(XoDbObjectId material, XoDbObjectId representation);

}  // namespace Zel
