// The areas are divided into two halves by their position. Each half is united recursively, and then the two results
// are. Uniting neighbours first removes inner edges early, before they must be intersected with many others. A result
// is a list of separate areas, so that only those near the other half are looked at again.
#include "base/geometry/Union.h"

#include <span>

#include "host/ge/PlanarArrangement.h"

namespace {

struct PlacedArea {
    XoGeBox2d box;
    const ZelGeProfile* area;
};

// An outer ring, followed by its holes.
struct UnitedArea {
    XoGeBox2d box;
    std::vector<XoGeRing2d> rings;
};

void partitionByPlace(std::span<PlacedArea> areas, size_t middle) {
    XoGeBox2d box;
    for (const PlacedArea& each : areas)
        box.add(each.box.centre());
    const bool isWide = box.maxX - box.minX >= box.maxY - box.minY;
    std::ranges::nth_element(areas, areas.begin() + static_cast<ptrdiff_t>(middle), {},
                             [isWide](const PlacedArea& each) {
                                 const XoGePoint2d centre = each.box.centre();
                                 return isWide ? centre.x : centre.y;
                             });
}

// Edges of areas that are to be united in one step.
class Joint {
public:
    void add(const XoGeRing2d& ring, int group) {
        for (XoGeEdge2d edge : ring) {
            edge.group = group;
            edge.source = static_cast<int32_t>(m_edges.size());
            m_edges.push_back(edge);
        }
        m_groupCount = std::max(m_groupCount, group + 1);
    }

    // Appends the union to `areas`. Returns false if it fails.
    bool unite(std::vector<UnitedArea>& areas) const {
        if (m_edges.empty())
            return true;
        std::vector<XoGeRing2d> rings;
        const XoGeOutcome outcome =
            XoGeArrangement2d(m_edges, XoGeContext::gTol.equalPoint)
                .region(
                    [this](const int* winding) {
                        return std::any_of(winding, winding + m_groupCount, [](int number) { return number != 0; });
                    },
                    rings);
        for (XoGeRing2d& ring : rings) {
            if (signedArea(ring) > 0)
                areas.push_back({boxOf(ring), {}});
            areas.back().rings.push_back(std::move(ring));
        }
        return outcome != XoGeOutcome::failed;
    }

private:
    XoGeRing2d m_edges;
    int m_groupCount = 0;
};

// Few areas that hardly overlap are united fastest in one step.
bool canUniteAtOnce(std::span<const PlacedArea> areas) {
    constexpr size_t kFew = 16;
    constexpr double kMostLayers = 2;
    if (areas.size() < 2)
        return true;
    if (areas.size() > kFew)
        return false;
    const auto size = [](const XoGeBox2d& box) { return (box.maxX - box.minX) * (box.maxY - box.minY); };
    XoGeBox2d all;
    double sum = 0;
    for (const PlacedArea& each : areas)
        all.add(each.box), sum += size(each.box);
    return sum <= kMostLayers * size(all);
}

bool uniteAtOnce(std::span<const PlacedArea> areas, std::vector<UnitedArea>& united) {
    Joint joint;
    for (size_t i = 0; i < areas.size(); ++i)
        for (int ring = 0; ring < areas[i].area->ringCount(); ++ring)
            joint.add(areas[i].area->ringAt(ring)->edges(), static_cast<int>(i));
    return joint.unite(united);
}

XoGeBox2d boxOf(const std::vector<UnitedArea>& areas) {
    XoGeBox2d box;
    for (const UnitedArea& each : areas)
        box.add(each.box);
    return box;
}

// Adds the areas that touch `box` to the joint, and appends the others to `united` unchanged.
void sortOut(std::vector<UnitedArea>& areas, const XoGeBox2d& box, int group, Joint& joint,
             std::vector<UnitedArea>& united) {
    const double tol = box.soundTolerance(XoGeContext::gTol.equalPoint);
    for (UnitedArea& each : areas) {
        if (!each.box.meets(box, tol)) {
            united.push_back(std::move(each));
            continue;
        }
        for (const XoGeRing2d& ring : each.rings)
            joint.add(ring, group);
    }
}

bool unite(std::span<PlacedArea> areas, std::vector<UnitedArea>& united) {
    if (canUniteAtOnce(areas))
        return uniteAtOnce(areas, united);
    const size_t middle = areas.size() / 2;
    partitionByPlace(areas, middle);
    std::vector<UnitedArea> first, second;
    if (!unite(areas.first(middle), first) || !unite(areas.subspan(middle), second))
        return false;
    Joint joint;
    const XoGeBox2d firstBox = boxOf(first), secondBox = boxOf(second);
    sortOut(first, secondBox, 0, joint, united);
    sortOut(second, firstBox, 1, joint, united);
    return joint.unite(united);
}

}  // namespace

XoGeOutcome Zel::uniteAll(std::vector<ZelGeProfile> areas, ZelGeProfile& all) {
    std::vector<PlacedArea> placed;
    for (const ZelGeProfile& area : areas)
        if (!area.isEmpty())
            placed.push_back({area.box(), &area});
    if (placed.empty())
        return XoGeOutcome::empty;
    std::vector<UnitedArea> united;
    if (!unite(placed, united))
        return XoGeOutcome::failed;
    if (united.empty())
        return XoGeOutcome::empty;
    std::ranges::sort(united, {}, [](const UnitedArea& each) { return std::pair(each.box.minX, each.box.minY); });
    ZelGeProfile made;
    for (const UnitedArea& each : united)
        for (const XoGeRing2d& ring : each.rings)
            made.addRing(ZelGeRing(ring));
    all.replaceRings(made);
    return XoGeOutcome::done;
}
