// What a drawable is given to draw into: traits, geometry, and where it is being drawn.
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

// How the next primitives look. A drawable sets members as it likes: changes end with it.
struct XoGiTraits {
    static constexpr int32_t kLineweightByLayer = -1, kLineweightByBlock = -2, kLineweightDefault = -3;
    static constexpr int32_t kPlotStyleByLayer = 0, kPlotStyleByBlock = 1, kPlotStyleDefault = 2, kPlotStyleById = 3;

    XoDbObjectId layer;
    XoCmColor color = XoCmColor::byLayer();
    XoDbObjectId linetype;  // null: by layer
    double linetypeScale = 1;
    int32_t lineweight = kLineweightByLayer;  // else hundredths of a millimetre
    XoGiFillType fillType = XoGiFillType::Outline;
    XoDbObjectId material;
    int32_t plotStyleType = kPlotStyleByLayer;
    XoDbObjectId plotStyle;
    double thickness = 0;
    int64_t marker = 0;  // names the part of the object that is drawn; 0 none
};

// One line of text, its start on the base line.
struct XoGiText {
    XoGePoint3d position;
    XoGeVector3d normal{0, 0, 1};
    XoGeVector3d direction{1, 0, 0};
    double height = 1;
    double widthFactor = 1;
    double oblique = 0;
    std::wstring string;
};

// Points are in the coordinates of the drawable. What a sink doesn't override arrives as something simpler.
class XoGiGeometry {
public:
    virtual ~XoGiGeometry();

    void lineSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    virtual void polyline(const XoGePoint3d* points, int count, bool isClosed = false) = 0;
    // An area, its outline closed by itself. Edge i runs from point i to the next; null flags: all edges show.
    virtual void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) = 0;
    virtual void circularArc(const XoGeCircArc3d& arc) = 0;
    virtual void xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) = 0;  // endless both ways
    virtual void ray(const XoGePoint3d& start, const XoGePoint3d& through) = 0;
    virtual void text(const XoGiText& text) = 0;
    // `faces`: count, that many indices, and so on; a negative count is a hole in the face before it. Edge flags run
    // in the order of the indices. Default: polygons, a face with holes as its loops.
    virtual void shell(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                       const uint8_t* edgeFlags = nullptr);
    virtual void mesh(int rows, int columns, const XoGePoint3d* points);  // row by row; default: polygons
    // A body: its faces as areas, its true edges as lines. Default: shell and polylines.
    virtual void solid(const XoGePolyhedron& body);

    virtual void pushModelTransform(const XoGeMatrix3d& transform) = 0;
    virtual void popModelTransform() = 0;
    virtual void draw(XoGiDrawable* drawable) = 0;  // with its own traits, its id in the path; null does nothing
};

// Each face of a shell as one outline, with its number. Holes are joined to it by hidden edges that run both ways, so
// that a test by counting crossings finds them empty.
using XoGiFaceCall = std::function<void(int face, const XoGePoint3d* points, const uint8_t* edgeFlags, int count)>;
void xogiForEachFace(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                     const uint8_t* edgeFlags, const XoGiFaceCall& call);

// Why something is being drawn.
enum XoGiRegenType : int {
    kXoGiStandardDisplay = 2,
    kXoGiHideOrShade = 3,
    kXoGiRender = 4,
    kXoGiExtentsOrExplode = 5,
};

struct XoGiPathLink {
    XoGiDrawable* drawable = nullptr;
    XoDbObjectId id;       // null for what lives in no drawing
    XoGeMatrix3d toWorld;  // from the coordinates that hold the drawable
};

class XoGiCommonDraw {
public:
    virtual ~XoGiCommonDraw();
    virtual int regenType() const = 0;    // an XoGiRegenType
    virtual bool regenAbort() const = 0;  // true: stop drawing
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
    virtual double pixelSize() const = 0;            // drawing units a pixel
};
