/*
 * Checks external references from attaching to detaching against real drawing files in a temporary
 * folder. A test first writes small part drawings, then attaches them to a host database in memory
 * and reloads, unloads, binds, detaches, saves or undoes them. Results are mostly read through the
 * host: its block record leads to the loaded database of the reference, and its layer table holds
 * that reference's layers under names such as "Ref|W". Files must be written before the call that
 * loads them, and a step that is to be undone is enclosed in a journal group.
 */
#include <filesystem>
#include <fstream>

#include "Samples.h"
#include "host/db/EventSink.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/XrefFileLock.h"
#include "host/gi/DrawRecorder.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/text/Format.h"
#include "system/text/Text.h"

namespace {

// GoogleTest makes a new fixture object for each test, so the folder is prepared and emptied
// around every one and no test finds the files of the one before.
class ReferenceTest : public testing::Test {
protected:
    ReferenceTest() {
        folder = xoFromUtf8(testing::TempDir()) + L"references/";
        XoFile::makeFolder(folder);
    }
    ~ReferenceTest() override {
        // The listed names come without the folder, so it is put in front again for removing.
        for (const std::wstring& name : XoFile::list(folder + L"*"))
            XoFile::remove(folder + name);
    }

    // L"Ref" becomes ".../references/Ref.dwg". A file with another extension has to be built from
    // the folder directly, as the backup test does with "Old.bak".
    std::wstring path(const wchar_t* name) const { return folder + name + L".dwg"; }
    // Adds a layer and returns its id. The record is closed here and the table at the end of the
    // function, so the caller can open the layer at once.
    static XoDbObjectId layer(XoDbDatabase& drawing, const wchar_t* name) {
        const XoDbOpened<XoDbSymbolTable> layers(drawing.tableId(XoDbTable::Layers), OpenMode::ForWrite);
        auto* record = new XoDbLayerTableRecord;
        record->setName(name);
        XoDbObjectId id;
        layers->add(record, id);
        record->close();
        return id;
    }
    // Saves a drawing with a line on layer "W".
    void writePart(const wchar_t* name, int units = 25) {
        XoDbDatabase drawing;
        // The unit decides the scale in the host: a part with 24 in a host with 25 is drawn ten
        // times as large, while equal units leave the size as it is.
        drawing.header().set(XoDbSetting::InsertionUnits, units);
        // Many expectations rest on this one line: an extent of 10 along x, one entity in model
        // space, and the bytes of 10.0 that the bind test damages.
        auto* line = new XoDbLine({0, 0, 0}, {10, 0, 0});
        line->setLayerId(layer(drawing, L"W"));
        addEntity(drawing, line);
        // A failing ASSERT only leaves this helper, not the test that calls it.
        ASSERT_EQ(drawing.saveAs(path(name).c_str()), ErrorStatus::Ok);
    }
    // Reads the file named by the first argument, attaches the second file to it and saves it over
    // itself. Both files must exist already, so the parts are written first.
    void addReference(const wchar_t* to, const wchar_t* file, bool isOverlay) {
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        drawing.readDwgFile(path(to).c_str(), 4);
        XoDbObjectId id;
        // Attaching and overlaying take the same arguments, so only the function is chosen here.
        // With a null name the block is called after the file, for example "B" for B.dwg.
        ASSERT_EQ((isOverlay ? xoedXrefOverlay : xoedXrefAttach)(path(file).c_str(), nullptr, id, &drawing),
                  ErrorStatus::Ok);
        ASSERT_EQ(drawing.saveAs(path(to).c_str()), ErrorStatus::Ok);
    }
    // Returns the database that a reference block shows, or null if the reference isn't loaded.
    // The record is open only during this expression, so it doesn't stand in the way of the next
    // operation.
    static XoDbDatabase* shown(const XoDbDatabase& host, const wchar_t* block) {
        return XoDbOpened<XoDbBlockTableRecord>(xodbFindRecord(host, XoDbTable::Blocks, block))->referenceDatabase();
    }

    // Ends with a slash, so a file name can be appended as it is.
    std::wstring folder;
};

TEST_F(ReferenceTest, DamagedFileIsRepairedWhenItIsAttached) {
    writePart(L"Ref");
    std::ifstream file(xoToUtf8(path(L"Ref")), std::ios::binary);
    const std::string good(std::istreambuf_iterator<char>(file), {});
    XoDbDatabase host;
    // Goes through the file in steps of a fiftieth of its size, so damage hits all regions of it.
    // With 10,000 bytes the positions are 0, 200, 400 and so on. The file needs at least 50 bytes,
    // or the step would be zero.
    for (size_t at = 0; at < good.size(); at += good.size() / 50) {
        std::string bytes = good;
        // Flips exactly one bit, and which one depends on the position: at 203 it is bit 3,
        // because 203 % 8 is 3.
        bytes[at] = static_cast<char>(bytes[at] ^ (1 << (at % 8)));
        // The temporary stream is closed at the end of the statement, so the file is complete
        // before it is attached.
        std::ofstream(xoToUtf8(path(L"Ref")), std::ios::binary) << bytes;
        XoDbObjectId id;
        ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok) << at;
        XoDbDatabase* const reference = shown(host, L"Ref");
        ASSERT_NE(reference, nullptr) << at;
        const XoDbObjectIdArray lines = XoDbOpened<XoDbBlockTableRecord>(reference->modelSpaceId())->entityIds();
        // The count alone would accept a repaired object of another class, so the entity must also
        // open as a line.
        EXPECT_TRUE(lines.length() == 1 && XoDbOpened<XoDbLine>(lines.front())) << at;
        EXPECT_TRUE(xodbReferenceProblems(host).empty()) << at;
        // Detaching frees the name "Ref" in the host, so the next round attaches from the
        // beginning.
        ASSERT_EQ(xoedXrefDetach(L"Ref", &host), ErrorStatus::Ok) << at;
    }
}

