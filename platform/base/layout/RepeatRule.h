// Lays nodes along a line at a repeated spacing. The remainder of the length goes into the odd bays.
//
//   from                                             to
//    |------------o------------o------------o-------|       odd bay at the end
#pragma once

#include <vector>

#include "host/rx/Class.h"

class ZelLayoutRepeatRule : public XoRxObject {
    XO_CLASS(ZelLayoutRepeatRule)

public:
    // Where the odd bays lie. Several of them are equally long; without any option the last bay is the odd one.
    enum Options : uint32_t { kOddAtStart = 1, kOddAtEnd = 2, kOddInMiddle = 4 };

    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;  // InvalidInput unless it is a repeat rule

    double startOffset() const { return m_values.startOffset; }
    double endOffset() const { return m_values.endOffset; }
    double spacing() const { return m_values.spacing; }
    void setStartOffset(double offset) { m_values.startOffset = offset; }
    void setEndOffset(double offset) { m_values.endOffset = offset; }
    void setSpacing(double spacing) { m_values.spacing = spacing; }
    // If the spacing is not fixed, all bays grow until they fill the length and there is no odd bay.
    bool isFixedSpacing() const { return m_values.isFixedSpacing; }
    void setFixedSpacing(bool isFixed) { m_values.isFixedSpacing = isFixed; }
    uint32_t layoutOptions() const { return m_values.options; }
    void setLayoutOptions(uint32_t options) { m_values.options = options; }

    // 0 means that `computeNodes` wants the length of the whole line. Rules of other modules may return other values.
    virtual int32_t layoutMode() const { return 0; }
    // Appends the nodes strictly between the two distances. Nodes stay within `totalLength` unless that is 0. A spacing
    // that is too small for the length gives no nodes.
    virtual void computeNodes(double from, double to, std::vector<double>& distances, double totalLength) const;

private:
    struct Values {
        double startOffset = 0, endOffset = 0, spacing = 1;
        bool isFixedSpacing = true;
        uint32_t options = 0;
    } m_values;
};
