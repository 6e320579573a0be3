// The graphics library's interface to hidden-line removal. Drivers are loaded by name and chained:
//
//   "hlr17.pdi" (hides)  ->  "CaptureLines.pdi" (keeps the results)  ->  "null17.pdi" (a window that shows nothing)
//
// Set a driver's options, establish it, draw into the first of the chain, update it, and read the captured arrays.
#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "siblings/hiddenline/HiddenLineCamera.h"

using PT_Polygon = std::span<const XoGePoint3d>;
using PT_Option_Value = std::variant<std::monostate, bool, std::pair<int32_t, int32_t>, std::pair<double, double>,
                                     std::vector<XoGePoint3d>, std::vector<uint32_t>>;

namespace PT_Option_Name {
// Options of the device. Their values are two integers.
inline constexpr const char* kWindowSize = "Window Size";
inline constexpr const char* kWindowOrigin = "Window Origin";
// Options of the hidden-line renderer. Their values are booleans.
inline constexpr const char* kDisplayHiddenLines = "Display Hidden Lines";
inline constexpr const char* kDisplayIntersections = "Display Intersections";
// An option of the hidden-line renderer: the rounding error of device coordinates, in the window's plane and in depth.
inline constexpr const char* kResolution = "Resolution";
// The results of the capturing renderer. Segments have two points each. The flags are absent unless hidden lines are
// displayed.
inline constexpr const char* kSegmentPoints = "SegmentPointArray";
inline constexpr const char* kSegmentTags = "SegmentIndexArray";
inline constexpr const char* kSegmentHiddenFlags = "SegmentHiddenFlagsArray";
inline constexpr const char* kPoints = "PointArray";
inline constexpr const char* kPointTags = "PointIndexArray";
inline constexpr const char* kPointHiddenFlags = "PointHiddenFlagsArray";
}  // namespace PT_Option_Name

class PT_Option {
public:
    void set(PT_Option_Value value) { m_value = std::move(value); }
    const PT_Option_Value& value() const { return m_value; }

private:
    PT_Option_Value m_value;
};

class PT_Option_Table {
public:
    explicit PT_Option_Table(std::initializer_list<const char*> names);
    PT_Option* find(const char* name);  // null for a name that the driver doesn't know

    // Does nothing for an unknown name.
    void set(const char* name, PT_Option_Value value);
    // Returns null if the option is unknown, was not set or holds another type.
    template <class T>
    const T* get(const char* name) {
        const PT_Option* option = find(name);
        return option ? std::get_if<T>(&option->value()) : nullptr;
    }

private:
    std::map<std::string, PT_Option, std::less<>> m_options;
};

// How the next primitive is drawn. The results have its 24-bit colour as their tag.
struct PT_Rendition {
    static constexpr uint32_t kNoColor = 0xFFFFFF;
    void setColor(uint32_t rgb) { color = rgb & kNoColor; }

    uint32_t color = 0;
    HiddenLineCamera camera;
    XoGeVector2d field{1, 1};  // what the window shows at the camera's target, in drawing units
};

// A driver. It overrides the functions that it needs; the others do nothing.
class PT_Renderer_Data {
public:
    virtual ~PT_Renderer_Data();
    PT_Option_Table& options() { return m_options; }
    PT_Renderer_Data* next() const { return m_next.get(); }

    virtual void establish() {}  // Begins a picture with the current options of the chain.
    virtual void update() {}     // Passes the picture on to the next driver.

    // World coordinates.
    virtual void polygon(const PT_Rendition&, PT_Polygon) {}
    virtual void polyline(const PT_Rendition&, const XoGePoint3d&, const XoGePoint3d&) {}
    virtual void marker(const PT_Rendition&, const XoGePoint3d&) {}
    // Window coordinates; a smaller z is nearer.
    virtual void devicePolygon(PT_Polygon) {}
    virtual void devicePolyline(const PT_Rendition&, const XoGePoint3d&, const XoGePoint3d&) {}
    virtual void deviceMarker(const PT_Rendition&, const XoGePoint3d&) {}

    PT_Renderer_Data(std::initializer_list<const char*> optionNames, std::shared_ptr<PT_Renderer_Data> next)
        : m_options(optionNames), m_next(std::move(next)) {}

private:
    PT_Option_Table m_options;
    std::shared_ptr<PT_Renderer_Data> m_next;
};

// Makes a driver that draws into `next`, which is null for a device.
using PD_Routine = std::shared_ptr<PT_Renderer_Data> (*)(std::shared_ptr<PT_Renderer_Data> next);
// Returns null for an unknown pair of names. The drivers are part of this library and need no unloading.
PD_Routine PD_Load_Dynamic_Routine(const char* driver, const char* routine);
