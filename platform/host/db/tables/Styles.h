// Records that say how something looks: text and dimension styles, materials, visual styles and plot styles.
#pragma once

#include "host/db/tables/SymbolTables.h"
#include "host/gi/VisualStyle.h"

class XoDbTextStyleTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbTextStyleTableRecord)

public:
    const std::wstring& font() const { return m_font; }
    double textSize() const { return m_textSize; }  // 0: the text's own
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

// What a dimension looks like. A dimension without a style of its own takes the drawing's.
struct XoDbDimensionData {
    double scale = 1;  // of all sizes below; 0: by the annotation scale
    double rowIncrement = 0.38;
    double fallbackFactor = 1;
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
    // Data for one class of dimensions: those of the record "name$<kind>" when it exists, else its own.
    XoDbDimensionData childData(int dimensionKind) const;
    XoRxObject* subQueryX(const XoRxClass* protocol) const override;  // it can be annotative

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbDimensionData m_data;
    XoDbObjectId m_textStyle;
    bool m_isAnnotative = false;
};

// Fills a free record with the drawing's current style and its own dimension values.
Volo::ErrorStatus currentDimensionData(const XoDbDatabase* database, XoDbDimensionStyleTableRecord& record);

class XoDbMaterial : public XoDbObject {
    XO_CLASS(XoDbMaterial)

public:
    std::wstring name() const;  // its key in the drawing's materials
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

// The place that a plot style name has in the drawing: entities and layers point to it.
class XoDbPlotStylePlace : public XoDbObject {
    XO_CLASS(XoDbPlotStylePlace)
};

bool plotStyleMode(const XoDbDatabase* database = nullptr);  // false: by name
