// For each family of lines, the loops are rotated so that the lines run along the X axis. Each edge that crosses a line
// adds the X coordinate of the crossing to that line. Between the sorted crossings, the line is alternately inside and
// outside. Arcs are first cut at their highest and lowest points, so that each piece crosses a line at most once.
#include "host/gi/HatchLines.h"

#include "system/text/Text.h"

namespace {

constexpr double kQuarter = 1.5707963267948966;
constexpr double kMostDistantLine = 1e15;  // From there on, not every number of a line is a double.
constexpr size_t kCrossingsPerLine = 4;    // Two are needed; the others belong to parts that are too short to show.

double degrees(double angle) {
    return angle * kQuarter / 90;
}

struct NamedPattern {
    std::wstring_view name;
    XoGiHatchPattern families;
};

// Sizes are in inches; the scale of a hatch is chosen accordingly.
const std::vector<NamedPattern>& patterns() {
    static const std::vector<NamedPattern> all = {
        {L"SOLID", {}},
        {L"LINE", {{0, {}, {0, 0.125}, {}}}},
        {L"NET", {{0, {}, {0, 0.125}, {}}, {degrees(90), {}, {0, 0.125}, {}}}},
        {L"DASH", {{0, {}, {0.125, 0.125}, {0.125, -0.125}}}},
        {L"DOTS", {{0, {}, {0.03125, 0.0625}, {0, -0.0625}}}},
        {L"BRICK", {{0, {}, {0, 0.25}, {}}, {degrees(90), {}, {0.25, 0.25}, {0.25, -0.25}}}},
        {L"AR-BRSTD", {{0, {}, {0, 2.667}, {}}, {degrees(90), {}, {2.667, 4}, {2.667, -2.667}}}},
        {L"AR-B816", {{0, {}, {0, 8}, {}}, {degrees(90), {}, {8, 8}, {8, -8}}}},
        {L"AR-CONC",
         {{degrees(50), {}, {4, 6}, {0.75, -8}},
          {degrees(-5), {}, {2, 7}, {0.5, -6.5}},
          {degrees(100), {0.5, 0}, {5.5, 7}, {0.65, -7}}}},
    };
    return all;
}

// The crossings of the loops with one family of lines.
class Crossings {
public:
    Crossings(const XoGiHatchFamily& family, const XoGePoint2d& origin, double angle, double scale, size_t most)
        : m_turn(family.angle + angle),
          m_base(origin + (family.base.asVector() * scale).rotateBy(angle)),
          m_step(family.offset.y * scale),
          m_room(static_cast<double>(most)) {}

    // Returns false if crossings were left out because there are too many. The loops of a damaged drawing can have
    // edges that lead far out of their own box.
    bool isComplete() const { return m_room >= 0; }

    XoGePoint2d toFamily(const XoGePoint2d& point) const {
        const auto turned = (point - m_base).rotateBy(-m_turn);
        return {turned.x, turned.y};
    }
    XoGePoint2d toHatch(double x, double y) const { return m_base + XoGeVector2d(x, y).rotateBy(m_turn); }
    double heightOf(int64_t line) const { return static_cast<double>(line) * m_step; }

    void add(const XoGeEdge2d& edge) {
        XoGeEdge2d turned = edge;
        turned.start = toFamily(edge.start), turned.end = toFamily(edge.end);
        if (turned.isLine())
            return addRise(turned.start, turned.end, [&](double y) {
                const auto chord = turned.chord();
                return turned.start.x + chord.x * (y - turned.start.y) / chord.y;
            });
        addArc(turned);
    }

    template <class Action>  // calls action(line, sorted crossings) until it returns false
    void forEachLine(Action action) {
        for (auto& [line, crossings] : m_crossings) {
            std::sort(crossings.begin(), crossings.end());
            if (!action(line, crossings))
                return;
        }
    }

private:
    void addArc(const XoGeEdge2d& arc) {
        const auto centre = arc.centre();
        const double radius = arc.radius(), sweep = arc.sweep();
        if (!std::isfinite(centre.x + centre.y + radius)) {
            m_room = -1;
            return;
        }
        const double from = (arc.start - centre).angle(), to = from + sweep;
        const double low = std::min(from, to), high = std::max(from, to);
        double previous = low;
        for (double k = std::floor(low / kQuarter) + 1; previous < high; ++k) {
            const bool isTurningPoint = std::fmod(std::abs(k), 2) == 1;  // directly above or below the centre
            const double next = std::min(k * kQuarter, high);
            if (!isTurningPoint && next < high)
                continue;
            const bool isRight = std::cos((previous + next) / 2) > 0;
            const auto at = [&](double angle) {
                if (angle == low || angle == high)
                    return (angle == from) ? arc.start : arc.end;  // exactly the points of the neighbouring edges
                return XoGePoint2d(centre.x, centre.y + radius * (std::sin(angle) > 0 ? 1 : -1));
            };
            addRise(at(previous), at(next), [&](double y) {
                const double height = y - centre.y;
                const double half = std::sqrt(std::max(0.0, radius * radius - height * height));
                return isRight ? centre.x + half : centre.x - half;
            });
            previous = next;
        }
    }

