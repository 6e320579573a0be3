// Windows of a layout onto the model.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/tables/ViewRecords.h"

// The first viewport of a layout's block is the overall one, number 1: the sheet itself. Numbers are kept for good.
class XoDbViewport : public XoDbEntity {
    XO_CLASS(XoDbViewport)

public:
    const XoDbViewData& view() const { return m_view; }
    Volo::ErrorStatus setView(const XoDbViewData& view);  // outside undo
    bool isPerspectiveOn() const { return m_view.isPerspective; }

    const XoGePoint3d& centerPoint() const { return m_centre; }  // on the sheet
    double width() const { return m_width; }
    double height() const { return m_height; }
    int number() const { return m_number; }  // 0 until it lies on a layout
    bool isOn() const { return m_isOn; }
    bool isLocked() const { return m_isLocked; }
    XoDbObjectId annotationScaleId() const { return m_annotationScale; }
    double customScale() const { return m_view.height > 0 ? m_height / m_view.height : 1; }  // sheet to model
    Volo::ErrorStatus setCenterPoint(const XoGePoint3d& centre);
    Volo::ErrorStatus setWidth(double width);
    Volo::ErrorStatus setHeight(double height);
    Volo::ErrorStatus setOn(bool isOn);
    Volo::ErrorStatus setLocked(bool isLocked);
    Volo::ErrorStatus setAnnotationScaleId(XoDbObjectId scale);

    const XoDbObjectIdArray& frozenLayers() const { return m_frozenLayers; }
    bool isLayerFrozen(XoDbObjectId layer) const { return m_frozenLayers.contains(layer); }
    Volo::ErrorStatus freezeLayersInViewport(const XoDbObjectIdArray& layers);
    Volo::ErrorStatus thawLayersInViewport(const XoDbObjectIdArray& layers);
    Volo::ErrorStatus thawAllLayersInViewport();

    // The data of "VOLO" is composed from the view and the frozen layers at each call, and can't be set.
    resbuf* extendedData(const wchar_t* application = nullptr) const override;

    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;  // its frame, but not that of the overall one
    void subAppended() override;
    Volo::ErrorStatus subErase(bool erasing) override;  // the overall viewport goes with its layout

private:
    XoDbViewData m_view;
    XoGePoint3d m_centre;
    double m_width = 1, m_height = 1;
    XoDbObjectId m_annotationScale;
    XoDbObjectIdArray m_frozenLayers;
    int32_t m_number = 0;
    bool m_isOn = true, m_isLocked = false;
};

enum class XoVpLayerOperation { Freeze = 0, Thaw = 1 };

// Freezes or thaws layers in one viewport. A null id means the current viewport of the working drawing.
Volo::ErrorStatus xoedVPLayer(XoDbObjectId viewport, const XoDbObjectIdArray& layers, XoVpLayerOperation operation);
