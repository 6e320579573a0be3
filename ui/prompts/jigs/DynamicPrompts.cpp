/*
 * Runs a drag and translates its status into a prompt result. run() loads the prompt's value into
 * the jig, lets the derived class choose the jig's kind and base point in drag(), and copies the
 * sample back only if the user picked something. The jig therefore holds the current answer, while
 * the prompt holds the last one that was picked or set. The angle prompt may also turn the UCS
 * while the drag lasts.
 */
#include "ui/prompts/jigs/DynamicPrompts.h"

#include "base/units/Ucs.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/TemporaryUcs.h"
#include "host/ed/Ucs.h"
#include "util/documents/SysVarStack.h"

namespace {

// Turns the UCS about its Z axis for the length of a scope, so that X points in the given direction.
class TurnedUcs {
public:
    explicit TurnedUcs(const XoGeVector3d& xDirection) {
        XoGePoint3d origin;
        XoGeVector3d x, y, z;
        xoedGetCurrentUCS(m_saved);
        m_saved.getCoordSystem(origin, x, y, z);
        // Such a direction has no projection onto the UCS plane, so the UCS stays as it is.
        if (z.isParallelTo(xDirection))
            return;
        // The cross products drop the part of the direction along Z. With Z (0,0,1) and direction
        // (1,0,1), Y becomes (0,1,0), and X, as Y times Z, becomes (1,0,0).
        y = z.crossProduct(xDirection).normal();
        XoGeMatrix3d turned;
        turned.setCoordSystem({}, y.crossProduct(z), y, z);
        // A filled `m_temporary` also tells the destructor that there is a UCS to restore, so it
        // is set only after success.
        if (xoedSetCurrentUCS(turned) == XoResult::Normal)
            m_temporary.emplace(m_saved);
    }
    ~TurnedUcs() {
        if (m_temporary)
            xoedSetCurrentUCS(m_saved);
    }
    TurnedUcs(const TurnedUcs&) = delete;
    TurnedUcs& operator=(const TurnedUcs&) = delete;

private:
    XoGeMatrix3d m_saved;
    std::optional<XoEdTemporaryUcs> m_temporary;
};

}  // namespace

ZelUiPromptDynamic::ZelUiPromptDynamic(const ZelRmCString& message, const ZelRmCString& keywords,
                                       ZelUiPrJigBase* client)
    : ZelUiPrJigBase(message, keywords), m_jig(*this), m_client(client) {}

void ZelUiPromptDynamic::setBasePoint(const XoGePoint3d& point) {
    m_basePoint = point;
    m_baseMode = BaseMode::Once;
}
void ZelUiPromptDynamic::setFixedBasePoint(const XoGePoint3d& point) {
    m_basePoint = point;
    m_baseMode = BaseMode::Always;
}

void ZelUiPromptDynamic::setSuffix(DefaultKind kind, const wchar_t* suffix) {
    m_defaultKind = kind;
    m_suffix = suffix;
}
void ZelUiPromptDynamic::setValueDefault(const wchar_t* suffix) {
    setSuffix(DefaultKind::Value, suffix);
}
void ZelUiPromptDynamic::setDefaultKeyword(const wchar_t* keyword, const wchar_t* suffix) {
    m_defaultKeyword = keyword;
    setSuffix(DefaultKind::Keyword, suffix);
}
void ZelUiPromptDynamic::clearDefault(const wchar_t* suffix) {
    setSuffix(DefaultKind::None, suffix);
}

