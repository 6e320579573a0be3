/*
 * Follows layer keys from the key file to the drawing. The fixture writes a key file, points the
 * drawing at it and draws a polygon, whose layer then tells which style and overrides are in
 * force. A replaced key file is expected to count only after the drawing is opened anew, so the
 * tests call reopen in between. The last test compares the cached lists of standards with the
 * drawing's own data after undo and redo.
 */
#include <chrono>
#include <filesystem>

#include "app/services/EntityLayer.h"
#include "base/data/Access.h"
#include "host/db/entities/Lines.h"
#include "host/ed/UiContext.h"
#include "layers/keys/LayerKeyAPI.h"
#include "layers/keys/SetupChange.h"
#include "layers/manager/DatabaseData.h"
#include "layers/manager/Services.h"
#include "system/files/Path.h"
#include "tests/layers/LayersTest.h"

namespace {

constexpr const wchar_t* kFile = L"C:\\keys.dwg";

class Keys : public LayersTest {
protected:
    // Writes a key file whose style "Standard" names the standard LS. Each one is a minute newer than the last.
    void writeKeyFile(const wchar_t* polygonLayer, bool overridesOn = true, wchar_t delimiter = L'-') {
        XoDbDatabase drawing({.withoutDocument = true});
        Zel::setupId(&drawing, true);
        XoZelUkLayerStandardsList standards(&drawing);
        addOfficeStandard(standards, L"LS", delimiter);
        standards.saveToDatabase();
        auto* const style = new ZelDbLayerKeyStyle;
        style->setLayerStandard(L"LS");
        style->setOverridesOn(overridesOn);
        // The keys differ in what overrides can do: POLYGON allows Minor and Status, DOOR allows
        // none, and FREE allows Status but has a layer name that does not follow the standard.
        style->setRecords({{L"POLYGON", polygonLayer, XoCmColor::ofIndex(1), L"Dashed", -3, L"", {L"Minor", L"Status"}},
                           {L"DOOR", L"A-DOOR", {}, L"", -3, L"", {}},
                           {L"FREE", L"Anything", {}, L"", -3, L"", {L"Status"}}});
        ZelDict(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), &drawing).add(L"Standard", style);
        style->close();
        ASSERT_EQ(drawing.saveAs(kFile), ErrorStatus::Ok);
        const std::string path = XoPath::real(kFile);
        // The import depends on the file being newer than the one imported before. Files written
        // in quick succession could share a time, so the first gets one minute more, the second
        // two, and so on.
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::minutes(++m_age));
    }

    void useKeyFile() { Zel::storeSetupValue(database(), &ZelDwgSetupValues::layerKeyFile, ZelRmCString(kFile)); }

    // Drawing through the command also brings in the key file where an import is due. The last
    // entity of model space is taken to be the polygon just drawn.
    std::wstring layerOfNewPolygon() {
        run(L"ZelPolygonAdd\n0,0\n9,0\n9,9\nClose\n");
        XoDbObjectIdArray entities;
        Zel::blockEntityIds(database()->modelSpaceId(), entities);
        return entities.isEmpty() ? std::wstring() : XoDbOpened<XoDbEntity>(entities.back())->layer();
    }

    static XoEdMenuItemState menu() { return xoedMenuItemState(L"GPLV.ZELID_OverridesOnOff"); }

private:
    int m_age = 0;
};

