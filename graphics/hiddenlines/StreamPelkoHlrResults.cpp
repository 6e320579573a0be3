// Reads what the renderer reports, cleans it up and hands it to the output stream.
#include "base/data/ForeignTraits.h"
#include "base/display/Markers.h"
#include "base/geometry/Constants.h"
#include "graphics/hiddenlines/StreamPelkoHlr.h"
#include "host/db/tables/SymbolTables.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace PT_Option_Name;

namespace {

constexpr int32_t kProcessingLinesText = 22968;
constexpr double kFirstPosition = 200, kPositions = 100;
constexpr double kShareOfCoordinates = 1e-13, kShareOfSize = 1e-10;

// The order of the values is the order in which collectCurves sorts the curves.
enum class Bucket { Vertical, Horizontal, MostlyHorizontal, MostlyVertical };

// Width is tested first, so a curve within the tolerance both ways counts as vertical. From (0, 0)
// to (10, 3) is mostly horizontal; an exact diagonal is mostly vertical, and smallLength keeps
// rounding from tipping it over.
Bucket bucketOf(const ZelHlrCurve& curve, double tolerance) {
    const double width = std::abs(curve.end.x - curve.start.x), height = std::abs(curve.end.y - curve.start.y);
    if (width <= tolerance)
        return Bucket::Vertical;
    if (height <= tolerance)
        return Bucket::Horizontal;
    return width > height + ZelGe::smallLength ? Bucket::MostlyHorizontal : Bucket::MostlyVertical;
}

// Makes x ascend for the two horizontal buckets and y for the two vertical ones: (10, 3) to (0, 0)
// becomes (0, 0) to (10, 3). The bucket doesn't change, as it depends on absolute differences.
void orient(ZelHlrCurve& curve, double tolerance) {
    const Bucket bucket = bucketOf(curve, tolerance);
    const bool isAlongX = bucket == Bucket::Horizontal || bucket == Bucket::MostlyHorizontal;
    if (isAlongX ? curve.end.x < curve.start.x : curve.end.y < curve.start.y)
        std::swap(curve.start, curve.end);
}

// Draws flat lines into the output stream, with traits that its drawing knows.
class LineWriter {
public:
    explicit LineWriter(ZelStreamVolo& output) : m_output(output), m_traitMap(output.database()) {
        // Stands in for results without recorded traits, such as the lines along which faces
        // intersect.
        m_untagged = {.color = XoCmColor::byBlock(), .lineweight = XoGiTraits::kLineweightByBlock, .marker = 1};
        if (const XoDbDatabase* database = output.database()) {
            m_untagged.layer = xodbLayerId(*database, L"0");
            m_untagged.linetype = xodbFindRecord(*database, XoDbTable::Linetypes, L"ByBlock");
        }
    }

    // A null `recorded` selects the untagged traits. Layer and linetype ids go through the trait
    // map because they may belong to another drawing. Each push has its pop here, so the output
    // stream's traits are as before after every line.
    void write(const XoGePoint3d& start, const XoGePoint3d& end, const ZelHlrAttributes* recorded) {
        const ZelHlrAttributes& attributes = recorded ? *recorded : m_untagged;
        m_output.pushLayer(m_traitMap.layer(attributes.layer));
        m_output.pushColor(attributes.color);
        m_output.pushLinetype(m_traitMap.linetype(attributes.linetype));
        m_output.pushLinetypeScale(attributes.linetypeScale);
        m_output.pushLineweight(attributes.lineweight);
        m_output.pushMarker(attributes.marker);
        m_output.drawLineSegment({start.x, start.y, 0}, {end.x, end.y, 0});
        m_output.popMarker();
        m_output.popLineweight();
        m_output.popLinetypeScale();
        m_output.popLinetype();
        m_output.popColor();
        m_output.popLayer();
    }

private:
    ZelStreamVolo& m_output;
    ZelTraitMap m_traitMap;
    ZelHlrAttributes m_untagged;
};

}  // namespace

// Spreads the meter's range evenly over the raw segments and points. With 40 segments and 10
// points the step is 2, and the positions shown are 200, 202 and so on up to 298. The number of
// steps must not be zero; getResults returns before that can happen.
class ZelStreamPelkoHlr::Progress {
public:
    Progress(ZelUiProgressWindow* meter, size_t steps)
        : m_meter(meter), m_step(kPositions / static_cast<double>(steps)) {
        if (meter)
            meter->setMessage(zelText(kProcessingLinesText).c_str());
    }

