/*
 * Runs the document manager against files in the home folder of the session and checks what
 * opening, saving and closing do to the documents, the drawings and the lock files (.dwl) beside
 * them. Tests reach it in two ways: by calls on xoapDocManager(), which return a status, and by
 * command text passed to run(), whose messages are read with output(). Both output() and events()
 * hand over what has gathered since the last call, so a bare call discards earlier entries before
 * the step under test. Limits set through XoFaults stay in force until reset().
 */
#include <filesystem>
#include <fstream>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/Path.h"
#include "system/process/Faults.h"
#include "system/ui/TaskDialog.h"
#include "tests/support/HostTest.h"

namespace {

using Volo::ErrorStatus;

class Documents : public HostTest {
protected:
    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }
};

// The new drawing is opened completely before the current document gives way to it. On closing,
// the other document becomes current before the closed one is destroyed, and the database goes
// between the two notifications of its document. Reactors may rely on this order.
TEST_F(Documents, SendNotificationsInOrder) {
    events();
    XoApDocument* const second = session().newDocument();
    EXPECT_EQ(joined(events()),
              "drawingOpenBegins\n"
              "databaseConstructed\n"
              "documentCreateStarted Drawing2.dwg\n"
              "documentCreated Drawing2.dwg\n"
              "initialOpenComplete\n"
              "drawingOpenEnded\n"
              "documentToBeDeactivated Drawing1.dwg\n"
              "documentToBeActivated Drawing2.dwg\n"
              "documentBecameCurrent Drawing2.dwg\n"
              "documentActivated Drawing2.dwg\n");
    EXPECT_EQ(session().closeDocument(second), ErrorStatus::Ok);
    EXPECT_EQ(joined(events()),
              "documentToBeDeactivated Drawing2.dwg\n"
              "documentToBeActivated Drawing1.dwg\n"
              "documentBecameCurrent Drawing1.dwg\n"
              "documentActivated Drawing1.dwg\n"
              "documentToBeDestroyed Drawing2.dwg\n"
              "databaseToBeDestroyed\n"
              "documentDestroyed Drawing2.dwg\n");
}

// Even if a module changes every new drawing.
TEST_F(Documents, AreNotModifiedWhenNew) {
    struct ChangesNewDrawings : XoApDocManagerReactor {
        void documentActivated(XoApDocument* document) override {
            // This runs on activation, when opening has already ended, yet the change must not
            // make the new drawing look edited.
            document->database()->header().set(XoDbSetting::LinetypeScale, 2.0);
        }
    } reactor;
    xoapDocManager()->addReactor(&reactor);
    session().newDocument();
    EXPECT_FALSE(document()->isModified());
    // An edit by a command must still set the flag, so the test fails if changes were ignored
    // altogether.
    run(L"LINE 0,0 1,1\n\n");
    EXPECT_TRUE(document()->isModified());
}

