// A stream that removes hidden lines. One stream serves one pass:
//
//   ZelStreamPelkoHlr stream(database, &output);
//   stream.setCamera(...);
//   stream.initRenderer();
//   stream.streamEntity(entity);  // for each
//   stream.getResults();          // draws the visible lines into `output`
//
// Every primitive is tagged with a number, under which its traits are kept. Without an output stream the results stay
// in the stream for the caller to read.
#pragma once

#include <deque>
#include <map>
#include <tuple>

#include "base/display/StreamVolo.h"
#include "graphics/hiddenlines/HlrCurves.h"
#include "host/ge/Extents.h"
#include "siblings/hiddenline/Pelko17.h"

class ZelUiProgressWindow;

// The traits under which a primitive was drawn.
struct ZelHlrAttributes {
    XoCmColor color{};
    XoDbObjectId layer{}, linetype{}, material{};
    double linetypeScale = 1;
    int32_t lineweight = XoGiTraits::kLineweightByLayer;
    int64_t marker = 0;
    XoDbObjectId plotStyle{};
    int32_t plotStyleType = XoGiTraits::kPlotStyleByLayer;
};

// Equal for equal attributes, and ordered. The two texts are the colour's name and its book.
using ZelHlrAttributeKey = std::tuple<int64_t, uint32_t, XoDbObjectId, XoDbObjectId, XoDbObjectId, double, int32_t,
                                      XoDbObjectId, int32_t, std::wstring, std::wstring>;

class ZelStreamPelkoHlr : public ZelStreamVolo {
    XO_CLASS(ZelStreamPelkoHlr)

public:
    static constexpr int32_t kNoTag = PT_Rendition::kNoColor;  // of the lines along which faces intersect
    static constexpr int32_t kDefaultPrecision = 5000;

    ZelStreamPelkoHlr() : ZelStreamPelkoHlr(nullptr) {}
    explicit ZelStreamPelkoHlr(XoDbDatabase* database);
    // The output stream must outlive this one.
    ZelStreamPelkoHlr(XoDbDatabase* database, ZelStreamVolo* outputStream);
    ~ZelStreamPelkoHlr() override;

    // --- Settings; they take effect in initRenderer ---
    void loadSettings();
    int32_t precision() const { return m_precision; }  // window pixels for each screen pixel
    void setPrecision(int32_t precision);              // ignores values below 1
    bool skipCleanup() const { return m_skipsCleanup; }
    void setSkipCleanup(bool skip) { m_skipsCleanup = skip; }
    void setCleanup(bool on) { m_skipsCleanup = !on; }
    virtual void setCamera(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                           double fieldWidth, double fieldHeight, bool isPerspective);
    virtual bool usesOutputTransform() const { return true; }  // results are centred, and scaled to drawing units
    virtual void setExtents(const XoDbExtents& extents);       // maps them into the window
    const XoGeMatrix3d& deviceTransform() const { return m_deviceTransform; }

    bool showHidden = false;                  // keeps all hidden results
    std::vector<XoCmColor> keepHiddenColors;  // keeps the hidden results of these colours
    XoDbObjectIdArray keepHiddenMaterials;    // and of these materials
    bool faceIntersections = true;

    // --- The pass ---
    void initRenderer(bool forceHidden = false);
    // Returns false if nothing was reported or the user cancelled. The meter's positions run from 200 to 300.
    bool getResults(ZelUiProgressWindow* meter = nullptr);
    void releaseRenderer();  // also frees the results

    // --- Results ---
    struct Point {
        XoGePoint3d place;
        int32_t tag = 0;
        bool isHidden = false;
    };
    // Vertical curves come first, then horizontal, mostly horizontal and mostly vertical ones, each in ascending
    // direction; last those that the clean-up leaves alone.
    int curveCount() const { return static_cast<int>(m_curves.size()); }
    const ZelHlrCurve* curveAt(int index) const;  // null for an index outside
    int pointCount() const { return static_cast<int>(m_points.size()); }
    const Point* pointAt(int index) const;                                               // null for an index outside
    Volo::ErrorStatus attributesOfTag(int32_t tag, ZelHlrAttributes& attributes) const;  // InvalidInput without one
    static ZelHlrAttributeKey attributeKey(const ZelHlrAttributes& attributes);
    // As the renderer reported them, with their tags: not centred, scaled, filtered or cleaned up.
    const std::vector<ZelHlrCurve>& rawSegments() const { return m_rawSegments; }
    const XoDbExtents& extents() const { return m_extents; }
    // Finds the layer of the output drawing that corresponds to `source`, or else its current layer.
    static void mapLayer(XoDbObjectId source, XoDbObjectId& mapped, XoDbDatabase* outputDatabase);

    // Push the drawing's current layer, colour, linetype, linetype scale and lineweight on any stream, and pop them.
    static void pushCurrentTraits(ZelStreamVolo& stream, const XoDbDatabase& database);
    static void popCurrentTraits(ZelStreamVolo& stream);

    // --- Primitives and queries ---
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void body(const Ostrel::Body& body) override;
    void solid(const ZelSolidBody& solid) override;
    bool isPerspective() const override { return m_isPerspective; }
    bool streamQuery5() const override { return false; }
    int visualStyleType() const override;

protected:
    // Hand geometry to the renderer under the present tag. They are only called between initRenderer and
    // releaseRenderer.
    virtual void sendPolygon(PT_Polygon outline);
    virtual void sendSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    virtual void sendPoint(const XoGePoint3d& point);
    // Begins a primitive near the point: gives it the next tag and keeps its traits. Returns false without a renderer.
    bool recordAttributes(const XoGePoint3d& point);

    std::shared_ptr<PT_Renderer_Data> m_renderer;
    PT_Rendition m_rendition;
    std::pair<double, double> m_deviceResolution;  // of what is sent in window coordinates: in the plane and in depth
    bool m_isFillsOnly = false;                    // polygons send no edges

private:
    class Progress;
    void computeWindow();
    const ZelHlrAttributes* attributesOf(int32_t tag) const;
    XoGePoint3d fromDevice(const XoGePoint3d& point) const;
    void readSegments();
    void readPoints();
    void computeOutputTransform();
    bool survives(int32_t tag, bool isHidden) const;
    double resultTolerance() const;
    bool collectCurves(Progress& progress);
    bool emit(Progress& progress);

    ZelStreamVolo* m_outputStream = nullptr;
    int32_t m_precision = kDefaultPrecision;
    bool m_skipsCleanup = true, m_isPerspective = false;
    XoGeVector2d m_windowSize;   // in pixels, not rounded
    XoGeVector2d m_field{1, 1};  // what the camera shows, in drawing units at its target
    double m_pixelsPerUnit = 1;
    XoGeMatrix3d m_deviceTransform, m_outputTransform;

    std::map<ZelHlrAttributeKey, ZelHlrAttributes> m_attributeSets;
    std::deque<const ZelHlrAttributes*> m_attributesByTag;
    double m_largestCoordinate = 0;

    std::vector<ZelHlrCurve> m_rawSegments, m_curves;
    std::vector<Point> m_points;
    XoDbExtents m_extents;
};