    // Returns false if the user has cancelled.
    bool tick() {
        if (!m_meter)
            return true;
        m_meter->setPosition(static_cast<int>(m_position));
        m_position += m_step;
        if (!m_meter->cancelRequested())
            return true;
        m_meter->finish(true);
        return false;
    }

private:
    ZelUiProgressWindow* m_meter;
    double m_position = kFirstPosition, m_step;
};

bool ZelStreamPelkoHlr::getResults(ZelUiProgressWindow* meter) {
    if (!m_renderer)
        return false;
    // Updates the whole chain, renderer first, so that the capture driver is filled before its
    // lists are read.
    for (PT_Renderer_Data* driver = m_renderer.get(); driver; driver = driver->next())
        driver->update();
    readSegments();
    readPoints();
    if (m_rawSegments.empty() && m_points.empty())
        return false;

    Progress progress(meter, m_rawSegments.size() + m_points.size());
    // Needs the extents that reading has just gathered, and collectCurves in turn needs the
    // transform.
    computeOutputTransform();
    // Without an output stream the pass ends with the curves in m_curves.
    return collectCurves(progress) && (!m_outputStream || emit(progress));
}

// The device transform only scales and moves, and may be too small for a general inverse.
XoGePoint3d ZelStreamPelkoHlr::fromDevice(const XoGePoint3d& point) const {
    const XoGeMatrix3d& device = m_deviceTransform;
    return {(point.x - device(0, 3)) / device(0, 0), (point.y - device(1, 3)) / device(1, 1),
            (point.z - device(2, 3)) / device(2, 2)};
}

void ZelStreamPelkoHlr::readSegments() {
    PT_Option_Table& captured = m_renderer->next()->options();
    const auto* ends = captured.get<std::vector<XoGePoint3d>>(kSegmentPoints);
    const auto* tags = captured.get<std::vector<uint32_t>>(kSegmentTags);
    const auto* flags = captured.get<std::vector<uint32_t>>(kSegmentHiddenFlags);
    // Nothing is read if the end points or the tags are missing; missing flags mean that
    // everything is visible.
    for (size_t i = 0; ends && tags && i < tags->size(); ++i) {
        // Each tag owns two successive points: tag entry 3 goes with points 6 and 7.
        const XoGePoint3d &start = (*ends)[2 * i], &end = (*ends)[2 * i + 1];
        if (start.isEqualTo(end))
            continue;
        m_rawSegments.push_back(
            {fromDevice(start), fromDevice(end), static_cast<int32_t>((*tags)[i]), flags && (*flags)[i]});
        // The extents also take in hidden segments that survives() later rejects.
        m_extents.addPoint(m_rawSegments.back().start);
        m_extents.addPoint(m_rawSegments.back().end);
    }
}

void ZelStreamPelkoHlr::readPoints() {
    PT_Option_Table& captured = m_renderer->next()->options();
    const auto* places = captured.get<std::vector<XoGePoint3d>>(kPoints);
    const auto* tags = captured.get<std::vector<uint32_t>>(kPointTags);
    const auto* flags = captured.get<std::vector<uint32_t>>(kPointHiddenFlags);
    for (size_t i = 0; places && tags && i < tags->size(); ++i) {
        m_points.push_back({fromDevice((*places)[i]), static_cast<int32_t>((*tags)[i]), flags && (*flags)[i]});
        m_extents.addPoint(m_points.back().place);
    }
}

// Centres the results first and then scales them. With the centre at (100, 40) and 50 pixels per
// unit, (150, 40) moves to (50, 0) and ends at (1, 0). Without an output stream they are only
// centred; for sections the transform keeps its default.
void ZelStreamPelkoHlr::computeOutputTransform() {
    if (!usesOutputTransform())
        return;
    m_outputTransform = XoGeMatrix3d::translation(-m_extents.centre().asVector());
    if (!m_outputStream)
        return;
    const XoGeMatrix3d toUnits = XoGeMatrix3d::scaling(1 / m_pixelsPerUnit);
    m_outputTransform.preMultBy(toUnits);
    // Scaled but not centred, which is enough for resultTolerance, as it uses only the size.
    m_extents.transformBy(toUnits);
}

// Null for kNoTag, negative tags and tags that were not handed out. Callers take null as a line
// without a primitive of its own.
const ZelHlrAttributes* ZelStreamPelkoHlr::attributesOf(int32_t tag) const {
    return tag >= 0 && tag < kNoTag && tag < std::ssize(m_attributesByTag) ? m_attributesByTag[tag] : nullptr;
}

