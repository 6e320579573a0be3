// Edits an external reference in place by typing REFEDIT and REFCLOSE.
#include <filesystem>
#include <fstream>

#include "host/db/Database.h"
#include "host/db/entities/BlockReference.h"
#include "host/gi/DrawRecorder.h"
#include "system/files/Path.h"
#include "system/ui/TaskDialog.h"
#include "system/ui/UiScript.h"
#include "tests/host/ed/input/Drawing.h"

namespace {

// The drawing shows the file "part" twice, at (0,0) and (0,50). The file contains a line.
class ReferenceEdits : public HostTest {
protected:
    // Writes the line to the file, empties the drawing and then attaches the file twice, so that a
    // test starts with two references and no lines in the drawing itself.
    ReferenceEdits() {
        run(L"LINE 0,0 10,0\n\nWBLOCK\n" + m_part + L"\n0,0\nALL\n\nERASE ALL\n\n");
        run(L"XATTACH\n" + m_part + L"\n0,0\nXATTACH\n" + m_part + L"\n0,50\n");
    }

    // The lines that the drawing has itself, and how far up the lines in each reference reach; "-" if it shows none.
    std::string shown() const {
        // For example, " | 0 | 50" means no lines of its own and two references, whose lines lie
        // at y = 0 and y = 50. A reference that draws nothing has an empty box.
        std::string text = lines(database());
        for (const XoDbObjectId id : modelObjects(database()))
            if (const XoDbOpened<XoDbBlockReference> reference(id); reference) {
                const XoDbExtents box = xogiDrawnExtents(*reference, database());
                text += " | " + (box.isEmpty() ? "-" : xoToUtf8(xoFormat(L"%g", box.maxPoint().y)));
            }
        return text;
    }
    std::string linesInFile() const {
        XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(file.readDwgFile(m_part.c_str()), Volo::ErrorStatus::Ok);
        return lines(&file);
    }
    // Replaces the file as another program would that has read it from `base` and added a line.
    void changeFileElsewhere(const std::wstring& base, const XoGePoint3d& end) {
        // Works on a copy, which keeps the handles of the base, so a line added to it can get the
        // same handle as one that the user adds to the same base. The final rename replaces the
        // file in one step.
        const std::wstring other = session().home() + L"/elsewhere.dwg";
        std::filesystem::copy_file(XoPath::real(base), XoPath::real(other),
                                   std::filesystem::copy_options::overwrite_existing);
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(drawing.readDwgFile(other.c_str()), Volo::ErrorStatus::Ok);
        XoDbObjectId id;
        auto* line = new XoDbLine({0, 0, 0}, end);
        XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId(), XoDb::OpenMode::ForWrite)->append(line, id);
        line->close();
        ASSERT_EQ(drawing.saveAs(other.c_str()), Volo::ErrorStatus::Ok);
        std::filesystem::rename(XoPath::real(other), XoPath::real(m_part));
    }

    const std::wstring m_part = session().home() + L"/part.dwg", m_host = session().home() + L"/host.dwg";
};

TEST_F(ReferenceEdits, GoOnAfterReopeningAndUndo) {
    run(L"REFEDIT 5,0\n\nLINE 0,0 0,4\n\n");
    // The edit puts the line of the first reference into the drawing, where it can be changed, and
    // hides that reference. The other one goes on showing the file.
    EXPECT_EQ(shown(), "0,0 10,0; 0,0 0,4 | - | 50");
    run(L"SAVE\n" + m_host + L"\n");
    session().closeDocument(document());
    run(L"OPEN\n" + m_host + L"\n");
    EXPECT_NE(output().find(L"part was being edited"), std::wstring::npos);
    // The steps build on each other. After the save, the second reference reaches 50 + 4 = 54. U
    // reopens the edit but leaves the file as saved, and the next save adds the line to 0,6. UNDO
    // 2 takes back that save and the line, so the last save writes the file without it.
    const struct {
        const wchar_t* typed;
        const char *shown, *inFile;
    } steps[] = {
        {L"", "0,0 10,0; 0,0 0,4 | - | 50", "0,0 10,0"},
        {L"REFCLOSE S\n", " | 4 | 54", "0,0 10,0; 0,0 0,4"},
        {L"XREF Reload part\nU\n", "0,0 10,0; 0,0 0,4 | - | 54", "0,0 10,0; 0,0 0,4"},
        {L"LINE 0,0 0,6\n\nREFCLOSE S\n", " | 6 | 56", "0,0 10,0; 0,0 0,4; 0,0 0,6"},
        {L"UNDO 2\nREFCLOSE S\n", " | 4 | 54", "0,0 10,0; 0,0 0,4"},
    };
    for (const auto& step : steps) {
        run(step.typed);
        EXPECT_EQ(shown(), step.shown) << xoToUtf8(step.typed) << xoToUtf8(output());
        EXPECT_EQ(linesInFile(), step.inFile) << xoToUtf8(step.typed);
    }
}