int ZelUiPromptDynamic::run() {
    m_jig.setDispPrompt((L"\n" + message() + m_suffix + L": ").c_str());
    m_jig.keywords = keywords();
    toJig();
    const int32_t status = drag();
    if (status == XoEdJig::kNormal) {
        fromJig();
        // A base point for one use has served its purpose once a point or angle was picked.
        if (m_baseMode == BaseMode::Once)
            m_baseMode = BaseMode::None;
        return PromptResult::Value;
    }
    if (status == XoEdJig::kEmpty && m_defaultKind == DefaultKind::Value) {
        // The default goes only into the jig, where value() reads it. The prompt's own value keeps
        // the last pick.
        defaultToJig();
        return PromptResult::Value;
    }
    if (status == XoEdJig::kEmpty && m_defaultKind == DefaultKind::Keyword) {
        inputText = ZelUiPromptImp::keywordToken(m_defaultKeyword.c_str());
        return PromptResult::Keyword;
    }
    if (status == XoEdJig::kOther)
        return PromptResult::Empty;
    // The drag has left the last cursor sample in the jig, so the prompt's value is put back.
    toJig();
    if (status > 0) {
        // Keyword statuses count from 1 and the list from 0: status 1 is the keyword at index 0.
        inputText = imp->globalKeywordAt(status - 1);
        return PromptResult::Keyword;
    }
    // An interruption counts as a cancel.
    return status == XoEdJig::kEmpty ? PromptResult::Empty : PromptResult::Cancelled;
}

int32_t ZelUiPromptDynamic::drag() {
    // The user must not switch documents in the middle of a drag. If that can't be prevented, the
    // drag does not start and counts as cancelled.
    if (xoapDocManager()->setActivationEnabled(false) != Volo::ErrorStatus::Ok)
        return XoEdJig::kCancel;
    const int32_t status = m_jig.drag();
    xoapDocManager()->setActivationEnabled(true);
    return status;
}

Volo::ErrorStatus ZelUiPromptPointDynamic::jigSetDimValue(const XoEdDimData* data, double value) {
    // The client gets references to this prompt's fields, which typedFlag() and typedPoint()
    // return later.
    return m_client->jigSetDimValuePoint(data, value, m_hasTypedPoint, m_typedPoint);
}

XoGePoint3d& ZelUiPromptPointDynamic::value(XoGePoint3d& point) {
    return point = m_jig.current.point;
}
void ZelUiPromptPointDynamic::setValue(const XoGePoint3d& point) {
    m_point = point;
    // Updates the jig at once, so that value() returns the new point even before the next run.
    toJig();
}
void ZelUiPromptPointDynamic::setDefault(const XoGePoint3d& point, const wchar_t* suffix) {
    m_default = point;
    setValueDefault(suffix);
}

int32_t ZelUiPromptPointDynamic::drag() {
    m_jig.basePoint = m_basePoint;
    m_jig.kind =
        m_baseMode == BaseMode::None ? ZelUiJigForPromptDynamic::Point : ZelUiJigForPromptDynamic::PointFromBase;
    return ZelUiPromptDynamic::drag();
}

void ZelUiPromptAngleDynamic::setValue(double angle) {
    m_angle = angle;
    toJig();
}
void ZelUiPromptAngleDynamic::setDefault(double angle, const wchar_t* suffix) {
    m_default = angle;
    setValueDefault(suffix);
}
void ZelUiPromptAngleDynamic::setZeroDirection(const XoGeVector3d& direction, bool use) {
    m_zeroDirection = direction;
    m_usesZeroDirection = use;
}

int32_t ZelUiPromptAngleDynamic::drag() {
    if (m_baseMode == BaseMode::None) {
        XoGePoint3d last;
        const bool isKnown = Zelu::getSysVar(L"LASTPOINT", last) == Volo::ErrorStatus::Ok;
        // "LASTPOINT" is given in the UCS. It must be converted before the UCS is turned below, or
        // it would end up elsewhere. If it can't be read, the world origin serves as the base
        // point.
        m_jig.basePoint = isKnown ? Zel::ucsToWcs(last) : XoGePoint3d();
    } else {
        m_jig.basePoint = m_basePoint;
    }
    m_jig.kind = ZelUiJigForPromptDynamic::AngleFromBase;
    // Lives until the drag has returned, and then restores the UCS.
    std::optional<TurnedUcs> turned;
    if (m_usesZeroDirection)
        turned.emplace(m_zeroDirection);
    return ZelUiPromptDynamic::drag();
}
