// Asks for a window and takes all objects of wanted classes that it crosses, also inside block references.
#pragma once

#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/jigs/Rectangle.h"

class ZelUiPrNestedEntCrossingSelect : public ZelUiPromptCorners {
public:
    struct Selected {
        bool isNested;
        XoGeMatrix3d toWorld;  // from the block that holds it
    };

    explicit ZelUiPrNestedEntCrossingSelect(XoRxClass* wantedClass);
    ZelUiPrNestedEntCrossingSelect(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage,
                                   XoRxClass* wantedClass);
    // The first corner is known, in the plane of the user's system.
    ZelUiPrNestedEntCrossingSelect(const ZelRmCString& message, const XoGePoint2d& firstCorner, XoRxClass* wantedClass);

    void addClass(XoRxClass* objectClass) { m_wantedClasses.add(objectClass); }
    void removeClass(XoRxClass* objectClass) { m_wantedClasses.remove(objectClass); }
    bool isWantedClass(XoDbObjectId id) const { return !m_wantedClasses.isEmpty() && m_wantedClasses.takes(id); }

    std::map<XoDbObjectId, Selected> selected;  // an object met twice keeps its first way

protected:
    void onRectangle() override;

private:
    ZelUiClassFilter m_wantedClasses;
};
