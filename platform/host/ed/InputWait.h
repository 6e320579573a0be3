// The one place where a prompt, a selection or a drag waits. Whoever waits keeps one on the stack and asks it for events;
// monitors, key watches, transparent commands and interrupts all happen inside `next`.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "host/ed/InputPoint.h"
#include "host/ed/InputQueue.h"

struct XoGsHit;

enum class XoEdEvent {
    Move,      // the cursor went there, or the last place is to be taken again
    Point,     // a click, a pick or typed coordinates
    Text,      // anything else that was typed
    Empty,     // Enter
    Cancel,    // Esc, or nothing is left
    Modeless,  // a change from outside interrupts
    Window,    // only where windows are asked for
    Objects    // an entity or a selection set handed over by code; only where windows are asked for
};

struct XoEdWaitRules {
    bool takesPoints = true;    // else a click is an error of the script
    bool takesWindows = false;  // selections
    bool readsPoints = true;    // typed coordinates make a point; else they are text
    bool readsLine = false;     // a text that may hold blanks
    bool alwaysPicks = false;   // fills the picked lists even when nobody forces picking
    bool seesThroughViewports = false;
    bool snaps = true;
    bool ortho = false;  // with a base point and "ORTHOMODE" 1 the cursor keeps to the nearer UCS axis
    std::optional<XoGePoint3d> basePoint;  // world
};

class XoEdInputWait {
public:
    XoEdInputWait(XoApDocument* document, const XoEdWaitRules& rules);
    ~XoEdInputWait();
    XoEdInputWait(const XoEdInputWait&) = delete;
    XoEdInputWait& operator=(const XoEdInputWait&) = delete;

    XoEdEvent next();
    void setRules(const XoEdWaitRules& rules) { m_rules = rules; }  // jigs change them at each sample

    const XoEdInputPoint& input() const { return m_input; }  // of the last Move or Point
    const std::vector<XoGsHit>& hits() const;                // what it picked, nearest first
    const std::wstring& text() const { return m_item.text; }
    const XoEdInputItem& item() const { return m_item; }
    bool isTypedPoint() const { return m_isTypedPoint; }
    XoGePoint3d windowCorner(int which) const;  // world, 0 or 1
    XoApDocument* document() const { return m_document; }

    // The innermost one that waits in the document, null without one.
    static XoEdInputWait* waitingIn(const XoApDocument* document);
    // Both make the waiting `next` answer so; without one nothing is kept. They answer whether one waited.
    static bool interrupt(const XoApDocument* document);
    static bool cancel(const XoApDocument* document);

private:
    enum class Demand { None, Modeless, Cancel };
    struct Picked;

    std::optional<XoEdEvent> handle(const XoEdInputItem& item);
    std::optional<XoEdEvent> handleToken(const XoEdInputToken& token);
    std::optional<XoEdEvent> handleText();
    void takePoint(const XoGePoint3d& world, bool isResting, const XoEdInputToken* pick);
    bool pressKey(int32_t key, bool down);

    XoApDocument* m_document;
    XoEdWaitRules m_rules;
    XoEdInputItem m_item;
    XoEdInputPoint m_input;
    std::unique_ptr<Picked> m_picked;
    Demand m_demand = Demand::None;
    bool m_isTypedPoint = false;
};
