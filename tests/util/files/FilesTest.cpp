// File names, drawing files in use, exported lines and web addresses.
#include <filesystem>

#include "host/db/xref/ExternalReferences.h"
#include "system/files/Path.h"
#include "system/files/TextFile.h"
#include "system/process/Faults.h"
#include "system/registry/RegistryTree.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"
#include "util/files/DrawingFilesInUse.h"
#include "util/files/FileName.h"
#include "util/files/FilesAndLines.h"

using Volo::ErrorStatus;

namespace {

class Files : public HostTest {
protected:
    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }

    // Saves a drawing and reads it into a database without a document.
    std::unique_ptr<XoDbDatabase> sideDrawing(const wchar_t* name) {
        auto drawing = std::make_unique<XoDbDatabase>();
        EXPECT_EQ(drawing->saveAs(file(name).c_str()), ErrorStatus::Ok);
        drawing =
            std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(drawing->readDwgFile(file(name).c_str(), 1), ErrorStatus::Ok);
        return drawing;
    }
    Zelu::FileObstacle obstacle(XoDbDatabase* database) {
        Zelu::FileObstacle reason = Zelu::FileObstacle::Inaccessible;
        const bool isLocked = Zelu::isDrawingFileLocked(database, &reason);
        EXPECT_EQ(isLocked, reason != Zelu::FileObstacle::None);
        return reason;
    }
};

}  // namespace

TEST_F(Files, PathsAreSplitIntoParts) {
    const struct {
        const wchar_t *path, *drive, *folder, *baseName, *extension;
    } cases[] = {
        {L"C:\\dir\\file.txt", L"C:", L"\\dir\\", L"file", L".txt"},
        {L"C:file.txt", L"C:", L"", L"file", L".txt"},
        {L"C:/file", L"C:", L"/", L"file", L""},
        {L"\\\\server\\share\\a.b.c", L"", L"\\\\server\\share\\", L"a.b", L".c"},
        {L"readme", L"", L"", L"readme", L""},
        {L".profile", L"", L"", L"", L".profile"},
        {L"a.b\\c", L"", L"a.b\\", L"c", L""},
        {L"", L"", L"", L"", L""},
    };
    for (const auto& c : cases) {
        ZelFileName name(L"C:\\x.y");
        name.setPath(c.path);
        EXPECT_EQ(name.drive(), c.drive) << xoToUtf8(c.path);
        EXPECT_EQ(name.folder(), c.folder) << xoToUtf8(c.path);
        EXPECT_EQ(name.baseName(), c.baseName) << xoToUtf8(c.path);
        EXPECT_EQ(name.extension(), c.extension) << xoToUtf8(c.path);
        EXPECT_EQ(name.fullPath(), c.path);
    }
    ZelFileName name(L"C:\\plans\\a.dwg");
    name.setExtension(L"dwk");
    EXPECT_EQ(name.fullPath(), L"C:\\plans\\a.dwk");
    name.setFileName(L"D:\\other\\b.c");
    EXPECT_EQ(name.fullPath(), L"C:\\plans\\b.c");
}

TEST_F(Files, RelativeNamesAreFoundAndTypesDescribed) {
    xoapDocManager()->saveDocumentAs(document(), file(L"Plan.DWG").c_str());
    EXPECT_TRUE(XoPath::isSame(ZelFileName(L"Plan.DWG").fullPath(), file(L"Plan.DWG")));
    xoapDocManager()->saveDocumentAs(document(), file(L"sub.dwg").c_str());
    XoFile::remove(file(L"Plan.DWG"));
    EXPECT_TRUE(XoPath::isSame(ZelFileName(L"plan.dwg").fullPath(), file(L"Plan.DWG")));  // from the cache

    ZelFileName drawing(file(L"sub.dwg"));
    EXPECT_EQ(drawing.typeName(), L"Morvane Drawing");
    EXPECT_TRUE(drawing.icon());
    XoRegKey::make(XoRegRoot::Classes, L".dwg");
    XoRegKey::make(XoRegRoot::Classes, L"Morvane.Drawing\\CLSID").writeText(L"", L"{1}");
    XoRegKey::make(XoRegRoot::Classes, L"CLSID\\{1}\\LocalServer").writeText(L"", L"C:\\morvane.exe");
    EXPECT_EQ(ZelFileName(file(L"sub.dwg")).serverPath(), L"C:\\morvane.exe");
    EXPECT_EQ(ZelFileName(L"C:\\a.xyz").typeName(), L"XYZ file");

    EXPECT_EQ(ZelFileName(ZelFileName::Desktop).fullPath(), L"C:\\Users\\User\\Desktop\\");
    EXPECT_TRUE(ZelFileName(ZelFileName::ProgramFile).exists());
    const ZelFileName temporary(ZelFileName::NewTemporaryFile);
    EXPECT_FALSE(temporary.exists());
    EXPECT_EQ(temporary.fileName().size(), 17u);
    EXPECT_EQ(ZelFileName(static_cast<ZelFileName::SpecialPath>(9)).fullPath(), L"");
}

