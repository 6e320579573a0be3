// Passes the graphics of objects that draw themselves through the host's drawing interface to a stream.
#pragma once

#include "host/gi/DrawingPass.h"

class ZelStreamVolo;

// An object serves one view, the one that the stream has when the constructor runs. It stores no
// graphics, so there is nothing to finish or flush after the last call.
class ZelHostDrawing : public XoGiDrawingPass {
public:
    explicit ZelHostDrawing(ZelStreamVolo& stream);

    void polyline(const XoGePoint3d* points, int count, bool isClosed = false) override;
    void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    void xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) override;
    void ray(const XoGePoint3d& start, const XoGePoint3d& through) override;
    void text(const XoGiText& text) override;
    void shell(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
               const uint8_t* edgeFlags = nullptr) override;
    void mesh(int rows, int columns, const XoGePoint3d* points) override;
    void solid(const XoGePolyhedron& body) override;

private:
    // Its body is in the .cpp file, which is enough for a template that only the members there
    // use.
    template <class Draw>
    void underTraits(Draw draw);

    // Not owned; it must outlive this object.
    ZelStreamVolo& m_stream;
};
