#include "util/view/ZoomToObjects.h"

#include "base/data/Access.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/commands/HostCommands.h"
#include "host/gs/ViewState.h"
#include "tests/support/AskingTest.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

// Inserts a block with a line from (0,0) to (10,20) at (100,0) and scale 2.
class ZoomingToObjects : public AskingTest {
protected:
    ZoomingToObjects() {
        XoDbBlockTableRecord* block = nullptr;
        XoDbObjectId blockId, line;
        Zel::createBlock(L"Door", database(), block, blockId);
        auto* const content = new XoDbLine({0, 0, 0}, {10, 20, 0});
        block->append(content, line);
        content->close();
        block->close();
        auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(100, 0, 0), blockId);
        reference->setScaleFactors(XoGeScale3d(2));
        nested.entries.push_back({line, {xoedAddToCurrentSpace(std::move(reference))}});
        XoGsViewState::setScreenSize(1600, 800);
    }
    ErrorStatus zoom(const ZelObjectContainer& objects, bool asText = false) {
        return ErrorStatus{askWith(
            [&] {
                ZelZoomOptions options(nullptr);
                options.sendAsText = asText;
                return toNumber(Zelu::zoomToObject(options, objects));
            },
            L"")};
    }
    ZelObjectContainer nested;
};

}  // namespace

TEST_F(ZoomingToObjects, FillsTheViewWithNestedObject) {
    for (const bool asText : {false, true}) {
        XoGsViewState view = XoGsViewState::current();
        view.height = 7;
        view.store();
        Zelu::setSysVar(L"CMDECHO", 1);
        EXPECT_EQ(zoom(nested, asText), ErrorStatus::Ok);
        EXPECT_NEAR(XoGsViewState::current().height, 44, 1e-6);
        EXPECT_TRUE(XoGsViewState::current().centrePoint().isEqualTo({110, 20, 0}));
        int echo = 0;
        Zelu::getSysVar(L"CMDECHO", echo);
        EXPECT_EQ(echo, 1);
        EXPECT_EQ(output().find(L"orner"), std::wstring::npos) << "ZOOM must not print its prompts.";
    }
}

TEST_F(ZoomingToObjects, ReturnsWhyItIsNotPossible) {
    EXPECT_EQ(zoom({}), ErrorStatus::InvalidInput);
    ZelObjectContainer gone;
    gone.entries.push_back({});
    EXPECT_EQ(zoom(gone), ErrorStatus::NoExtents);

    xodbLayoutManager().setCurrentLayout(L"Layout1");
    auto window = std::make_unique<XoDbViewport>();
    window->setWidth(50);
    window->setHeight(50);
    const XoDbObjectId id = xoedAddToCurrentSpace(std::move(window));
    run(L"MSPACE\n");
    ASSERT_EQ(xoedGetCurViewportObjectId(), id);
    XoDbOpened<XoDbViewport>(id, XoDb::OpenMode::ForWrite)->setLocked(true);
    const double height = XoGsViewState::current().height;
    EXPECT_EQ(zoom(nested), ErrorStatus::LockFailed);
    EXPECT_EQ(XoGsViewState::current().height, height);
}
