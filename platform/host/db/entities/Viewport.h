// The viewports of layouts, through which the model is seen.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/tables/ViewRecords.h"

// Each layout has an overall viewport with the number 1, which shows the sheet itself. The others show the model. The
// number of a viewport never changes.
class XoDbViewport : public XoDbEntity {
    XO_CLASS(XoDbViewport)

public:
    const XoDbViewData& view() const { return m_view; }
    // Is not recorded for undo. A locked viewport keeps its view and returns ViewLocked.
    Volo::ErrorStatus setView(const XoDbViewData& view);
    Volo::ErrorStatus scaleView(double factor);  // for a drawing that is scaled; recorded for undo
    bool isPerspectiveOn() const { return m_view.isPerspective; }

    const XoGePoint3d& centerPoint() const { return m_centre; }  // on the sheet
    double width() const { return m_width; }
    double height() const { return m_height; }
    int number() const { return m_number; }  // 0 until it is added to a layout
    bool isOn() const { return m_isOn; }
    bool isLocked() const { return m_isLocked; }
    XoDbObjectId annotationScaleId() const { return m_annotationScale; }
    double customScale() const { return m_view.height > 0 ? m_height / m_view.height : 1; }  // paper to drawing units
    XoGeMatrix3d modelToDisplay() const;  // to the display coordinates of the view
    XoGeMatrix3d modelToSheet() const;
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

    // The data of the application "VOLO" describes the view and the frozen layers. It can't be set.
    resbuf* extendedData(const wchar_t* application = nullptr) const override;

    Volo::ErrorStatus explode(XoArray<XoDbEntity*>&) const override { return Volo::ErrorStatus::NotApplicable; }
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the centre

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    // Only subTransformBy moves the frame. Tags in drawings of earlier releases would jump if it began at the centre.
    std::optional<XoGeMatrix3d> ownFrame() const override { return XoGeMatrix3d(); }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;  // draws the frame, except for the overall viewport
    void subAppended() override;
    Volo::ErrorStatus subErase(bool erasing) override;  // refuses the overall viewport of a layout
    void subRestored() override;

private:
    XoDbViewData m_view;
    XoDbViewScale m_viewScale;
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
