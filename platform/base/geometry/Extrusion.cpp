/*
 * Builds a facet body from a plane profile. The profile is split into areas, and each area adds
 * the side facets of its rings and then two caps that share the sides' vertices. All areas go into
 * one polyhedron, which is moved out at the end, so the extruder is finished after takeBody.
 */
#include "base/geometry/Extrusion.h"

#include "base/geometry/Constants.h"
#include "base/geometry/Profile.h"
#include "siblings/modeler/Ostrel.h"

namespace {

constexpr double kFacetAngle = ZelGe::fullTurn / 72;
// Side tags start over before they reach kCutFaceTag, so a side can't be mistaken for a cut face.
constexpr int kSideTags = Ostrel::kCutFaceTag - Zel::kFirstExtrusionSide;

class Extruder {
public:
    explicit Extruder(double height) : m_height(height) {}

    // The area must consist of one outer ring and its holes.
    void addArea(const ZelGeProfile& area) {
        XoGePolyhedron::Face bottom{{}, Zel::kExtrusionBottom}, top{{}, Zel::kExtrusionTop};
        for (int i = 0; i < area.ringCount(); ++i) {
            XoGePolyhedron::Loop loop = addSides(area.ringAt(i)->edges());
            // The bottom runs backwards in order to face down. The top uses the vertices above,
            // whose indices are one higher: a first triangle has the lower loop 0, 2, 4, the
            // bottom 4, 2, 0 and the top 1, 3, 5.
            bottom.loops.emplace_back(loop.rbegin(), loop.rend());
            for (int32_t& vertex : loop)
                ++vertex;
            top.loops.push_back(std::move(loop));
        }
        m_body.faces.push_back(std::move(bottom));
        m_body.faces.push_back(std::move(top));
    }

    XoGePolyhedron takeBody() { return std::move(m_body); }

private:
    // Returns the ring's lower vertices. In the body, each of them is followed by the vertex above it.
    XoGePolyhedron::Loop addSides(const XoGeRing2d& ring) {
        XoGePolyhedron::Loop lower;
        const size_t firstSide = m_body.faces.size();
        for (const XoGeEdge2d& edge : ring) {
            const XoGePolyhedron::Face kind = newSide(edge);
            // An arc of 90 degrees gets 18 facets. The small deduction keeps a rounding error in
            // the quotient from adding a 19th.
            const int facets = std::max(1, static_cast<int>(std::ceil(std::abs(edge.sweep()) / kFacetAngle - 1e-9)));
            for (int i = 0; i < facets; ++i) {
                const XoGePoint2d point = i == 0 ? edge.start : edge.at(static_cast<double>(i) / facets);
                lower.push_back(static_cast<int32_t>(m_body.vertices.size()));
                m_body.vertices.insert(m_body.vertices.end(), {{point.x, point.y, 0}, {point.x, point.y, m_height}});
                m_body.faces.push_back(kind);
            }
        }
        // The loops are filled in only now, because a facet needs the vertices of its successor.
        // In a first triangle the last facet is 4, 0, 1, 5. Facets face to the right of the ring's
        // direction, so outer rings must run counterclockwise and holes clockwise.
        for (size_t i = 0; i < lower.size(); ++i) {
            const int32_t from = lower[i], to = lower[(i + 1) % lower.size()];
            m_body.faces[firstSide + i].loops = {{from, to, to + 1, from + 1}};
        }
        return lower;
    }

    // An arc that continues the previous one belongs to the same cylinder and gets the same tag.
    XoGePolyhedron::Face newSide(const XoGeEdge2d& edge) {
        // The counter also advances for an arc that takes over the previous tag, which keeps the
        // numbers in step with the segments. If the first two segments are halves of a circle,
        // both get tag 3 and the next segment gets 5.
        const auto tag = static_cast<uint8_t>(Zel::kFirstExtrusionSide + m_segments++ % kSideTags);
        if (edge.isLine())
            return {{}, tag};
        const XoGePoint3d centre(edge.centre().x, edge.centre().y, 0);
        if (!m_body.faces.empty() && m_body.faces.back().surface >= 0) {
            const XoGePolyhedron::Face& before = m_body.faces.back();
            const XoGePolyhedron::Cylinder& cylinder = m_body.cylinders[before.surface];
            if (cylinder.origin.distanceTo(centre) + std::abs(cylinder.radius - edge.radius()) <=
                Ostrel::absoluteTolerance)
                return {{}, before.flags, before.surface};
        }
        m_body.cylinders.push_back({centre, XoGeVector3d::kZAxis, edge.radius()});
        return {{}, tag, static_cast<int32_t>(m_body.cylinders.size()) - 1};
    }

    double m_height;
    int m_segments = 0;
    XoGePolyhedron m_body;
};

}  // namespace

XoGePolyhedron Zel::extrude(const ZelGeProfile& profile, double height) {
    // Works on a copy, so the caller's profile keeps its rings as they are.
    ZelGeProfile oriented = profile;
    oriented.normalise();
    Extruder extruder(height);
    for (const auto& area : oriented.splitAreas())
        extruder.addArea(*area);
    return extruder.takeBody();
}
