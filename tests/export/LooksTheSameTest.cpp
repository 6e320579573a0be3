// An export shows what the drawing shows, and holds nothing of the product.
#include <filesystem>

#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamXoGi.h"
#include "base/entity/EntRef.h"
#include "base/entity/Holder.h"
#include "base/entity/Prisms.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "graphics/sections/GenerateSection.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/SortentsTable.h"
#include "siblings/schedule/ScheduleTable.h"
#include "system/files/Path.h"
#include "system/ui/UiScript.h"
#include "tests/export/ExportTest.h"

namespace {

// The vectors give a direction of view and need not have unit length. kAslant is about 2.45 long,
// so code that needs a unit vector has to normalise it.
const XoGeVector3d kAbove(0, 0, 1), kAslant(1, -2, 1), kFront(0, -1, 0);
// Each text answers the Maintain prompt of the export, first with No, then with Yes. The table of
// draw orders picks the answers by index, so their order matters.
constexpr const wchar_t* kMaintainAnswers[] = {L"Maintain\nNo\n", L"Maintain\nYes\n"};

// Each test builds a drawing, takes its picture as a collection of text lines, exports it and
// compares that with the picture of the result. The function differences returns an empty text
// when both match, so a failed check prints what differs.
class LooksTheSame : public ExportTest {
protected:
    // The manager is looked up at each call and not kept, because tests go on to other drawings
    // with NEW, OPEN and saveDrawing.
    ZelDisplayManager& display() { return *zelBaseDisplayManager(zelBaseSession(), database()); }

    // The entity gets its defaults from the drawing first, then fill changes them, and only then
    // does it enter the drawing. So fill works on an object that is not yet in any block. The id
    // returned is that of the added entity, whose ownership passes to add.
    template <class Entity>
    XoDbObjectId addProduct(const std::function<void(Entity&)>& fill, XoDbObjectId block = {}) {
        auto entity = std::make_unique<Entity>();
        entity->initFromDatabase(database());
        fill(*entity);
        return add(std::move(entity), block);
    }
    // The reference starts at the origin because the transform then sets position, rotation and
    // scale together. Mirrored and uneven transforms are passed in this way too.
    static XoDbObjectId addPlaced(XoDbObjectId shown, const XoGeMatrix3d& transform, XoDbObjectId block = {}) {
        auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(), shown);
        EXPECT_EQ(reference->setBlockTransform(transform), ErrorStatus::Ok);
        return add(std::move(reference), block);
    }
    // The columns are the images of the axes, and z keeps its length. With scaled(-1, 1, {30, 0,
    // 0}) the point (2, 5, 0) goes to (30 - 2, 5, 0) = (28, 5, 0), which is a mirror image.
    static XoGeMatrix3d scaled(double x, double y, const XoGePoint3d& origin = {}) {
        return XoGeMatrix3d().setCoordSystem(origin, {x, 0, 0}, {0, y, 0}, {0, 0, 1});
    }

