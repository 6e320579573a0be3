// A drag run by a command: the jig's object follows the cursor until a click, a typed value or Enter settles it.
//
// `drag` asks `sampler` at each event; the sampler calls one acquire function, which takes the event and answers what
// it met, compares the new value with the placement before, and answers 0 or `kNoChange`. A click or a typed value
// always settles the drag and is passed to `update`, even when the sampler says that nothing changed.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class XoDbEntity;
class XoEdInputWait;
class XoGiRecorder;

class XoEdJig : public XoRxObject {
    XO_CLASS(XoEdJig)

public:
    enum Status : int32_t { kNormal = 0, kEmpty = -1, kOther = -3, kCancel = -4, kNoChange = -6, kModeless = -17 };
    enum Controls : uint32_t {
        kOrtho = 1,
        kEmptyAccepted = 2,  // no effect: Enter always answers kEmpty
        kNoZero = 0x20,
        kNoNegative = 0x40,
        k3d = 0x80,
        kBlankEnds = 0x200
    };

    XoEdJig();
    ~XoEdJig() override;

    int32_t drag();  // a status, or k for the k-th word of the keyword list

    virtual int32_t sampler();  // kNormal
    virtual bool update();      // true: the object is drawn anew
    virtual XoDbEntity* entity() const;
    virtual XoEdDimDataArray* dimData(double viewScale);  // drawing units a pixel; null for no dimensions
    virtual Volo::ErrorStatus setDimValue(const XoEdDimData* data, double value);

    // Points are world points. `out` is only written for kNormal. A base point draws a rubber band and is what
    // distances and angles are measured from; without one "LASTPOINT" is.
    int32_t acquirePoint(XoGePoint3d& out);
    int32_t acquirePoint(XoGePoint3d& out, const XoGePoint3d& base);
    int32_t acquireDist(double& out);
    int32_t acquireDist(double& out, const XoGePoint3d& base);
    int32_t acquireAngle(double& out);  // from the X axis of the current UCS
    int32_t acquireAngle(double& out, const XoGePoint3d& base);

    void setDispPrompt(const wchar_t* prompt) { m_prompt = prompt ? prompt : L""; }
    const std::wstring& dispPrompt() const { return m_prompt; }
    void setKeywordList(const wchar_t* keywords) { m_keywords = keywords ? keywords : L""; }
    void setUserInputControls(uint32_t controls) { m_controls = controls; }
    uint32_t userInputControls() const { return m_controls; }
    void setSpecialCursorType(int32_t type) { m_cursorType = type; }
    int32_t specialCursorType() const { return m_cursorType; }

private:
    enum class Wanted { Point, Distance, Angle };
    struct Run;

    int32_t acquire(Wanted wanted, const XoGePoint3d* base, XoGePoint3d& point, double& number);
    static double measure(Wanted wanted, const XoGePoint3d* base, const XoGePoint3d& world);
    std::optional<int32_t> takeText(Wanted wanted, double& number);  // none: told to the user, and asked again
    bool refuses(double number) const;                               // the same
    int32_t acquireNumber(Wanted wanted, const XoGePoint3d* base, double& number);
    std::optional<int32_t> settle(int32_t answer);  // of the sampler; none: the drag goes on
    void updateAndDraw();

    std::wstring m_prompt, m_keywords;
    uint32_t m_controls = 0;
    int32_t m_cursorType = -1;
    Run* m_run = nullptr;  // while `drag` runs
};

// What the running drag shows, of jigs and grips alike; for tests and probes. It lives on the stack of the drag.
struct XoEdRunningDrag {
    XoEdRunningDrag();
    ~XoEdRunningDrag();
    XoEdRunningDrag(const XoEdRunningDrag&) = delete;
    XoEdRunningDrag& operator=(const XoEdRunningDrag&) = delete;

    void draw(XoDbEntity* entity);  // takes its picture

    XoEdDimDataArray dimensions;
    std::shared_ptr<XoGiRecorder> picture;   // the dragged object as last drawn; null before that
    std::shared_ptr<XoGiRecorder> feedback;  // what constraints and dimensions drew beside it

    static XoEdRunningDrag* current();  // the innermost one, null when nothing is dragged

private:
    XoEdRunningDrag* m_outer;
};