// The file must not lose what others have drawn, even if their line has the same handle as the user's.
TEST_F(ReferenceEdits, AskBeforeTheyReplaceChangesByOthers) {
    const std::wstring original = session().home() + L"/original.dwg";
    std::filesystem::copy_file(XoPath::real(m_part), XoPath::real(original));
    // The user moves the line up by 1 and adds one to 0,4, while the other program adds one to
    // 0,7. After Yes, the file no longer has the line to 0,7 in the first row, but has both added
    // lines in the other two.
    const struct {
        const wchar_t* name;
        bool isSavedBefore, isReloaded;
        const wchar_t* base;
        const char* afterYes;
    } cases[] = {
        {L"during the edit", false, false, L"original", "0,1 10,1; 0,0 0,4"},
        {L"after it was saved", true, true, L"part", "0,1 10,1; 0,0 0,4; 0,0 0,7"},
        {L"while it was saved", true, true, L"original", "0,1 10,1; 0,0 0,7; 0,0 0,4"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(xoToUtf8(each.name));
        run(L"REFEDIT 5,0\n\nMOVE 5,0\n\n0,0\n0,1\nLINE 0,0 0,4\n\n");
        if (each.isSavedBefore)
            run(L"REFCLOSE S\n");
        changeFileElsewhere(session().home() + L"/" + each.base + L".dwg", {0, 7, 0});
        const std::string changed = linesInFile();
        if (each.isReloaded)
            run(L"XREF Reload part\nU\n");
        // Drops the text printed so far, so that the search below meets just the output of
        // REFCLOSE.
        output();
        run(L"REFCLOSE S\n");  // Without an answer, the edit goes on.
        EXPECT_NE(output().find(L"The edit goes on, since another program"), std::wstring::npos);
        EXPECT_EQ(linesInFile(), changed);
        XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"", {static_cast<int32_t>(WqButton::Yes), {}});
        run(L"REFCLOSE S\n");
        EXPECT_EQ(linesInFile(), each.afterYes) << xoToUtf8(output());
        std::filesystem::copy_file(XoPath::real(original), XoPath::real(m_part),
                                   std::filesystem::copy_options::overwrite_existing);
        run(L"XREF Reload part\n");
    }
}

TEST_F(ReferenceEdits, CannotPutTheFileIntoItself) {
    run(L"REFEDIT 5,0\n\nXATTACH\n" + m_part + L"\n");
    EXPECT_NE(output().find(L"cannot contain itself"), std::wstring::npos);
    // The copy of the second reference lands at 50 + 20 = 70 and would put the file into itself.
    // The save is refused and the edit stays open, so erasing the copy is enough to make the next
    // save work.
    run(L"COPY 5,50\n\n0,0 0,20\nREFCLOSE S\n");
    EXPECT_NE(output().find(L"cannot contain itself"), std::wstring::npos);
    EXPECT_EQ(shown(), "0,0 10,0 | - | 50 | 70");
    run(L"ERASE L\n\nLINE 0,0 0,4\n\nREFCLOSE S\n");
    EXPECT_EQ(linesInFile(), "0,0 10,0; 0,0 0,4") << xoToUtf8(output());
}

TEST_F(ReferenceEdits, CanBeNestedIfTheirObjectsDiffer) {
    const std::wstring chair = session().home() + L"/chair.dwg";
    run(L"LINE 0,80 10,80\n\nWBLOCK\n" + chair + L"\n0,0\nL\n\nERASE L\n\nINSERT\n" + chair + L"\n0,0\n\n\n");
    run(L"REFEDIT 5,0\n\n");
    output();
    run(L"REFEDIT 5,50\n\n");  // It shows the same objects.
    EXPECT_NE(output().find(L"being edited already"), std::wstring::npos);
    run(L"REFEDIT 5,80\n\n");
    EXPECT_EQ(shown(), "0,0 10,0; 0,80 10,80 | - | 50 | -");
    run(L"SAVE\n" + m_host + L"\n");
    session().closeDocument(document());
    run(L"OPEN\n" + m_host + L"\n");
    EXPECT_EQ(shown(), "0,0 10,0; 0,80 10,80 | - | 50 | -");
    // The edit begun last is closed first, and its reference shows up again at 80; the next
    // REFCLOSE ends the one at y = 0.
    run(L"REFCLOSE D\n");
    EXPECT_EQ(shown(), "0,0 10,0 | - | 50 | 80");
    run(L"REFCLOSE D\n");
    EXPECT_EQ(shown(), " | 0 | 50 | 80");
}

