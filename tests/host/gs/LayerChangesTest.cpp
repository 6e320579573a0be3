/*
 * Checks that a drawn scene follows changes of layers, both sparingly and completely. The first
 * test draws, freezes one layer, draws again and compares how often each entity was redrawn. The
 * second builds a host drawing with nested blocks and an attached drawing that has an attachment
 * of its own, then applies a repeatable series of random changes. After about half of them it
 * checks the scene for the model view and for a viewport on the sheet. The drawing, its layer list
 * and its entity list carry over from round to round, so a failure can depend on the rounds before
 * it.
 */
#include <gtest/gtest.h>

#include <random>

#include "Drawing.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/ViewState.h"
#include "system/files/File.h"
#include "system/text/Text.h"
#include "tests/support/SceneCheck.h"

using Volo::ErrorStatus;

namespace {

// Call sites use the result as a temporary, which lives until the end of the full statement, so
// one change is over before the next statement opens anything.
template <class T>
XoDbOpened<T> write(XoDbObjectId id) {
    return XoDbOpened<T>(id, XoDb::OpenMode::ForWrite);
}

// A failed attachment is reported but does not stop the caller, because gtest's ASSERT macros
// cannot be used in a function that returns a value.
XoDbObjectId attach(const std::wstring& file, const wchar_t* name, XoDbDatabase& host) {
    XoDbObjectId reference;
    EXPECT_EQ(xoedXrefAttach(file.c_str(), name, reference, &host), ErrorStatus::Ok);
    return reference;
}

}  // namespace

TEST(DrawnScene, ChangedLayerRedrawsOnlyWhatUsesIt) {
    Drawing drawing;
    const XoDbObjectId walls = drawing.addLayer(L"Walls"), doors = drawing.addLayer(L"Doors");
    const XoDbObjectId unused = drawing.addLayer(L"Unused"), block = drawing.addBlock(L"Door");
    const XoDbObjectId inBlock = drawing.add(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1, 0, 0)), block);
    const XoDbObjectId wall = drawing.make<XoDbLine>(XoGePoint3d(), XoGePoint3d(9, 0, 0));
    const XoDbObjectId door = drawing.make<XoDbBlockReference>(XoGePoint3d(), block);
    write<XoDbLine>(wall)->setLayerId(walls);
    write<XoDbLine>(inBlock)->setLayerId(doors);
    const struct {
        const char* name;
        XoDbObjectId layer;
        // Expected increases of the counters, not totals. Freezing Doors gives 0 and 1: the wall
        // stays as it is, while the reference is redrawn for the line inside its block.
        int wallRedraws, doorRedraws;
    } cases[] = {{"its own", walls, 1, 0}, {"one in its block", doors, 0, 1}, {"an unused one", unused, 0, 0}};
    for (const auto& c : cases) {
        const auto draw = [&] { XoGsDrawnScene::of(drawing.space(), XoGsViewState::current()); };
        // Brings the scene up to date before the counters are read; otherwise the first drawing of
        // the entities would count as a redraw caused by the layer. Layers frozen by earlier cases
        // stay frozen, which is why only differences are compared.
        draw();
        const int wallBefore = XoGsDrawnScene::redrawCount(wall), doorBefore = XoGsDrawnScene::redrawCount(door);
        write<XoDbLayerTableRecord>(c.layer)->setFrozen(true);
        draw();
        EXPECT_EQ(XoGsDrawnScene::redrawCount(wall) - wallBefore, c.wallRedraws) << c.name;
        EXPECT_EQ(XoGsDrawnScene::redrawCount(door) - doorBefore, c.doorRedraws) << c.name;
    }
}

