// Highlights faces under the cursor. The constructor draws the outline of a face on the screen, and the destructor
// removes it.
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
    std::vector<XoGePoint3d> points;  // in the UCS; the last point repeats the first
};

class ZelFaceHover {
public:
    // Draws nothing if there is no working drawing.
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
