// Prompts for a point or an angle whose client draws a preview that follows the cursor. Points are world points.
//
//   m_corner(text.c_str(), L"", this)            // a field of a sheet, which is its client
//   m_corner.setDefault(point, L" <last>");
//   if (m_corner.run() == PromptResult::Value) use(m_corner.value(point));
#pragma once

#include "ui/prompts/jigs/JigClient.h"
#include "ui/prompts/jigs/PromptJig.h"

// The common base of both prompts.
class ZelUiPromptDynamic : public ZelUiPrJigBase {
public:
    // The client must outlive the prompt.
    ZelUiPromptDynamic(const ZelRmCString& message, const ZelRmCString& keywords, ZelUiPrJigBase* client);

    // If there is a default, the message ends with its suffix, and Enter accepts it. Otherwise, Enter returns Empty.
    int run() override;
    int jigSampler(int32_t& isRefused) override { return m_client->jigSampler(isRefused); }
    int jigUpdate() override { return m_client->jigUpdate(); }
    int jigDraw(ZelStreamVolo& stream) override { return m_client->jigDraw(stream); }

    // Flags of the host's jig: XoEdJig::Controls.
    void setUserInputControls(uint32_t controls) { m_jig.inputControls = controls; }
    void addUserInputControls(uint32_t controls) { m_jig.inputControls |= controls; }
    void removeUserInputControls(uint32_t controls) { m_jig.inputControls &= ~controls; }
    uint32_t userInputControls() const { return m_jig.inputControls; }
    void setSpecialCursorType(int32_t type) { m_jig.cursorType = type; }

    void setBasePoint(const XoGePoint3d& point);       // only until the next answer
    void setFixedBasePoint(const XoGePoint3d& point);  // permanently
    void setDefaultKeyword(const wchar_t* keyword, const wchar_t* suffix);
    void clearDefault(const wchar_t* suffix);

protected:
    enum class BaseMode { None, Once, Always };
    enum class DefaultKind { None, Value, Keyword };

    // Copies the prompt's value into the jig: before a drag, and after one without a result.
    virtual void toJig() = 0;
    virtual void fromJig() = 0;
    virtual void defaultToJig() = 0;  // the prompt's value doesn't change
    virtual int32_t drag();           // returns a status of XoEdJig
    void setValueDefault(const wchar_t* suffix);

    ZelUiJigForPromptDynamic m_jig;
    ZelUiPrJigBase* m_client;
    XoGePoint3d m_basePoint;
    BaseMode m_baseMode = BaseMode::None;

private:
    void setSuffix(DefaultKind kind, const wchar_t* suffix);

    DefaultKind m_defaultKind = DefaultKind::None;
    ZelRmCString m_suffix, m_defaultKeyword;
};

class ZelUiPromptPointDynamic : public ZelUiPromptDynamic {
public:
    using ZelUiPromptDynamic::ZelUiPromptDynamic;
    XoEdDimDataArray* jigDimData(double viewScale) override { return m_client->jigDimData(viewScale); }
    Volo::ErrorStatus jigSetDimValue(const XoEdDimData* data, double value) override;

    // The jig's point: that of the cursor during a drag, and the default after Enter.
    virtual XoGePoint3d& value(XoGePoint3d& point);
    virtual void setValue(const XoGePoint3d& point);
    virtual int32_t typedFlag() const {
        return m_hasTypedPoint;
    }  // not 0 if the client has computed a point from a typed value
    virtual const XoGePoint3d& typedPoint() const { return m_typedPoint; }
    void setDefault(const XoGePoint3d& point, const wchar_t* suffix);
    const XoGePoint3d& point() const { return m_point; }  // the last one that was picked or set

protected:
    void toJig() override { m_jig.current.point = m_point; }
    void fromJig() override { m_point = m_jig.current.point; }
    void defaultToJig() override { m_jig.current.point = m_default; }
    int32_t drag() override;

private:
    XoGePoint3d m_point, m_default, m_typedPoint;
    int32_t m_hasTypedPoint = 0;
};

// Measures angles about the base point or, without one, about "LASTPOINT", from the UCS X axis or another direction.
class ZelUiPromptAngleDynamic : public ZelUiPromptDynamic {
public:
    using ZelUiPromptDynamic::ZelUiPromptDynamic;

    virtual double value() const { return m_jig.current.angle; }  // the jig's angle; see ZelUiPromptPointDynamic
    virtual void setValue(double angle);
    void setDefault(double angle, const wchar_t* suffix);
    double angle() const { return m_angle; }  // the last one that was picked or set

    // In world coordinates; projected onto the UCS plane. A direction along the UCS Z axis is ignored.
    void setZeroDirection(const XoGeVector3d& direction, bool use);
    void setUseZeroDirection(bool use) { m_usesZeroDirection = use; }

protected:
    void toJig() override { m_jig.current.angle = m_angle; }
    void fromJig() override { m_angle = m_jig.current.angle; }
    void defaultToJig() override { m_jig.current.angle = m_default; }
    int32_t drag() override;

private:
    double m_angle = 0, m_default = 0;
    XoGeVector3d m_zeroDirection{0, 0, 1};
    bool m_usesZeroDirection = false;
};
