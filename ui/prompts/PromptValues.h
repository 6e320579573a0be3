// The Prompt family's prompts for values. Those whose names end in Def offer a default value, which the user accepts
// with Enter.
#pragma once

#include "ui/prompts/Prompt.h"
#include "ui/prompts/ValueInputs.h"

// The prompt for keywords alone. It has both run and the virtual go, which the version with a
// default overrides.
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
    ZelUiPromptKeyWordDef(const ZelRmCString& message, const ZelRmCString& keywords,
                          const ZelRmCString& defaultKeyword);
    int go() override;

    ZelRmCString defaultKeyword;

private:
    int takeDefault();
};

// ZelUiPrompt supplies the question with its message and keywords, ZelUiIntInput the limits and
// the loop. After a result of Value, the number is in the inherited `value`.
class ZelUiPromptInt : public ZelUiPrompt, public ZelUiIntInput {
public:
    ZelUiPromptInt(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptMode
    // Forwards to the virtual go, so a derived class that overrides only go changes what run does
    // as well. The classes with a default for numbers, distances and angles depend on this.
    int run() override { return go(); }
    // Passes no default, so the host is told to refuse an empty answer.
    virtual int go() { return askFor(question()); }
    virtual void setRange(int32_t from, int32_t to);
    virtual void setMode(int32_t newMode) { mode = newMode; }
};

// Enter copies the default into `value` and returns Value, so the caller can't tell it from the
// same number typed by the user.
class ZelUiPromptIntDef : public ZelUiPromptInt {
public:
    ZelUiPromptIntDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, int32_t defaultValue);
    // Passes the address of the member, which is read when the user presses Enter. A typed answer
    // goes to `value` and leaves the default as it was for the next call.
    int go() override { return askFor(question(), &m_default); }

    int32_t defaultValue() const { return m_default; }
    Volo::ErrorStatus setDefault(int32_t defaultValue);  // returns OutOfRange for a value outside the range

private:
    // Private, unlike the defaults of the other number prompts, because a change has to go through
    // setDefault and its range check. Enter itself doesn't check the default.
    int32_t m_default;
};

// The constructor takes only the mode; the limits are set separately. In mode InRange, both limits
// start as 0, so without a call of setRange only 0 is accepted.
class ZelUiPromptDouble : public ZelUiPrompt, public ZelUiDoubleInput {
public:
    ZelUiPromptDouble(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptMode
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

// The default is public and may be changed between runs. It isn't compared with any limit when
// Enter accepts it.
class ZelUiPromptDoubleDef : public ZelUiPromptDouble {
public:
    ZelUiPromptDoubleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

// With `nullAllowed`, Enter returns Empty and `point` keeps its earlier value.
class ZelUiPromptPoint : public ZelUiPrompt, public ZelUiPointInput {
public:
    using ZelUiPrompt::ZelUiPrompt;
    ZelUiPromptPoint(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

// The opposite corner always needs `basePoint`, so the only constructor asks for it. Enter is
// never accepted.
class ZelUiPromptCorner : public ZelUiPrompt, public ZelUiCornerInput {
public:
    ZelUiPromptCorner(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

// Adds a base point to the limits of ZelUiDoubleInput. Without one, the host gets a null pointer
// in its place.
class ZelUiPromptDist : public ZelUiPrompt, public ZelUiDistInput {
public:
    ZelUiPromptDist(const ZelRmCString& message, const ZelRmCString& keywords,
                    int32_t mode);  // a PromptMode, InRange at most
    ZelUiPromptDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                    const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

// The default takes precedence over `nullAllowed`: Enter returns Value with the default, not
// Cancelled.
class ZelUiPromptDistDef : public ZelUiPromptDist {
public:
    ZelUiPromptDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue);
    ZelUiPromptDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                       const XoGePoint3d& basePoint, double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

// The mode must come from PromptAngleMode. The numbers overlap with those of PromptMode but differ
// in meaning: 1 is NoZero here and NoNegative there.
class ZelUiPromptAngle : public ZelUiPrompt, public ZelUiAngleInput {
public:
    ZelUiPromptAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptAngleMode
    ZelUiPromptAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                     const XoGePoint3d& basePoint);
    int run() override { return go(); }
    virtual int go() { return askFor(question()); }
};

// As with distances, Enter copies the default into `value` whatever `nullAllowed` says, and
// doesn't check it against the range.
class ZelUiPromptAngleDef : public ZelUiPromptAngle {
public:
    ZelUiPromptAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue);
    ZelUiPromptAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                        const XoGePoint3d& basePoint, double defaultValue);
    int go() override { return askFor(question(), &defaultValue); }

    double defaultValue;
};

// Has no keywords, so it isn't derived from ZelUiPrompt.
class ZelUiPromptString {
public:
    ZelUiPromptString(const ZelRmCString& text, bool spacesAllowed) : message(text), allowSpaces(spacesAllowed) {}
    virtual ~ZelUiPromptString() = default;
    virtual int go();

    ZelRmCString message, value;
    bool allowSpaces;
};

class ZelUiPromptStringDef : public ZelUiPromptString {
public:
    ZelUiPromptStringDef(const ZelRmCString& text, const ZelRmCString& byDefault, bool spacesAllowed)
        : ZelUiPromptString(text, spacesAllowed), defaultText(byDefault) {}
    int go() override;

    ZelRmCString defaultText;
};
