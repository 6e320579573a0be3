#pragma once

#include "host/db/entities/Entity.h"

class XoGiGeometry;

// Fills closed loops of lines and arcs with a pattern or a colour. Points inside an odd number of loops are filled. The
// loops are in the coordinate system of the plane (see getEcs), at the height of the elevation.
class XoDbHatch : public XoDbEntity {
    XO_CLASS(XoDbHatch)

public:
    enum ObjectType : int { kHatch = 0, kGradient = 1 };
    enum PatternType : int { kUserDefined = 0, kPreDefined = 1, kCustomDefined = 2 };

    struct LoopVertex {
        XoGePoint2d point;
        double bulge = 0;  // of the edge from this vertex to the next
    };
    struct Loop {
        std::vector<LoopVertex> vertices;  // at least 2; the last edge returns to the first vertex
        XoDbObjectIdArray sources;         // the curves that it was made from, if the hatch is associative
    };

    int loopCount() const { return static_cast<int>(m_loops.size()); }
    const std::vector<Loop>& loops() const { return m_loops; }
    Volo::ErrorStatus setLoops(std::vector<Loop> loops);
    Volo::ErrorStatus appendLoop(Loop loop);  // returns InvalidInput for fewer than 2 vertices
    // Adds a loop made of curves that connect end to end in the plane of the hatch. An associative hatch stores their
    // ids. Returns InvalidInput if they don't form a loop.
    Volo::ErrorStatus appendLoop(const XoDbObjectIdArray& curves);
    bool isAssociative() const { return m_isAssociative; }
    Volo::ErrorStatus setAssociative(bool isAssociative);  // false removes the ids of the curves

    int objectType() const { return m_isGradient ? kGradient : kHatch; }
    bool isGradient() const { return m_isGradient; }
    Volo::ErrorStatus setGradient(const wchar_t* name);
    bool isSolidFill() const;
    const XoString& patternName() const { return m_patternName; }
    // Returns InvalidInput for an unknown predefined pattern. User-defined patterns need no name.
    Volo::ErrorStatus setPattern(int type, const wchar_t* name);
    Volo::ErrorStatus setPatternAngle(double angle);
    Volo::ErrorStatus setPatternScale(double scale);  // must be above 0, like the spacing
    Volo::ErrorStatus setPatternSpace(double space);
    Volo::ErrorStatus setPatternDouble(bool isDouble);
    const XoGePoint2d& patternOrigin() const { return m_patternOrigin; }
    Volo::ErrorStatus setPatternOrigin(const XoGePoint2d& origin);

    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double elevation() const { return m_elevation; }
    Volo::ErrorStatus setElevation(double elevation);

    // Updates the loops of an associative hatch from their curves. A loop whose curves were erased doesn't change.
    Volo::ErrorStatus evaluateHatch();
    // Returns the end points of the pattern's lines in the coordinates of the plane, or false if there are too many.
    bool patternLines(std::vector<XoGePoint2d>& points) const;
    Volo::ErrorStatus area(double& area) const;

    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;  // arcs: chords
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;  // NotApplicable for a solid fill
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the centre of its extents

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool loopFromCurves(const XoDbObjectIdArray& curves, Loop& loop) const;
    void drawAreas(XoGiGeometry& geometry, const XoGeMatrix3d& toWorld) const;

    std::vector<Loop> m_loops;
    XoGeVector3d m_normal{0, 0, 1};
    double m_elevation = 0;
    XoString m_patternName = L"SOLID";
    XoGePoint2d m_patternOrigin;
    double m_patternAngle = 0, m_patternScale = 1, m_patternSpace = 1;
    int8_t m_patternType = kPreDefined;
    bool m_isPatternDouble = false, m_isGradient = false, m_isAssociative = false;
};
