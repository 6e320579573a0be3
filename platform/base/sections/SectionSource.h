// The line that defines a section or an elevation, and the objects that it shows.
//
//            seen
//       ^     ^     ^        The upright plane through the first two vertices cuts the model. From above, the viewer
//   0 +-------------+ 1      stands to the right of the line and looks across it. Mirroring turns the view round.
//           viewer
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
    // The first vertex becomes the location. Returns InvalidInput without vertices or for a zero up vector.
    Volo::ErrorStatus setVertices(const std::vector<XoGePoint3d>& vertices, const XoGeVector3d& up = {0, 0, 1});
    // The plane of the cut, with its normal towards the viewer and its second axis up. Nothing if the first two
    // vertices define none.
    std::optional<XoGePlane> cuttingPlane() const;

    // How far the section reaches below and above the line. They clip nothing.
    double lowerHeight() const { return m_lowerHeight; }
    double upperHeight() const { return m_upperHeight; }
    Volo::ErrorStatus setHeights(double lower, double upper);       // InvalidInput for one below 0
    bool usesObjectExtents() const { return m_usesObjectExtents; }  // instead of the heights
    Volo::ErrorStatus setUsesObjectExtents(bool on) { return assign(m_usesObjectExtents, on); }

    // The distances behind the plane at which the zones of depth end.
    const std::vector<double>& subdivisions() const { return m_subdivisions; }
    int zoneCount() const { return static_cast<int>(m_subdivisions.size()); }
    // Returns InvalidInput unless they are above 0 and ascending, and for more than nine.
    Volo::ErrorStatus setSubdivisions(const std::vector<double>& distances);

    // These three setters leave the source unmodified if nothing changes.
    const XoDbObjectIdArray& includedObjects() const { return m_included; }
    const XoDbObjectIdArray& excludedObjects() const { return m_excluded; }
    XoDbObjectId displaySetId() const { return m_displaySet; }  // null: "Section_Elev"
    Volo::ErrorStatus setIncludedObjects(const XoDbObjectIdArray& ids) { return change(m_included, ids); }
    Volo::ErrorStatus setExcludedObjects(const XoDbObjectIdArray& ids) { return change(m_excluded, ids); }
    Volo::ErrorStatus setDisplaySetId(XoDbObjectId set) { return change(m_displaySet, set); }

    // Is called before each object with a position from 0 to 100, and returns whether the user has cancelled.
    using Progress = std::function<bool(int position)>;
    // Appends what the included objects show behind the plane. For a 2D section it also appends the outlines of the
    // cuts, and fills `surfaces` unless that is null; `surfaceTransform` takes their plane into the world.
    // Collects nothing and returns InvalidInput after a cancel, DegenerateGeometry without a cutting plane, and
    // FileNotFound if an external reference among the objects is not loaded.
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
