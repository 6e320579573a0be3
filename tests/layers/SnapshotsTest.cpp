/*
 * Checks how layer snapshots are saved in the drawing, restored, replaced, deleted, and passed on
 * through files and lists. The fixture supplies an unsaved snapshot of three layers with known
 * looks, and the helpers turn snapshots into text that can be compared with the layers of the
 * drawing. The keys of the stored records show whether a save or an import added a record,
 * replaced one or left them alone. The last test reads older and damaged data.
 */
#include "layers/snapshots/DwgSnapshots.h"
#include "layers/snapshots/SnapShot.h"
#include "layers/snapshots/SnapshotKey.h"
#include "layers/states/ShadowLayerTable.h"
#include "system/files/Path.h"
#include "tests/layers/LayersTest.h"
#include "util/commands/TaskDialogs.h"

using namespace ZelLayerText;

namespace {

using Cache = ZelLayerDwgRecordCache;

// The layer Plan} has the very text that ends the snapshot Plan in a group code file, where the
// snapshot opens with {Plan. A reader that looked for this text alone would stop too early.
constexpr const wchar_t* kLook = L"A off 7 Continuous; B noplot 3 Continuous; Plan} frozen locked newvp 7 Continuous";
constexpr const wchar_t* kFile = L"C:\\snapshot.dat";

std::wstring statesOf(SnapShot& snapshot) {
    std::wstring text;
    for (SnapShot::Iterator states(&snapshot); const CLayerStateInfo* const state = states.next();)
        text += (text.empty() ? L"" : L"; ") + lookOf(*state);
    return text;
}

std::wstring storedStates(const wchar_t* name) {
    SnapShot snapshot;
    return snapshot.loadByName(name) ? statesOf(snapshot) : L"not stored";
}

class Snapshots : public LayersTest {
protected:
    // Makes the layers of kLook and returns their snapshot "Plan".
    SnapShot plan() {
        layer(L"A")->setOff(true);
        layer(L"B")->setPlottable(false);
        layer(L"B")->setColor(XoCmColor::ofIndex(3));
        layer(L"Plan}")->setFrozen(true);
        layer(L"Plan}")->setLocked(true);
        layer(L"Plan}")->setFrozenInNewViewports(true);
        SnapShot snapshot;
        snapshot.setName(L"Plan");
        for (const wchar_t* const name : {L"A", L"B", L"Plan}"})
            snapshot.addState(CLayerStateInfo(database(), *layer(name), nullptr));
        return snapshot;
    }