    // Adds the crossings of a piece that only rises or only falls. The upper end counts as a crossing, the lower end
    // doesn't. A line through a vertex therefore crosses the outline once, or an even number of times at a tip.
    template <class XAtHeight>
    void addRise(const XoGePoint2d& from, const XoGePoint2d& to, XAtHeight xAt) {
        const double low = std::min(from.y, to.y) / std::abs(m_step), high = std::max(from.y, to.y) / std::abs(m_step);
        const int64_t sign = m_step < 0 ? -1 : 1;
        const bool isCountable = std::max(std::abs(low), std::abs(high)) < kMostDistantLine;  // false for NaN
        m_room = isCountable ? m_room - (high - low) : -1;
        if (!isComplete())
            return;
        for (auto line = static_cast<int64_t>(std::floor(low)) + 1; static_cast<double>(line) <= high; ++line)
            m_crossings[line * sign].push_back(xAt(static_cast<double>(line) * std::abs(m_step)));
    }

    double m_turn;
    XoGePoint2d m_base;
    double m_step;
    double m_room;  // for further crossings
    std::map<int64_t, std::vector<double>> m_crossings;
};

double diagonalOf(const std::vector<XoGeRing2d>& loops) {
    XoGeBox2d box;
    for (const auto& loop : loops)
        box.add(boxOf(loop));
    return box.diagonal();
}

// Adds the dashes along one part of a line, without the ends of dashes that reach into it only by a rounding error.
// Returns false if there would be more than `most` lines.
bool addDashes(const Crossings& crossings, double y, double phase, const XoGiHatchFamily& family, double scale,
               double from, double to, std::vector<XoGiHatchLine>& lines, size_t most) {
    const double noise = XoGeContext::gTol.at(crossings.toHatch(from, y)).equalPoint;
    if (to - from <= noise)
        return true;
    const auto put = [&](double start, double end) {
        lines.push_back({crossings.toHatch(start, y), crossings.toHatch(end, y)});
        return lines.size() <= most;
    };
    if (family.dashes.empty())
        return put(from, to);
    double cycle = 0;
    for (const double dash : family.dashes)
        cycle += std::abs(dash) * scale;
    if (!(cycle > 0) || (to - from) / cycle > static_cast<double>(most))
        return false;
    // Multiplies instead of adding up, because adding a short dash to a large coordinate might not change it.
    for (double count = std::floor((from - phase) / cycle); phase + count * cycle < to; ++count) {
        double at = phase + count * cycle;
        for (const double dash : family.dashes) {
            const double end = at + std::abs(dash) * scale;
            const double shownFrom = std::max(at, from), shownTo = std::min(end, to);
            const bool isShown = dash > 0 ? shownTo - shownFrom > noise : dash == 0 && at >= from && at <= to;
            if (isShown && !put(shownFrom, std::max(shownFrom, shownTo)))
                return false;
            at = end;
        }
    }
    return true;
}

}  // namespace

const XoGiHatchPattern& xogiHatchPattern(std::wstring_view name) {
    static const XoGiHatchPattern none;
    for (const auto& pattern : patterns())
        if (xoEqualNoCase(pattern.name, name))
            return pattern.families;
    return none;
}

const std::vector<std::wstring_view>& xogiHatchPatternNames() {
    static const auto names = [] {
        std::vector<std::wstring_view> result;
        for (const auto& pattern : patterns())
            result.push_back(pattern.name);
        return result;
    }();
    return names;
}

XoGiHatchPattern xogiUserHatchPattern(double spacing, bool isDouble) {
    XoGiHatchPattern pattern = {{0, {}, {0, spacing}, {}}};
    if (isDouble)
        pattern.push_back({kQuarter, {}, {0, spacing}, {}});
    return pattern;
}

bool hatchLines(const std::vector<XoGeRing2d>& loops, const XoGiHatchPattern& pattern, const XoGePoint2d& origin,
                double angle, double scale, std::vector<XoGiHatchLine>& lines, size_t most) {
    lines.clear();
    const double span = diagonalOf(loops);
    for (const auto& family : pattern) {
        const double step = std::abs(family.offset.y * scale);
        bool fits = step > 0 && span / step <= static_cast<double>(most);
        if (fits) {
            Crossings crossings(family, origin, angle, scale, kCrossingsPerLine * most);
            for (const auto& loop : loops)
                for (const auto& edge : loop)
                    crossings.add(edge);
            fits = crossings.isComplete();
            crossings.forEachLine([&](int64_t line, const std::vector<double>& x) {
                const double phase = static_cast<double>(line) * family.offset.x * scale;
                for (size_t i = 0; fits && i + 1 < x.size(); i += 2)
                    fits = addDashes(crossings, crossings.heightOf(line), phase, family, scale, x[i], x[i + 1], lines,
                                     most);
                return fits;
            });
        }
        if (!fits) {
            lines.clear();
            return false;
        }
    }
    return true;
}
