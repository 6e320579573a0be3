// Layouts, the tabs of a drawing, and which of them and of their viewports is current.
//
//   query                             Model tab     on a layout's sheet   in the model through a viewport
//   currentSpaceId                    model         the layout's block    model
//   xoedGetCurViewportObjectId        null          overall viewport      that viewport
//   xodbGetCurUserViewportId          null          overall viewport      that viewport
//   "CVPORT"                          2             1                     its number
//
// The block of the paper layout shown last always bears the name "*Paper_Space".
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
    XoDbObjectIdArray viewports() const;  // live ones, the overall viewport first; none for "Model"
    XoDbObjectId overallViewportId() const;
    XoGePoint2d paperSize() const { return m_paperSize; }  // millimetres
    double plotScale() const { return m_plotScale; }
    Volo::ErrorStatus setTabOrder(int tabOrder);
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

// All of these act on the working drawing when none is given.
class XoDbLayoutManager {
public:
    // With its block and overall viewport. DuplicateKey, InvalidInput for a bad name.
    Volo::ErrorStatus createLayout(const wchar_t* name, XoDbObjectId& layout, XoDbObjectId& block,
                                   XoDbDatabase* database = nullptr);
    // The last one can't be deleted: NotApplicable.
    Volo::ErrorStatus deleteLayout(const wchar_t* name, XoDbDatabase* database = nullptr);
    Volo::ErrorStatus renameLayout(const wchar_t* oldName, const wchar_t* newName, XoDbDatabase* database = nullptr);
    XoDbObjectId findLayout(const wchar_t* name, const XoDbDatabase* database = nullptr) const;  // null without it
    XoDbObjectIdArray layouts(const XoDbDatabase* database = nullptr) const;                     // in tab order
    XoDbObjectId currentLayout(const XoDbDatabase* database = nullptr) const;
    std::wstring currentLayoutName(const XoDbDatabase* database = nullptr) const;
    // Sends both notices, and those of the variables between them. KeyNotFound.
    Volo::ErrorStatus setCurrentLayout(const wchar_t* name, XoDbDatabase* database = nullptr);
};
XoDbLayoutManager& xodbLayoutManager();
// On: to "Model"; off: to the paper layout shown last.
Volo::ErrorStatus xodbSwitchTileMode(XoDbDatabase& database, bool isOn);

// The overall viewport of the paper layout shown last; then the two of the table above.
XoDbObjectId paperSpaceViewportId(const XoDbDatabase* database = nullptr);
XoDbObjectId xodbGetCurUserViewportId(const XoDbDatabase* database = nullptr);
XoDbObjectId xoedGetCurViewportObjectId();

// On a layout: into the model through the viewport used last, and back to the sheet. NotApplicable on the Model tab, or
// without a viewport that shows the model.
Volo::ErrorStatus enterModelSpace(XoDbDatabase* database = nullptr);
Volo::ErrorStatus enterPaperSpace(XoDbDatabase* database = nullptr);
Volo::ErrorStatus makeViewportCurrent(XoDbObjectId viewport);
Volo::ErrorStatus makeViewportCurrent(int number, XoDbDatabase* database = nullptr);
