// The features of in-place editing that only the editors and command groups of other modules use.
#include "app/CoreServices.h"
#include "base/entity/MassElem.h"
#include "base/profiles/ProfileDef.h"
#include "base/session/Session.h"
#include "profiles/inplace/InplaceCommands.h"
#include "profiles/inplace/InplaceEditHandler.h"
#include "profiles/inplace/InplaceProfileGrips.h"
#include "tests/profiles/inplace/InplaceTest.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/styles/StyleRegister.h"

using Volo::ErrorStatus;
using Handler = ZelUiInplaceEditorCommandHandler;
using ComponentOptions = ZelDbEditInPlaceProfile::Options;

// Has `squares` components, which lie at (1000, 0).
class SquaresEditor : public ZelDbKeptListsEditor {
    XO_CLASS(SquaresEditor)

public:
    // With no squares and no mass element nothing is added, and the start then fails. A mass
    // element is added after the squares, so it is the last component.
    ErrorStatus makeComponents(ZelDbEntity&) override {
        for (int i = 0; i < squares; ++i) {
            auto square = std::make_unique<ZelDbEditInPlaceProfile>();
            // No corner lies at the insertion point 0,0, so a grip there cannot be mistaken for a
            // corner. In the world the first corner is at 1010,10.
            square->setProfile(profileOf("10,10 100,10 100,100 10,100"));
            square->setLocation({1000, 0, 0});
            square->setOptions(componentOptions);
            addComponent(std::move(square));
        }
        return hasMassElement ? addComponent(std::make_unique<ZelDbMassElem>()) : ErrorStatus::Ok;
    }
    // Like apply(), only notes the call and returns Ok, so the tests can read which of them ran
    // and in what order.
    ErrorStatus commit(XoDbObject*) override { return log += "commit ", ErrorStatus::Ok; }
    ErrorStatus apply(int index, XoDbObject*) override {
        return log += "apply " + std::to_string(index) + " ", ErrorStatus::Ok;
    }
    // The edit state that the parent gets when it is the parent that stays selected;
    // PickModeDecidesWhatIsSelected checks it.
    XoRxClass* parentEditState() const override { return ZelEditStateInPlaceEdit::desc(); }

    int squares = 1;
    bool hasMassElement = false;
    ComponentOptions componentOptions;
    // Static, because the editor is handed over to the handler and the tests read the log without
    // it.
    static inline std::string log;
};
XO_CLASS_BODY_NAMED(SquaresEditor, L"SquaresEditor", L"ZelDbKeptListsEditor", xorxMake<SquaresEditor>, 0, L"SQUARES",
                    nullptr)

namespace {

// Performs every operation, and reverses the default answer to the queries in `reversed`.
class SquaresGroup : public ZelUiCmd {
public:
    void getServedClasses(XoArray<XoRxClass*>& classes) override { classes.append(SquaresEditor::desc()); }
    // Returning true reports the operation as done, so the command does not carry it out itself;
    // the tests look at what was offered.
    bool doInplaceEditOperation(XoRxClass*, XoRxClass*, ZelInplaceOperation operation,
                                const ZelInplaceEditIds& ids) override {
        taken.push_back(operation);
        lastIds = ids;
        return true;
    }
    bool queryInplaceEditOperation(XoRxClass*, XoRxClass*, ZelInplaceQuery query, bool& allowed) override {
        // The default answer arrives in `allowed` and is flipped only if the query is listed: true
        // with one match becomes false, and without a match it stays.
        allowed ^= std::ranges::count(reversed, query) > 0;
        return true;
    }

    std::vector<ZelInplaceOperation> taken;
    ZelInplaceEditIds lastIds;
    std::vector<ZelInplaceQuery> reversed;
};

class OtherEditors : public InplaceTest {
protected:
    OtherEditors() {
        // The class must be registered before an editor of it is made or the group names it as
        // served.
        SquaresEditor::rxInit();
        zelCommandGroupManager()->addCommandGroup(&m_group);
    }
    // The manager holds a pointer to a member of this fixture, so the group has to be taken out
    // before it is destroyed.
    ~OtherEditors() override { zelCommandGroupManager()->removeCommandGroup(&m_group); }

