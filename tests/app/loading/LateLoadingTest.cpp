// The module is loaded or reloaded while drawings are open.
#include "base/anchors/CurveAnchor.h"
#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/rx/DynamicLinker.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

// Loads the core module into a session that already has open drawings, or unloads it and loads it
// again in the middle of some work. Each test then checks a result that depends on the module
// catching up with the state it finds: a notice about the version, a size written back to a file,
// or a position on a trimmed curve.
constexpr const wchar_t* kModule = L"ZelCore.qpo";
using LateLoading = HostTest;

}  // namespace

TEST_F(LateLoading, ShowsVersionNoticeOfDrawingOpenedEarlier) {
    const std::wstring path = session().home() + L"/older.dwg";
    {
        XoDbDatabase drawing({.withoutDocument = true});
        const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(&drawing, true), XoDb::OpenMode::ForWrite);
        ZelDwgSetupValues values = setup->values();
        values.versionCode = 7;
        setup->setValues(values);
        ASSERT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    ASSERT_NE(session().openDocument(path.c_str()), nullptr);
    ASSERT_EQ(session().load(kModule), ErrorStatus::Ok);
    const auto& dialogs = XoUiScript::instance().transcript();
    // The drawing was open before the module was loaded, and there must still be exactly one
    // notice.
    ASSERT_EQ(dialogs.size(), 1u);
    EXPECT_NE(dialogs[0].find(L"PreviousVersionOpen"), std::wstring::npos);
}

TEST_F(LateLoading, ReferenceEditKeepsSizesWhenModuleIsReloaded) {
    constexpr int kInches = 31, kMillimetres = 25;
    const std::wstring path = session().home() + L"/inches.dwg";
    {
        XoDbDatabase drawing({.withoutDocument = true});
        drawing.header().set(XoDbSetting::InsertionUnits, kInches);
        auto box = std::make_unique<ZelDbMassElem>();
        box->setSize(20, 20, 20);
        ASSERT_EQ(Zel::appendToCurrentSpace(std::move(box), nullptr, &drawing), ErrorStatus::Ok);
        ASSERT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    const auto widthIn = [](XoDbDatabase* drawing) {
        // Takes the first mass element of the drawing, so the drawing must contain one.
        return XoDbOpened<ZelDbMassElem>(Zel::objectsOfClass(drawing, ZelDbMassElem::desc()).at(0))->width();
    };
    ASSERT_EQ(session().load(kModule), ErrorStatus::Ok);
    database()->header().set(XoDbSetting::InsertionUnits, kMillimetres);
    // The box is 20 inches wide, which is 20 * 25.4 = 508 in this millimetre drawing. The pick
    // point at 254 is half of that.
    run(L"XATTACH " + path + L"\n0,0\nREFEDIT 254,0\n\n");
    EXPECT_NEAR(widthIn(database()), 508, 1e-9);

    // The edit is still open while the module is replaced. Saving the reference must nevertheless
    // convert back: 508 / 25.4 = 20.
    ASSERT_EQ(xorxDynamicLinker()->unloadModule(kModule), ErrorStatus::Ok);
    ASSERT_EQ(session().load(kModule), ErrorStatus::Ok);
    run(L"REFCLOSE S\n");
    // The database is created without default contents, because reading the file fills it.
    XoDbDatabase saved({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(saved.readDwgFile(path.c_str()), ErrorStatus::Ok);
    EXPECT_NEAR(widthIn(&saved), 20, 1e-9);
}

TEST_F(LateLoading, AnchoredObjectStaysInPlaceWhenItsCurveIsTrimmedAfterReloading) {
    ASSERT_EQ(session().load(kModule), ErrorStatus::Ok);
    run(L"LINE 0,0 100,0 \n");
    XoDbObjectIdArray lines;
    Zel::blockEntityIds(database()->modelSpaceId(), lines);
    auto anchor = std::make_unique<ZelDbCurveAnchor>();
    anchor->setHostId(lines.at(0));
    // The middle of the box is to lie 30 from the start of the line, at x = 30.
    anchor->setPositionAlongCurve({ZelDbCurveAnchor::kMiddle, 30, ZelDbCurveAnchor::kStart});
    auto box = std::make_unique<ZelDbMassElem>();
    box->setSize(2, 2, 2);
    ASSERT_EQ(box->setAnchor(std::move(anchor)), ErrorStatus::Ok);
    XoDbObjectId id;
    ASSERT_EQ(Zel::appendToCurrentSpace(std::move(box), &id), ErrorStatus::Ok);

    ASSERT_EQ(xorxDynamicLinker()->unloadModule(kModule), ErrorStatus::Ok);
    ASSERT_EQ(session().load(kModule), ErrorStatus::Ok);
    // The new line at x = 10 is the cutting edge, and the pick at 5,0 removes the part from 0 to
    // 10. The curve then starts at 10, so the box stays at x = 30 only if its distance drops from
    // 30 to 20.
    run(L"LINE 10,-10 10,30 \nTRIM 10,28 \n5,0 \n");
    const XoDbOpened<ZelDbMassElem> trimmed(id);
    EXPECT_NEAR(trimmed->location().x, 30, 1e-9);
    EXPECT_NEAR(ZelOpenedAnchor<ZelDbCurveAnchor>(*trimmed)->positionAlongCurve().distance, 20, 1e-9);
}