TEST_F(Files, ObstaclesToWritingADrawingAreFound) {
    using Zelu::FileObstacle;
    const auto side = sideDrawing(L"side.dwg");
    EXPECT_EQ(obstacle(side.get()), FileObstacle::None);
    EXPECT_EQ(obstacle(nullptr), FileObstacle::None);
    EXPECT_EQ(obstacle(database()), FileObstacle::None);  // never saved
    const auto gone = sideDrawing(L"gone.dwg");
    XoFile::remove(file(L"gone.dwg"));
    EXPECT_EQ(obstacle(gone.get()), FileObstacle::None);

    XoFile writer;
    ASSERT_EQ(side->closeInput(), ErrorStatus::Ok);
    ASSERT_EQ(writer.open(file(L"side.dwg"), XoFileMode::Update, XoFileShare::Everything), XoFileStatus::Ok);
    EXPECT_EQ(obstacle(side.get()), FileObstacle::Busy);
    writer.close();

    const auto lockFile = file(L"side.dwk");
    ASSERT_EQ(writer.open(lockFile, XoFileMode::Create), XoFileStatus::Ok);
    EXPECT_EQ(obstacle(side.get()), FileObstacle::LockFile);
    writer.close();
    XoFile::remove(lockFile);

    const std::string real = XoPath::real(file(L"side.dwg"));
    std::filesystem::permissions(real, std::filesystem::perms::owner_read);
    EXPECT_EQ(obstacle(side.get()), FileObstacle::ReadOnly);
    std::filesystem::permissions(real, std::filesystem::perms::owner_all);

    // An open drawing references the file through another one.
    const auto middle = sideDrawing(L"middle.dwg");
    ASSERT_EQ(middle->closeInput(), ErrorStatus::Ok);
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(file(L"side.dwg").c_str(), L"Side", reference, middle.get()), ErrorStatus::Ok);
    ASSERT_EQ(middle->saveAs(file(L"middle.dwg").c_str()), ErrorStatus::Ok);
    ASSERT_EQ(xoedXrefAttach(file(L"middle.dwg").c_str(), L"Middle", reference), ErrorStatus::Ok);
    EXPECT_EQ(obstacle(side.get()), FileObstacle::Referenced);

    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), file(L"open.dwg").c_str()), ErrorStatus::Ok);
    EXPECT_EQ(obstacle(database()), FileObstacle::None);
}

TEST_F(Files, ExportingLinesReportsAFullDisk) {
    XoUiAnswer answer;
    answer.fields[L"path"] = file(L"list");
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", answer);
    XoFaults::limitWriting(5);
    Zelu::exportLines(true, {L"a;b", L"c;d"});
    XoFaults::reset();
    EXPECT_NE(output().find(L"list.CSV could not be written completely."), std::wstring::npos);
}

TEST_F(Files, LinesArePrintedOrWrittenToAFile) {
    Zelu::exportLines(false, {L"a%s", L"b"});
    EXPECT_EQ(output(), L"\na%s\nb\n");

    XoUiAnswer answer;
    answer.fields[L"path"] = file(L"list");
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", answer);
    Zelu::exportLines(true, {L"a;b", L"c"});
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", answer);
    Zelu::exportLines(true, {L"The question whether to replace the file is answered No."});
    std::wstring line;
    XoCStdioFile list(file(L"list.CSV"), XoFileMode::Read);
    ASSERT_TRUE(list.readLine(line));
    EXPECT_EQ(line, L"a;b");

    CFileStatus status;
    EXPECT_TRUE(Zelu::GetFileStatus(file(L"list.CSV").c_str(), status));
    EXPECT_EQ(status.size, 6u);
    EXPECT_EQ(status.written, Zelu::getFileLastWriteTime(file(L"list.CSV").c_str()));
    EXPECT_FALSE(Zelu::GetFileStatus(file(L"none").c_str(), status));
    EXPECT_EQ(status.size, 0u);
    EXPECT_EQ(Zelu::getFileLastWriteTime(nullptr), 0u);
}

TEST_F(Files, NavigationDialogReturnsTheChosenPath) {
    ZelRmCString path = L"former";
    const auto ask = [&] { return showFileNavigationDialog(0, L"Title", L"", L"dwg", L"Test", path, false, false); };
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", XoUiAnswer());
    EXPECT_EQ(ask(), Volo::ErrorStatus::InvalidInput);
    EXPECT_EQ(path, L"former");
    XoUiAnswer answer;
    answer.fields[L"path"] = file(L"plan.dwg");
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", answer);
    EXPECT_EQ(ask(), Volo::ErrorStatus::Ok);
    EXPECT_EQ(path, file(L"plan.dwg"));
}

TEST_F(Files, AddressesAreCombined) {
    const struct {
        const wchar_t *base, *relative, *result;
    } cases[] = {
        {L"http://a.b/c/d?q", L"e", L"http://a.b/c/e"},
        {L"http://a.b/c/d", L"../e#f", L"http://a.b/e#f"},
        {L"http://a.b/c/d", L"/x/./y/..", L"http://a.b/x/"},
        {L"http://a.b/c/", L"", L"http://a.b/c/"},
        {L"http://a.b", L"../../e", L"http://a.b/e"},
        {L"http://a.b/c", L"//h/i", L"http://h/i"},
        {L"http://a.b/c", L"ftp://h/i", L"ftp://h/i"},
        {L"http://a.b/c?q", L"?r", L"http://a.b/c?r"},
        {L"no address", L"e", L""},
    };
    for (const auto& c : cases) {
        ZelRmCString result;
        EXPECT_EQ(Zelu::combineUrl(c.base, c.relative, result), std::wstring(c.result));
    }
}
