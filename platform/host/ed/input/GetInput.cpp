/*
 * Asks the user for points, distances, angles, numbers, keywords, texts and picked entities. Apart
 * from xoedGetString, which has a loop of its own, the functions that ask run through askPoint,
 * askMeasured, askTyped or askPick. Those loops have one pattern: create a Question, call begin,
 * take events from next, and leave through end. Two variables link separate calls: xoedInitGet
 * stores options that the next Question takes away, and a Question leaves behind the keyword that
 * xoedGetInput reads. So the order is xoedInitGet, then an input function, then xoedGetInput if
 * the result was Keyword.
 */
#include "host/ed/input/GetInput.h"

#include <numbers>

#include "host/ap/DocumentManager.h"
#include "host/db/OpenObject.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/NestedPick.h"
#include "host/ed/input/UnitText.h"
#include "host/ed/selection/Rollover.h"
#include "system/process/Output.h"

namespace {

struct InputOptions {
    int flags = 0;
    std::wstring keywords;
};
// The constructor of Question empties this again, so the options reach one prompt and not the one
// after it.
InputOptions nextOptions;  // Set by xoedInitGet.
// Empty unless the latest prompt ended with Keyword: a new Question clears it, and so does
// Question::end for other results.
std::wstring lastKeyword;  // Returned by xoedGetInput.

enum class PromptKind { Point, Keyword, NestedPick };

// `size` counts a terminating null as a C buffer would, so a size of 4 turns "Last" into "Las".
// Sizes 0 and 1 both give an empty text; without the test, 0 - 1 would wrap around and cut
// nothing.
std::wstring cut(const std::wstring& text, size_t size) {
    return text.substr(0, size > 0 ? size - 1 : 0);
}

// What all input functions have in common: notifications, the prompt, keywords, cancelling and refused values.
class Question {
public:
    // Callers must check canAskForText or canAskForPoints first, because the document manager is
    // used here without a test. The members are initialised in the order of their declaration, and
    // m_keywords reads m_options, so m_options must stay declared before it.
    Question(PromptKind kind, const wchar_t* prompt, const XoEdWaitRules& rules)
        : m_document(xoapDocManager()->curDocument()),
          m_kind(kind),
          m_prompt(prompt ? prompt : L""),
          m_options(std::exchange(nextOptions, {})),
          m_keywords(m_options.keywords.c_str()),
          m_wait(m_document, rules) {
        lastKeyword.clear();
    }

    bool has(int flag) const { return (m_options.flags & flag) != 0; }
    XoEdInputWait& wait() { return m_wait; }

    // Call this once, before next. Reactors hear of the prompt before its text is shown. `base` is
    // in UCS coordinates and goes only to the reactors; the wait gets its own base point through
    // the rules.
    void begin(const XoGePoint3d* base = nullptr) {
        notify([&](XoEdInputContextReactor& reactor) {
            switch (m_kind) {
                case PromptKind::Point:
                    return reactor.beginPoint(base, m_prompt.c_str());
                case PromptKind::Keyword:
                    return reactor.beginKeyword(m_prompt.c_str());
                case PromptKind::NestedPick:
                    return reactor.beginNestedPick(m_prompt.c_str());
            }
        });
        m_wait.prompt(m_prompt);
    }

    // Waits for the next event that is not a cursor move.
    XoEdEvent next() {
        // Cursor moves are used up here, after m_onMove has seen them, so the loops of the input
        // functions don't have to deal with them.
        for (;;) {
            const XoEdEvent event = m_wait.next();
            if (event != XoEdEvent::Move)
                return event;
            if (m_onMove)
                m_onMove();
        }
    }
    void onMove(std::function<void()> function) { m_onMove = std::move(function); }

