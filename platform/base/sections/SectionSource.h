// The line that defines a section or an elevation, and the objects that it shows.
//
//         shown side
//       ^     ^     ^        The vertical plane through the first two vertices cuts the model. Seen from above, the
//   0 +-------------+ 1      viewer is on the right of the line and looks across it. Mirroring the source reverses
//           viewer           the view.
#pragma once

#include <functional>
#include <optional>

#include "base/entity/DbEntity.h"
#include "base/sections/SectionItem.h"

class ZelDbSectionSource : public ZelDbEntity {
    XO_CLASS(ZelDbSectionSource)

public:
    std::vector<XoGePoint3d> vertices() const;
    XoGeVector3d upVector() const { return normal(); }
    // The first vertex becomes the location. Returns InvalidInput if there are no vertices or the up vector is zero.
    Volo::ErrorStatus setVertices(const std::vector<XoGePoint3d>& vertices, const XoGeVector3d& up = {0, 0, 1});
    // Returns the plane of the cut. Its normal points towards the viewer and its second axis up. Returns nullopt if the
    // first two vertices don't define a plane.
    std::optional<XoGePlane> cuttingPlane() const;

    // The extent of the section below and above the line. Graphics outside these heights are not clipped.
    double lowerHeight() const { return m_lowerHeight; }
    double upperHeight() const { return m_upperHeight; }
    Volo::ErrorStatus setHeights(double lower, double upper);       // InvalidInput for one below 0
    bool usesObjectExtents() const { return m_usesObjectExtents; }  // uses the extents of the objects, not the heights
    Volo::ErrorStatus setUsesObjectExtents(bool on) { return assign(m_usesObjectExtents, on); }

    // The distances behind the plane at which the zones of depth end.
    const std::vector<double>& subdivisions() const { return m_subdivisions; }
    int zoneCount() const { return static_cast<int>(m_subdivisions.size()); }
    // Returns InvalidInput unless the distances are positive and ascending, or if there are more than nine.
    Volo::ErrorStatus setSubdivisions(const std::vector<double>& distances);

    // The three setters don't mark the source as modified if the value stays the same.
    const XoDbObjectIdArray& includedObjects() const { return m_included; }
    const XoDbObjectIdArray& excludedObjects() const { return m_excluded; }
    XoDbObjectId displaySetId() const { return m_displaySet; }  // null means "Section_Elev"
    Volo::ErrorStatus setIncludedObjects(const XoDbObjectIdArray& ids) { return change(m_included, ids); }
    Volo::ErrorStatus setExcludedObjects(const XoDbObjectIdArray& ids) { return change(m_excluded, ids); }
    Volo::ErrorStatus setDisplaySetId(XoDbObjectId set) { return change(m_displaySet, set); }

    // Called before each object with a position from 0 to 100. Returns true if the user has cancelled.
    using Progress = std::function<bool(int position)>;
    // Appends the graphics of the included objects behind the plane. For a 2D section, also appends the outlines of the
    // cuts and, unless `surfaces` is null, the areas of the cuts, which `surfaceTransform` converts to world
    // coordinates. On failure, nothing is appended. Returns InvalidInput if the user has cancelled, DegenerateGeometry
    // if there is no cutting plane, and FileNotFound if an external reference among the objects is not loaded.
    Volo::ErrorStatus collect(ZelSectionItems& items, bool is2d, const Progress& progress, ZelSectionSurfaces* surfaces,
                              XoGeMatrix3d& surfaceTransform) const;

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    void relations(ZelRelations& out) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    template <class T>
    Volo::ErrorStatus change(T& member, const T& value) {
        return member == value ? Volo::ErrorStatus::Ok : assign(member, value);
    }

    std::vector<XoGePoint3d> m_vertices;  // in own coordinates
    double m_lowerHeight = 0, m_upperHeight = 0;
    bool m_usesObjectExtents = false;
    std::vector<double> m_subdivisions;
    XoDbObjectIdArray m_included, m_excluded;
    XoDbObjectId m_displaySet;
};