    // Its plan lies on a layer of its own, and its front holds a product object.
    XoDbObjectId addMultiViewBlock(XoDbObjectId block = {}) {
        const XoDbObjectId plan = addBlock(L"Plan"), front = addBlock(L"Front");
        // The layer name is used again by the test with several viewports, which freezes "Symbols"
        // in one of them to hide this line there.
        write(addLine({}, {4, 1, 0}, plan))->setLayerId(addLayer(L"Symbols", 3));
        add(std::make_unique<XoDbSolid>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0), XoGePoint3d(0, 2, 0),
                                        XoGePoint3d(3, 3, 0)),
            plan);
        add(std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(1, 5, 0), L"A1", L"MARK", L""), plan);
        addBox({}, {1, 2, 3}, front);
        // The dictionary takes the definition over in add, so the pointer is closed below and not
        // deleted. It is still open in between, which lets the view blocks be set after the id is
        // known.
        auto* const definition = new ZelDbMvBlockDef;
        XoDbObjectId id;
        EXPECT_EQ(ZelDbMvBlockDefDictionary(database()).add(L"Desk", definition, &id), ErrorStatus::Ok);
        // The direction of view decides which block is drawn: the plan from the top, the box from
        // the front and for the remaining directions listed as kOther. Pictures from different
        // sides therefore differ in content, not only in projection.
        definition->setViewBlockSet({Zel::mvBlockRepresentation(database(), ZelDbDispRepMvBlockRef::desc()),
                                     {ZelViewBlock::seenFrom(plan, {ZelViewBlock::kTop}),
                                      ZelViewBlock::seenFrom(front, {ZelViewBlock::kFront, ZelViewBlock::kOther})}});
        definition->close();
        return addProduct<ZelDbMvBlockRef>(
            [&](auto& desk) {
                desk.setDefinition(id);
                desk.setLocation({0, 80, 0});
                // The scale is uneven on purpose of the comparison: the end of the plan's line at
                // (4, 1) is drawn at (4 * 2, 80 + 1 * 3) = (8, 83).
                desk.blockRefSetScale({2, 3, 1});
            },
            block);
    }
    void addMaskedPolygon() {
        auto* const definition = new ZelDbMaskBlockDef;
        definition->setProfile(ZelGeProfile(ZelGeRing::circle({}, 2)));
        XoDbObjectId id;
        EXPECT_EQ(ZelDbMaskBlockDefDictionary(database()).add(L"Round", definition, &id), ErrorStatus::Ok);
        definition->close();
        const XoDbObjectId mask = addProduct<ZelDbMaskBlockRef>([&](auto& made) {
            made.setDefinition(id), made.setLocation({200, 0, 0});
        });
        // The list is filled only once the drawing has its representations, and front() needs at
        // least one. Callers therefore ask for the current configuration before they call this
        // method.
        const XoDbObjectId view = display().repsOfClass(ZelDbPolygon::desc()).front();
        // The mask is an entity of its own, and the attachment joins it to the polygon for this
        // one representation. The polygon is added after the mask, which makes it the last entity
        // of the drawing.
        EXPECT_EQ(Zel::attachMask(*write<ZelDbEntity>(addPolygon(200)), mask, view), ErrorStatus::Ok);
    }
    // The section takes in all objects that exist when it is made, so it has to follow the box and
    // the wall. The wall's axis from (10, 20) to (30, 31) meets the line y = 22 near x = 13.6.
    void addSection() {
        XoDbObjectId line = addProduct<ZelDbSectionSource>([](auto& source) {
            source.setVertices({{-10, 22, 0}, {40, 22, 0}});
        });
        // The text answers the prompts that come up while the section is made: all objects, an
        // empty line to end the selection, and the point 0,300 for the result.
        inCommand(
            [&] {
                generateSection(line, {}, ZelDbSection3dResult::desc(), L"SECTION", L"SECTION", false, nullptr, true);
            },
            L"Objects\nAll\n\n0,300\n");
    }
    // The order of the steps matters. Representations come before the mask, the property set
    // definition before the wall, the wall before the section, and the box before the objects that
    // refer to it.
    void addEveryKind() {
        display().currentConfiguration();
        const XoDbObjectId box = addBox({0, 20, 0}, {5, 6, 7});
        // The answer to the dialog must be waiting before the command below opens it, since the
        // command runs to its end within the call.
        XoUiScript::instance().expect(
            L"ZelUiDlgPropertySetDefDict", L"",
            {1, {{L"name", L"Fire"}, {L"appliesTo", L"ZelDbWall"}, {L"properties", L"Rating:Text:F30"}}});
        // The definition applies to walls and automatic attachment is switched on here, so both
        // must be in place before the wall is made. A test looks for the resulting property set,
        // and for the material that the second command adds.
        run(L"ZelPropertySetDefine\nSETVAR ZELPSDAUTOATTACH 1\nZelMaterial\nHardwire\n\n");
        inCommand([&] { addProduct<ZelDbWall>([](auto& wall) { wall.setAxis({10, 20, 0}, {30, 31, 0}); }); });
        addSection();
        write(addPolygon(0))->setColorIndex(1);
        addMaskedPolygon();
        addMultiViewBlock();
        addProduct<ZelsDbMember>([](auto& member) { member.setAxis({0, 40, 0}, {9, 43, 5}); });
        addProduct<ZelDbSpace>(
            [](auto& space) { space.setProfile(ZelGeProfile(ZelGeRing::circle({}, 9)), XoGePlane()); });
        addProduct<ZelDbScheduleTable>([](auto& table) {
            table.setRows({L"Door 1", L"Door 2"}), table.setRotation(0.3);
        });
        // The holder and the entity reference at the end both point to the box by its id, so the
        // box has to remain in the drawing.
        addProduct<ZelDbHolder>([&](auto& holder) { holder.setHeldIds({box}); });
        run(L"-ZelLayoutGridAdd\n0,1000\n0\n\n-ZelGridVolumeAdd\n1e7,1e7\n30\n\n");
        // The command is started by typed text, but its curve is given as a pick, which text
        // cannot express. The rest is typed again: two positions at 25 and 75, both within the
        // line's length of 100.
        session().type(L"ZelLayoutCurveAdd\n");
        session().feed(Token::pick(addLine({0, -50, 0}, {100, -50, 0}), XoGePoint3d(50, -50, 0)));
        run(L"Manual\n2\n25\n75\n");
        addEntityReference(box);
    }
    void addEntityReference(XoDbObjectId shown, XoDbObjectId block = {}) {
        addProduct<ZelDbEntRef>(
            [&](auto& copy) {
                copy.setEntityId(shown), copy.setInsertionPoint({-40, 0, 0});
            },
            block);
    }

    // A line of a picture begins with the layer, as in "Walls 256 ByLayer (0,0,0)(5000,0,0)", and
    // this keeps " 256 ByLayer (0,0,0)(5000,0,0)". Comparisons use it where binding or exporting
    // renames layers. Each line must contain a space, or substr throws.
    static Picture withoutLayers(const Picture& picture) {
        Picture lines;
        for (const std::string& line : picture)
            lines.insert(line.substr(line.find(' ')));
        return lines;
    }

    // Hidden-line drawings, sketches and pictures are made from streams.
    void expectSameInStreams() {
        XoGiViewInfo view;
        // The direction comes from the current viewport, so the stream follows an earlier lookFrom
        // and is comparable with the picture of the drawing.
        view.direction = read<XoDbAbstractViewTableRecord>(xodbGetCurVportTableRecordId(database()))->view().direction;
        XoGiRecorder recorder(database());
        recorder.setView(view);
        {
            // The stream writes into the recorder through a pointer. The inner block ends the
            // stream before the recorder is read, and the recorder outlives it.
            ZelStreamXoGi stream(database(), &recorder);
            stream.setView({}, view.direction.normal());
            for (const XoDbObjectId id : entitiesOf(database()->modelSpaceId()))
                stream.streamEntity(read<XoDbEntity>(id).get());
        }
        EXPECT_EQ(differences(pictureOf(*database()), ::pictureOf(recorder)), "");
    }
    void expectSameOnModelTab(const wchar_t* options, size_t leastCurves) {
        // The picture is taken before the export, so the expected lines cannot depend on anything
        // the export does to the open drawing.
        const Picture expected = pictureOf(*database());
        // Two empty pictures would match as well. The least number of curves makes a test fail
        // when its objects were not drawn at all.
        EXPECT_GE(expected.size(), leastCurves);
        EXPECT_EQ(differences(expected, pictureOf(*exported(options))), "") << xoToUtf8(options);
        EXPECT_EQ(foreignClassesIn(lastFile()), "");
    }
};

