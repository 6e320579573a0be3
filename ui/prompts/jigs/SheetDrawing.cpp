// The functions with which sheets draw previews and show tips.
#include "base/display/StreamVolo.h"
#include "base/units/Ucs.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputPoint.h"
#include "system/process/Clock.h"
#include "ui/prompts/jigs/Sheet.h"
#include "util/view/Coordinates.h"

namespace {

// A small window beside the cursor, which disappears at the next move or click.
class Tip : public XoEdInputPointMonitor {
public:
    void show(const ZelRmCString& text) {
        XoApDocument* const document = xoapDocManager()->curDocument();
        CWnd* const view = VoloGetCurrentDwgView();
        CPoint cursor;
        if (!document || !view || !GetCursorPos(&cursor))
            return;
        constexpr int kOffset = 10;
        m_window = std::make_unique<CWnd>(view);
        m_window->text = text;
        m_window->font = view->font;
        const XoFont font = view->font.value_or(XoFont());
        const int left = cursor.x + kOffset, top = cursor.y + kOffset;
        // The width is an estimate from the average character: 12 characters of 7 pixels give 84.
        // The offset keeps the tip clear of the cursor.
        m_window->rectangle = {left, top, left + font.averageWidth * static_cast<int>(text.size()), top + font.height};
        document->inputPointManager()->addPointMonitor(this);
    }
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult&) override {
        // The first input closes the tip and also ends its registration, so show has to add it
        // again.
        m_window.reset();
        input.document()->inputPointManager()->removePointMonitor(this);
        return Volo::ErrorStatus::Ok;
    }

private:
    std::unique_ptr<CWnd> m_window;
};

}  // namespace

XoGeMatrix3d& ZelUiPromptSheet::viewCoordinateSystem(XoGeMatrix3d& matrix, const XoGePoint3d& origin) {
    // The right factor applies first: a shape is turned into the view, then moved to the origin.
    // The other order would turn the origin as well.
    return matrix = XoGeMatrix3d::translation(origin.asVector()) * Zelu::viewMatrix();
}

void ZelUiPromptSheet::pushViewTransform(ZelStreamVolo& stream, const XoGePoint3d& origin, double scale) {
    XoGeMatrix3d matrix;
    viewCoordinateSystem(matrix, origin);
    // A zero, tiny or negative scale is ignored, and the shape keeps its size instead of
    // collapsing. Multiplying from the right scales the shape before it is moved, so the origin
    // stays in place.
    if (scale > Zel::kSmallestPixel)
        matrix.postMultBy(XoGeMatrix3d::scaling(scale));
    stream.pushModelTransform(matrix);
}

void ZelUiPromptSheet::drawLine(ZelStreamVolo& stream, double x1, double y1, double x2, double y2) {
    stream.drawLineSegment({x1, y1, 0}, {x2, y2, 0});
}

void ZelUiPromptSheet::drawArrow(ZelStreamVolo& stream, double size) {
    // The arrow points up and to the right. With a size of 20, the shaft starts at (-20, -20), and
    // the barbs end at (-5, -10) and (-10, -5).
    drawLine(stream, 0, 0, -size, -size);
    drawLine(stream, 0, 0, -size / 4, -size / 2);
    drawLine(stream, 0, 0, -size / 2, -size / 4);
}

void ZelUiPromptSheet::drawCross(ZelStreamVolo& stream, double size) {
    const double half = size / 2;
    drawLine(stream, -half, -half, half, half);
    drawLine(stream, half, -half, -half, half);
}

void ZelUiPromptSheet::drawCircle(ZelStreamVolo& stream, double size) {
    // The size is the diameter: 20 gives a radius of 10, and 0 gives 0.5.
    stream.drawCircle({}, (size == 0 ? 1 : size) / 2, {0, 0, 1});
}

void ZelUiPromptSheet::showTip(ZelStreamVolo& stream, const wchar_t* text) {
    // Static because the input point manager calls the tip after this function has returned. All
    // sheets share it, so a new text replaces the old window.
    static Tip tip;
    if (!stream.isStopped())
        tip.show(text);
}

void ZelUiPromptSheet::pause(ZelStreamVolo& stream, int32_t milliseconds) {
    constexpr int32_t kStep = 10;
    // Waits in small steps to notice a stop early: 25 milliseconds become 10, 10 and 5.
    for (int32_t left = milliseconds; left > 0 && !stream.isStopped(); left -= kStep) {
        drawLine(stream, 0, 0, 0, 0);  // invisible; keeps the stream active while waiting
        drawLine(stream, 0, 0, 0, 0);
        XoClock::advance(static_cast<uint32_t>(std::min(left, kStep)));
    }
}
