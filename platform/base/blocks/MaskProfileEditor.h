// Edits the profile of a mask's definition in place, at one reference.
//
// The component lies on the reference and has its size. If the reference has unequal scale factors, the arcs of the
// shape are shown as arcs of equal height. Moving the component relative to the reference moves the shape within the
// definition. Moving or scaling only the reference during the edit does not change the definition.
#pragma once

#include "base/inplace/InplaceEditor.h"

class ZelDbMaskProfileEditor : public ZelDbInplaceEditor {
    XO_CLASS(ZelDbMaskProfileEditor)

public:
    // Makes no component for a definition without a profile.
    Volo::ErrorStatus makeComponents(ZelDbEntity& parent) override;
    // Returns WasErased for a component that was erased without being taken, and InvalidInput if it was tilted so that
    // its shape does not fit the reference's plane.
    Volo::ErrorStatus commit(XoDbObject* data) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // These are taken from the reference at the start, because the user can change the reference during the edit.
    XoDbObjectId m_definition;
    XoGeMatrix3d m_startFrame;
    XoGeScale3d m_editingScale;  // from the definition to the component
};
