/*
 * Runs general commands as a user would type them and checks the dialogs, opened help pages,
 * context menus and printed texts that follow. Answers are queued as typed text or as tokens for
 * selections, picks and menu choices, and a command then takes them in that order. Dialogs and
 * programs are not really opened; their records are compared instead. Some settings are shared by
 * the whole process, so tests that change them set them back.
 */
#include "app/CoreServices.h"
#include "base/app/SystemTools.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/entity/MassElem.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/profiles/Polygon.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Outlines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Text.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Field.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Variables.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "system/process/Shell.h"
#include "system/ui/TaskDialog.h"
#include "tests/support/AskingTest.h"
#include "tests/support/Follower.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/commands/CourtesyMessages.h"
#include "util/commands/RememberedAnswers.h"
#include "util/selection/Pickfirst.h"

using Token = XoEdInputToken;
using Volo::ErrorStatus;

namespace {

class GeneralCommands : public AskingTest {
protected:
    static XoDbObjectId addLine(const XoGePoint3d& from, const XoGePoint3d& to) {
        return xoedAddToCurrentSpace(std::make_unique<XoDbLine>(from, to));
    }
};

}  // namespace

TEST_F(GeneralCommands, SavingForPreviousVersionShowsNotice) {
    // A dialog adds one entry to the transcript, so comparing sizes tells whether one was shown.
    // The value 33 shows none, 32 does.
    const size_t before = XoUiScript::instance().transcript().size();
    displaySavingToPreviousVersionMsg(33);
    EXPECT_EQ(XoUiScript::instance().transcript().size(), before);
    displaySavingToPreviousVersionMsg(32);
    EXPECT_NE(XoUiScript::instance().transcript().back().find(L"saved for a previous version"), std::wstring::npos);
    EXPECT_NE(XoUiScript::instance().transcript().back().find(L"[8"), std::wstring::npos) << "Close";

    // While a script runs, the notice is printed on the command line instead, and the transcript
    // does not grow.
    xoedCommandRunner().setScriptRuns(true);
    output();
    displaySavingToPreviousVersionMsg(32);
    EXPECT_TRUE(said(L"saved for a previous version"));
    EXPECT_EQ(XoUiScript::instance().transcript().size(), before + 1);
    // Has to be reset here. With a script still running no dialog would appear anyway, and the
    // check that No suppresses it would prove nothing.
    xoedCommandRunner().setScriptRuns(false);

    run(L"ZelFileSaveMessage\nNo\nZelObjectCopyMessage\nNo\n");
    displaySavingToPreviousVersionMsg(32);
    EXPECT_EQ(XoUiScript::instance().transcript().size(), before + 1);
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.MixedVersion"), 1);
    run(L"ZelFileOpenMessage\n\nZelObjectCopyMessage\n\x03");
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.SavingToPreviousVersion"), 0);
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.MixedVersion"), 1) << "cancelled";
}

TEST_F(GeneralCommands, HelpCommandsOpenAddressesFilesAndTopics) {
    resbuf prefix;
    // The expected file paths below start from the folder of this file, not from the file itself.
    prefix.type = XoRb::Text, prefix.text = L"C:\\Help\\host.chm";
    xoedStoreVar(L"HELPPREFIX", prefix);
    // The edition picks the variant of a page: 3 leads to the Architecture files and addresses, 7
    // to those of Services.
    const struct {
        const wchar_t *command, *opened;
        int edition;
    } cases[] = {
        {L"ZelSkillBuilders\n", L"https://learn.brennix.example/architecture", 3},
        {L"ZelInterfaceOverview\n", L"C:\\Help\\Services\\Interface.htm", 7},
        {L"ZelWhereIsMyCommand\n", L"\"C:\\Help\\Architecture.chm\" \"CommandsOfOtherVersions.htm\" 1", 3},
        {L"ZelNewFeaturesWorkshop\n", L"C:\\Help\\Architecture\\NewFeatures.htm", 3},
        {L"ZelRibbonCommandLocator\n", L"https://learn.brennix.example/services/commands", 7},
        {L"ZelHelpActiveX\n", L"\"C:\\Help\\Architecture.chm\" \"Automation\" 0", 3},
    };
    for (const auto& c : cases) {
        ZelSystemTools::setProductCode(c.edition);
        run(c.command);
        // What a command opens may show up in the printed text or in the last entry of the shell's
        // log, so both are searched as one.
        const std::wstring text = output() + (XoShell::log().empty() ? L"" : XoShell::log().back());
        EXPECT_NE(text.find(c.opened), std::wstring::npos) << xoToUtf8(text);
    }
    // The product code is static and would otherwise stay at the last case's value for whatever
    // runs next.
    ZelSystemTools::setProductCode(3);

    // The prepared answer serves one call. The first command succeeds with it, while the second
    // finds no program and says so.
    XoShell::answerNext(XoShell::Done);
    run(L"ZelSkillBuilders\n");
    EXPECT_FALSE(said(L"can't be opened"));
    run(L"ZelSkillBuilders\n");
    EXPECT_TRUE(said(L"\"https://learn.brennix.example/architecture\" can't be opened.")) << "no program for it";
}

