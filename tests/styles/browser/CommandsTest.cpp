/*
 * Checks the browser's commands for adding, importing and applying styles. The fixture opens a
 * second drawing with the masks M1 to M3, and the tests bring these into the current drawing,
 * which starts without them. They then compare ids, printed text, document locks and the effect of
 * U. Commands are executed directly or, through a check placed between typed inputs, in the middle
 * of another command.
 */
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "system/process/Faults.h"
#include "tests/styles/browser/BrowserTest.h"
#include "util/selection/Pickfirst.h"

namespace {

class StyleCommands : public BrowserTest {
protected:
    XoDbObjectId foreignMask(const wchar_t* name) {
        return ZelDbMaskBlockDefDictionary(m_other->database()).idOf(name);
    }
    XoDbObjectId ownMask(const wchar_t* name) { return ZelDbMaskBlockDefDictionary(database()).idOf(name); }
    static XoDbObjectId styleOf(XoDbObjectId entity) { return XoDbOpened<ZelDbEntity>(entity)->styleId(); }
    // Counts how often the unlocked document was locked for writing under the name.
    size_t locksNamed(std::wstring_view name) {
        // The name is compared right behind the numbers, so callers pass it with a leading space,
        // as in " Import Styles".
        return std::ranges::count_if(events(), [&](const std::wstring& line) {
            return line.starts_with(L"lockModeChanged") && line.ends_with(L" 2 4 4" + std::wstring(name));
        });
    }

