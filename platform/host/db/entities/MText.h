/*
 * Declares a multi-line text entity whose layout comes from its contents, width, text height,
 * spacing and attachment. The getters in the class body read the stored fields directly, while
 * changes go through setters that report a status. The measuring functions and explodeFragments
 * describe the text line by line, and explode turns those lines into separate texts. Rotation and
 * normal place the flat text in space.
 */
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/objects/AnnotationScales.h"

struct XoGiText;

// A multi-line text that wraps at its width. "\P" or a line feed starts a new line.
class XoDbMText : public XoDbEntity {
    XO_CLASS(XoDbMText)

public:
    // The values run row by row from 1, so (value - 1) / 3 gives the row and (value - 1) % 3 the
    // column. For kMiddleRight, 6, that is row 1 and column 2. Keep the order, because callers
    // pass plain integers.
    enum Attachment : int {
        kTopLeft = 1,
        kTopCenter,
        kTopRight,
        kMiddleLeft,
        kMiddleCenter,
        kMiddleRight,
        kBottomLeft,
        kBottomCenter,
        kBottomRight
    };
    struct Fragment {
        XoString text;
        XoGePoint3d location;  // start of the line's base line
        double widthFactor = 1;
    };

    // Returns a reference to the member, so a later change of the contents shows through it. Copy
    // the string to keep the old text.
    const XoString& contents() const { return m_contents; }
    Volo::ErrorStatus setContents(const wchar_t* contents);
    const XoGePoint3d& location() const { return m_location; }
    Volo::ErrorStatus setLocation(const XoGePoint3d& location);
    int attachment() const { return m_attachment; }
    Volo::ErrorStatus setAttachment(int attachment);  // InvalidInput unless 1 to 9
    double width() const { return m_width; }
    Volo::ErrorStatus setWidth(double width);  // 0 means no wrapping; InvalidInput if negative
    double textHeight() const { return m_textHeight; }
    Volo::ErrorStatus setTextHeight(double height);
    double rotation() const { return m_rotation; }
    Volo::ErrorStatus setRotation(double rotation);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    XoGeVector3d direction() const;
    Volo::ErrorStatus setLineSpacingFactor(double factor);
    double widthFactor() const { return m_widthFactor; }
    Volo::ErrorStatus setWidthFactor(double factor);
    XoDbObjectId textStyle() const { return m_style; }
    Volo::ErrorStatus setTextStyle(XoDbObjectId style);

    double actualWidth() const;  // of the longest line
    double actualHeight() const;
    // Calls with each line until `call` returns false.
    void explodeFragments(const std::function<bool(const Fragment&)>& call) const;
    // The parameter is a reference to an array of exactly four points, so a shorter array doesn't
    // compile.
    bool textBox(XoGePoint3d (&corners)[4]) const;  // like XoDbText::textBox, for all lines

    void setDatabaseDefaults(XoDbDatabase* database = nullptr) override;
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;  // appends a text for each line
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the location

    // The pointer leads to a member and is valid only while this text exists. The using
    // declaration below keeps the base class's other overloads visible, which this override would
    // otherwise hide.
    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // Declared without its layout, which is enough for the return type of a function declaration.
    struct Lines;
    Lines lines() const;
    XoGeMatrix3d toWorld() const;

    XoString m_contents;
    XoGePoint3d m_location;
    XoGeVector3d m_normal{0, 0, 1};
    double m_width = 0, m_textHeight = 1, m_widthFactor = 1, m_rotation = 0, m_lineSpacing = 1;
    XoDbObjectId m_style;
    // One byte holds the range 1 to 9; attachment() widens it to int.
    int8_t m_attachment = kTopLeft;
    PerScaleData m_scales;
};
