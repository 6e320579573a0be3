/*
 * Handles the input that arrives at idle. takeAtIdle takes one item from the queue: it returns
 * text and typed Enter to its caller, and carries out tokens such as clicks, windows and keys on
 * the current document itself. Clicks first try the grips and then select objects, which go into
 * both the pickfirst set and the grip set. xoedStartInput creates the shared `input` object and
 * registers its members, and xoedEndInput detaches the source and the grips before it destroys
 * them.
 */
#include "host/ed/input/IdleInput.h"

#include "host/ap/DocumentManager.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/UiContext.h"
#include "host/ed/WinMsg.h"
#include "host/ed/commands/Constraint.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/commands/Isolate.h"
#include "host/ed/input/CommandInput.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/selection/GripEdit.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/ViewState.h"
#include "system/process/Output.h"

namespace {

using Token = XoEdInputToken;

// Keeps the selections of nested commands apart.
class CommandWatch : public XoEdCommandStackReactor {
public:
    void commandWillStart(XoEdCommand*) override { XoEdSelectionSets::instance().commandStarts(xoapCurrentDocument()); }
    void commandEnded(XoEdCommand*) override { XoEdSelectionSets::instance().commandEnds(xoapCurrentDocument()); }
};

// xoedStartInput hands out the addresses of all three members, so the object lives on the heap,
// where it doesn't move.
struct Input {
    XoEdIdleInput source;
    CommandWatch watch;
    XoEdPlainGrips plainGrips;
};
std::unique_ptr<Input> input;

// The cursor moves first, and then the grips react to the same place. The hits are not needed
// here.
void hover(XoApDocument& document, const XoGePoint3d& world, bool isResting) {
    XoEdCursor::Look look;
    look.fillsPicks = true;
    look.isResting = isResting;
    std::vector<XoGsHit> hits;
    XoEdCursor::moveTo(&document, world, look, hits);
    XoEdGrips::instance().hover(document, world);
}

// Without gripped objects this returns false before it moves the cursor, and click then goes on to
// select an object.
bool clickGrip(XoApDocument& document, XoDbObjectId object, const XoGePoint3d& world, bool isAdding) {
    if (XoEdSelectionSets::instance().gripped(&document).empty())
        return false;
    hover(document, world, false);  // The drag starts at this position of the cursor.
    return XoEdGrips::instance().click(document, object, world, isAdding);
}

void replaceSelection(const XoApDocument& document, const std::vector<XoEdSelected>& members) {
    XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    // The same members become both the pickfirst set and the grip set. The number for the message
    // is read back from the set, so it tells what the set really holds.
    sets.setFirst(&document, members, members);
    xoedGuide(xoFormat(L"%d selected.", sets.pickfirst(&document).size()));
}

// Adds the objects to the pickfirst set and to the grip set.
void addToSelection(const XoApDocument& document, const std::vector<XoEdSelected>& added) {
    // Works on a copy and hands it over at the end. insert reports whether an ID is new, so old
    // members keep their order and duplicates are dropped: A, B plus B, C, C gives A, B, C.
    std::vector<XoEdSelected> members = XoEdSelectionSets::instance().pickfirst(&document);
    std::unordered_set<XoDbObjectId> known;
    for (const XoEdSelected& member : members)
        known.insert(member.entity);
    for (const XoEdSelected& member : added) {
        if (known.insert(member.entity).second)
            members.push_back(member);
    }
    replaceSelection(document, members);
}

// An entity inside a block counts as its outermost block reference. So several hits can give the
// same entity more than once, which addToSelection sorts out.
std::vector<XoEdSelected> topLevel(const std::vector<XoGsHit>& hits, XoEdSelected::How how) {
    std::vector<XoEdSelected> members;
    for (const XoGsHit& hit : hits) {
        members.emplace_back();
        members.back().entity = hit.topEntity();
        members.back().how = how;
        members.back().point = hit.point;
        members.back().marker = hit.marker;
    }
    return members;
}

// Returns false if the token names an object that is not at its point.
bool click(XoApDocument& document, const Token& token) {
    // Grips come first, because they lie on objects that are selected already. Only if no grip
    // takes the click is the object under the cursor added to the selection.
    const XoGePoint3d world = XoEdCursor::toWorld(token.point);
    const XoDbObjectId wanted = token.objects.empty() ? XoDbObjectId() : token.objects.front();
    if (clickGrip(document, wanted, world, false))
        return true;
    XoEdCursor::Look look;
    look.fillsPicks = true;
    std::vector<XoGsHit> hits;
    // The token is passed along so that the object it names can be checked against what lies at
    // the point. On false the selection hasn't changed, and takeAtIdle reports the token.
    if (!XoEdCursor::moveTo(&document, world, look, hits, &token))
        return false;
    // A click on empty space is still a valid click: it keeps the selection and returns true.
    if (hits.empty())
        xoedGuide(kXoEdMissedPick);
    else
        addToSelection(document, topLevel({hits.front()}, XoEdSelected::How::Pick));
    return true;
}

void selectWindow(XoApDocument& document, const Token& token) {
    const XoGePoint3d from = XoEdCursor::toWorld(token.point), to = XoEdCursor::toWorld(token.second);
    // The direction is judged as it appears on the screen, because the view can be turned against
    // the world axes. A window drawn from x = 10 to x = 4 is a crossing one; with equal x it is an
    // ordinary window.
    const XoGeMatrix3d display = XoGsViewState::current(document.database()).worldToDisplay();
    const bool crossing = (display * to).x < (display * from).x;
    const XoGsPickEngine engine(currentSpaceId(document.database()));
    addToSelection(document, topLevel(engine.window(from, to, crossing),
                                      crossing ? XoEdSelected::How::Crossing : XoEdSelected::How::Window));
}

// Returns false if the token can't be carried out, and takeAtIdle then reports it as misused.
bool carryOut(XoApDocument& document, const Token& token) {
    switch (token.kind) {
        case Token::Kind::Move:
        case Token::Kind::Rest:
            hover(document, XoEdCursor::toWorld(token.point), token.kind == Token::Kind::Rest);
            return true;
        case Token::Kind::Click:
        case Token::Kind::Pick:
            return click(document, token);
        case Token::Kind::Window:
            selectWindow(document, token);
            return true;
        case Token::Kind::Grip:
            // A grip token must name an object, because front needs a list that isn't empty.
            return clickGrip(document, token.objects.front(), XoEdCursor::toWorld(token.point), token.isAdding);
        case Token::Kind::KeyDown:
        case Token::Kind::KeyUp:
            xoedPressKey(&document, token.code, token.kind == Token::Kind::KeyDown);
            return true;
        case Token::Kind::Tab:
            // Tab is sent as a full key stroke, down and then up, so the key doesn't stay pressed.
            xoedPressKey(&document, kXoEdTabKey, true);
            xoedPressKey(&document, kXoEdTabKey, false);
            return true;
        case Token::Kind::RightClick:
            XoEdOpenMenu::open(&document);
            return true;
        case Token::Kind::Menu:
            return XoEdOpenMenu::pick(token.code, token.text);
        // All objects are checked before the selection is replaced, so one that is erased, not an
        // entity or located elsewhere leaves the old selection as it was. isErased comes first,
        // before the class of the object is asked for.
        case Token::Kind::Select: {
            std::vector<XoEdSelected> members;
            for (const XoDbObjectId id : token.objects) {
                if (id.isErased() || !id.runtimeClass()->isDerivedFrom(XoDbEntity::desc()) ||
                    XoEdSelectionSets::isElsewhere(id))
                    return false;
                members.emplace_back();
                members.back().entity = id;
            }
            replaceSelection(document, members);
            return true;
        }
        case Token::Kind::Palette:
            return XoEdInputQueue::instance().changeProperty(token.text, token.value);
        default:
            return false;
    }
}

}  // namespace