    XoApDocument* m_other = openOtherDrawing({L"M1", L"M2", L"M3"});
};

TEST_F(StyleCommands, AddingImportsTheStyleAndStartsDrawingWithIt) {
    addMaskDefinition(database(), L"Earlier");
    const ZelDiStyle& style = *masks().currentlyOpenedFiles().styleFiles().at(0)->objectStyles().at(0);
    session().type(L"LINE\n");
    // Runs while LINE is still active. The point typed afterwards must go to the mask command that
    // the style starts, which places one mask with M1.
    session().check([&] { EXPECT_EQ(masks().getAddingCommand()->execute(style.styleId()), ErrorStatus::Ok); });
    run(L"5,5\n\n");

    EXPECT_TRUE(said(L"\"M1\" was imported from " + std::wstring(m_other->fileName())));
    const XoDbObjectIdArray placed = Zel::objectsOfClass(database(), ZelDbMaskBlockRef::desc());
    ASSERT_EQ(placed.size(), 1u);
    EXPECT_EQ(styleOf(placed.front()), ownMask(L"M1"));
    EXPECT_TRUE(masks().isApplicable(placed.front()));
    // The style is in the drawing by now, so importing it again changes nothing and says so.
    // Adding takes a single style and refuses a list, even one with a single id.
    EXPECT_EQ(masks().getImportingCommand()->execute(style.styleId()), ErrorStatus::AlreadyInState);
    EXPECT_EQ(masks().getAddingCommand()->execute(XoDbObjectIdArray{style.styleId()}), ErrorStatus::NotDone);
}

TEST_F(StyleCommands, AddingSetsTheStyleOnTheObjectThatIsBeingCreated) {
    addMaskDefinition(database(), L"Earlier");
    EXPECT_EQ(manager().workingContext(), nullptr);
    session().type(L"ZelMaskAdd\n0,0\n");
    session().check([&] {
        EXPECT_EQ(manager().workingContext(), &masks());
        // The command has placed its first mask with the style Earlier by now. The new style must
        // affect the mask still being created and leave the finished one alone.
        EXPECT_EQ(masks().getAddingCommand()->execute(foreignMask(L"M2")), ErrorStatus::Ok);
    });
    run(L"5,5\n\n");
    const XoDbObjectIdArray placed = Zel::objectsOfClass(database(), ZelDbMaskBlockRef::desc());
    ASSERT_EQ(placed.size(), 2u);
    EXPECT_EQ(styleOf(placed[0]), ownMask(L"Earlier"));
    EXPECT_EQ(styleOf(placed[1]), ownMask(L"M2"));

    idleAfter();  // without a listener the notification waits
    manager().addReactor(&m_log);
    idleAfter();
    // A second idle moment must not repeat the notification.
    idleAfter();
    EXPECT_EQ(m_log.take(), Names{L"working"});
}

TEST_F(StyleCommands, ImportOfSeveralIsOneLockAndOneUndoStep) {
    // The name differs from M2 in case alone. The import must treat it as taken and keep this
    // definition.
    const XoDbObjectId taken = addMaskDefinition(database(), L"m2");
    const auto import = masks().getImportingCommand();
    EXPECT_EQ(import->execute(XoDbObjectIdArray{}), ErrorStatus::InvalidInput);
    EXPECT_EQ(import->execute(XoDbObjectId()), ErrorStatus::NullObjectId);
    // If the document cannot be locked, the command passes on the error and imports nothing.
    XoFaults::arm(XoFaultyCall::LockDocument, toNumber(ErrorStatus::LockFailed));
    EXPECT_EQ(import->execute(foreignMask(L"M1")), ErrorStatus::LockFailed);
    EXPECT_TRUE(ownMask(L"M1").isNull());

    events();
    // A null id within a list is skipped, whereas a null id on its own is an error.
    EXPECT_EQ(import->execute({foreignMask(L"M1"), XoDbObjectId(), foreignMask(L"M2"), foreignMask(L"M3")}),
              ErrorStatus::Ok);
    EXPECT_EQ(locksNamed(L" Import Styles"), 1u);
    EXPECT_EQ(ownMask(L"M2"), taken);
    EXPECT_FALSE(ownMask(L"M1").isNull() || ownMask(L"M3").isNull());
    run(L"U\n");
    EXPECT_TRUE(ownMask(L"M1").isNull() && ownMask(L"M3").isNull());
}

TEST_F(StyleCommands, ImportedStylesKeepTheirRealSizes) {
    database()->header().set(XoDbSetting::InsertionUnits, XoDbUnits::Millimetres);  // the other drawing is in inches
    ASSERT_EQ(masks().getImportingCommand()->execute(foreignMask(L"M1")), ErrorStatus::Ok);
    const auto areaOf = [](XoDbObjectId mask) { return XoDbOpened<ZelDbMaskBlockDef>(mask)->profile()->area(); };
    // Lengths grow by 25.4 from inches to millimetres, and areas by its square: 0.5 becomes
    // 322.58.
    EXPECT_NEAR(areaOf(ownMask(L"M1")), 25.4 * 25.4 * areaOf(foreignMask(L"M1")), 1e-9);
}

TEST_F(StyleCommands, ApplyingSkipsLockedLayersAndOtherClasses) {
    const auto apply = masks().getApplyingCommand();
    // Has to come before the first definition is added, while the drawing has no mask dictionary
    // yet.
    EXPECT_EQ(apply->execute(foreignMask(L"M2")), ErrorStatus::NoDictionary);
    const XoDbObjectId earlier = addMaskDefinition(database(), L"Earlier");
    XoDbObjectIdArray selected;
    for (int i = 0; i < 11; ++i) {
        auto mask = std::make_unique<ZelDbMaskBlockRef>();
        mask->setStyleId(earlier);
        selected.append(append(std::move(mask)));
    }
    moveToLockedLayer(selected[3]);
    moveToLockedLayer(selected[7]);
    selected.append(append(std::make_unique<ZelDbPolygon>()));
    Zelu::setPickfirstIds(selected);
    const auto countWith = [&](XoDbObjectId style) {
        return std::ranges::count_if(selected, [&](XoDbObjectId id) { return styleOf(id) == style; });
    };

    // Discards what was printed and logged so far, so that the checks below see the apply command
    // alone.
    output(), events();
    EXPECT_EQ(apply->execute(foreignMask(L"M1")), ErrorStatus::Ok);
    // Of the 11 masks, 2 are on the locked layer. The polygon is selected too, but must not get a
    // mask style.
    EXPECT_EQ(countWith(ownMask(L"M1")), 9);
    EXPECT_EQ(locksNamed(L" Apply Style"), 1u);
    const std::wstring printed = output();
    EXPECT_TRUE(printed.starts_with(L"Apply Style\n"));
    EXPECT_TRUE(printed.ends_with(L".\n2 objects are on locked or hidden layers.\n")) << xoToUtf8(printed);
    run(L"U\n");
    EXPECT_EQ(countWith(earlier), 11);
    EXPECT_EQ(apply->execute(XoDbObjectIdArray{earlier}), ErrorStatus::NotApplicable);
}

}  // namespace