TEST_F(ReferenceTest, ReferenceUsesTheLayersOfItsHost) {
    writePart(L"Ref", 24);
    XoDbDatabase host;
    host.header().set(XoDbSetting::InsertionUnits, 25);
    XoDbObjectId id;
    // Only the attaching is enclosed in a group. The single undo at the end therefore goes back
    // past the later freezing and reloading to the state before the reference existed.
    host.journal()->beginGroup(L"XATTACH");
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    host.journal()->endGroup();
    {
        const XoDbOpened<XoDbBlockReference> reference(id);
        // Unit 24 in a host with 25 gives the factor 10, so the line that ends at x = 10 in the
        // file is drawn up to x = 100.
        EXPECT_EQ(reference->scaleFactors().sx, 10);
        EXPECT_EQ(xogiDrawnExtents(*reference, &host).maxPoint().x, 100);
    }
    // Looks up "W" in the reference's own table but arrives at a record named "Ref|W". That shows
    // the reference using the host's record instead of a copy, so freezing it in the host is
    // visible here.
    const auto isFrozen = [](XoDbDatabase& drawing) {
        const XoDbObjectId own = xodbLayerId(*shown(drawing, L"Ref"), L"W");
        const XoDbOpened<XoDbLayerTableRecord> record(own);
        EXPECT_STREQ(record->name(), L"Ref|W");
        return record->isFrozen();
    };
    EXPECT_FALSE(isFrozen(host));
    const XoDbObjectId mirrored = xodbLayerId(host, L"Ref|W");
    EXPECT_EQ(shown(host, L"Ref")->rootDatabase(), &host);
    // The record is closed again at the end of this statement, which lets the following check open
    // it for reading.
    XoDbOpened<XoDbLayerTableRecord>(mirrored, OpenMode::ForWrite)->setFrozen(true);
    EXPECT_TRUE(isFrozen(host));
    // Reloading reads the file again, where the layer isn't frozen. The state set in the host has
    // to win.
    ASSERT_EQ(xoedXrefReload({L"Ref"}, true, &host), ErrorStatus::Ok);
    EXPECT_TRUE(isFrozen(host));
    ASSERT_EQ(host.saveAs(path(L"Host").c_str()), ErrorStatus::Ok);
    XoDbDatabase reopened({.defaultContents = false});
    ASSERT_EQ(reopened.readDwgFile(path(L"Host").c_str()), ErrorStatus::Ok);
    // Reading the host doesn't load its references yet; this call does. It must not count as a
    // change of the drawing, hence the check of isModified below.
    ASSERT_EQ(xoedXrefResolve(&reopened), ErrorStatus::Ok);
    EXPECT_TRUE(isFrozen(reopened));
    EXPECT_FALSE(reopened.isModified());

    // A reference is saved with the names "Ref|Name" unless its original symbols are restored first.
    const auto savedName = [&](const wchar_t* file) {
        XoDbDatabase copy({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(shown(host, L"Ref")->saveAs(path(file).c_str()), ErrorStatus::Ok);
        EXPECT_EQ(copy.readDwgFile(path(file).c_str()), ErrorStatus::Ok);
        return !xodbLayerId(copy, L"W").isNull();
    };
    EXPECT_FALSE(savedName(L"Forgotten"));
    ASSERT_EQ(shown(host, L"Ref")->restoreOriginalXrefSymbols(), ErrorStatus::Ok);
    // A second call changes nothing and says so with its own status.
    EXPECT_EQ(shown(host, L"Ref")->restoreOriginalXrefSymbols(), ErrorStatus::AlreadyInState);
    EXPECT_TRUE(savedName(L"Restored"));

    host.journal()->undo();
    EXPECT_TRUE(id.isErased());
    host.journal()->redo();
    EXPECT_FALSE(id.isErased());
    // Redo has to load the drawing again, not just bring back the block reference.
    EXPECT_NE(shown(host, L"Ref"), nullptr);
}

TEST_F(ReferenceTest, UndoLoadsAndUnloadsReferences) {
    writePart(L"Ref");
    XoDbDatabase host;
    ChangeJournal& journal = *host.journal();
    // Makes each call one undo step, so the numbers passed to undo below count whole operations.
    const auto inGroup = [&](auto call) {
        journal.beginGroup(L"XREF");
        EXPECT_EQ(call(), ErrorStatus::Ok);
        journal.endGroup();
    };
    XoDbObjectId id;
    const auto attach = [&] { return xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host); };
    // Checks that the reference is loaded, connected with its block record, and uses the host's layer "Ref|W".
    const auto expectWhole = [&](const char* when) {
        XoDbDatabase* reference = shown(host, L"Ref");
        // Without this return the lines below would use a null pointer. It leaves only the lambda,
        // so the text in "when" tells which step failed.
        ASSERT_NE(reference, nullptr) << when;
        EXPECT_EQ(reference->xrefBlockId(), xodbFindRecord(host, XoDbTable::Blocks, L"Ref")) << when;
        const XoDbObjectId mirrored = xodbLayerId(host, L"Ref|W");
        ASSERT_FALSE(mirrored.isNull()) << when;
        // The id behind the reference's "W" must be that of the host's "Ref|W"; equal names would
        // not prove that both are one record.
        EXPECT_EQ(XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(*reference, L"W"))->id(), mirrored) << when;
    };
    inGroup(attach);
    journal.undo();
    // The undone attachment must not leave a record behind that gets in the way of the same name.
    inGroup(attach);
    expectWhole("attached again after undo");
    inGroup([&] { return xoedXrefDetach(L"Ref", &host); });
    inGroup(attach);
    expectWhole("attached again after detaching");
    // Takes back the second attachment and the detaching before it, so the reference from the
    // earlier attachment must be whole again.
    journal.undo(2);
    expectWhole("detaching undone");
    inGroup([&] { return xoedXrefUnload(L"Ref", &host); });
    journal.undo();
    expectWhole("unloading undone");
    journal.redo();
    EXPECT_EQ(shown(host, L"Ref"), nullptr);
    inGroup([&] { return xoedXrefReload({L"Ref"}, true, &host); });

    // If the file is missing, the loaded drawing stays.
    XoFile::remove(path(L"Ref"));
    EXPECT_EQ(xoedXrefReload({L"Ref"}, true, &host), ErrorStatus::FileNotFound);
    // A path that can't be loaded must not replace the old one, whether the file is missing or is
    // no drawing. The last check of this test compares the stored path.
    EXPECT_EQ(xoedXrefSetPath(L"Ref", L"nowhere.dwg", &host), ErrorStatus::FileNotFound);
    std::ofstream(xoToUtf8(path(L"Damaged"))) << "no drawing";
    EXPECT_EQ(xoedXrefSetPath(L"Ref", path(L"Damaged").c_str(), &host), ErrorStatus::DamagedDrawing);
    ASSERT_EQ(host.saveAs(path(L"Host").c_str()), ErrorStatus::Ok);
    // The host has been saved as this very file, so attaching it would make the drawing contain
    // itself.
    EXPECT_EQ(xoedXrefAttach(path(L"Host").c_str(), nullptr, id, &host), ErrorStatus::BlockInsideItself);
    expectWhole("file gone");
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(xodbFindRecord(host, XoDbTable::Blocks, L"Ref"))->pathName(),
              path(L"Ref"));
}

