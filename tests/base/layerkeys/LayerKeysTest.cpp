/*
 * Applies layer keys to a line and checks which layer comes out: the layer of a style record, the
 * key itself where no record fits, or the name that a callback supplies. Tests add the style
 * themselves, since the lookup without one is a case of its own. The last test turns to the
 * drawing setup, which is made on request, once for a database, and has to keep the values written
 * to it.
 */
#include "base/layerkeys/LayerKeys.h"

#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/SymbolTables.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

class LayerKeys : public BaseTest {
protected:
    void addStandardStyle() {
        ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), m_database);
        auto* style = new ZelDbLayerKeyStyle;
        style->setRecords({{L"WALL", L"A-Wall", XoCmColor::ofIndex(1), L"", 50, L"", {}}});
        ASSERT_EQ(styles.add(L"Standard", style), ErrorStatus::Ok);
        style->close();
    }
    std::wstring layerOf(const wchar_t* key) {
        XoDbLine line({0, 0, 0}, {1, 0, 0});
        line.setDatabaseDefaults(m_database);
        EXPECT_EQ(Zel::applyLayerKey(line, key, m_database), ErrorStatus::Ok);
        return line.layer();
    }
};

TEST_F(LayerKeys, ApplyTheLayerOfTheStyleWithItsProperties) {
    EXPECT_EQ(layerOf(L"WALL"), L"WALL");  // without a style
    addStandardStyle();
    // The key is matched without regard to case; DOOR has no record and serves as the layer name
    // itself.
    EXPECT_EQ(layerOf(L"wall"), L"A-Wall");
    EXPECT_EQ(layerOf(L"DOOR"), L"DOOR");
    // The test adds no such layer: applying the key made it, with the record's colour 1 and
    // lineweight 50.
    const XoDbOpened<XoDbLayerTableRecord> layer(xodbLayerId(*m_database, L"A-Wall"));
    EXPECT_EQ(layer->color().colorIndex(), 1);
    EXPECT_EQ(layer->lineweight(), 50);
}

TEST_F(LayerKeys, CallbackCanRenameTheLayer) {
    addStandardStyle();
    Zel::setResolveLayerKeyCallback([](XoDbDatabase*, ZelImpLayerKeyStyle*, const ZelLayerKeyRecord& record,
                                       ZelRmCString& layer, const ZelLayerOverrides*) {
        layer = record.layer + L"-New";
        return true;
    });
    EXPECT_EQ(layerOf(L"WALL"), L"A-Wall-New");
    // The callback is global and would otherwise rename layers in later tests.
    Zel::setResolveLayerKeyCallback(nullptr);
}

TEST_F(LayerKeys, DrawingSetupIsMadeOnceAndKeepsItsValues) {
    EXPECT_TRUE(Zel::setupId(m_database).isNull());
    EXPECT_EQ(Zel::setupValues(m_database).linearUnit, zelBaseUnitCode(m_database));
    const XoDbObjectId id = Zel::setupId(m_database, true);
    EXPECT_EQ(Zel::setupId(m_database, true), id);
    // Making the setup doesn't count as a change of the drawing.
    EXPECT_FALSE(m_database->isModified());
    ZelDwgSetupValues values = Zel::setupValues(m_database);
    values.linearUnit = Zel::kMetre;
    values.area = {Zel::kSquareFoot, 1, L"sq ft"};
    XoDbOpened<ZelDbDwgSetup>(id, XoDb::OpenMode::ForWrite)->setValues(values);
    const std::unique_ptr<XoRxObject> copy(XoDbOpened<ZelDbDwgSetup>(id)->clone());
    EXPECT_EQ(static_cast<ZelDbDwgSetup&>(*copy).values(), values);
    ZelRmCString suffix;
    // One square metre is about 10.7639 square feet, so 2 give 21.5278.
    EXPECT_NEAR(XoDbOpened<ZelDbDwgSetup>(id)->convertArea(2, &suffix), 21.5278, 1e-4);
    EXPECT_EQ(suffix, L"sq ft");
}

}  // namespace