TEST_F(LooksTheSame, EveryKindOfObjectOnTheModelTab) {
    addEveryKind();
    // These objects come from commands and not from addProduct. A command that went wrong would
    // leave its kind out of both pictures, and the comparison alone would not notice.
    for (const wchar_t* kind : {L"ZelDbSection2dResult", L"ZelDbLayoutGrid2d", L"ZelDbLayoutGrid3d",
                                L"ZelDbLayoutCurve", L"ZelDbPropertySet", L"ZelDbMaterialDef"})
        EXPECT_FALSE(Zel::objectsOfClass(database(), xorxFindClass(kind)).isEmpty()) << xoToUtf8(kind);
    // Two directions with two answers make four exports. The streams do not depend on the answer,
    // so they are compared once for each direction.
    for (const XoGeVector3d& direction : {kAbove, kAslant}) {
        lookFrom(direction);
        expectSameInStreams();
        for (const wchar_t* maintain : kMaintainAnswers)
            expectSameOnModelTab(maintain, 100);
    }
}

TEST_F(LooksTheSame, EachViewportKeepsItsOwnPicture) {
    addEveryKind();
    addDoor();
    // The first and the last viewport look from the same side, so only their own settings below
    // can make their pictures differ.
    const XoDbObjectId viewports[] = {addViewport(kAbove), addViewport(kAslant), addViewport(kFront),
                                      addViewport(kAbove)};
    XoDbObjectId solid;
    ASSERT_EQ(display().configurations().copy(display().currentConfiguration(), L"Solid", solid), ErrorStatus::Ok);
    // Without a set of its own for the top, the configuration shows bodies from above, where the
    // original shows a plan. In the tests below a box then has 12 curves and not 4.
    write<ZelDbDispRepConfig>(solid)->setSetId(ZelDbDispRepConfig::kTop, {});
    // The copy must not be the current configuration, or the three viewports without a choice of
    // their own would follow it.
    write<ZelDbDispRepConfig>(solid)->setCurrent(false);
    ASSERT_EQ(display().setConfiguration(viewports[3], solid), ErrorStatus::Ok);
    write<XoDbViewport>(viewports[0])->freezeLayersInViewport({xodbLayerId(*database(), L"Symbols")});
    run(L"SETVAR TILEMODE 0\n");
    // If both pictures from above were alike, an export that ignored the settings of single
    // viewports could pass unnoticed.
    ASSERT_NE(pictureOf(*database(), viewports[0]), pictureOf(*database(), viewports[3]));

    for (const wchar_t* maintain : kMaintainAnswers) {
        const ZelExport::Database plain = exported(maintain);
        // The ids are those of the open drawing, and they also serve to name the matching
        // viewports in the export.
        for (const XoDbObjectId viewport : viewports)
            EXPECT_EQ(differences(pictureOf(*database(), viewport), pictureOf(*plain, viewport)), "")
                << read<XoDbViewport>(viewport)->number();
        EXPECT_EQ(foreignClassesIn(lastFile()), "");
    }
}

