// Outlines of faces on the screen, for what lies under the cursor. They are drawn at once and vanish with the object.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Matrix3d.h"

namespace Ostrel {
class Face;
}

struct ZelFaceHoverLoop {
    void draw(int color) const;

    int32_t highlight = 0;
    std::vector<XoGePoint3d> points;  // in the user's system; the last is the first again
};

class ZelFaceHover {
public:
    // Empty without a working drawing.
    ZelFaceHover(const Ostrel::Face& face, const XoGeMatrix3d& faceToWorld);
    ~ZelFaceHover();
    ZelFaceHover(const ZelFaceHover&) = delete;
    ZelFaceHover& operator=(const ZelFaceHover&) = delete;

    const std::vector<ZelFaceHoverLoop>& loops() const { return m_loops; }

private:
    std::vector<ZelFaceHoverLoop> m_loops;
};

using ZelFaceHoverList = std::vector<std::unique_ptr<ZelFaceHover>>;

// Appends one for each face.
void createFaceHovers(ZelFaceHoverList& hovers, const std::vector<Ostrel::Face>& faces,
                      const XoGeMatrix3d& facesToWorld);
void deleteFaceHovers(ZelFaceHoverList& hovers);  // Takes their outlines off the screen.
