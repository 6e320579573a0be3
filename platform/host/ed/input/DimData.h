// Dimensions that are shown during a drag. The user can type values into them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "system/text/Arrays.h"

class XoDbDimension;
class XoRxObject;

// One dimension. Always use it through a shared pointer, because it can outlive the objects that made it. Those objects
// clear the last two members before they are destroyed.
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

// Keeps track of the dimension that receives typed values. At first, and after any change of flags, this is the first
// dimension that is shown, editable and focal, or else the first that is shown and editable.
class XoEdDimFocus {
public:
    std::shared_ptr<XoEdDimData> find(const XoEdDimDataArray& list);  // Returns null if no dimension accepts values.
    // The Tab key: moves to the next one in the list, and after the last to the first.
    void next(const XoEdDimDataArray& list);

private:
    std::weak_ptr<XoEdDimData> m_chosen;
    std::vector<uint32_t> m_flags;  // The flags of all dimensions when `m_chosen` was set.
};

struct XoEdPixelBox {
    double left = 0, bottom = 0, right = 0, top = 0;
};
// Computes the area that the text of a dimension takes up on the screen if it is centred on the point. Returns false if
// dimensions are switched off. The unnamed parameters are ignored.
bool xoedDynDimTextData(const XoDbDimension* dimension, const XoGePoint3d& point, const wchar_t* text, const wchar_t*,
                        bool, XoEdPixelBox& out);