TEST_F(LooksTheSame, AnnotativeBlocksHaveTheSizeForEachViewport) {
    const XoDbObjectId mark = addBlock(L"Mark");
    write<XoDbBlockTableRecord>(mark)->setAnnotative(true);
    addLine({}, {4, 1, 0}, mark);
    auto* const definition = new ZelDbMvBlockDef;
    definition->setViewBlockSet(
        {Zel::mvBlockRepresentation(database(), ZelDbDispRepMvBlockRef::desc()), {ZelViewBlock{mark}}});
    XoDbObjectId id;
    ASSERT_EQ(ZelDbMvBlockDefDictionary(database()).add(L"Mark", definition, &id), ErrorStatus::Ok);
    definition->close();
    const auto& scales = *xodbObjectContextManager(database())->contextCollection(xodbAnnotationScaleCollectionName);
    std::vector<XoDbObjectId> viewports;
    const XoDbObjectId reference = addProduct<ZelDbMvBlockRef>([&](auto& made) { made.setDefinition(id); });
    for (const wchar_t* name : {L"1:20", L"1:100"}) {
        // The reference has data only for the scales added to it, so each pass adds the scale that
        // its new viewport uses. At 1:100 the mark is five times as large as at 1:20.
        write<ZelDbMvBlockRef>(reference)->perScaleData()->add(scales.find(name));
        viewports.push_back(addViewport(kAbove));
        write<XoDbViewport>(viewports.back())->setAnnotationScaleId(scales.find(name));
    }
    run(L"SETVAR TILEMODE 0\n");
    ASSERT_NE(pictureOf(*database(), viewports[0]), pictureOf(*database(), viewports[1]));
    const ZelExport::Database plain = exported();
    for (const XoDbObjectId viewport : viewports)
        EXPECT_EQ(differences(pictureOf(*database(), viewport), pictureOf(*plain, viewport)), "");
}

// One viewport freezes a layer of the reference, and the text has a size for the scale of each. The drawing has another
// layer of that name.
TEST_F(LooksTheSame, ReferencesObeyEachViewport) {
    // The scale is looked up in the drawing that is open at the time of the call. The lambda is
    // used within saveDrawing as well as afterwards, and ids of one drawing do not fit another.
    const auto scale = [&](const wchar_t* name) { return xodbAnnotationScales(database())->find(name); };
    const std::wstring plan = saveDrawing(L"plan.dwg", [&] {
        run(L"SETVAR CANNOSCALE 1:20\n");
        write(addLine({}, {500, 0, 0}))->setLayerId(addLayer(L"Walls"));
        auto text = std::make_unique<XoDbText>(XoGePoint3d(0, 9, 0), L"Hall", XoDbObjectId(), 2);
        text->perScaleData()->setAnnotative(true);
        for (const wchar_t* name : {L"1:1", L"1:20", L"1:100"})
            text->perScaleData()->add(scale(name));
        add(std::move(text));
    });
    // The house attaches the plan, and the drawing below attaches both files. The plan is thus
    // shown twice, once directly and once as a nested reference.
    const std::wstring house = saveDrawing(L"house.dwg", [&] { run(L"XATTACH " + plan + L"\n0,1000\n"); });
    write(addLine({}, {0, 500, 0}))->setLayerId(addLayer(L"Walls"));
    run(L"XATTACH " + plan + L"\n0,0\nXATTACH " + house + L"\n0,0\n");
    // The first id stays null and stands for the model tab, so one loop can compare all three
    // pictures.
    const XoDbObjectId onModelTab, first = addViewport(kAbove), second = addViewport(kAbove);
    write<XoDbViewport>(first)->setAnnotationScaleId(scale(L"1:20"));
    write<XoDbViewport>(first)->freezeLayersInViewport({xodbLayerId(*database(), L"plan|Walls")});
    write<XoDbViewport>(second)->setAnnotationScaleId(scale(L"1:100"));
    run(L"SETVAR TILEMODE 0\n");

    std::map<XoDbObjectId, Picture> expected;
    std::set<Picture> different;
    // The assignment stores the picture and also yields it for the set. The set drops equal
    // pictures, so a size of 3 proves that the three differ from each other.
    for (const XoDbObjectId viewport : {onModelTab, first, second})
        different.insert(expected[viewport] = withoutLayers(pictureOf(*database(), viewport)));
    EXPECT_EQ(different.size(), 3u);
    // The first viewport freezes "plan|Walls". The plan's line is missing there twice, once from
    // the direct reference and once from the one in the house.
    EXPECT_EQ(expected[first].size() + 2, expected[second].size());
    const auto expectSame = [&](XoDbDatabase& drawing, const std::wstring& after) {
        for (const auto& [viewport, picture] : expected)
            EXPECT_EQ(differences(picture, withoutLayers(pictureOf(drawing, viewport))), "") << xoToUtf8(after);
    };
    for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"})
        expectSame(*exported(type), type);
    const std::wstring file = pathOf(L"sheet.dwg");
    // The steps build on each other: the saved file is opened, the plan is bound, U takes that
    // back and REDO repeats it. The pictures taken at the start must hold after each one.
    for (const std::wstring& step :
         {L"SAVEAS\n" + file + L"\nCLOSE\nOPEN\n" + file + L"\n", std::wstring(L"XREF Bind plan\n"),
          std::wstring(L"U\n"), std::wstring(L"REDO\n")}) {
        run(step);
        expectSame(*database(), step);
    }
}

