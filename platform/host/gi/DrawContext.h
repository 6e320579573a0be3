// The interfaces that a drawable gets for drawing itself: traits (how primitives look), geometry (which primitives),
// and the context in which it is drawn.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/gi/Color.h"

class XoDbDatabase;
class XoGeCircArc3d;
struct XoGePolyhedron;
class XoGiDrawable;
class XoGsView;

enum class XoGiFillType : int32_t { Filled = 1, Outline = 2 };

// How the next primitives look. Drawables set the members directly. Afterwards the previous values are restored.
struct XoGiTraits {
    static constexpr int32_t kLineweightByLayer = -1, kLineweightByBlock = -2, kLineweightDefault = -3;
    static constexpr int32_t kPlotStyleByLayer = 0, kPlotStyleByBlock = 1, kPlotStyleDefault = 2, kPlotStyleById = 3;

    XoDbObjectId layer;
    XoCmColor color = XoCmColor::byLayer();
    XoDbObjectId linetype;  // null: by layer
    double linetypeScale = 1;
    int32_t lineweight = kLineweightByLayer;  // one of the constants, or hundredths of a millimetre
    XoGiFillType fillType = XoGiFillType::Outline;
    XoDbObjectId material;
    int32_t plotStyleType = kPlotStyleByLayer;
    XoDbObjectId plotStyle;
    double thickness = 0;
    int64_t marker = 0;  // identifies the part of the object that is drawn; 0 for no part
};

// One line of text. `position` is its start on the base line.
struct XoGiText {
    XoGePoint3d position;
    XoGeVector3d normal{0, 0, 1};
    XoGeVector3d direction{1, 0, 0};
    double height = 1;
    double widthFactor = 1;
    double oblique = 0;
    std::wstring string;
};

// Receives primitives. Points are in the coordinates of the drawable. Functions that aren't overridden convert their
// primitive to simpler ones.
class XoGiGeometry {
public:
    virtual ~XoGiGeometry();

    void lineSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    virtual void polyline(const XoGePoint3d* points, int count, bool isClosed = false) = 0;
    // An area. Its outline is closed automatically. Edge i is between point i and the next one, and is visible if its
    // flag is not 0. If `edgeFlags` is null, all edges are visible.
    virtual void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) = 0;
    virtual void circularArc(const XoGeCircArc3d& arc) = 0;
    virtual void xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) = 0;  // infinite at both ends
    virtual void ray(const XoGePoint3d& start, const XoGePoint3d& through) = 0;
    virtual void text(const XoGiText& text) = 0;
    // `faces` has the number of vertices of each face followed by their indices. A negative number begins a hole in the
    // previous face. `edgeFlags` are in the order of the indices. By default each face is drawn as a polygon.
    virtual void shell(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                       const uint8_t* edgeFlags = nullptr);
    virtual void mesh(int rows, int columns, const XoGePoint3d* points);  // points row by row; by default polygons
    // A body. By default draws its faces as a shell, and its edges as polylines except within a curved surface.
    virtual void solid(const XoGePolyhedron& body);

    virtual void pushModelTransform(const XoGeMatrix3d& transform) = 0;
    virtual void popModelTransform() = 0;
    virtual void draw(XoGiDrawable* drawable) = 0;  // a nested drawable, which is added to the path; null does nothing
};

// Calls `call` for each face of a shell with a single outline. Holes are connected to it by pairs of hidden edges, so
// that a point-in-polygon test that counts crossings works for faces with holes.
using XoGiFaceCall = std::function<void(int face, const XoGePoint3d* points, const uint8_t* edgeFlags, int count)>;
void xogiForEachFace(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                     const uint8_t* edgeFlags, const XoGiFaceCall& call);

// The purpose of a drawing pass.
enum XoGiRegenType : int {
    kXoGiStandardDisplay = 2,
    kXoGiHideOrShade = 3,
    kXoGiRender = 4,
    kXoGiExtentsOrExplode = 5,
};

struct XoGiPathLink {
    XoGiDrawable* drawable = nullptr;
    XoDbObjectId id;       // null if the drawable is not in a drawing
    XoGeMatrix3d toWorld;  // from the coordinates in which the drawable is placed
};

class XoGiCommonDraw {
public:
    virtual ~XoGiCommonDraw();
    virtual int regenType() const = 0;    // an XoGiRegenType
    virtual bool regenAbort() const = 0;  // true if drawing must stop
    virtual XoGiTraits& traits() = 0;
    virtual XoGiGeometry& geometry() = 0;
    virtual XoDbDatabase* database() const = 0;                 // null outside drawings
    virtual const std::vector<XoGiPathLink>& path() const = 0;  // outermost first, the drawable itself last
    virtual XoGsView* view() const = 0;                         // null while the viewport shows 2D wireframe
};

class XoGiWorldDraw : public virtual XoGiCommonDraw {};

class XoGiViewportDraw : public virtual XoGiCommonDraw {
public:
    virtual int viewportNumber() const = 0;
    virtual XoDbObjectId viewportId() const = 0;
    virtual XoGeVector3d viewDirection() const = 0;  // from the target to the eye, unit length
    virtual double pixelSize() const = 0;            // in drawing units
};
