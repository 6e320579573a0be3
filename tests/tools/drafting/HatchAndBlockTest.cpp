/*
 * Runs the hatch and block commands on small drawings and compares the described result, the
 * messages and single properties. The hatch tests give a hatch a new boundary, move its pattern
 * origin and turn its boundary into polygons, partly in tilted planes. The block tests change or
 * copy a definition through its references and then look at the definition and at what a reference
 * shows. Each test builds the objects it needs and reads them again after the command has run.
 */
#include "tests/tools/drafting/DraftingTest.h"

using HatchAndBlockTest = DraftingTest;

// The areas show how shapes combine. The plate has 6000, and an island of 100 leaves 5900 although
// it was drawn first. The crossing square adds 1600 less the shared 400, which makes 7200. Two
// equal plates count once and don't cancel each other out.
TEST_F(HatchAndBlockTest, ANewBoundaryUnitesCrossingShapesAndMakesHolesOfInnerOnes) {
    const std::string plate = "closed 0,0 100,0 100,60 0,60";
    const struct {
        const char* name;
        std::vector<std::string> shapes;
        const char* expected;
    } cases[] = {
        {"an island first", {"closed 10,10 20,10 20,20 10,20", plate}, "Hatch 0,0 100,60 area 5900"},
        {"crossing", {plate, "polygon 80,40 120,40 120,80 80,80"}, "Hatch 0,0 120,80 area 7200"},
        {"twice the same", {plate, plate}, "Hatch 0,0 100,60 area 6000"},
        {"flipped", {"flipped 0,0 100,0 100,60 0,60"}, "Hatch 0,0 100,60 area 6000"},
        {"an open one stays",
         {plate, "open 0,70 5,70 5,75"},
         "Hatch 0,0 100,60 area 6000; Polyline 0,70 5,75 length 10"},
    };
    const XoGeMatrix3d tilted = XoGeMatrix3d::translation({3, 4, 5}) * XoGeMatrix3d::rotation(0.5, {0.6, 0.8, 0});
    for (const XoGeMatrix3d& frame : {XoGeMatrix3d(), tilted}) {
        useFrame(frame);
        for (const auto& c : cases) {
            for (const std::string& shape : c.shapes)
                draw(shape);
            // The hatch starts far outside the window of 300, so its old outline isn't picked as a
            // boundary. "Yes" has the used shapes erased, which is why only the hatch and unused
            // linework are expected.
            session().feed(Token::select({draw("hatch 500,0 510,0 510,10")}));
            session().type(L"ZelHatchSetBoundary ");
            session().feed(Token::window({-300, -300}, {300, 300}));
            run(L"\nYes ");
            EXPECT_EQ(drawing(), c.expected) << c.name;
            eraseAll();
        }
    }
}

TEST_F(HatchAndBlockTest, ATiltedShapeIsNeitherUsedNorErased) {
    // The point 10,0 lies on this circle, so it is picked and then turned down because its plane
    // isn't that of the hatch.
    const XoDbObjectId circle = add(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d(0, 1, 1), 10));
    const XoDbObjectId hatch = draw("hatch 500,0 510,0 510,10");
    on({hatch}, L"ZelHatchSetBoundary 10,0 \n");
    EXPECT_TRUE(said(L"None of these objects"));
    EXPECT_FALSE(circle.isErased());
    EXPECT_EQ(describe({hatch}), "Hatch 500,0 510,10 area 50");
}

TEST_F(HatchAndBlockTest, OriginAndGeneratedBoundariesLieInThePlaneOfTheHatch) {
    // The frame takes x,y,z to x,-z-5,y, so the hatches stand upright and a mix-up of world and
    // hatch coordinates would show.
    useFrame(XoGeMatrix3d::translation({0, -5, 0}) * XoGeMatrix3d::rotation(std::numbers::pi / 2, {1, 0, 0}));
    const XoDbObjectId hatch = draw("hatch 0,0 100,0 100,60 0,60/10,10 20,10 20,20"),
                       gradient = draw("hatch 0,0 9,0 9,9");
    write<XoDbHatch>(gradient)->setGradient(L"LINEAR");
    // The 9 is a height above the plane of the hatch and drops out, leaving 7,8. A gradient keeps
    // its origin.
    on({hatch, gradient}, L"ZelHatchSetOrigin 7,8,9 ");
    EXPECT_TRUE(read<XoDbHatch>(hatch)->patternOrigin().isEqualTo({7, 8}));
    EXPECT_TRUE(read<XoDbHatch>(gradient)->patternOrigin().isEqualTo({0, 0}));

    on({hatch}, L"ZelHatchGenerateBoundary ");
    const XoDbObjectIdArray all = entitiesOf();
    ASSERT_EQ(all.length(), 4);
    // Each ring gives a polygon of its own. The outer one has the full 6000, without a hole for
    // the inner triangle of 50.
    EXPECT_EQ(describe({all[2], all[3]}), "Polygon 0,0 100,60 area 6000; Polygon 10,10 20,20 area 50");
    EXPECT_FALSE(read<ZelDbPolygon>(all[2])->styleId().isNull());
}

TEST_F(HatchAndBlockTest, NestedObjectsTakeTheirLookFromTheReference) {
    const XoDbObjectId block = addBlock(L"Door"), line = draw("open 0,0 9,0", block), layer = addLayer(L"Doors");
    write(line)->setLayerId(layer);
    // Two references share one definition, which is changed and counted once. Layer 0 inside a
    // block stands for the layer of the reference.
    on({addReference(block), addReference(block, {0, 20, 0})}, L"ZelSetNestedObjectsByBlock ");
    EXPECT_TRUE(said(L"\n1 block definition(s) changed."));
    const auto changed = read(line);
    EXPECT_EQ(changed->layer(), L"0");
    EXPECT_TRUE(changed->color().isByBlock());
    EXPECT_EQ(changed->linetype(), L"ByBlock");
    EXPECT_EQ(changed->lineweight(), -2);
    EXPECT_EQ(changed->plotStyleType(), XoDbEntity::PlotStyleType::ByBlock);
}

TEST_F(HatchAndBlockTest, ACopiedDefinitionGetsAFreeNameAndKeepsItsOrigin) {
    const XoDbObjectId block = addBlock(L"Door"), taken = addBlock(L"Door (2)");
    write<XoDbBlockTableRecord>(block)->setOrigin({5, 0, 0});
    draw("open 0,0 9,0", block);
    const XoDbObjectId reference = addReference(block);
    const auto blockName = [&] {
        return std::wstring(
            read<XoDbBlockTableRecord>(read<XoDbBlockReference>(reference)->blockTableRecord())->name());
    };
    // References to different blocks are refused as a whole, so the first one must still show the
    // old name.
    on({reference, addReference(taken)}, L"ZelCopyBlockDefAndAssign ");
    EXPECT_TRUE(said(L"must all use the same block"));
    EXPECT_EQ(blockName(), L"Door");

    on({reference}, L"ZelCopyBlockDefAndAssign ");
    EXPECT_EQ(blockName(), L"Door (3)");
    // The line from 0 to 9 is shown from -5 to 4 only if the copy has taken over the origin 5.
    EXPECT_EQ(describe({reference}), "Line -5,0 4,0 length 9");
}
