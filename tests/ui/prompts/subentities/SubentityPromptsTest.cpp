/*
 * Tests picking parts of objects, from resolving overlapping graphics to highlighting and
 * filtering. Frame and Pile generate display items whose markers identify the parts: Frame has
 * four separate sides, Pile draws lines on top of each other. The fixture puts two frames and a
 * line into the drawing, and its pick method runs a prompt on queued clicks. Highlighting is read
 * back from the entities, during the prompt by probes and afterwards directly.
 */
#include "base/display/DisplayItems.h"
#include "base/display/StreamVolo.h"
#include "base/entity/MassElem.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/subentities/OverlappingGraphics.h"
#include "ui/prompts/subentities/PrSubentityNameHighlight.h"

using Token = XoEdInputToken;
using Volo::ErrorStatus;

// A square with sides of length 10. Each side is a component: markers 1 (below), 2 (right), 3 (above), 4 (left).
class Frame : public ZelDbMassElem {
    XO_CLASS(Frame)
public:
    void displayItems(const ZelDbDispRep&, ZelDispItems& items) const override {
        const XoGePoint3d corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}};
        // Each item copies its two corners, because it can be drawn after this method and its
        // array are gone. The coordinates are relative to the object's location, so the frame
        // placed at X = 20 reaches from 20 to 30.
        for (int i = 0; i < 4; ++i)
            items.push_back(std::make_unique<ZelDispItem>(
                id(), L"Side", i + 1,
                [from = corners[i], to = corners[i + 1]](ZelStreamVolo& stream) { stream.drawLineSegment(from, to); }));
    }
};
XO_CLASS_BODY_NAMED(Frame, L"Frame", L"ZelDbMassElem", xorxMake<Frame>, 0, L"FRAME", nullptr)

// Draws the same line once for each marker.
class Pile : public ZelDbMassElem {
    XO_CLASS(Pile)
public:
    void displayItems(const ZelDbDispRep&, ZelDispItems& items) const override {
        const auto draw = [](ZelStreamVolo& stream) { stream.drawLineSegment({0, 0, 0}, {10, 0, 0}); };
        for (const int64_t marker : markers)
            if (kind)
                items.push_back(std::make_unique<ZelDispItemTyped>(id(), L"Outline", marker, kind, draw));
            else
                items.push_back(std::make_unique<ZelDispItem>(id(), L"Outline", marker, draw));
    }
    // Static, so that a test can change what a pile already in the drawing generates. A kind of 0
    // makes plain items, other values make typed ones.
    static inline std::vector<int64_t> markers;
    static inline int32_t kind = 0;
};
XO_CLASS_BODY_NAMED(Pile, L"Pile", L"ZelDbMassElem", xorxMake<Pile>, 0, L"PILE", nullptr)

namespace {

class SubentityPrompts : public AskingTest {
protected:
    // The classes have to be registered before objects of them are created. Zooming comes last, so
    // that the clicks fall on objects within the view.
    SubentityPrompts() {
        Frame::rxInit();
        Pile::rxInit();
        frame = xoedAddToCurrentSpace(std::make_unique<Frame>());
        auto made = std::make_unique<Frame>();
        made->setLocation({20, 0, 0});
        other = xoedAddToCurrentSpace(std::move(made));
        line = xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(0, 20, 0), XoGePoint3d(30, 20, 0)));
        run(L"ZOOM Extents\n");
        output();
    }
    int pick(ZelUiPrSubentity& prompt, const std::vector<Token>& tokens) {
        begin([&] { return prompt.go(); });
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return result();
    }
    // Returns the numbers of the highlighted sides, and "0" if the whole object is highlighted.
    static std::string highlighted(XoDbObjectId id) {
        std::string sides;
        const XoDbOpened<XoDbEntity> entity(id);
        for (int64_t i = 1; i <= 4; ++i)
            if (entity->isHighlighted({XoDbSubentId::kEdge, i}))
                sides += std::to_string(i);
        return entity->isHighlighted({}) ? sides + "0" : sides;
    }

    // The first two hit sides 1 and 2 of the left frame and the third hits side 1 of the right
    // one. The point {5, 5} lies inside the left frame, away from its sides.
    const Token below = Token::click({5, 0}), right = Token::click({10, 5}), ofOther = Token::click({25, 0}),
                nowhere = Token::click({5, 5}), onLine = Token::click({15, 20});
    XoDbObjectId frame, other, line;
};

}  // namespace

