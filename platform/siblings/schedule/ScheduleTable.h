#pragma once

#include "base/entity/DbEntity.h"

// A table of the schedule module: a frame with one line of text in each row. Its location is the top left corner.
class ZelDbScheduleTable : public ZelDbEntity {
    XO_CLASS(ZelDbScheduleTable)

public:
    const std::vector<std::wstring>& rows() const { return m_rows; }
    Volo::ErrorStatus setRows(const std::vector<std::wstring>& rows) { return assign(m_rows, rows); }
    Volo::ErrorStatus setRowSize(double width, double height);  // Returns InvalidInput unless both are positive.

    // Whether the schedule module keeps the rows up to date, and whether it adds rows for new objects.
    bool isAutoUpdate() const { return m_isAutoUpdate; }
    bool isAutoAdd() const { return m_isAutoAdd; }
    Volo::ErrorStatus setAutoUpdate(bool on) { return assign(m_isAutoUpdate, on); }
    Volo::ErrorStatus setAutoAdd(bool on) { return assign(m_isAutoAdd, on); }
    // Set while an export draws the table. It is not stored and needs no write access.
    bool isExploding() const { return m_isExploding; }
    void setExploding(bool on) { m_isExploding = on; }

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    void drawFrame(ZelStreamVolo& stream) const;
    void drawRows(ZelStreamVolo& stream) const;

    std::vector<std::wstring> m_rows;
    double m_width = 100, m_rowHeight = 10;
    bool m_isAutoUpdate = false, m_isAutoAdd = false, m_isExploding = false;
};
