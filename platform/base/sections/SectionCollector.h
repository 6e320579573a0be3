#pragma once

#include <map>
#include <span>

#include "base/display/StreamVolo.h"
#include "base/sections/SectionItem.h"
#include "host/ge/PlanarEdge.h"

// The stream into which a section source draws its objects. It collects the parts behind the cutting plane as section
// items.
class ZelSectionCollector : public ZelStreamVolo {
public:
    // Returns false for section results and section sources, which are ignored.
    static bool canShow(const XoRxClass* entityClass);

    // The plane's normal points towards the viewer.
    ZelSectionCollector(XoDbDatabase* database, const XoGePlane& plane, std::vector<double> subdivisions, bool is2d);

    bool hasMetMissingReference() const { return m_hasMetMissingReference; }
    // Appends the items and the outlines of the cuts. If the display set merges a material, all its cuts get a common
    // outline. `surfaces` can be null.
    void finish(XoDbObjectId displaySet, ZelSectionItems& items, ZelSectionSurfaces* surfaces);

    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    void body(const Ostrel::Body& body) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void endlessLine(const XoGePoint3d&, const XoGeVector3d&, bool) override {}
    bool streamQuery5() const override { return false; }

private:
    using Points = std::span<const XoGePoint3d>;
    struct Cut {
        XoGiTraits traits;
        std::vector<XoGeEdge2d> edges;  // closed rings in the plane
    };

    bool isMissingReference(const XoDbEntity& entity) const;
    double depthOf(const XoGePoint3d& point) const;  // the distance behind the plane; 0 within the tolerance
    XoGePoint3d crossing(const XoGePoint3d& a, const XoGePoint3d& b) const;
    XoGiTraits itemTraits(int64_t code) const;
    int64_t zoneOf(Points points) const;
    void add(ZelSectionItem::Graphics graphics, Points points);
    void addRun(std::vector<XoGePoint3d> run);
    void addCaps(const XoGePolyhedron& shape);
    void addOpenCut(const Ostrel::Body& body);
    void addFacesOneByOne(const XoGePolyhedron& shape);
    void addOutline(const std::vector<XoGeEdge2d>& edges, const XoGiTraits& traits);

    XoGePlane m_plane;
    std::vector<double> m_subdivisions;
    bool m_is2d;
    // An entity without a linetype uses that of its layer, but a section item without one is continuous.
    XoDbObjectId m_byLayerLinetype;
    bool m_hasMetMissingReference = false;
    ZelSectionItems m_items;
    std::map<XoDbObjectId, std::vector<Cut>> m_cutsByMaterial;
};