TEST_F(ReferenceEdits, SaveWhatIsAddedToBlocksOfTheReference) {
    const std::wstring chair = session().home() + L"/chair.dwg", room = session().home() + L"/room.dwg";
    run(L"LINE 0,80 10,80\n\nWBLOCK\n" + chair + L"\n0,0\nL\n\nERASE L\n\nINSERT\n" + chair + L"\n0,0\n\n\n");
    // The room holds the reference to the chair, so the edits below are nested: first the room,
    // then the chair inside it. The first REFCLOSE ends the edit of the chair and the second that
    // of the room.
    run(L"WBLOCK\n" + room + L"\n0,0\nL\n\nERASE ALL\n\nXATTACH\n" + room + L"\n0,0\n");
    run(L"REFEDIT L\n\nREFEDIT 5,80\n\nLINE 0,85 10,85\n\n");
    run(L"REFCLOSE S\nREFCLOSE S\n");
    EXPECT_EQ(shown(), " | 85") << xoToUtf8(output());
    // U reopens the edit of the room. EXPLODE then turns the chair in the room's file into lines,
    // which shows what the block contains.
    run(L"U\nREFCLOSE S\nOPEN\n" + room + L"\nEXPLODE L\n\n");  // Saving again adds no second line.
    EXPECT_EQ(shown(), "0,80 10,80; 0,85 10,85") << xoToUtf8(output());
}

// The file would show both the originals and their copies.
TEST_F(ReferenceEdits, CannotBeSavedInExchangeFiles) {
    const std::wstring path = session().home() + L"/host.dxf";
    run(L"REFEDIT 5,0\n\nSAVEAS\n" + path + L"\n");
    EXPECT_NE(output().find(L"cannot hold an edit in place"), std::wstring::npos);
    // The refused save must not leave a file behind, not even an unfinished one.
    EXPECT_FALSE(XoFile::exists(path));
    run(L"REFCLOSE S\nSAVEAS\n" + path + L"\n");
    EXPECT_TRUE(XoFile::exists(path));
}

TEST_F(ReferenceEdits, KeepNewReferencesApartFromBlocksOfTheSameName) {
    const std::wstring tree = session().home() + L"/tree.dwg";
    run(L"LINE 0,0 50,0\n\nWBLOCK\n" + tree + L"\n0,0\nL\n\nERASE L\n\n");
    {
        // This scope ends before the session reloads the file. It gives the file an empty block
        // with the name that the new reference will want.
        XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(file.readDwgFile(m_part.c_str()), Volo::ErrorStatus::Ok);
        auto* const block = new XoDbBlockTableRecord;
        block->setName(L"tree");
        XoDbObjectId id;
        XoDbOpened<XoDbSymbolTable>(file.tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite)->add(block, id);
        block->close();
        ASSERT_EQ(file.saveAs(m_part.c_str()), Volo::ErrorStatus::Ok);
    }
    run(L"XREF Reload part\nREFEDIT 5,0\n\nXATTACH\n" + tree + L"\n0,20\nREFCLOSE S\n");
    // The tree at y = 20 appears in both references, at 0 + 20 and 50 + 20. With the empty block
    // in its place, they would reach just 0 and 50.
    EXPECT_EQ(shown(), " | 20 | 70") << xoToUtf8(output());
}

TEST_F(ReferenceEdits, DoNotBeginIfTheFileIsDamaged) {
    const double end = 7;
    changeFileElsewhere(m_part, {0, end, 0});
    std::fstream file(XoPath::real(m_part), std::ios::in | std::ios::out | std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    // Looks for the stored bytes of the number 7, which the added line has put into the file, and
    // overwrites one of them. The size stays the same, and just the content is damaged.
    const size_t place = bytes.rfind(std::string(reinterpret_cast<const char*>(&end), sizeof end));
    ASSERT_NE(place, std::string::npos);
    file.seekp(static_cast<std::streamoff>(place)).put('x');
    file.close();
    run(L"XREF Reload part\nREFEDIT L\n\n");
    EXPECT_NE(output().find(L"The file of the reference is damaged"), std::wstring::npos);
    // Shows that the refused REFEDIT has not left an edit half open.
    run(L"REFCLOSE\n");
    EXPECT_NE(output().find(L"No reference is being edited"), std::wstring::npos);
}

TEST_F(ReferenceEdits, DoNotBeginWithObjectsThatNoBlockOwns) {
    XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(file.readDwgFile(m_part.c_str()), Volo::ErrorStatus::Ok);
    for (const XoDbObjectId owner : {XoDbObjectId(), file.rootDictionaryId()}) {
        // Just the owner is changed: the block still lists the line, so the second round finds it
        // again. The temporary object closes the line at the end of the statement, before the file
        // is saved.
        XoDbOpened<XoDbLine>(modelObjects(&file).front(), XoDb::OpenMode::ForWrite)->setOwnerId(owner);
        ASSERT_EQ(file.saveAs(m_part.c_str()), Volo::ErrorStatus::Ok);
        run(L"XREF Reload part\nREFEDIT L\n\n");
        EXPECT_NE(output().find(L"The file of the reference is damaged"), std::wstring::npos) << owner.value();
    }
}

}  // namespace