TEST_F(Documents, KeepTheirFilesLocked) {
    XoApDocManager& manager = *xoapDocManager();
    const std::wstring path = file(L"plan.dwg");
    // The document has no file yet, so there is no path to save to.
    EXPECT_EQ(manager.saveDocument(document()), ErrorStatus::EmptyPath);
    ASSERT_EQ(manager.saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    EXPECT_FALSE(document()->isModified());
    EXPECT_TRUE(XoFile::exists(file(L"plan.dwl")));
    EXPECT_EQ(manager.saveDocument(document()), ErrorStatus::Ok);

    // Writing fails once the limit is reached, which stands in for a full disk. Without the reset
    // below, later saves in this test would fail too.
    XoFaults::limitWriting(100);
    EXPECT_EQ(manager.saveDocument(document()), ErrorStatus::DiskFull);
    XoFaults::reset();

    XoApDocument* again = nullptr;
    // The document itself holds its file, so a second one that could write is refused. A read-only
    // one is allowed beside it but cannot save.
    EXPECT_EQ(manager.openDocument(path.c_str(), {}, &again), ErrorStatus::FileHeld);
    EXPECT_EQ(manager.openDocument(path.c_str(), {.readOnly = true}, &again), ErrorStatus::Ok);
    EXPECT_EQ(manager.saveDocument(again), ErrorStatus::FileReadOnly);
    EXPECT_EQ(manager.closeDocument(again), ErrorStatus::Ok);
    EXPECT_EQ(manager.closeDocument(document()), ErrorStatus::Ok);
    // The lock file goes with the document that made it, and then the drawing can be opened for
    // writing again.
    EXPECT_FALSE(XoFile::exists(file(L"plan.dwl")));
    EXPECT_EQ(manager.openDocument(path.c_str()), ErrorStatus::Ok);
}

// The size tells who wrote the file last: the foreign text has 14 bytes, and a saved drawing has
// more.
TEST_F(Documents, AskBeforeTheyReplaceAChangedFile) {
    const std::wstring path = file(L"plan.dwg");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    // The stream is a temporary object, so the text is written and the file closed when the
    // statement ends.
    const auto change = [&] { std::ofstream(xoToUtf8(path)) << "from elsewhere"; };
    const auto size = [&] {
        XoFileFacts facts;
        XoFile::facts(path, facts);
        return facts.size;
    };
    change();
    run(L"QSAVE\n");  // Without an answer, the file stays.
    EXPECT_NE(output().find(L"Cannot save " + path + L": Another program has changed it"), std::wstring::npos);
    // Naming the same file explicitly does not count as consent either.
    run(L"SAVEAS " + path + L"\n");
    EXPECT_EQ(size(), 14u);
    output();
    for (const wchar_t* command : {L"QSAVE\n", L"QSAVE\n"}) {  // The second one finds the file as the first left it.
        XoUiAnswer yes;
        yes.button = static_cast<int32_t>(WqButton::Yes);
        // An answer is prepared just for the first save, which meets the foreign text. If the
        // second one asked as well, it would find no answer and report that it cannot save.
        if (size() == 14)
            XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"Replace it?", yes);
        run(command);
        EXPECT_GT(size(), 14u);
    }
    EXPECT_EQ(output().find(L"Cannot save"), std::wstring::npos);
}

// A lock belongs to the file that was opened, not to its name. If that file is deleted or
// replaced, the next save must lock the one that now bears the name, or others could write to it.
TEST_F(Documents, LockTheNewFileIfTheOldOneWasDeletedOrReplaced) {
    for (const wchar_t* name : {L"plan.dwg", L"plan.dxf"}) {
        const std::wstring path = file(name);
        ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
        // The document keeps its old name after writing a .dxf, so the copy has to be opened to
        // become the current document.
        if (document()->fileName() != path)
            session().openDocument(path.c_str());  // Saving as ".dxf" writes a copy.
        ASSERT_EQ(document()->fileName(), path);
        const auto isLocked = [&] {
            // The attempt itself allows all sharing, so Busy can only come from a lock that is
            // held already. The temporary XoFile is gone after the comparison and leaves no lock
            // behind.
            return XoFile().open(path, XoFileMode::Update, XoFileShare::Everything) == XoFileStatus::Busy;
        };
        // The first text is made a std::wstring because all elements of the list must have the
        // same type.
        for (const std::wstring& command : {std::wstring(L"QSAVE\n"), L"SAVEAS " + path + L"\n"}) {
            std::filesystem::remove(xoToUtf8(path));
            run(command);
            EXPECT_TRUE(XoFile::exists(path) && isLocked()) << path << L" " << command << output();
        }
        std::filesystem::remove(xoToUtf8(path));
        std::ofstream(xoToUtf8(path)) << "from elsewhere";
        // The name now leads to a foreign file. With true as the second argument, the save
        // replaces it though no answer is prepared.
        EXPECT_EQ(xoapDocManager()->saveDocument(document(), true), ErrorStatus::Ok);
        EXPECT_TRUE(isLocked()) << path;
    }
}

