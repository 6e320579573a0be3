// Records that describe how objects look: text and dimension styles, materials, visual styles and plot styles.
#pragma once

#include "host/db/tables/SymbolTables.h"
#include "host/gi/VisualStyle.h"

class XoDbTextStyleTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbTextStyleTableRecord)

public:
    const std::wstring& font() const { return m_font; }
    double textSize() const { return m_textSize; }  // 0 if each text has its own size
    double widthFactor() const { return m_widthFactor; }
    double obliquingAngle() const { return m_obliquingAngle; }
    Volo::ErrorStatus setFont(const wchar_t* font);
    Volo::ErrorStatus setTextSize(double size);
    Volo::ErrorStatus setWidthFactor(double factor);
    Volo::ErrorStatus setObliquingAngle(double angle);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::wstring m_font;
    double m_textSize = 0, m_widthFactor = 1, m_obliquingAngle = 0;
};

// How a dimension looks.
struct XoDbDimensionData {
    double scale = 1;            // multiplies the sizes below; 0 means that the annotation scale does
    double rowIncrement = 0.38;  // distance between parallel dimension lines
    double fallbackFactor = 1;   // used instead of a scale of 0
    double textHeight = 0.18;
    double gap = 0.09;
    double arrowSize = 0.18;
    double extensionOffset = 0.0625;
    double extensionBeyond = 0.18;
    int32_t distancePrecision = 4;
    int32_t anglePrecision = 0;
    bool operator==(const XoDbDimensionData&) const = default;

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
};

class XoDbDimensionStyleTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbDimensionStyleTableRecord)

public:
    const XoDbDimensionData& data() const { return m_data; }
    Volo::ErrorStatus setData(const XoDbDimensionData& data);
    XoDbObjectId textStyleId() const { return m_textStyle; }
    Volo::ErrorStatus setTextStyleId(XoDbObjectId textStyle);
    bool isAnnotative() const { return m_isAnnotative; }
    Volo::ErrorStatus setAnnotative(bool isAnnotative);
    // Returns the data for one kind of dimension, an XoDbDimension::StyleKind: that of the record "<name>$<kind>" if it
    // exists, otherwise the data of this record.
    XoDbDimensionData childData(int dimensionKind) const;
    XoRxObject* subQueryX(const XoRxClass* protocol) const override;  // finds the extension of annotative classes

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbDimensionData m_data;
    XoDbObjectId m_textStyle;
    bool m_isAnnotative = false;
};

// Fills a record outside the drawing with the current dimension style and the dimension settings of the drawing.
Volo::ErrorStatus currentDimensionData(const XoDbDatabase* database, XoDbDimensionStyleTableRecord& record);

class XoDbMaterial : public XoDbObject {
    XO_CLASS(XoDbMaterial)

public:
    std::wstring name() const;  // its key in the dictionary of materials
    const std::wstring& description() const { return m_description; }
    XoCmColor color() const { return m_color; }
    double opacity() const { return m_opacity; }  // 0 to 1
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setColor(const XoCmColor& color);
    Volo::ErrorStatus setOpacity(double opacity);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::wstring m_description;
    XoCmColor m_color;
    double m_opacity = 1;
};

class XoDbVisualStyle : public XoDbObject {
    XO_CLASS(XoDbVisualStyle)

public:
    std::wstring name() const;
    int type() const { return m_type; }  // an XoGiVisualStyle::Type
    Volo::ErrorStatus setType(int type);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int32_t m_type = XoGiVisualStyle::k2dWireframe;
};

// Represents a plot style name in the drawing. Entities and layers refer to it.
class XoDbPlotStylePlace : public XoDbObject {
    XO_CLASS(XoDbPlotStylePlace)
};
