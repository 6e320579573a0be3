// What is current in a drawing. The user works either in the model, on the Model tab or through a viewport, or on a
// sheet. Both have a coordinate system, an elevation, an annotation scale and a last point of their own.
//
// Every switch goes through this class, so that all of them change together. XoDbEventSink::spaceSwitched is sent
// afterwards, and the editor then empties the selection.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;
class XoDbLayout;

class XoDbSpaces {
public:
    enum Space { Model, Sheet };

    explicit XoDbSpaces(XoDbDatabase& database) : m_database(database) {}

    Space current() const;
    Space spaceOf(XoDbObjectId block) const;  // the one in which the objects of the block are drawn
    XoDbObjectId currentBlock() const;        // new objects are added to it
    XoDbObjectId currentViewport() const;     // the overall viewport on a sheet; null on the Model tab

    XoGeMatrix3d ucs() const { return ucs(current()); }  // from UCS into world coordinates
    XoGeMatrix3d ucs(Space space) const;
    // Returns InvalidInput unless the axes are a right-handed set of perpendicular unit vectors.
    Volo::ErrorStatus setUcs(const XoGeMatrix3d& ucsToWorld) { return setUcs(current(), ucsToWorld); }
    Volo::ErrorStatus setUcs(Space space, const XoGeMatrix3d& ucsToWorld);
    double elevation() const;

    // The scale at which annotations are shown: that of the viewport in which the user works if it has one, 1:1 on a
    // sheet, and otherwise that of the drawing.
    XoDbObjectId annotationScale() const;
    XoDbObjectId scaleOfSheets() const;
    Volo::ErrorStatus setAnnotationScale(XoDbObjectId scale);  // returns NotApplicable on a sheet

    // The last point that the user has given, in world coordinates. Undo doesn't change it.
    XoGePoint3d lastPoint() const;
    void setLastPoint(const XoGePoint3d& world);

    // Shows the layout, with the user on the sheet itself or on the Model tab.
    void switchTo(const XoDbLayout& layout);
    // Enters the viewport with this number of the current layout. Returns InvalidInput if there is none, and
    // NotApplicable if it is off.
    Volo::ErrorStatus switchTo(int viewportNumber);
    Volo::ErrorStatus enterModel();  // through the viewport that was used last, or the first one
    // Returns to the sheet if the viewport in which the user works was erased or turned off. Call this after undo, too.
    void leaveLostViewport();

private:
    void notifyIfLeft(XoDbObjectId formerBlock) const;

    XoDbDatabase& m_database;
    XoDbObjectId m_lastViewport;  // the one through which the user last worked in the model
    XoGePoint3d m_lastPoints[2];  // by space, in XoDbDrawingHeader::lengthScale
};
