// The contents of resources/support/LayerKeys.dwg. After changing them, write the file again by running this test
// program with --gtest_also_run_disabled_tests --gtest_filter=KeyFile.DISABLED_Write
#include "base/units/DwgSetup.h"
#include "layers/keys/LayerKeyAPI.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardAudit.h"
#include "system/process/Settings.h"
#include "tests/layers/LayersTest.h"

namespace {

constexpr const wchar_t* kStandard = L"Office";

// A row that ends early gets an empty linetype and the lineweight -3. HIDDEN is the only row with
// a linetype and WIDE the only one with another lineweight.
constexpr struct {
    const wchar_t *key, *layer;
    int color;
    const wchar_t* linetype = L"";
    int32_t lineweight = -3;
} kKeys[] = {
    {L"WALL", L"A-WALL", 2},
    {L"SPACE", L"A-AREA", 3},
    {L"MEMBER", L"S-MEMB", 1},
    {L"MASSELEM", L"A-MASS", 5},
    {L"POLYGON", L"A-POLY", 4},
    {L"LAYOUTGRID", L"A-GRID", 8},
    {L"LAYOUTCURVE", L"A-GRID-CURV", 8},
    {L"GRIDVOLUME", L"A-GRID-VOLM", 8},
    {L"MVBLOCK", L"A-BLOK", 7},
    {L"MASKBLOCK", L"A-MASK", 6},
    {L"ENTREF", L"A-EREF", 9},
    {L"ELEV", L"A-ELEV", 7},
    {L"SECTION", L"A-SECT", 7},
    {L"XLINE", L"A-ANNO-XLIN", 9},
    {L"HIDDEN", L"A-ANNO-HIDN", 8, L"Hidden"},
    {L"WIDE", L"A-ANNO-WIDE", 7, L"", 50},
    {L"DIMLINE", L"A-ANNO-DIMS", 1},
};

// Indexed by descriptive field in the order of the rules in fillKeyFile: Discipline, Major, Minor,
// Status. Codes after the first field include the delimiter, so A-GRID-CURV consists of A, -GRID
// and -CURV. A field added to the rules needs a row here too, because the loop there reads one row
// per field.
const std::vector<std::pair<const wchar_t*, const wchar_t*>> kCodesOfFields[] = {
    {{L"A", L"Architecture"}, {L"S", L"Structure"}},
    {{L"-WALL", L"Walls"},
     {L"-AREA", L"Spaces"},
     {L"-MEMB", L"Members"},
     {L"-MASS", L"Mass elements"},
     {L"-POLY", L"Polygons"},
     {L"-GRID", L"Layout grids"},
     {L"-BLOK", L"Multi-view blocks"},
     {L"-MASK", L"Masks"},
     {L"-EREF", L"Entity references"},
     {L"-ELEV", L"Elevations"},
     {L"-SECT", L"Sections"},
     {L"-ANNO", L"Annotation"}},
    {{L"-CURV", L"Curves"},
     {L"-VOLM", L"Volumes"},
     {L"-XLIN", L"Construction lines"},
     {L"-HIDN", L"Hidden lines"},
     {L"-WIDE", L"Wide lines"},
     {L"-DIMS", L"Dimensions"}},
    {{L"-N", L"New"}, {L"-E", L"Existing"}, {L"-D", L"To be demolished"}},
};

// Both the test that writes the file and the one that compares it build their drawing here, so a
// change to the tables reaches both. The function returns nothing because the ASSERT macros of
// GoogleTest need a void function.
void fillKeyFile(XoDbDatabase& drawing) {
    Zel::setupId(&drawing, true);
    XoZelUkLayerStandardsList standards(&drawing);
    XoZelUkLayerStandard& standard =
        define(*standards.add(kStandard),
               {{L"Discipline", 1}, {L"Major", 4, L'-'}, {L"Minor", 4, L'-', true}, {L"Status", 1, L'-', true}});
    for (int field = 0; field < standard.getDescriptiveFieldCount(); ++field)
        for (const auto& [code, text] : kCodesOfFields[field])
            standard.getDescriptiveField(field)->getDescription().addChild(code, text);
    ASSERT_EQ(standards.saveToDatabase(), ErrorStatus::Ok);

    std::vector<ZelLayerKeyRecord> records;
    // Major is not among the fields that overrides may replace, so the key WALL keeps its -WALL
    // part whatever the user sets.
    for (const auto& row : kKeys)
        records.push_back({row.key,
                           row.layer,
                           XoCmColor::ofIndex(row.color),
                           row.linetype,
                           row.lineweight,
                           L"",
                           {L"Discipline", L"Minor", L"Status"}});
    auto* const style = new ZelDbLayerKeyStyle;
    style->setLayerStandard(kStandard);
    style->setRecords(records);
    ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), &drawing);
    ASSERT_EQ(styles.add(Zel::kStandardName, style), ErrorStatus::Ok);
    style->close();
}

