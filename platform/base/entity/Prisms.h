// Walls, members and spaces. Each draws its outline in plan view and a body of one material in model view.
#pragma once

#include "base/entity/AnchorableEntity.h"
#include "host/ge/Polyhedron.h"

// A box along the entity's X axis. It starts at the location and is centred on the axis in plan.
class ZelDbAxialBox : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbAxialBox)

public:
    double length() const { return m_size.x; }
    double width() const { return m_size.y; }
    using XoDbCurve::length;
    XoGePolyhedron body() const;  // in own coordinates

    // Sets the location, the X axis and the length. The Z axis points up as far as the direction allows.
    // Returns InvalidInput if the points coincide.
    Volo::ErrorStatus setAxis(const XoGePoint3d& start, const XoGePoint3d& end);

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    std::unique_ptr<XoGeCurve3d> getCurve() const override;  // returns the axis
    bool hasEdgeOnCurve() const override { return true; }    // lines are trimmed at the axis
    bool isAnchorHostCurve() const override { return true; }
    bool offersFaces() const override { return true; }
    int materialComponentCount() const override { return 1; }
    XoDbExtents anchoredExtents() const override;
    Volo::ErrorStatus fitToSize(const XoGeVector3d& size) override;

protected:
    const XoGeVector3d& size() const { return m_size; }
    Volo::ErrorStatus setBoxSize(const XoGeVector3d& size);  // InvalidInput unless all components are above 0
    virtual double bottom() const = 0;                       // the lowest Z in own coordinates

    void scaleSizes(double factor) override { m_size *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeVector3d m_size{1, 1, 1};
};

// A straight wall. Its axis is the centre line of its base.
class ZelDbWall : public ZelDbAxialBox {
    XO_CLASS(ZelDbWall)

public:
    double height() const { return size().z; }
    Volo::ErrorStatus setSize(double length, double width, double height) {
        return setBoxSize({length, width, height});
    }
    const wchar_t* layerKeyName() const override { return L"WALL"; }

protected:
    double bottom() const override { return 0; }
};

// A beam, brace or column. Its axis runs through the middle of its cross-section.
class ZelsDbMember : public ZelDbAxialBox {
    XO_CLASS(ZelsDbMember)

public:
    double depth() const { return size().z; }
    Volo::ErrorStatus setSize(double length, double width, double depth) { return setBoxSize({length, width, depth}); }
    const wchar_t* layerKeyName() const override { return L"MEMBER"; }

protected:
    double bottom() const override { return -depth() / 2; }
};

// A room: a profile in the plane z = 0 of own coordinates, and a height.
class ZelDbSpace : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbSpace)

public:
    ZelDbSpace();  // a unit square

    std::shared_ptr<const ZelGeProfile> profile() const override { return m_profile; }
    // The plane becomes the space's frame. Returns InvalidInput if the profile is empty or not valid.
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePlane& plane) override;
    double height() const { return m_height; }
    Volo::ErrorStatus setHeight(double height);  // InvalidInput unless above 0
    XoGePolyhedron body() const;                 // in own coordinates

    const wchar_t* layerKeyName() const override { return L"SPACE"; }
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    bool offersFaces() const override { return true; }
    int materialComponentCount() const override { return 1; }
    XoDbExtents anchoredExtents() const override;
    Volo::ErrorStatus fitToSize(const XoGeVector3d& size) override;  // with arcs, can change only the height

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    void scaleProfile(double x, double y);

    std::shared_ptr<const ZelGeProfile> m_profile;
    double m_height = 1;
};
