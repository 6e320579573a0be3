// Waits for input on behalf of a prompt, a selection or a drag. The caller creates an XoEdInputWait on the stack and
// calls `next` for each event. Meanwhile `next` runs input monitors, key callbacks and transparent commands, and
// handles interrupts. It sleeps while the user works in another drawing.
#pragma once

#include <optional>
#include <string>

#include "host/ed/CommandThreads.h"
#include "host/ed/input/GivenMove.h"
#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputQueue.h"
#include "host/ge/Plane.h"
#include "host/gs/PickEngine.h"

class XoGiRecorder;

enum class XoEdEvent {
    Move,      // The cursor moved, or its last position must be processed again.
    Point,     // A click, a pick or typed coordinates.
    Text,      // Any other typed text.
    Empty,     // Enter
    Cancel,    // Esc, or there is no more input.
    Modeless,  // A change from outside, such as a palette, interrupts the prompt.
    Window,    // Two corners. This and the following events occur only if the rules allow them.
    Objects,   // An entity or a selection set passed by code.
    Tab        // The Tab key, which moves to the next dimension.
};

struct XoEdWaitRules {
    bool takesPoints = true;  // Allows clicks. A token that is not allowed is reported as misuse.
    bool takesWindows = false;
    bool takesObjects = false;
    bool takesTab = false;
    bool readsPoints = true;   // Typed coordinates become a Point event instead of a Text event.
    bool readsText = false;    // Any text is an answer, so transparent commands can't be typed.
    bool readsLine = false;    // The text can contain blanks.
    bool alwaysPicks = false;  // Fills the picked lists even if picking is not forced.
    bool seesThroughViewports = false;
    bool snaps = true;
    bool ortho = false;  // If there is a base point and "ORTHOMODE" is 1, keeps the cursor on the nearer UCS axis.
    // In world coordinates. Typed relative points count from here, and otherwise from the last point (XoDbSpaces).
    std::optional<XoGePoint3d> basePoint;
    // Where a position without a height lies: the cursor is on this plane as the user sees it, and a typed x,y is above
    // or below its place in the UCS. Without a plane, both lie in the XY plane of the UCS. Points given in space stay
    // as they are.
    std::optional<XoGePlane> plane;
    bool keepsToPlane = false;  // Points given in space are brought onto the plane, too.
};

class XoEdInputWait {
public:
    // If `document` is null, only text can be entered.
    XoEdInputWait(XoApDocument* document, const XoEdWaitRules& rules);
    ~XoEdInputWait();
    XoEdInputWait(const XoEdInputWait&) = delete;
    XoEdInputWait& operator=(const XoEdInputWait&) = delete;

    // Prints the prompt. It is printed again after a transparent command, after work in another drawing, and after
    // input that was refused.
    void prompt(const std::wstring& text);
    const std::wstring& promptText() const { return m_prompt; }
    XoEdEvent next();
    bool isAsking() const { return m_isAsking; }  // Whether `next` is running.
    XoEdWaitRules& rules() { return m_rules; }    // jigs change them at each sample

    const XoEdInputPoint& input() const { return m_input; }      // The input point of the last Move or Point event.
    const std::vector<XoGsHit>& hits() const { return m_hits; }  // The objects under that point, best first.
    const std::wstring& text() const { return m_item.text; }
    const XoEdInputItem& item() const { return m_item; }
    // Takes the last text as a distance from the base point towards the cursor, and makes that place the input point.
    // Returns false if the text is no distance, or if there is no base point or no direction.
    bool takeTextAsDistance();
    XoEdGivenMove givenMove(const XoGePoint3d& from) const;  // to the last input point, as the user has given it
    XoGePoint3d windowCorner(int which) const;               // world, 0 or 1
    XoApDocument* document() const { return m_document; }

    // Returns the innermost one that is waiting in the document, or null.
    static XoEdInputWait* waitingIn(const XoApDocument* document);
    // Both make the waiting call of `next` return Modeless or Cancel. They return false if none is waiting.
    static bool interrupt(const XoApDocument* document);
    static bool cancel(const XoApDocument* document);
    static void lookAgain(const XoApDocument* document);  // Causes one more Move event at the last cursor position.
    static void inputEnded();  // Called when the input has ended while commands may wait in other drawings.

private:
    std::optional<XoEdEvent> handle();
    std::optional<XoEdEvent> handleText();
    std::optional<XoEdEvent> handleToken(const XoEdInputToken& token);
    std::optional<XoEdEvent> answerPoint(const XoGePoint3d& world);
    // Stores how the point was given, and returns the place that it means.
    XoGePoint3d placeOf(const XoEdGivenMove& fromOrigin);
    XoGePoint3d cursorAt(const XoEdCursorPoint& point);
    std::optional<XoEdEvent> moveTo(const XoGePoint3d& world, bool isResting, const XoEdInputToken* pick = nullptr);
    bool sleepWhileElsewhere();
    void refuse(const XoEdInputToken& token);

    XoApDocument* m_document;
    XoEdCommandThreads::Work m_work;
    XoEdWaitRules m_rules;
    XoEdInputQueue::Question m_question;
    std::wstring m_prompt;
    XoEdInputItem m_item;
    XoEdInputPoint m_input;
    XoEdGivenMove m_given;  // from the origin of the world
    std::vector<XoGsHit> m_hits;
    std::optional<XoEdEvent> m_demand;  // Set by `interrupt` and `cancel`.
    int m_looksAgain = 0;
    bool m_isAsking = false;
};

// Cancels the commands that wait in the drawing. Called before a drawing is stored, because a command can change it
// only for the time of a prompt. Returns false if a prompt remains, since this call is made while it handles input.
bool xoedEndWaitingPrompts(XoDbDatabase& drawing);

// Stores the last cursor position of each document and computes the input point there.
class XoEdCursor {
public:
    struct Look {
        bool fillsPicks = false;  // Fills the picked lists of the input point.
        bool seesThroughViewports = false;
        bool snaps = true;
        bool isResting = false;
        // If set and "ORTHOMODE" is 1, keeps the point on the nearer UCS axis through it.
        std::optional<XoGePoint3d> orthoBase;
        std::optional<XoGePlane> plane;  // as in XoEdWaitRules
    };

    // Moves the cursor and runs the monitors. `hits` gets the objects under the aperture if they are needed for picking
    // or for object snaps. If `pick` names an object that is not there, does nothing and returns none.
    static std::optional<XoEdInputPoint> moveTo(XoApDocument* document, const XoGePoint3d& world, const Look& look,
                                                std::vector<XoGsHit>& hits, const XoEdInputToken* pick = nullptr);
    static XoGePoint3d toWorld(const XoEdCursorPoint& point);
    static XoGePoint3d last(const XoApDocument* document);             // world; initially the centre of the view
    static const XoGiRecorder* preview(const XoApDocument* document);  // What the monitors drew there; can be null.
    static void forget(const XoApDocument* document);
};