// Otherwise the reference would be missing after the host is saved and reopened.
TEST_F(ReferenceTest, AttachingAnUnloadedReferenceAgainFailsIfItsRecordCannotChange) {
    writePart(L"Ref");
    XoDbDatabase host;
    XoDbObjectId id;
    const auto attach = [&] { return xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host); };
    ASSERT_EQ(attach(), ErrorStatus::Ok);
    ASSERT_EQ(xoedXrefUnload(L"Ref", &host), ErrorStatus::Ok);
    {
        // An open reader keeps the block record from being opened for writing, which attaching
        // needs in order to mark the reference as loaded again.
        const XoDbOpened<XoDbBlockTableRecord> reader(xodbFindRecord(host, XoDbTable::Blocks, L"Ref"));
        EXPECT_EQ(attach(), ErrorStatus::OpenForReadElsewhere);
    }
    // The reader was closed with its block, so the same call succeeds now. The failed attempt must
    // not have left anything half done.
    EXPECT_EQ(attach(), ErrorStatus::Ok);
    EXPECT_NE(shown(host, L"Ref"), nullptr);
}

// Records the notices. The numbers are values of XoDbXrefActivity.
struct Steps : XoDbEventSink {
    // The notices in order, separated by single blanks, for example "0 begins other 3(Ref=Ref.dwg)
    // 4 ended".
    std::string text;
    void add(const std::string& word) { text += (text.empty() ? "" : " ") + word; }
    void xrefAttachBegins(XoDbDatabase*, const wchar_t*, XoDbDatabase*) override { add("begins"); }
    void xrefOtherAttach(XoDbDatabase*, XoDbDatabase*) override { add("other"); }
    void xrefAttachAborted(XoDbDatabase*) override { add("aborted"); }
    void xrefAttachEnded(XoDbDatabase*) override { add("ended"); }
    void xrefSubcommand(XoDbXrefOperation, XoDbDatabase*, XoDbXrefActivity activity, XoDbObjectId item,
                        const wchar_t* path) override {
        add(std::to_string(static_cast<int>(activity)));
        // Name and file are added only if the notice concerns a block record and carries a path.
        // That is why one change of path yields both "2(Ref=Other.dwg)" and a bare "2".
        if (const XoDbOpened<XoDbBlockTableRecord> block(item); block && path)
            text += xoToUtf8(xoFormat(L"(%s=%s)", block->name(), XoPath::name(path)));
    }
};

TEST_F(ReferenceTest, NotifiesOfEachStepInOrder) {
    writePart(L"Ref");
    writePart(L"Other");
    XoDbDatabase host;
    XoDbObjectId id;
    const std::wstring file = path(L"Ref"), other = path(L"Other"), missing = path(L"Missing");
    const auto attach = [&](const std::wstring& from) { return xoedXrefAttach(from.c_str(), nullptr, id, &host); };
    // The cases run in this order on the same host, and each one needs the state left by the one
    // before. The last detach fails because the bind has already turned the reference into an
    // ordinary block.
    const struct {
        std::function<ErrorStatus()> run;
        ErrorStatus status;
        const char* steps;
    } cases[] = {
        {[&] { return attach(missing); }, ErrorStatus::FileNotFound, "0 6 aborted"},
        {[&] { return attach(file); }, ErrorStatus::Ok, "0 begins other 3(Ref=Ref.dwg) 4 ended"},
        {[&] { return xoedXrefReload({L"Ref"}, true, &host); }, ErrorStatus::Ok, "0 2 other 3 4"},
        {[&] { return xoedXrefSetPath(L"Ref", other.c_str(), &host); }, ErrorStatus::Ok,
         "0 2(Ref=Other.dwg) 2 other 3 4"},
        {[&] { return xoedXrefUnload(L"Ref", &host); }, ErrorStatus::Ok, "0 2 4"},
        {[&] { return xoedXrefBind(L"Ref", false, true, &host); }, ErrorStatus::Ok, "0 2 4"},
        {[&] { return xoedXrefDetach(L"Ref", &host); }, ErrorStatus::KeyNotFound, "0 6"},
    };
    for (const auto& c : cases) {
        // A new recorder for each case, so that its text starts empty.
        Steps steps;
        xodbSetEventSink(&steps);
        EXPECT_EQ(c.run(), c.status) << c.steps;
        // The sink is a local object and must be taken out before it is destroyed, or later
        // notices would go to a dangling pointer.
        xodbSetEventSink(nullptr);
        EXPECT_EQ(steps.text, c.steps);
    }
}

