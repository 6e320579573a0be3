// The graphics that a section source collects. They are in world coordinates and have the traits of their objects.
#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/gi/DrawContext.h"
#include "host/rx/ErrorStatus.h"
#include "siblings/modeler/SolidModeler.h"

class XoDbDwgFiler;

// The marker codes that distinguish the lines of a section. Codes 1 to 10 are the zones of depth.
//
// The codes are stored in the field in which other graphics have a ZelMarker, where 1001 and 1999 mean a hidden edge
// and a warning symbol. A marker is read as a code only if it comes from a section.
namespace ZelSectionCode {
enum : int64_t {
    kFirstZone = 1,
    kLastZone = 10,
    kCutLine = 1000,
    kSurfaceOutline = 1001,  // the outline of a cut area
    kSurfaceHole = 1002,
    kBeyondLastZone = 1999,
    // These are added to the code of a segment list.
    kHatchOffset = 50000,
    kLineworkOffset = 100000,
};
}

struct ZelSectionItem {
    struct PointList {
        std::vector<XoGePoint3d> points;
    };
    struct Point {
        XoGePoint3d place;
    };
    struct Arc {
        XoGeCircArc3d arc;
    };
    struct Body {
        ZelSolidBody solid;
        uint16_t option = 0;  // for ZelStreamVolo::setBodyOption
    };
    // An area that hides what is behind it.
    struct Polyline {
        std::vector<XoGePoint3d> vertices;
        std::vector<uint8_t> edgeFlags;  // one for each vertex
    };
    // Lines that are not included in the clean-up of overlapping lines.
    struct SegmentList {
        enum Kind : int32_t { kHatch = 1, kLinework = 2 };
        std::vector<XoGePoint3d> ends;  // two for each segment
        int32_t kind = kLinework;
    };
    struct ExtentsOnly {
        XoDbExtents box;
    };
    using Graphics = std::variant<PointList, Point, Arc, Body, Polyline, SegmentList, ExtentsOnly>;

    Graphics graphics;
    XoGiTraits traits;  // the marker is a ZelSectionCode, the material a ZelDbMaterialDef, the colour never by layer

    void addTo(XoDbExtents& box) const;      // segment lists add nothing
    void draw(ZelStreamVolo& stream) const;  // uses the stream's traits; the caller must push those of the item
    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
};

using ZelSectionItems = std::vector<std::unique_ptr<ZelSectionItem>>;

// A ring of the area in which the plane cuts a material.
struct ZelSectionSurface {
    XoDbObjectId material;
    std::vector<XoGePoint2d> ring;  // in the plane of the section, counter-clockwise unless it is a hole

    double signedArea() const;
    void draw(ZelStreamVolo& stream) const;  // draws the outline at z = 0
};
using ZelSectionSurfaces = std::vector<ZelSectionSurface>;
