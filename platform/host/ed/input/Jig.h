// A drag that a command runs. The jig's object follows the cursor until a click, a typed value or Enter ends the drag.
//
// `drag` calls `sampler` for each event. The sampler calls one acquire function, which waits for the event and returns
// its status. If the value differs from the previous one, the sampler stores it and returns kNormal, otherwise
// kNoChange. A click or a typed value always ends the drag and calls `update`, even after kNoChange.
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
        kEmptyAccepted = 2,  // Enter always ends the drag with kEmpty, with or without this flag.
        kNoZero = 0x20,
        kNoNegative = 0x40,
        k3d = 0x80,
        kBlankEnds = 0x200
    };

    XoEdJig();
    ~XoEdJig() override;

    int32_t drag();  // Returns a Status, or the number of the chosen keyword, counted from 1.

    virtual int32_t sampler();  // The default returns kNormal.
    virtual bool update();      // Returns true if the object must be redrawn.
    virtual XoDbEntity* entity() const;
    virtual XoEdDimDataArray* dimData(double viewScale);  // `viewScale`: drawing units per pixel. Can return null.
    virtual Volo::ErrorStatus setDimValue(const XoEdDimData* data, double value);

    // Points are in world coordinates. Distances and angles are measured from the base point, or from the last point
    // that the user has given if there is none.
    int32_t acquirePoint(XoGePoint3d& out);
    int32_t acquirePoint(XoGePoint3d& out, const XoGePoint3d& base);
    int32_t acquireDist(double& out);
    int32_t acquireDist(double& out, const XoGePoint3d& base);
    int32_t acquireAngle(double& out);  // from the X axis of the current UCS
    int32_t acquireAngle(double& out, const XoGePoint3d& base);

    void setDispPrompt(const wchar_t* prompt) { m_prompt = prompt ? prompt : L""; }
    void setKeywordList(const wchar_t* keywords) { m_keywords = keywords ? keywords : L""; }
    void setUserInputControls(uint32_t controls) { m_controls = controls; }
    uint32_t userInputControls() const { return m_controls; }
    void setSpecialCursorType(int32_t type) { m_cursorType = type; }
    int32_t specialCursorType() const { return m_cursorType; }

private:
    enum class Wanted { Point, Distance, Angle };
    struct Run;

    int32_t acquire(Wanted wanted, const XoGePoint3d* base, XoGePoint3d& point, double& number);
    static double measure(Wanted wanted, const XoGePoint3d& from, const XoGePoint3d& world);
    // Returns none after printing why the text was refused.
    std::optional<int32_t> takeText(Wanted wanted, double& number);
    bool refuses(double number) const;  // Prints the reason if it returns true.
    int32_t acquireNumber(Wanted wanted, const XoGePoint3d* base, double& number);
    // Takes the status of the sampler. Returns none if the drag continues.
    std::optional<int32_t> settle(int32_t answer);
    void updateAndDraw();

    std::wstring m_prompt, m_keywords;
    uint32_t m_controls = 0;
    int32_t m_cursorType = -1;
    Run* m_run = nullptr;  // Null unless `drag` is running.
};

// What the running drag of a jig or a grip shows. Tests and scripts read it.
struct XoEdRunningDrag {
    XoEdRunningDrag();
    ~XoEdRunningDrag();
    XoEdRunningDrag(const XoEdRunningDrag&) = delete;
    XoEdRunningDrag& operator=(const XoEdRunningDrag&) = delete;

    void draw(XoDbEntity* entity);  // Records how the entity looks, in `picture`.

    XoEdDimDataArray dimensions;
    std::shared_ptr<XoGiRecorder> picture;   // The dragged object as it was last drawn; null before that.
    std::shared_ptr<XoGiRecorder> feedback;  // What constraints and dimensions have drawn.

    static XoEdRunningDrag* current();  // Returns the innermost one, or null if nothing is being dragged.

private:
    XoEdRunningDrag* m_outer;
};