TEST_F(LooksTheSame, NestedMirroredTiltedAndUnevenlyScaledReferences) {
    const XoDbObjectId inner = addBlock(L"Inner"), outer = addBlock(L"Outer");
    // The base point is not the origin, so the contents are shifted by (-1, -2) before the
    // transform of a reference applies. An export that forgot this would move everything in the
    // block.
    write<XoDbBlockTableRecord>(inner)->setOrigin({1, 2, 0});
    // The polygon takes its colour from the reference that shows it. Within the outer block that
    // is colour 2, while the reference placed directly below sets none.
    write(addPolygon(3, inner))->setColor(XoCmColor::byBlock());
    addEntityReference(addBox({0, 9, 0}, {2, 3, 4}, inner), inner);
    addMultiViewBlock(inner);
    addLine({}, {5, 5, 0}, outer);
    write(addPlaced(inner, scaled(-1, 1, {30, 0, 0}), outer))->setColorIndex(2);
    write(addPlaced(outer, scaled(2, 0.5)))->setLayerId(addLayer(L"Furniture"));
    // acos(0) is a right angle. The turn takes the block's z axis to (0, -1, 0), which is kFront,
    // so from the front this reference looks as the block does from above.
    addPlaced(inner, XoGeMatrix3d::rotation(std::acos(0.0), XoGeVector3d::kXAxis));
    const XoDbObjectId labelled = addPlaced(outer, XoGeMatrix3d::rotation(0.4, XoGeVector3d::kZAxis));
    // The reference owns the attribute once it is appended, so the pointer is closed and not
    // deleted.
    auto* const label = new XoDbAttribute(XoGePoint3d(7, 7, 0), L"12");
    ASSERT_EQ(write<XoDbBlockReference>(labelled)->appendAttribute(label), ErrorStatus::Ok);
    label->close();

    for (const XoGeVector3d& direction : {kAbove, kFront}) {
        lookFrom(direction);
        for (const wchar_t* maintain : kMaintainAnswers)
            expectSameOnModelTab(maintain, 30);
    }
}

TEST_F(LooksTheSame, FilledAreasStayBelowWhatIsDrawnOverThem) {
    const auto addCircle = [](XoDbObjectId block = {}) {
        add(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, 5), block);
    };
    // One letter for each entity, from bottom to top: Circle, Line or Reference.
    const auto drawOrder = [](XoDbObjectId block) {
        // read gives null for an object of another class, so whatever is neither circle nor line
        // counts as R. Only entities expected in these blocks make that letter reliable.
        std::string letters;
        for (const XoDbObjectId id : xodbDrawOrder(*read<XoDbBlockTableRecord>(block)))
            letters += read<XoDbCircle>(id) ? 'C' : read<XoDbLine>(id) ? 'L' : 'R';
        return letters;
    };
    const XoDbObjectId room = addBlock(L"Room");
    addPolygon(0, room);
    addCircle(room);
    addReference(room);
    addCircle();
    addPolygon(0);
    addCircle();
    addViewport(kAbove);
    // The drawing holds a reference, a circle, a polygon and a circle. With the answer No the
    // polygon becomes one reference, RCRC; with Yes it becomes four lines on the model tab,
    // RCLLLLC. Either way the last circle must stay on top of it.
    const struct {
        const wchar_t *tab, *options;
        const char *model, *room;
    } cases[] = {{L"1", kMaintainAnswers[0], "RCRC", "RC"},
                 {L"1", kMaintainAnswers[1], "RCLLLLC", "LLLLC"},
                 {L"0", kMaintainAnswers[0], "RCRC", "RC"},  // the viewport's objects are in two blocks
                 {L"0", kMaintainAnswers[1], "RCRC", "LLLLC"}};
    for (const auto& c : cases) {
        run(L"SETVAR TILEMODE " + std::wstring(c.tab) + L"\n");
        const ZelExport::Database plain = exported(c.options);
        EXPECT_EQ(drawOrder(plain->modelSpaceId()), c.model);
        EXPECT_EQ(drawOrder(blockIn(*plain, L"Room_1")), c.room);
    }
}

TEST_F(LooksTheSame, HiddenLayersStayHiddenAndKeepTheirObjects) {
    const XoDbObjectId off = addLayer(L"Off"), frozen = addLayer(L"Frozen");
    write(addPolygon(0))->setLayerId(off);
    write(addMultiViewBlock())->setLayerId(frozen);
    write(addPolygon(20))->setVisible(false);
    addPolygon(40);
    // The layers are found by name, so the same function serves the drawing and its export,
    // provided that the export keeps both names.
    const auto hide = [](XoDbDatabase& drawing, bool isHidden) {
        write<XoDbLayerTableRecord>(xodbLayerId(drawing, L"Off"))->setOff(isHidden);
        write<XoDbLayerTableRecord>(xodbLayerId(drawing, L"Frozen"))->setFrozen(isHidden);
    };
    for (const wchar_t* maintain : kMaintainAnswers) {
        hide(*database(), true);
        const ZelExport::Database plain = exported(maintain);
        // Only the polygon at 40 is left to see, with its four edges. The others are on a layer
        // that is off, on a frozen layer, or invisible themselves.
        EXPECT_EQ(pictureOf(*plain).size(), 4u);
        // With the layers shown again in both drawings, the pictures match only if the export kept
        // the hidden objects. The polygon at 20 stays invisible, since only layers are switched.
        hide(*database(), false);
        hide(*plain, false);
        EXPECT_EQ(differences(pictureOf(*database()), pictureOf(*plain)), "");
    }
}