    // Handles the events that have the same meaning in every prompt: cancel, interrupts, Enter and keywords. Returns
    // true if the prompt is finished; `result` is then what the input function must return.
    bool isSettledBy(XoEdEvent event, int& result) {
        // `result` is written only when this returns true. After false the caller goes on with the
        // same event: text that is no keyword may still be a value, and a refused Enter has
        // already been answered with a new prompt, so the caller just waits again.
        switch (event) {
            case XoEdEvent::Cancel:
                result = XoResult::Cancel;
                return true;
            case XoEdEvent::Modeless:
                result = XoResult::Modeless;
                return true;
            case XoEdEvent::Empty:
                if (has(XoInit::NoEmpty)) {
                    askAgain(L"An answer is required.");
                    return false;
                }
                result = XoResult::None;
                return true;
            case XoEdEvent::Text:
                // Zero means that no keyword matches. Any other number identifies the keyword
                // whose global name is kept, whatever form the user typed.
                if (const int number = m_keywords.match(m_wait.text())) {
                    lastKeyword = m_keywords.globalName(number);
                    result = XoResult::Keyword;
                    return true;
                }
                return false;
            default:
                return false;
        }
    }

    // The command runner learns that the answer was refused before the reason is printed. The
    // prompt follows the reason with nothing in between.
    void askAgain(const std::wstring& why) {
        xoedCommandRunner().answerRefused(m_wait.text());
        xoutPrint(L"\n" + why + m_prompt);
    }

    // Returns false, and repeats the prompt, if the options of xoedInitGet forbid the value.
    bool accepts(double value) {
        // A null reason means that the value is allowed. The flags are those taken when the
        // Question was created, so a later xoedInitGet doesn't affect this prompt.
        const wchar_t* const reason = xoedWhyForbidden(value, m_options.flags);
        if (reason)
            askAgain(xoFormat(L"This value is refused: %s.", reason));
        return !reason;
    }

    // Once begin has run, each input function returns through here, so reactors get an end notice
    // for each begin notice. The entity and the matrix matter only for a nested pick, and the
    // point is ignored for keyword prompts. The result is handed back so that callers can return
    // it directly.
    int end(int result, const XoGePoint3d& ucsPoint = {}, XoDbObjectId entity = {},
            const XoGeMatrix3d& blockToWorld = {}) {
        xoedCommandRunner().questionAnswered(result == XoResult::Cancel);
        if (result != XoResult::Keyword)
            lastKeyword.clear();  // Forgets the keyword of a nested prompt.
        // Reactors get a copy, which stays intact even if one of them starts a prompt and so
        // changes lastKeyword during the notices.
        const std::wstring keyword = lastKeyword;
        notify([&](XoEdInputContextReactor& reactor) {
            switch (m_kind) {
                case PromptKind::Point:
                    return reactor.endPoint(result, ucsPoint, keyword.c_str());
                case PromptKind::Keyword:
                    return reactor.endKeyword(result, keyword.c_str());
                case PromptKind::NestedPick:
                    return reactor.endNestedPick(result, entity, ucsPoint, blockToWorld, keyword.c_str());
            }
        });
        return result;
    }

private:
    // Without a document there is no input point manager, so a prompt at that time runs without
    // notices.
    void notify(const std::function<void(XoEdInputContextReactor&)>& notice) {
        if (m_document)
            m_document->inputPointManager()->notifyContext(notice);
    }

