/*
 * Runs point, angle and rectangle prompts on queued input and compares their result codes, their
 * values and the pictures of their drags. Client is the jig that the prompts call back to sample,
 * update and draw, and it owns a point prompt that refers to it in turn. The fixture starts a
 * prompt, queues the tokens and then lets the session run, so the result is read after the prompt
 * has ended. Further tests cover the layer of preview entities and the effect of the UCS and the
 * elevation on rectangles.
 */
#include "ui/prompts/jigs/DynamicPrompts.h"

#include "base/display/StreamVolo.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/InputWait.h"
#include "host/gi/DrawRecorder.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/jigs/Rectangle.h"
#include "util/documents/HostValues.h"

using Token = XoEdInputToken;

namespace {

// Draws a line from the origin to the cursor.
class Client : public ZelUiPrJigBase {
public:
    Client() : ZelUiPrJigBase(nullptr) {}
    int jigSampler(int32_t& isRefused) override { return isRefused = refuses, 0; }
    int jigUpdate() override { return ++updates; }
    int jigDraw(ZelStreamVolo& stream) override {
        XoGePoint3d point;
        stream.drawLineSegment({}, prompt.value(point));
        return 0;
    }
    bool refuses = false;
    int updates = 0;
    // Words before the underscore are typed by the user, and the word at the same place after it
    // is reported: "Rechts" gives "Right". The prompt is built after the base class, so it
    // receives the jig here.
    ZelUiPromptPointDynamic prompt{L"Place it", L"Links Rechts _ Left Right", this};
};

class DynamicPrompts : public AskingTest {
protected:
    int runWith(ZelUiPrompt& prompt, const std::vector<Token>& tokens) {
        begin([&] { return prompt.run(); });
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return result();
    }
};

bool isAt(const XoGePoint3d& point, const XoGePoint3d& expected) {
    return point.isEqualTo(expected, {1e-6, 1e-6});
}

}  // namespace

TEST_F(DynamicPrompts, PreviewFollowsCursor) {
    Client client;
    size_t drawn = 0;
    // The probe looks at the running drag, so it has to come before the click that ends it.
    EXPECT_EQ(runWith(client.prompt, {Token::move({0.0, 0.0, 0.0}), Token::move({3.0, 4.0, 0.0}), Token::probe([&] {
                                          drawn = XoEdRunningDrag::current()->picture->records().size();
                                      }),
                                      Token::click({5.0, 6.0, 0.0})}),
              PromptResult::Value);
    EXPECT_TRUE(isAt(client.prompt.point(), {5, 6, 0}));
    // Two moves and the click make three updates; the probe adds none.
    EXPECT_EQ(client.updates, 3);
    // One record after two moves shows that a new picture replaces the previous one.
    EXPECT_EQ(drawn, 1u);
}

TEST_F(DynamicPrompts, EnterAcceptsDefaultValueOrKeyword) {
    Client client;
    ZelUiPromptPointDynamic& prompt = client.prompt;
    XoGePoint3d point;
    prompt.setValue({1, 1, 0});
    // A value set beforehand is not a default: Enter gives Empty and leaves {1, 1, 0} in place,
    // not the cursor's position.
    EXPECT_EQ(runWith(prompt, {Token::move({3.0, 4.0, 0.0}), Token::enter()}), PromptResult::Empty);
    EXPECT_TRUE(isAt(prompt.value(point), {1, 1, 0}));
    prompt.setDefault({7, 8, 0}, L" <last>");
    EXPECT_EQ(runWith(prompt, {Token::enter()}), PromptResult::Value);
    EXPECT_TRUE(said(L"\nPlace it <last>: "));
    // After the default is accepted, value() returns it, while point() still holds the earlier {1,
    // 1, 0}.
    EXPECT_TRUE(isAt(prompt.value(point), {7, 8, 0}));
    EXPECT_TRUE(isAt(prompt.point(), {1, 1, 0}));
    // The default keyword takes precedence over the default point set above. Enter reports
    // "Close", the part before the bar.
    prompt.setDefaultKeyword(L"Close|C", L"");
    EXPECT_EQ(runWith(prompt, {Token::enter()}), PromptResult::Keyword);
    EXPECT_EQ(prompt.inputText, L"Close");
    EXPECT_EQ(runWith(prompt, {Token::typed(L"Rechts\n")}), PromptResult::Keyword);
    EXPECT_EQ(prompt.inputText, L"Right");

    begin([&] { return prompt.run(); });
    // Interrupting the wait from outside ends the prompt like a cancel.
    session().check([this] { XoEdInputWait::interrupt(document()); });
    run();
    EXPECT_EQ(result(), PromptResult::Cancelled);
}