TEST_F(LooksTheSame, ReferenceThatIsAttachedDirectlyAndInAnotherOne) {
    const std::wstring leaf = saveDrawing(L"leaf.dwg", [&] { addPolygon(0), addLine({}, {0, 9, 0}); });
    const std::wstring tree = saveDrawing(L"tree.dwg", [&] { addDoor(), run(L"XATTACH " + leaf + L"\n100,0\n"); });
    // Both orders are tried because the leaf is then met first either on its own or inside the
    // tree. Its five curves show twice, which gives the least number of 10 even without the door.
    for (const auto& [first, second] : {std::pair(leaf, tree), std::pair(tree, leaf)}) {
        run(L"ERASE ALL\n\nXATTACH " + first + L"\n0,0\nXATTACH " + second + L"\n0,50\n");
        for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"}) {
            expectSameOnModelTab(type, 10);
            EXPECT_TRUE(xodbReferenceBlocks(*reopened(lastFile())).isEmpty()) << xoToUtf8(type);
        }
    }
}

// Both nested references are named "plan", and each has its own block "Symbol" on its own layer "Walls".
TEST_F(LooksTheSame, ReferencesAndBlocksOfOneNameThatDiffer) {
    for (const int16_t colour : {1, 2}) {
        const std::wstring folder = std::to_wstring(colour);
        // The folder must exist before the drawing is saved into it. Two folders allow two
        // different files with the name plan.dwg.
        std::filesystem::create_directory(xoToUtf8(pathOf(folder.c_str())));
        const std::wstring plan = saveDrawing((folder + L"/plan.dwg").c_str(), [&] {
            const XoDbObjectId symbol = addBlock(L"Symbol");
            write(addLine({}, {colour * 5.0, 0, 0}, symbol))->setLayerId(addLayer(L"Walls", colour));
            addReference(symbol);
        });
        const std::wstring house =
            saveDrawing((L"house" + folder + L".dwg").c_str(), [&] { run(L"XATTACH " + plan + L"\n0,0\n"); });
        run(L"XATTACH " + house + L"\n0,0\n");
    }
    const ZelExport::Database plain = exported(L"Type\nInsert\n");
    // The first layer keeps its plain name, and the second gets the names of its references in
    // front. The lengths 5 and 10 tell the two symbols apart, so a merged block would show one
    // length twice.
    const Picture expected = {"Walls 256 ByLayer (0,0,0)(5000,0,0)",
                              "house2_plan_Walls 256 ByLayer (0,0,0)(10000,0,0)"};
    EXPECT_EQ(differences(expected, pictureOf(*plain)), "");
    // Both lines take their colour from the layer, so the picture does not tell which colour that
    // is. The layers themselves must still have 1 and 2.
    std::set<int> colours;
    for (const XoDbObjectId id : ZelExport::recordsOf(*plain, XoDbTable::Layers))
        colours.insert(read<XoDbLayerTableRecord>(id)->color().colorIndex());
    EXPECT_TRUE(colours.contains(1) && colours.contains(2));
}

TEST_F(LooksTheSame, BlocksOfOneNameThatDifferAtNationalCoordinates) {
    // The two blocks differ by 3 at 5.4e9, less than one part in a billion. Single precision has
    // steps of 512 there, and a comparison that coarse would take the blocks for equal and show
    // one line twice.
    for (const double y : {0, 3}) {
        // The cast gives "0.dwg" and "3.dwg"; to_wstring on the double itself would add six
        // decimals.
        const std::wstring name = std::to_wstring(static_cast<int>(y)) + L".dwg";
        const std::wstring plan = saveDrawing(name.c_str(), [&] {
            const XoDbObjectId house = addBlock(L"House");
            addLine({3.5e9, 5.4e9 + y, 0}, {3.5e9 + 9, 5.4e9 + y, 0}, house);
            addReference(house);
        });
        run(L"XATTACH " + plan + L"\n0,0\n");
    }
    expectSameOnModelTab(L"Type\nInsert\n", 2);
}

