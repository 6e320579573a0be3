/*
 * Waits for the next thing that a prompt can use and turns it into an event. XoEdInputWait::next()
 * pumps the host loop, serves demands from other code and repeated looks, and only then takes an
 * item from XoEdInputQueue, which handle() sorts by kind. Moves, clicks and points all go through
 * XoEdCursor::moveTo, which finds hits, applies snap or ortho and runs the document's monitors.
 * Two static containers are shared: the list of existing waits, through which other code reaches
 * the innermost prompt, and the last cursor position by document.
 */
#include "host/ed/input/InputWait.h"

#include <ranges>

#include "host/ap/CurrentState.h"
#include "host/ap/DocumentManager.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/HostLoop.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/ViewState.h"
#include "system/objects/FlagScope.h"
#include "system/process/Output.h"

namespace {

// The constructor of a wait adds it and the destructor removes it, so the plain pointers do not
// outlive their objects.
std::vector<XoEdInputWait*>& waits() {  // innermost last
    static std::vector<XoEdInputWait*> all;
    return all;
}

struct Cursor {
    XoGePoint3d world;
    std::shared_ptr<XoGiRecorder> drawn;  // What the monitors drew at the last position.
};
// An entry appears with the first move in a document. XoEdCursor::forget() must remove it when the
// document goes, or a later document at the same address would inherit it.
std::map<const XoApDocument*, Cursor>& cursors() {
    static std::map<const XoApDocument*, Cursor> all;
    return all;
}

int variable(const wchar_t* name) {
    return XoRxVariablesDictionary::theDictionary()->getInt16(name);
}

// A hit on a nested entity also counts for the containers around it, so a block reference can be
// picked through its contents. Marker 0 accepts any part.
bool isHitBy(const XoGsHit& hit, const XoEdInputToken& pick) {
    const XoDbObjectId wanted = pick.objects.empty() ? XoDbObjectId() : pick.objects.front();
    const bool isObject = hit.entity == wanted || hit.containers.contains(wanted);
    return isObject && (pick.marker == 0 || hit.marker == pick.marker);
}

// Finds the nearest end or midpoint of the lines and arcs under the aperture.
class Snap {
public:
    Snap(const XoGsViewState& view, const XoGePoint3d& cursor, double aperture, int modes)
        : m_toDisplay(view.worldToDisplay()), m_cursor(onScreen(cursor)), m_aperture(aperture), m_modes(modes) {}

    // Offers the points of a record only if the cursor is near one of its pieces. An arc is tested
    // by its chords, but its middle is computed on the curve, since the middle of a chord lies off
    // it.
    void addPieces(const XoGiRecord& record) {
        if (record.kind == XoGiRecordKind::Arc) {
            const std::vector<XoGePoint3d> chords = xogiChords(*record.arc);
            for (size_t i = 1; i < chords.size(); ++i) {
                if (isNear(chords[i - 1], chords[i])) {
                    const double middle = (record.arc->startAng() + record.arc->endAng()) / 2;
                    offer(chords.front(), chords.back(), record.arc->evalPoint(middle));
                    return;
                }
            }
            return;
        }
        if (record.kind != XoGiRecordKind::Polyline && record.kind != XoGiRecordKind::Polygon)
            return;
        const size_t count = record.points.size();
        const bool isClosed = record.isClosed || record.kind == XoGiRecordKind::Polygon;
        // A closed outline starts at 0, so that its first piece joins the last point to the first.
        // With three points the pieces are 2-0, 0-1 and 1-2; an open line has only the last two.
        for (size_t i = isClosed ? 0 : 1; i < count; ++i) {
            const XoGePoint3d &from = record.points[(i + count - 1) % count], &to = record.points[i];
            if (isNear(from, to))
                offer(from, to, from + (to - from) / 2);
        }
    }
    const std::optional<XoGePoint3d>& best() const { return m_best; }

private:
    enum Modes { kEnd = 1, kMiddle = 2 };

