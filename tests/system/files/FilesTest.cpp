/*
 * Tests files that are named by Windows paths and follow Windows sharing rules on a POSIX system.
 * Each test works in a home folder of its own, where drive C: is an ordinary folder. Where a test
 * needs a state that the file classes don't make, it calls chmod(), mkfifo() or setxattr() on the
 * path that XoPath::real() returns. Child processes stand for other programs that use the same
 * file or end in the middle of their work. XoFaults makes calls fail on demand.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>

#include <csignal>
#include <filesystem>

#include "system/files/File.h"
#include "system/files/FileMapping.h"
#include "system/files/FileReplacement.h"
#include "system/files/Pal.h"
#include "system/files/Path.h"
#include "system/files/TextFile.h"
#include "system/objects/Exceptions.h"
#include "system/process/Faults.h"
#include "system/text/Text.h"
#include "tests/support/TestHome.h"

namespace {

class Files : public TestHome {
protected:
    static void put(std::wstring_view path, std::wstring_view text) {
        // The file object is a temporary, so the file is closed again when the statement ends and
        // can't make a later open fail as busy.
        XoCStdioFile(path, XoFileMode::Create).writeText(text);
    }
    static std::wstring textOf(std::wstring_view path) {
        std::wstring line;
        // Only the first line is read, which is enough for the short contents used here.
        XoCStdioFile(path, XoFileMode::Read).readLine(line);
        return line;
    }
    static mode_t permissionsOf(const std::wstring& path) {
        // If stat() fails, the zeros remain and the result is 0, which none of the tests expects.
        struct stat facts = {};
        stat(XoPath::real(path).c_str(), &facts);
        return facts.st_mode & 0777;
    }
};

}  // namespace

TEST_F(Files, MapsPathsToRealFiles) {
    xoSettings().drives[L'P'] = m_home / "plans";
    // The folders have to exist, because the spelling of a folder is taken from the disk.
    std::filesystem::create_directories(m_home / "plans/Old");
    std::filesystem::create_directories(m_home / "plans/old2");
    const std::string home = m_home, here = std::filesystem::current_path();
    // Paths are worked out as text, so "/no/such/../file" needs no folder "such". In the longest
    // case the first two ".." stay at the root of P:, and "Old" is entered and left again, which
    // leaves "old2". Server and share together act as a root, too.
    const struct {
        const wchar_t* path;
        std::string real;
    } cases[] = {
        {L"C:\\a.dwg", home + "/drives/c/a.dwg"},
        {L"p:/OLD\\New.dwg", home + "/plans/Old/New.dwg"},  // existing folder as spelled on disk, new file as written
        {L"P:Old", home + "/plans/Old"},
        {L"P:\\..\\..\\Old\\.\\..\\old2", home + "/plans/old2"},  // ".." can't leave the drive
        {L"\\\\server\\share\\..\\..\\x", home + "/drives/unc/server/share/x"},
        {L"/no/such/../file", "/no/file"},
        {L"sub\\x", here + "/sub/x"},
        {L"", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(XoPath::real(c.path), c.real) << xoToUtf8(c.path);
}

TEST(Paths, AreSplitAndJoined) {
    // The folder keeps its last separator, so folder and name together give the path again. A dot
    // in a folder's name doesn't start an extension, and of several dots in a name the last one
    // counts.
    const struct {
        const wchar_t *path, *folder, *name, *extension;
    } cases[] = {
        {L"C:\\dir\\file.txt", L"C:\\dir\\", L"file.txt", L".txt"},
        {L"C:file", L"C:", L"file", L""},
        {L"\\\\s\\h\\a.b.c", L"\\\\s\\h\\", L"a.b.c", L".c"},
        {L"a.b/readme", L"a.b/", L"readme", L""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(XoPath::folder(c.path), c.folder);
        EXPECT_EQ(XoPath::name(c.path), c.name);
        EXPECT_EQ(XoPath::extension(c.path), c.extension);
    }
    EXPECT_EQ(XoPath::withExtension(L"C:\\a.b\\plan", L"dwg"), L"C:\\a.b\\plan.dwg");
    // A listed extension is kept in any case. ".5" isn't listed, so it belongs to the name and the
    // first extension is appended. Quotes are removed as a pair only, so a single one stays, and a
    // blank input stays empty instead of becoming ".dwg".
    for (const auto& [typed, path] : {std::pair(L" \"my plan\" ", L"my plan.dwg"),
                                      {L"plan.DWG", L"plan.DWG"},
                                      {L"plan 1.5", L"plan 1.5.dwg"},
                                      {L"plan.dxf", L"plan.dxf"},
                                      {L"\"", L"\".dwg"},
                                      {L" ", L""}})
        EXPECT_EQ(XoPath::typed(typed, {L".dwg", L".dxf"}), path);
    // A separator is added only where the folder has none, and a path with its own drive replaces
    // the folder.
    EXPECT_EQ(XoPath::joined(L"C:\\a", L"b.dwg"), L"C:\\a\\b.dwg");
    EXPECT_EQ(XoPath::joined(L"/a/", L"D:\\b.dwg"), L"D:\\b.dwg");
    EXPECT_EQ(XoPath::full(L"c:/a/../b"), L"C:\\b");
    // Folders are compared without regard to case. No ".." leads to another drive or share, so
    // such a path is returned whole.
    for (const auto& [folder, path, relative] :
         {std::tuple(L"/a/Plans/", L"/a/refs/room.dwg", L"../refs/room.dwg"),
          {L"C:\\", L"c:/a\\b.dwg", L"a/b.dwg"},
          {L"", L"sub/../b.dwg", L"b.dwg"},
          {L"/a", L"/A/b.dwg", L"b.dwg"},
          {L"C:\\a", L"D:\\a\\b.dwg", L"D:\\a\\b.dwg"},
          {L"\\\\server\\one", L"\\\\server\\two\\b.dwg", L"\\\\server\\two\\b.dwg"}})
        EXPECT_EQ(XoPath::relative(folder, path), relative);
    EXPECT_TRUE(XoPath::isSame(L"C:\\Dir\\PLAN.DWG", L"c:/dir/x/../plan.dwg"));
}

TEST_F(Files, OpenFailsIfSharingConflicts) {
    put(L"C:\\plan.dwg", L"plan");
    XoFile held, other;
    using enum XoFileStatus;
    ASSERT_EQ(held.open(L"C:\\plan.dwg", XoFileMode::Read, XoFileShare::Reading), Ok);
    // Sharing is checked in both directions: what this call wants to do against what `held`
    // allows, and what this call allows against what `held` does. Here the first check fails, as
    // `held` lets others only read.
    EXPECT_EQ(other.open(L"c:\\PLAN.dwg", XoFileMode::Update, XoFileShare::Reading), Busy);
    EXPECT_EQ(other.open(L"C:\\plan.dwg", XoFileMode::Create), Busy);
    EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"plan");  // the failed call has not emptied the file
    EXPECT_EQ(XoFile::remove(L"C:\\plan.dwg"), Busy);
    EXPECT_EQ(other.open(L"C:\\plan.dwg", XoFileMode::Read, XoFileShare::Nothing), Busy);  // `held` already reads it
    held.close();
    // The failed attempts have left `other` unopened, so it can be used again.
    EXPECT_EQ(other.open(L"C:\\plan.dwg", XoFileMode::Update), Ok);
    EXPECT_EQ(held.open(L"C:\\plan.dwg", XoFileMode::Read, XoFileShare::Reading),
              Busy);  // `other` already writes to it
}

TEST_F(Files, FailuresReturnTheirReason) {
    put(L"C:\\locked.dwg", L"x");
    chmod(XoPath::real(L"C:\\locked.dwg").c_str(), 0444);
    using enum XoFileStatus;
    XoFile file;
    EXPECT_TRUE(XoFile::isReadOnly(L"C:\\locked.dwg"));
    EXPECT_EQ(file.open(L"C:\\locked.dwg", XoFileMode::Update), Denied);  // even for the super-user
    EXPECT_EQ(XoFile::remove(L"C:\\locked.dwg"), Denied);
    EXPECT_EQ(file.open(L"C:\\none.dwg", XoFileMode::Update), NotFound);
    EXPECT_EQ(file.open(L"C:\\none\\a.dwg", XoFileMode::Create), NotFound);
    EXPECT_EQ(file.open(L"C:\\", XoFileMode::Read), Denied);
    mkfifo(XoPath::real(L"C:\\pipe.dwg").c_str(), 0666);
    EXPECT_EQ(file.open(L"C:\\pipe.dwg", XoFileMode::Read), Denied);  // instead of waiting for a writer
    EXPECT_THROW(XoCStdioFile(L"C:\\none.txt", XoFileMode::Read), CFileException);
    // The fault is used up by one call: the first open returns the given status and the second one
    // works.
    XoFaults::arm(XoFaultyCall::OpenFile, static_cast<int>(Busy));
    EXPECT_EQ(file.open(L"C:\\locked.dwg", XoFileMode::Read), Busy);
    EXPECT_EQ(file.open(L"C:\\locked.dwg", XoFileMode::Read), Ok);
}

TEST(FilePermissions, FileOfAnotherUserIsReadOnly) {
    constexpr uid_t kNobody = 65534;
    const bool isRoot = geteuid() == 0;
    // The super-user could write to the file in any case, so the test takes on another user's id
    // for a while. The real id is still that of the super-user, which is why the last line can
    // switch back.
    ASSERT_EQ(isRoot ? seteuid(kNobody) : 0, 0);
    EXPECT_TRUE(XoFile::isReadOnly(L"/etc/passwd"));
    EXPECT_FALSE(XoFile::isReadOnly(L"/etc/no such file"));
    ASSERT_EQ(isRoot ? seteuid(0) : 0, 0);
}

TEST_F(Files, ReplaceKeepsBackupAndFailsIfFileIsInUse) {
    put(L"C:\\plan.dwg", L"old");
    put(L"C:\\new.tmp", L"new");
    XoFile own;
    ASSERT_EQ(own.open(L"C:\\plan.dwg", XoFileMode::Read, XoFileShare::Reading), XoFileStatus::Ok);
    EXPECT_EQ(XoFile::replace(L"C:\\new.tmp", L"C:\\plan.dwg", L"C:\\plan.bak"), XoFileStatus::Busy);
    EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"old");
    // Passing `own` exempts the caller's own handle from the check that failed above. The handle
    // then holds the new file, so the caller's lock isn't lost with the replacement.
    EXPECT_EQ(XoFile::replace(L"C:\\new.tmp", L"C:\\plan.dwg", L"C:\\plan.bak", &own), XoFileStatus::Ok);
    EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"new");
    EXPECT_EQ(textOf(L"C:\\plan.bak"), L"old");
    EXPECT_EQ(XoFile().open(L"C:\\plan.dwg", XoFileMode::Update), XoFileStatus::Busy) << "`own` holds the new file.";
    EXPECT_EQ(XoFile().open(L"C:\\plan.bak", XoFileMode::Update), XoFileStatus::Ok);
    // "new.tmp" is no longer listed, because the replacement moves the file instead of copying it.
    EXPECT_EQ(XoFile::list(L"C:\\*.*"), (std::vector<std::wstring>{L"plan.bak", L"plan.dwg"}));
    EXPECT_EQ(XoFile::list(L"C:\\P?AN.D*"), (std::vector<std::wstring>{L"plan.dwg"}));
}

TEST_F(Files, ReplaceSucceedsWhileOthersTryToOpenTheFile) {
    put(L"C:\\plan.dwg", L"old");
    XoFile own;
    ASSERT_EQ(own.open(L"C:\\plan.dwg", XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
    // The child tries to open the file without a pause and ends at the first answer other than
    // Busy. If it still runs after all replacements, there was no moment at which the new file was
    // in place but not yet locked.
    const pid_t child = fork();
    if (child == 0) {
        own.close();  // Otherwise its lock would outlive that of the parent.
        while (XoFile().open(L"C:\\plan.dwg", XoFileMode::Update, XoFileShare::Reading) == XoFileStatus::Busy) {
        }
        // _exit() runs no destructors, so the child neither goes on with the test nor deletes the
        // home folder that it shares with the parent.
        _exit(0);
    }
    int failures = 0;
    // A gap would be very short, so many rounds are needed to hit it. Each needs a new source, as
    // the last one was moved away.
    for (int i = 0; i < 2000; ++i) {
        put(L"C:\\new.tmp", L"new");
        failures += XoFile::replace(L"C:\\new.tmp", L"C:\\plan.dwg", L"C:\\plan.bak", &own) != XoFileStatus::Ok;
    }
    EXPECT_EQ(failures, 0);
    // With WNOHANG, 0 means that the child is still running.
    EXPECT_EQ(waitpid(child, nullptr, WNOHANG), 0) << "The file was never free.";
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

TEST_F(Files, UnfinishedReplacementIsPrivateAndIsRemovedLater) {
    const std::wstring plan = L"C:\\plan.dwg", pattern = L"C:\\*.tmp";
    put(plan, L"old");
    chmod(XoPath::real(plan).c_str(), 0640);
    // The temporary file exists from here on, before anything is written to it.
    XoFileReplacement replacement(plan);
    if (const pid_t child = fork(); child == 0) {
        // The child leaves without running the destructor, as a killed program would, so its
        // temporary file stays behind. With the parent's there are two.
        XoFileReplacement killed(plan);
        killed.write("new", 3);
        _exit(0);
    } else {
        waitpid(child, nullptr, 0);
    }
    ASSERT_EQ(XoFile::list(pattern).size(), 2u);
    // Until it is finished, the new content is readable by its owner alone, although the drawing
    // itself has 0640. finish() then gives it the drawing's permissions.
    for (const std::wstring& name : XoFile::list(pattern))
        EXPECT_EQ(permissionsOf(L"C:\\" + name), 0600u);
    // Only the remains of the named file are removed, so another name leaves both in place.
    XoFileReplacement::removeUnfinished(L"C:\\other.dwg");
    EXPECT_EQ(XoFile::list(pattern).size(), 2u);
    XoFileReplacement::removeUnfinished(plan);
    EXPECT_EQ(XoFile::list(pattern).size(), 1u) << "The other one is still being written.";
    replacement.write("new", 3);
    EXPECT_EQ(replacement.finish(), XoFileStatus::Ok);
    EXPECT_EQ(textOf(plan), L"new");
    EXPECT_EQ(permissionsOf(plan), 0640u);
}

TEST_F(Files, IsReplacedEvenIfItsBackupCannotBeKept) {
    // Declared outside the loop, so that the first backup is still open when finish() wants to
    // replace it.
    XoFile open;
    // Each `block` puts something in the place of the backup that can't be overwritten.
    const struct {
        const char* name;
        std::function<void(const std::wstring&)> block;
    } cases[] = {
        {"open elsewhere",
         [&](const std::wstring& backup) {
             put(backup, L"older");
             ASSERT_EQ(open.open(backup, XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
         }},
        {"read-only",
         [](const std::wstring& backup) {
             put(backup, L"older");
             chmod(XoPath::real(backup).c_str(), 0444);
         }},
        {"a folder", [](const std::wstring& backup) { XoFile::makeFolder(backup); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const std::wstring backup = L"C:\\" + xoFromUtf8(c.name) + L".bak";
        put(L"C:\\plan.dwg", L"old");
        c.block(backup);
        XoFileReplacement replacement(L"C:\\plan.dwg");
        replacement.write("new", 3);
        // The status is that of the replacement alone; what went wrong with the backup is told by
        // backupStatus().
        EXPECT_EQ(replacement.finish(backup), XoFileStatus::Ok);
        EXPECT_NE(replacement.backupStatus(), XoFileStatus::Ok);
        EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"new");
        // What stood in the backup's place must have survived: the folder, or the older text.
        EXPECT_TRUE(XoFile::isFolder(backup) || textOf(backup) == L"older");
    }
    XoFileReplacement replacement(L"C:\\plan.dwg");
    replacement.write("newer", 5);
    // The name has 252 + 4 = 256 characters, one more than the 255 bytes that common file systems
    // allow.
    EXPECT_EQ(replacement.finish(L"C:\\" + std::wstring(252, L'n') + L".bak"), XoFileStatus::Ok) << "a long name";
}

TEST_F(Files, AFullDiskReplacesNothing) {
    put(L"C:\\plan.dwg", L"old");
    XoFileReplacement replacement(L"C:\\plan.dwg");
    // Just one of the three bytes can be written.
    XoFaults::limitWriting(1);
    replacement.write("new", 3);
    // The limit is lifted before finish(), so the replacement has to remember that the write
    // failed. Otherwise it would put a file with one byte in the drawing's place.
    XoFaults::reset();
    EXPECT_EQ(replacement.finish(L"C:\\plan.bak"), XoFileStatus::Full);
    EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"old");
}

// A mode of 0640 lets the group read the file. With an access list, it only limits what the list allows.
TEST_F(Files, ReplaceKeepsTheAccessList) {
    constexpr const char* kAttribute = "system.posix_acl_access";
    // The structures have the layout in which Linux stores an access list: the version, and then
    // entries of 8 bytes without padding. Entries that name no particular user keep the id ~0u.
    struct Entry {
        uint16_t kind, rights;
        uint32_t id = ~0u;
    };
    struct List {
        uint32_t version = 2;
        // The mode shows the rights of the owner, the limit and the others, so 6, 4 and 0 appear
        // as 0640. The group's own entry is 0, so if only the mode were copied, the group could
        // read the file.
        Entry owner{1, 6}, user{2, 4, 1000}, group{4, 0}, limit{16, 4}, others{32, 0};
    } const list;
    const auto listOf = [&](const std::string& file) {
        std::string bytes(256, '\0');
        // getxattr() returns -1 if there is no list, which becomes an empty text here.
        bytes.resize(std::max<ssize_t>(0, getxattr(file.c_str(), kAttribute, bytes.data(), bytes.size())));
        return bytes;
    };
    put(L"C:\\plan.dwg", L"old");
    put(L"C:\\new.tmp", L"new");
    const std::string plan = XoPath::real(L"C:\\plan.dwg"), temporary = XoPath::real(L"C:\\new.tmp");
    if (setxattr(plan.c_str(), kAttribute, &list, sizeof list, 0) != 0)
        GTEST_SKIP() << "This file system has no access lists.";
    const std::string before = listOf(plan);

    ASSERT_EQ(XoFile::replace(L"C:\\new.tmp", L"C:\\plan.dwg"), XoFileStatus::Ok);
    EXPECT_EQ(textOf(L"C:\\plan.dwg"), L"new");
    EXPECT_TRUE(listOf(plan) == before);
    EXPECT_EQ(permissionsOf(L"C:\\plan.dwg"), 0640u);

    // Now the other way round: the drawing has no list, but the new file does. If the new file
    // kept it, the user named there could read the drawing.
    removexattr(plan.c_str(), kAttribute);
    chmod(plan.c_str(), 0640);
    put(L"C:\\new.tmp", L"newer");
    setxattr(temporary.c_str(), kAttribute, &list, sizeof list, 0);  // as if its folder had passed on a list
    ASSERT_EQ(XoFile::replace(L"C:\\new.tmp", L"C:\\plan.dwg"), XoFileStatus::Ok);
    EXPECT_EQ(listOf(plan), "");
    EXPECT_EQ(permissionsOf(L"C:\\plan.dwg"), 0640u);
}

TEST_F(Files, TextFilesReadLinesAndBytes) {
    put(L"C:\\a.txt", L"first\r\n\u00e9\n\nlast\r");
    XoCStdioFile file(L"C:\\a.txt", XoFileMode::Update);
    std::wstring line, all;
    // peek() must not use up the character, as the whole first line is still expected below.
    EXPECT_EQ(file.peek(), 'f');
    ASSERT_TRUE(file.readLine(line));
    EXPECT_EQ(line, L"first");
    char bytes[2];
    // Reading bytes continues right after the line. The accented letter takes two bytes in UTF-8.
    EXPECT_EQ(file.read(bytes, 2), 2u);
    EXPECT_EQ(std::string(bytes, 2), "\xC3\xA9");
    // What is left is "\n\nlast\r": the empty rest of the second line, an empty line, and the last
    // line. It keeps its "\r", since this is removed only in front of "\n".
    while (file.readLine(line))
        all += L"[" + line + L"]";
    EXPECT_EQ(all, L"[][][last\r]");
    file.seek(0);
    EXPECT_EQ(file.peek(), 'f');
    // The peek before must not have moved the position, or the "F" would replace the second
    // letter.
    file.writeText(L"F");
    // `file` is still open, so what was written has to be visible to another reader without
    // closing it.
    EXPECT_EQ(textOf(L"C:\\a.txt"), L"First");
}

TEST_F(Files, ReportsFullDisk) {
    // The first three bytes still reach the file, and then the write throws. The limit stays in
    // force until the destructor of TestHome resets it, so the mapping below can't grow and has to
    // leave its file empty.
    XoFaults::limitWriting(3);
    EXPECT_THROW(put(L"C:\\a.txt", L"12345"), CFileException);
    EXPECT_EQ(textOf(L"C:\\a.txt"), L"123");
    XoFile file;
    ASSERT_EQ(file.open(L"C:\\cache", XoFileMode::OpenOrCreate, XoFileShare::Nothing), XoFileStatus::Ok);
    EXPECT_FALSE(XoFileMapping(file).grow(XoFileMapping::kViewStep));
    EXPECT_EQ(file.size(), 0u);
}

TEST_F(Files, MappedMemoryIsWrittenToTheFile) {
    XoFile file;
    ASSERT_EQ(file.open(L"C:\\cache", XoFileMode::OpenOrCreate, XoFileShare::Nothing), XoFileStatus::Ok);
    XoFileMapping mapping(file);
    constexpr uint64_t kStep = XoFileMapping::kViewStep;
    // The file is still empty, so there is nothing to map until grow() has made room.
    EXPECT_EQ(mapping.map(0, 1), nullptr);
    ASSERT_TRUE(mapping.grow(2 * kStep));
    ASSERT_NE(mapping.map(kStep, kStep), nullptr);
    // This sets the second byte of the second step, which has the offset kStep + 1 in the file.
    mapping.map(kStep, kStep)[1] = 7;
    // The file ends at 2 * kStep, so this range is one byte too long and is refused as a whole.
    EXPECT_EQ(mapping.map(kStep, kStep + 1), nullptr);
    file.seek(kStep + 1);
    char byte = 0;
    EXPECT_EQ(file.read(&byte, 1), 1u);
    EXPECT_EQ(byte, 7);
}

TEST_F(Files, ReadsSettingsFromTheHomeFolder) {
    // The stream is a temporary and is closed at once, so the settings are complete on disk when
    // they are read. The fixture has already used this home without a settings file, so the next
    // line has to load it again.
    std::ofstream(m_home / "settings.txt") << "; mine\ndrive q /srv/plans\ndpi 1.5\nopener xdg-open\nnonsense 1\n";
    // Only the line that isn't understood is reported, without the comment after ";", and the
    // other settings still take effect.
    EXPECT_EQ(xoUseHome(m_home), L"settings.txt: not understood: nonsense 1\n");
    EXPECT_EQ(XoPath::real(L"Q:\\a"), "/srv/plans/a");
    EXPECT_EQ(Brennix::Morvane::PAL::DeviceCaps::getDpiScalingValue(), 1.5);
    EXPECT_EQ(xoSettings().opener, "xdg-open");
}
