/*
 * Draws the loops of a face as lines on the screen for the lifetime of an object. The constructor
 * converts each loop to UCS points, then closes, draws and stores it, and the destructor asks for
 * one redraw per stored loop. Emptying the list runs those destructors.
 */
#include "graphics/faces/FaceHover.h"

#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/gs/Screen.h"
#include "siblings/modeler/Ostrel.h"

namespace {
constexpr int kRed = 1;
}

void ZelFaceHoverLoop::draw(int color) const {
    for (size_t i = 1; i < points.size(); ++i)
        xoedGrDraw(points[i - 1], points[i], color, highlight);
}

ZelFaceHover::ZelFaceHover(const Ostrel::Face& face, const XoGeMatrix3d& faceToWorld) {
    if (!xodbWorkingDatabase())
        return;
    const XoGeMatrix3d toScreen = Zel::worldToUcsMatrix() * faceToWorld;
    for (const std::vector<XoGePoint3d>& corners : face.extractAllLoops()) {
        ZelFaceHoverLoop loop;
        for (const XoGePoint3d& corner : corners)
            loop.points.push_back(toScreen * corner);
        // Closes the loop, since draw() only joins neighbouring points: four corners become five
        // points and give four lines.
        loop.points.push_back(loop.points.front());
        loop.draw(kRed);
        m_loops.push_back(std::move(loop));
    }
}

ZelFaceHover::~ZelFaceHover() {
    for (size_t i = 0; i < m_loops.size(); ++i)
        xoedRedraw(nullptr, 0);
}

void createFaceHovers(ZelFaceHoverList& hovers, const std::vector<Ostrel::Face>& faces,
                      const XoGeMatrix3d& facesToWorld) {
    for (const Ostrel::Face& face : faces)
        hovers.push_back(std::make_unique<ZelFaceHover>(face, facesToWorld));
}

void deleteFaceHovers(ZelFaceHoverList& hovers) {
    hovers.clear();
}