    XoGePoint2d onScreen(const XoGePoint3d& world) const { return (m_toDisplay * world).convert2d(); }
    // Measures on the screen from the cursor to the nearest place on the segment. For a = (0,0), b
    // = (10,0) and the cursor at (13,4), the share 130/100 is clamped to 1, and the distance to
    // (10,0) is 5. A segment of no length uses share 0, which avoids a division by zero.
    bool isNear(const XoGePoint3d& from, const XoGePoint3d& to) const {
        const XoGePoint2d a = onScreen(from), b = onScreen(to);
        const XoGeVector2d along = b - a;
        const double length = along.lengthSqrd();
        const double share = length > 0 ? std::clamp((m_cursor - a).dotProduct(along) / length, 0.0, 1.0) : 0;
        return (a + along * share).distanceTo(m_cursor) <= m_aperture;
    }
    // The aperture applies to the piece, not to these points: near the middle of a long line, an
    // end far outside the aperture is still taken if only ends are wanted.
    void offer(const XoGePoint3d& start, const XoGePoint3d& end, const XoGePoint3d& middle) {
        if (m_modes & kEnd)
            take(start), take(end);
        if (m_modes & kMiddle)
            take(middle);
    }
    void take(const XoGePoint3d& point) {
        const double distance = onScreen(point).distanceTo(m_cursor);
        // On a tie the earlier point stays, so offering the same entity again for a second hit
        // changes nothing.
        if (!m_best || distance < m_distance) {
            m_best = point;
            m_distance = distance;
        }
    }

    XoGeMatrix3d m_toDisplay;
    XoGePoint2d m_cursor;
    double m_aperture;
    int m_modes;
    std::optional<XoGePoint3d> m_best;
    double m_distance = 0;
};

void addPieces(const std::vector<XoGsHit>& hits, const XoGsDrawnScene* scene, Snap& snap) {
    for (const XoGsHit& hit : hits) {
        if (const auto* const entity = scene ? scene->find(hit.topEntity()) : nullptr) {
            for (const XoGiRecord& record : entity->records)
                snap.addPieces(record);
        }
    }
}

// `picked` names each top entity once, while `nestedPicked` and `marks` get one entry per hit.
// Index i therefore means the same hit in the last two, but not in `picked`.
void addPicks(const std::vector<XoGsHit>& hits, XoEdInputPoint::Data& data) {
    for (const XoGsHit& hit : hits) {
        if (!data.picked.contains(hit.topEntity()))
            data.picked.append(hit.topEntity());
        XoDbObjectIdArray path = hit.containers;
        path.append(hit.entity);
        data.nestedPicked.append(std::move(path));
        data.marks.append(hit.marker);
    }
}

XoGeVector3d ucsNormal() {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    return ucs * XoGeVector3d::kZAxis;
}

// Keeps the larger of the UCS x and y offsets and drops the other and z. An offset of (5,3,1)
// becomes (5,0,0); if both are equal, x wins.
XoGePoint3d toNearerAxis(const XoGePoint3d& world, const XoGePoint3d& base) {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    XoGeVector3d offset = ucs.inverse() * (world - base);
    offset = std::abs(offset.x) >= std::abs(offset.y) ? XoGeVector3d(offset.x, 0, 0) : XoGeVector3d(0, offset.y, 0);
    return base + ucs * offset;
}

// Without a plane, the place stays.
XoGePoint3d placeOn(const std::optional<XoGePlane>& plane, bool keepsToPlane, const XoEdGivenMove& given) {
    return plane ? given.onto(*plane, keepsToPlane) : XoGePoint3d() + given.offset;
}

}  // namespace

