/*
 * Implements the settings and the filing of text styles, dimension styles, materials and visual
 * styles. Setters pass their value to assign, some after a range check that refuses bad input with
 * InvalidInput and leaves the object as it was. Each fileIn reads the same values in the same
 * order as its fileOut writes them, the base class first, so the two must be changed together.
 * Materials and visual styles take their names from the dictionary that owns them, and
 * currentDimensionData combines the current dimension style with settings from the drawing header.
 */
#include "host/db/tables/Styles.h"

#include "host/db/ObjectAccess.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbTextStyleTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbTextStyleTableRecord>, L"STYLE")
XO_HOST_CLASS_BODY(XoDbDimensionStyleTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbDimensionStyleTableRecord>,
                   L"DIMSTYLE")
XO_HOST_CLASS_BODY(XoDbMaterial, XoDbObject, &xorxMake<XoDbMaterial>, L"MATERIAL")
XO_HOST_CLASS_BODY(XoDbVisualStyle, XoDbObject, &xorxMake<XoDbVisualStyle>, L"VISUALSTYLE")
XO_HOST_CLASS_BODY(XoDbPlotStylePlace, XoDbObject, &xorxMake<XoDbPlotStylePlace>, L"PLOTSTYLE")

namespace {

// Returns the key of the object in the dictionary that owns it.
std::wstring keyOf(const XoDbObject& object) {
    // The key is looked up on each call and isn't filed with the object, so the name follows the
    // dictionary. It is empty if the owner can't be read as a dictionary.
    const auto* container = XoDbObjectAccess::peek<XoDbDictionary>(object.ownerId());
    return container ? container->nameOf(object.id()) : std::wstring();
}

}  // namespace

// ---- text styles ----

ErrorStatus XoDbTextStyleTableRecord::setFont(const wchar_t* font) {
    return assign(m_font, font ? font : L"");
}
ErrorStatus XoDbTextStyleTableRecord::setTextSize(double size) {
    // Zero is allowed here, unlike for the width factor. NaN fails both comparisons and is refused
    // too.
    return size >= 0 ? assign(m_textSize, size) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbTextStyleTableRecord::setWidthFactor(double factor) {
    return factor > 0 ? assign(m_widthFactor, factor) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbTextStyleTableRecord::setObliquingAngle(double angle) {
    return assign(m_obliquingAngle, angle);
}

ErrorStatus XoDbTextStyleTableRecord::fileOut(XoDbDwgFiler* filer) const {
    // The values carry no tags, so their position alone tells fileIn what they are. A value
    // inserted here without its counterpart there would shift all that follow.
    XoDbSymbolTableRecord::fileOut(filer);
    filer->writeString(m_font);
    filer->writeDouble(m_textSize);
    filer->writeDouble(m_widthFactor);
    return filer->writeDouble(m_obliquingAngle);
}
ErrorStatus XoDbTextStyleTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    filer->readString(m_font);
    filer->readDouble(m_textSize);
    filer->readDouble(m_widthFactor);
    return filer->readDouble(m_obliquingAngle);
}

// ---- dimension styles ----

ErrorStatus XoDbDimensionStyleTableRecord::setData(const XoDbDimensionData& data) {
    return assign(m_data, data);
}
ErrorStatus XoDbDimensionStyleTableRecord::setTextStyleId(XoDbObjectId textStyle) {
    return assign(m_textStyle, textStyle);
}
XoRxObject* XoDbDimensionStyleTableRecord::subQueryX(const XoRxClass* protocol) const {
    // Answers only for the annotation protocol, whether or not the style is annotative. Null means
    // that this class adds nothing for the protocol asked for.
    return protocol == XoDbAnnotativeObjectPE::desc() ? xodbScaleProtocol(protocol) : nullptr;
}
ErrorStatus XoDbDimensionStyleTableRecord::setAnnotative(bool isAnnotative) {
    return assign(m_isAnnotative, isAnnotative);
}

XoDbDimensionData XoDbDimensionStyleTableRecord::childData(int dimensionKind) const {
    // A style can have variants for single kinds of dimensions, found by name alone: for kind 2 of
    // the style "Standard", this looks for "Standard$2". If there is one, its data is returned
    // whole and not merged with that of this style. Without a drawing or such a record, the
    // style's own data is used.
    const std::wstring childName = std::wstring(name()) + L"$" + std::to_wstring(dimensionKind);
    const XoDbDatabase* drawing = database();
    const auto* child = drawing ? XoDbObjectAccess::peek<XoDbDimensionStyleTableRecord>(
                                      xodbFindRecord(*drawing, XoDbTable::DimensionStyles, childName.c_str()))
                                : nullptr;
    return child ? child->m_data : m_data;
}

namespace {

// Both filing functions below go through this list, so its order is the order of the eight numbers
// in the filed data. Reordering it, or adding a member before the end, would make data filed
// earlier load into the wrong members.
constexpr double XoDbDimensionData::*kDimensionReals[] = {&XoDbDimensionData::scale,
                                                          &XoDbDimensionData::rowIncrement,
                                                          &XoDbDimensionData::fallbackFactor,
                                                          &XoDbDimensionData::textHeight,
                                                          &XoDbDimensionData::gap,
                                                          &XoDbDimensionData::arrowSize,
                                                          &XoDbDimensionData::extensionOffset,
                                                          &XoDbDimensionData::extensionBeyond};

}  // namespace

ErrorStatus XoDbDimensionData::fileOut(XoDbDwgFiler& filer) const {
    for (const auto member : kDimensionReals)
        filer.writeDouble(this->*member);
    filer.writeInt32(distancePrecision);
    return filer.writeInt32(anglePrecision);
}
ErrorStatus XoDbDimensionData::fileIn(XoDbDwgFiler& filer) {
    for (const auto member : kDimensionReals)
        filer.readDouble(this->*member);
    filer.readInt32(distancePrecision);
    return filer.readInt32(anglePrecision);
}

ErrorStatus XoDbDimensionStyleTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    m_data.fileOut(*filer);
    filer->writeBool(m_isAnnotative);
    return filer->writeHardPointerId(m_textStyle);
}
ErrorStatus XoDbDimensionStyleTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    m_data.fileIn(*filer);
    filer->readBool(m_isAnnotative);
    return filer->readHardPointerId(m_textStyle);
}

