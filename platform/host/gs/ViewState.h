// What a viewport shows: the view data that drawings store, and calculations with it.
//
// Display coordinates are in drawing units. Their origin is the target, Z points towards the eye, X to the right and Y
// up the screen. The centre of the view is a point in the XY plane. Perspective views have the same display coordinates
// as parallel ones.
#pragma once

#include "host/db/tables/ViewRecords.h"
#include "host/ge/Extents.h"
#include "host/gi/DrawingPass.h"
#include "host/gi/VisualStyle.h"
#include "host/rx/ErrorStatus.h"

class XoGePlane;

// To change a view, change the members and then call store().
class XoGsViewState : public XoDbViewData {
public:
    XoDbObjectId viewportId;  // viewport entity or record that stores the view; null if none does
    int viewportNumber = 0;
    double heightInPixels = 0;  // 0 for the height of the screen

    XoGsViewState() { height = width = 1; }
    // Returns the current view of a drawing, by default of the working one; a view from above if there is no drawing.
    static XoGsViewState current(XoDbDatabase* database = nullptr);
    // Reads a viewport entity, a viewport record or a named view. Returns false, without a change, for other objects.
    static bool read(XoDbObjectId viewport, XoGsViewState& state);
    // Reads the viewport with this number in the drawing; 0 is the current one.
    static bool readNumber(XoDbDatabase* database, int viewportNumber, XoGsViewState& state);
    // Writes the view back to the object from which it was read. This is not recorded for undo. If it is the current
    // view, the event sink is notified. Returns NotApplicable without a viewport.
    Volo::ErrorStatus store() const;

    XoGeVector3d viewDirection() const;  // unit length
    XoGeVector3d rightVector() const;
    XoGeVector3d upVector() const;
    XoGePoint3d centrePoint() const;  // the centre of the view in world coordinates
    XoGeMatrix3d worldToDisplay() const;
    XoGeMatrix3d displayToWorld() const;
    XoGeMatrix3d worldToPixels() const;  // x from the left, y from the bottom
    double pixelSize() const;            // in drawing units
    XoGePoint2d sizeInPixels() const;    // of the viewport, or of the screen if it fills that
    // Returns the data that a drawing pass needs.
    XoGiViewInfo viewInfo() const;
    XoGiVisualStyle visualStyle() const;

    // Fits the view to the box. `room` is the margin on each side, relative to the box. An empty box changes nothing.
    void zoomTo(const XoDbExtents& world, double room = 0.05);

    static XoGePoint2d screenSize();                         // pixels
    static void setScreenSize(double width, double height);  // ignores sizes of less than one pixel
};

// Returns false, without changing `style`, if the id is not that of a visual style.
bool xogsReadVisualStyle(XoDbObjectId id, XoGiVisualStyle& style);