    XoApDocument* m_document;  // Null for a prompt before a drawing is open.
    PromptKind m_kind;
    std::wstring m_prompt;
    InputOptions m_options;
    // Built from the text in m_options, so it must be declared after it.
    XoEdKeywords m_keywords;
    XoEdInputWait m_wait;
    std::function<void()> m_onMove;
};

// Typed input needs the document manager but no open drawing. Points and picks also need a current
// document, which canAskForPoints checks.
bool canAskForText() {
    return xoapDocManager() != nullptr;
}
bool canAskForPoints() {
    return canAskForText() && xoapDocManager()->curDocument();
}

// Callers pass the base in UCS coordinates, but the wait works in world coordinates. Without a
// base, basePoint keeps its default.
XoEdWaitRules rulesFrom(const XoGePoint3d* base) {
    XoEdWaitRules rules;
    rules.ortho = true;
    if (base)
        rules.basePoint = xoedUcsToWorld(*base);
    return rules;
}

// `out` is written only when a point has been given, so it keeps its value after a keyword, Enter,
// a cancel or an error.
int askPoint(const XoGePoint3d* base, const wchar_t* prompt, bool isOrtho, XoGePoint3d& out) {
    if (!canAskForPoints())
        return XoResult::Error;
    XoEdWaitRules rules = rulesFrom(base);
    rules.ortho = isOrtho;
    Question question(PromptKind::Point, prompt, rules);
    question.begin(base);
    for (;;) {
        const XoEdEvent event = question.next();
        int result = XoResult::Normal;
        if (question.isSettledBy(event, result))
            return question.end(result);
        // Keywords have been tried by now, so they win over a distance. If takeTextAsDistance
        // succeeds, the point is read from the same input as a clicked one, and both cases share
        // the conversion to the UCS.
        if (event == XoEdEvent::Point || (event == XoEdEvent::Text && question.wait().takeTextAsDistance())) {
            out = xoedWorldToUcs(question.wait().input().computedPoint());
            return question.end(XoResult::Normal, out);
        }
        if (event == XoEdEvent::Text)
            question.askAgain(kXoEdPointForms);
    }
}

// Computes a distance or an angle from two points. The user can also type the value.
using Measure = double (*)(const XoGePoint3d& from, const XoGePoint3d& to);
using ReadValue = bool (*)(const Question& question, std::wstring_view text, double& out);

// With a base, one click is enough: from (0,0) to (3,4) xoedGetDist gives 5. Without one, the
// first click becomes the start and the second gives the value. Typed text is read at either
// stage. When a value is refused, `from` is kept, so only the second point has to be given again.
int askMeasured(const XoGePoint3d* base, const wchar_t* prompt, ReadValue read, Measure measure, double& out) {
    if (!canAskForPoints())
        return XoResult::Error;
    Question question(PromptKind::Point, prompt, rulesFrom(base));
    question.begin(base);
    std::optional<XoGePoint3d> from;
    if (base)
        from = *base;
    for (;;) {
        const XoEdEvent event = question.next();
        int result = XoResult::Normal;
        if (question.isSettledBy(event, result))
            return question.end(result);
        double value = 0;
        if (event == XoEdEvent::Point) {
            const XoGePoint3d point = xoedWorldToUcs(question.wait().input().computedPoint());
            if (!from) {
                from = point;
                // The rules need world coordinates, whereas `from` is in the UCS, so the
                // unconverted point is stored here.
                question.wait().rules().basePoint = question.wait().input().computedPoint();
                xoutPrint(L"\nSpecify second point: ");
                continue;
            }
            value = measure(*from, point);
        } else if (event != XoEdEvent::Text) {
            // An Enter refused by NoEmpty arrives here. Its prompt has already been repeated, so
            // there is nothing to print.
            continue;
        } else if (!read(question, question.wait().text(), value)) {
            question.askAgain(L"This is not a valid value.");
            continue;
        }
        // Measured and typed values pass the same check. With NoZero, for example, a second click
        // on the first point gives the distance 0 and is refused; accepts has then repeated the
        // prompt, and the loop waits for another answer.
        if (question.accepts(value)) {
            out = value;
            return question.end(XoResult::Normal);
        }
    }
}

double distanceBetween(const XoGePoint3d& from, const XoGePoint3d& to) {
    return from.distanceTo(to);
}
// Dropping Z makes this an angle in the XY plane of the UCS: from the origin, (0,5,9) gives the
// same direction as (0,5,0).
double directionBetween(const XoGePoint3d& from, const XoGePoint3d& to) {
    return (to - from).convert2d().angle();
}
bool readDistance(const Question&, std::wstring_view text, double& out) {
    return xodbDisToF(text, -1, out);
}
// Brings a typed angle into one turn. fmod keeps the sign, so -90 degrees becomes -90 and then
// 270, while 450 becomes 90. With NoZero, 360 degrees first becomes 0 and then a full turn again,
// but a typed 0 stays 0, so that accepts can refuse it.
bool readDirection(const Question& question, std::wstring_view text, double& out) {
    double angle = 0;
    if (!xodbAngToF(text, -1, angle))
        return false;
    constexpr double turn = 2 * std::numbers::pi;
    out = std::fmod(angle, turn);
    // Where zero is refused, the angle can be a sweep, and a full turn is one.
    if (out < 0 || (out == 0 && angle != 0 && question.has(XoInit::NoZero)))
        out += turn;
    return true;
}

enum class Reading { Taken, Refused, Unreadable };  // Refused: the reason has been printed.

// Asks for a value that can only be typed.
int askTyped(const wchar_t* prompt, const wchar_t* complaint,
             const std::function<Reading(Question&, const std::wstring&)>& read) {
    if (!canAskForText())
        return XoResult::Error;
    XoEdWaitRules rules;
    // With points switched off, what the user types is left for the reader to interpret as text.
    rules.takesPoints = rules.readsPoints = false;
    Question question(PromptKind::Keyword, prompt, rules);
    question.begin();
    for (;;) {
        const XoEdEvent event = question.next();
        int result = XoResult::Normal;
        if (question.isSettledBy(event, result))
            return question.end(result);
        if (event != XoEdEvent::Text)
            continue;
        // The reader sees only text that matched no keyword. It stores the value itself, in a
        // variable that its lambda captures, so the return value just says how the loop goes on.
        const Reading reading = read(question, question.wait().text());
        if (reading == Reading::Taken)
            return question.end(XoResult::Normal);
        // After Refused nothing more is printed, because accepts has already given the reason and
        // repeated the prompt.
        if (reading == Reading::Unreadable)
            question.askAgain(complaint);
    }
}

// Skips one leading underscore and ignores case, so "l", "_L" and "LAST" all match, but "La"
// doesn't.
bool isLastEntity(const std::wstring& text) {
    const std::wstring_view keyword = std::wstring_view(text).substr(text.starts_with(L'_') ? 1 : 0);
    return xoEqualNoCase(keyword, L"L") || xoEqualNoCase(keyword, L"Last");
}

struct PickOptions {
    bool isNested = false;  // Picks the innermost entity instead of the outermost block reference.
    bool throughViewports = false;
    std::function<void(const XoEdPicked&)> examine{};  // Called after a hit, before reactors are notified.
};

// A hit outside any viewport reports the cursor position, and a hit through a viewport reports the
// point of the hit itself. The containers and the matrix are filled in only for nested picks;
// otherwise they keep their defaults.
void takeHit(const XoGsHit& hit, const XoGePoint3d& cursor, bool isNested, XoEdPicked& picked) {
    picked.point = xoedWorldToUcs(hit.viewport.isNull() ? cursor : hit.point);
    picked.marker = hit.marker;
    picked.entity = isNested ? hit.entity : hit.topEntity();
    if (isNested) {
        picked.containers = hit.containers;
        picked.blockToWorld = hit.blockToWorld;
    }
}

// Unlike the other prompts, this one doesn't ask again after a miss or Enter: it stores an error
// number and returns Error. Only text that it can't use repeats the prompt.
int askPick(const wchar_t* prompt, const PickOptions& options, XoEdPicked& picked) {
    if (!canAskForPoints())
        return XoResult::Error;
    XoEdWaitRules rules;
    rules.alwaysPicks = rules.takesObjects = true;
    rules.seesThroughViewports = options.throughViewports;
    // Since snapping is off, the hit is reported with the raw cursor point further down, not with
    // a computed one.
    rules.snaps = false;
    Question question(PromptKind::NestedPick, prompt, rules);
    question.begin();
    XoEdRollover rollover(question.wait());
    // The function refers to a local variable. This works because it is called only from
    // question.next, while this function is still running.
    question.onMove([&] { rollover.update(); });

    // `picked` must be complete before this is called, because both `examine` and the reactors
    // read it.
    const auto found = [&] {
        if (options.examine)
            options.examine(picked);
        return question.end(XoResult::Normal, picked.point, picked.entity, picked.blockToWorld);
    };
    const auto failed = [&](XoEdErrorNumber number) {
        xoedStoreErrorNumber(number, question.wait().document());
        return question.end(XoResult::Error);
    };
    for (;;) {
        const XoEdEvent event = question.next();
        const std::wstring& text = question.wait().text();
        // This comes before isSettledBy, so "L" means the last entity even if it would also match
        // a keyword.
        if (event == XoEdEvent::Text && isLastEntity(text)) {
            XoDbEntityName last;
            if (xodbEntLast(last) != XoResult::Normal || xodbGetObjectId(picked.entity, last) != Volo::ErrorStatus::Ok)
                return failed(XoEdErrorNumber::Missed);
            // No place was clicked, so the origin of the world, expressed in the UCS, stands for
            // the pick point.
            picked.point = xoedWorldToUcs({});
            return found();
        }
        // Enter is handled before isSettledBy sees it. So NoEmpty has no effect on picks, and the
        // caller gets Error rather than None.
        if (event == XoEdEvent::Empty)
            return failed(XoEdErrorNumber::NothingGiven);
        int result = XoResult::Normal;
        if (question.isSettledBy(event, result))
            return question.end(result);
        if (event == XoEdEvent::Objects) {
            const XoEdInputItem& item = question.wait().item();
            // The prompt wants a single entity, so a selection set counts as a miss, just like a
            // name that has no object ID.
            if (item.isSelectionSet || xodbGetObjectId(picked.entity, item.name) != Volo::ErrorStatus::Ok)
                return failed(XoEdErrorNumber::Missed);
            picked.point = item.point;
            return found();
        }
        if (event == XoEdEvent::Text)
            question.askAgain(L"This is not an object.");
        if (event != XoEdEvent::Point)
            continue;
        if (question.wait().hits().empty())
            return failed(XoEdErrorNumber::Missed);

        // If several things lie under the cursor, the first hit is taken.
        takeHit(question.wait().hits().front(), question.wait().input().rawPoint(), options.isNested, picked);
        return found();
    }
}

}  // namespace

