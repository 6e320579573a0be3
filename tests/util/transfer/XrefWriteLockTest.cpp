// Changes a text inside an external reference from the host drawing.
#include "util/transfer/XrefWriteLock.h"

#include "host/ap/LockFile.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandStack.h"
#include "system/files/File.h"
#include "system/process/Faults.h"
#include "tests/support/HostTest.h"

using XoDb::OpenMode;
using Lock = ZelXrefWriteLock;

namespace {

// Provides drawings to attach as references and ways to look at a text both in memory and on disk.
// Comparing the two tells whether a change was made, saved or dropped. The layer name shows
// whether the reference's symbols have their own names ("W") or those of the host drawing
// ("First|W").
class XrefWriteLock : public HostTest {
protected:
    std::wstring path(const wchar_t* name) { return session().home() + L"/" + name + L".dwg"; }

    // Saves a drawing with a text "old" on the layer "W", attaches it, and returns the reference's block.
    XoDbObjectId attach(const wchar_t* name) {
        {
            // Declared first, so it is destroyed last, after the table and the block opened below
            // have been closed.
            XoDbDatabase part;
            XoDbObjectId layer, id;
            const XoDbOpened<XoDbSymbolTable> layers(part.tableId(XoDbTable::Layers), OpenMode::ForWrite);
            auto* record = new XoDbLayerTableRecord;
            record->setName(L"W");
            layers->add(record, layer);
            record->close();
            const XoDbOpened<XoDbBlockTableRecord> space(part.modelSpaceId(), OpenMode::ForWrite);
            auto* text = new XoDbText;
            text->setTextString(L"old");
            // The layer is added to its table before this, because the text needs a valid id.
            text->setLayerId(layer);
            space->append(text, id);
            text->close();
            EXPECT_EQ(part.saveAs(path(name).c_str()), Volo::ErrorStatus::Ok);
        }
        XoDbObjectId reference;
        EXPECT_EQ(xoedXrefAttach(path(name).c_str(), name, reference), Volo::ErrorStatus::Ok);
        return xodbFindRecord(*database(), XoDbTable::Blocks, name);
    }
    static XoDbObjectId textOf(const XoDbDatabase& drawing) {
        XoDbObjectId text;
        // Each drawing here has one text. With several, the last one visited would win; with none,
        // the id stays null.
        drawing.forEachObject(XoDbText::desc(), [&](XoDbObjectId id) { text = id; });
        return text;
    }
    static std::string textAndLayerIn(const XoDbDatabase& drawing) {
        const XoDbOpened<XoDbText> text(textOf(drawing));
        return xoToUtf8(text->textString()) + " on " +
               xoToUtf8(XoDbOpened<XoDbLayerTableRecord>(text->layerId())->name());
    }
    std::string inFile(const wchar_t* name) {
        // A separate database is read from disk, so changes that exist only in the host's copy of
        // the reference don't show.
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(drawing.readDwgFile(path(name).c_str()), Volo::ErrorStatus::Ok);
        return textAndLayerIn(drawing);
    }
    // The lock object serves only to look up the database and is gone on return. The reference
    // must be loaded, as there is no database to dereference otherwise.
    static XoDbDatabase& shown(XoDbObjectId block) { return *Lock(block).xrefDatabase(); }
    static void write(XoDbObjectId block, const wchar_t* text) {
        XoDbOpened<XoDbText>(textOf(shown(block)), OpenMode::ForWrite)->setTextString(text);
    }
    void writeLockFile(const wchar_t* name, const std::u16string& text) {
        XoFile file;
        std::wstring lockFile = path(name);
        // Swaps the three letters of the extension, so "Ref.dwg" gets the lock file "Ref.dwl" next
        // to it. The content is written as UTF-16 without a byte order mark.
        lockFile.replace(lockFile.size() - 3, 3, L"dwl");
        file.open(lockFile, XoFileMode::Create);
        file.write(text.data(), text.size() * sizeof(char16_t));
    }
};

}  // namespace

