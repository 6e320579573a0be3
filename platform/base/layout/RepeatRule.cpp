/*
 * Works out the nodes that divide a stretch of a line into bays. computeNodes() counts the whole
 * bays, lets oddBays() mark which bays take up the remainder, and places each node from the number
 * of regular and odd bays before it.
 */
#include "base/layout/RepeatRule.h"

#include <algorithm>

#include "base/app/Decorators.h"
#include "base/layout/LayoutAxis.h"
#include "host/ge/Tolerance.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelLayoutRepeatRule, XoRxObject, xorxMake<ZelLayoutRepeatRule>)

namespace {

// An even number of bays has two in the middle.
std::vector<bool> oddBays(size_t count, uint32_t options) {
    std::vector<bool> isOdd(count);
    // Of 4 bays this marks 1 and 2; of 5 it marks bay 2 twice. The count must not be 0.
    if (options & ZelLayoutRepeatRule::kOddInMiddle)
        isOdd[(count - 1) / 2] = isOdd[count / 2] = true;
    if (options & ZelLayoutRepeatRule::kOddAtStart)
        isOdd.front() = true;
    // At least one bay is always marked, so computeNodes() can divide by the number of odd bays.
    if ((options & ZelLayoutRepeatRule::kOddAtEnd) || std::find(isOdd.begin(), isOdd.end(), true) == isOdd.end())
        isOdd.back() = true;
    return isOdd;
}

}  // namespace

ErrorStatus ZelLayoutRepeatRule::copyFrom(const XoRxObject* other) {
    const auto* const rule = xoCast<ZelLayoutRepeatRule>(other);
    if (!rule)
        return ErrorStatus::InvalidInput;
    m_values = rule->m_values;
    return ErrorStatus::Ok;
}

void ZelLayoutRepeatRule::computeNodes(double from, double to, std::vector<double>& distances,
                                       double totalLength) const {
    const double tolerance = XoGeContext::gTol.equalPoint;
    const double length = (totalLength > 0 ? std::min(to, totalLength) : to) - from;
    const double whole = spacing() > tolerance ? Zel::wholeBays(length, spacing()) : 0;
    // The condition is negated so that NaN is refused too. It also bounds the count before the
    // cast and the allocation.
    if (!(whole >= 1 && whole < Zel::kMaxLayoutLines))
        return;

    // A remainder within the tolerance makes no bay of its own.
    const bool hasOddBays = isFixedSpacing() && length - whole * spacing() > tolerance;
    const size_t count = static_cast<size_t>(whole) + (hasOddBays ? 1 : 0);
    const std::vector<bool> isOdd = hasOddBays ? oddBays(count, layoutOptions()) : std::vector<bool>(count);
    const auto oddCount = static_cast<double>(std::count(isOdd.begin(), isOdd.end(), true));
    const double regular = isFixedSpacing() ? spacing() : length / whole;
    // Several odd bays share the remainder and the regular bays they replace. A length of 10 with
    // spacing 3 has 4 bays. With odd bays at both ends, 2 regular bays take 6 and each odd one
    // gets 2, so the nodes lie at 2, 5 and 8.
    const double odd = hasOddBays ? (length - (static_cast<double>(count) - oddCount) * regular) / oddCount : 0;

    double regularBefore = 0, oddBefore = 0;
    // The last bay adds no node, because it ends at the end of the stretch. Multiplying counts
    // instead of adding up lengths keeps rounding errors from piling up.
    for (size_t bay = 0; bay + 1 < count; ++bay) {
        ++(isOdd[bay] ? oddBefore : regularBefore);
        distances.push_back(from + regularBefore * regular + oddBefore * odd);
    }
}
