// The Pr family's prompts for values. Those whose names end in Def offer a default value, which the user accepts with
// Enter.
#pragma once

#include <concepts>

#include "ui/prompts/PrBase.h"
#include "ui/prompts/ValueInputs.h"

// The base of the prompts for numbers, with their options.
template <class Input>
class ZelUiPrNumber : public ZelUiPrBase {
public:
    // The result is passed on unchanged. The number stays in `m_input`, where `value` reads it.
    int go() override { return m_input.askFor(question()); }

    // Read this after `go` has returned Value; with Empty, Keyword or Cancelled no number was
    // entered.
    double value() const { return m_input.value; }
    void setMode(int32_t mode) { m_input.mode = mode; }
    void setRange(double minimum, double maximum) { m_input.setRange(minimum, maximum); }
    void setUnits(int32_t units) { m_input.units = units; }
    void setPrecision(int32_t precision) { m_input.precision = precision; }
    // Prompts for angles have no base range.
    static constexpr bool kHasBaseRange = std::derived_from<Input, ZelUiDoubleInput>;
    // The constraint turns a call on an angle prompt into a compile error at the caller.
    // `std::derived_from` also holds for a class and itself, so `ZelUiPrDouble`, whose input is
    // `ZelUiDoubleInput`, has this method.
    void setBaseRange(double minimum, double maximum) requires kHasBaseRange { m_input.setBaseRange(minimum, maximum); }
    void enableBaseRange(bool on) requires kHasBaseRange { m_input.enableBaseRange(on); }

protected:
    // Protected, so numbers are asked for through a derived class, which fixes the input type.
    ZelUiPrNumber(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode)
        : ZelUiPrBase(message, keywords) {
        m_input.mode = mode;
    }
    Input m_input;
};

// The user can also enter these numbers by picking a point.
template <class Input>
class ZelUiPrNumberFromPoint : public ZelUiPrNumber<Input> {
public:
    // `this->` is needed here and below: the base class depends on the template parameter, so the
    // compiler wouldn't look for a plain `m_input` in it.
    void setNullAllowed(bool on) { this->m_input.nullAllowed = on; }
    void setBasePoint(const XoGePoint3d& point) { this->m_input.setBasePoint(point); }
    // Switches the use of the base point without touching the stored point.
    void setUseBasePoint(bool on) { this->m_input.useBasePoint = on; }

protected:
    using ZelUiPrNumber<Input>::ZelUiPrNumber;
};

class ZelUiPrAngle : public ZelUiPrNumberFromPoint<ZelUiAngleInput> {  // radians from the UCS X axis
public:
    ZelUiPrAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptAngleMode
    ZelUiPrAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, const XoGePoint3d& basePoint);
};

class ZelUiPrAngleDef : public ZelUiPrAngle {
public:
    ZelUiPrAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue);
    ZelUiPrAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                    const XoGePoint3d& basePoint, double defaultValue);
    // Hands over the address of the default, which stays in this object, so the prompt can be run
    // again with the same default.
    int go() override { return m_input.askFor(question(), &m_default); }

private:
    double m_default;
};

// Has neither a mode nor a null option, unlike the point prompt; its options are the base point
// and two flags.
class ZelUiPrCorner : public ZelUiPrBase {
public:
    ZelUiPrCorner(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint);
    int go() override { return m_input.askFor(question()); }

    const XoGePoint3d& corner() const { return m_input.corner; }
    void setBasePoint(const XoGePoint3d& point) { m_input.basePoint = point; }
    void setDashed(bool on) { m_input.dashed = on; }
    void setNoLimits(bool on) { m_input.noLimits = on; }

private:
    ZelUiCornerInput m_input;
};

class ZelUiPrDist : public ZelUiPrNumberFromPoint<ZelUiDistInput> {
public:
    ZelUiPrDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptMode
    ZelUiPrDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, const XoGePoint3d& basePoint);

    // Call it before `go`. It changes just the limit, so the mode still decides whether the limit
    // matters.
    void setLimit(double limit) { m_input.limit = limit; }  // for the modes AtLeast and AtMost; 0 by default
};

class ZelUiPrDistDef : public ZelUiPrDist {
public:
    // The message shows `defaultText` for the default value or, if that is empty, the number.
    ZelUiPrDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue,
                   const ZelRmCString& defaultText);
    ZelUiPrDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                   const XoGePoint3d& basePoint, double defaultValue, const ZelRmCString& defaultText);
    // Passes the text along with the number, since the message may show something other than the
    // value that Enter yields.
    int go() override { return m_input.askFor(question(), &m_default, m_defaultText); }

private:
    ZelRmCString m_defaultText;
    double m_default;
};