TEST_F(ReferenceTest, NestedOverlaysAndCircularReferencesAreNotLoaded) {
    for (const wchar_t* name : {L"A", L"B", L"C"})
        writePart(name);
    // A contains B as an attachment and C as an overlay, and C in turn overlays A. The overlay
    // back to A closes the circle.
    addReference(L"A", L"B", false);
    addReference(L"A", L"C", true);
    addReference(L"C", L"A", true);
    XoDbDatabase host;
    XoDbXrefGraph graph;
    ASSERT_EQ(xoedGetCurDwgXrefGraph(&host, graph), ErrorStatus::Ok);
    EXPECT_TRUE(graph.isEmpty());
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"A").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    ASSERT_EQ(xoedGetCurDwgXrefGraph(&host, graph), ErrorStatus::Ok);
    // The host, A, B and C. C has a node although it isn't loaded.
    ASSERT_EQ(graph.numNodes(), 4);
    EXPECT_EQ(graph.hostDwg()->out(0), graph.xrefNode(L"A"));
    EXPECT_EQ(graph.xrefNode(L"A")->numOut(), 2);
    EXPECT_EQ(graph.xrefNode(L"B")->xrefStatus(), XoDbBlockTableRecord::kResolved);
    // C is an overlay inside A, so a host that attaches A doesn't load it and knows it only as a
    // ghost. The edge from A still counts, hence two outgoing edges above.
    EXPECT_TRUE(graph.xrefNode(L"C")->isGhost());
    // Only A is attached to the host itself; B is reached through A and has no flag.
    EXPECT_EQ(graph.xrefNode(L"A")->flags(), XoDbXrefGraphNode::kFirstLevel);
    EXPECT_EQ(graph.xrefNode(L"B")->flags(), 0);
    // Both files are loaded in the host, B by way of A. Saving the host over either one would
    // close a circle.
    for (const wchar_t* reference : {L"A", L"B"})
        EXPECT_EQ(host.saveAs(path(reference).c_str()), ErrorStatus::FileHeld) << "would refer to itself";

    // Opened by itself, A is the host. Its overlay C is then at the first level and is loaded, but
    // C's overlay of A is not, which ends the circle.
    XoDbDatabase own({.defaultContents = false});
    ASSERT_EQ(own.readDwgFile(path(L"A").c_str()), ErrorStatus::Ok);
    xoedXrefResolve(&own);
    ASSERT_NE(shown(own, L"C"), nullptr);
    EXPECT_EQ(shown(*shown(own, L"C"), L"A"), nullptr);

    XoFile::remove(path(L"B"));
    // A nested reference can be reloaded from the host by its name, so the missing file is
    // reported for B as well.
    EXPECT_EQ(xoedXrefReload({L"B"}, true, &host), ErrorStatus::FileNotFound);
    EXPECT_EQ(xoedXrefUnload(L"A", &host), ErrorStatus::Ok);
    EXPECT_EQ(shown(host, L"A"), nullptr);
}

TEST_F(ReferenceTest, LockedFileIsSavedWithItsOwnSymbolNames) {
    writePart(L"Ref");
    XoDbDatabase host;
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    const XoDbObjectId block = xodbFindRecord(host, XoDbTable::Blocks, L"Ref");
    XoEdXrefFileLock lock, second;
    int result = -1;
    // Releasing without a lock is refused, and the result tells why.
    EXPECT_EQ(lock.releaseFile(true, result), ErrorStatus::NotApplicable);
    EXPECT_EQ(result, XoEdXrefFileLock::kNotLocked);
    ASSERT_EQ(lock.lockFile(block, result), ErrorStatus::Ok);
    // Both locks are for the same block, so the second fails as long as the first is held.
    EXPECT_NE(second.lockFile(block, result), ErrorStatus::Ok);
    EXPECT_EQ(result, 1);
    // Changes the loaded reference in memory only. The file gets this second line when the lock is
    // released with true.
    addEntity(*shown(host, L"Ref"), new XoDbLine({0, 0, 0}, {0, 5, 0}));
    ASSERT_EQ(lock.releaseFile(true, result), ErrorStatus::Ok);
    EXPECT_EQ(result, XoEdXrefFileLock::kReleased);
    // The file has just been written by the release itself, which must not be taken for a change
    // from outside.
    lock.checkConsistency(block, result);
    EXPECT_EQ(result, XoEdXrefFileLock::kConsistent);
    EXPECT_FALSE(XoFile::exists(folder + L"Ref.dwl"));

    XoDbDatabase written({.defaultContents = false});
    ASSERT_EQ(written.readDwgFile(path(L"Ref").c_str(), 4), ErrorStatus::Ok);
    // The loaded reference calls its layer "Ref|W", but the file must get back the plain name, or
    // the prefix would end up in the part itself.
    EXPECT_FALSE(xodbLayerId(written, L"W").isNull());
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(written.modelSpaceId())->entityIds().length(), 2);
    ASSERT_EQ(written.saveAs(path(L"Ref").c_str()), ErrorStatus::Ok);
    // Another database writes the file now, so the loaded reference no longer matches it and the
    // check below has to notice.
    addEntity(written, new XoDbLine({0, 0, 0}, {0, 5, 0}));
    ASSERT_EQ(written.saveAs(path(L"Ref").c_str()), ErrorStatus::Ok);
    lock.checkConsistency(block, result);
    EXPECT_EQ(result, XoEdXrefFileLock::kFileChanged);
}