// Returns nullopt only if a Pick token misses its object. That happens before the stored cursor is
// touched, so a missed pick neither moves the cursor nor runs the monitors. `hits` is replaced in
// either case.
std::optional<XoEdInputPoint> XoEdCursor::moveTo(XoApDocument* document, const XoGePoint3d& world, const Look& look,
                                                 std::vector<XoGsHit>& hits, const XoEdInputToken* pick) {
    XoEdInputPointManager& manager = *document->inputPointManager();
    const bool fillsPicks = look.fillsPicks || manager.isPickingForced();
    const int snapModes = look.snaps ? variable(L"OSMODE") : 0;
    const XoGsViewState view = XoGsViewState::current(document->database());
    const XoDbObjectId space = currentSpaceId(document->database());
    const XoGsPickEngine engine(space, view);

    hits.clear();
    // Hits are searched only if something needs them. A Click also arrives as `pick`, so it gets
    // hits even when nobody asked for picks; only a Pick must match one.
    if (fillsPicks || snapModes || pick)
        hits = engine.at(world, engine.pickAperture(),
                         {.areas = manager.isPickingForced(), .throughViewports = look.seesThroughViewports});
    if (pick && pick->kind == XoEdInputToken::Kind::Pick) {
        const auto wanted =
            std::find_if(hits.begin(), hits.end(), [&](const XoGsHit& hit) { return isHitBy(hit, *pick); });
        if (wanted == hits.end())
            return {};
        // Brings the wanted hit to the front and keeps the order of the others: a, b, c with c
        // wanted becomes c, a, b.
        std::rotate(hits.begin(), wanted, wanted + 1);
    }

    Cursor& cursor = cursors()[document];
    cursor.world = world;
    // Each move gets a fresh recorder, which drops what was drawn at the last position. The map
    // owns it, so the plain pointer in data.drawContext holds only until the next move or
    // forget().
    cursor.drawn = std::make_shared<XoGiRecorder>(document->database());
    cursor.drawn->setView(view.viewInfo());

    XoEdInputPoint::Data data;
    data.document = document;
    data.drawContext = cursor.drawn.get();
    data.rawPoint = data.computedPoint = world;
    data.isResting = look.isResting;
    if (fillsPicks)
        addPicks(hits, data);

    Snap snap(view, world, engine.pickAperture(), snapModes);
    if (snapModes && !hits.empty())
        addPieces(hits, XoGsDrawnScene::of(space, view), snap);
    // A snap point beats ortho. The ortho point is put back on the plane along the view direction,
    // as the turn to an axis can take it off. The raw point stays where the cursor is.
    if (snap.best())
        data.computedPoint = *snap.best();
    else if (look.orthoBase && variable(L"ORTHOMODE") == 1)
        data.computedPoint =
            placeOn(look.plane, true, {toNearerAxis(world, *look.orthoBase).asVector(), view.viewDirection()});

    XoEdInputPoint input(std::move(data));
    manager.runMonitors(input);
    return input;
}

// The UCS and elevation are those at the time of this call, not those when the token was created.
XoGePoint3d XoEdCursor::toWorld(const XoEdCursorPoint& point) {
    return point.isOnUcsPlane ? xoedUcsToWorld({point.point.x, point.point.y, xoedElevation()}) : point.point;
}

// Returns null before the first move in the document. The recorder belongs to the cursor map, so
// don't keep the pointer across a move.
const XoGiRecorder* XoEdCursor::preview(const XoApDocument* document) {
    const auto found = cursors().find(document);
    return found == cursors().end() ? nullptr : found->second.drawn.get();
}

XoGePoint3d XoEdCursor::last(const XoApDocument* document) {
    const auto at = cursors().find(document);
    return at != cursors().end() ? at->second.world : XoGsViewState::current(document->database()).centrePoint();
}

void XoEdCursor::forget(const XoApDocument* document) {
    cursors().erase(document);
}

XoEdInputWait::XoEdInputWait(XoApDocument* document, const XoEdWaitRules& rules)
    : m_document(document), m_work(document), m_rules(rules), m_question(document) {
    waits().push_back(this);
}
XoEdInputWait::~XoEdInputWait() {
    std::erase(waits(), this);
}

// Searches from the back, so if prompts are nested in a document, the innermost one is found.
XoEdInputWait* XoEdInputWait::waitingIn(const XoApDocument* document) {
    const auto at = std::find_if(waits().rbegin(), waits().rend(),
                                 [&](const XoEdInputWait* wait) { return wait->m_document == document; });
    return at == waits().rend() ? nullptr : *at;
}

// An earlier demand is kept, so this can't turn a cancel into a mere interruption, while cancel()
// below overwrites any demand. Both return whether a prompt exists, not whether the demand was
// new.
bool XoEdInputWait::interrupt(const XoApDocument* document) {
    XoEdInputWait* const wait = waitingIn(document);
    if (wait && !wait->m_demand)
        wait->m_demand = XoEdEvent::Modeless;
    return wait != nullptr;
}
bool XoEdInputWait::cancel(const XoApDocument* document) {
    XoEdInputWait* const wait = waitingIn(document);
    if (wait)
        wait->m_demand = XoEdEvent::Cancel;
    return wait != nullptr;
}

