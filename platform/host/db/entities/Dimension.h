// Dimensions measure between points and draw extension lines, a dimension line or arc, and a text.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/tables/Styles.h"
#include "host/ge/Curves3d.h"

class XoDbPlaneMove;

class XoDbDimension : public XoDbEntity {
    XO_CLASS(XoDbDimension)

public:
    // The number in the name of a style's child record ("Standard$2") for dimensions of that kind.
    enum StyleKind : int { kLinear = 0, kAngular = 2, kDiametric = 3, kRadial = 4, kOrdinate = 6, kLeader = 7 };
    virtual int styleKind() const { return kLinear; }

    // The measured length; for angular dimensions an angle in radians.
    virtual double measurement() const { return 0; }
    virtual bool isAngular() const { return false; }
    // "<>" is replaced by the measured value. An empty text also shows that value, and "." hides the text.
    const XoString& dimensionText() const { return m_text; }
    Volo::ErrorStatus setDimensionText(const wchar_t* text);
    XoString shownText() const;
    XoString formattedMeasurement() const;

    XoGePoint3d textPosition() const;  // the centre of the text
    Volo::ErrorStatus setTextPosition(const XoGePoint3d& position);
    Volo::ErrorStatus setTextRotation(double rotation);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double elevation() const { return m_elevation; }  // of its plane along the normal
    Volo::ErrorStatus setElevation(double elevation);

    XoDbObjectId dimensionStyle() const { return m_style; }
    Volo::ErrorStatus setDimensionStyle(XoDbObjectId style);
    // Copies values from a record, which doesn't have to be in a drawing. They replace those of the style.
    Volo::ErrorStatus setDimensionStyleData(const XoDbDimensionStyleTableRecord& record);
    Volo::ErrorStatus useStyleData();  // removes these values, except the single ones below
    const XoDbDimensionData* ownStyleData() const { return m_ownData.get(); }  // null if there are no such values
    // These replace single values of the style. A scale of 0 or a negative precision means that of the style.
    Volo::ErrorStatus setDimscale(double scale);
    double dimlfac() const { return m_lengthFactor; }
    Volo::ErrorStatus setDimlfac(double factor);  // the text shows measured lengths multiplied by this
    Volo::ErrorStatus setDimdec(int digits);
    Volo::ErrorStatus setDimadec(int digits);
    bool dimse1() const { return m_suppressesFirst; }  // whether the first extension line is hidden
    Volo::ErrorStatus setDimse1(bool suppress);
    bool dimse2() const { return m_suppressesSecond; }
    Volo::ErrorStatus setDimse2(bool suppress);
    XoDbDimensionData data() const;  // the style with the replaced values; the scale is never 0

    void setDatabaseDefaults(XoDbDatabase* database = nullptr) override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    // Returns the defining points, then the text position.
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    // Everything that a dimension draws except the text.
    struct Picture {
        std::vector<std::pair<XoGePoint3d, XoGePoint3d>> lines;
        std::vector<XoGeCircArc3d> arcs;
        std::vector<std::pair<XoGePoint3d, XoGeVector3d>> arrows;  // tip and direction
        XoGePoint3d textPlace;                                     // centre of the text at its default position
        XoGeVector3d textDirection{1, 0, 0};
    };
    virtual bool picture(const XoDbDimensionData&, Picture&) const { return false; }
    virtual std::vector<XoGePoint3d*> definingPoints() { return {}; }
    virtual void transformDirections(const XoDbPlaneMove&) {}  // transforms members that are angles or lengths
    std::vector<XoGePoint3d> pointValues() const;
    Volo::ErrorStatus setPoint(XoGePoint3d& member, const XoGePoint3d& value);

    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

    XoGeVector3d m_normal{0, 0, 1};
    double m_elevation = 0;

private:
    XoString m_text;
    XoGePoint3d m_textPosition;
    double m_textRotation = 0, m_scale = 0, m_lengthFactor = 1;
    XoDbObjectId m_style, m_textStyle;
    std::shared_ptr<const XoDbDimensionData> m_ownData;
    int8_t m_lengthPrecision = -1, m_anglePrecision = -1;
    bool m_hasDefaultTextPosition = true, m_suppressesFirst = false, m_suppressesSecond = false;
};

// The common base of dimensions that measure between two points; it has no runtime class.
class XoDbLinearDimension : public XoDbDimension {
public:
    const XoGePoint3d& xLine1Point() const { return m_first; }
    const XoGePoint3d& xLine2Point() const { return m_second; }
    const XoGePoint3d& dimLinePoint() const { return m_linePoint; }  // anywhere on the dimension line
    Volo::ErrorStatus setXLine1Point(const XoGePoint3d& point) { return setPoint(m_first, point); }
    Volo::ErrorStatus setXLine2Point(const XoGePoint3d& point) { return setPoint(m_second, point); }
    Volo::ErrorStatus setDimLinePoint(const XoGePoint3d& point) { return setPoint(m_linePoint, point); }
    double measurement() const override;

protected:
    virtual XoGeVector3d lineDirection() const = 0;  // unit vector along the dimension line
    bool picture(const XoDbDimensionData& data, Picture& picture) const override;
    std::vector<XoGePoint3d*> definingPoints() override { return {&m_first, &m_second, &m_linePoint}; }

