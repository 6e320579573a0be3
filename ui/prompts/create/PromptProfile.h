// Lets the user draw an outline with one of the host's own commands, and hands it over when that is done.
#pragma once

#include "host/db/ObjectId.h"

enum class PromptExEventStatus : int32_t { Started = 0, NotStarted = 1 };

class ZelUiPromptProfile {
public:
    // Called once the outline is there: a polyline or a circle that runs clockwise in the user's system. Objects that
    // it puts into `made` get selected.
    class OutputProfileCallback {
    public:
        virtual void profileDrawn(XoDbObjectId profile, XoDbObjectIdArray& made) = 0;

    protected:
        ~OutputProfileCallback() = default;
    };

    void setDeleteProfile(bool on) { m_deletesProfile = on; }  // when the callback has returned; on at first
    void setCloseProfile(bool on) { m_closesProfile = on; }    // open polylines; off at first

    // Asks for a first corner or a shape, and starts the drawing command, which runs after the caller has returned. The
    // callback must live until then. One prompt can run at a time. The text has no effect.
    PromptExEventStatus go(const wchar_t* text, OutputProfileCallback* callback, bool convertsCircles);

private:
    bool m_deletesProfile = true, m_closesProfile = false;
};
