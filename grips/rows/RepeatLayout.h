#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/layout/RepeatRule.h"

// The bays that a repeat rule creates on a line of a certain length. All distances are measured from the start of the
// line. A copy has a rule of its own, so a changed spacing can be previewed before the object changes.
class ZelGripDimensionsGridLengthStringRepeatTData {
public:
    enum OddBay : int32_t { kStartBay, kFirstMiddleBay, kSecondMiddleBay, kEndBay, kOddBayCount };

    ZelGripDimensionsGridLengthStringRepeatTData() = default;
    ZelGripDimensionsGridLengthStringRepeatTData(const ZelGripDimensionsGridLengthStringRepeatTData& other);
    ZelGripDimensionsGridLengthStringRepeatTData& operator=(const ZelGripDimensionsGridLengthStringRepeatTData& other);
    virtual ~ZelGripDimensionsGridLengthStringRepeatTData();

    // Copies the rule. Returns InvalidInput for an object that is no repeat rule.
    Volo::ErrorStatus set(const XoRxObject* rule, double lineLength);
    // These do nothing until there is a rule.
    void setSpacing(double spacing);
    void setStartOffset(double offset);
    void setEndOffset(double offset);

    double spacing() const { return m_rule ? m_rule->spacing() : 0; }
    bool isTooShort() const { return m_bays.isTooShort; }  // not one whole bay fits between the offsets
    int32_t bayCount() const { return m_rule ? static_cast<int32_t>(m_bays.nodes.size()) + 1 : 0; }
    const std::vector<double>& nodeDistances() const { return m_bays.nodes; }  // of the nodes between the offsets
    double firstNodeDistance() const;
    // The regular bay that shows the spacing. If only the last bay is regular, it runs backwards from the end offset.
    double spacingBayFrom() const { return m_bays.spacingFrom; }
    double spacingBayTo() const { return m_bays.spacingTo; }
    // Gets an OddBay. If the layout has no such bay, returns InvalidInput with the distances 0 and the index -1.
    Volo::ErrorStatus getSpecialBay(int32_t which, double& from, double& to, int32_t& index) const;

private:
    struct Bays {
        std::vector<double> nodes{};
        std::array<int32_t, kOddBayCount> oddIndex{-1, -1, -1, -1};
        bool isTooShort = false;
        double spacingFrom = 0, spacingTo = 0;
    };

    double rangeStart() const { return m_rule ? m_rule->startOffset() : 0; }
    double rangeEnd() const { return m_lineLength - (m_rule ? m_rule->endOffset() : 0); }
    void recompute();
    void findOddBays();
    void findSpacingBay();

    std::unique_ptr<ZelLayoutRepeatRule> m_rule;
    double m_lineLength = 0;
    Bays m_bays;
};
