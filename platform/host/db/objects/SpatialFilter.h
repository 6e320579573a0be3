// Clips of block references: stored and copied, not applied to drawing.
#pragma once

#include <vector>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

class XoDbBlockReference;

class XoDbSpatialFilter : public XoDbObject {
    XO_CLASS(XoDbSpatialFilter)

public:
    struct Definition {
        std::vector<XoGePoint2d> points;  // two are the corners of a rectangle
        XoGeVector3d normal{0, 0, 1};
        double elevation = 0;
        double frontClip = kXoGeEndless, backClip = kXoGeEndless;  // at first none
        bool isEnabled = true;
    };
    const Definition& definition() const { return m_definition; }
    Volo::ErrorStatus setDefinition(const Definition& definition);  // InvalidInput below two points

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Definition m_definition;
};

struct XoDbIndexFilterManager {
    // KeyNotFound without one.
    static Volo::ErrorStatus getFilter(const XoDbBlockReference* reference, const XoRxClass* filterClass,
                                       XoDb::OpenMode mode, XoDbObject*& filter);
    // The filter enters the drawing and stays open for write; an earlier one of its class goes.
    static Volo::ErrorStatus addFilter(XoDbBlockReference* reference, XoDbObject* filter);
    static Volo::ErrorStatus removeFilter(XoDbBlockReference* reference, const XoRxClass* filterClass);
};
