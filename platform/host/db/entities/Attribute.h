#pragma once

#include "host/db/entities/MText.h"
#include "host/db/entities/Text.h"

// The common base of attributes and their definitions; it has no runtime class.
class XoDbAttributeText : public XoDbText {
public:
    using XoDbText::XoDbText;

    const XoString& tag() const { return m_tag; }
    Volo::ErrorStatus setTag(const wchar_t* tag);  // converted to upper case
    bool isConstant() const { return m_isConstant; }
    bool isInvisible() const { return m_isInvisible; }  // shown only when the drawing shows all attributes
    Volo::ErrorStatus setInvisible(bool isInvisible);
    bool isPositionLocked() const { return m_isPositionLocked; }
    Volo::ErrorStatus setPositionLocked(bool isLocked);

    // A multi-line text wraps at its width. Its alignment point and modes determine where it is attached.
    bool isMultiLine() const { return m_isMultiLine; }
    Volo::ErrorStatus setMultiLine(bool isMultiLine);
    double multiLineWidth() const { return m_multiLineWidth; }
    Volo::ErrorStatus setMultiLineWidth(double width);
    std::unique_ptr<XoDbMText> makeMText() const;  // a text that looks the same, outside the drawing

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

    XoString m_tag;
    double m_multiLineWidth = 0;
    bool m_isConstant = false, m_isInvisible = false, m_isPositionLocked = false, m_isMultiLine = false;
};

// Defines, as part of a block, an attribute that references to the block have. Its text is the default value. The
// definition itself is drawn with its tag as text. A reference draws only the definitions of constant attributes, with
// their value.
class XoDbAttributeDefinition : public XoDbAttributeText {
    XO_CLASS(XoDbAttributeDefinition)

public:
    XoDbAttributeDefinition() = default;
    XoDbAttributeDefinition(const XoGePoint3d& position, const wchar_t* text, const wchar_t* tag, const wchar_t* prompt,
                            XoDbObjectId style = {});

    const XoString& prompt() const { return m_prompt; }
    Volo::ErrorStatus setPrompt(const wchar_t* prompt);
    Volo::ErrorStatus setConstant(bool isConstant);

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoString m_prompt;
};

// The value that a block reference holds for a definition, in the coordinates of the reference's owner.
class XoDbAttribute : public XoDbAttributeText {
    XO_CLASS(XoDbAttribute)

public:
    using XoDbAttributeText::XoDbAttributeText;

    // Copies everything from the definition and applies the reference's block transform.
    Volo::ErrorStatus setAttributeFromBlock(const XoDbAttributeDefinition* definition,
                                            const XoGeMatrix3d& blockTransform);

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
};
