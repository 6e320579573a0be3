// Edits the profile of a mask's definition in place, at one reference.
//
// The component lies on the reference. It has the reference's size if that is scaled evenly, and otherwise the size of
// the definition, because arcs could not be shown. The definition gets the shape that the user sees on the reference
// at the commit, also if the component or the reference was moved meanwhile.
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
    XoDbObjectId m_definition;  // the reference may be given another one during the edit
};
