/*
 * Runs the material commands as a user would type them and checks what they print, draw and store.
 * The base fixture has already created the sample materials, so tests look them up by name in the
 * current drawing. A small style and a solid that uses it are registered here, so that a
 * component's material can come from the style, the object or an override. Dialog answers are
 * queued before the command that asks for them, and results are read from the output, the screen's
 * vectors or the reopened objects.
 */
#include "base/display/DisplayManager.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/tables/Styles.h"
#include "host/gs/Screen.h"
#include "styles/materials/MaterialCommands.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"
#include "tests/styles/materials/MaterialTest.h"
#include "tests/support/Boxes.h"
#include "util/transfer/ObjectCopier.h"

using Props = ZelMaterialDisplayProps;
using Group = ZelUiCmdMaterialDef;

// A style with one component, and a solid that has it.
class PierStyle : public ZelDbStyle {
    XO_CLASS(PierStyle)
public:
    int materialComponentCount() const override { return 1; }
};
class Pier : public ZelDbMassElem {
    XO_CLASS(Pier)
public:
    const wchar_t* styleDictionaryKey() const override { return L"ZEL_PIER_STYLES"; }
};
XO_CLASS_BODY_NAMED(PierStyle, L"PierStyle", L"ZelDbStyle", xorxMake<PierStyle>, 0, L"PIERSTYLE", nullptr)
XO_CLASS_BODY_NAMED(Pier, L"Pier", L"ZelDbMassElem", xorxMake<Pier>, 0, L"PIER", nullptr)

namespace {

class MaterialCommands : public MaterialTest {
protected:
    MaterialCommands() {
        // Both classes have to be registered before a test makes a pier or opens the style
        // dictionary through PierStyle::desc().
        PierStyle::rxInit(), Pier::rxInit();
        const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(database(), true), OpenMode::ForWrite);
        // This is a copy, so the change reaches the drawing only through setValues, which writes
        // the other settings back as they were.
        ZelDwgSetupValues values = setup->values();
        values.volume = {};  // cubic drawing units
        setup->setValues(values);
    }
    static ZelDict pierStyles(XoDbDatabase* db) { return {L"ZEL_PIER_STYLES", PierStyle::desc(), db}; }
    // Both lookups use the current drawing, so after newDocument the same name leads to another
    // object.
    XoDbObjectId propsOf(const wchar_t* name) const {
        return Zel::materialDisplayProps(material(name), findViewMaterialRepresentation());
    }
    // The answer is queued first because the command runs through its dialog before run returns.
    // Button 1 accepts, and the empty line after "All" ends the selection.
    void query(const wchar_t* answer) {
        XoUiAnswer chosen;
        chosen.button = 1;
        chosen.fields[L"name"] = answer;
        XoUiScript::instance().expect(L"ZelUiDlgGenericDefId", L"", chosen);
        run(L"ZelMaterialQuery\nAll\n\n");
    }
};

TEST_F(MaterialCommands, SamplesGetDisplayPropertiesIfTheDrawingHasTheRepresentation) {
    const struct {
        const wchar_t* name;
        bool isHatched, showsHidden;
        int outlineColor;
        ZelHatchSettings surface;
    } cases[] = {
        {L"Brick", true, false, 22, {.type = ZelHatchSettings::kPredefined, .patternName = L"AR-BRSTD"}},
        {L"Concrete", false, false, 254, {}},
        {L"FloorTile", true, false, 135, {.spacing = 16, .isDouble = true}},
        {L"Glass", false, true, 141, {}},
    };
    for (const auto& c : cases) {
        const XoDbOpened<Props> props(propsOf(c.name));
        EXPECT_EQ(props->ownerId(), material(c.name));
        EXPECT_EQ(props->look(Props::kSurfaceHatch).isShown, c.isHatched);
        EXPECT_EQ(props->showHidden(), c.showsHidden);
        EXPECT_EQ(props->look(Props::kBodyOutline).color.colorIndex(), c.outlineColor);
        EXPECT_EQ(props->hatch(Props::kSurfaceHatch), c.surface);
    }
    EXPECT_EQ(XoDbOpened<ZelDbMaterialDef>(material(L"Brick"))->description(), L"This is a sample brick material.");

    // One command made all the samples, so a single undo removes them. They are then made again
    // without the Material representation, which must leave them with no display records.
    run(L"U\n");
    EXPECT_TRUE(material(L"Brick").isNull());
    ASSERT_EQ(zelBaseSession()->displayManager(database())->representations().remove(L"Material"), ErrorStatus::Ok);
    run(L"ZelMaterial\nHardwire\n\n");
    EXPECT_TRUE(XoDbOpened<ZelDbMaterialDef>(material(L"Brick"))->appearance().displayRecords().isEmpty());
}

