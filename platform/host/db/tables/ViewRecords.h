// How a drawing is looked at: view data, and the named and current views that hold them. Views take no part in undo.
#pragma once

#include "host/db/tables/SymbolTables.h"

// The same record lies in named views, the current model view and the viewports of layouts. Display system: origin at
// the target, Z towards the eye.
struct XoDbViewData {
    XoGePoint2d centre;  // in the display system
    double height = 1000, width = 1250;
    XoGePoint3d target;
    XoGeVector3d direction{0, 0, 1};  // from the target to the eye
    double twist = 0;
    double lensLength = 50;
    bool isPerspective = false;
    bool isFrontClipOn = false, isBackClipOn = false, isFrontClipAtEye = false;
    double frontClip = 0, backClip = 0;  // from the target, positive towards the eye
    XoDbObjectId visualStyle;            // null: 2D wireframe

    bool isSound() const;  // has a size and a direction
    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
};

class XoDbAbstractViewTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbAbstractViewTableRecord)

public:
    const XoDbViewData& view() const { return m_view; }
    Volo::ErrorStatus setView(const XoDbViewData& view);  // outside undo; InvalidInput for sizes of 0 or no direction

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbViewData m_view;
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

// "*Active" is the live view of the Model tab.
class XoDbViewportTableRecord : public XoDbAbstractViewTableRecord {
    XO_CLASS(XoDbViewportTableRecord)

public:
    int number() const { return 2; }
};

// The view data of an object that holds some: a view record or a viewport. Null for others; the object must be open.
const XoDbViewData* xodbViewData(const XoDbObject* object);
Volo::ErrorStatus xodbSetViewData(XoDbObject* object, const XoDbViewData& view);
// The object whose view the user of the drawing sees: "*Active", or the current viewport of the layout.
XoDbObjectId xodbCurrentViewId(const XoDbDatabase* database);

XoDbObjectId xodbGetCurVportTableRecordId(const XoDbDatabase* database);  // "*Active"
XoDbObjectId xoedActiveViewportId();                                      // that of the working drawing
void xoedVports2VportTableRecords();  // nothing to copy: the record is the live view