TEST_F(GeneralCommands, EntityContextMenuDependsOnSelection) {
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 0, 0}), other = addLine({0, 5, 0}, {10, 5, 0});
    const XoDbObjectId solid = xoedAddToCurrentSpace(std::make_unique<ZelDbMassElem>());
    const XoDbObjectId text = xoedAddToCurrentSpace(std::make_unique<XoDbText>());
    auto made = std::make_unique<XoDbTableEntity>();
    // The drawing takes over the object, but the test needs it later to set the selected cells,
    // hence the plain pointer taken before the move.
    XoDbTableEntity* const table = made.get();
    const XoDbObjectId tableId = xoedAddToCurrentSpace(std::move(made));
    const auto has = [&](const XoDbObjectIdArray& ids, const wchar_t* text) {
        return menuOf(ids).find(text) != std::wstring::npos;
    };
    EXPECT_TRUE(has({line}, L"Draw Another"));
    EXPECT_FALSE(has({line, other}, L"Draw Another"));
    EXPECT_FALSE(has({solid}, L"Draw Another"));
    EXPECT_TRUE(has({solid}, L"Select Similar"));
    EXPECT_TRUE(has({text, line}, L"Annotation Scales >"));
    const std::wstring ofText = menuOf({text});
    // The first and the last place are the same, so the entry is not repeated although lines offer
    // it as well.
    EXPECT_EQ(ofText.find(L"Annotation Scales"), ofText.rfind(L"Annotation Scales")) << "only from the menu of texts";
    EXPECT_TRUE(has({tableId}, L"Select Similar"));
    // With cells selected inside the table, the menu no longer offers commands for the table as a
    // whole.
    table->setSubSelection({0, 0, 1, 1});
    EXPECT_FALSE(has({tableId}, L"Select Similar"));

    // The tokens are used in this order: the selection must exist before the right click opens its
    // menu, and the menu before an item can be chosen. Starting from one line, the command selects
    // the second line too, but not the solid, the text or the table.
    for (const Token& token : {Token::select({line}), Token::rightClick({5, 0}), Token::menu(L"Select Similar")})
        session().feed(token);
    run();
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    EXPECT_EQ(selected, (XoDbObjectIdArray{line, other}));
}

TEST_F(GeneralCommands, MenuItemsHavePictures) {
    // Collects the texts of the owner-drawn items, those of sub-menus in the place where the
    // sub-menu stands. Other items are skipped, so an expected text such as "Convert to Mask...;
    // Draw Another; " may span entries that are not neighbours in the menu. It is a std::function
    // because a lambda held by auto could not call itself by name.
    const std::function<std::wstring(CMenu&)> pictured = [&](CMenu& menu) {
        std::wstring items;
        for (int i = 0; i < menu.count(); ++i)
            if (CMenu* const subMenu = menu.subMenuAt(i))
                items += pictured(*subMenu);
            else if (menu.stateAt(i) & kMenuOwnerDrawn)
                items += menu.textAt(i) + L"; ";
        return items;
    };
    auto outline = std::make_unique<XoDbPolyline>();
    for (const XoGePoint2d& corner : {XoGePoint2d(0, 0), {10, 0}, {10, 10}})
        outline->insertVertex(outline->vertexCount(), corner);
    outline->setClosed(true);
    const std::pair<XoDbObjectId, const wchar_t*> cases[] = {
        {addLine({0, 0, 0}, {10, 0, 0}), L"Trim Linework; "},
        {xoedAddToCurrentSpace(std::make_unique<ZelDbPolygon>()),
         L"Make Polylines; Make a Profile Definition...; Draw Another Like This; "},
        {xoedAddToCurrentSpace(std::make_unique<ZelDbLayoutGrid2d>()), L"Draw Another Like This; "},
        {xoedAddToCurrentSpace(std::make_unique<ZelDbMvBlockRef>()), L"Add Selected; "},
        {xoedAddToCurrentSpace(std::make_unique<ZelDbMaskBlockRef>()), L"Draw Another Like This; "},
        {xoedAddToCurrentSpace(std::move(outline)), L"Convert to Mask...; Draw Another; Object Viewer...; "},
    };
    for (const auto& [id, expected] : cases) {
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(id.runtimeClass(), {id}));
        ASSERT_TRUE(menu);
        const std::wstring items = pictured(*menu);
        EXPECT_NE(items.find(expected), std::wstring::npos) << xoToUtf8(items);
    }
}

