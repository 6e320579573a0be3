// What a viewport shows: the view data that a drawing stores, and the mathematics of it.
//
// Display coordinates have their origin at the target, Z towards the eye, X to the right and Y up the screen, in
// drawing units. The centre of the view is a point of that plane. Perspective views are told in the same coordinates,
// so what lies before or behind the target appears there as in a parallel view.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/Extents.h"
#include "host/gi/DrawingPass.h"
#include "host/gi/VisualStyle.h"
#include "host/rx/ErrorStatus.h"

class XoGePlane;

// A value: change members, then store it.
class XoGsViewState {
public:
    XoGePoint3d target;               // world
    XoGeVector3d direction{0, 0, 1};  // from the target to the eye; its length is the distance of a perspective eye
    double twist = 0;                 // turns the picture, counter-clockwise
    XoGePoint2d centre;               // display coordinates
    double height = 1, width = 1;     // drawing units
    double lensLength = 50;           // millimetres, for perspective
    bool isPerspective = false;
    bool clipsFront = false, clipsBack = false, clipsFrontAtEye = false;
    double frontClip = 0, backClip = 0;  // along the direction, from the target
    XoDbObjectId visualStyleId;
    XoDbObjectId viewportId;  // viewport entity or record that stores it; null for a view of its own
    int viewportNumber = 0;
    double heightInPixels = 0;  // 0: as high as the screen

    XoGsViewState() = default;
    // The current view of the drawing, null: of the working one. Without one a plain view from above.
    static XoGsViewState current(XoDbDatabase* database = nullptr);
    // Of a viewport entity, a viewport record or a named view; false, `state` unchanged, for anything else.
    static bool read(XoDbObjectId viewport, XoGsViewState& state);
    // The viewport with this number in the drawing; 0: the current one.
    static bool readNumber(XoDbDatabase* database, int viewportNumber, XoGsViewState& state);
    // Writes it back where it was read. Outside undo; a write to the current view is told to the event sink.
    // NotApplicable for a view of its own.
    Volo::ErrorStatus store() const;

    XoGeVector3d viewDirection() const;  // unit length
    XoGeVector3d rightVector() const;
    XoGeVector3d upVector() const;
    XoGePoint3d centrePoint() const;  // of the view, in the plane through the target; world
    XoGePlane displayPlane() const;   // through the target, first axis to the right
    XoGeMatrix3d worldToDisplay() const;
    XoGeMatrix3d displayToWorld() const;
    XoGeMatrix3d worldToPixels() const;  // x from the left, y from the bottom
    double pixelSize() const;            // drawing units a pixel
    // The viewport as drawing needs it.
    XoGiViewInfo viewInfo() const;
    XoGiVisualStyle visualStyle() const;

    // Centres the view on what it covers, with the given share of room around. An empty box changes nothing.
    void zoomTo(const XoDbExtents& world, double room = 0.05);

    static XoGePoint2d screenSize();                         // pixels
    static void setScreenSize(double width, double height);  // nothing below one pixel
};

// False, `style` unchanged, when the id names no visual style.
bool xogsReadVisualStyle(XoDbObjectId id, XoGiVisualStyle& style);