    // Clears the log first, so notices() tells only of the latest execution. The command flags let
    // the handler see the selection that was there before.
    bool execute(Handler& handler) {
        handler.parentId = m_mask;
        zelBaseSession()->editorEvents()->clearLog();
        return askWith([&] { return handler.execute(); }, L"", XoEdCommandFlag::UsePickfirst | XoEdCommandFlag::Redraw);
    }
    // The handler belongs to the caller, who can set its options or override its steps beforehand
    // and use it again for a save.
    bool startWith(Handler& handler, const ComponentOptions& options = {}, int squares = 1) {
        auto editor = std::make_unique<SquaresEditor>();
        editor->squares = squares;
        editor->componentOptions = options;
        // Names the mask's definition as an object to keep. This is what the style register marks
        // during the edit and whose users are redrawn at the end.
        editor->setKeptLists({m_definition}, {});
        handler.editData = std::move(editor);
        handler.state = Handler::State::Start;
        return execute(handler);
    }
    bool startWith(const ComponentOptions& options, int squares = 1) {
        Handler handler;
        return startWith(handler, options, squares);
    }
    // A new handler is enough to end the edit: it gets only the state and, in execute(), the
    // parent, and has to find the rest from the running edit.
    bool end(Handler::State state = Handler::State::Discard) {
        Handler handler({}, state);
        return execute(handler);
    }
    static std::string notices() { return joined(zelBaseSession()->editorEvents()->log()); }
    static bool hasEditState(XoDbObjectId id) { return ZelGripManager::instance().editStates().state(id); }

    SquaresGroup m_group;
};

}  // namespace

TEST_F(OtherEditors, PickModeDecidesWhatIsSelected) {
    Handler onParent;
    onParent.pickMode = ZelInplacePickMode::Parent;
    ASSERT_TRUE(startWith(onParent));
    EXPECT_EQ(selection(), XoDbObjectIdArray{m_mask});
    EXPECT_TRUE(hasEditState(m_mask));
    EXPECT_FALSE(hasEditState(component()));
    // With the parent picked, the replacement works the other way round: selecting the component
    // gives the mask.
    runOn({component()}, L"");
    EXPECT_EQ(selection(), XoDbObjectIdArray{m_mask});
    EXPECT_TRUE(end());
    EXPECT_FALSE(hasEditState(m_mask));

    Handler onNothing;
    onNothing.pickMode = ZelInplacePickMode::None;
    const XoDbObjectId other = place(m_definition);
    runOn({other}, L"");
    ASSERT_TRUE(startWith(onNothing));
    EXPECT_EQ(selection(), XoDbObjectIdArray{other});
    // The earlier selection stays, and as the component is not selected, it has no grips.
    EXPECT_EQ(state(), "registry component transaction variable window ");
}

TEST_F(OtherEditors, RunsWithoutTransactionAndUcsSwitch) {
    Handler handler;
    handler.useLongTransaction = handler.switchUcs = false;
    ASSERT_TRUE(startWith(handler));
    EXPECT_EQ(notices(), joined({L"start begins", L"started in place"}));
    EXPECT_EQ(state(), "registry component grips variable window ");
    EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo({}));
    EXPECT_FALSE(ZelStyleRegister::theRegister().isStyleUnmarked(m_definition));

    // The user moves the UCS during an edit that did not switch it. A save leaves the new one
    // alone, while the discard further down goes back to that of the start.
    run(L"UCS Origin 5,5 ");
    handler.state = Handler::State::Save;
    // A save that does not end the edit, for the component with index 3.
    handler.endAfterSave = false;
    handler.applyIndex = 3;
    EXPECT_TRUE(execute(handler));
    EXPECT_TRUE(ZelInplaceEdits::isEdited(m_mask));

    handler.endAfterSave = true;
    EXPECT_TRUE(execute(handler));
    // The two saves together make one call of apply(), with applyIndex, and one of commit().
    EXPECT_EQ(SquaresEditor::log, "apply 3 commit ");
    EXPECT_EQ(notices(), joined({L"commit begins", L"committed", L"ended in place", L"ended"}));
    EXPECT_EQ(state(), "");
    EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo(at(5, 5)));
    EXPECT_TRUE(ZelStyleRegister::theRegister().isStyleUnmarked(m_definition));

    // Undoing the last save starts the edit again, and with it the marks on the definition.
    run(L"U ");
    EXPECT_FALSE(ZelStyleRegister::theRegister().isStyleUnmarked(m_definition));
    EXPECT_TRUE(end());
    EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo({})) << "a discard always restores the UCS";
    // The discard has ended the edit, so a commit finds none and says so.
    EXPECT_FALSE(end(Handler::State::Commit));
    EXPECT_TRUE(said(L"is not being edited"));
}

TEST_F(OtherEditors, UsersOfTheKeptObjectsAreRedrawnAtTheEnd) {
    const XoDbObjectId other = place(m_definition, at(300, 0));
    Handler handler;
    handler.useLongTransaction = false;  // its check-in would redraw everything
    ASSERT_TRUE(startWith(handler));
    // A command in between, after which the other mask must not be waiting for a redraw; what is
    // queued later therefore comes from the end of the edit.
    run(L"LINE 0,300 9,300 ");
    EXPECT_FALSE(xodbQueuedForRegen(*database()).contains(other));
    EXPECT_TRUE(end());
    EXPECT_TRUE(xodbQueuedForRegen(*database()).contains(other));
}

