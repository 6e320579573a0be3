// Called only by other modules.
// Lets the user draw an outline with one of the host's commands, and passes the result to a callback.
#pragma once

#include "host/db/ObjectId.h"

enum class PromptExEventStatus : int32_t { Started = 0, NotStarted = 1 };

class ZelUiPromptProfile {
public:
    // Called when the outline is complete. It is a polyline or a circle, which runs clockwise as seen in the UCS.
    // Objects that are added to `made` will be selected.
    class OutputProfileCallback {
    public:
        virtual void profileDrawn(XoDbObjectId profile, XoDbObjectIdArray& made) = 0;

    protected:
        ~OutputProfileCallback() = default;
    };

    void setDeleteProfile(bool on) { m_deletesProfile = on; }  // after the callback; on by default
    void setCloseProfile(bool on) { m_closesProfile = on; }    // closes open polylines; off by default

    // Asks for a first corner or a shape, and starts the drawing command, which runs after the caller has returned. The
    // callback must live until then. One prompt can run at a time. `text` is reserved: the question is always the same.
    PromptExEventStatus go(const wchar_t* text, OutputProfileCallback* callback, bool convertsCircles);

private:
    bool m_deletesProfile = true, m_closesProfile = false;
};