TEST_F(GeneralCommands, RelationCommandsShowAndUpdateObjects) {
    Follower::rxInit();
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 0, 0});
    const XoDbObjectId follower = xoedAddToCurrentSpace(std::make_unique<Follower>());
    XoDbOpened<Follower>(follower, XoDb::OpenMode::ForWrite)->setHost(line);
    // The relations form a chain: last follows follower, which follows line. The plain command
    // lists the line directly below the follower, indented by two blanks. Asked about last, the
    // enhanced one goes on through the follower to the line, which is then two steps away and
    // indented by four.
    run(L"ZelObjRelShow\n\n" + Zel::handleText(follower) + L"\n\n\n");
    EXPECT_TRUE(said(L" Follower\n  -> " + Zel::handleText(line) + L" XoDbLine (4)"));
    const XoDbObjectId last = xoedAddToCurrentSpace(std::make_unique<Follower>());
    XoDbOpened<Follower>(last, XoDb::OpenMode::ForWrite)->setHost(follower);
    run(L"ZelObjRelShowEnhancedReferences\n\n" + Zel::handleText(last) + L"\n\n\n");
    EXPECT_TRUE(said(L" Follower (4)\n    -> " + Zel::handleText(line) + L" XoDbLine (4)"));
    run(L"ZelObjRelDump\n");
    EXPECT_FALSE(said(L"PAUSE"));

    // The line is selected, but the object that moves is the follower hosted by it.
    session().feed(Token::select({line}));
    run(L"ZelObjRelUpdate\n");
    EXPECT_TRUE(XoDbOpened<Follower>(follower)->location().isEqualTo({1, 0, 0}));

    session().newDocument();
    run(L"ZelObjRelDumpEnhancedReferences\n\n");
    EXPECT_TRUE(said(L"PAUSE"));
}

TEST_F(GeneralCommands, PostDxfinFixRestoresOwners) {
    run(L"ZelPostDxfinFix\n");
    EXPECT_FALSE(said(L"owner"));
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 0, 0});
    XoDbObjectId extension;
    {
        const XoDbOpened<XoDbLine> opened(line, XoDb::OpenMode::ForWrite);
        opened->makeExtensionDictionary();
        extension = opened->extensionDictionaryId();
    }
    // Takes the owner away to make the damage that the command repairs. The run before it shows
    // that an undamaged drawing gets no message about owners.
    XoDbOpened<XoDbDictionary>(extension, XoDb::OpenMode::ForWrite)->setOwnerId({});
    run(L"ZelPostDxfinFix\n");
    EXPECT_TRUE(said(L"Fixed owner of dictionary: Extension Dictionary"));
    EXPECT_EQ(XoDbOpened<XoDbDictionary>(extension)->ownerId(), line);
}

TEST_F(GeneralCommands, XrefConfigurationIsStoredOnReference) {
    xoedAddToCurrentSpace(std::make_unique<ZelDbMassElem>());
    const std::wstring path = session().home() + L"/wall.dwg";
    // The solid must be saved before the new document opens, because that file is what gets
    // attached there as a reference.
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    session().newDocument();
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"", id), ErrorStatus::Ok);
    run(L"ZOOM Extents\n");
    const auto ask = [&](const wchar_t* typed) {
        // Queues the command's name, then the pick on the reference, and last the typed answers,
        // which is the order in which the command asks for them. The configuration is read back
        // from the reference afterwards.
        session().type(L"ZelSetXrefConfig\n");
        session().feed(Token::pick(id, {0.5, 0}));
        run(typed);
        return ZelDisplayManager::xrefConfiguration(*XoDbOpened<XoDbBlockReference>(id));
    };
    EXPECT_EQ(ask(L"Yes\n1\n"), L"Standard");
    EXPECT_TRUE(said(L"\n1. Standard"));
    // The steps build on each other: a cancel keeps the Standard chosen before, and No then clears
    // it to an empty name.
    EXPECT_EQ(ask(L"\x03"), L"Standard");
    EXPECT_EQ(ask(L"No\n"), L"");
}

TEST_F(GeneralCommands, VersionCommandsPrintVersions) {
    run(L"ZelVersion\n");
    EXPECT_TRUE(said(L"\nArchitectural Editing 8.0.0.0"));
    run(L"ZelDwgVersion\n");
    EXPECT_TRUE(said(L"Last saved by version 8.0.0.0"));
}
