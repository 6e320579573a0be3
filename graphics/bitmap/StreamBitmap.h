// Called only by other modules.
// Renders what objects draw as a wireframe picture.
//
//   ZelStreamBitmap stream(database, 640, 480);
//   stream.beginFromView();
//   stream.streamBlockRecord(space);
//   stream.flush();
//   use(stream.bitmapHandle());
#pragma once

#include <optional>

#include "base/display/StreamVolo.h"
#include "graphics/bitmap/BitmapDevice.h"
#include "graphics/bitmap/GsCamera.h"
#include "host/ge/Extents.h"

class XoDbAbstractViewTableRecord;

class ZelStreamBitmap : public ZelStreamVolo {
    XO_CLASS(ZelStreamBitmap)

public:
    ZelStreamBitmap() : ZelStreamBitmap(nullptr, 0, 0) {}  // Has no pixels, so it draws nothing.
    ZelStreamBitmap(XoDbDatabase* database, int32_t width, int32_t height);

    ZelGsCamera* camera() { return &m_camera; }
    CBitmap* bitmapHandle() const;  // Owned by the stream; null until something is drawn or flushed.

    void setBackgroundColor(uint8_t red, uint8_t green, uint8_t blue) { m_background = {red, green, blue}; }
    void setColorOverride(uint8_t colorIndex) { m_overrideColor = colorIndex; }  // For all later lines.
    ZelColor currentColor() const;                                               // That of the next line.

    // Clears the picture and shows the whole view of the stream's drawing.
    void beginFromView();
    // With `useScreenScale` objects get as many pixels as on the screen; otherwise the whole view is fitted in. The
    // caller updates the camera. Changes nothing if the view cannot be read.
    void setCameraFromView(XoDbDatabase* database, bool useScreenScale);
    // Does nothing for a width or height of 0. The margin is the total for both sides.
    void fitToBox(const XoGePoint3d& center, double width, double height, double depth, double marginInPixels);
    void addExtents(const XoDbExtents& box) { m_extents.addExt(box); }
    // Fits the added boxes into the picture. Their size is always measured along world X and Y.
    void zoomExtents();

    // The view of the current document or of a record, in world coordinates.
    static XoGePoint3d getViewTarget();
    static XoGePoint3d getViewTarget(const XoDbAbstractViewTableRecord& record);
    static XoGeVector3d getViewDirection();
    static XoGeVector3d getViewDirection(const XoDbAbstractViewTableRecord& record);
    static XoGeVector3d getViewUpVector();
    static XoGeVector3d getViewUpVector(const XoGeVector3d& direction);
    static XoGeVector3d getViewUpVector(const XoDbAbstractViewTableRecord& record);
    static XoGePoint3d getViewCenter();
    static XoGePoint3d getViewCenter(const XoDbAbstractViewTableRecord& record);

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void flush() override { m_device.flush(); }

private:
    std::optional<CPoint> pixelOf(const ZelGsPoint4d& point);
    void setScale(double pixelsPerUnit);
    void fitPerspective(const XoGePoint3d& center, const XoGeVector3d& size, double marginInPixels);
    void fitParallel(const XoGePoint3d& center, const XoGeVector3d& size, double marginInPixels);

    ZelBitmapDevice m_device;
    ZelGsCamera m_camera;
    XoDbExtents m_extents;
    ZelColor m_background;
    std::optional<uint8_t> m_overrideColor;
};
