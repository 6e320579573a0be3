// The data of a view, and the records for named views and the current view. Undo doesn't change views, except that it
// takes back by how much they were scaled with the drawing.
#pragma once

#include "host/db/tables/SymbolTables.h"

// The data of a view, which named views, the current model view and the viewports of layouts share. The display
// coordinate system has its origin at the target, and its Z axis points to the eye.
struct XoDbViewData {
    XoGePoint2d centre;  // in the display coordinate system
    double height = 1000, width = 1250;
    XoGePoint3d target;
    XoGeVector3d direction{0, 0, 1};  // from the target to the eye; its length is the distance of a perspective eye
    double twist = 0;                 // rotates the picture counter-clockwise
    double lensLength = 50;           // millimetres, for perspective
    bool isPerspective = false;
    bool isFrontClipOn = false, isBackClipOn = false, isFrontClipAtEye = false;
    double frontClip = 0, backClip = 0;  // distances from the target, positive towards the eye
    XoDbObjectId visualStyleId;          // null means 2D wireframe

    bool isSound() const;  // whether it has a size and a direction
    void scaleBy(double factor);
    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
};

// By how much a view was scaled with its drawing.
class XoDbViewScale {
public:
    void scale(XoDbViewData& view, double factor);
    // These do nothing unless the filer is one for undo. Reading scales the view back.
    void fileOut(XoDbDwgFiler& filer) const;
    void fileIn(XoDbDwgFiler& filer, XoDbViewData& view);

private:
    double m_factor = 1;
};

class XoDbAbstractViewTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbAbstractViewTableRecord)

public:
    const XoDbViewData& view() const { return m_view; }
    Volo::ErrorStatus setView(const XoDbViewData& view);  // InvalidInput if it isn't sound
    Volo::ErrorStatus scaleView(double factor);           // for a drawing that is scaled; recorded for undo

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbViewData m_view;
    XoDbViewScale m_viewScale;
};

class XoDbViewTableRecord : public XoDbAbstractViewTableRecord {
    XO_CLASS(XoDbViewTableRecord)

public:
    bool isPaperspaceView() const { return m_isPaperspaceView; }
    Volo::ErrorStatus setPaperspaceView(bool isPaperspaceView);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool m_isPaperspaceView = false;
};

// Viewport numbers with a fixed meaning, as in the system variable CVPORT. Other viewports of layouts have higher
// numbers.
namespace XoDbViewportNumber {
enum : int { Sheet = 1, ModelTab = 2 };
}

// The record "*Active" is the current view of the Model tab.
class XoDbViewportTableRecord : public XoDbAbstractViewTableRecord {
    XO_CLASS(XoDbViewportTableRecord)

public:
    int number() const { return XoDbViewportNumber::ModelTab; }
};

// Get and set the view of a view record or a viewport, which must be open. For other objects they return null or
// WrongClass.
const XoDbViewData* xodbViewData(const XoDbObject* object);
Volo::ErrorStatus xodbSetViewData(XoDbObject* object, const XoDbViewData& view);
// Returns the object with the view that the user currently sees: the record "*Active", or a viewport of the current
// layout.
XoDbObjectId xodbCurrentViewId(const XoDbDatabase* database);

XoDbObjectId xodbGetCurVportTableRecordId(const XoDbDatabase* database);  // "*Active"
XoDbObjectId xoedActiveViewportId();                                      // the same for the working drawing
// Does nothing here, since the records always contain the current views.
void xoedVports2VportTableRecords();
