#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Group.h"
#include "tests/tools/drafting/DraftingTest.h"

// A line that can't be moved, like an object whose module is missing.
class FixedLine : public XoDbLine {
    XO_CLASS(FixedLine)
public:
    ErrorStatus subTransformBy(const XoGeMatrix3d&) override { return ErrorStatus::NotApplicable; }
};
XO_CLASS_BODY(FixedLine, XoDbLine, xorxMake<FixedLine>)

namespace {

class ArrangingTest : public DraftingTest {
protected:
    XoDbObjectId square(int left) {
        const std::string from = std::to_string(left), to = std::to_string(left + 10);
        return draw("closed " + from + ",0 " + to + ",0 " + to + ",10 " + from + ",10");
    }

    // Returns the left edge of each object in the UCS, in the order of their creation.
    static std::vector<double> leftEdges() {
        std::vector<double> edges;
        for (const XoDbObjectId id : entitiesOf())
            if (const auto polyline = read<XoDbPolyline>(id))
                edges.push_back(std::round(xoedWorldToUcs(polyline->worldPointAt(0)).x * 1e4) / 1e4);
        return edges;
    }

    XoDbObjectId addGroup(const wchar_t* name, const XoDbObjectIdArray& members) {
        auto* const group = new XoDbGroup;
        XoDbObjectId id;
        EXPECT_EQ(write<XoDbDictionary>(groupsId())->add(name, group, id), ErrorStatus::Ok);
        group->append(members);
        group->close();
        return id;
    }

    // Returns the number of members of each group, in the order of their creation.
    std::vector<int> groupSizes() {
        std::vector<int> sizes;
        const auto groups = read<XoDbDictionary>(groupsId());
        const std::unique_ptr<XoDbDictionaryIterator> entry(groups->newIterator());
        for (; !entry->done(); entry->next())
            sizes.push_back(read<XoDbGroup>(entry->objectId())->members().length());
        return sizes;
    }
    XoDbObjectId groupsId() { return database()->dictionaryId(XoDbHostDictionary::Groups); }

    // "~x,y" moves the cursor; all other words are typed.
    void act(const std::wstring& words) {
        std::wistringstream stream(words);
        for (std::wstring word; stream >> word;) {
            if (double x = 0, y = 0; std::swscanf(word.c_str(), L"~%lf,%lf", &x, &y) == 2)
                session().feed(Token::move({x, y}));
            else
                session().feed(word == L"esc" ? Token::cancel() : Token::typed(word == L"/" ? L"\n" : word + L"\n"));
        }
        run();
    }
};

}  // namespace

TEST_F(ArrangingTest, CommandsPlaceObjectsTheSameInPlanAndElevation) {
    const std::wstring array = L"ZelLineworkArray / 0,0 0,100 ", reposition = L"ZelRepositionFrom / 0,0 0,100 ";
    const struct {
        const char* name;
        std::vector<int> squares;
        std::wstring input;
        std::vector<double> expected;
    } cases[] = {
        {"array by offset", {20}, array + L"Offset Pick 25 75,50", {20, 45, 70, 95}},
        {"array by clear distance, spacing remembered", {20}, array + L"Clear 75,50", {20, 55, 90}},
        {"array to the other side with a typed spacing", {20}, array + L"Offset ~-5,0 30 -65,0", {20, -10, -40}},
        {"array by count before any move", {20}, array + L"Enter 3", {20, -10, -40}},
        {"array with spacing 0", {20}, array + L"0 90,0", {20, 20}},
        {"array cancelled after a tiny spacing", {20}, array + L"Pick 1e-9 ~900,0 esc", {20}},
        {"array without a direction", {20}, L"ZelLineworkArray / 0,0 0,0", {20}},
        {"space evenly", {85, 0, 25}, L"ZelLineworkSpaceEvenly / 100,0 0,0", {70, 20, 45}},
        {"equal centres keep their order", {0, 0}, L"ZelLineworkSpaceEvenly / 0,0 90,0", {25, 55}},
        {"center", {0, 25, 85}, L"ZelLineworkCenter / 0,0 100,0", {2.5, 27.5, 87.5}},
        {"reposition by a typed offset", {20}, reposition + L"40,0 25", {35}},
        {"reposition on the other side", {-30}, reposition + L"-40,0 25", {-45}},
        {"reposition by two points", {20}, reposition + L"40,0 0,7 25,7", {35}},
        {"reposition by two points on the other side", {-30}, reposition + L"-40,0 0,7 -25,7", {-45}},
        {"reposition cancelled", {20}, reposition + L"40,0 0,7 esc", {20}},
    };
    for (const XoGeMatrix3d& frame : {XoGeMatrix3d(), XoGeMatrix3d::rotation(std::numbers::pi / 2, {1, 0, 0})}) {
        useFrame(frame);
        for (const auto& c : cases) {
            for (const int left : c.squares)
                square(left);
            session().feed(Token::select(entitiesOf()));
            act(c.input);
            EXPECT_EQ(leftEdges(), c.expected) << c.name;
            eraseAll();
        }
    }
}

