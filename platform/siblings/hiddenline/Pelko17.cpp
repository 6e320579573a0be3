/*
 * Chains drivers that pass a drawing through hidden-line removal. Establishing the hidden-line
 * renderer empties its engine and reads the options of the chain. Drawing calls then project world
 * coordinates, or take window coordinates as they are, and store them in the engine. The update
 * runs the engine and writes the results into the option table of the next driver. The capturing
 * driver and the null device override nothing and serve as option tables.
 */
#include "siblings/hiddenline/Pelko17.h"

#include "siblings/hiddenline/HiddenLineEngine.h"

using namespace PT_Option_Name;

// Later calls add no names, so this list fixes what the table knows. An option holds no value
// until it is set, and `get` returns null for it until then.
PT_Option_Table::PT_Option_Table(std::initializer_list<const char*> names) {
    for (const char* name : names)
        m_options[name];
}

PT_Option* PT_Option_Table::find(const char* name) {
    const auto found = m_options.find(name);
    return found != m_options.end() ? &found->second : nullptr;
}

void PT_Option_Table::set(const char* name, PT_Option_Value value) {
    if (PT_Option* option = find(name))
        option->set(std::move(value));
}

PT_Renderer_Data::~PT_Renderer_Data() = default;

namespace {

using Driver = std::shared_ptr<PT_Renderer_Data>;
using IntegerPair = std::pair<int32_t, int32_t>;

class HiddenLineRenderer : public PT_Renderer_Data {
public:
    explicit HiddenLineRenderer(Driver next)
        : PT_Renderer_Data({kDisplayHiddenLines, kDisplayIntersections, kResolution}, std::move(next)) {}

    // This must come before drawing, because it discards the engine's contents and reads the
    // window that cameraFor uses. Options changed afterwards take effect at the next call.
    void establish() override {
        m_engine = {};
        m_run = {.hidden = isOn(kDisplayHiddenLines), .intersections = isOn(kDisplayIntersections)};
        if (const auto* resolution = options().get<std::pair<double, double>>(kResolution))
            m_run.resolution = {resolution->first, resolution->second};
        m_windowSize = ofDevice(kWindowSize);
        // A window of 800 by 600 with its origin at (10, 20) has its centre at (410, 320).
        m_windowCentre = XoGePoint2d() + ofDevice(kWindowOrigin) + m_windowSize / 2;
    }

    void update() override {
        m_engine.run(m_run);
        if (next()) {
            handOnSegments(next()->options());
            handOnPoints(next()->options());
        }
    }

    // The first point stands for the whole outline when the resolution is estimated, so an empty
    // outline has to be turned away before `front()`.
    void polygon(const PT_Rendition& rendition, PT_Polygon outline) override {
        if (!outline.empty())
            m_engine.addPolygon(cameraFor(rendition, outline.front()).project(outline));
    }
    // A line for which the projection returns nothing is dropped. Otherwise it takes the same path
    // as one given in window coordinates.
    void polyline(const PT_Rendition& rendition, const XoGePoint3d& start, const XoGePoint3d& end) override {
        if (const auto seen = cameraFor(rendition, start).project(start, end))
            devicePolyline(rendition, seen->start, seen->end);
    }
    void marker(const PT_Rendition& rendition, const XoGePoint3d& point) override {
        if (const auto seen = cameraFor(rendition, point).project(point))
            deviceMarker(rendition, *seen);
    }
    void devicePolygon(PT_Polygon outline) override { m_engine.addPolygon(outline); }
    void devicePolyline(const PT_Rendition& rendition, const XoGePoint3d& start, const XoGePoint3d& end) override {
        m_engine.addSegment(start, end, rendition.color);
    }
    void deviceMarker(const PT_Rendition& rendition, const XoGePoint3d& point) override {
        m_engine.addPoint(point, rendition.color);
    }

private:
    bool isOn(const char* name) {
        const bool* value = options().get<bool>(name);
        return value && *value;
    }

    // The nearest driver down the chain that holds an integer pair under this name wins. Drivers
    // that know the name but have no value for it are passed over.
    XoGeVector2d ofDevice(const char* name) const {
        for (PT_Renderer_Data* driver = next(); driver; driver = driver->next())
            if (const auto* value = driver->options().get<IntegerPair>(name))
                return XoGeVector2d(value->first, value->second);
        return {};
    }