TEST_F(Keys, OverridesChangeTheLayersOfKeysThatAllowThem) {
    writeKeyFile(L"A-WALL");
    useKeyFile();
    EXPECT_EQ(layerOfNewPolygon(), L"A-WALL");
    EXPECT_EQ(layers(), L"A-WALL 1 Dashed");
    const ZelLayerKeyAPI keys(database());
    const struct {
        const wchar_t *minor, *status, *layer;
    } cases[] = {{L"FULL", L"N", L"A-WALL-FULL-N"}, {L"TOOLONG", L"-N", L"A-WALL-N"}, {L"", L"N", L"A-WALL-N"}};
    // TOOLONG exceeds the four characters of Minor, and the name is then built without that part.
    // A status of N or -N gives the same name, because the delimiter is added where it is missing.
    for (const auto& c : cases) {
        command([&] {
            keys.setLayerKeyOverride(L"Standard", L"minor", c.minor);
            keys.setLayerKeyOverride(L"Standard", L"status", c.status);
        });
        EXPECT_EQ(layerOfNewPolygon(), c.layer);
    }
    XoString stored;
    keys.layerKeyOverride(L"Standard", L"Status", stored);
    EXPECT_EQ(stored, L"-N");
    ZelRmCString name;
    // The status override is still set here, yet DOOR allows none, Anything cannot be split by the
    // standard, and NONE has no record and comes back as the layer name. getLayerName makes no
    // layer, whereas getLayer below does.
    for (const auto& [key, expected] : {std::pair(L"door", L"A-DOOR"), {L"FREE", L"Anything"}, {L"NONE", L"NONE"}}) {
        EXPECT_EQ(keys.getLayerName(key, name), ErrorStatus::Ok);
        EXPECT_EQ(name, expected);
        EXPECT_TRUE(xodbLayerId(*database(), expected).isNull());
    }
    EXPECT_EQ(keys.getLayer(L"DOOR", name), ErrorStatus::Ok);
    EXPECT_FALSE(xodbLayerId(*database(), L"A-DOOR").isNull());

    XoDbLine line({0, 0, 0}, {1, 0, 0});
    line.setDatabaseDefaults(database());
    // The values belong to the four descriptive fields in order. Minor has no override at this
    // point, so PART is used, while the status E loses to the stored -N.
    Zelu::setEntityLayer(&line, L"Standard", L"POLYGON", {L"", L"", L"PART", L"E"});
    EXPECT_EQ(line.layer(), L"A-WALL-PART-N") << "the style's own override wins";

    command([&] {
        ZelLayerKeyAPI::OpenedStyle style;
        ASSERT_EQ(keys.openCurrentStyle(style), ErrorStatus::Ok);
        std::vector<ZelLayerKeyRecord> records = style->records();
        records.front().fields.clear();
        style->upgradeOpen();
        EXPECT_EQ(style->setRecords(records), ErrorStatus::Ok);
    });
    EXPECT_EQ(layerOfNewPolygon(), L"A-WALL") << "the key no longer allows overrides";
    // The first U takes back the polygon, the second the change of the record.
    run(L"U\nU\n");
    EXPECT_EQ(layerOfNewPolygon(), L"A-WALL-N");

    bool isOn = true;
    // This call turns the overrides off, so the next polygon is on A-WALL instead of A-WALL-N. The
    // menu is Enabled in that state, and Greyed once there is no current style.
    EXPECT_EQ(keys.overridesOn(isOn, true), ErrorStatus::Ok);
    EXPECT_EQ(menu(), XoEdMenuItemState::Enabled);
    EXPECT_EQ(layerOfNewPolygon(), L"A-WALL");
    EXPECT_EQ(keys.setCurrentStyle(L"None"), ErrorStatus::KeyNotFound);
    keys.clearCurrentStyle();
    EXPECT_EQ(menu(), XoEdMenuItemState::Greyed);

    XoZelUkLayerStandardsList standards;
    // The style still names LS, so a plain removal is refused, while the true below forces it. The
    // name is found in spite of its case.
    EXPECT_FALSE(standards.remove(L"ls"));
    EXPECT_TRUE(said(ZelLayerText::kStandardInUse));
    EXPECT_TRUE(standards.removeAt(0, true));

    session().newDocument();
    writeKeyFile(L"A.WALL", true, L'.');
    useKeyFile();
    ZelLayerKeyAPI(database()).setLayerKeyOverride(L"Standard", L"Status", L"N");
    EXPECT_EQ(layerOfNewPolygon(), L"A.WALL.N");
}