// Layers are used by entities, in nested blocks, by layer on layer "0" in blocks, and in external references.
TEST(DrawnScene, IsUpToDateAfterRandomChangesOfLayers) {
    const std::wstring folder = xoFromUtf8(testing::TempDir());
    // The names are joined without a separator because TempDir() ends with one.
    const std::wstring innerFile = folder + L"layers-inner.dwg", outerFile = folder + L"layers-outer.dwg";
    const auto addLine = [](Drawing& drawing, int length, XoDbObjectId layer, XoDbObjectId block = {}) {
        const XoDbObjectId id =
            drawing.add(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(length, 1, 0)), block);
        write<XoDbLine>(id)->setLayerId(layer);
        return id;
    };
    {
        // Both source drawings are destroyed at the end of this scope, so the host created below
        // loads them from their files. The inner file must be saved before the outer drawing can
        // attach it.
        Drawing inner;
        addLine(inner, 1, inner.addLayer(L"Walls"));
        ASSERT_EQ(inner.database->saveAs(innerFile.c_str()), ErrorStatus::Ok);
        Drawing outer;
        addLine(outer, 2, outer.addLayer(L"Walls"));
        write<XoDbEntity>(attach(innerFile, L"Inner", *outer.database))->setLayerId(outer.addLayer(L"Files"));
        ASSERT_EQ(outer.database->saveAs(outerFile.c_str()), ErrorStatus::Ok);
    }

    Drawing drawing;
    const XoDbObjectId zero = xodbLayerId(*drawing.database, L"0");
    XoDbObjectIdArray layers, entities;
    for (const wchar_t* name : {L"A", L"B", L"C", L"D", L"E", L"F"})
        layers.append(drawing.addLayer(name));
    const XoDbObjectId inner = drawing.addBlock(L"Inner block"), outer = drawing.addBlock(L"Outer block");
    // The elements of a braced list are evaluated from left to right, and the nested reference
    // comes last, so back() in the next statement is that reference.
    entities.append({addLine(drawing, 3, zero, inner), addLine(drawing, 4, layers[0], inner),
                     addLine(drawing, 5, layers[1], outer),
                     drawing.add(std::make_unique<XoDbBlockReference>(XoGePoint3d(), inner), outer)});
    write<XoDbEntity>(entities.back())->setLayerId(layers[2]);
    // One line and one reference for each of the six layers. Even i inserts the outer block and
    // odd i the inner one, so both depths of nesting occur on several layers.
    for (int i = 0; i < 6; ++i) {
        entities.append(addLine(drawing, 10 + i, layers[i]));
        entities.append(drawing.make<XoDbBlockReference>(XoGePoint3d(0, 5 * i, 0), i % 2 ? inner : outer));
        write<XoDbEntity>(entities.back())->setLayerId(layers[i]);
    }
    entities.append(attach(outerFile, L"Outer", *drawing.database));
    // Replaces the six layers by the records of the whole table, read after the attachment, so
    // that the changes are not limited to the layers created above.
    layers = XoDbOpened<XoDbSymbolTable>(drawing.database->tableId(XoDbTable::Layers))->records();

    const XoDbObjectId viewport = drawing.add(std::make_unique<XoDbViewport>(), drawing.database->paperSpaceId());
    XoGsViewState sheetView;
    ASSERT_TRUE(XoGsViewState::read(viewport, sheetView));
    // The fixed seed and plain remainders give the same sequence on each run, so the round named
    // in a failure can be reproduced.
    std::mt19937 random(5);
    // The list must not be empty, since the remainder would divide by zero. Both lists only grow
    // during the rounds.
    const auto pick = [&](const XoDbObjectIdArray& ids) { return ids[static_cast<int>(random() % ids.size())]; };
    for (int round = 0; round < 400; ++round) {
        const XoDbObjectId layer = pick(layers);
        const int change = static_cast<int>(random() % 8);
        switch (change) {
            case 0:
                write<XoDbLayerTableRecord>(layer)->setOff(random() % 2);
                break;
            case 1:
                write<XoDbLayerTableRecord>(layer)->setFrozen(random() % 2);
                break;
            case 2:
                // The remainder is 0 to 6, so the colour index is 1 to 7.
                write<XoDbLayerTableRecord>(layer)->setColor(XoCmColor::ofIndex(1 + random() % 7));
                break;
            case 3:
                write<XoDbLayerTableRecord>(layer)->setName((L"Name " + std::to_wstring(round)).c_str());
                break;
            case 4:
                write<XoDbViewport>(viewport)->freezeLayersInViewport({layer});
                break;
            case 5:
                write<XoDbViewport>(viewport)->thawLayersInViewport({layer});
                break;
            case 6:
                write<XoDbEntity>(pick(entities))->setLayerId(layer);
                break;
            case 7:
                // The new layer joins the list, so later rounds can pick it too, and the number of
                // the round keeps its name unique.
                layers.append(drawing.addLayer((L"New " + std::to_wstring(round)).c_str()));
                write<XoDbEntity>(pick(entities))->setLayerId(layers.back());
                break;
        }
        if (random() % 2)
            continue;  // several changes at once
        const std::string what = "round " + std::to_string(round) + ", change " + std::to_string(change);
        expectSceneIsUpToDate(drawing.space(), XoGsViewState::current(), what);
        expectSceneIsUpToDate(drawing.space(), sheetView, what + ", in the viewport");
        // Later rounds build on the same state and would only repeat the failure. Leaving the loop
        // instead of the test still lets the files be removed.
        if (testing::Test::HasFailure())
            break;
    }
    XoFile::remove(innerFile);
    XoFile::remove(outerFile);
}