// Visible results stay, and so do hidden ones without attributes, since there is no colour or
// material to test.
bool ZelStreamPelkoHlr::survives(int32_t tag, bool isHidden) const {
    const ZelHlrAttributes* attributes = attributesOf(tag);
    if (!isHidden || showHidden || !attributes)
        return true;
    return std::find(keepHiddenColors.begin(), keepHiddenColors.end(), attributes->color) != keepHiddenColors.end() ||
           keepHiddenMaterials.contains(attributes->material);
}

// Results of a model far from the origin are less exact than their own coordinates suggest.
double ZelStreamPelkoHlr::resultTolerance() const {
    // The largest of three bounds wins. A coordinate of 1,000,000 contributes 1e-7, as does a
    // diagonal of 1,000.
    return std::max({XoGeContext::gTol.equalPoint, kShareOfCoordinates * m_largestCoordinate,
                     kShareOfSize * m_extents.size().length()});
}

bool ZelStreamPelkoHlr::collectCurves(Progress& progress) {
    const double tolerance = resultTolerance();
    std::vector<ZelHlrCurve> cleaned, untouched;
    // Works on a copy, so rawSegments() still returns what the renderer reported.
    for (ZelHlrCurve curve : m_rawSegments) {
        if (!progress.tick())
            return false;
        curve.start.transformBy(m_outputTransform);
        curve.end.transformBy(m_outputTransform);
        // Length is measured in the picture alone, so a line seen end-on is dropped however deep
        // it runs.
        if (!survives(curve.tag, curve.isHidden) || (curve.end - curve.start).convert2d().length() <= tolerance)
            continue;
        // Only primitives with a marker below the section lines are cleaned up. Section lines and
        // face intersections go to `untouched`, so they can't be merged with model edges.
        const ZelHlrAttributes* attributes = attributesOf(curve.tag);
        (attributes && attributes->marker < ZelMarker::kFirstSectionLine ? cleaned : untouched).push_back(curve);
    }
    m_curves = m_skipsCleanup ? std::move(cleaned) : Zel::withoutOverlaps(cleaned, tolerance);
    // A stable sort keeps the former order within each bucket.
    std::stable_sort(m_curves.begin(), m_curves.end(), [&](const ZelHlrCurve& a, const ZelHlrCurve& b) {
        return bucketOf(a, tolerance) < bucketOf(b, tolerance);
    });
    m_curves.insert(m_curves.end(), untouched.begin(), untouched.end());
    for (ZelHlrCurve& curve : m_curves)
        orient(curve, tolerance);
    return true;
}

// Draws the curves and then the points. The curves were already counted on the meter in
// collectCurves, so only points tick here.
bool ZelStreamPelkoHlr::emit(Progress& progress) {
    LineWriter writer(*m_outputStream);
    // The exchange leaves m_curves empty, so curveCount() is 0 once the results have gone to the
    // output stream.
    for (const ZelHlrCurve& curve : std::exchange(m_curves, {}))
        writer.write(curve.start, curve.end, attributesOf(curve.tag));
    for (const Point& point : m_points) {
        if (!progress.tick())
            return false;
        if (survives(point.tag, point.isHidden))
            writer.write(m_outputTransform * point.place, m_outputTransform * point.place, attributesOf(point.tag));
    }
    return true;
}

const ZelHlrCurve* ZelStreamPelkoHlr::curveAt(int index) const {
    return index >= 0 && index < curveCount() ? &m_curves[index] : nullptr;
}

const ZelStreamPelkoHlr::Point* ZelStreamPelkoHlr::pointAt(int index) const {
    return index >= 0 && index < pointCount() ? &m_points[index] : nullptr;
}

// Leaves `attributes` unchanged when the tag has none.
ErrorStatus ZelStreamPelkoHlr::attributesOfTag(int32_t tag, ZelHlrAttributes& attributes) const {
    const ZelHlrAttributes* recorded = attributesOf(tag);
    if (!recorded)
        return ErrorStatus::InvalidInput;
    attributes = *recorded;
    return ErrorStatus::Ok;
}

// Without an output database `mapped` keeps the value it came with.
void ZelStreamPelkoHlr::mapLayer(XoDbObjectId source, XoDbObjectId& mapped, XoDbDatabase* outputDatabase) {
    if (outputDatabase && Zel::mapRecordToDatabase(source, outputDatabase, mapped) != ErrorStatus::Ok)
        mapped = outputDatabase->header().id(XoDbSetting::CurrentLayer);
}