// mid.dwg shows leaf.dwg twice. twin.dwg has the same block on a layer of the same name.
TEST_F(LooksTheSame, LayersOfReferencesThatAreFrozenInThisDrawing) {
    const auto addSymbol = [&] {
        const XoDbObjectId symbol = addBlock(L"Symbol");
        write(addLine({}, {5, 0, 0}, symbol))->setLayerId(addLayer(L"Walls"));
        addReference(symbol);
    };
    const std::wstring twin = saveDrawing(L"twin.dwg", addSymbol), leaf = saveDrawing(L"leaf.dwg", addSymbol);
    const std::wstring tree = saveDrawing(L"tree.dwg", [&] { run(L"XATTACH " + leaf + L"\n0,0\n"); });
    const std::wstring mid =
        saveDrawing(L"mid.dwg", [&] { run(L"XATTACH " + tree + L"\n0,0\nXATTACH " + leaf + L"\n0,10\n"); });
    // There are three lines in all, one from the twin and two from the leaf. Freezing the leaf's
    // layer leaves one. Were the two "Walls" layers mixed up, three or none would show.
    run(L"XATTACH " + twin + L"\n0,0\nXATTACH " + mid + L"\n0,0\nLAYER Freeze leaf|Walls\n\n");
    ASSERT_EQ(pictureOf(*database()).size(), 1u);
    for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"})
        EXPECT_EQ(pictureOf(*exported(type)).size(), 1u) << xoToUtf8(type);
    run(L"WBLOCK " + pathOf(L"part.dwg") + L"\n0,0\nAll\n\n");
    EXPECT_EQ(pictureOf(*reopened(pathOf(L"part.dwg"))).size(), 1u);
}

TEST_F(LooksTheSame, OverlayInsideAReferenceWhoseFileIsAlsoShownDirectly) {
    const std::wstring leaf = saveDrawing(L"leaf.dwg", [&] { addLine({}, {5, 0, 0}); });
    // An overlay is not shown through a drawing that attaches its host, so the line at y = 10 must
    // stay away. The leaf is loaded here anyway by the direct overlay, which must not bring it
    // back.
    const std::wstring mid = saveDrawing(L"mid.dwg", [&] { run(L"XREF Overlay " + leaf + L"\n0,10\n"); });
    run(L"XREF Overlay " + leaf + L"\n0,0\nXATTACH " + mid + L"\n0,0\n");
    for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"})
        expectSameOnModelTab(type, 1);
}

TEST_F(LooksTheSame, WrittenObjectWithTheMaskThatHidesPartsOfIt) {
    display().currentConfiguration();  // creates the representations
    addMaskedPolygon();
    // Last selects the polygon alone, because the mask was added before it. The mask has to come
    // along through its attachment, or the written polygon would show the parts it hides.
    run(L"WBLOCK " + pathOf(L"part.dwg") + L"\n0,0\nLast\n\n");
    EXPECT_EQ(differences(pictureOf(*database()), pictureOf(*reopened(pathOf(L"part.dwg")))), "");
}

// An export has blocks and layers with the names that the next one would choose for its own viewports.
TEST_F(LooksTheSame, ExportsOfExportsAndOfDrawingsThatShowThem) {
    addBox({}, {2, 3, 4});
    const auto expectSameInViewports = [&](const std::vector<XoDbObjectId>& viewports) {
        const ZelExport::Database plain = exported(L"Type\nInsert\n");
        for (const XoDbObjectId viewport : viewports) {
            const Picture expected = withoutLayers(pictureOf(*database(), viewport));
            EXPECT_GE(expected.size(), 4u);
            EXPECT_EQ(differences(expected, withoutLayers(pictureOf(*plain, viewport))), "");
        }
    };
    run(L"SETVAR TILEMODE 0\n");
    expectSameInViewports({addViewport(kAbove), addViewport(kAslant)});
    // The name is kept now because each further export changes what lastFile returns. This first
    // export is attached to a new drawing and later opened and exported itself.
    const std::wstring file = lastFile();
    run(L"NEW\nSETVAR TILEMODE 0\n");
    const std::vector<XoDbObjectId> viewports{addViewport(kFront), addViewport(kAbove)};
    run(L"SETVAR TILEMODE 1\nXATTACH\n" + file + L"\n50,0\nSETVAR TILEMODE 0\n");
    expectSameInViewports(viewports);

    ASSERT_TRUE(session().openDocument(file.c_str()));
    expectSameInViewports({addViewport(kAbove)});
    addBox({9, 0, 0}, {2, 3, 4});
    expectSameInViewports({addViewport(kAslant)});
}

TEST_F(LooksTheSame, BoundReferenceKeepsTheConfigurationThatItChose) {
    const std::wstring path = saveDrawing(L"annex.dwg", [&] {
        addBox({}, {2, 3, 4});
        addDoor();
        XoDbObjectId solid;
        display().configurations().copy(display().currentConfiguration(), L"Solid", solid);
        write<ZelDbDispRepConfig>(solid)->setSetId(ZelDbDispRepConfig::kTop, {});
        write<ZelDbDispRepConfig>(solid)->setCurrent(false);
    });
    run(L"XATTACH " + path + L"\n100,0\n");
    // The box has 4 curves from above and the door 5. The copy "Solid" exists in the annex but is
    // not current, so it has no effect until the reference chooses it.
    EXPECT_EQ(pictureOf(*database()).size(), 4u + 5u);
    expectSameOnModelTab(L"Type\nInsert\n", 9);

    // The reference was attached last and is therefore at the back of the list. With "Solid" the
    // box shows 12 curves, and the door keeps its 5.
    ZelDisplayManager::setXrefConfiguration(*write<XoDbBlockReference>(entitiesOf().back()), L"Solid");
    EXPECT_EQ(pictureOf(*database()).size(), 12u + 5u);
    expectSameOnModelTab(L"Type\nInsert\n", 17);
}

