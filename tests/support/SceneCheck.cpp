/*
 * Checks the scene kept for a view against a fresh drawing of each entity in the space. Both are
 * turned into pictures, so a failure lists the lines that differ.
 */
#include "tests/support/SceneCheck.h"

#include <gtest/gtest.h>

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gs/DrawnScene.h"
#include "tests/support/Picture.h"

void expectSceneIsUpToDate(XoDbObjectId space, const XoGsViewState& view, const std::string& what) {
    const XoGsDrawnScene* const scene = XoGsDrawnScene::of(space, view);
    ASSERT_TRUE(scene) << what;
    int count = 0;
    scene->forEach([&](const XoGsDrawnScene::Entity&) { ++count; });
    const XoDbObjectIdArray ids = XoDbOpened<XoDbBlockTableRecord>(space)->entityIds();
    // The loop below starts from the space's entities, so only this count reveals surplus ones in
    // the scene.
    ASSERT_EQ(count, ids.length()) << what;
    for (const XoDbObjectId id : ids) {
        XoGiRecorder recorder(space.database());
        recorder.setView(view.viewInfo());
        recorder.setHonourLayers(true);
        recorder.draw(XoDbOpened<XoDbEntity>(id).get());
        EXPECT_EQ(differences(pictureOf(recorder), pictureOf(scene->find(id)->records)), "") << what;
    }
}
