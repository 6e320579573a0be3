/*
 * Works out where a repeat rule puts the nodes of a line, which of its bays are odd and which bay
 * shows the spacing. Setting a rule or changing one of its values ends in recompute, which
 * rebuilds all results; the getters only read them.
 */
#include "grips/rows/RepeatLayout.h"

#include <cmath>

#include "host/ge/Tolerance.h"

using Volo::ErrorStatus;
using Layout = ZelGripDimensionsGridLengthStringRepeatTData;
using Rule = ZelLayoutRepeatRule;

Layout::ZelGripDimensionsGridLengthStringRepeatTData(const Layout& other) {
    *this = other;
}

Layout& Layout::operator=(const Layout& other) {
    if (other.m_rule) {
        set(other.m_rule.get(), other.m_lineLength);
    } else {
        m_rule.reset();
        m_lineLength = 0;
        m_bays = {};
    }
    return *this;
}

Layout::~ZelGripDimensionsGridLengthStringRepeatTData() = default;

ErrorStatus Layout::set(const XoRxObject* rule, double lineLength) {
    auto copy = std::make_unique<Rule>();
    // The rule is copied before any member changes, so a failure leaves the layout as it was, and
    // a layout can be assigned to itself.
    if (const ErrorStatus status = copy->copyFrom(rule); status != ErrorStatus::Ok)
        return status;
    m_rule = std::move(copy);
    m_lineLength = lineLength;
    recompute();
    return ErrorStatus::Ok;
}

void Layout::setSpacing(double spacing) {
    if (!m_rule || spacing == m_rule->spacing())
        return;
    m_rule->setSpacing(spacing);
    recompute();
}

void Layout::setStartOffset(double offset) {
    if (!m_rule || offset == m_rule->startOffset())
        return;
    m_rule->setStartOffset(offset);
    recompute();
}

void Layout::setEndOffset(double offset) {
    if (!m_rule || offset == m_rule->endOffset())
        return;
    m_rule->setEndOffset(offset);
    recompute();
}

void Layout::recompute() {
    m_bays = {};
    m_rule->computeNodes(rangeStart(), rangeEnd(), m_bays.nodes, m_rule->layoutMode() == 0 ? m_lineLength : 0);
    // On a line of 1000 with offsets of 100, the range is 800: without nodes, a spacing of 900
    // makes it too short, while one of 800 still fits as a single bay.
    m_bays.isTooShort = m_bays.nodes.empty() && rangeEnd() - rangeStart() < spacing();
    if (m_rule->isFixedSpacing() && !m_bays.isTooShort)
        findOddBays();
    findSpacingBay();
}

void Layout::findOddBays() {
    const uint32_t options = m_rule->layoutOptions();
    const int32_t count = bayCount();
    if (options & Rule::kOddAtStart)
        m_bays.oddIndex[kStartBay] = 0;
    if (options & Rule::kOddAtEnd)
        m_bays.oddIndex[kEndBay] = count - 1;
    if (options & Rule::kOddInMiddle) {
        // Of 5 bays, only bay 2 is in the middle; of 4, bays 1 and 2 are. A single bay gets both
        // entries with index 0.
        m_bays.oddIndex[kFirstMiddleBay] = (count - 1) / 2;
        if (count % 2 == 0 || count == 1)
            m_bays.oddIndex[kSecondMiddleBay] = count / 2;
    }
}

void Layout::findSpacingBay() {
    // This stretch stays if neither end bay is regular: it shows the length of the spacing,
    // although no bay has to lie there.
    m_bays.spacingFrom = rangeStart();
    m_bays.spacingTo = rangeStart() + spacing();
    if (m_bays.nodes.empty())
        return;
    const auto isRegular = [&](double length, uint32_t oddOption) {
        return std::abs(length - spacing()) <= XoGeContext::gTol.equalPoint && !(m_rule->layoutOptions() & oddOption);
    };
    if (!m_rule->isFixedSpacing() || isRegular(m_bays.nodes.front() - rangeStart(), Rule::kOddAtStart)) {
        m_bays.spacingTo = m_bays.nodes.front();
    } else if (isRegular(rangeEnd() - m_bays.nodes.back(), Rule::kOddAtEnd)) {
        m_bays.spacingFrom = rangeEnd();
        m_bays.spacingTo = m_bays.nodes.back();
    }
}

double Layout::firstNodeDistance() const {
    if (m_bays.isTooShort)
        return 0;
    // Without nodes, a single bay fills the range, so the next node is the one at the end offset.
    return m_bays.nodes.empty() ? rangeEnd() : m_bays.nodes.front();
}

ErrorStatus Layout::getSpecialBay(int32_t which, double& from, double& to, int32_t& index) const {
    from = to = 0;
    index = which >= 0 && which < kOddBayCount ? m_bays.oddIndex[static_cast<size_t>(which)] : -1;
    if (index < 0)
        return ErrorStatus::InvalidInput;
    const auto bay = static_cast<size_t>(index);
    // Bay n lies between nodes n - 1 and n; the offsets close the first and the last bay.
    from = bay == 0 ? rangeStart() : m_bays.nodes[bay - 1];
    to = bay < m_bays.nodes.size() ? m_bays.nodes[bay] : rangeEnd();
    return ErrorStatus::Ok;
}