    XoGePoint3d m_first, m_second, m_linePoint;
};

// Measures the distance between its two points.
class XoDbAlignedDimension : public XoDbLinearDimension {
    XO_CLASS(XoDbAlignedDimension)

protected:
    XoGeVector3d lineDirection() const override;
};

// Measures the distance between its two points in a given direction.
class XoDbRotatedDimension : public XoDbLinearDimension {
    XO_CLASS(XoDbRotatedDimension)

public:
    double rotation() const { return m_rotation; }  // from the X axis of the plane's coordinate system
    Volo::ErrorStatus setRotation(double rotation);

protected:
    XoGeVector3d lineDirection() const override;
    void transformDirections(const XoDbPlaneMove& move) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    double m_rotation = 0;
};

// The common base of angular dimensions; it has no runtime class. They measure the sector that contains the arc point.
class XoDbAngularDimension : public XoDbDimension {
public:
    bool isAngular() const override { return true; }
    int styleKind() const override { return kAngular; }
    double measurement() const override;
    const XoGePoint3d& arcPoint() const { return m_arcPoint; }
    Volo::ErrorStatus setArcPoint(const XoGePoint3d& point) { return setPoint(m_arcPoint, point); }

protected:
    struct Sector {
        XoGePoint3d center, first, second;  // counter-clockwise from the first to the second
    };
    virtual bool sector(Sector& sector) const = 0;
    bool picture(const XoDbDimensionData& data, Picture& picture) const override;

    XoGePoint3d m_arcPoint;
};

class XoDb3PointAngularDimension : public XoDbAngularDimension {
    XO_CLASS(XoDb3PointAngularDimension)

public:
    const XoGePoint3d& centerPoint() const { return m_center; }
    const XoGePoint3d& xLine1Point() const { return m_first; }
    const XoGePoint3d& xLine2Point() const { return m_second; }
    Volo::ErrorStatus setCenterPoint(const XoGePoint3d& point) { return setPoint(m_center, point); }
    Volo::ErrorStatus setXLine1Point(const XoGePoint3d& point) { return setPoint(m_first, point); }
    Volo::ErrorStatus setXLine2Point(const XoGePoint3d& point) { return setPoint(m_second, point); }

protected:
    bool sector(Sector& sector) const override;
    std::vector<XoGePoint3d*> definingPoints() override { return {&m_center, &m_first, &m_second, &m_arcPoint}; }

private:
    XoGePoint3d m_center, m_first, m_second;
};

// Measures the angle between two lines, which don't have to reach their point of intersection.
class XoDb2LineAngularDimension : public XoDbAngularDimension {
    XO_CLASS(XoDb2LineAngularDimension)

public:
    Volo::ErrorStatus setLines(const XoGePoint3d& start1, const XoGePoint3d& end1, const XoGePoint3d& start2,
                               const XoGePoint3d& end2);

protected:
    bool sector(Sector& sector) const override;
    std::vector<XoGePoint3d*> definingPoints() override {
        return {&m_points[0], &m_points[1], &m_points[2], &m_points[3], &m_arcPoint};
    }

private:
    XoGePoint3d m_points[4];
};

class XoDbRadialDimension : public XoDbDimension {
    XO_CLASS(XoDbRadialDimension)

public:
    const XoGePoint3d& center() const { return m_center; }
    int styleKind() const override { return kRadial; }
    Volo::ErrorStatus setCenter(const XoGePoint3d& point) { return setPoint(m_center, point); }
    Volo::ErrorStatus setChordPoint(const XoGePoint3d& point) { return setPoint(m_chordPoint, point); }
    Volo::ErrorStatus setLeaderLength(double length);
    double measurement() const override;

protected:
    bool picture(const XoDbDimensionData& data, Picture& picture) const override;
    std::vector<XoGePoint3d*> definingPoints() override { return {&m_center, &m_chordPoint}; }
    void transformDirections(const XoDbPlaneMove& move) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_center, m_chordPoint;
    double m_leaderLength = 0;
};

class XoDbDiametricDimension : public XoDbDimension {
    XO_CLASS(XoDbDiametricDimension)

public:
    int styleKind() const override { return kDiametric; }
    Volo::ErrorStatus setChordPoint(const XoGePoint3d& point) { return setPoint(m_chordPoint, point); }
    Volo::ErrorStatus setFarChordPoint(const XoGePoint3d& point) { return setPoint(m_farPoint, point); }
    double measurement() const override;

protected:
    bool picture(const XoDbDimensionData& data, Picture& picture) const override;
    std::vector<XoGePoint3d*> definingPoints() override { return {&m_chordPoint, &m_farPoint}; }

private:
    XoGePoint3d m_chordPoint, m_farPoint;
};
