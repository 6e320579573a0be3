#include "host/db/entities/Attribute.h"

#include "host/db/Database.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbAttributeDefinition, XoDbText, xorxMake<XoDbAttributeDefinition>, L"ATTDEF")
XO_HOST_CLASS_BODY(XoDbAttribute, XoDbText, xorxMake<XoDbAttribute>, L"ATTRIB")

ErrorStatus XoDbAttributeText::setTag(const wchar_t* tag) {
    return assign(m_tag, XoString(xoUpper(tag ? tag : L"")));
}
ErrorStatus XoDbAttributeText::setInvisible(bool isInvisible) {
    return assign(m_isInvisible, isInvisible);
}
ErrorStatus XoDbAttributeText::setPositionLocked(bool isLocked) {
    return assign(m_isPositionLocked, isLocked);
}
ErrorStatus XoDbAttributeText::setMultiLine(bool isMultiLine) {
    return assign(m_isMultiLine, isMultiLine);
}
ErrorStatus XoDbAttributeText::setMultiLineWidth(double width) {
    return width >= 0 ? assign(m_multiLineWidth, width) : ErrorStatus::InvalidInput;
}

std::unique_ptr<XoDbMText> XoDbAttributeText::makeMText() const {
    auto text = std::make_unique<XoDbMText>();
    text->takeProperties(this);
    text->setContents(textString().c_str());
    text->setLocation(isDefaultAlignment() ? position() : alignmentPoint());
    const int column = horizontalMode() == kRight                                   ? 2
                       : horizontalMode() == kCenter || horizontalMode() == kMiddle ? 1
                                                                                    : 0;
    const bool isMiddle = verticalMode() == kTextMiddle || horizontalMode() == kMiddle;
    const int row = isMiddle ? 1 : verticalMode() == kTop ? 0 : 2;
    text->setAttachment(1 + 3 * row + column);
    text->setNormal(normal());
    text->setRotation(rotation());
    text->setTextHeight(height());
    text->setWidthFactor(widthFactor());
    text->setTextStyle(textStyle());
    text->setWidth(m_multiLineWidth);
    return text;
}
ErrorStatus XoDbAttributeText::subTransformBy(const XoGeMatrix3d& matrix) {
    const double lengthBefore = height() * widthFactor();
    const auto status = XoDbText::subTransformBy(matrix);
    if (status == ErrorStatus::Ok && lengthBefore > 0)
        m_multiLineWidth *= height() * widthFactor() / lengthBefore;  // so that the lines break at the same words
    return status;
}
bool XoDbAttributeText::subWorldDraw(XoGiWorldDraw* context) {
    return m_isMultiLine ? makeMText()->worldDraw(context) : XoDbText::subWorldDraw(context);
}
ErrorStatus XoDbAttributeText::fileOut(XoDbDwgFiler* filer) const {
    XoDbText::fileOut(filer);
    filer->writeString(m_tag);
    filer->writeDouble(m_multiLineWidth);
    return filer->writeInt8(
        static_cast<int8_t>(m_isConstant | m_isInvisible << 1 | m_isPositionLocked << 2 | m_isMultiLine << 3));
}
ErrorStatus XoDbAttributeText::fileIn(XoDbDwgFiler* filer) {
    XoDbText::fileIn(filer);
    int8_t flags = 0;
    filer->readString(m_tag);
    filer->readDouble(m_multiLineWidth);
    filer->readInt8(flags);
    m_isConstant = flags & 1, m_isInvisible = flags & 2, m_isPositionLocked = flags & 4, m_isMultiLine = flags & 8;
    return filer->status();
}

XoDbAttributeDefinition::XoDbAttributeDefinition(const XoGePoint3d& position, const wchar_t* text, const wchar_t* tag,
                                                 const wchar_t* prompt, XoDbObjectId style)
    : XoDbAttributeText(position, text, style), m_prompt(prompt) {
    setTag(tag);
}
ErrorStatus XoDbAttributeDefinition::setPrompt(const wchar_t* prompt) {
    return assign(m_prompt, XoString(prompt));
}
ErrorStatus XoDbAttributeDefinition::setConstant(bool isConstant) {
    return assign(m_isConstant, isConstant);
}
bool XoDbAttributeDefinition::subWorldDraw(XoGiWorldDraw* context) {
    const bool isInReference = context->path().size() > 1;
    if (m_isConstant && isInReference)
        return XoDbAttributeText::subWorldDraw(context);
    XoDbText shown;  // the same text with the tag in place of the value
    shown.copyTextOf(*this);
    shown.setTextString(m_tag.c_str());
    return shown.worldDraw(context);
}
ErrorStatus XoDbAttributeDefinition::fileOut(XoDbDwgFiler* filer) const {
    XoDbAttributeText::fileOut(filer);
    return filer->writeString(m_prompt);
}
ErrorStatus XoDbAttributeDefinition::fileIn(XoDbDwgFiler* filer) {
    XoDbAttributeText::fileIn(filer);
    return filer->readString(m_prompt);
}

ErrorStatus XoDbAttribute::setAttributeFromBlock(const XoDbAttributeDefinition* definition,
                                                 const XoGeMatrix3d& blockTransform) {
    if (!definition)
        return ErrorStatus::NullObject;
    if (const auto status = copyTextOf(*definition); status != ErrorStatus::Ok)
        return status;
    takeProperties(definition);
    m_tag = definition->tag();
    m_multiLineWidth = definition->multiLineWidth();
    m_isConstant = definition->isConstant(), m_isInvisible = definition->isInvisible();
    m_isPositionLocked = definition->isPositionLocked(), m_isMultiLine = definition->isMultiLine();
    return transformBy(blockTransform);
}
bool XoDbAttribute::subWorldDraw(XoGiWorldDraw* context) {
    enum AttributeMode { kNone, kVisibleOnes, kAll };
    const XoDbDatabase* drawing = database();
    const int mode = drawing ? drawing->header().integer(XoDbSetting::AttributeMode) : kVisibleOnes;
    return mode == kNone || (isInvisible() && mode != kAll) || XoDbAttributeText::subWorldDraw(context);
}
