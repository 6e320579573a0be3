/*
 * Checks how materials reach the drawing of an entity: their colours, hatches and render
 * materials, and how these follow overrides, copies, unit changes and saving. The fixture makes
 * one material with display properties and a box that uses it, and the tests draw the box through
 * a stream that counts line segments by colour. Comparing these counts before and after a change
 * shows which properties were in effect. The properties are attached to the representation for the
 * view direction (1, 1, 1), so drawing has to use that direction too.
 */
#include "base/data/Access.h"
#include "base/data/Append.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/entity/MassElem.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialOverrides.h"
#include "base/relations/WriteBracket.h"
#include "base/units/UnitConversion.h"
#include "base/units/Units.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/Styles.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using Props = ZelMaterialDisplayProps;

namespace {

// Counts the lines of a model view by colour index.
class ColourStream : public ZelStreamVolo {
public:
    using ZelStreamVolo::ZelStreamVolo;
    // The count is taken under the colour in effect when the segment arrives, and the material is
    // overwritten each time, so the last segment decides hostMaterial.
    int lineSegment(const XoGePoint3d&, const XoGePoint3d&) override {
        ++lines[currentColorIndex()];
        hostMaterial = currentTraits().material;
        return 0;
    }
    std::map<int, int> lines;
    XoDbObjectId hostMaterial;
};
using Lines = std::map<int, int>;

ZelDispItem::Look coloured(int index) {
    ZelDispItem::Look look;
    look.color = XoCmColor::ofIndex(index);
    return look;
}

class Materials : public BaseTest {
protected:
    // A 2 x 4 x 6.5 box of "Brick": edges of colour 2, and lines of colour 1, one unit apart, on its front.
    Materials() {
        auto brick = std::make_unique<ZelDbMaterialDef>();
        EXPECT_EQ(ZelDbMaterialDefDictionary(m_database).add(L"Brick", brick.get(), &m_brick), ErrorStatus::Ok);
        // The dictionary has taken over the material, so the pointer is released rather than
        // deleted, and the object is closed so that it can be opened by id.
        brick.release()->close();
        m_brickProps = giveProps(m_brick, representation(ZelDbMaterialDef::desc()));
        const XoDbOpened<Props> props(m_brickProps, OpenMode::ForWrite);
        props->setLook(Props::kSurfaceHatch, coloured(1));
        props->setLook(Props::kBodyOutline, coloured(2));
        // With a spacing of 1, six lines fit on the front, which is 6.5 high; the half unit keeps
        // the last line clear of the upper edge.
        props->setHatch(Props::kSurfaceHatch, {.spacing = 1});
        props->setHatchedSides(Props::kFront);

        auto box = std::make_unique<ZelDbMassElem>();
        box->setSize(2, 4, 6.5);
        box->setDatabaseDefaults(m_database);
        EXPECT_EQ(box->assignComponentMaterials({1}, {m_brick}), ErrorStatus::Ok);
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(box), &m_box, m_database), ErrorStatus::Ok);
    }

    // Takes the first representation for the class from the set that serves the direction (1, 1,
    // 1). The set has to hold at least one for that class.
    XoDbObjectId representation(const XoRxClass* objectClass) const {
        ZelDisplayManager* manager = zelBaseSession()->displayManager(m_database);
        const XoDbOpened<ZelDbDispRepSet> set(manager->displaySet(manager->currentConfiguration(), {1, 1, 1}));
        return set->repIdsFor(objectClass).front();
    }
    // Gives the owner its own properties for one representation. They must be in the database
    // first, since attaching them needs their id, and they are closed before the owner is opened
    // for writing.
    XoDbObjectId giveProps(XoDbObjectId ownerId, XoDbObjectId representation) const {
        XoDbObjectId id;
        ZelDbDispProps* props = XoDbOpened<ZelDbDispRep>(representation)->preparedDisplayProps().release();
        EXPECT_EQ(m_database->addObject(props, ownerId, id), ErrorStatus::Ok);
        props->close();
        const XoDbOpened<XoDbObject> owner(ownerId, OpenMode::ForWrite);
        EXPECT_EQ(ZelWriteBracket(*owner).attach({representation, id}), ErrorStatus::Ok);
        return id;
    }
    // The stream uses the database of the id, so this also draws entities of other open drawings.
    static Lines drawn(XoDbObjectId id, XoDbObjectId* hostMaterial = nullptr) {
        ColourStream stream(id.database());
        stream.pushViewDirection({1, 1, 1});
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get());
        if (hostMaterial)
            *hostMaterial = stream.hostMaterial;
        return stream.lines;
    }
    // Must run after the constructor has made the brick's properties, because the link to the
    // render material is stored in them, not in the box.
    XoDbObjectId linkRenderMaterial() const {
        XoDbObjectId id;
        auto* clay = new XoDbMaterial;
        XoDbOpened<XoDbDictionary>(m_database->dictionaryId(XoDbHostDictionary::Materials), OpenMode::ForWrite)
            ->add(L"Clay", clay, id);
        clay->close();
        EXPECT_EQ(XoDbOpened<Props>(m_brickProps, OpenMode::ForWrite)->setRenderMaterialId(id), ErrorStatus::Ok);
        return id;
    }

    XoDbObjectId m_brick, m_brickProps, m_box;
};