// Calls are counted: each one gives one more move at the last cursor position, ahead of new input.
void XoEdInputWait::lookAgain(const XoApDocument* document) {
    if (XoEdInputWait* const wait = waitingIn(document))
        ++wait->m_looksAgain;
}

void XoEdInputWait::inputEnded() {
    for (const XoEdInputWait* wait : std::views::reverse(waits()))  // innermost first
        xoedCommandRunner().inputEnded(wait->document(), wait->promptText());
}

// Returns whether the drawing is free of asking prompts. The work is ended first, and only what
// still asks afterwards counts; a wait that exists but is not inside next() does not.
bool xoedEndWaitingPrompts(XoDbDatabase& drawing) {
    const XoApDocument* const document = xoapDocManager() ? xoapDocManager()->document(&drawing) : nullptr;
    if (!document)
        return true;
    XoEdCommandThreads::instance().endWork(document);
    return std::ranges::none_of(
        waits(), [&](const XoEdInputWait* wait) { return wait->document() == document && wait->isAsking(); });
}

// Valid after a Window event and until the next item is taken, since the corners are read from
// m_item. 0 is the first corner, any other number the second.
XoGePoint3d XoEdInputWait::windowCorner(int which) const {
    return XoEdCursor::toWorld(which == 0 ? m_item.token.point : m_item.token.second);
}

// The text is stored even if it is not printed, because refuse(), sleepWhileElsewhere() and
// handleText() print it again, and it is reported when input ends.
void XoEdInputWait::prompt(const std::wstring& text) {
    m_prompt = text;
    if (!XoEdInputQueue::instance().answersSilently(m_document))
        xoutPrint(text);
}

void XoEdInputWait::refuse(const XoEdInputToken& token) {
    XoEdInputQueue::instance().reportMisuse(token.describe());
    xoutPrint(m_prompt);
}

// Loops until something answers the prompt. Input that is used up without an answer, such as a key
// or a transparent command, gives no event, and the next round begins.
XoEdEvent XoEdInputWait::next() {
    const XoApCurrentState own = XoApCurrentState::now();
    const XoFlagScope asking(m_isAsking);
    for (;;) {
        xoedHostLoop().pump();
        // Other documents may have changed the current state during the sleep, so the state from
        // the start of this call is put back before anything is handled.
        if (sleepWhileElsewhere())
            own.restore();
        // Taking a demand clears it, so it ends just one call.
        if (m_demand)
            return *std::exchange(m_demand, std::nullopt);
        std::optional<XoEdEvent> event;
        if (m_looksAgain > 0) {
            --m_looksAgain;
            event = moveTo(XoEdCursor::last(m_document), false);
        } else {
            using Cut = XoEdInputQueue::Cut;
            const Cut cut = m_rules.readsLine ? Cut::Line : m_rules.readsPoints ? Cut::Point : Cut::Item;
            m_item = XoEdInputQueue::instance().take(m_document, cut);
            event = handle();
        }
        // A point becomes the drawing's last point before the caller sees the event, so a
        // following "@" counts from it.
        if (event == XoEdEvent::Point)
            m_document->database()->spaces().setLastPoint(m_input.computedPoint());
        // If a cancel was demanded while the input was handled, the event is dropped and the next
        // round returns Cancel. A Modeless demand waits until the next call instead.
        if (event && m_demand != XoEdEvent::Cancel)
            return *event;
    }
}

// Returns whether it slept.
bool XoEdInputWait::sleepWhileElsewhere() {
    XoEdCommandThreads& threads = XoEdCommandThreads::instance();
    const auto isWanted = [this] {
        const XoApDocManager* const manager = xoapDocManager();
        const XoApDocument* const active = manager ? manager->activeDocument() : nullptr;
        return m_demand || !active || active == m_document;
    };
    const bool sleeps = !isWanted() && !threads.mustCancel();
    if (sleeps)
        threads.sleepUntil(isWanted);
    // Asked again because a cancel may be what ended the sleep. It replaces any other demand.
    // After a plain wake-up, the prompt is printed again.
    if (threads.mustCancel())
        m_demand = XoEdEvent::Cancel;
    else if (sleeps && !m_demand)
        xoutPrint(m_prompt);
    return sleeps;
}

