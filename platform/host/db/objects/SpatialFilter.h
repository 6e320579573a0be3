// Clip boundaries of block references. They are stored and copied, but the host draws references without clipping.
#pragma once

#include <vector>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

class XoDbBlockReference;

class XoDbSpatialFilter : public XoDbObject {
    XO_CLASS(XoDbSpatialFilter)

public:
    struct Definition {
        std::vector<XoGePoint2d> points;  // two points are corners of a rectangle
        XoGeVector3d normal{0, 0, 1};
        double elevation = 0;
        double frontClip = kXoGeEndless, backClip = kXoGeEndless;  // no clipping by default
        bool isEnabled = true;
    };
    const Definition& definition() const { return m_definition; }
    Volo::ErrorStatus setDefinition(const Definition& definition);  // needs at least two points

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Definition m_definition;
};

struct XoDbIndexFilterManager {
    // Returns KeyNotFound if the reference has no filter of this class.
    static Volo::ErrorStatus getFilter(const XoDbBlockReference* reference, const XoRxClass* filterClass,
                                       XoDb::OpenMode mode, XoDbObject*& filter);
    // Adds the filter to the drawing and leaves it open for write. Replaces an existing filter of the same class.
    static Volo::ErrorStatus addFilter(XoDbBlockReference* reference, XoDbObject* filter);
    static Volo::ErrorStatus removeFilter(XoDbBlockReference* reference, const XoRxClass* filterClass);
};