// Two consumers see different materials: the body stream gets the definition, with its volume 2 x
// 4 x 6.5 = 52, and the host's traits get the render material linked to it, or at least no
// definition while there is no link.
TEST_F(Materials, BodyStreamGetsMaterialDefinitionAndHostGetsRenderMaterial) {
    ZelStreamBody bodies(m_database);
    bodies.pushViewDirection({1, 1, 1});
    bodies.streamEntity(XoDbOpened<XoDbEntity>(m_box).get());
    EXPECT_EQ(bodies.materialCount(), 1);
    EXPECT_NEAR(bodies.quantity(m_brick), 52, 1e-9);

    XoDbObjectId hostMaterial;
    drawn(m_box, &hostMaterial);
    EXPECT_FALSE(Zel::isMaterialDef(hostMaterial));
    const XoDbObjectId clay = linkRenderMaterial();
    drawn(m_box, &hostMaterial);
    EXPECT_EQ(hostMaterial, clay);
}

TEST_F(Materials, InvalidAssignmentChangesNoMaterial) {
    XoDbDatabase* other = newDrawing();
    const XoDbObjectId standard = Zel::defaultMaterial(m_database);
    // The cases are a component that the box lacks, lists of unequal length, an object that is no
    // material, and a material of another drawing. In the first, component 1 is valid by itself,
    // so the check shows that nothing is assigned until the whole list has passed.
    const struct {
        XoArray<int> components;
        XoDbObjectIdArray materials;
        ErrorStatus expected;
    } cases[] = {
        {{1, 2}, {standard, standard}, ErrorStatus::OutOfRange},
        {{1}, {}, ErrorStatus::InvalidInput},
        {{1}, {m_brickProps}, ErrorStatus::WrongClass},
        {{1}, {Zel::defaultMaterial(other)}, ErrorStatus::OtherDocument},
    };
    for (const auto& c : cases) {
        const XoDbOpened<ZelDbEntity> box(m_box, OpenMode::ForWrite);
        EXPECT_EQ(box->assignComponentMaterials(c.components, c.materials), c.expected);
        EXPECT_EQ(box->componentMaterial(1), m_brick);
    }
    closeDrawing(other);
}

TEST_F(Materials, SurfaceHatchIsDrawnOnChosenSidesAndFollowsOverrides) {
    // Each call appends a further override for a face of body 1. The hatch starts from a point on
    // the top, half a unit in from both edges.
    const auto addOverride = [&](int tag, bool isShown, double rotation) {
        auto made = std::make_unique<ZelDbSurfaceHatchOverride>();
        made->faceTag = tag, made->bodyId = 1, made->isShown = isShown, made->rotation = rotation;
        made->point = {0.5, 0.5, 6.5};
        made->representation = representation(ZelDbMaterialDef::desc());
        XoDbOpened<ZelDbEntity>(m_box, OpenMode::ForWrite)->appendOverride(std::move(made));
    };
    EXPECT_EQ(drawn(m_box), (Lines{{1, 6}, {2, 12}}));
    // The top is hatched although the material names only the front. Lines at 0.5, 1.5, 2.5 and
    // 3.5 across the depth of 4 make four more.
    addOverride(ZelDbMassElem::kTop, true, 0);
    EXPECT_EQ(drawn(m_box)[1], 6 + 4);
    // The later override for the same face wins instead of adding to the earlier one. Turned by a
    // quarter, the lines run across the width of 2 and only those at 0.5 and 1.5 fit.
    addOverride(ZelDbMassElem::kTop, true, std::numbers::pi / 2);
    EXPECT_EQ(drawn(m_box)[1], 6 + 2);
    // Hiding the front removes its six lines and leaves the two on the top.
    addOverride(ZelDbMassElem::kFront, false, 0);
    EXPECT_EQ(drawn(m_box)[1], 2);
}

TEST_F(Materials, HatchIsTheSameAfterChangingUnitsAndInAnotherDrawing) {
    const Lines before = drawn(m_box);
    // The spacing has to grow with the box: if the box alone became 25.4 times as large, 165 lines
    // would fit on the front in place of 6.
    ASSERT_EQ(ZelUnitConversion(Zel::kInch, Zel::kMillimetre, m_database).run(L""), ErrorStatus::Ok);
    EXPECT_EQ(drawn(m_box), before);

    XoDbDatabase* host = newDrawing();  // draws with its own representations, as for an external reference
    {
        // The stream works on the host drawing, so the block ends it before that drawing is
        // closed.
        ColourStream stream(host);
        stream.pushViewDirection({1, 1, 1});
        stream.streamEntity(XoDbOpened<XoDbEntity>(m_box).get());
        EXPECT_EQ(stream.lines, before);
    }
    closeDrawing(host);
}

