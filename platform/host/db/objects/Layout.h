// Layouts are the tabs of a drawing: "Model" and any number of paper layouts. On a paper layout, the user works either
// on the sheet or in the model as seen through a viewport. The functions below return in these three cases:
//
//                                     Model tab     on the sheet          in the model through a viewport
//   currentSpaceId                    model space   the layout's block    model space
//   xoedGetCurViewportObjectId        null          overall viewport      that viewport
//   xodbGetCurUserViewportId          null          overall viewport      that viewport
//   "CVPORT"                          2             1                     its number
//
// The block of the paper layout that was shown last is always called "*Paper_Space".
#pragma once

#include "host/db/Database.h"
#include "host/db/Object.h"

class XoDbLayout : public XoDbObject {
    XO_CLASS(XoDbLayout)

public:
    const wchar_t* layoutName() const { return m_name.c_str(); }
    XoDbObjectId blockId() const { return m_block; }
    int tabOrder() const { return m_tabOrder; }  // 0 for "Model"
    bool isModelType() const;
    XoDbObjectIdArray viewports() const;        // the overall viewport comes first; empty for "Model"
    XoDbObjectId viewportId(int number) const;  // null if there is none
    XoDbObjectId overallViewportId() const;
    XoGePoint2d paperSize() const { return m_paperSize; }  // in millimetres
    double plotScale() const { return m_plotScale; }
    Volo::ErrorStatus setPaperSize(const XoGePoint2d& size);
    Volo::ErrorStatus setPlotScale(double scale);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
    void subRestored() override;

private:
    friend class XoDbLayoutManager;
    std::wstring m_name;
    XoDbObjectId m_block;
    XoGePoint2d m_paperSize{420, 297};
    double m_plotScale = 1;
    int32_t m_tabOrder = 0;
};

// Without a drawing, these functions use the working one.
class XoDbLayoutManager {
public:
    // Creates a layout with its block and overall viewport. Returns DuplicateKey if the name is used, and InvalidInput
    // if it is not allowed.
    Volo::ErrorStatus createLayout(const wchar_t* name, XoDbObjectId& layout, XoDbObjectId& block,
                                   XoDbDatabase* database = nullptr);
    // Returns NotApplicable for "Model" and for the last paper layout.
    Volo::ErrorStatus deleteLayout(const wchar_t* name, XoDbDatabase* database = nullptr);
    XoDbObjectId findLayout(const wchar_t* name, const XoDbDatabase* database = nullptr) const;  // null if unknown
    XoDbObjectIdArray layouts(const XoDbDatabase* database = nullptr) const;                     // in tab order
    XoDbObjectId currentLayout(const XoDbDatabase* database = nullptr) const;
    std::wstring currentLayoutName(const XoDbDatabase* database = nullptr) const;
    // Returns KeyNotFound for an unknown name. If this is the working drawing, the editor is notified before and after
    // the switch, and in between of the changed variables.
    Volo::ErrorStatus setCurrentLayout(const wchar_t* name, XoDbDatabase* database = nullptr);
};
XoDbLayoutManager& xodbLayoutManager();
// Switches to "Model" if `isOn` is true, otherwise to the paper layout that was shown last.
Volo::ErrorStatus xodbSwitchTileMode(XoDbDatabase& database, bool isOn);

// The first returns the overall viewport of the paper layout that was shown last. See the table above for the others.
XoDbObjectId paperSpaceViewportId(const XoDbDatabase* database = nullptr);
XoDbObjectId xodbGetCurUserViewportId(const XoDbDatabase* database = nullptr);
XoDbObjectId xoedGetCurViewportObjectId();

// On a paper layout, these switch to the model, through the viewport that was used last, and back to the sheet. They
// return NotApplicable on the Model tab and if no viewport shows the model.
Volo::ErrorStatus enterModelSpace(XoDbDatabase* database = nullptr);
Volo::ErrorStatus enterPaperSpace(XoDbDatabase* database = nullptr);
Volo::ErrorStatus makeViewportCurrent(XoDbObjectId viewport);
Volo::ErrorStatus makeViewportCurrent(int number, XoDbDatabase* database = nullptr);