std::optional<XoEdEvent> XoEdInputWait::moveTo(const XoGePoint3d& world, bool isResting, const XoEdInputToken* pick) {
    XoEdCursor::Look look;
    look.fillsPicks = m_rules.alwaysPicks;
    look.seesThroughViewports = m_rules.seesThroughViewports;
    look.snaps = m_rules.snaps;
    look.isResting = isResting;
    if (m_rules.ortho)
        look.orthoBase = m_rules.basePoint;
    look.plane = m_rules.plane;
    auto input = XoEdCursor::moveTo(m_document, world, look, m_hits, pick);
    // m_input keeps its old value here. The pick is refused at this point, so callers must not
    // refuse it again.
    if (!input) {
        if (pick)
            refuse(*pick);
        return {};
    }
    m_input = std::move(*input);
    // If snap, ortho or a monitor moved the point, m_given must follow, or givenMove() would
    // measure to the raw cursor. A point off the plane also marks the move as one in space.
    if (const XoGePoint3d& point = m_input.computedPoint(); !point.isEqualTo(world, XoGeContext::gTol.at(world))) {
        m_given.offset = point.asVector();
        m_given.isInSpace |= m_rules.plane && !m_rules.plane->isOn(point, XoGeContext::gTol.at(point));
    }
    return XoEdEvent::Move;
}

// An empty result means that the item was used up or ignored and the wait goes on. When there is
// no more input, Cancel is returned, as another round would find nothing either.
std::optional<XoEdEvent> XoEdInputWait::handle() {
    switch (m_item.kind) {
        case XoEdInputItem::Kind::None:
            xoedCommandRunner().inputEnded(m_document, m_prompt);
            return XoEdEvent::Cancel;
        case XoEdInputItem::Kind::Cancel:
            return XoEdEvent::Cancel;
        case XoEdInputItem::Kind::Empty:
            return XoEdEvent::Empty;
        case XoEdInputItem::Kind::Text:
            return handleText();
        case XoEdInputItem::Kind::Token:
            return handleToken(m_item.token);
        case XoEdInputItem::Kind::Point:
            return answerPoint(xoedUcsToWorld(m_item.point));
        case XoEdInputItem::Kind::Object:
            return m_rules.takesObjects ? std::optional(XoEdEvent::Objects) : std::nullopt;
    }
    return {};
}

// Keeps the move as it was given, before it is brought onto the plane, so that givenMove() can
// hand out the original.
XoGePoint3d XoEdInputWait::placeOf(const XoEdGivenMove& fromOrigin) {
    m_given = fromOrigin;
    return placeOn(m_rules.plane, m_rules.keepsToPlane, fromOrigin);
}

XoGePoint3d XoEdInputWait::cursorAt(const XoEdCursorPoint& point) {
    return placeOf({XoEdCursor::toWorld(point).asVector(),
                    XoGsViewState::current(m_document->database()).viewDirection(), !point.isOnUcsPlane});
}

// m_given counts from the origin; this makes it count from `from`. (7,5,0) seen from (2,1,0)
// becomes (5,4,0).
XoEdGivenMove XoEdInputWait::givenMove(const XoGePoint3d& from) const {
    XoEdGivenMove move = m_given;
    move.offset -= from.asVector();
    return move;
}

// Typed points and those from code are exact, so snap and ortho are off during the move and then
// restored. The result of moveTo() can be ignored, because it fails only for a pick.
std::optional<XoEdEvent> XoEdInputWait::answerPoint(const XoGePoint3d& world) {
    const bool snapped = std::exchange(m_rules.snaps, false), ortho = std::exchange(m_rules.ortho, false);
    moveTo(world, false);
    m_rules.snaps = snapped;
    m_rules.ortho = ortho;
    return XoEdEvent::Point;
}