    // Also notes how exact the coordinates of a primitive near `point` can be.
    HiddenLineCamera cameraFor(const PT_Rendition& rendition, const XoGePoint3d& point) {
        HiddenLineCamera camera = rendition.camera;
        const XoGeVector2d& field = rendition.field;
        // All four sizes must be positive, or the scale would be zero, negative or a division by
        // zero; the camera then keeps the window it came with. A window 800 wide that shows a
        // field of 40 gets a scale of 20.
        if (std::min({m_windowSize.x, m_windowSize.y, field.x, field.y}) > 0)
            camera.setWindow(m_windowCentre, {m_windowSize.x / field.x, m_windowSize.y / field.y});
        // The resolution only grows during a picture, so the coarsest primitive decides: 0.001
        // becomes 0.004 after a primitive with 0.004, and a later 0.002 changes nothing. A value
        // that is not finite would spoil the tolerance for the whole run.
        if (const double resolution = camera.resolutionAt(point); std::isfinite(resolution))
            m_run.resolution = {std::max(m_run.resolution.border, resolution),
                                std::max(m_run.resolution.depth, resolution)};
        return camera;
    }

    void handOnSegments(PT_Option_Table& capture) const {
        std::vector<XoGePoint3d> ends;
        std::vector<uint32_t> tags, flags;
        // The arrays run in parallel: segment i has the points 2i and 2i + 1, and entry i of the
        // tags and flags.
        for (const HiddenLineEngine::Segment& segment : m_engine.segments()) {
            ends.insert(ends.end(), {segment.start, segment.end});
            tags.push_back(segment.tag);
            flags.push_back(segment.isHidden);
        }
        capture.set(kSegmentPoints, std::move(ends));
        capture.set(kSegmentTags, std::move(tags));
        // Setting an empty value also removes the flags of an earlier picture, so a reader gets
        // null instead of flags that don't match the new segments.
        capture.set(kSegmentHiddenFlags, m_run.hidden ? PT_Option_Value(std::move(flags)) : PT_Option_Value());
    }

    void handOnPoints(PT_Option_Table& capture) const {
        std::vector<XoGePoint3d> places;
        std::vector<uint32_t> tags, flags;
        for (const HiddenLineEngine::Point& point : m_engine.points()) {
            places.push_back(point.place);
            tags.push_back(point.tag);
            flags.push_back(point.isHidden);
        }
        capture.set(kPoints, std::move(places));
        capture.set(kPointTags, std::move(tags));
        capture.set(kPointHiddenFlags, m_run.hidden ? PT_Option_Value(std::move(flags)) : PT_Option_Value());
    }

    HiddenLineEngine m_engine;
    HiddenLineEngine::Options m_run;
    XoGeVector2d m_windowSize;
    XoGePoint2d m_windowCentre;
};

Driver makeHiddenLineRenderer(Driver next) {
    return std::make_shared<HiddenLineRenderer>(std::move(next));
}

Driver makeCaptureRenderer(Driver next) {
    const auto names = {kSegmentPoints, kSegmentTags, kSegmentHiddenFlags, kPoints, kPointTags, kPointHiddenFlags};
    return std::make_shared<PT_Renderer_Data>(names, std::move(next));
}

Driver makeNullDevice(Driver next) {
    const auto names = {kWindowSize, kWindowOrigin};
    return std::make_shared<PT_Renderer_Data>(names, std::move(next));
}

constexpr struct {
    std::string_view driver, routine;
    PD_Routine make;
} kRoutines[] = {
    {"hlr17.pdi", "PD_Renderer", &makeHiddenLineRenderer},
    {"CaptureLines.pdi", "PD_Renderer", &makeCaptureRenderer},
    {"null17.pdi", "PD_Device", &makeNullDevice},
};

}  // namespace

// Both names must match exactly, including case. Neither may be null, because each is compared as
// a string.
PD_Routine PD_Load_Dynamic_Routine(const char* driver, const char* routine) {
    for (const auto& known : kRoutines)
        if (known.driver == driver && known.routine == routine)
            return known.make;
    return nullptr;
}
