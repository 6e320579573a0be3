#pragma once

#include "host/db/entities/MText.h"
#include "host/db/entities/Text.h"

// What attributes and their definitions share; no runtime class of its own.
class XoDbAttributeText : public XoDbText {
public:
    using XoDbText::XoDbText;

    const XoString& tag() const { return m_tag; }
    Volo::ErrorStatus setTag(const wchar_t* tag);  // kept in upper case
    bool isConstant() const { return m_isConstant; }
    bool isInvisible() const { return m_isInvisible; }  // shown only when the drawing shows all attributes
    Volo::ErrorStatus setInvisible(bool isInvisible);
    bool isPositionLocked() const { return m_isPositionLocked; }
    Volo::ErrorStatus setPositionLocked(bool isLocked);

    // Several lines that wrap at a width, attached as the text modes say.
    bool isMultiLine() const { return m_isMultiLine; }
    Volo::ErrorStatus setMultiLine(bool isMultiLine);
    double multiLineWidth() const { return m_multiLineWidth; }
    Volo::ErrorStatus setMultiLineWidth(double width);
    std::unique_ptr<XoDbMText> makeMText() const;  // the same picture as a text of its own, outside the drawing

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

    XoString m_tag;
    double m_multiLineWidth = 0;
    bool m_isConstant = false, m_isInvisible = false, m_isPositionLocked = false, m_isMultiLine = false;
};

// In a block: what references ask for. Its text is the default value. Drawn by itself it shows its tag; a reference
// shows only constant ones, as text.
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

    // Everything of the definition, brought to where the reference shows its block.
    Volo::ErrorStatus setAttributeFromBlock(const XoDbAttributeDefinition* definition,
                                            const XoGeMatrix3d& blockTransform);

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
};