TEST_F(ArrangingTest, TheReferenceLineMustBeAStraightEdgeAndEndlessLinesAreNotMeasured) {
    const XoDbObjectId box = square(0), endless = add(std::make_unique<XoDbXline>());
    write<XoDbXline>(endless)->setBasePoint({0, -70, 0});
    draw("circle 10,80,1 -10,80,1");
    draw("open 0,40 100,40");
    on({box}, L"ZelLineworkCenter 10,80 ");
    EXPECT_TRUE(said(L"Nothing was selected"));
    on({endless}, L"ZelLineworkCenter 50,40 60,3 20,-8 ");
    EXPECT_TRUE(read<XoDbXline>(endless)->basePoint().isEqualTo({0, -70, 0}));
    on({box, endless}, L"ZelLineworkSpaceEvenly 50,40 60,3 20,-8 ");
    EXPECT_EQ(leftEdges(), std::vector<double>{35});
}

TEST_F(ArrangingTest, ObjectsOnLockedLayersAreReportedAndTakeNoPlace) {
    const XoDbObjectId locked = square(0);
    square(20);
    lock(locked);
    on(entitiesOf(), L"ZelLineworkSpaceEvenly \n0,0 100,0 ");
    EXPECT_EQ(leftEdges(), (std::vector<double>{0, 45}));
    EXPECT_TRUE(said(L"locked layer"));
}

TEST_F(ArrangingTest, ArrayMakesOneNewGroupForEachCopy) {
    const XoDbObjectIdArray members{square(0), square(20)};
    addGroup(L"Pair", members);
    on(members, L"ZelLineworkArray \n0,0 0,100 Enter 3 ");
    const XoDbObjectIdArray all = entitiesOf();
    ASSERT_EQ(all.length(), 6);
    for (size_t first = 0; first < all.size(); first += 2) {
        const XoDbObjectIdArray reactors = read(all[first])->persistentReactors();
        ASSERT_EQ(reactors.length(), 1);
        EXPECT_EQ(read<XoDbGroup>(reactors[0])->members(), XoDbObjectIdArray({all[first], all[first + 1]}));
        EXPECT_EQ(read<XoDbGroup>(reactors[0])->isAnonymous(), first > 0);
    }
}

TEST_F(ArrangingTest, ArrayLeavesNoEmptyGroups) {
    FixedLine::rxInit();
    const auto addFixed = [&] { return add(std::make_unique<FixedLine>()); };
    addGroup(L"Mixed", {square(0), addFixed()});
    addGroup(L"Fixed", {addFixed()});
    const std::vector<int> before = groupSizes();
    on(entitiesOf(), L"ZelLineworkArray \n0,0 0,100 Enter 3 ");
    EXPECT_EQ(groupSizes(), (std::vector<int>{2, 1, 1, 1}));
    run(L"U ");
    EXPECT_EQ(groupSizes(), before);

    session().feed(Token::select(entitiesOf()));
    session().type(L"ZelLineworkArray \n0,0 0,100 Enter 5 ");
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(groupSizes(), before);
}