TEST_F(OtherEditors, FailedStartLeavesNoEditBehind) {
    // No components are made, so the start is given up and nothing of it may remain.
    EXPECT_FALSE(startWith({}, 0));
    EXPECT_EQ(notices(), joined({L"start begins", L"start abandoned"}));
    EXPECT_EQ(state(), "");

    struct : Handler {
        // The hook is called before the edit is set up, and returning false stops the start.
        bool onBeforeStart() override { return false; }
    } refusing;
    EXPECT_FALSE(startWith(refusing));
    EXPECT_EQ(state(), "");
}

TEST_F(OtherEditors, DiscardClearsUpAfterFailedCheckOut) {
    ASSERT_TRUE(startWith({}));  // creates the dictionary of long transactions
    ASSERT_TRUE(end());
    struct : Handler {
        bool startEdit() override {
            const XoDbObjectId transactions = parentId.database()->dictionaryId(XoDbHostDictionary::LongTransactions);
            const XoDbOpened<XoDbObject> inUse(transactions);  // so that no transaction can be added
            return Handler::startEdit();
        }
    } blocked;
    EXPECT_FALSE(startWith(blocked));
    EXPECT_EQ(notices(), joined({L"start begins", L"start abandoned"}));
    // The check-out fails when the edit is already registered, so the mask still counts as edited
    // and a discard is needed to clear up.
    EXPECT_TRUE(ZelInplaceEdits::isEdited(m_mask));

    EXPECT_TRUE(end());
    EXPECT_EQ(state(), "");
    EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo({}));
    // An ordinary edit must be able to start afterwards, with a transaction of its own.
    start();
    EXPECT_EQ(state(), kRunning);
}

TEST_F(OtherEditors, OnlySaveAcceptsAMassElement) {
    auto editor = std::make_unique<SquaresEditor>();
    editor->hasMassElement = true;
    Handler handler({}, Handler::State::Start);
    handler.editData = std::move(editor);
    ASSERT_TRUE(execute(handler));
    // The mass element was added last, after the square.
    const XoDbObjectId massElement = ZelInplaceEdits::components(database()).back();
    runOn({massElement}, L"ZelInplaceEditSaveAs ");
    runOn({massElement}, L"ZelInplaceEditSave ");
    // SaveAs never reached the group, so only the Save is listed, with the mass element as its
    // argument.
    EXPECT_EQ(m_group.taken, std::vector{ZelInplaceOperation::Save});
    EXPECT_EQ(m_group.lastIds.argument, massElement);
}

TEST_F(OtherEditors, CommandsOfferTheirOperationToTheEditorsGroup) {
    ASSERT_TRUE(startWith({}));
    // The group reports each operation as done, so no command goes on to ask for points, and even
    // Save leaves the edit running for the checks below.
    for (const std::wstring command : {L"SaveAs", L"HideEdge", L"ShowEdge", L"AddVertex", L"RemoveVertex", L"Save"})
        runOn({component()}, L"ZelInplaceEdit" + command + L" ");
    using enum ZelInplaceOperation;
    EXPECT_EQ(m_group.taken, (std::vector{SaveAs, HideEdge, ShowEdge, AddVertex, RemoveVertex, Save}));
    EXPECT_EQ(m_group.lastIds.argument, component());
    EXPECT_EQ(m_group.lastIds.parent, m_mask);
    EXPECT_EQ(m_group.lastIds.editor, ZelInplaceEdits::runningEditor(m_mask));
}