TEST_F(ReferenceTest, IsSavedWithoutABackupButNeverInABackup) {
    writePart(L"Ref");
    std::filesystem::copy_file(XoPath::real(path(L"Ref")), XoPath::real(folder + L"Old.bak"));
    // A folder occupies the name that the backup would get, so no backup file can be created
    // there.
    std::filesystem::create_directory(XoPath::real(folder + L"Ref.bak"));
    XoDbDatabase host;
    XoDbObjectId id;
    int result = -1;
    // Attaches the file and locks it through its block. The block is found by the file name
    // without extension, "Old" for Old.bak.
    const auto lock = [&](const std::wstring& file, XoEdXrefFileLock& held) {
        EXPECT_EQ(xoedXrefAttach(file.c_str(), nullptr, id, &host), ErrorStatus::Ok);
        const std::wstring name = XoPath::withExtension(XoPath::name(file), L"");
        return held.lockFile(xodbFindRecord(host, XoDbTable::Blocks, name.c_str()), result);
    };
    XoEdXrefFileLock whole, backup;
    ASSERT_EQ(lock(path(L"Ref"), whole), ErrorStatus::Ok);
    EXPECT_EQ(whole.releaseFile(true, result), ErrorStatus::Ok);
    // The part is saved all the same; only the result mentions the lacking backup.
    EXPECT_EQ(result, XoEdXrefFileLock::kNoBackup);
    // A file that ends in .bak can be attached and viewed, but it can't be locked for changing.
    EXPECT_EQ(lock(folder + L"Old.bak", backup), ErrorStatus::FileReadOnly);
    // The destructor of the fixture removes files, so the folder is removed here.
    std::filesystem::remove(XoPath::real(folder + L"Ref.bak"));
}

TEST_F(ReferenceTest, BindKeepsReferencesAndRenamesSymbols) {
    writePart(L"Nested");
    writePart(L"Ref");
    addReference(L"Ref", L"Nested", false);
    // Without merging, "Ref|W" would become "Ref_W", but the host already has that layer, so a
    // number is added: "Ref_W_2". The nested layer gets the names of both references in front.
    // With merging, both layers end up as the plain "W".
    const struct {
        bool merges;
        const wchar_t* layers[2];
    } cases[] = {{false, {L"Ref_W_2", L"Ref_Nested_W"}}, {true, {L"W", L"W"}}};
    for (const auto& c : cases) {
        XoDbDatabase host;
        host.header().set(XoDbSetting::InsertionUnits, 25);
        layer(host, L"Ref_W");
        XoDbObjectId id;
        ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
        const XoDbObjectId dependent = xodbLayerId(host, L"Ref|W");
        host.journal()->beginGroup(L"BIND");
        ASSERT_EQ(xoedXrefBind(L"Ref", c.merges, true, &host), ErrorStatus::Ok);
        host.journal()->endGroup();
        // The id stays the same in both cases: the dependent record is renamed, not replaced, so
        // objects on that layer keep it.
        EXPECT_EQ(xodbLayerId(host, c.layers[0]), dependent);
        EXPECT_FALSE(xodbLayerId(host, c.layers[1]).isNull());
        for (const XoDbObjectId record : XoDbOpened<XoDbSymbolTable>(host.tableId(XoDbTable::Layers))->records())
            EXPECT_FALSE(XoDbOpened<XoDbLayerTableRecord>(record)->isDependent());
        // The nested reference is bound along with the outer one, so no reference is left in the
        // host.
        EXPECT_TRUE(xodbReferenceBlocks(host).isEmpty());
        EXPECT_EQ(xogiDrawnExtents(*XoDbOpened<XoDbBlockReference>(id), &host).maxPoint().x, 10);
        host.journal()->undo();
        EXPECT_EQ(xodbReferenceBlocks(host).length(), 1);
        EXPECT_EQ(xogiDrawnExtents(*XoDbOpened<XoDbBlockReference>(id), &host).maxPoint().x, 10);
        // Neither bind nor undo may leave a record open, since that would block later operations.
        EXPECT_TRUE(host.openObjects().empty());
    }
}

// A hidden-line drawing of a reference, for example, stays on the layers of the reference.
TEST_F(ReferenceTest, ObjectsKeepTheLayerOfAReferenceThatIsDetachedOrBound) {
    writePart(L"Ref");
    const std::function<ErrorStatus(XoDbDatabase&)> operations[] = {
        [](XoDbDatabase& host) { return xoedXrefDetach(L"Ref", &host); },
        [](XoDbDatabase& host) { return xoedXrefBind(L"Ref", /*insert=*/true, true, &host); }};
    for (const auto& run : operations) {
        // Shows 0 for detaching or 1 for binding if a check fails.
        SCOPED_TRACE(&run - operations);
        XoDbDatabase host;
        // The host has a "W" of its own. The line below must not be moved to it, even when binding
        // with insertion.
        layer(host, L"W");
        XoDbObjectId reference;
        ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, reference, &host), ErrorStatus::Ok);
        auto* line = new XoDbLine({0, 0, 0}, {0, 5, 0});
        // The line belongs to the host but lies on a layer of the reference, so that layer can't
        // simply vanish with the reference.
        line->setLayerId(xodbLayerId(host, L"Ref|W"));
        const XoDbObjectId id = addEntity(host, line);

        host.journal()->beginGroup(L"XREF");
        ASSERT_EQ(run(host), ErrorStatus::Ok);
        host.journal()->endGroup();
        EXPECT_EQ(XoDbOpened<XoDbLine>(id)->layer(), L"Ref_W");
        EXPECT_EQ(xodbLayerId(host, L"Ref_W"), XoDbOpened<XoDbLine>(id)->layerId());
        host.journal()->undo();
        EXPECT_EQ(XoDbOpened<XoDbLine>(id)->layer(), L"Ref|W");
        // "W", "Ref|W" and the layer that a new drawing starts with; no "Ref_W" may be left over
        // from the undone operation.
        EXPECT_EQ(XoDbOpened<XoDbSymbolTable>(host.tableId(XoDbTable::Layers))->records().length(), 3);
    }
}

