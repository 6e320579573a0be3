// The Prompt family's prompts for values. Those whose names end in Def offer a default value, which the user accepts
// with Enter.
#pragma once

#include "ui/prompts/Prompt.h"
#include "ui/prompts/ValueInputs.h"

class ZelUiPromptKeyWord : public ZelUiPrompt {
public:
    using ZelUiPrompt::ZelUiPrompt;
    int run() override;
    virtual int go();  // returns Value for a typed keyword

    bool nullAllowed = false;
};

// Enter accepts the first keyword that begins with the default text; local names are searched first.
class ZelUiPromptKeyWordDef : public ZelUiPromptKeyWord {
public:
    ZelUiPromptKeyWordDef(const wchar_t* message, const wchar_t* keywords, const wchar_t* defaultKeyword);
    int go() override;

    ZelRmCString defaultKeyword;

private:
    int takeDefault();
};

class ZelUiPromptInt : public ZelUiPrompt, public ZelUiIntInput {
public:
    ZelUiPromptInt(const wchar_t* message, const wchar_t* keywords, int32_t mode);  // a PromptMode
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
    virtual void setRange(int32_t from, int32_t to);
    virtual void setMode(int32_t newMode) { mode = newMode; }
};

class ZelUiPromptIntDef : public ZelUiPromptInt {
public:
    ZelUiPromptIntDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, int32_t defaultValue);
    int go() override { return askFor(question(), &m_default); }

    int32_t defaultValue() const { return m_default; }
    Volo::ErrorStatus setDefault(int32_t defaultValue);  // returns OutOfRange for a value outside the range

private:
    int32_t m_default;
};

class ZelUiPromptDouble : public ZelUiPrompt, public ZelUiDoubleInput {
public:
    ZelUiPromptDouble(const wchar_t* message, const wchar_t* keywords, int32_t mode);  // a PromptMode
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

class ZelUiPromptDoubleDef : public ZelUiPromptDouble {
public:
    ZelUiPromptDoubleDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

class ZelUiPromptPoint : public ZelUiPrompt, public ZelUiPointInput {
public:
    using ZelUiPrompt::ZelUiPrompt;
    ZelUiPromptPoint(const wchar_t* message, const wchar_t* keywords, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

class ZelUiPromptCorner : public ZelUiPrompt, public ZelUiCornerInput {
public:
    ZelUiPromptCorner(const wchar_t* message, const wchar_t* keywords, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

class ZelUiPromptDist : public ZelUiPrompt, public ZelUiDistInput {
public:
    ZelUiPromptDist(const wchar_t* message, const wchar_t* keywords, int32_t mode);  // a PromptMode, InRange at most
    ZelUiPromptDist(const wchar_t* message, const wchar_t* keywords, int32_t mode, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

class ZelUiPromptDistDef : public ZelUiPromptDist {
public:
    ZelUiPromptDistDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, double defaultValue);
    ZelUiPromptDistDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, const XoGePoint3d& basePoint,
                       double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

class ZelUiPromptAngle : public ZelUiPrompt, public ZelUiAngleInput {
public:
    ZelUiPromptAngle(const wchar_t* message, const wchar_t* keywords, int32_t mode);  // a PromptAngleMode
    ZelUiPromptAngle(const wchar_t* message, const wchar_t* keywords, int32_t mode, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

class ZelUiPromptAngleDef : public ZelUiPromptAngle {
public:
    ZelUiPromptAngleDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, double defaultValue);
    ZelUiPromptAngleDef(const wchar_t* message, const wchar_t* keywords, int32_t mode, const XoGePoint3d& basePoint,
                        double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

// Has no keywords, so it isn't derived from ZelUiPrompt.
class ZelUiPromptString {
public:
    ZelUiPromptString(const wchar_t* text, bool spacesAllowed) : message(text), allowSpaces(spacesAllowed) {}
    virtual ~ZelUiPromptString() = default;
    virtual int go();

    ZelRmCString message, value;
    bool allowSpaces;
};

class ZelUiPromptStringDef : public ZelUiPromptString {
public:
    ZelUiPromptStringDef(const wchar_t* text, const wchar_t* byDefault, bool spacesAllowed)
        : ZelUiPromptString(text, spacesAllowed), defaultText(byDefault) {}
    int go() override;

    ZelRmCString defaultText;
};