// Derives directly from `ZelUiPrNumber`, so it has no base point and no `setNullAllowed`.
class ZelUiPrDouble : public ZelUiPrNumber<ZelUiDoubleInput> {
public:
    ZelUiPrDouble(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptMode
};

class ZelUiPrDoubleDef : public ZelUiPrDouble {
public:
    ZelUiPrDoubleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, double defaultValue);
    int go() override { return m_input.askFor(question(), &m_default); }

private:
    double m_default;
};

// Stands apart from `ZelUiPrNumber`, whose value and range are doubles; here both are `int32_t`
// throughout.
class ZelUiPrInt : public ZelUiPrBase {
public:
    ZelUiPrInt(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode);  // a PromptMode
    int go() override { return m_input.askFor(question()); }
    // Virtual, as is `setMode`, so a derived class can react to changes. The constructor writes
    // the mode into `m_input` directly and doesn't go through the virtual method.
    virtual void setRange(int32_t minimum, int32_t maximum);
    virtual void setMode(int32_t mode) { m_input.mode = mode; }

    int32_t value() const { return m_input.value; }

protected:
    ZelUiIntInput m_input;
};

class ZelUiPrIntDef : public ZelUiPrInt {
public:
    ZelUiPrIntDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode, int32_t defaultValue);
    int go() override { return m_input.askFor(question(), &m_default); }

private:
    int32_t m_default;
};

// For a typed keyword, `go` returns Value, not Keyword.
class ZelUiPrKeyWord : public ZelUiPrBase {
public:
    using ZelUiPrBase::ZelUiPrBase;
    int go() override;

    // Points into `inputText`, so copy the text if it must outlast the next change to that string,
    // such as another run.
    const wchar_t* keyWordPicked() const { return inputText.c_str(); }
    void setNullAllowed(bool on) { m_isNullAllowed = on; }

private:
    // Decides whether Enter alone is accepted, in which case `go` returns Empty.
    bool m_isNullAllowed = false;
};

class ZelUiPrKeyWordDef : public ZelUiPrKeyWord {
public:
    // The message shows `defaultText` for the default keyword.
    ZelUiPrKeyWordDef(const ZelRmCString& message, const ZelRmCString& keywords, const ZelRmCString& defaultKeyword,
                      const ZelRmCString& defaultText);
    int go() override;

private:
    // The first is the keyword that `inputText` receives on Enter, the second is what the user
    // sees. They may differ: "Left" can be shown as "left side".
    ZelRmCString m_default, m_defaultText;
};

class ZelUiPrPoint : public ZelUiPrBase {
public:
    using ZelUiPrBase::ZelUiPrBase;
    ZelUiPrPoint(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint);
    int go() override { return m_input.askFor(question()); }

    const XoGePoint3d& point() const { return m_input.point; }  // UCS
    const XoGePoint3d& basePoint() const { return m_input.basePoint; }
    // Goes through the input's own setter, while `setUseBasePoint` changes just the flag.
    void setBasePoint(const XoGePoint3d& point) { m_input.setBasePoint(point); }
    void setUseBasePoint(bool on) { m_input.useBasePoint = on; }
    void setDashed(bool on) { m_input.dashed = on; }
    void setNoLimits(bool on) { m_input.noLimits = on; }
    void setNullAllowed(bool on) { m_input.nullAllowed = on; }

private:
    ZelUiPointInput m_input;
};

// Prompts for texts have no keywords.
class ZelUiPrString : public ZelUiPrBase {
public:
    ZelUiPrString(const ZelRmCString& message, bool allowSpaces);
    ZelRmCString keywords() override { return {}; }
    // Ignores its argument and stores nothing; the status tells the caller so.
    Volo::ErrorStatus setKeywords(const wchar_t*) override { return Volo::ErrorStatus::NotApplicable; }
    // Null, not an empty string, so code that handles prompts through the base class must check
    // before reading it.
    const wchar_t* input() const override { return nullptr; }
    bool isKeyWordPicked(const wchar_t*) const override { return false; }
    int go() override { return ask(nullptr); }

    const ZelRmCString& value() const { return m_value; }

protected:
    // Shared by both text prompts. The pointer separates "no default" from "an empty default":
    // `ZelUiPrStringDef` passes the address of its member, which is never null, even if the text
    // is empty.
    int ask(const ZelRmCString* byDefault);

private:
    ZelRmCString m_value;
    bool m_allowsSpaces;
};

class ZelUiPrStringDef : public ZelUiPrString {
public:
    ZelUiPrStringDef(const ZelRmCString& message, const ZelRmCString& defaultText, bool allowSpaces);
    int go() override { return ask(&m_default); }

private:
    ZelRmCString m_default;
};
