// Called only by other modules.
// Asks for a window and selects all objects of the wanted classes that are inside it or cross it, including those
// inside block references.
#pragma once

#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/jigs/Rectangle.h"

class ZelUiPrNestedEntCrossingSelect : public ZelUiPromptCorners {
public:
    struct Selected {
        bool isNested;
        XoGeMatrix3d toWorld;  // from the block that contains the object
    };

    explicit ZelUiPrNestedEntCrossingSelect(XoRxClass* wantedClass);
    ZelUiPrNestedEntCrossingSelect(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage,
                                   XoRxClass* wantedClass);
    // Only asks for the second corner. The first one is given in the UCS plane.
    ZelUiPrNestedEntCrossingSelect(const ZelRmCString& message, const XoGePoint2d& firstCorner, XoRxClass* wantedClass);

    void addClass(XoRxClass* objectClass) { m_wantedClasses.add(objectClass); }
    void removeClass(XoRxClass* objectClass) { m_wantedClasses.remove(objectClass); }
    bool isWantedClass(XoDbObjectId id) const { return !m_wantedClasses.isEmpty() && m_wantedClasses.takes(id); }

    std::map<XoDbObjectId, Selected> selected;  // if an object is found twice, the first transform counts

protected:
    void onRectangle() override;

private:
    ZelUiClassFilter m_wantedClasses;
};
