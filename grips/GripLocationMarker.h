#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"

class XoDbDatabase;
class ZelGrip;
class ZelStreamVolo;
enum class ZelGripDrawKind : int32_t;

// A cross along the axes of a grip.
class ZelGripAdditionalGraphicsLocationStandardMarker {
public:
    explicit ZelGripAdditionalGraphicsLocationStandardMarker(ZelGrip* grip);
    virtual ~ZelGripAdditionalGraphicsLocationStandardMarker() = default;

    virtual void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize);
    virtual void setAxes(const XoGePoint3d& origin, const XoGeVector3d& xAxis, const XoGeVector3d& yAxis,
                         const XoGeVector3d& zAxis);
    virtual void refreshStyle();          // after a change of the view's height or the drawing's linetype scale
    void computeStyle(XoDbDatabase* db);  // the same for another drawing than that of the grip's object

    // For callers that draw other lines in the marker's style.
    void pushStyle(ZelStreamVolo* stream) const;
    void popStyle(ZelStreamVolo* stream) const;
    double linetypeScale() const { return m_linetypeScale; }

private:
    ZelGrip* m_grip;
    XoDbObjectId m_linetype;
    double m_linetypeScale = 1;
    XoGePoint3d m_origin;
    XoGeVector3d m_xAxis{1, 0, 0}, m_yAxis{0, 1, 0};
};