// Replaces the stored options as a whole, so a second call before the prompt drops the flags and
// keywords of the first. Null keywords count as none.
int xoedInitGet(int flags, const wchar_t* keywords) {
    nextOptions = {flags, keywords ? keywords : L""};
    return XoResult::Normal;
}

int xoedGetPoint(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out) {
    return askPoint(base, prompt, true, out);
}
// Ortho is off because it would hold the second corner on an axis through the first, which leaves
// a rectangle without width or height.
int xoedGetCorner(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out) {
    return askPoint(base, prompt, false, out);
}

int xoedGetDist(const XoGePoint3d* base, const wchar_t* prompt, double& out) {
    return askMeasured(base, prompt, &readDistance, &distanceBetween, out);
}
int xoedGetOrient(const XoGePoint3d* base, const wchar_t* prompt, double& out) {
    return askMeasured(base, prompt, &readDirection, &directionBetween, out);
}

// Reads the text with the same function as a typed distance. The value goes to a local variable
// first, so `out` stays unchanged while answers are refused.
int xoedGetReal(const wchar_t* prompt, double& out) {
    return askTyped(prompt, L"This is not a number.", [&](Question& question, const std::wstring& text) {
        double value = 0;
        if (!xodbDisToF(text, -1, value))
            return Reading::Unreadable;
        if (!question.accepts(value))
            return Reading::Refused;
        out = value;
        return Reading::Taken;
    });
}