TEST_F(XrefWriteLock, ChangesAreSavedToTheReferencesFile) {
    const XoDbObjectId first = attach(L"First"), second = attach(L"Second");
    session().defineCommand(L"ChangeTexts", XoEdCommandFlag::Modal, [&] {
        // Drops what attaching has printed, so that the check for empty output below covers only
        // the edits.
        output();
        ZelXrefWriteLockSet references;
        references.setRestoreXrefSymbols(true);
        ASSERT_EQ(references.beginEdit(first), Lock::kDone);
        // Beginning the same edit again is harmless and isn't counted: the single endEdit below
        // ends it.
        EXPECT_EQ(references.beginEdit(first), Lock::kDone);
        EXPECT_EQ(references.beginEdit(second), Lock::kRefused);  // one at a time
        EXPECT_EQ(textAndLayerIn(shown(first)), "old on W");
        write(first, L"new");
        // Ends the edit but not the lock: the new text stays in memory, the host's layer names
        // return, and the file keeps "old" until everything is saved.
        references.endEdit();
        EXPECT_EQ(textAndLayerIn(shown(first)), "new on First|W");

        ASSERT_EQ(references.beginEdit(second), Lock::kDone);
        EXPECT_EQ(references.beginEdit(first), Lock::kRefused);  // even though it is already locked
        EXPECT_EQ(textAndLayerIn(shown(second)), "old on W");
        write(second, L"lost");
        // Unlike endEdit, this gives up the change, and the reference shows the file's text again.
        references.releaseCurrent();
        EXPECT_EQ(textAndLayerIn(shown(second)), "old on Second|W");

        EXPECT_EQ(inFile(L"First"), "old on W");
        references.saveAndReleaseAll();
        EXPECT_EQ(inFile(L"First"), "new on W");
        EXPECT_EQ(inFile(L"Second"), "old on W");
        EXPECT_FALSE(references.isEditing() || xoapHasLockFile(path(L"First")));
        EXPECT_EQ(database()->transactionManager()->depth(), 0);
        EXPECT_EQ(output(), L"");
        EXPECT_EQ(references.beginEdit({}), Lock::kNothingToDo);
    });
    run(L"ChangeTexts\n");
    // Checked once more after the command has ended, since its end must not take the saved change
    // back.
    EXPECT_EQ(inFile(L"First"), "new on W");
}

TEST_F(XrefWriteLock, DestructorReleasesWithoutSaving) {
    const XoDbObjectId first = attach(L"First"), second = attach(L"Second");
    {
        ZelXrefWriteLockSet references;
        references.setRestoreXrefSymbols(true);
        references.beginEdit(first);
        write(first, L"lost");
        references.endEdit();
        // Left in the middle of the edit on purpose: the destructor has to release both a
        // reference whose edit has ended and one still being edited.
        references.beginEdit(second);
    }
    EXPECT_EQ(textAndLayerIn(shown(first)), "old on First|W");
    EXPECT_EQ(textAndLayerIn(shown(second)), "old on Second|W");
    EXPECT_FALSE(xoapHasLockFile(path(L"First")) || xoapHasLockFile(path(L"Second")));
    EXPECT_EQ(database()->transactionManager()->depth(), 0);
}