TEST_F(ReferenceTest, SymbolsOfReferencesCanBePurgedFromDrawingsWithoutReferences) {
    writePart(L"Ref");
    XoDbDatabase host, other;
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, reference, &host), ErrorStatus::Ok);
    // Copies the dependent layer into a drawing that has no such reference, where it is an
    // ordinary leftover.
    XoDbIdMapping mapping;
    const XoDbObjectId dependent = xodbLayerId(host, L"Ref|W");
    ASSERT_EQ(
        other.wblockCloneObjects({dependent}, other.tableId(XoDbTable::Layers), mapping, XoDbDatabase::kKeepExisting),
        ErrorStatus::Ok);
    // Purging shortens the list to what may be removed. The host's layer is still needed by its
    // reference and drops out; the copy in the other drawing stays in the list.
    XoDbObjectIdArray needed{dependent}, left{xodbLayerId(other, L"Ref|W")};
    EXPECT_EQ(host.purge(needed), ErrorStatus::Ok);
    EXPECT_TRUE(needed.isEmpty());
    EXPECT_EQ(other.purge(left), ErrorStatus::Ok);
    EXPECT_EQ(left.length(), 1);
}

TEST_F(ReferenceTest, FailedBindKeepsTheReference) {
    writePart(L"Ref");
    std::fstream file(xoToUtf8(path(L"Ref")), std::ios::binary | std::ios::in | std::ios::out);
    // Reading through the buffer leaves the stream's state untouched at the end of the file, so it
    // can still be written to. The seek below is also what permits changing from reading to
    // writing.
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    // The length is given because the string starts with zero bytes, at which it would otherwise
    // end.
    const size_t lineEnd = bytes.rfind(std::string("\0\0\0\0\0\0\x24\x40", 8));  // 10.0
    ASSERT_NE(lineEnd, std::string::npos);
    file.seekp(static_cast<std::streamoff>(lineEnd));
    // The letter is 0x78 and replaces a zero byte, so four bits differ. The earlier test flips a
    // single bit, which can be repaired.
    file.put('x');  // several bits, so that the line can't be restored
    file.close();
    XoDbDatabase host;
    XoDbObjectId id;
    // Attaching accepts the damaged line. Binding would make the loss permanent in the host, and
    // there it is an error.
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    EXPECT_EQ(xoedXrefBind(L"Ref", false, true, &host), ErrorStatus::DamagedDrawing);
    EXPECT_EQ(xodbReferenceBlocks(host).length(), 1);
    EXPECT_NE(shown(host, L"Ref"), nullptr);
    EXPECT_FALSE(xodbLayerId(host, L"Ref|W").isNull());
    // After the failed bind the reference must still be usable enough to be detached.
    EXPECT_EQ(xoedXrefDetach(L"Ref", &host), ErrorStatus::Ok);
    EXPECT_TRUE(host.openObjects().empty());
}

TEST_F(ReferenceTest, ReferenceIsKeptWhileItsObjectsAreOpen) {
    writePart(L"Ref");
    XoDbDatabase host;
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    // The only entity in the host's model space is the block reference made by attaching.
    const XoDbObjectId reference = XoDbOpened<XoDbBlockTableRecord>(host.modelSpaceId())->entityIds()[0];
    // Detaching has to erase both the block reference and the layer. If either one is open, it
    // must stop before it has changed anything.
    for (const XoDbObjectId open : {reference, xodbLayerId(host, L"Ref|W")}) {
        const XoDbOpened<XoDbObject> reading(open);
        EXPECT_EQ(xoedXrefDetach(L"Ref", &host), ErrorStatus::OpenForReadElsewhere);
        EXPECT_FALSE(reference.isErased());
        EXPECT_EQ(xodbReferenceBlocks(host).length(), 1);
    }
    {
        const XoDbOpened<XoDbObject> reading(xodbLayerId(host, L"Ref|W"));
        EXPECT_EQ(xoedXrefBind(L"Ref", false, true, &host), ErrorStatus::OpenForReadElsewhere);
        EXPECT_EQ(xodbReferenceBlocks(host).length(), 1);
    }
    // All readers are closed by now, so the bind that was refused above goes through.
    EXPECT_EQ(xoedXrefBind(L"Ref", false, true, &host), ErrorStatus::Ok);
}

