/*
 * Measures drawables instead of showing them: each primitive is taken to world coordinates and
 * added to one box. Blocks are measured once per rotation and scale, and the result is moved to
 * further places.
 */
#include "host/gi/ExtentsPass.h"

#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/StrokeFont.h"

namespace {

// Counts measurements of all blocks together. Beyond it, a block that has no measurement yet is
// still measured exactly.
constexpr int kMostExactBlocks = 5000;

std::array<double, 9> axesOf(const XoGeMatrix3d& matrix) {
    std::array<double, 9> axes;
    for (size_t i = 0; i < axes.size(); ++i) {
        const double value = matrix.entry[i / 3][i % 3];
        axes[i] = std::isnan(value) ? 0 : value;  // A map cannot order keys that hold a NaN.
    }
    return axes;
}

}  // namespace

void xogiAddTextBox(const XoGiText& text, XoDbExtents& box) {
    const auto area = XoGiStrokeFont::textBox(text.string, text.height, text.widthFactor, text.oblique);
    for (const XoGePoint3d& corner : area.corners(xogiTextToWorld(text)))
        box.addPoint(corner);
}

void XoGiExtentsPass::addBlock(XoDbObjectId block, const std::function<void()>& drawContents) {
    const XoGeMatrix3d toWorld = modelToWorld();
    // Nested calls can add blocks to m_blocks while this reference is in use; insertion into a
    // std::map leaves it valid.
    std::map<Axes, Measured>& known = m_blocks[block];
    XoDbExtents box;
    if (const auto same = known.find(axesOf(toWorld)); same != known.end()) {
        box = same->second.box;
        // With equal axes only the position differs. A box measured at x = 10 and needed at x = 25
        // moves by 15.
        box.transformBy(XoGeMatrix3d::translation(toWorld.translation() - same->second.toWorld.translation()));
    } else if (!known.empty() && m_blocksMeasured >= kMostExactBlocks) {
        const Measured& other = known.begin()->second;
        box = other.box;
        box.transformBy(toWorld * other.toWorld.inverse());
    } else {
        ++m_blocksMeasured;
        // Sets the total aside so that m_box collects only this block's contents. Nested blocks do
        // the same in turn.
        const XoDbExtents before = std::exchange(m_box, {});
        drawContents();
        box = std::exchange(m_box, before);
        known.emplace(axesOf(toWorld), Measured{toWorld, box});
    }
    m_box.addExt(box);
}

// The closing edge is ignored, because both its ends are already in the box.
void XoGiExtentsPass::polyline(const XoGePoint3d* points, int count, bool) {
    for (int i = 0; i < count; ++i)
        m_box.addPoint(modelToWorld() * points[i]);
}

void XoGiExtentsPass::polygon(const XoGePoint3d* points, const uint8_t*, int count) {
    polyline(points, count, true);
}

void XoGiExtentsPass::circularArc(const XoGeCircArc3d& arc) {
    auto placed = arc;
    if (placed.transformBy(modelToWorld()))
        return m_box.addExt(placed.extents());
    // Chords of the untransformed arc, because polyline applies the transform.
    const auto chords = xogiChords(arc, kXoGiFineChords);
    polyline(chords.data(), static_cast<int>(chords.size()), false);
}

void XoGiExtentsPass::text(const XoGiText& text) {
    xogiAddTextBox(xogiTransformed(text, modelToWorld()), m_box);
}