TEST_F(MaterialCommands, SamplesHaveTheirRealSizesInMetricDrawings) {
    // The samples of the constructor are in the first drawing, so the command has to run again in
    // this one.
    session().newDocument(true);
    run(L"ZelMaterial\nHardwire\n\n");
    EXPECT_NEAR(XoDbOpened<Props>(propsOf(L"Brick"))->hatch(Props::kSurfaceHatch).scale, 25.4, 1e-9);
    // A spacing of 4 inches becomes 4 * 25.4 = 101.6 in millimetres.
    EXPECT_NEAR(XoDbOpened<Props>(propsOf(L"Siding"))->hatch(Props::kSurfaceHatch).spacing, 4 * 25.4, 1e-9);
}

TEST_F(MaterialCommands, ListAddsUpTheVolumesOfEachMaterial) {
    // A box with the material "None" counts as having none: both commands say so, and the list
    // prints no table.
    addBox({1, 1, 1}, L"None");
    run(L"ZelMaterialList\nAll\n\nZelMaterialQuery\nAll\n\n");
    const std::wstring withoutMaterials = output();
    EXPECT_NE(withoutMaterials.find(L"no bodies with materials"), std::wstring::npos);
    EXPECT_NE(withoutMaterials.find(L"no materials to query"), std::wstring::npos);
    EXPECT_EQ(withoutMaterials.find(L"-----"), std::wstring::npos);

    // Turning and moving leave a volume as it is, so the three bricks add up to 3 * 24 = 72.
    for (const Placement& placement : placements())
        addBox({2, 3, 4}, L"Brick", placement.matrix);
    // Mirroring must not make the volume negative: it still counts as 5. The box of 9 x 9 x 9 on
    // the locked layer is left out, or Glass would show 734.
    addBox({1, 1, 5}, L"Glass", XoGeMatrix3d::scaling(XoGeScale3d{-1, 1, 1}));
    moveToLockedLayer(addBox({9, 9, 9}, L"Glass"));
    run(L"ZelMaterialList\nAll\n\n");
    // The rule is as wide as a row: 30 for the name, 4 spaces and 16 for the volume make 50.
    EXPECT_TRUE(said(L"\n" + std::wstring(50, L'-') + xoFormat(L"\n%30s    %16s", L"Brick", L"72.00") +
                     xoFormat(L"\n%30s    %16s", L"Glass", L"5.00")));
}

TEST_F(MaterialCommands, QueryShowsTheBodiesOfOneMaterialUntilTheNextRedraw) {
    addBox({2, 3, 4}, L"Brick");
    addBox({1, 1, 1}, L"Glass");
    const XoGsScreen& screen = XoGsScreen::of(database());
    // CMU is defined, but no box has it, so there is neither a volume nor a drawing.
    query(L"CMU");
    EXPECT_FALSE(said(L"Volume"));
    EXPECT_TRUE(screen.vectors().empty());

    query(L"Brik");
    EXPECT_TRUE(said(L"\nThere is no definition \"Brik\"."));
    query(L"Brick");
    EXPECT_TRUE(said(L"\nVolume: 24.00"));
    // A box has 12 edges, each drawn as one vector. The glass box would bring the count to 24.
    EXPECT_EQ(screen.vectors().size(), 12u);
    EXPECT_EQ(std::ranges::count(screen.vectors(), 7, &XoGsScreen::Vector::color), 12);
    xoedRedraw(nullptr, 0);
    EXPECT_TRUE(screen.vectors().empty());
}