    static bool importAs(int32_t type) {
        return SnapShot().importFromFile(Zelu::getAppMainWindow(), kFile, zelText(type).c_str());
    }
    ZelRmCStringArray keys() const { return Cache(database()).entryNames(Cache::kSnapshotsDictionary); }
};

TEST_F(Snapshots, AreSavedRestoredAndDeletedByName) {
    EXPECT_EQ(makeSnapshotKey(L"{00112233-4455-6677-8899-AABBCCDDEEFF}"), L"008I4CQ4ALJ7F24PLATSPNFEV7");
    EXPECT_EQ(saveLayerSnapshot(L"Plan"), ErrorStatus::NameNotFound);
    EXPECT_EQ(SnapShot().save(false), ErrorStatus::NameNotFound);
    EXPECT_TRUE(keys().empty());
    SnapShot snapshot = plan();
    command([&] { EXPECT_EQ(snapshot.save(true), ErrorStatus::Ok); });
    const ZelRmCStringArray firstKeys = keys();
    snapshot.removeState(L"a");
    // The name is already stored, so save asks first, and 7 refuses. The stored snapshot therefore
    // keeps its layer A, which the restore below shows.
    answer(7);
    EXPECT_EQ(snapshot.save(true), ErrorStatus::RefusedByUser);
    reopen();

    run(L"LAYER ON A\nColor 1 B\nThaw *\n\n");
    const std::wstring changed = layers();
    // Restoring by name respects case, whereas loadByName below finds Held as held.
    EXPECT_EQ(restoreLayerSnapshot(L"plan"), ErrorStatus::NameNotFound);
    command([&] { EXPECT_EQ(restoreLayerSnapshot(L"Plan"), ErrorStatus::Ok); });
    EXPECT_EQ(layers(), kLook);
    run(L"U\n");
    command([&] { EXPECT_EQ(saveLayerSnapshot(L"Plan"), ErrorStatus::Ok); });
    // saveLayerSnapshot takes the whole layer table, including 0, and replaces the record under
    // its old key.
    EXPECT_EQ(storedStates(L"Plan"), L"0 7 Continuous; " + changed);
    EXPECT_EQ(keys(), firstKeys);

    Cache deferring(database(), Cache::kDeferring);
    snapshot.setName(L"Held");
    // The deferring cache holds the record back: under the key of Plan it shows Held, while the
    // drawing still has Plan for the deletion below.
    deferring.setBinaryRecord(Cache::kSnapshotsDictionary, keys().at(0), Zel::archiveBytes(snapshot));
    EXPECT_TRUE(SnapShot().loadByName(L"held", &deferring));
    EXPECT_FALSE(SnapShot().loadByName(L"Plan", &deferring));

    command([&] { EXPECT_EQ(deleteLayerSnapshot(L"Plan"), ErrorStatus::Ok); });
    XoStringArray names = {L"stale"};
    getLayerSnapshotNames(names);
    EXPECT_TRUE(names.isEmpty());
    run(L"U\n");
    getLayerSnapshotNames(names);
    EXPECT_EQ(names, XoStringArray{L"Plan"});

    SnapShot references;
    // The drawing has none of these five layers. The message names the first four and then breaks
    // off with three dots.
    for (const wchar_t* const name : {L"x|a", L"x|b", L"x|c", L"x|d", L"x|e"})
        references.addState(CLayerStateInfo(database(), name, nullptr));
    messages();
    references.restore();
    const std::wstring message = messages();
    EXPECT_NE(message.find(L"x|d"), std::wstring::npos);
    EXPECT_EQ(message.find(L"x|e"), std::wstring::npos);
    EXPECT_NE(message.find(L"..."), std::wstring::npos);
}

TEST_F(Snapshots, CanBeExportedAndImportedInEveryFileForm) {
    SnapShot snapshot = plan();
    const std::wstring longName(255, L'n');
    snapshot.stateAt(0).setDescription(L"6\" wall");
    snapshot.stateAt(0).setLineweight(50);
    snapshot.stateAt(1).setVpFrozen(NodeState::kYes);
    snapshot.stateAt(1).setLinetype(L"Dashed");
    const std::wstring last = L"Plan} frozen locked newvp 7 Continuous", first = L"A off 7 Continuous";
    // The expected values show what each form keeps. Group code and comma files are read back in
    // reverse order; the comma form loses vp and turns the inch mark into an apostrophe, and the
    // group code form leaves the layer with its name as the description.
    const struct {
        int32_t type;
        std::wstring states, description;
    } forms[] = {{kGroupCodeFileType, last + L"; B noplot vp 3 Dashed; " + first, L"A"},
                 {kCommaFileType, last + L"; B noplot 3 Dashed; " + first, L"6' wall"},
                 {kArchiveFileType, first + L"; B noplot vp 3 Dashed; " + last, L"6\" wall"}};
    for (const auto& form : forms) {
        SCOPED_TRACE(form.type);
        ASSERT_TRUE(snapshot.exportToFile(Zelu::getAppMainWindow(), kFile, zelText(form.type).c_str()));
        session().newDocument();
        ASSERT_TRUE(importAs(form.type));
        SnapShot read;
        ASSERT_TRUE(read.loadByName(L"Plan"));
        EXPECT_EQ(statesOf(read), form.states);

        ZelLayerShadowLayerTable table(*database(), nullptr);
        table.capture();
        // Drops the earlier events, so that only the regeneration of the next command is counted.
        events();
        command([&] { read.restoreToShadowTable(table, /*regenerate=*/true); });
        EXPECT_EQ(std::ranges::count(events(), L"commandEnded REGENALL"), 1);
        command([&] { table.applyToDrawing(); });
        const CLayerStateInfo a(database(), *layer(L"A"), nullptr), b(database(), *layer(L"B"), nullptr);
        EXPECT_EQ(lookOf(a) + L"; " + lookOf(b), first + L"; B noplot 3 Dashed");
        EXPECT_EQ(a.description(), form.description);
        EXPECT_EQ(a.lineweight(), 50);

        read.stateAt(0).setName(longName);
        read.exportToFile(Zelu::getAppMainWindow(), kFile, zelText(form.type).c_str());
        answer(6);
        EXPECT_TRUE(importAs(form.type));
        EXPECT_NE(storedStates(L"Plan").find(longName), std::wstring::npos);
    }
    snapshot.writeGroupCodeFile(kFile);
    // The number after the flags is the colour, negated because layer A is off: 7 becomes -7.
    EXPECT_NE(Zel::readWholeTextFile(kFile).find(L"\"A\"\n(1000 . \"{Plan\")\n(1070 . 0)\n(1070 . -7)\n"),
              std::wstring::npos);

    const std::wstring stored = storedStates(L"Plan");
    Cache(database()).setBinaryRecord(Cache::kSnapshotsDictionary, L"0 without a name", Zel::archiveBytes(SnapShot()));
    ASSERT_EQ(database()->saveAs(L"C:\\source.dwg"), ErrorStatus::Ok);
    session().newDocument();
    EXPECT_TRUE(SnapShot().importFromFile(Zelu::getAppMainWindow(), L"C:\\source.dwg", L"Drawing"));
    EXPECT_EQ(storedStates(L"Plan"), stored);
    EXPECT_EQ(keys().length(), 1);

    SnapShot fromList;
    messages();
    fromList.fromResbufList(snapshot.toResbufList().get());
    // A state whose name is already in the snapshot is replaced. Here A gets a new look, and the
    // other two stay as the first list set them.
    fromList.fromResbufList(
        XoResbufPtr(xoutBuildList(XoRb::ListBegin, XoRb::Text, L"A", XoRb::Short, 3, XoRb::ListEnd, 0)).get());
    EXPECT_EQ(statesOf(fromList), L"A locked 7 Continuous; B 3 Dashed; " + last);
    EXPECT_EQ(messages(), L"");
    // Text stands where the short value is expected, so the list is refused and the count stays at
    // 3.
    fromList.fromResbufList(XoResbufPtr(xoutBuildList(XoRb::ListBegin, XoRb::Text, L"Z", XoRb::Text, L"3", 0)).get());
    EXPECT_EQ(messages(), L"bad arguments\n");
    EXPECT_EQ(fromList.stateCount(), 3);
}

TEST_F(Snapshots, OlderFormsAreReadAndDamagedOnesStoreNothing) {
    // One layer row carries two snapshots, and both are stored. The parentheses in the name of the
    // second stand inside quotes and must not end a group.
    const std::wstring block = L"(1070 . 1) (1070 . 2) (1000 . \"by layer\") (40 . 1.5) ";
    Zel::writeWholeFile(kFile, L"\"L\" (1000 . \"{One\") " + block + L"(1000 . \"One}\") (1000 . \"{Two (2)\") " +
                                   block + L"(1000 . \"Two (2)}\")");
    EXPECT_TRUE(importAs(kGroupCodeFileType));
    EXPECT_EQ(storedStates(L"Two (2)"), L"L frozen 2 ByLayer");
    Zel::writeWholeFile(kFile,
                        L"Old\r\n\"L\", \"OFF\", \"thawed\", \"VPthawed\", \"Locked\", 4 , \"Dot\", \"\", 0, \"\"");
    EXPECT_TRUE(importAs(kTextFileType));
    EXPECT_EQ(storedStates(L"Old"), L"L off locked 4 Dot");
    for (const int32_t type : {kCommaFileType, kArchiveFileType}) {
        ASSERT_TRUE(SnapShot().exportToFile(Zelu::getAppMainWindow(), kFile, zelText(type).c_str()));
        EXPECT_FALSE(importAs(type)) << "without a name";
    }
    EXPECT_EQ(keys().length(), 3);

    SnapShot snapshot = plan();
    snapshot.removeState(L"B");
    snapshot.removeState(L"Plan}");
    for (const int32_t type : {kGroupCodeFileType, kCommaFileType, kArchiveFileType}) {
        snapshot.exportToFile(Zelu::getAppMainWindow(), kFile, zelText(type).c_str());
        std::ifstream file(XoPath::real(kFile), std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(file), {});
        size_t failures = 0;
        // The first half of the rounds cuts the file short, the second half changes one byte. With
        // 100 bytes, round 30 keeps the first 30 bytes and round 130 alters the byte at index 30.
        for (size_t at = 0; at < 2 * bytes.size(); ++at) {
            std::string damaged = at < bytes.size() ? bytes.substr(0, at) : bytes;
            if (at >= bytes.size())
                damaged[at - bytes.size()] ^= 0x55;
            // The temporary stream is closed at the end of this statement, so the import reads the
            // complete file.
            std::ofstream(XoPath::real(kFile), std::ios::binary) << damaged;
            const ZelRmCStringArray before = keys();
            if (!importAs(type)) {
                ++failures;
                ASSERT_EQ(keys(), before);
            }
            // Damage can leave a readable file whose snapshot is stored. It is removed so that
            // each round starts from the same three records.
            while (keys().length() > 3)
                Cache(database()).removeRecord(Cache::kSnapshotsDictionary, keys().back());
        }
        EXPECT_GT(failures, bytes.size());
    }
    EXPECT_TRUE(said(kImportFailed));

    // The schema of the state follows the name, the count and the tag.
    const size_t schemaAt = 2 + 2 * 4 + 4 + 4;
    std::vector<uint8_t> newer = Zel::archiveBytes(snapshot), cut = newer;
    // The name Plan takes eight bytes, so the schema is at 2 + 8 + 4 + 4 = 18. With 6 there, load
    // refuses the record.
    newer.at(schemaAt) = 6;
    cut.pop_back();
    Cache records(database());
    for (const auto& [key, bytes] : {std::pair(L"newer", newer), {L"cut", cut}, {L"no name", {9}}})
        records.setBinaryRecord(Cache::kSnapshotsDictionary, key, bytes);
    EXPECT_FALSE(snapshot.load(L"newer"));
    EXPECT_FALSE(snapshot.load(L"cut"));
    XoStringArray names;
    getLayerSnapshotNames(names);
    // Plan comes from the records "newer" and "cut": their names can still be read although load
    // refuses both, and the double name is listed once. The record "no name" adds nothing.
    EXPECT_EQ(names, (XoStringArray{L"One", L"Two (2)", L"Old", L"Plan"}));
}

}  // namespace
