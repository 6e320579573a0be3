// The one place where a prompt, a selection or a drag waits. Whoever waits keeps one on the stack and asks it for
// events; monitors, key watches, transparent commands and interrupts all happen inside `next`.
#pragma once

#include <optional>
#include <string>

#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputQueue.h"
#include "host/gs/PickEngine.h"

class XoGiRecorder;

enum class XoEdEvent {
    Move,      // the cursor went there, or the last place is to be taken again
    Point,     // a click, a pick or typed coordinates
    Text,      // anything else that was typed
    Empty,     // Enter
    Cancel,    // Esc, or nothing is left
    Modeless,  // a change from outside interrupts
    Window,    // two corners; only where rules allow it
    Objects,   // an entity or a selection set handed over by code; only where rules allow it
    Tab        // to the next dimension; only where rules allow it
};

struct XoEdWaitRules {
    bool takesPoints = true;  // clicks; a token that is not taken is an error of the script
    bool takesWindows = false;
    bool takesObjects = false;
    bool takesTab = false;
    bool readsPoints = true;   // typed coordinates make a point; else they are text
    bool readsText = false;    // any text is an answer: no command runs inside the question
    bool readsLine = false;    // and it may hold blanks
    bool alwaysPicks = false;  // fills the picked lists even when nobody forces picking
    bool seesThroughViewports = false;
    bool snaps = true;
    bool ortho = false;  // with a base point and "ORTHOMODE" 1 the cursor keeps to the nearer UCS axis
    // In world coordinates. Typed relative points count from here, and otherwise from the last point that was given.
    std::optional<XoGePoint3d> basePoint;
};

class XoEdInputWait {
public:
    XoEdInputWait(XoApDocument* document, const XoEdWaitRules& rules);  // without a document: for texts alone
    ~XoEdInputWait();
    XoEdInputWait(const XoEdInputWait&) = delete;
    XoEdInputWait& operator=(const XoEdInputWait&) = delete;

    // Prints it, now and again when something else was done meanwhile: a command inside the question, work in another
    // drawing, input that does not fit.
    void prompt(const std::wstring& text);
    const std::wstring& promptText() const { return m_prompt; }
    XoEdEvent next();
    XoEdWaitRules& rules() { return m_rules; }  // jigs change them at each sample

    const XoEdInputPoint& input() const { return m_input; }      // of the last Move or Point
    const std::vector<XoGsHit>& hits() const { return m_hits; }  // what it picked, best first
    const std::wstring& text() const { return m_item.text; }
    const XoEdInputItem& item() const { return m_item; }
    // Takes the last text as a distance from the base point towards the cursor, and makes that place the input point.
    // Returns false if the text is no distance, or if there is no base point or no direction.
    bool takeTextAsDistance();
    bool isTypedPoint() const { return m_isTypedPoint; }
    XoGePoint3d windowCorner(int which) const;  // world, 0 or 1
    XoApDocument* document() const { return m_document; }

    // The innermost one that waits in the document, null without one.
    static XoEdInputWait* waitingIn(const XoApDocument* document);
    // Both make the waiting `next` answer so; without one nothing is kept. They answer whether one waited.
    static bool interrupt(const XoApDocument* document);
    static bool cancel(const XoApDocument* document);
    static void lookAgain(const XoApDocument* document);  // at the last cursor point, once for each call

private:
    std::optional<XoEdEvent> handle();
    std::optional<XoEdEvent> handleText();
    std::optional<XoEdEvent> handleToken(const XoEdInputToken& token);
    std::optional<XoEdEvent> answerPoint(const XoGePoint3d& world);
    std::optional<XoEdEvent> moveTo(const XoGePoint3d& world, bool isResting, const XoEdInputToken* pick = nullptr);
    void serveOtherDocument();
    void refuse(const XoEdInputToken& token);

    XoApDocument* m_document;
    XoEdWaitRules m_rules;
    XoEdInputQueue::Question m_question;
    std::wstring m_prompt;
    XoEdInputItem m_item;
    XoEdInputPoint m_input;
    std::vector<XoGsHit> m_hits;
    std::optional<XoEdEvent> m_demand;  // made from outside
    int m_looksAgain = 0;
    bool m_isTypedPoint = false;
};

// Where the cursor was last, and what it means there. One for each document.
class XoEdCursor {
public:
    struct Look {
        bool fillsPicks = false;  // the input point's picked lists
        bool seesThroughViewports = false;
        bool snaps = true;
        bool isResting = false;
        std::optional<XoGePoint3d> orthoBase;  // keeps to the nearer UCS axis through it
    };

    // Moves the cursor and runs the monitors. `hits` gets what lies under the aperture, when anybody wants to know.
    // With a pick token nothing happens unless its object lies there.
    static std::optional<XoEdInputPoint> moveTo(XoApDocument* document, const XoGePoint3d& world, const Look& look,
                                                std::vector<XoGsHit>& hits, const XoEdInputToken* pick = nullptr);
    static XoGePoint3d toWorld(const XoEdCursorPoint& point);
    static XoGePoint3d last(const XoApDocument* document);             // world; at first the centre of the view
    static const XoGiRecorder* preview(const XoApDocument* document);  // What the monitors drew there; may be null.
    static void forget(const XoApDocument* document);
};
