// A reference to a multi-view block definition. It shows the view blocks that suit the display representation and the
// direction of view, each with an offset and attributes of its own. It can be annotative, with an offset for each
// scale.
#pragma once

#include "base/blocks/BlockRef.h"
#include "base/blocks/ViewBlockRef.h"
#include "base/display/DisplayObjects.h"

// The general representation, and the parent of every representation of multi-view blocks.
class ZelDbDispRepMvBlockRef : public ZelDbDispRep {
    XO_CLASS(ZelDbDispRepMvBlockRef)

public:
    explicit ZelDbDispRepMvBlockRef(View view = View::Plan) : ZelDbDispRep(L"ZelDbMvBlockRef", view) {}
};

class ZelDbDispRepMvBlockRefModel : public ZelDbDispRepMvBlockRef {
    XO_CLASS(ZelDbDispRepMvBlockRefModel)

public:
    ZelDbDispRepMvBlockRefModel() : ZelDbDispRepMvBlockRef(View::Model) {}
};

class ZelDbMvBlockRef : public ZelDbBlockRef {
    XO_CLASS(ZelDbMvBlockRef)

public:
    // Also updates the reference from the new definition. Texts that the user has entered are kept; the others come
    // from the new definition. The reference becomes annotative if one of the view blocks is.
    Volo::ErrorStatus setStyleId(XoDbObjectId definition) override;
    // Rebuilds the view block references and their attributes. The attributes of new view blocks get the texts that
    // those of replaced ones had for the same tags. Returns NotApplicable without a definition.
    Volo::ErrorStatus updateFromDefinition(const ZelAttributeUpdate& update = {});
    bool hasAllAttributes() const;  // false until it is updated after its definition got view blocks that have some

    // --- View blocks, by the id of their block ---
    const std::vector<ZelViewBlockRef>& viewBlockRefs() const { return m_viewBlocks; }
    const ZelViewBlockRef* viewBlockRef(XoDbObjectId block) const;  // null for one added since the last update
    XoGeVector3d viewBlockOffset(XoDbObjectId block) const;         // a world vector
    Volo::ErrorStatus setViewBlockOffset(XoDbObjectId block, const XoGeVector3d& offset);  // NotThere
    XoGeMatrix3d viewBlockToWorld(XoDbObjectId block) const;  // the matrix that draws the block and its attributes
    // The blocks that the current display configuration shows from that direction, each once.
    XoDbObjectIdArray shownViewBlocks(const XoGeVector3d& toViewer) const;

    // --- Attributes, in the coordinates of their view block ---
    const ZelMvBlockAttribute* attribute(XoDbObjectId block, int index) const;  // null without it
    // Marks the reference as changed. Returns null if it is not writable or has no such attribute.
    XoDbAttribute* writableAttribute(XoDbObjectId block, int index);
    void forEachAttribute(const std::function<void(const XoDbAttribute&)>& visit) const;
    Volo::ErrorStatus changeAttributes(const std::function<void(XoDbAttribute&)>& change);

    // --- Sizes ---
    // Converts from the units of the drawing that the definition came from. It multiplies the scale factors.
    double unitFactor() const { return m_unitFactor; }
    Volo::ErrorStatus setUnitFactor(double factor);  // InvalidInput unless above 0

    // --- Annotation scales ---
    bool isAnnotative() const { return m_scales.isAnnotative(); }
    int scaleCount() const { return static_cast<int>(m_scales.entries().size()); }
    XoDbObjectId currentScaleId() const;  // null unless it is annotative and has the current scale
    XoGeVector3d scaleOffset() const { return m_scales.offset(*this); }  // a world vector
    Volo::ErrorStatus setScaleOffset(const XoGeVector3d& offset);        // NotApplicable without a current scale
    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

    // Whether an attribute has a tag of the form "Definition:Property". With `anchorSuffices` a tag anchor also counts.
    bool isScheduleTag(bool anchorSuffices) const;

    const wchar_t* styleDictionaryKey() const override;
    const wchar_t* layerKeyName() const override { return L"MVBLOCK"; }
    XoGuid automationClass() const override;
    XoGeMatrix3d placementTransform() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const override;  // of the plan view
    // The box around all view blocks. Attributes and offsets are left out, so editing them never shifts the reference.
    XoDbExtents anchoredExtents() const override;
    // Fields can make the texts of its attributes. They are named after the tags.
    XoRxObject* subQueryX(const XoRxClass* protocol) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    void scaleSizes(double factor) override;
    void scaleWithoutDefinition(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeMatrix3d sizeTransform() const;  // the placement without the offset of the annotation scale
    XoGeMatrix3d viewBlockToDefinition(XoDbObjectId block) const;
    void drawViewBlocks(XoDbObjectId representation, ZelStreamVolo& stream) const;
    void transformScaleOffsets(const XoGeMatrix3d& matrix);

    std::vector<ZelViewBlockRef> m_viewBlocks;
    PerScaleData m_scales;
    double m_unitFactor = 1;
};

namespace Zel {

// The representations of multi-view blocks. The drawing gets its standard display records if it has none.
XoDbObjectIdArray mvBlockRepresentations(XoDbDatabase* db);
// The one of exactly this class, such as ZelDbDispRepMvBlockRef.
XoDbObjectId mvBlockRepresentation(XoDbDatabase* db, const XoRxClass* representationClass);

// The drawing's ATTMODE.
enum class AttributeMode : int { None = 0, Visible = 1, All = 2 };
AttributeMode attributeMode(const XoDbDatabase* db);
bool isAttributeShown(const XoDbAttribute& attribute, AttributeMode mode);

}  // namespace Zel