TEST_F(LooksTheSame, BoundReferenceBringsNoConfigurationThatTheDrawingHas) {
    run(L"XATTACH " +
        saveDrawing(L"annex.dwg",
                    [&] {
                        // Asking for the current configuration creates it, so that the annex has
                        // one to bring along when it is bound.
                        addBox({}, {2, 3, 4}), display().currentConfiguration();
                    }) +
        L"\n0,0\nXREF Bind annex\n");
    ZelRmCStringArray names;
    display().configurations().names(names);
    EXPECT_EQ(names, ZelRmCStringArray{Zel::kStandardName});
}

// Both drawings have a configuration "Standard", but that of the reference shows bodies from above, too. The reference
// can also lie in another one, which was never shown and so has no configuration.
TEST_F(LooksTheSame, BoundReferenceKeepsItsConfigurationBesideAnotherOneOfThatName) {
    const auto showBodies = [&] {
        write<ZelDbDispRepConfig>(display().currentConfiguration())->setSetId(ZelDbDispRepConfig::kTop, {});
    };
    const std::wstring inner = saveDrawing(L"inner.dwg", [&] {
        addBox({0, 20, 0}, {2, 3, 4});
        showBodies();
    });
    const std::wstring path = saveDrawing(L"annex.dwg", [&] {
        addBox({}, {2, 3, 4});
        run(L"XATTACH " + inner + L"\n0,0\n");
    });
    addBox({0, 50, 0}, {2, 3, 4});
    // The box of this drawing always gives 4 curves and that of inner.dwg 12. The annex has no
    // configuration, so its own box follows this drawing with 4 more, which makes 20.
    for (const auto& [attached, curves] : {std::pair(inner, 4u + 12u), std::pair(path, 4u + 4u + 12u)}) {
        run(L"XATTACH " + attached + L"\n100,0\n");
        EXPECT_EQ(pictureOf(*database()).size(), curves);
        expectSameInStreams();
        for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"})
            expectSameOnModelTab(type, curves);
        run(L"XREF Bind " + XoPath::withExtension(XoPath::name(attached), L"") + L"\n");
        EXPECT_EQ(pictureOf(*database()).size(), curves);
        expectSameInStreams();
        const std::wstring written = pathOf(xoFormat(L"written%d.dwg", curves).c_str());
        run(L"WBLOCK " + written + L"\n0,0\nAll\n\n");
        EXPECT_EQ(pictureOf(*reopened(written)).size(), curves);
        // The next pass expects 20 curves without the first reference, so the undo must take back
        // both the binding and the attachment.
        run(L"U U ");
    }
}

TEST_F(LooksTheSame, ValuesOfAttributesStandInPlaceOfTheirNames) {
    const XoDbObjectId desk = addBlock(L"Desk");
    addLine({}, {9, 0, 0}, desk);
    add(std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(1, 5, 0), L"", L"NUMBER", L"Number"), desk);
    auto constant = std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(1, 9, 0), L"OAK", L"WOOD", L"");
    constant->setConstant(true);
    add(std::move(constant), desk);
    // The empty lines accept the defaults, and 1001 answers the prompt for NUMBER. The constant
    // attribute asks for nothing, so a second value would be left over as a command.
    run(L"INSERT\nDesk\n0,0\n\n\n1001\n");
    expectSameInStreams();
    // The block has a single line, so 10 curves can be reached only when the texts are drawn as
    // well.
    expectSameOnModelTab(L"", 10);
}

// An overlay is shown with the current configuration of its own drawing.
TEST_F(LooksTheSame, BoundOverlayKeepsTheConfigurationOfItsDrawing) {
    const std::wstring path = saveDrawing(L"annex.dwg", [&] {
        addBox({}, {2, 3, 4});
        XoDbObjectId solid;
        display().configurations().copy(display().currentConfiguration(), L"Solid", solid);
        write<ZelDbDispRepConfig>(solid)->setSetId(ZelDbDispRepConfig::kTop, {});
        // The original is looked up while it is still the current one. Only afterwards is the mark
        // given to the copy, so that never both have it.
        write<ZelDbDispRepConfig>(display().currentConfiguration())->setCurrent(false);
        write<ZelDbDispRepConfig>(solid)->setCurrent(true);
    });
    addBox({0, 50, 0}, {2, 3, 4});
    run(L"XREF Overlay\n" + path + L"\n100,0\n");
    EXPECT_EQ(pictureOf(*database()).size(), 4u + 12u);
    for (const wchar_t* type : {L"Type\nBind\n", L"Type\nInsert\n"})
        expectSameOnModelTab(type, 16);
    // The binding takes away the file that named its own configuration. The count of 16 shows that
    // the box keeps its 12 curves without it.
    run(L"XREF Bind annex\n");
    EXPECT_EQ(pictureOf(*database()).size(), 4u + 12u);
}

}  // namespace