// A drawing with a damaged object opens without that object and read-only, so that a plain save
// cannot make the loss permanent. Replacing the file takes an explicit Yes, after which the
// document can be saved as usual.
TEST_F(Documents, OpenDamagedFilesWithoutChangingThem) {
    const std::wstring path = file(L"plan.dwg");
    const auto contents = [&] {
        std::ifstream in(xoToUtf8(path), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    run(L"LINE 0,0 1,1\n\nCIRCLE 0,0 77.125\n");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    session().closeDocument(document());
    std::string bytes = contents();
    const double radius = 77.125;
    // Finds the circle by the eight bytes of its radius. 77.125 has an exact binary form, so the
    // number read from the command equals this one bit for bit.
    const size_t at = bytes.find(std::string(reinterpret_cast<const char*>(&radius), sizeof radius));
    // Without a match, the changes below would write outside the string.
    ASSERT_NE(at, std::string::npos);
    // With the lowest byte first, this alters the last bits of the fraction. The radius remains a
    // plausible number, so its value alone does not give the damage away.
    bytes[at] ^= 1;
    bytes[at + 1] ^= 1;
    std::ofstream(xoToUtf8(path), std::ios::binary) << bytes;

    output();
    XoApDocument* const opened = session().openDocument(path.c_str());
    ASSERT_TRUE(opened);
    EXPECT_NE(output().find(L"is damaged. Left out: XoDbCircle (1).\n" + path + L" is open read-only"),
              std::wstring::npos);
    // QSAVE is refused, and the No declines to replace the file, so its bytes must be the same as
    // before.
    run(L"QSAVE\nSAVEAS " + path + L"\nNo\n");
    EXPECT_EQ(contents(), bytes);
    run(L"SAVEAS " + path + L"\nYes\nQSAVE\n");
    EXPECT_FALSE(opened->isReadOnly() || opened->isPartlyRead());
    EXPECT_NE(contents(), bytes);
}

// A lock file may be replaced and removed only if it is one. Saving succeeds in each case, even
// where something else occupies the name of the lock file.
TEST_F(Documents, LeaveFilesThatAreNoLockFiles) {
    const std::string notes = xoToUtf8(file(L"notes.txt")), lockFile = xoToUtf8(file(L"plan.dwl"));
    const auto makeFile = [](const std::string& name, const std::string& text) { std::ofstream(name) << text; };
    const auto contents = [&] {
        std::string text;
        // Reads up to the first zero byte: all of "my notes", but just the "?" of an old lock
        // file. A link to a missing file gives an empty text before and after.
        std::getline(std::ifstream(lockFile), text, '\0');
        return text;
    };
    // The length is given because the text contains zero bytes, at the first of which it would
    // otherwise end.
    const std::string ofAnother = std::string("?\0\n\0b\0\n\0", 8);  // left behind by another host
    const struct {
        const char* name;
        std::function<void()> plant;
        bool stays;
    } cases[] = {
        {"a text", [&] { makeFile(lockFile, "my notes"); }, true},
        {"a link to a text", [&] { std::filesystem::create_symlink(notes, lockFile); }, true},
        {"a link to a missing file", [&] { std::filesystem::create_symlink(notes + "2", lockFile); }, true},
        {"an old lock file", [&] { makeFile(lockFile, ofAnother); }, false},
    };
    // The target of the link looks like a lock file, so the case fails if the link is followed and
    // its target judged instead.
    makeFile(notes, ofAnother);
    for (const auto& c : cases) {
        // Removes what the last case left. For a link this is the link itself, not its target.
        std::filesystem::remove(lockFile);
        c.plant();
        const std::string before = contents();
        ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), file(L"plan.dwg").c_str()), ErrorStatus::Ok);
        EXPECT_EQ(contents() == before, c.stays) << c.name;
        session().closeDocument(document());
        // The next case starts with a document that has no file, so its save has to make the lock
        // file anew.
        session().newDocument();
        std::filesystem::remove(file(L"plan.dwg"));
        // symlink_status() looks at the link itself. exists() would follow it and report the link
        // to a missing file as absent.
        EXPECT_EQ(std::filesystem::symlink_status(lockFile).type() != std::filesystem::file_type::not_found, c.stays)
            << c.name;
        // Writing through the dangling link would have created its target.
        EXPECT_FALSE(std::filesystem::exists(notes + "2")) << c.name;
    }
}