TEST_F(MaterialCommands, ComponentMaterialComesFromOverrideThenObjectThenStyle) {
    auto made = std::make_unique<Pier>();
    const XoDbObjectId style = addRecord(pierStyles(database()), L"Square");
    made->setStyleId(style);
    const XoDbObjectId pier = append(std::move(made));
    // The steps build on each other, since all of them change the same pier and style. Setting the
    // material in the style or the object drops the override of that component, so the new
    // material shows at once. The object's Siding then wins over the style's Brick. Component 2
    // doesn't exist in the style: style and object refuse it, but an override for it is accepted
    // and leaves component 1 with Siding. Mode 3 is none of the three and changes nothing.
    const struct {
        int mode;
        int16_t component;
        const wchar_t* given;
        HRESULT result;
        const wchar_t* inForce;
        int overrides;
    } steps[] = {
        {Group::kAsOverride, 1, L"Glass", S_OK, L"Glass", 1},
        {Group::kAsOverride, 1, L"CMU", S_OK, L"CMU", 1},
        {Group::kInStyle, 1, L"Brick", S_OK, L"Brick", 0},
        {Group::kInObject, 1, L"Siding", S_OK, L"Siding", 0},
        {Group::kInObject, 2, L"Glass", E_FAIL, L"Siding", 0},
        {Group::kAsOverride, 2, L"Glass", S_OK, L"Siding", 1},
        {Group::kInStyle, 2, L"Brick", E_FAIL, L"Siding", 1},  // the style refuses, so the override stays
        {3, 1, L"Brick", E_FAIL, L"Siding", 1},
    };
    for (const auto& step : steps) {
        // Adds the index of the step to each failure message.
        SCOPED_TRACE(&step - steps);
        EXPECT_EQ(Group::setComponentMaterial({step.component, 0, style}, pier, material(step.given), step.mode),
                  step.result);
        const XoDbOpened<ZelDbEntity> entity(pier);
        EXPECT_EQ(entity->componentMaterial(1), material(step.inForce));
        EXPECT_EQ(entity->overrideCount(), step.overrides);
    }
    // Without an object the style can still be set. A style given in place of the object cannot
    // take an override.
    EXPECT_EQ(Group::setComponentMaterial({1, 0, style}, {}, material(L"CMU"), Group::kInStyle), S_OK);
    EXPECT_EQ(Group::setComponentMaterial({1, 0, style}, style, material(L"CMU"), Group::kAsOverride), E_FAIL);
}

TEST_F(MaterialCommands, ImportedStyleBringsItsMaterialAndTheLinkedOne) {
    XoDbObjectId clay, linked;
    auto* render = new XoDbMaterial;
    XoDbOpened<XoDbDictionary>(database()->dictionaryId(XoDbHostDictionary::Materials), OpenMode::ForWrite)
        ->add(L"Clay", render, clay);
    // The dictionary's database owns the new material, so it is closed and not deleted. TearDown
    // fails if it stays open.
    render->close();
    EXPECT_EQ(Group::getMaterialLinkedId(material(L"Brick"), linked), ErrorStatus::NotApplicable);
    XoDbOpened<Props>(propsOf(L"Brick"), OpenMode::ForWrite)->setRenderMaterialId(clay);
    const XoDbObjectId style = addRecord(pierStyles(database()), L"Square");
    ASSERT_EQ(Group::setComponentMaterial({1, 0, style}, {}, material(L"Brick"), Group::kInStyle), S_OK);

    // From here on database(), material() and propsOf() mean the new drawing, while `style` still
    // belongs to the first one.
    session().newDocument();
    ASSERT_EQ(
        Zelu::copyObjectsToDatabase(style.database(), {style}, PierStyle::desc(), 0, database(), false, true, true),
        ErrorStatus::Ok);
    ZelStrObjIdList materials;
    Group::fillMaterialNameMap(materials);
    // The new drawing has no samples, so the one material here came with the style.
    ASSERT_EQ(materials.length(), 1);
    EXPECT_EQ(XoDbOpened<ZelDbStyle>(pierStyles(database()).idOf(L"Square"))->appearance().material(1),
              materials.find(L"Brick"));
    EXPECT_EQ(XoDbOpened<Props>(propsOf(L"Brick"))->ownerId(), material(L"Brick"));
    ASSERT_EQ(Group::getMaterialLinkedId(material(L"Brick"), linked), ErrorStatus::Ok);
    // The link must lead to a copy in the new drawing and not back to the source.
    EXPECT_EQ(linked.database(), database());
    EXPECT_EQ(XoDbOpened<XoDbMaterial>(linked)->name(), L"Clay");
}

}  // namespace
