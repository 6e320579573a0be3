// A placed mask. It draws the outline and the additional graphics of its definition, and hides the lines and arcs of
// the objects that it is attached to.
#pragma once

#include "base/blocks/BlockRef.h"
#include "base/display/Masking.h"

class ZelDbMaskBlockRef : public ZelDbBlockRef {
    XO_CLASS(ZelDbMaskBlockRef)

public:
    Volo::ErrorStatus setStyleId(XoDbObjectId definition) override;  // WrongClass unless it is a mask definition
    const wchar_t* styleDictionaryKey() const override;
    const wchar_t* layerKeyName() const override { return L"MASKBLOCK"; }
    XoGuid automationClass() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
};

// Attaches a mask to the object that holds this override, for one of the object's display representations.
class ZelOverrideMaskBlock : public ZelMaskingOverride {
    XO_CLASS(ZelOverrideMaskBlock)

public:
    ZelOverrideMaskBlock() = default;
    ZelOverrideMaskBlock(XoDbObjectId mask, XoDbObjectId view) : m_mask(mask), m_view(view) {}

    XoDbObjectId maskId() const { return m_mask; }
    XoDbObjectId viewId() const { return m_view; }  // the display representation

    std::optional<ZelMaskArea> maskArea(XoDbObjectId representation) const override;
    void relations(ZelRelations& out) const override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_mask, m_view;
};

namespace Zel {

// Both need the object open for write.
// Returns AlreadyThere if the mask is attached for that view, and InvalidInput if it is the object itself.
Volo::ErrorStatus attachMask(ZelDbEntity& object, XoDbObjectId mask, XoDbObjectId view);
int detachMask(ZelDbEntity& object, XoDbObjectId mask);  // for all views; returns the number of attachments removed

}  // namespace Zel
