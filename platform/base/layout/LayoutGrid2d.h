// A flat grid in the plane z = 0 of its own coordinates. Closed polylines can clip it. If they would hide all of it,
// they do not count: a grid that was copied or moved away from its boundary must still be seen and selected.
//
// Clipping leaves the numbers of nodes and cells as they are. A clipped one is neither listed nor found at a point,
// but objects that are already anchored to it stay there.
#pragma once

#include "base/entity/LineworkElements.h"
#include "base/layout/GridPattern.h"
#include "base/layout/Hosts.h"

class ZelGridClip;

enum class ZelGridShape : int32_t {
    Rectangular = 0,
    Radial = 1,  // X is the radius, with the inside radius as its start offset; Y is the angle, at most a full turn
    Custom = 3,  // the grid has lines of the user's own and refuses changes of its axes
};

class ZelDbLayoutGrid2d : public ZelDbCellHost, public ZelLayoutGrid, public ZelLineworkElements {
    XO_CLASS(ZelDbLayoutGrid2d)

public:
    ZelDbLayoutGrid2d();
    ~ZelDbLayoutGrid2d() override;

    ZelGridShape shape() const { return m_shape; }
    // A change to or from the radial shape starts the Y axis afresh, because its values change their meaning.
    Volo::ErrorStatus setShape(ZelGridShape shape);

    // --- Clipping. These return InvalidInput for a curve that is not closed. ---
    XoDbObjectId clipBoundary() const { return m_clipBoundary; }
    Volo::ErrorStatus setClipBoundary(XoDbObjectId polyline);  // null removes it
    Volo::ErrorStatus addClipHole(XoDbObjectId polyline);      // AlreadyThere if it clips the grid already
    Volo::ErrorStatus removeClip(XoDbObjectId polyline);       // a hole or the boundary, else NotThere
    Volo::ErrorStatus clearClip();

    // --- The lines of a custom grid. Each keeps its marker when others are removed. ---
    const std::vector<ZelGridLine>& customLines() const { return m_customLines; }
    Volo::ErrorStatus removeCustomLine(int64_t marker);  // KeyNotFound
    int32_t addElement(const XoGeCurve2d& curve) override;
    void updateElements() override { m_isAddingLines = false; }  // nodes and cells are worked out on demand

    int32_t nodeAt(const XoGePoint3d& point) const override;  // ignores the height of the point above the grid
    Volo::ErrorStatus nodes(XoArray<int32_t>& numbers) const override;
    Volo::ErrorStatus nodePoint(int32_t number, XoGePoint3d& point) const override;
    int32_t cellAt(const XoGePoint3d& point) const override;
    Volo::ErrorStatus cells(XoArray<int32_t>& numbers) const override;
    Volo::ErrorStatus cellFrame(int32_t number, XoGeMatrix3d& frame, XoGeVector3d& size) const override;

    const wchar_t* layerKeyName() const override;
    XoGuid automationClass() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    void relations(ZelRelations& out) const override;
    void neededEntities(XoDbObjectIdArray& ids) const override { ids.append(clipPolylines()); }
    void follow(XoDbObjectId cause) override;

protected:
    bool canHaveAnchors() const override { return isPersistent(); }
    Volo::ErrorStatus prepareForAxes(const ZelLayoutAxes& axes) override;
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    const ZelGridPattern& pattern() const;
    Volo::ErrorStatus prepareForNewPattern();
    Volo::ErrorStatus prepareForNewLines();
    XoDbObjectIdArray clipPolylines() const;
    ZelGridClip clip() const;
    Volo::ErrorStatus fileCustomLinesIn(XoDbDwgFiler& filer);

    ZelGridShape m_shape = ZelGridShape::Rectangular;
    XoDbObjectId m_clipBoundary;
    XoDbObjectIdArray m_clipHoles;
    std::vector<ZelGridLine> m_customLines;
    int32_t m_nextMarker = ZelMarker::kFirstKeyedPart;
    ZelCustomGridNumbers m_customNumbers;  // from before the last change of the custom lines or the unit
    bool m_isAddingLines = false;
    // False in drawings of earlier releases until the custom lines change, since further nodes would shift the numbers.
    bool m_joinsRoundedEnds = true;
    mutable std::unique_ptr<ZelGridPattern> m_pattern;  // null until it is needed
};

// The grid that columns stand on. Its commands belong to another module of the product.
class ZelDbColumnGrid : public ZelDbLayoutGrid2d {
    XO_CLASS(ZelDbColumnGrid)
};

namespace Zel {
// Returns whether the grid is a column grid that belongs to another object, and may only be changed through that one.
bool isOwnedColumnGrid(XoDbObjectId grid);
}  // namespace Zel