TEST_F(OtherEditors, GroupDecidesWhatTheMenuOffers) {
    using enum ZelInplaceQuery;
    using Kind = ZelDbEditInPlaceProfile::EditKind;
    // Each case lists the queries whose default answer is turned round. SaveAs is off by default
    // and so appears when reversed, while the others listed disappear. Remove Ring is missing
    // anyway, as the square has a single ring.
    const struct {
        Kind kind;
        std::vector<ZelInplaceQuery> reversed;
        const wchar_t* items;
    } cases[] = {
        {Kind::EdgesOnly, {}, L"Add Vertex|Remove Vertex|-|Hide Edge|Show Edge"},
        {Kind::EdgesOnly, {AddVertex, RemoveVertex, HideEdge}, L"Show Edge"},
        {Kind::Full,
         {AddVertex, RemoveVertex, AddRing, ReplaceRing, SaveAs},
         L"Save As New Profile...|Save All Changes|Discard All Changes"},
    };
    std::vector<ZelUiCmd*> groups;
    zelCommandGroupManager()->getCommandClasses(ZelDbEditInPlaceProfile::desc(), groups);
    // Several groups may serve the class, so the one that builds this menu is found by its type.
    const auto group =
        std::ranges::find_if(groups, [](ZelUiCmd* one) { return dynamic_cast<ZelUiCmdEditInPlaceProfile*>(one); });
    ASSERT_NE(group, groups.end());
    for (const auto& c : cases) {
        // Two components are made, so that the menu can be asked for one of them and for both;
        // with both, only the commands for the whole edit are offered.
        ASSERT_TRUE(startWith({.editKind = c.kind}, 2));
        m_group.reversed = c.reversed;
        EXPECT_EQ(itemsOf((*group)->getContextMenu(ZelDbEditInPlaceProfile::desc(), {component()})), c.items);
        EXPECT_EQ(
            itemsOf((*group)->getContextMenu(ZelDbEditInPlaceProfile::desc(), ZelInplaceEdits::components(database()))),
            L"Save All Changes|Discard All Changes");
        end();
    }
}

TEST_F(OtherEditors, ComponentOptionsDecideGripsAndRingValue) {
    ASSERT_TRUE(
        startWith({.insertionGrip = ZelDbEditInPlaceProfile::InsertionGrip::InsertionPoint, .wantsGrips = false}));
    // wantsGrips overrules the insertion grip that was asked for.
    EXPECT_TRUE(ZelGripManager::instance().grips(component()).empty());
    end();

    ASSERT_TRUE(startWith({.editKind = ZelDbEditInPlaceProfile::EditKind::EdgesOnly}));
    XoArray<XoGePoint3d> stretched;
    XoDbOpened<XoDbEntity>(component())->gripPoints(stretched);
    // The entity itself offers no points to stretch, yet the grip manager still has grips of its
    // own for the component.
    EXPECT_TRUE(stretched.isEmpty());
    EXPECT_EQ(ZelGripManager::instance().grips(component()).size(), 8u);
    end();

    auto made = std::make_unique<ZelDbProfileDef>();
    made->setRingValue(7);
    XoDbObjectId profile;
    ASSERT_EQ(ZelDbProfileDefDictionary(database()).add(L"P", made.get(), &profile), ErrorStatus::Ok);
    made.release()->close();
    ASSERT_TRUE(startWith({.insertionGrip = ZelDbEditInPlaceProfile::InsertionGrip::BasePoint, .definition = profile}));
    EXPECT_STREQ(ZelGripManager::instance().grips(component()).back()->toolTip(), L"Base point");
    // The component lies at 1000,0, so dropping the grip at 1030,40 puts the base point at 30,40
    // in the profile. The outline keeps its coordinates.
    session().feed(Token::grip(component(), {1000, 0, 0}));
    session().feed(Token::click({1030, 40, 0}));
    run();
    EXPECT_TRUE(edited().insertionPoint().isEqualTo({30, 40}));
    EXPECT_EQ(textOf(edited()), "10,10 100,10 100,100 10,100");

    // The circle straddles the right edge of the square at x = 100, and 120,50 is a point on it.
    // Once joined there is still one ring, which has the value 7 from the definition and not one
    // of its own.
    run(L"CIRCLE 100,50 20 ");
    runOn({component()}, L"ZelInplaceEditAddRing 120,50 Yes Join ");
    EXPECT_EQ(edited().ringAt(0)->value(), 7);
    EXPECT_TRUE(edited().insertionPoint().isEqualTo({30, 40}));

    // Stretching a vertex across the opposite edge makes an invalid shape, which is only previewed.
    const std::string before = textOf(edited());
    XoArray<XoGePoint3d> points;
    const XoDbOpened<ZelDbEditInPlaceProfile> square(component(), XoDb::OpenMode::ForWrite);
    square->gripPoints(points);
    // The corner 10,10 of the profile, seen from the component's place at 1000,0.
    const auto corner = std::ranges::find_if(points, [](const XoGePoint3d& p) { return p.isEqualTo({1010, 10, 0}); });
    // The offset takes the corner to 210,70 in the profile, beyond the right edge at x = 100, so
    // the edges cross. profile() keeps the last valid shape, and the crossing one is found in
    // invalidProfile().
    square->moveGripPoints({static_cast<int>(corner - points.begin())}, {200, 60, 0});
    EXPECT_EQ(textOf(*square->profile()), before);
    EXPECT_NE(square->invalidProfile(), nullptr);
}
