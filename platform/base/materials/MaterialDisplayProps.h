// How a material looks, and the representation under which material definitions store that.
#pragma once

#include <array>

#include "base/display/DisplayObjects.h"
#include "base/display/DisplayProps.h"

struct ZelHatchSettings {
    enum Type : int32_t { kUserDefined = 0, kPredefined = 1 };

    int32_t type = kUserDefined;
    ZelRmCString patternName{};  // of a predefined pattern
    double scale = 1;            // of a predefined pattern
    double spacing = 1;          // of user-defined lines
    double angle = 0;
    bool isDouble = false;  // user-defined lines in two directions

    bool operator==(const ZelHatchSettings&) const = default;
};

class ZelMaterialDisplayProps : public ZelDbDispProps {
    XO_CLASS(ZelMaterialDisplayProps)

public:
    // Each has a look (ZelDbDispProps::look) and a hatch.
    enum Component : int { kSurfaceHatch = 1, kPlanOutline, kBodyOutline, kSection, kHiddenLines };
    // The sides of a body, by the axes of its entity.
    enum Sides : int32_t { kTop = 1, kBottom = 2, kLeft = 4, kRight = 8, kFront = 16, kBack = 32, kAllSides = 63 };

    ZelMaterialDisplayProps();  // the surface hatch is not shown
    void initFromDatabase(XoDbDatabase* db) override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

    const ZelHatchSettings& hatch(Component component) const { return m_hatches.at(component - kSurfaceHatch); }
    // Returns InvalidInput unless scale and spacing are above 0.
    Volo::ErrorStatus setHatch(Component component, const ZelHatchSettings& hatch);
    int32_t hatchedSides() const { return m_hatchedSides; }  // where the surface hatch is drawn
    Volo::ErrorStatus setHatchedSides(int32_t sides) { return assign(m_hatchedSides, sides); }

    // In sections: whether touching bodies of the material become one, and whether its hidden lines are shown.
    bool mergeCommonMaterials() const { return m_mergesCommonMaterials; }
    Volo::ErrorStatus setMergeCommonMaterials(bool on) { return assign(m_mergesCommonMaterials, on); }
    bool showHidden() const { return m_showsHidden; }
    Volo::ErrorStatus setShowHidden(bool on) { return assign(m_showsHidden, on); }

    // The host's material with which bodies are rendered; KeyNotFound if there is none.
    Volo::ErrorStatus getRenderMaterialId(XoDbObjectId& id) const;
    Volo::ErrorStatus setRenderMaterialId(XoDbObjectId id);  // null clears it; WrongClass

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

// Returns the first representation that a display set holds for materials; null if it has none.
XoDbObjectId materialRepresentation(XoDbObjectId displaySet);
// Returns the ZelMaterialDisplayProps of a material, or the representation's defaults if the material has none of its
// own. Null if the material or the representation cannot be opened.
XoDbObjectId materialDisplayProps(XoDbObjectId material, XoDbObjectId representation);

}  // namespace Zel
