// The pickfirst set, live previews, and settings that depend on variables.
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "base/grip/GripManager.h"
#include "host/db/entities/Lines.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/LivePreview.h"
#include "host/ed/selection/Selection.h"
#include "tests/support/HostTest.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

// The answer depends on the context, the running command and the selection. During ZELTEST the
// context made with false is refused and the one made with true accepted. Once a mass element is
// picked, even the latter is refused.
TEST_F(HostTest, PreviewsOfProductObjectsAreRefused) {
    XoEdLivePreviewContext ofPalette(false), ofCommand(true);
    EXPECT_EQ(xoedRequestLivePreview(nullptr), ErrorStatus::PreviewRefused);
    EXPECT_EQ(xoedRequestLivePreview(&ofPalette), ErrorStatus::Ok);
    session().defineCommand(L"ZELTEST", 0, [&] {
        EXPECT_EQ(xoedRequestLivePreview(&ofPalette), ErrorStatus::PreviewRefused);
        EXPECT_EQ(xoedRequestLivePreview(&ofCommand), ErrorStatus::Ok);
    });
    run(L"ZELTEST\n");

    auto* element = new ZelDbMassElem;
    ASSERT_EQ(Zel::appendToCurrentSpace(element), ErrorStatus::Ok);
    Zelu::setPickfirstId(element->id());
    // Makes sure that the pick has reached the document's data, on which the next answer relies.
    EXPECT_EQ(ZelDocumentDataZelCore::current()->pickfirstIds.length(), 1);
    EXPECT_EQ(xoedRequestLivePreview(&ofCommand), ErrorStatus::PreviewRefused);
}

TEST_F(HostTest, PickfirstChangesAreIgnoredDuringArrayCommand) {
    run(L"LINE 0,0 1,1\n\n");
    const XoDbObjectIdArray line = Zel::objectsOfClass(database(), XoDbLine::desc());
    // A reference to the document's own list, so it shows each later change.
    const XoDbObjectIdArray& kept = ZelDocumentDataZelCore::current()->pickfirstIds;
    session().defineCommand(L"Array", 0, [&] { Zelu::setPickfirstIds(line); });
    run(L"ARRAY\n");
    EXPECT_TRUE(kept.isEmpty());
    // The same call is accepted outside the command, so the command was the reason for ignoring
    // it.
    Zelu::setPickfirstIds(line);
    EXPECT_EQ(kept, line);

    // The grips are restored after a palette has changed the objects.
    XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    ZelDocumentDataZelCore::current()->restorePickfirstAfterPropertyChange = true;
    // Sets the pickfirst set to itself with an empty list beside it. The one gripped object found
    // afterwards is the line.
    xoedCommandRunner().runModeless(L"opm_chgprop", [&] { sets.setFirst(document(), {}, sets.pickfirst(document())); });
    EXPECT_EQ(sets.gripped(document()).size(), 1u);
}

// The tolerance is unset at first, so the 0.5 must come from SETVAR. The other two variables reach
// the grip manager and the document's data.
TEST_F(HostTest, SettingsFollowVariables) {
    EXPECT_FALSE(zelCompareTolerance());
    run(L"SETVAR ZELVCOMPARETOLERANCE 0.5\nSETVAR GRIPHOT 3\nSETVAR ZELPSDVISIBILITY 1\n");
    EXPECT_EQ(zelCompareTolerance(), 0.5);
    EXPECT_EQ(ZelGripManager::instance().hotColor(), 3);
    EXPECT_EQ(ZelDocumentDataZelCore::current()->psdVisibility, 1);
}
