// A flat shape that the user draws: outlines of lines and arcs, with holes.
#pragma once

#include "base/display/DisplayObjects.h"
#include "base/entity/DbEntity.h"
#include "base/geometry/Profile.h"

class ZelDbPolygon : public ZelDbEntity {
    XO_CLASS(ZelDbPolygon)

public:
    // --- Shape: in own coordinates, outer rings counter-clockwise about the normal ---
    // Null in a new polygon.
    std::shared_ptr<const ZelGeProfile> profile() const override { return m_profile; }
    // Returns InvalidInput for an invalid profile. A mirrored profile, with its outer rings clockwise, is reversed.
    Volo::ErrorStatus setProfile(std::unique_ptr<ZelGeProfile> profile);
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePlane& plane) override;  // also moves it there
    Volo::ErrorStatus setOutline(const std::vector<XoGePoint2d>& points);  // the last may repeat the first
    // Takes world points in a plane. The polygon gets the origin and the X axis of the plane, and the normal from whose
    // tip the points run counter-clockwise.
    Volo::ErrorStatus setVertices(const XoArray<XoGePoint3d>& points, const XoGePlane& plane);

    // Returns whether the points are the outline of a polygon. Their direction is that seen from the tip of the normal.
    static bool isOutline(const XoArray<XoGePoint3d>& points, const XoGeVector3d& normal, bool& isCounterClockwise);

    enum class Conversion : int { Made = 0, NotClosed = 1, NoOutline = 2 };
    // Makes a polygon in memory that has the shape of a closed curve and all other properties of the pattern.
    static Conversion fromEntity(XoDbObjectId curve, const ZelDbPolygon& pattern, std::unique_ptr<ZelDbPolygon>& made);

    std::unique_ptr<XoGeCurve3d> getCurve() const override;  // Returns its first outer ring.
    bool supportsLinework() const override { return true; }
    const wchar_t* styleDictionaryKey() const override;
    const wchar_t* layerKeyName() const override;
    XoGuid automationClass() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;  // without hidden edges

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const ZelGeProfile> m_profile;
};

class ZelDbDispRepPolygon : public ZelDbDispRep {
    XO_CLASS(ZelDbDispRepPolygon)

public:
    ZelDbDispRepPolygon() : ZelDbDispRep(L"ZelDbPolygon", View::Plan) {}
};