ErrorStatus currentDimensionData(const XoDbDatabase* database, XoDbDimensionStyleTableRecord& record) {
    // A null database stands for the working one. If there is none either, the function returns
    // before it touches the record.
    const XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    const XoDbDrawingHeader& header = drawing->header();
    const auto* style =
        XoDbObjectAccess::peek<XoDbDimensionStyleTableRecord>(header.id(XoDbSetting::CurrentDimensionStyle));
    // This is a copy, so the header values below replace those of the style only in the result. If
    // the style has a scale of 1 and the header one of 50, the record gets 50 but keeps the
    // style's text height. Without a current style, the other members have their defaults.
    XoDbDimensionData data = style ? style->data() : XoDbDimensionData();
    data.rowIncrement = header.real(XoDbSetting::DimensionRowIncrement);
    data.fallbackFactor = header.real(XoDbSetting::DimensionFallbackFactor);
    data.scale = header.real(XoDbSetting::DimensionScale);
    // The header values apply either way, but the text style and the annotative flag come only
    // from a style. Without one, the record keeps those that it had.
    if (style) {
        record.setTextStyleId(style->textStyleId());
        record.setAnnotative(style->isAnnotative());
    }
    return record.setData(data);
}

// ---- materials, visual styles ----

std::wstring XoDbMaterial::name() const {
    return keyOf(*this);
}
ErrorStatus XoDbMaterial::setDescription(const wchar_t* description) {
    return assign(m_description, description ? description : L"");
}
ErrorStatus XoDbMaterial::setColor(const XoCmColor& color) {
    return assign(m_color, color);
}
ErrorStatus XoDbMaterial::setOpacity(double opacity) {
    // Both ends of the range are allowed, so 0 and 1 are valid opacities.
    return opacity >= 0 && opacity <= 1 ? assign(m_opacity, opacity) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbMaterial::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeString(m_description);
    filer->writeColor(m_color);
    return filer->writeDouble(m_opacity);
}
ErrorStatus XoDbMaterial::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readString(m_description);
    filer->readColor(m_color);
    return filer->readDouble(m_opacity);
}

std::wstring XoDbVisualStyle::name() const {
    return keyOf(*this);
}
ErrorStatus XoDbVisualStyle::setType(int type) {
    // Any number from the first to the last of these two enumerators passes, so a type added
    // outside them is refused until the bounds are changed.
    const bool isKnown = type >= XoGiVisualStyle::k2dWireframe && type <= XoGiVisualStyle::kConceptual;
    return isKnown ? assign(m_type, type) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbVisualStyle::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    return filer->writeInt32(m_type);
}
ErrorStatus XoDbVisualStyle::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    return filer->readInt32(m_type);
}
