#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/objects/AnnotationScales.h"

struct XoGiText;

// One line of text. With the default modes (left and base line) its base line starts at the position. With others, the
// alignment point determines its place. The modes kAligned and kFit stretch it from the position to the alignment
// point.
class XoDbText : public XoDbEntity {
    XO_CLASS(XoDbText)

public:
    enum HorizontalMode : int { kLeft, kCenter, kRight, kAligned, kMiddle, kFit };
    enum VerticalMode : int { kBaseline, kBottom, kTextMiddle, kTop };

    XoDbText() = default;
    XoDbText(const XoGePoint3d& position, const wchar_t* text, XoDbObjectId style = {}, double height = 0,
             double rotation = 0);

    const XoString& textString() const { return m_text; }
    Volo::ErrorStatus setTextString(const wchar_t* text);
    XoGePoint3d position() const;  // the start of the base line
    Volo::ErrorStatus setPosition(const XoGePoint3d& position);
    const XoGePoint3d& alignmentPoint() const { return m_alignmentPoint; }
    Volo::ErrorStatus setAlignmentPoint(const XoGePoint3d& point);
    bool isDefaultAlignment() const { return m_horizontalMode == kLeft && m_verticalMode == kBaseline; }
    int horizontalMode() const { return m_horizontalMode; }
    Volo::ErrorStatus setHorizontalMode(int mode);  // InvalidInput for an unknown mode
    int verticalMode() const { return m_verticalMode; }
    Volo::ErrorStatus setVerticalMode(int mode);

    double height() const { return m_height; }
    Volo::ErrorStatus setHeight(double height);  // must be above 0, like the width factor
    double widthFactor() const { return m_widthFactor; }
    Volo::ErrorStatus setWidthFactor(double factor);
    double rotation() const { return m_rotation; }  // from the X axis of the plane's coordinate system
    Volo::ErrorStatus setRotation(double rotation);
    double oblique() const { return m_oblique; }
    Volo::ErrorStatus setOblique(double angle);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);
    XoDbObjectId textStyle() const { return m_style; }
    Volo::ErrorStatus setTextStyle(XoDbObjectId style);
    bool isMirroredInX() const { return m_isMirroredInX; }  // the text is written backwards
    Volo::ErrorStatus setMirroredInX(bool isMirrored);
    bool isMirroredInY() const { return m_isMirroredInY; }  // the text is upside down
    Volo::ErrorStatus setMirroredInY(bool isMirrored);

    // Copies the string, position and shape of another text, but not its layer, colour and so on.
    Volo::ErrorStatus copyTextOf(const XoDbText& other);
    // Returns the corners of the text, counter-clockwise from the lower left one. Returns false for an empty text.
    bool textBox(XoGePoint3d (&corners)[4]) const;
    XoGiText giText() const;

    void setDatabaseDefaults(XoDbDatabase* database = nullptr) override;     // also the text style and its height
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;  // NotApplicable
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeMatrix3d mirror(const XoGiText& text) const;

    XoString m_text;
    XoGePoint3d m_position, m_alignmentPoint;
    XoGeVector3d m_normal{0, 0, 1};
    double m_height = 1, m_widthFactor = 1, m_rotation = 0, m_oblique = 0, m_thickness = 0;
    XoDbObjectId m_style;
    int8_t m_horizontalMode = kLeft, m_verticalMode = kBaseline;
    bool m_isMirroredInX = false, m_isMirroredInY = false;
    PerScaleData m_scales;
};
