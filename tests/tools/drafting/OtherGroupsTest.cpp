// The context menu, and what the drafting tools leave to the command groups of other modules.
#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "base/app/Application.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "host/db/entities/OtherClasses.h"
#include "tests/tools/drafting/DraftingTest.h"
#include "tools/drafting/DraftingTools.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/DraftingToolRequests.h"

// Stands for the editor of the module that owns walls.
class ZelDbWallEndcapEditor : public ZelDbInplaceEditor {
    XO_CLASS(ZelDbWallEndcapEditor)
public:
    ErrorStatus makeComponents(ZelDbEntity&) override {
        auto profile = std::make_unique<ZelDbEditInPlaceProfile>();
        profile->setProfile(profileOf("0,0 10,0 10,10 0,10"));
        return addComponent(std::move(profile));
    }
    ErrorStatus commit(XoDbObject*) override { return ErrorStatus::Ok; }
};
XO_CLASS_BODY(ZelDbWallEndcapEditor, ZelDbInplaceEditor, xorxMake<ZelDbWallEndcapEditor>)

namespace {

// Takes every request about objects of one class, and forbids arranging them.
class TakingGroup : public ZelUiCmd {
public:
    explicit TakingGroup(XoRxClass* served) : m_served(served) { zelCommandGroupManager()->addCommandGroup(this); }
    ~TakingGroup() override { zelCommandGroupManager()->removeCommandGroup(this); }

    void getServedClasses(XoArray<XoRxClass*>& classes) override { classes.append(m_served); }
    bool checkDraftingToolMenu(const ZelUiDraftingToolMenuParams&, bool& isOffered) override {
        isOffered = false;
        return true;
    }
    bool doDraftingToolCommand(ZelUiDraftingToolCmdParams& request) override {
        requests += xoFormat(L"%d", static_cast<int>(request.operation));
        if (request.line)
            requests += xoFormat(L" along %g,%g", request.line->direction().x, request.line->direction().y);
        if (request.boundaryProfile)
            requests += xoFormat(L" area %g", request.boundaryProfile->area());
        requests += L";";
        return true;
    }

    std::wstring requests;

private:
    XoRxClass* m_served;
};

// Supplies the targets of every command that asks for them.
struct SupplyingGroup : ZelUiCmd {
    bool getDraftingToolTargets(ZelLineworkOperation, XoDbObjectIdArray& targets, bool& proceeds) override {
        targets = supplied;
        proceeds = !supplied.isEmpty();
        return true;
    }

    XoDbObjectIdArray supplied;
};

class OtherGroupsTest : public DraftingTest {
protected:
    // Returns the first word of each item; a separator is "|".
    static std::wstring menuOf(const XoDbObjectIdArray& ids) {
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(XoDbEntity::desc(), ids));
        std::wstring words;
        for (int i = 0; menu && i < menu->count(); ++i) {
            CMenu* const tools = menu->textAt(i) == L"Drafting Tools" ? menu->subMenuAt(i) : nullptr;
            for (int k = 0; tools && k < tools->count(); ++k) {
                const std::wstring text = tools->textAt(k);
                words += (k ? L" " : L"") + (text.empty() ? L"|" : text.substr(0, text.find(L' ')));
            }
        }
        return words;
    }
};

const std::wstring kArranging = L"Array Reposition Space Center";

}  // namespace

TEST_F(OtherGroupsTest, TheMenuOffersWhatSuitsAllSelectedObjects) {
    const XoDbObjectId line = draw("open 0,0 9,0"), closed = draw("closed 0,0 9,0 9,9"),
                       polygon = draw("polygon 0,0 9,0 9,9"), point = add(std::make_unique<XoDbPoint>()),
                       frame = add(std::make_unique<XoDbFrame>());
    EXPECT_EQ(menuOf({line}), L"Trim Extend Divide Subtract Obscure Crop | " + kArranging);
    EXPECT_EQ(menuOf({closed}), L"Trim Divide Subtract Obscure Crop Merge | " + kArranging);
    EXPECT_EQ(menuOf({polygon, line}), L"Trim Divide Subtract Crop | " + kArranging);
    EXPECT_EQ(menuOf({line, frame}), L"");
    EXPECT_EQ(menuOf({point, frame}), kArranging);

    const TakingGroup group(XoDbLine::desc());
    EXPECT_EQ(menuOf({line}), L"Trim Extend Divide Subtract Obscure Crop");
    EXPECT_EQ(menuOf({line, point}), L"");
}

TEST_F(OtherGroupsTest, AGroupThatTakesARequestReplacesTheEngine) {
    TakingGroup group(XoDbLine::desc());
    const XoDbObjectId line = draw("open 0,0 100,0");
    on({line}, L"ZelLineworkCrop \n0,-5 10,5 ");
    on({line}, L"ZelLineworkTrim 40,0 40,10 7,0 ");
    EXPECT_EQ(group.requests, L"2 area 100;1 along -0,-10;");
    EXPECT_EQ(entitiesOf(), XoDbObjectIdArray{line});
}

TEST_F(OtherGroupsTest, AGroupThatSuppliesTargetsReplacesThePrompt) {
    auto* const group = new SupplyingGroup;
    xoCast<ZelAppQpo>(Zel::loadedApplications().back())->addCommandGroup(group);
    const XoDbObjectId line = draw("open 0,0 100,0");
    output();
    run(L"ZelLineworkSubtract ");
    EXPECT_FALSE(said(L"Select")) << "the group declines to proceed";

    group->supplied = {line};
    run(L"ZelLineworkTrim 40,0 40,10 70,0 ");
    EXPECT_EQ(drawing(), "Line 0,0 40,0 length 40");
}

TEST_F(OtherGroupsTest, DuringAnEndcapEditTheToolsWorkOnItsProfileOnly) {
    ZelDbWallEndcapEditor::rxInit();
    draw("open 30,-20 30,20");
    const XoDbObjectId wall = draw("polygon 200,0 209,0 209,9");
    std::unique_ptr<ZelDbInplaceEditor> editor = std::make_unique<ZelDbWallEndcapEditor>();
    XoDbObjectId editorId;
    ASSERT_EQ(ZelInplaceEdits::start(*write<ZelDbEntity>(wall), editor, editorId), ErrorStatus::Ok);
    const XoDbObjectId profile = ZelInplaceEdits::components(database()).front();
    write<XoDbBlockTableRecord>(currentSpaceId())->takeOver(profile);

    EXPECT_EQ(menuOf({profile}), L"Trim Extend Subtract Merge Fillet Chamfer | " + kArranging);
    for (const wchar_t* idle : {L"ZelLineworkCrop ", L"ZelLineworkObscure ", L"ZelLineworkDivide ",
                                L"ZelLineworkArray ", L"ZelRepositionFrom ", L"ZelLineworkCenter "}) {
        output();
        run(idle);
        EXPECT_FALSE(said(L"Select")) << idle;
    }
    on({profile}, L"ZelLineworkTrim 4,0 4,10 ");
    EXPECT_NEAR(read<ZelDbEntity>(profile)->profile()->area(), 40, 1e-9);

    TakingGroup group(ZelDbEditInPlaceProfile::desc());
    on({profile}, L"ZelLineworkExtend 30,5 ");
    EXPECT_EQ(group.requests, L"5 along 0,40;");
    ZelInplaceEdits::end(wall);
    EXPECT_FALSE(ZelUiCmdDraftingTools::isWallEndcapEditing());
}