TEST_F(SubentityPrompts, OverlapIsResolvedToAComponent) {
    ZelStreamDisplayResolveOverlappingGraphics stream(database());
    EXPECT_EQ(stream.hitComponentIndex(), -1);
    // The ray has to be set before the entities are streamed. It passes through the upper side at
    // Y = 10 and misses the right side at X = 30 by 1. Marker 3 is the third item, which gives the
    // index 2.
    stream.setPickRay({29, 10, 5}, {0, 0, -1});  // nearest to the upper side of the right frame
    for (const XoDbObjectId id : {frame, other})
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get());
    EXPECT_EQ(stream.hitOwner(), other);
    EXPECT_EQ(stream.hitComponentIndex(), 2);
}

TEST_F(SubentityPrompts, PickingPartAgainRemovesIt) {
    ZelUiPrSubentity prompt(L"Pick sides", L"Fertig _ Done");
    prompt.setMultiplePicks(true);
    const Token look = Token::probe([&] { EXPECT_EQ(highlighted(frame), "2"); });
    // The first click adds side 1, the second adds side 2 and the third removes side 1 again. The
    // side of the other frame is refused, and the click into the empty middle changes nothing, so
    // side 2 is left.
    EXPECT_EQ(pick(prompt, {below, right, below, ofOther, nowhere, look, Token::enter()}), PromptResult::Value);
    ASSERT_EQ(prompt.markerCount(), 1);
    EXPECT_EQ(prompt.markerAt(0), 2);
    EXPECT_TRUE(prompt.pickPointAt(0).isEqualTo({10, 5, 0}));
    EXPECT_EQ(prompt.subentIdAt(0), (XoDbSubentId{XoDbSubentId::kEdge, 2}));
    EXPECT_EQ(prompt.firstSelectedId(), frame);
    EXPECT_TRUE(said(L"must belong to the same object"));
    EXPECT_EQ(highlighted(frame), "");
    EXPECT_EQ(highlighted(other), "");

    // Side 2 is still held from the previous run, so picking side 1 makes two.
    EXPECT_EQ(pick(prompt, {below, Token::typed(L"Fertig\n")}), PromptResult::Keyword);
    EXPECT_EQ(prompt.inputText, L"Done");
    EXPECT_EQ(highlighted(frame), "12") << "they stay highlighted for the next run";
    EXPECT_EQ(pick(prompt, {Token::enter()}), PromptResult::Value);
    EXPECT_EQ(prompt.markerCount(), 2);
    // Enter accepted the sides of earlier runs. In this run nothing was picked, although the count
    // is 2.
    EXPECT_FALSE(prompt.hasPicked());
    EXPECT_EQ(highlighted(frame), "");
}

TEST_F(SubentityPrompts, EmptyAnswerNeedsPermissionOrObject) {
    ZelUiPrSubentity prompt(L"Pick a side");
    // Enter alone doesn't end the prompt here, so the cancel is needed.
    EXPECT_EQ(pick(prompt, {Token::enter(), Token::cancel()}), PromptResult::Cancelled);
    prompt.setNullAllowed(true);
    EXPECT_EQ(pick(prompt, {Token::enter()}), PromptResult::Empty);
    EXPECT_EQ(prompt.setObjectId(other), ErrorStatus::Ok);
    // Once an object is set, a different one is refused.
    EXPECT_EQ(prompt.setObjectId(frame), ErrorStatus::InvalidInput);
    // With an object known, Enter counts as a value and no longer as an empty answer, though no
    // part has been picked.
    EXPECT_EQ(pick(prompt, {Token::enter()}), PromptResult::Value);
    EXPECT_TRUE(prompt.firstSelectedId().isNull());
    // The first click hits the left frame, which isn't the object that was set, so only the second
    // counts.
    EXPECT_EQ(pick(prompt, {below, ofOther}), PromptResult::Value);
    EXPECT_EQ(prompt.markerCount(), 1);
}