TEST_F(ArrangingTest, ArrayRefusesTooManyCopies) {
    const XoDbObjectId box = square(20);
    for (const wchar_t* many : {L"Enter 1000000000 ", L"Pick 1e-6 900,0 "}) {
        on({box}, std::wstring(L"ZelLineworkArray \n0,0 0,100 ") + many);
        EXPECT_EQ(entitiesOf(), XoDbObjectIdArray{box}) << many;
        EXPECT_TRUE(said(L"Out of range")) << many;
    }
}

TEST_F(ArrangingTest, ConstructionLinesAndCirclesFollowTheDrag) {
    const XoDbObjectId block = addBlock(L"Edge");
    draw("open 0,0 100,0", block);
    addReference(block);
    draw("circle 10,60,1 -10,60,1");
    const struct {
        const char* name;
        const wchar_t* input;
        const wchar_t* expected;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"dragged", L"30,0 50,20 esc", L"line 30,20"},
        {"typed", L"30,0 ~50,-20 7 esc", L"line 30,-7"},
        {"typed before the cursor has moved", L"30,0 7 esc", L"line 30,7"},
        {"cancelled", L"30,0 esc", L""},
        {"two points", L"/ 0,30 0,40 esc", L"line 0,30"},
        {"two equal points", L"/ 0,30 0,30", L""},
        {"nothing under the cursor", L"50,30", L"", L"There is nothing at this point."},
        {"a wider circle", L"10,60 16,60 esc", L"circle 16"},
        {"past the centre", L"10,60 ~5,60 30 esc", L"circle 10"},
        {"a cancelled circle asks again", L"10,60 esc 30,0 30,5 esc", L"line 30,5"},
    };
    for (const auto& c : cases) {
        act(std::wstring(L"ZelConstructionLine ") + c.input);
        std::wstring made;
        const XoDbObjectIdArray all = entitiesOf();
        for (size_t i = 2; i < all.size(); ++i) {
            if (const auto line = read<XoDbXline>(all[i]))
                made += xoFormat(L"line %g,%g", line->basePoint().x, line->basePoint().y);
            else
                made += xoFormat(L"circle %g", read<XoDbCircle>(all[i])->radius());
            EXPECT_NE(read(all[i])->layer().find(L"XLIN"), std::wstring::npos);
            write(all[i])->erase();
        }
        EXPECT_EQ(made, c.expected) << c.name;
        EXPECT_EQ(said(c.message ? c.message : L"nothing"), c.message != nullptr) << c.name;
    }
}

TEST_F(ArrangingTest, TheNearestEdgeCountsInBlocksAndOutside) {
    const XoDbObjectId block = addBlock(L"Edge");
    draw("open 0,0 100,0", block);
    addReference(block);
    draw("open 0,0.2 100,0.2");
    draw("circle 35,-5.3,1 25,-5.3,1");
    run(L"UCS Origin 0,0,50 ");  // The cursor is as high as the UCS.
    for (const double y : {0.0, 0.2}) {
        act(L"ZelConstructionLine " + xoFormat(L"30,%g 50,20 esc", y));
        EXPECT_NEAR(read<XoDbXline>(entitiesOf().back())->basePoint().y, 20, 1e-9);
        act(L"ZelConstructionLine " + xoFormat(L"30,%g 5 esc", y));
        EXPECT_NEAR(read<XoDbXline>(entitiesOf().back())->basePoint().y, y + 5, 1e-9);
        run(L"U\nU\n");
    }
}

TEST_F(ArrangingTest, EscKeepsNoneOfTheCopies) {
    const XoDbObjectId box = square(20);
    session().feed(Token::select({box}));
    session().type(L"ZelLineworkArray \n0,0 0,100 Enter 5 ");
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(entitiesOf(), XoDbObjectIdArray{box});
    EXPECT_TRUE(said(L"None of the copies was kept."));
}