// The file is shown directly and inside another reference. Whichever record is removed, the other one shows it.
TEST_F(ReferenceTest, SharedFileBelongsToWhateverShowsIt) {
    writePart(L"Tree");
    writePart(L"House");
    addReference(L"House", L"Tree", false);
    const std::function<ErrorStatus(XoDbDatabase&, const wchar_t*)> operations[] = {
        [](XoDbDatabase& host, const wchar_t* name) { return xoedXrefDetach(name, &host); },
        [](XoDbDatabase& host, const wchar_t* name) { return xoedXrefUnload(name, &host); },
        [](XoDbDatabase& host, const wchar_t* name) { return xoedXrefBind(name, false, true, &host); }};
    for (const auto& run : operations)
        for (const wchar_t* first : {L"Tree", L"House"}) {
            // Gives the index of the operation and the file attached first, for example "0Tree"
            // for detaching with Tree first.
            SCOPED_TRACE(std::to_string(&run - operations) + xoToUtf8(first));
            XoDbDatabase host;
            XoDbObjectId id;
            // Attaches the two files in either order. The direct record of Tree is named "Direct"
            // so that it differs from the nested record "Tree" inside House.
            for (const wchar_t* name : {first, first[0] == L'T' ? L"House" : L"Tree"})
                ASSERT_EQ(xoedXrefAttach(path(name).c_str(), name[0] == L'T' ? L"Direct" : L"House", id, &host),
                          ErrorStatus::Ok);
            XoDbDatabase* const tree = shown(host, L"Direct");
            // Both records show one database; the file is loaded only once.
            ASSERT_EQ(shown(*shown(host, L"House"), L"Tree"), tree);
            // Gives the name of the host layer that the tree uses, or an empty text if its layer
            // isn't in the host.
            const auto layerOfTree = [&] {
                const XoDbOpened<XoDbLayerTableRecord> layer(xodbLayerId(*tree, L"W"), OpenMode::ForWrite);
                return layer->database() == &host ? layer->name() : L"";
            };
            const std::wstring layerBefore = layerOfTree();
            // Frozen before the owner changes, so the checks can show that the layer's state moves
            // along with the tree.
            XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(*tree, L"W"), OpenMode::ForWrite)->setFrozen(true);

            const auto expectShownBy = [&](XoDbObjectId block, const wchar_t* layer) {
                EXPECT_EQ(tree->xrefBlockId(), block);
                EXPECT_EQ(layerOfTree(), std::wstring(layer));
                EXPECT_TRUE(XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(*tree, L"W"))->isFrozen());
            };
            // Both ids are fetched beforehand, because the operations may remove the records or
            // their names.
            const XoDbObjectId direct = xodbFindRecord(host, XoDbTable::Blocks, L"Direct"),
                               nested = xodbFindRecord(*shown(host, L"House"), XoDbTable::Blocks, L"Tree");
            host.journal()->beginGroup(L"XREF");
            ASSERT_EQ(run(host, L"Direct"), ErrorStatus::Ok);
            host.journal()->endGroup();
            // The direct record is gone, so the tree belongs to the one inside House and its layer
            // is named after that.
            expectShownBy(nested, L"Tree|W");
            host.journal()->undo();
            // Undo gives the tree back to the record that loaded it first: the direct one if Tree
            // was attached first, otherwise the nested one.
            expectShownBy(first[0] == L'T' ? direct : nested, layerBefore.c_str());
            // Now the other way round: without House, the direct record has to take over.
            ASSERT_EQ(run(host, L"House"), ErrorStatus::Ok);
            expectShownBy(direct, L"Direct|W");
        }
}

TEST_F(ReferenceTest, ReloadReachesAllRecordsOfTheFile) {
    writePart(L"Tree");
    writePart(L"House");
    addReference(L"House", L"Tree", false);
    XoDbDatabase host;
    XoDbObjectId id;
    for (const wchar_t* name : {L"House", L"Tree"})
        ASSERT_EQ(xoedXrefAttach(path(name).c_str(), nullptr, id, &host), ErrorStatus::Ok);
    // Counts the tree's lines once through the host's own record and once through House, so a
    // record left with old contents shows up.
    const auto lineCounts = [&] {
        const auto count = [](const XoDbDatabase& drawing) {
            return XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds().length();
        };
        return std::pair(count(*shown(host, L"Tree")), count(*shown(*shown(host, L"House"), L"Tree")));
    };
    int lines = 1;
    // The first round reloads the tree itself. The second reloads only House, which must bring the
    // nested tree up to date as well.
    for (const wchar_t* reloaded : {L"Tree", L"House"}) {
        XoDbDatabase file({.defaultContents = false});
        ASSERT_EQ(file.readDwgFile(path(L"Tree").c_str(), XoDbDatabase::kReadCompletely), ErrorStatus::Ok);
        addEntity(file, new XoDbLine({0, 0, 0}, {0, 5, 0}));
        ASSERT_EQ(file.saveAs(path(L"Tree").c_str()), ErrorStatus::Ok);
        // The changed file isn't picked up until the reload. Both counts go from 1 to 2 in the
        // first round and from 2 to 3 in the second.
        EXPECT_EQ(lineCounts(), std::pair(lines, lines));
        ASSERT_EQ(xoedXrefReload({reloaded}, true, &host), ErrorStatus::Ok);
        ++lines;
        EXPECT_EQ(lineCounts(), std::pair(lines, lines));
    }
}

TEST_F(ReferenceTest, ReloadShowsNothingThatAnotherDrawingHasUnloaded) {
    writePart(L"Tree");
    writePart(L"House");
    addReference(L"House", L"Tree", false);
    XoDbDatabase house({.defaultContents = false});
    ASSERT_EQ(house.readDwgFile(path(L"House").c_str(), XoDbDatabase::kReadCompletely), ErrorStatus::Ok);
    // The unloaded state is saved in House's own file, so it is House that decides about it and
    // not the host.
    ASSERT_EQ(xoedXrefUnload(L"Tree", &house), ErrorStatus::Ok);
    ASSERT_EQ(house.saveAs(path(L"House").c_str()), ErrorStatus::Ok);
    XoDbDatabase host;
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"House").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    // The host has no record of its own for Tree, so there is nothing it could reload.
    EXPECT_EQ(xoedXrefReload({L"Tree"}, true, &host), ErrorStatus::NotApplicable);
    EXPECT_EQ(shown(*shown(host, L"House"), L"Tree"), nullptr);
}