std::wstring keyFilePath() {
    return xoFromUtf8(xoSettings().resources) + L"/support/LayerKeys.dwg";
}

// Flattens the current style to text, so that a failed comparison shows the rows that differ.
// Empty values still leave their blanks, as in "WIDE A-ANNO-WIDE 7  50  Discipline Minor Status".
// The result is empty if no current style can be opened.
std::wstring keysOf(XoDbDatabase& drawing) {
    ZelLayerKeyAPI::OpenedStyle style;
    if (ZelLayerKeyAPI(&drawing, ZelLayerKeyAPI::kSkipEnsure).openCurrentStyle(style) != ErrorStatus::Ok)
        return {};
    std::wstring text = xoFormat(L"%s %d", style->layerStandard(), style->overridesOn());
    for (const ZelLayerKeyRecord& record : style->records()) {
        text += xoFormat(L"\n%s %s %d %s %d %s", record.key, record.layer, record.color.colorIndex(), record.linetype,
                         record.lineweight, record.plotStyle);
        for (const ZelRmCString& field : record.fields)
            text += L" " + field;
    }
    return text;
}

using KeyFile = LayersTest;

// The prefix DISABLED_ keeps an ordinary test run from overwriting the file that the next test
// compares.
TEST_F(KeyFile, DISABLED_Write) {
    XoDbDatabase drawing({.withoutDocument = true});
    fillKeyFile(drawing);
    EXPECT_EQ(drawing.saveAs(keyFilePath().c_str()), ErrorStatus::Ok);
}

TEST_F(KeyFile, MatchesTheTablesOfThisTestAndItsOwnStandard) {
    // The second database starts without default contents because readDwgFile fills it.
    XoDbDatabase expected({.withoutDocument = true}), shipped({.defaultContents = false, .withoutDocument = true});
    fillKeyFile(expected);
    ASSERT_EQ(shipped.readDwgFile(keyFilePath().c_str()), ErrorStatus::Ok);
    EXPECT_FALSE(Zel::setupId(&shipped).isNull());
    EXPECT_EQ(keysOf(shipped), keysOf(expected));
    const XoZelUkLayerStandardsList standards(&shipped);
    // The archived bytes cover the standards themselves, of which keysOf gives no more than a
    // name.
    EXPECT_EQ(Zel::archiveBytes(standards), Zel::archiveBytes(XoZelUkLayerStandardsList(&expected)));

    ASSERT_NE(standards.find(kStandard), nullptr);
    // Shows that the keys and the standard belong together. A layer with five letters in its Minor
    // part, for example, would not match, since that field is four wide.
    for (const auto& row : kKeys)
        EXPECT_TRUE(XoZelUkLayerNameParse(&standards, row.layer, kStandard).isMatched()) << xoToUtf8(row.layer);
    ZelLayerStandardAudit audit(standards.find(kStandard), false);
    audit.run();
    EXPECT_EQ(audit.errors() + audit.warnings(), 0);
}

}  // namespace
