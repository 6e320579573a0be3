// Redraws objects as if sketched by hand. Every line and arc becomes polylines that wander around it, overshoot its
// ends and swell near them. The numbers come from xoRand(), which the caller seeds.
#pragma once

#include "base/display/StreamVolo.h"
#include "host/rx/ErrorStatus.h"

class ZelStreamNapkin : public ZelStreamVolo {
    XO_CLASS(ZelStreamNapkin)

public:
    using Entities = std::vector<std::unique_ptr<XoDbEntity>>;

    struct Parameters {
        // The longest advance between two points. Curves shorter than this, and all curves if it is not positive, are
        // copied as they are.
        double step = 1;
        double deviation = 1;  // The largest sideways offset.
        double extension = 1;  // Stored for callers; the overshoot follows the step.
        int32_t strokes = 1;   // Polylines for each curve.
        bool overshootsEnds = true;
    };
    // Decides how step and deviation shrink for short curves. With any other value they do not.
    enum Style : uint32_t { kTight = 0, kLoose = 1, kMessy = 2 };

    ZelStreamNapkin() = default;
    // The new entities, which are in no drawing yet, are appended to `output`. Without it nothing is made.
    ZelStreamNapkin(XoDbDatabase* database, Entities* output) : ZelStreamVolo(database), m_output(output) {}

    void setParameters(const Parameters& parameters) { m_parameters = parameters; }
    void setStyle(uint32_t style) { m_style = style; }
    std::vector<XoDbEntity*> entities() const;

    void sketchCurve(const XoGeCurve3d& curve);  // A line segment or a circular arc.
    // Layers and linetypes of other drawings are brought into the stream's drawing.
    Volo::ErrorStatus applyCurrentAttributes(XoDbEntity& entity);

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    bool streamQuery5() const override { return false; }

private:
    void append(std::unique_ptr<XoDbEntity> entity);

    Entities* m_output = nullptr;
    uint32_t m_style = kLoose;
    Parameters m_parameters;
};