TEST_F(SubentityPrompts, FiltersApplyToTheirClasses) {
    struct Checker : ZelUiSubentityChecker {
        bool isValid(XoDbObjectId, const XoGePoint3d&, int64_t marker) override { return marker != 1; }
    };
    struct Filter : ZelUiSubentitySSGetFilter {
        Filter() : ZelUiSubentitySSGetFilter(std::make_unique<Checker>()) {}
        XoRxClass* filteredClass() const override { return Frame::desc(); }
        // Highlights side 3 in place of the side under the cursor. The object is read from the
        // path before the path is emptied, and the empty path keeps the hovered side from being
        // highlighted too. The object and markers are handed back so that the highlighting can be
        // removed when the cursor leaves.
        bool rolloverFilter(const XoDbFullSubentPath&, XoDbFullSubentPath& highlight, XoDbObjectId& object,
                            XoArray<int64_t>& markers) override {
            object = highlight.entityId();
            markers = {3};
            XoDbOpened<ZelDbEntity>(object)->highlightParts(markers, true);
            highlight = {};
            return true;
        }
    };
    ZelUiPrSubentityNameHighlight prompt(L"Pick a side");
    EXPECT_EQ(pick(prompt, {right, Token::cancel()}), PromptResult::Cancelled) << "no class is allowed";
    ZelUiPrSubentityNameHighlight frames(L"Pick a side");
    frames.addAllowedClass(Frame::desc());
    frames.setClassName(Frame::desc(), L"frames");
    EXPECT_EQ(frames.addSubentityFilter(nullptr), ErrorStatus::NullHandle);
    // The prompt takes over this filter. The second one handles the same class and is refused, so
    // it stays with the caller and can be a local object.
    EXPECT_EQ(frames.addSubentityFilter(new Filter), ErrorStatus::Ok);
    Filter second;
    EXPECT_EQ(frames.addSubentityFilter(&second), ErrorStatus::DuplicateKey);

    // Connects the prompt to the document's input for the hover events. It is removed again below,
    // while the prompt still exists.
    addSSgetFilterInputContextReactor(document(), &frames);
    const Token overFrame = Token::probe([&] { EXPECT_EQ(highlighted(frame), "3"); });
    const Token overLine = Token::probe([&] { EXPECT_EQ(highlighted(frame) + highlighted(line), ""); });
    // Hovering over side 2 shows side 3, and moving to the line clears it. The click on the line
    // is refused because of its class and the one on side 1 by the checker, so side 2 is the
    // answer.
    EXPECT_EQ(pick(frames, {Token::move({10, 5}), overFrame, Token::move({15, 20}), overLine, onLine, below, right}),
              PromptResult::Value);
    removeSSgetFilterInputContextReactor(document(), &frames);
    EXPECT_EQ(frames.markerAt(0), 2);
    EXPECT_TRUE(said(L"Only objects of these kinds can be picked: frames."));
    // Empty paths name no object; the call merely has to return.
    frames.rolloverFilter({}, *std::make_unique<XoDbFullSubentPath>());
}

TEST_F(SubentityPrompts, OverlappingPickReturnsLastDrawnComponent) {
    const XoDbObjectId pile = xoedAddToCurrentSpace(std::make_unique<Pile>());
    // Where overlaps are resolved, the result is 20, the higher marker, even if it was drawn first
    // or the picked marker 7 doesn't exist. A single item and the kind 5 keep the picked marker.
    const struct {
        const char* name;
        std::vector<int64_t> drawn;
        int32_t kind;
        int64_t picked, meant;
    } cases[] = {
        {"two of the same name", {10, 20}, 0, 10, 20},
        {"drawn against their markers", {20, 10}, 0, 10, 20},
        {"one alone", {10}, 0, 10, 10},
        {"a kind that never overlaps", {10, 20}, 5, 10, 10},
        {"another kind", {10, 20}, 3, 10, 20},
        {"no such marker", {10, 20}, 0, 7, 20},
    };
    for (const auto& c : cases) {
        // The items depend on these two values, so they are set before the context is made from
        // the object.
        Pile::markers = c.drawn;
        Pile::kind = c.kind;
        const XoDbOpened<ZelDbEntity> opened(pile);
        const ZelMarkerContext context(*opened);
        XoArray<int64_t> markers{c.picked};
        ZelUiPrSubentity::resolveOverlappingPick(pile, {5, 0, 0}, context, markers);
        EXPECT_EQ(markers, XoArray<int64_t>{c.meant}) << c.name;
    }
}