// What was changed in the host drawing stays; everything else is as in the file, also after undo.
TEST_F(ReferenceTest, LayersFollowTheFileUntilTheyAreChanged) {
    writePart(L"Ref");
    // Changes the layer in the file itself, as another user of the part would. The host sees it
    // only after a reload.
    const auto setColorInFile = [&](int color) {
        XoDbDatabase file({.defaultContents = false});
        ASSERT_EQ(file.readDwgFile(path(L"Ref").c_str(), XoDbDatabase::kReadCompletely), ErrorStatus::Ok);
        XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(file, L"W"), OpenMode::ForWrite)
            ->setColor(XoCmColor::ofIndex(color));
        ASSERT_EQ(file.saveAs(path(L"Ref").c_str()), ErrorStatus::Ok);
    };
    XoDbDatabase host;
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    const auto inGroup = [&](auto call) {
        host.journal()->beginGroup(L"STEP");
        call();
        host.journal()->endGroup();
    };
    const auto reload = [&] { ASSERT_EQ(xoedXrefReload({L"Ref"}, true, &host), ErrorStatus::Ok); };
    const auto change = [&](auto call) {
        inGroup([&] { call(*XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(host, L"Ref|W"), OpenMode::ForWrite)); });
    };
    const auto expectLayer = [&](int color, bool isFrozen) {
        const XoDbOpened<XoDbLayerTableRecord> layer(xodbLayerId(host, L"Ref|W"));
        EXPECT_EQ(layer->color().colorIndex(), color);
        EXPECT_EQ(layer->isFrozen(), isFrozen);
    };
    // The host changes only the frozen state, so after the reload the colour 3 comes from the file
    // and the freezing from the host.
    change([](XoDbLayerTableRecord& layer) { layer.setFrozen(true); });
    setColorInFile(3);
    inGroup(reload);
    expectLayer(3, true);
    host.journal()->undo(2);  // the reload and the freezing
    // Undoing the reload doesn't bring back the old colour, because the host never changed it;
    // only the freezing is taken back.
    expectLayer(3, false);
    change([](XoDbLayerTableRecord& layer) { layer.setColor(XoCmColor::ofIndex(1)); });
    setColorInFile(4);
    // This reload isn't in a group, so the undo below takes back the colour set in the host. Then
    // the file's colour 4 shows, which the host's 1 had covered.
    reload();
    expectLayer(1, false);
    host.journal()->undo();
    expectLayer(4, false);
}

// A reference keeps its real size if the file is converted to another unit.
TEST_F(ReferenceTest, ComparesTheUnitAtEachLoad) {
    writePart(L"Ref", XoDbUnits::Inches);
    XoDbDatabase host;
    host.header().set(XoDbSetting::InsertionUnits, XoDbUnits::Millimetres);
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"Ref").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    const auto width = [&] { return xogiDrawnExtents(*XoDbOpened<XoDbBlockReference>(id), &host).maxPoint().x; };
    // 10 inches are 254 millimetres.
    EXPECT_DOUBLE_EQ(width(), 254);
    {
        XoDbDatabase file({.defaultContents = false});
        ASSERT_EQ(file.readDwgFile(path(L"Ref").c_str(), XoDbDatabase::kReadCompletely), ErrorStatus::Ok);
        const XoDbObjectId line = XoDbOpened<XoDbBlockTableRecord>(file.modelSpaceId())->entityIds()[0];
        // The line gets 254 in place of 10 and the unit becomes millimetres, so the real size is
        // the same. The factor has to fall from 25.4 to 1 at the reload; kept, it would give
        // 6451.6.
        XoDbOpened<XoDbLine>(line, OpenMode::ForWrite)->setEndPoint({254, 0, 0});
        file.header().set(XoDbSetting::InsertionUnits, XoDbUnits::Millimetres);
        ASSERT_EQ(file.saveAs(path(L"Ref").c_str()), ErrorStatus::Ok);
    }
    ASSERT_EQ(xoedXrefReload({L"Ref"}, true, &host), ErrorStatus::Ok);
    EXPECT_DOUBLE_EQ(width(), 254);
    const XoGeMatrix3d transform = XoDbOpened<XoDbBlockReference>(id)->blockTransform();
    // Writing back the transform just read must change nothing; the unit factor must not be
    // applied a second time.
    XoDbOpened<XoDbBlockReference>(id, OpenMode::ForWrite)->setBlockTransform(transform);
    EXPECT_DOUBLE_EQ(width(), 254);
    ASSERT_EQ(xoedXrefBind(L"Ref", false, true, &host), ErrorStatus::Ok);
    EXPECT_DOUBLE_EQ(width(), 254);
}

TEST_F(ReferenceTest, BindKeepsNestedReferencesThatAreMissing) {
    writePart(L"Tree");
    writePart(L"House");
    addReference(L"House", L"Tree", false);
    // Attaching House still succeeds without Tree; the gap shows up only in the list of problems.
    XoFile::remove(path(L"Tree"));
    XoDbDatabase host;
    XoDbObjectId id;
    ASSERT_EQ(xoedXrefAttach(path(L"House").c_str(), nullptr, id, &host), ErrorStatus::Ok);
    // Joins the names with a blank after each, hence "Tree " with a blank at the end.
    const auto problems = [&] {
        std::wstring names;
        for (const XoDbReferenceProblem& problem : xodbReferenceProblems(host))
            names += problem.name + L" ";
        return names;
    };
    EXPECT_EQ(problems(), L"Tree ");
    ASSERT_EQ(xoedXrefBind(L"House", false, true, &host), ErrorStatus::Ok);
    // Nothing can be bound for the missing file, so its reference stays and moves into the host,
    // renamed in the same way as the bound symbols.
    EXPECT_EQ(problems(), L"House_Tree ");
    writePart(L"Tree");
    // The renamed record must still know the path of its file, so it loads once the file is back.
    ASSERT_EQ(xoedXrefReload({L"House_Tree"}, true, &host), ErrorStatus::Ok);
    EXPECT_EQ(problems(), L"");
}

}  // namespace