std::optional<XoEdEvent> XoEdInputWait::handleText() {
    if (m_item.isEchoed)
        xoutPrint(m_item.text);
    // Only sent text has this meaning. If the user types the same word, it is handled like other
    // text.
    if (m_item.source == XoEdInputItem::Source::Sent && xoEqualNoCase(m_item.text, L"CANCELCMD"))
        return XoEdEvent::Cancel;  // Code sends this text to cancel the running command.
    // Must come before the test for transparent commands, so that a prompt for text can receive
    // the name of one.
    if (m_rules.readsText)
        return XoEdEvent::Text;
    if (xoedCommandRunner().isTransparentCommand(m_item.text)) {
        const std::wstring command = m_item.text;
        xoedCommandRunner().runTyped(command, true);
        xoutPrint(m_prompt);
        return {};
    }
    if (!m_rules.readsPoints || !m_document)
        return XoEdEvent::Text;
    const XoGePoint3d from = m_rules.basePoint.value_or(m_document->database()->spaces().lastPoint());
    const auto typed = xoedReadTypedPoint(m_item.text, xoedWorldToUcs(from), xoedElevation());
    // Text that is no point is not refused here. The caller can still read it as a keyword, or as
    // a distance with takeTextAsDistance().
    if (!typed)
        return XoEdEvent::Text;
    const XoGeVector3d world = xoedUcsToWorld(typed->point).asVector();
    // A point with z is taken as a place in space, without a direction. One without z is brought
    // to the plane along the UCS normal, not along the view as with the cursor.
    return answerPoint(placeOf(typed->hasZ ? XoEdGivenMove{world, {}, true} : XoEdGivenMove{world, ucsNormal()}));
}

// Reads the text of the last event as a distance from the base point towards the cursor: with base
// (0,0), cursor (3,4) and "10", the point is (6,8). With ortho on in a UCS equal to the world, it
// is (0,10). If it returns false, nothing has changed.
bool XoEdInputWait::takeTextAsDistance() {
    double distance = 0;
    const auto cursor = cursors().find(m_document);
    if (!m_rules.basePoint || cursor == cursors().end() || !xodbDisToF(m_item.text, -1, distance))
        return false;
    const XoGePoint3d base = *m_rules.basePoint, pointedAt = cursor->second.world;
    const bool isOrtho = m_rules.ortho && variable(L"ORTHOMODE") == 1;
    const XoGePoint3d towards = isOrtho ? toNearerAxis(pointedAt, base) : pointedAt;
    // With the cursor on the base point there is no direction, and a vector of no length can't be
    // normalized.
    if (towards.isEqualTo(base, XoGeContext::gTol.at(base)))
        return false;
    const XoGePoint3d point = base + (towards - base).normal() * distance;
    m_given = {point.asVector(), XoGsViewState::current(m_document->database()).viewDirection()};
    answerPoint(point);
    // next() does this only for events that it returns itself. This point arises outside its loop.
    m_document->database()->spaces().setLastPoint(m_input.computedPoint());
    return true;
}

std::optional<XoEdEvent> XoEdInputWait::handleToken(const XoEdInputToken& token) {
    using Kind = XoEdInputToken::Kind;
    // Probes come before the test for a document and before all rules, so they work at any prompt.
    if (token.kind == Kind::Probe) {
        token.look();
        return {};
    }
    if (!m_document) {  // Without a document, only text can be entered.
        refuse(token);
        return {};
    }
    switch (token.kind) {
        case Kind::Move:
        case Kind::Rest:
            return moveTo(cursorAt(token.point), token.kind == Kind::Rest);
        case Kind::Click:
        case Kind::Pick:
            if (!m_rules.takesPoints)
                break;
            // An empty result means a missed pick, which moveTo() has already refused; a break
            // here would report it twice.
            return moveTo(cursorAt(token.point), false, &token) ? std::optional(XoEdEvent::Point) : std::nullopt;
        case Kind::Window:
            if (!m_rules.takesWindows)
                break;
            return XoEdEvent::Window;
        case Kind::KeyDown:
        case Kind::KeyUp:
            xoedPressKey(m_document, token.code, token.kind == Kind::KeyDown);
            return {};
        case Kind::Tab:
            // The key is pressed and released even if the prompt has no use for Tab, and that is
            // not reported as misuse.
            xoedPressKey(m_document, kXoEdTabKey, true);
            xoedPressKey(m_document, kXoEdTabKey, false);
            return m_rules.takesTab ? std::optional(XoEdEvent::Tab) : std::nullopt;
        case Kind::Palette: {
            // A copy, because the change can ask for input, which replaces m_item.
            const XoEdInputToken change = token;
            if (XoEdInputQueue::instance().changeProperty(change.text, change.value))
                return {};
            break;
        }
        default:
            break;
    }
    // Every break above ends here: clicks and windows that the rules don't allow, a palette change
    // that was not accepted, and kinds without a case, such as Grip or Menu. The prompt then goes
    // on waiting.
    refuse(token);
    return {};
}