TEST_F(DynamicPrompts, AnglesAreMeasuredFromZeroDirection) {
    Client client;
    ZelUiPromptAngleDynamic prompt(L"Rotation", {}, &client);
    prompt.setFixedBasePoint({10, 0, 0});
    // The click lies straight above the base point, which is 90 degrees from the X axis.
    EXPECT_EQ(runWith(prompt, {Token::click({10.0, 5.0, 0.0})}), PromptResult::Value);
    EXPECT_NEAR(prompt.angle(), std::numbers::pi / 2, 1e-9);
    // Only the direction's X and Y count, and (1, 1) lies at 45 degrees. The same click at 90
    // degrees therefore measures 90 - 45 = 45.
    prompt.setZeroDirection({1, 1, 3}, true);  // seen from above at 45 degrees
    EXPECT_EQ(runWith(prompt, {Token::click({10.0, 5.0, 0.0})}), PromptResult::Value);
    EXPECT_NEAR(prompt.angle(), std::numbers::pi / 4, 1e-9);
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    // The prompt must leave the current UCS as it was, here the identity.
    EXPECT_TRUE(ucs.isEqualTo({}));
    prompt.setDefault(1, L" <1>");
    EXPECT_EQ(runWith(prompt, {Token::enter()}), PromptResult::Value);
    EXPECT_EQ(prompt.value(), 1);
}

TEST_F(DynamicPrompts, PreviewMovesToVisibleLayer) {
    const XoDbObjectId current = database()->header().id(XoDbSetting::CurrentLayer);
    XoDbObjectId shown;
    {
        // The block closes the table and the layer before the preview entity is created. The
        // current layer is off from here on.
        const XoDbOpened<XoDbSymbolTable> layers(database()->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
        auto* const added = new XoDbLayerTableRecord;
        added->setName(L"Shown");
        layers->add(added, shown);
        added->close();
        const XoDbOpened<XoDbLayerTableRecord> layer(current, XoDb::OpenMode::ForWrite);
        layer->setOff(true);
    }
    ZelUiEntityForPromptDynamic* preview = nullptr;
    Client client;
    preview = new ZelUiEntityForPromptDynamic(client);
    preview->setDatabaseDefaults();
    EXPECT_EQ(preview->layerId(), current);
    moveToShownLayer(*preview);
    EXPECT_EQ(preview->layerId(), shown);
    // A second call changes nothing, because the entity is already on a visible layer.
    moveToShownLayer(*preview);
    EXPECT_EQ(preview->layerId(), shown);
    // The preview was never added to the database, so the test has to free it.
    delete preview;
}

TEST_F(DynamicPrompts, RectanglesAreInUcsPlane) {
    XoGeMatrix3d ucs;
    // The X axis of this UCS is the world's Y axis, and its Y axis is the world's negative X axis.
    // The typed point 10,5 thus becomes (5 - 5, 5 + 10) = (0, 15), and the elevation adds Z = 3.
    ucs.setCoordSystem({5, 5, 0}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1});
    xoedSetCurrentUCS(ucs);
    database()->setHeaderValue(L"MODELELEVATION", Zelu::toBuffer(3.0));
    const XoGePoint3d expected[] = {{5, 5, 3}, {0, 15, 3}, {5, 15, 3}, {0, 5, 3}};
    // The result starts with the lower left and the upper right corner in the UCS, whichever was
    // typed first. In the last input the second point equals the first, so it is refused and asked
    // for again.
    for (const wchar_t* typed : {L"0,0 10,5 ", L"10,5 0,0 ", L"0,0 0,0 10,5 "}) {
        ZelUiPromptRectangle rectangle;
        EXPECT_EQ(askWith([&] { return rectangle.run(); }, typed), PromptResult::Value);
        ASSERT_EQ(rectangle.result.length(), 4);
        for (size_t i = 0; i < 4; ++i)
            EXPECT_TRUE(isAt(rectangle.result[i], expected[i])) << i;
    }

    ZelUiPromptRectangle rectangle(L"From", L"To");
    rectangle.keywords.addKeyword(L"All", L"All");
    std::vector<size_t> pictures;
    const Token look = Token::probe([&] { pictures.push_back(XoEdRunningDrag::current()->picture->records().size()); });
    EXPECT_EQ(runWith(rectangle, {Token::click({1.0, 1.0}), Token::move({2.0, 2.0}), look, Token::move({3.0, 4.0}),
                                  look, Token::cancel()}),
              PromptResult::Cancelled);
    // Each look finds a single record, so the rectangle of the first move is gone when the second
    // is drawn.
    EXPECT_EQ(pictures, (std::vector<size_t>{1, 1}));
    EXPECT_TRUE(rectangle.result.isEmpty());
    const std::wstring text = output();
    EXPECT_NE(text.find(L"\nFrom [All]: "), std::wstring::npos);
    // The keyword is offered for the first corner but not for the second.
    EXPECT_NE(text.find(L"\nTo: "), std::wstring::npos);
}