TEST_F(Keys, AChangedKeyFileIsImportedOncePerOpening) {
    useKeyFile();
    EXPECT_EQ(ZelLayerKeyAPI(database()).ensureLayerKeyStyle(nullptr, nullptr, true), ErrorStatus::FileNotFound);
    Zel::writeWholeFile(kFile, L"This is no drawing.");
    EXPECT_EQ(layerOfNewPolygon(), L"POLYGON");
    EXPECT_EQ(Zel::setupValues(database()).layerKeyFileTime, 0) << "a failed import is tried again";

    writeKeyFile(L"A-ONES", false);
    reopen();
    run(L"ZOOM E\n");
    EXPECT_EQ(menu(), XoEdMenuItemState::Enabled) << "the menu shows the style that the file will bring";
    EXPECT_EQ(layerOfNewPolygon(), L"A-ONES");
    writeKeyFile(L"A-TWOS");
    EXPECT_EQ(layerOfNewPolygon(), L"A-ONES");
    reopen();
    run(L"ZelPolygonAdd 50,0\n\x03");
    EXPECT_EQ(layerOfNewPolygon(), L"A-TWOS") << "after a cancelled command";
    run(L"U\n");
    EXPECT_EQ(layerOfNewPolygon(), L"A-TWOS") << "U took back only the polygon";

    ZelLayerKeyAPI(database()).setLayerKeyOverride(L"Standard", L"Status", L"N");
    reopen();
    EXPECT_EQ(layerOfNewPolygon(), L"A-TWOS-N") << "an unchanged file leaves the style alone";
    writeKeyFile(L"A-NEWS");
    reopen();
    EXPECT_EQ(layerOfNewPolygon(), L"A-NEWS-N") << "a newer file keeps the user's overrides";
    Zel::storeSetupValue(database(), &ZelDwgSetupValues::autoImport, false);
    writeKeyFile(L"A-LAST");
    reopen();
    EXPECT_EQ(layerOfNewPolygon(), L"A-NEWS-N");
    // The style <default> gives POLYGON the layer A-POLY, as the table in KeyFileTest.cpp does,
    // and the user's status still applies.
    Zel::storeSetupValue(database(), &ZelDwgSetupValues::layerKeyStyle, ZelRmCString(L"<default>"));
    EXPECT_EQ(layerOfNewPolygon(), L"A-POLY-N");
}

TEST_F(Keys, CachedListsFollowUndoAndRedo) {
    // Reads the standards anew from the drawing and compares their bytes with both caches, since
    // an equal count alone could hide stale content.
    const auto expectCount = [&](int count) {
        const XoZelUkLayerStandardsList fresh;
        EXPECT_EQ(fresh.getCount(), count);
        EXPECT_EQ(Zel::archiveBytes(*XoZelUkLayerStandardsList::cachedFor(database())), Zel::archiveBytes(fresh));
        EXPECT_EQ(Zel::archiveBytes(*ZelLMgrServices::instance()->dataFor(database())->standardsList()),
                  Zel::archiveBytes(fresh));
    };
    run(L"LAYER Make A\n\n");
    expectCount(1);
    command([&] {
        XoZelUkLayerStandardsList& cached = *XoZelUkLayerStandardsList::cachedFor(database());
        addOfficeStandard(cached);
        EXPECT_EQ(cached.saveToDatabase(), ErrorStatus::Ok);
    });
    expectCount(2);
    for (const auto& [typed, count] :
         {std::pair(L"U\n", 1), {L"U\n", 1}, {L"REDO\n", 1}, {L"REDO\n", 2}, {L"U\nU\n", 1}}) {
        run(typed);
        expectCount(count);  // the standard that LAYER imported by itself is no part of its undo step
    }
    EXPECT_EQ(layerOfNewPolygon(), L"A-POLY");
}

}  // namespace