TEST_F(XrefWriteLock, RefusalsAreReportedOnceWithTheirReason) {
    const XoDbObjectId block = attach(L"Ref");
    ZelXrefWriteLockSet references;
    // Tries twice and returns the message of the first attempt; the second must be refused
    // silently. Forgetting the refusal afterwards lets the next call report its reason anew.
    const auto refusal = [&] {
        EXPECT_EQ(references.beginEdit(block), Lock::kRefused);
        const std::wstring reason = output();
        EXPECT_EQ(references.beginEdit(block), Lock::kRefused);
        EXPECT_EQ(output(), L"");
        references.clearRefused();
        return reason;
    };
    XoFile held;  // by another program
    // Others may still read the file but not write to it, which is enough to make the lock fail.
    ASSERT_EQ(held.open(path(L"Ref"), XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
    // The first line names the user and the second the computer. Spaces around a name are dropped,
    // so " WS7 " is reported as "WS7".
    writeLockFile(L"Ref", u"ann\n WS7 \n");
    EXPECT_NE(refusal().find(L"Ref.dwg\" can't be changed: its file is in use by ann on WS7."), std::wstring::npos);
    // A second line without its line break, an empty user name, and nothing but line breaks: in
    // each case the message must leave out the names altogether.
    for (const std::u16string& unreadable :
         {std::u16string(u"ann\nWS7"), std::u16string(u"\nWS7\n"), std::u16string(600, u'\n')}) {
        writeLockFile(L"Ref", unreadable);
        EXPECT_NE(refusal().find(L"its file is in use."), std::wstring::npos);
    }
    held.close();  // the lock file that is left, as after a crash, doesn't matter
    {
        XoDbDatabase changed({.defaultContents = false, .withoutDocument = true});
        changed.readDwgFile(path(L"Ref").c_str(), 4);
        changed.header().set(XoDbSetting::LinetypeScale, 7.5);
        XoDbOpened<XoDbText>(textOf(changed), OpenMode::ForWrite)->setTextString(L"a longer text");
        // The file is now newer than the copy that the host drawing has loaded. Saving that copy
        // would overwrite these changes, so locking is refused until the reference is reloaded.
        ASSERT_EQ(changed.saveAs(path(L"Ref").c_str()), Volo::ErrorStatus::Ok);
    }
    EXPECT_NE(refusal().find(L"newer"), std::wstring::npos);
    EXPECT_EQ(xoedXrefReload({L"Ref"}), Volo::ErrorStatus::Ok);
    EXPECT_EQ(references.beginEdit(block), Lock::kDone);
    references.endEdit();
    references.releaseAll();
}

TEST_F(XrefWriteLock, ShowsWhatIsInTheFileIfSavingFails) {
    const XoDbObjectId block = attach(L"Ref");
    Lock lock(block);
    ASSERT_EQ(lock.lockFile(), Lock::kDone);
    write(block, L"lost");
    output();
    // Makes the save run out of room partway. The file must still be readable afterwards with its
    // old content, so a failed save may not damage it.
    XoFaults::limitWriting(100);
    EXPECT_EQ(lock.save(), Lock::kRefused);
    XoFaults::reset();
    EXPECT_EQ(output(), L"\nThe changes in the external reference could not be saved.");
    EXPECT_EQ(textAndLayerIn(shown(block)), "old on Ref|W");
    EXPECT_EQ(inFile(L"Ref"), "old on W");
}

TEST_F(XrefWriteLock, SaveFailsAfterTheReferenceWasReloadedOrUnloaded) {
    const XoDbObjectId block = attach(L"First");
    // The reloaded case comes first because it leaves the reference loaded, which the second pass
    // needs in order to lock it.
    for (const bool isReloaded : {true, false}) {
        Lock lock(block);
        lock.setInTransaction(false);
        lock.setRestoreXrefSymbols(true);
        ASSERT_EQ(lock.lockFile(), Lock::kDone);
        write(block, L"lost");
        ASSERT_EQ(xoedXrefUnload(L"First"), Volo::ErrorStatus::Ok);
        if (isReloaded)
            run(L"XREF Reload First\n");
        ASSERT_EQ(lock.xrefDatabase() != nullptr, isReloaded);
        // Even if a database is there again after the reload, it isn't the one that was locked and
        // changed, so nothing may be written. The failed save also removes the lock file.
        EXPECT_EQ(lock.save(), Lock::kBlockGone);
        EXPECT_EQ(inFile(L"First"), "old on W");
        EXPECT_FALSE(xoapHasLockFile(path(L"First")));
    }
    // The last pass has left the reference unloaded, so there is nothing to lock.
    EXPECT_EQ(Lock(block).lockFile(), Lock::kNothingToDo);
}