TEST_F(Documents, LeaveNoPartOfALockFileOnAFullDisk) {
    const std::wstring path = file(L"plan.dwg");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    // Closing removes the lock file of the save, so one found at the end could only come from
    // opening.
    session().closeDocument(document());
    // Three bytes are too few for a lock file. The drawing must open all the same, and the piece
    // already written must be removed.
    XoFaults::limitWriting(3);
    EXPECT_EQ(xoapDocManager()->openDocument(path.c_str()), ErrorStatus::Ok);
    XoFaults::reset();
    EXPECT_FALSE(XoFile::exists(file(L"plan.dwl")));
}

// The part after the dot is no file type, so .dwg is added instead of replacing it. If it were
// replaced, both names would share the backup "plan 1.bak". Each name is saved twice because a
// backup needs a file to replace.
TEST_F(Documents, NameCanContainADot) {
    for (const wchar_t* name : {L"plan 1.5", L"plan 1.6"})
        for (int times = 0; times < 2; ++times)
            run(L"SAVEAS\n" + file(name) + L"\n");
    for (const wchar_t* made : {L"plan 1.5.dwg", L"plan 1.5.bak", L"plan 1.6.dwg", L"plan 1.6.bak", L"plan 1.6.dwl"})
        EXPECT_TRUE(XoFile::exists(file(made))) << xoToUtf8(made);
    // The document has moved on to "plan 1.6", so this file is free to be renamed.
    std::filesystem::rename(file(L"plan 1.5.dwg"), file(L"plan 1.4"));  // as earlier releases named it
    // The name exists exactly as typed, so nothing may be added to it.
    run(L"OPEN\n" + file(L"plan 1.4") + L"\n");
    EXPECT_EQ(document()->fileName(), file(L"plan 1.4"));
}

// Builds a chain in which the current drawing shows middle.dwg, which in turn shows part.dwg. Both
// must be refused as targets, the nested one as well, by saving and by WBLOCK.
TEST_F(Documents, DoNotReplaceFilesOfTheirReferences) {
    const std::wstring part = file(L"part.dwg"), middle = file(L"middle.dwg");
    // Leaves an empty new document as the current one, ready to take the next reference.
    const auto saveAndClose = [&](const std::wstring& path) {
        EXPECT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
        EXPECT_EQ(session().closeDocument(document()), ErrorStatus::Ok);
        session().newDocument();
    };
    XoDbObjectId reference;
    saveAndClose(part);
    ASSERT_EQ(xoedXrefAttach(part.c_str(), L"", reference), ErrorStatus::Ok);
    saveAndClose(middle);
    ASSERT_EQ(xoedXrefAttach(middle.c_str(), L"", reference), ErrorStatus::Ok);
    for (const std::wstring& path : {part, middle}) {
        EXPECT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::FileHeld);
        output();
        run(L"WBLOCK " + path + L"\n");
        EXPECT_NE(output().find(L"Cannot save " + path + L": The file is in use"), std::wstring::npos);
    }
}

TEST_F(Documents, OpeningADrawingTwiceSaysThatItIsOpen) {
    const std::wstring path = file(L"plan.dwg");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    output();
    // Nothing is opened a second time; the user learns the reason from the message.
    EXPECT_EQ(session().openDocument(path.c_str()), nullptr);
    EXPECT_NE(output().find(L"It is open already"), std::wstring::npos);
}

TEST_F(Documents, KeepTheNameByWhichTheyWereOpened) {
    XoApDocManager& manager = *xoapDocManager();
    // Saving does not create missing folders.
    ASSERT_EQ(manager.saveDocumentAs(document(), L"C:\\dir\\plan.dwg"), ErrorStatus::FileNotFound);  // no such folder
    XoFile::makeFolder(L"C:\\dir");
    ASSERT_EQ(manager.saveDocumentAs(document(), L"C:\\dir\\plan.dwg"), ErrorStatus::Ok);
    manager.closeDocument(document());
    XoApDocument* opened = nullptr;
    // The spelling differs from the saved one in case, yet it leads to the same file. The document
    // keeps the spelling it was given, while the file on disk keeps its own.
    ASSERT_EQ(manager.openDocument(L"C:\\Dir\\PLAN.DWG", {}, &opened), ErrorStatus::Ok);
    EXPECT_EQ(opened->fileName(), std::wstring_view(L"C:\\Dir\\PLAN.DWG"));
    EXPECT_EQ(manager.saveDocument(opened), ErrorStatus::Ok);
    // The path with a drive letter is mapped to a folder below the home folder of the session.
    EXPECT_TRUE(XoFile::exists(session().home() + L"/drives/c/dir/plan.dwg"));
}

