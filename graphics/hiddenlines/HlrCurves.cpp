// Curves are sorted by direction and then by their distance from the origin, so that those on one carrier line come
// together. Each carrier keeps its pieces in order, and a new curve is compared only with those that it overlaps.
#include "graphics/hiddenlines/HlrCurves.h"

namespace {

constexpr double kSameDirection = 1e-6;  // radians
// Curves are turned so that their directions lie within half a turn to the left of this one. Nearly equal directions on
// both sides of it are not grouped, so it is one that drawings hardly ever use.
constexpr XoGeVector2d kSeam{0.8191, -0.5737};

struct Entry {
    const ZelHlrCurve* curve;
    XoGeVector2d run;  // from one end to the other, turned to the left of kSeam
    double key;        // what it is being sorted by
};
using Entries = std::vector<Entry>::iterator;

// Sorts by key, and calls `visit` for each group in which neighbouring keys differ by no more than `gap`.
template <class Visit>
void forEachGroup(Entries begin, Entries end, double gap, const Visit& visit) {
    std::sort(begin, end, [](const Entry& a, const Entry& b) { return a.key < b.key; });
    while (begin != end) {
        Entries last =
            std::adjacent_find(begin, end, [&](const Entry& a, const Entry& b) { return b.key - a.key > gap; });
        last = last == end ? end : last + 1;
        visit(begin, last);
        begin = last;
    }
}

const Entry& longestOf(Entries begin, Entries end) {
    return *std::max_element(begin, end,
                             [](const Entry& a, const Entry& b) { return a.run.lengthSqrd() < b.run.lengthSqrd(); });
}

class Carrier {
public:
    Carrier(const Entry& longest, double tolerance)
        : m_origin(longest.curve->start.convert2d()),
          m_direction(longest.run / longest.run.length()),
          m_tolerance(tolerance) {}

    // Returns false, with nothing changed, for a curve that must be kept as it is.
    bool add(const ZelHlrCurve& curve) {
        if (!isOnLine(curve.start) || !isOnLine(curve.end))
            return false;
        const auto [from, to] = std::minmax({placeOf(curve.start), placeOf(curve.end)});
        const Piece added{from, to, &curve};
        auto known = m_pieces.upper_bound(added.from + m_tolerance);
        if (known != m_pieces.begin() && std::prev(known)->second.to > added.from + m_tolerance)
            --known;
        if (known != m_pieces.end() && passesThrough(added, known->second))
            return false;

        std::vector<Piece> kept;
        double free = added.from;  // the added curve has been processed up to here
        while (known != m_pieces.end() && known->first < added.to - m_tolerance) {
            const Piece old = known->second;
            if (keepsItsPlace(old, added)) {
                kept.push_back({free, old.from, &curve});
                free = old.to;
                ++known;
            } else {
                kept.push_back({old.from, added.from, old.curve});
                kept.push_back({added.to, old.to, old.curve});
                known = m_pieces.erase(known);
            }
        }
        kept.push_back({free, added.to, &curve});
        for (const Piece& piece : kept)
            if (piece.to - piece.from > m_tolerance)
                m_pieces.emplace(piece.from, piece);
        return true;
    }

    void appendPieces(std::vector<ZelHlrCurve>& curves) const {
        for (const auto& [from, piece] : m_pieces)
            curves.push_back({pointOf(piece, from), pointOf(piece, piece.to), piece.curve->tag, piece.curve->isHidden});
    }

private:
    struct Piece {
        double from, to;
        const ZelHlrCurve* curve;
    };

    double placeOf(const XoGePoint3d& point) const { return m_direction.dotProduct(point.convert2d() - m_origin); }
    bool isOnLine(const XoGePoint3d& point) const {
        return std::abs(m_direction.crossProduct(point.convert2d() - m_origin)) <= m_tolerance;
    }
    XoGePoint3d pointOf(const Piece& piece, double place) const {
        const ZelHlrCurve& curve = *piece.curve;
        const double start = placeOf(curve.start), end = placeOf(curve.end);
        return place == end ? curve.end : curve.start + (curve.end - curve.start) * ((place - start) / (end - start));
    }
    // Returns by how much `a` is nearer than `b`.
    double leadAt(const Piece& a, const Piece& b, double place) const {
        return pointOf(b, place).z - pointOf(a, place).z;
    }
    bool contains(const Piece& outer, const Piece& inner) const {
        return outer.from <= inner.from + m_tolerance && outer.to >= inner.to - m_tolerance;
    }

    bool passesThrough(const Piece& added, const Piece& old) const {
        if (old.from >= added.from - m_tolerance || old.to <= added.to + m_tolerance)
            return false;
        const auto [least, most] = std::minmax({leadAt(added, old, added.from), leadAt(added, old, added.to)});
        return least < -m_tolerance && most > m_tolerance;
    }

    bool keepsItsPlace(const Piece& old, const Piece& added) const {
        if (old.curve->isHidden != added.curve->isHidden)
            return added.curve->isHidden;
        if (contains(old, added) && contains(added, old))
            return true;
        const double lead = leadAt(old, added, (std::max(old.from, added.from) + std::min(old.to, added.to)) / 2);
        return std::abs(lead) > m_tolerance ? lead > 0 : contains(old, added);
    }

    XoGePoint2d m_origin;
    XoGeVector2d m_direction;
    double m_tolerance;
    std::map<double, Piece> m_pieces;  // by their start; they don't overlap
};

void cleanCarrier(Entries begin, Entries end, double tolerance, std::vector<ZelHlrCurve>& result) {
    if (end - begin == 1)
        return result.push_back(*begin->curve);
    std::sort(begin, end, [](const Entry& a, const Entry& b) { return a.curve < b.curve; });
    Carrier carrier(longestOf(begin, end), tolerance);
    for (Entries entry = begin; entry != end; ++entry)
        if (!carrier.add(*entry->curve))
            result.push_back(*entry->curve);
    carrier.appendPieces(result);
}

}  // namespace

std::vector<ZelHlrCurve> Zel::withoutOverlaps(const std::vector<ZelHlrCurve>& curves, double tolerance) {
    std::vector<ZelHlrCurve> result;
    std::vector<Entry> entries;
    for (const ZelHlrCurve& curve : curves) {
        XoGeVector2d run = (curve.end - curve.start).convert2d();
        if (kSeam.crossProduct(run) < 0)
            run = -run;
        if (run.length() > 2 * tolerance)
            entries.push_back({&curve, run, std::atan2(kSeam.crossProduct(run), kSeam.dotProduct(run))});
        else
            result.push_back(curve);
    }
    forEachGroup(entries.begin(), entries.end(), kSameDirection, [&](Entries begin, Entries end) {
        const Entry longest = longestOf(begin, end);
        const XoGeVector2d direction = longest.run / longest.run.length();
        for (Entries entry = begin; entry != end; ++entry)
            entry->key = direction.crossProduct((entry->curve->start - longest.curve->start).convert2d());
        forEachGroup(begin, end, tolerance,
                     [&](Entries first, Entries last) { cleanCarrier(first, last, tolerance, result); });
    });
    return result;
}