int xoedGetShort(const wchar_t* prompt, int32_t& out) {
    return askTyped(prompt, L"This is not an integer.", [&](Question& question, const std::wstring& text) {
        int32_t value = 0;
        if (!xodbIntToF(text, value))
            return Reading::Unreadable;
        // accepts takes a double, which holds each int32_t exactly, so the check works on the true
        // value.
        if (!question.accepts(value))
            return Reading::Refused;
        out = value;
        return Reading::Taken;
    });
}

// Text that matches a keyword ends askTyped with Keyword before the reader is called. So the
// reader has nothing valid to expect and rejects whatever it gets. The result Keyword is then
// turned into Normal, and `out` is left alone for other results.
int xoedGetKword(const wchar_t* prompt, std::wstring& out, size_t size) {
    const int result = askTyped(prompt, L"This is not one of the options.",
                                [](Question&, const std::wstring&) { return Reading::Unreadable; });
    if (result != XoResult::Keyword)
        return result;
    out = cut(lastKeyword, size);
    return XoResult::Normal;
}

int xoedGetString(bool blanks, const wchar_t* prompt, std::wstring& out, size_t size) {
    if (!canAskForText())
        return XoResult::Error;
    // Clearing must come before the Question is created. Otherwise a text that happens to equal a
    // keyword could be taken for one.
    nextOptions = {};  // This prompt uses neither options nor keywords.
    XoEdWaitRules rules;
    rules.takesPoints = rules.readsPoints = false;
    rules.readsText = true;
    rules.readsLine = blanks;
    Question question(PromptKind::Keyword, prompt, rules);
    question.begin();
    // isSettledBy isn't used here, because Enter is a valid answer to this prompt and gives an
    // empty text with the result Normal.
    for (;;) {
        const XoEdEvent event = question.next();
        if (event == XoEdEvent::Cancel || event == XoEdEvent::Modeless)
            return question.end(event == XoEdEvent::Cancel ? XoResult::Cancel : XoResult::Modeless);
        if (event == XoEdEvent::Text || event == XoEdEvent::Empty) {
            out = event == XoEdEvent::Empty ? L"" : cut(question.wait().text(), size);
            return question.end(XoResult::Normal);
        }
    }
}