TEST_F(Materials, DisplayPropertiesOfTheHighestLevelAreUsed) {
    const XoDbObjectId model = representation(ZelDbMassElem::desc());
    const auto colourBody = [](XoDbObjectId props, int colour) {
        XoDbOpened<ZelDbDispProps>(props, OpenMode::ForWrite)->setLook(1, coloured(colour));
    };
    // The defaults of the representation already outrank the material's outline colour, so the
    // twelve edges turn from 2 to 3. The box's own properties then outrank those defaults. The
    // hatch keeps colour 1 throughout.
    colourBody(XoDbOpened<ZelDbDispRep>(model)->defaultPropsId(), 3);
    EXPECT_EQ(drawn(m_box), (Lines{{1, 6}, {3, 12}}));
    colourBody(giveProps(m_box, model), 4);
    EXPECT_EQ(drawn(m_box), (Lines{{1, 6}, {4, 12}}));
}

// Copies are made in two ways, by cloning and appending and by a deep clone. Each starts with the
// box's colour 4 but must have properties of its own: recolouring those to 5 may not change the
// box.
TEST_F(Materials, CopiesGetTheirOwnDisplayProperties) {
    const XoDbObjectId model = representation(ZelDbMassElem::desc());
    const XoDbObjectId boxProps = giveProps(m_box, model);
    XoDbOpened<ZelDbDispProps>(boxProps, OpenMode::ForWrite)->setLook(1, coloured(4));
    const auto cloneOfBox = [&] {
        return std::unique_ptr<XoDbEntity>(xoCast<XoDbEntity>(XoDbOpened<XoDbEntity>(m_box)->clone()));
    };
    XoDbObjectId cloned, brickCopy;
    ASSERT_EQ(Zel::appendToCurrentSpace(cloneOfBox(), &cloned, m_database), ErrorStatus::Ok);
    XoDbIdMapping mapping;
    ASSERT_EQ(m_database->deepCloneObjects({m_box}, m_database->modelSpaceId(), mapping), ErrorStatus::Ok);
    for (const XoDbObjectId copy : {cloned, mapping.valueOf(m_box)}) {
        EXPECT_EQ(drawn(copy)[4], 12);
        const XoDbObjectId props = XoDbOpened<ZelDbEntity>(copy)->appearance().displayPropsFor(model);
        XoDbOpened<ZelDbDispProps>(props, OpenMode::ForWrite)->setLook(1, coloured(5));
        EXPECT_EQ(drawn(copy)[5], 12);
        EXPECT_EQ(drawn(m_box)[4], 12);
    }

    const auto edited = cloneOfBox();
    // Copying an edited clone back must keep the properties object that the box already has, not
    // replace it with another.
    EXPECT_EQ(XoDbOpened<XoDbEntity>(m_box, OpenMode::ForWrite)->copyFrom(edited.get()), ErrorStatus::Ok);
    EXPECT_EQ(XoDbOpened<ZelDbEntity>(m_box)->appearance().displayPropsFor(model), boxProps);

    ASSERT_EQ(ZelDbMaterialDefDictionary(m_database).copy(m_brick, L"Copy", brickCopy), ErrorStatus::Ok);
    const XoDbOpened<Props> props(Zel::materialDisplayProps(brickCopy, representation(ZelDbMaterialDef::desc())));
    // The copied material owns its properties, and their contents, such as the hatched sides, came
    // along.
    EXPECT_EQ(props->ownerId(), brickCopy);
    EXPECT_EQ(props->hatchedSides(), Props::kFront);
}

TEST_F(Materials, UsedMaterialIsNotPurged) {
    const XoDbObjectId unused = Zel::defaultMaterial(m_database);
    XoDbObjectIdArray ids{m_brick, unused};
    // The list is filtered in place: the brick goes because the box uses it, and the default
    // material stays as purgeable.
    ZelDbMaterialDefDictionary(m_database).purgeable(ids);
    EXPECT_EQ(ids, XoDbObjectIdArray{unused});
}

TEST_F(Materials, MaterialsAreCopiedAndSavedWithTheirUsers) {
    linkRenderMaterial();
    XoDbDatabase* written = nullptr;
    // Only the box is named. The brick, its properties and the render material must follow through
    // references, or the drawing read back would show other colours or lack the material.
    ASSERT_EQ(m_database->wblock(written, {m_box}, XoGePoint3d()), ErrorStatus::Ok);
    const std::wstring file = xoFromUtf8((m_home / "box.dwg").string());
    ASSERT_EQ(written->saveAs(file.c_str()), ErrorStatus::Ok);
    closeDrawing(written);

    XoDbDatabase* read = newDrawing(false);
    ASSERT_EQ(read->readDwgFile(file.c_str()), ErrorStatus::Ok);
    XoDbObjectId hostMaterial;
    EXPECT_EQ(drawn(Zel::objectsOfClass(read, ZelDbMassElem::desc()).at(0), &hostMaterial), drawn(m_box));
    EXPECT_EQ(XoDbOpened<XoDbMaterial>(hostMaterial)->name(), L"Clay");
    closeDrawing(read);
}

}  // namespace
