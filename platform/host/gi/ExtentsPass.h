// A drawing pass that only computes the extents of what is drawn.
#pragma once

#include <array>
#include <functional>
#include <map>

#include "host/ge/Extents.h"
#include "host/gi/DrawingPass.h"

class XoGiExtentsPass : public XoGiDrawingPass {
public:
    explicit XoGiExtentsPass(XoDbDatabase* database) : XoGiDrawingPass(database, kXoGiExtentsOrExplode) {}

    const XoDbExtents& box() const { return m_box; }

    // Adds the contents of a block under the current transform. `drawContents` is called only once for each rotation
    // and scale of the block, so nested blocks do not multiply the work. If there are very many of those, the box of an
    // earlier one is transformed instead, which can be larger than necessary.
    void addBlock(XoDbObjectId block, const std::function<void()>& drawContents);

    void polyline(const XoGePoint3d* points, int count, bool isClosed) override;
    void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    void xline(const XoGePoint3d&, const XoGePoint3d&) override {}
    void ray(const XoGePoint3d&, const XoGePoint3d&) override {}
    void text(const XoGiText& text) override;

private:
    using Axes = std::array<double, 9>;  // The transform without its translation.
    struct Measured {
        XoGeMatrix3d toWorld;
        XoDbExtents box;
    };

    XoDbExtents m_box;
    std::map<XoDbObjectId, std::map<Axes, Measured>> m_blocks;
    int m_blocksMeasured = 0;
};

// Both are also used by the recorder.
inline constexpr int kXoGiFineChords = 360;  // Steps for a full circle, for chords that are picked and measured.
void xogiAddTextBox(const XoGiText& text, XoDbExtents& box);