// Reading doesn't clear the keyword, so it can be read again until the next prompt starts.
int xoedGetInput(std::wstring& out, size_t size) {
    if (lastKeyword.empty())
        return XoResult::Error;
    out = cut(lastKeyword, size);
    return XoResult::Normal;
}

int xoedEntSel(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, XoRxObject*) {
    XoEdPicked picked;
    const int result = askPick(prompt, {}, picked);
    if (result == XoResult::Normal) {
        xodbGetEntityName(entity, picked.entity);
        point = picked.point;
    }
    return result;
}

int xoedNEntSelPEx(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, int /*pickFlag*/,
                   XoGeMatrix3d& blockToWorld, resbuf*& containers, bool throughViewports, int64_t& marker) {
    // Set first, so that the caller has no list to free when the pick fails.
    containers = nullptr;
    XoEdPicked picked;
    const int result = askPick(prompt, {.isNested = true, .throughViewports = throughViewports}, picked);
    if (result != XoResult::Normal)
        return result;
    xodbGetEntityName(entity, picked.entity);
    point = picked.point;
    blockToWorld = picked.blockToWorld;
    marker = picked.marker;
    // Each name is inserted at the front, so the innermost comes first.
    for (const XoDbObjectId container : picked.containers) {
        // With the containers A and B in this order, the list is first A and then B, A. The nodes
        // are linked through `next`, and the caller takes over all of them.
        resbuf* const name = xoutNewRb(XoRb::EntityName);
        xodbGetEntityName(name->name, container);
        name->next = containers;
        containers = name;
    }
    return result;
}

// The caller gets the result of the pick only through `examine`, which runs after a hit; the
// return value tells whether there was one.
int xoedPickNested(const wchar_t* prompt, const std::function<void(const XoEdPicked&)>& examine) {
    XoEdPicked picked;
    return askPick(prompt, {.isNested = true, .examine = examine}, picked);
}

void XoEdPrompt::setMessageAndKeywords(const wchar_t* message, const wchar_t* keywords) {
    m_message = message ? message : L"";
    m_keywords = keywords ? keywords : L"";
}
void XoEdPrompt::setDefaultKeyword(const wchar_t* keyword) {
    m_default = keyword ? keyword : L"";
}

// The options last for one prompt, so each go must call this first. Without a default, Enter is
// refused. With one, Enter comes back as None, which go replaces with the default keyword.
void XoEdPrompt::prepare() {
    m_keyword.clear();
    xoedInitGet(m_default.empty() ? XoInit::NoEmpty : 0, m_keywords.c_str());
}

XoEdPromptResult XoEdPromptPoint::go() {
    prepare();
    const int result = xoedGetPoint(nullptr, m_message.c_str(), m_point);
    if (result == XoResult::Keyword)
        xoedGetInput(m_keyword);
    else if (result == XoResult::None)
        m_keyword = m_default;
    // A typed keyword and Enter both count as Keyword, and keyword() tells which one was chosen. A
    // cancel, an interrupt or an error gives Other.
    return result == XoResult::Normal                                ? XoEdPromptResult::Normal
           : result == XoResult::Keyword || result == XoResult::None ? XoEdPromptResult::Keyword
                                                                     : XoEdPromptResult::Other;
}

// The result shows how the keyword was chosen: Normal if it was typed, Keyword if Enter selected
// the default. In both cases keyword() returns it.
XoEdPromptResult XoEdPromptKeyword::go() {
    prepare();
    const int result = xoedGetKword(m_message.c_str(), m_keyword);
    if (result == XoResult::None) {
        m_keyword = m_default;
        return XoEdPromptResult::Keyword;
    }
    return result == XoResult::Normal ? XoEdPromptResult::Normal : XoEdPromptResult::Other;
}