TEST_F(Documents, OpenAfterTheCommandHasEnded) {
    XoApDocument* const first = document();
    xoapDocManager()->saveDocumentAs(first, file(L"plan.dwg").c_str());
    XoApDocument* const second = session().newDocument();
    // plan.dwg must be closed first, or OPEN would find it held by the first document.
    ASSERT_EQ(session().closeDocument(first), ErrorStatus::Ok);
    events();
    session().type(L"OPEN\n" + file(L"plan.dwg") + L"\n");
    run();
    const std::string notifications = joined(events());
    // The command belongs to the second document. It has to end and give back its lock before the
    // new drawing takes over, or that document would stay busy in the background.
    EXPECT_LT(notifications.find("commandEnded OPEN"), notifications.find("drawingOpenBegins"));
    EXPECT_LT(notifications.find("lockModeChanged Drawing2.dwg 4 2 2 OPEN"), notifications.find("drawingOpenBegins"));
    EXPECT_TRUE(second->isQuiescent());
    EXPECT_EQ(document()->fileName(), file(L"plan.dwg"));
}

TEST_F(Documents, LeaveNothingOpenIfTheyCannotBeRead) {
    std::ofstream(xoToUtf8(file(L"bad.dwg"))) << "no drawing";
    // Taken before the attempts, so that a database left over from a failed opening shows up as a
    // difference.
    const size_t before = xodbLivingDatabases().size();
    EXPECT_NE(xoapDocManager()->openDocument(file(L"bad.dwg").c_str()), ErrorStatus::Ok);
    EXPECT_EQ(xoapDocManager()->openDocument(file(L"none.dwg").c_str()), ErrorStatus::FileNotFound);
    EXPECT_EQ(xodbLivingDatabases().size(), before);
    EXPECT_EQ(xoapDocManager()->documents().size(), 1u);
    EXPECT_TRUE(xoapDocManager()->isSettled());
}

// If document() were used to save a reference, it would be written over the drawing that shows it.
TEST_F(Documents, ReferenceHasDocumentButNotOwnDocument) {
    XoApDocManager& manager = *xoapDocManager();
    ASSERT_EQ(manager.saveDocumentAs(document(), file(L"part.dwg").c_str()), ErrorStatus::Ok);
    // The document of part.dwg is closed, so that its database below can only belong to the
    // reference.
    manager.closeDocument(document());
    XoApDocument* const host = session().newDocument();
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(file(L"part.dwg").c_str(), L"", reference), ErrorStatus::Ok);
    // The database made last comes at the end of the list, which after attaching is that of the
    // reference. The check after it makes sure that it is not the drawing itself.
    XoDbDatabase* const part = xodbLivingDatabases().back();
    ASSERT_NE(part, host->database());
    EXPECT_EQ(manager.document(part), host);
    EXPECT_EQ(manager.ownDocument(part), nullptr);
}

// Locks form a stack: each unlock brings back the mode before it, here Write to Read. The modes
// are held by calls and not by a command, so the document still counts as quiescent.
TEST_F(Documents, LocksCanBeNested) {
    XoApDocManager& manager = *xoapDocManager();
    manager.lockDocument(document(), XoApLock::Read);
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Read);
    manager.lockDocument(document(), XoApLock::Write);
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Write);
    EXPECT_TRUE(document()->isQuiescent());
    manager.unlockDocument(document());
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Read);
    manager.unlockDocument(document());
    // Two locks were taken and two given back, so a third unlock has nothing to release and is
    // refused.
    EXPECT_EQ(manager.unlockDocument(document()), ErrorStatus::InvalidInput);
}

}  // namespace
