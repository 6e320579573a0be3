/*
 * Merges the covered stretches of a line into a sorted list and turns that list into plain spans.
 * Covers join by their `beside` values, while the spans are cut at their `onLine` values.
 * commonSpans intersects two lists of spans.
 */
#include "siblings/hiddenline/Spans.h"

namespace HiddenLine {

Line::Line(const XoGePoint3d& from, const XoGePoint3d& to)
    : start(from.convert2d()),
      length(start.distanceTo(to.convert2d())),
      direction((to.convert2d() - start) / length),
      startDepth(from.z),
      endDepth(to.z) {}

void CoverSet::add(Cover cover) {
    const auto endsBefore = [&](const Cover& known) { return known.to.beside < cover.from.beside - m_tolerance; };
    const auto first = std::partition_point(m_covers.begin(), m_covers.end(), endsBefore);
    auto last = first;
    // With a tolerance of 0.1, the known covers 0 to 2 and 5 to 7 and a new one from 2.05 to 4.95
    // become a single cover from 0 to 7.
    for (; last != m_covers.end() && last->from.beside <= cover.to.beside + m_tolerance; ++last) {
        cover.from = {std::min(cover.from.beside, last->from.beside), std::min(cover.from.onLine, last->from.onLine)};
        cover.to = {std::max(cover.to.beside, last->to.beside), std::max(cover.to.onLine, last->to.onLine)};
    }
    m_covers.insert(m_covers.erase(first, last), cover);
    m_isComplete = m_isComplete || (cover.from.onLine <= m_tolerance && cover.to.onLine >= m_length - m_tolerance);
}

std::vector<Span> CoverSet::spans() const {
    std::vector<Span> spans;
    for (const Cover& cover : m_covers) {
        const Span span{cover.from.onLine <= m_tolerance ? 0 : cover.from.onLine,
                        cover.to.onLine >= m_length - m_tolerance ? m_length : cover.to.onLine};
        // Covers that are apart by `beside` can still meet by `onLine`, so they are joined once
        // more here.
        if (!spans.empty() && span.from <= spans.back().to + m_tolerance)
            spans.back().to = std::max(spans.back().to, span.to);
        else
            spans.push_back(span);
    }
    return spans;
}

std::vector<Span> commonSpans(const std::vector<Span>& a, const std::vector<Span>& b, double tolerance) {
    std::vector<Span> common;
    for (size_t i = 0, k = 0; i < a.size() && k < b.size();) {
        const Span span{std::max(a[i].from, b[k].from), std::min(a[i].to, b[k].to)};
        if (span.to - span.from > tolerance)
            common.push_back(span);
        // The span that ends first is used up, so its list moves on: 0 to 4 against 1 to 2 and 3
        // to 6 gives 1 to 2 and 3 to 4.
        ++(a[i].to < b[k].to ? i : k);
    }
    return common;
}

}  // namespace HiddenLine