// Each call takes one item. Whatever is handled completely in here returns Done with an empty
// text, so the caller has no command to run.
XoIdleInput XoEdIdleInput::takeAtIdle(XoApDocument* current) {
    XoEdInputQueue& queue = XoEdInputQueue::instance();
    const XoEdInputItem item = queue.take(current);
    switch (item.kind) {
        case XoEdInputItem::Kind::None:
            XoEdInputWait::inputEnded();
            return {};
        case XoEdInputItem::Kind::Text:
            if (item.isEchoed)
                xoutPrint(L"\nCommand: " + item.text);
            return {XoIdleInput::Item, item.text, item.source == XoEdInputItem::Source::Typed};
        case XoEdInputItem::Kind::Empty:  // In sent text, an empty item is only the rest of a line.
            return {item.source == XoEdInputItem::Source::Typed ? XoIdleInput::Enter : XoIdleInput::Done, {}};
        case XoEdInputItem::Kind::Cancel:
            // A cancel at idle clears the selection and leaves the grips. Without a document there
            // is nothing to clear.
            if (current) {
                XoEdSelectionSets::instance().clear(*current);
                XoEdGrips::instance().leave();
            }
            break;
        case XoEdInputItem::Kind::Token:
            // A probe works without a document. Other tokens need one, and without it they are
            // reported just like tokens that fail.
            if (item.token.kind == Token::Kind::Probe)
                item.token.look();
            else if (!current || !carryOut(*current, item.token))
                queue.reportMisuse(item.token.describe());
            break;
        default:
            break;
    }
    return {XoIdleInput::Done, {}};
}

