// Dimensions shown while something is dragged, into which values can be typed.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "system/text/Arrays.h"

class XoDbDimension;
class XoRxObject;

// One dimension. Always held by shared pointer: it outlives the objects that made it, which clear the last two members.
struct XoEdDimData {
    enum Flags : uint32_t { kEditable = 1, kHidden = 2, kFocal = 4, kHiddenWhileZero = 8 };

    XoEdDimData();
    ~XoEdDimData();

    bool isShown() const;
    bool isEditable() const { return (flags & kEditable) != 0; }

    std::unique_ptr<XoDbDimension> dimension;  // aligned, rotated or three-point angular; in no drawing
    uint32_t flags = 0;
    XoDbObjectId object;
    XoRxObject* handler = nullptr;
    XoRxObject* editDimension = nullptr;
};
using XoEdDimDataArray = XoArray<std::shared_ptr<XoEdDimData>>;

// Which dimension typed values go to: the first shown, editable, focal one, else the first shown, editable one. It is
// found anew when flags change.
class XoEdDimFocus {
public:
    std::shared_ptr<XoEdDimData> find(const XoEdDimDataArray& list);  // none: typed values are something else
    void next(const XoEdDimDataArray& list);                          // Tab: on in list order, then round

private:
    std::weak_ptr<XoEdDimData> m_chosen;
    std::vector<uint32_t> m_flags;  // when it was chosen
};

struct XoEdPixelBox {
    double left = 0, bottom = 0, right = 0, top = 0;
};
// The place that the text of a shown dimension takes on the screen, centred on the point. The last two arguments have
// no effect. False while nothing is shown.
bool xoedDynDimTextData(const XoDbDimension* dimension, const XoGePoint3d& point, const wchar_t* text, const wchar_t*,
                        bool, XoEdPixelBox& out);