void XoEdIdleInput::sendText(XoApDocument& document, std::wstring_view text, bool echo) {
    XoEdInputQueue::instance().sendText(&document, text, echo);
}
bool XoEdIdleInput::hasPending(const XoApDocument& document) const {
    return XoEdInputQueue::instance().hasSentText(&document);
}
bool XoEdIdleInput::waits(const XoApDocument& document) const {
    return XoEdInputQueue::instance().isQuestionWaiting(&document);
}
void XoEdIdleInput::interrupt(XoApDocument& document) {
    XoEdInputWait::interrupt(&document);
}
void XoEdIdleInput::cancelWaiting(XoApDocument& document) {
    XoEdInputWait::cancel(&document);
}

void XoEdIdleInput::quiescent(XoApDocument& document) {
    document.inputPointManager()->notifyContext([](XoEdInputContextReactor& reactor) { reactor.beginQuiescent(); });
}

// Drops what is held under the address of this document, since a later document could get the same
// address.
void XoEdIdleInput::documentGone(const XoApDocument& document) {
    XoEdInputQueue::instance().forget(&document);
    XoEdSelectionSets::instance().forget(&document);
    XoEdCursor::forget(&document);
    XoEdGrips::instance().leave();
}

int XoEdIdleInput::runWithAnswers(const std::vector<std::wstring>& items) {
    XoResbufPtr list;
    // Built from back to front, so each new node can point to the rest: for A and B, first B is
    // made and then A, which points to B. The tail must be released before `list` takes the new
    // node, or the assignment would free nodes that are still linked. `list` owns the chain until
    // the command has returned, and without items it is null.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        XoResbufPtr value(xoutNewRb(XoRb::Text));
        value->text = *item;
        value->next = list.release();
        list = std::move(value);
    }
    return xoedCmdS(list.get());
}

void xoedStartInput() {
    XoEdInputQueue::instance().clear();
    // Must exist before the lines below, which register the addresses of its members.
    input = std::make_unique<Input>();
    xoedSetInputSource(&input->source);
    xoedSetPickfirstKeeper(&XoEdSelectionSets::instance());
    XoEdCommandStack* const stack = xoedCommandStack();
    stack->addReactor(&input->watch);
    XoDbEntity::desc()->addExtension(XoEdGripProvider::desc(), &input->plainGrips);
    xoedAddHostCommands(*stack, {xoedDrawCommands, xoedEditCommands, xoedCutCommands, xoedReferenceCommands,
                                 xoedViewCommands, xoedFileCommands, xoedUndoCommands, xoedIsolateCommands});
    xoedAddApplicationService();
}

void xoedAddLateCommands() {
    xoedAddHostCommands(*xoedCommandStack(), {xoedConstraintCommands});
}

// The source and the grips are unregistered before reset destroys them, so neither registration is
// left pointing to a destroyed object.
void xoedEndInput() {
    xoedRemoveApplicationService();
    XoDbEntity::desc()->removeExtension(XoEdGripProvider::desc());
    xoedSetInputSource(nullptr);
    xoedSetPickfirstKeeper(nullptr);
    XoEdInputQueue::instance().clear();
    input.reset();
}
