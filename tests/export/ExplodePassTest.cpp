// The steps of the explode pass, and the ways into it that only other modules use.
#include <sstream>

#include "app/Entry.h"
#include "base/app/Settings.h"
#include "base/data/XData.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "export/older/ObjectExploderImpOld.h"
#include "export/pass/SymbolNames.h"
#include "host/db/entities/Text.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Field.h"
#include "host/db/objects/SpatialFilter.h"
#include "siblings/schedule/ScheduleTable.h"
#include "system/ui/UiScript.h"
#include "tests/export/ExportTest.h"

// Draws an area with two corners. It has extents, but no entity can show it.
class Sliver : public XoDbEntity {
    XO_CLASS(Sliver)
    bool subWorldDraw(XoGiWorldDraw* context) override {
        // Two corners enclose nothing, but they span 4 by 3, which is all that is left to draw a
        // box from.
        const XoGePoint3d corners[] = {{0, 0, 0}, {4, 3, 0}};
        context->geometry().polygon(corners, nullptr, 2);
        return true;
    }
};
XO_CLASS_BODY(Sliver, XoDbEntity, nullptr)

// Explodes into a point, unless it is told to fail.
class Pin : public ZelDbPolygon {
    XO_CLASS(Pin)
    bool wantsOwnExplode(XoDbObjectId, const ZelDbDispRepConfig*) const override { return true; }
    ErrorStatus explode(XoArray<XoDbEntity*>& parts) const override {
        // The point passes to the caller. On failure the list is left untouched, and the pass has
        // to make the pieces itself.
        if (explodes)
            parts.append(new XoDbPoint(XoGePoint3d()));
        return explodes ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
    }

public:
    // Static, so that the test can switch it without opening the entity, and so that copies made
    // for the export obey it too.
    static inline bool explodes = true;
};
XO_CLASS_BODY_NAMED(Pin, L"Pin", L"ZelDbPolygon", xorxMake<Pin>, 0, L"PIN", nullptr)

namespace {

class ExplodePass : public ExportTest {
protected:
    // Closes the entry and returns its id, which allows nested calls: the inner call creates the
    // dictionary that the outer one fills. The default makes a new dictionary at each call.
    static XoDbObjectId addEntry(XoDbObjectId dictionary, const wchar_t* key, XoDbObject* entry = new XoDbDictionary) {
        XoDbObjectId id;
        EXPECT_EQ(write<XoDbDictionary>(dictionary)->add(key, entry, id), ErrorStatus::Ok);
        entry->close();
        return id;
    }
    static XoDbObjectId extensionOf(XoDbObjectId id) {
        const auto object = write<XoDbObject>(id);
        object->makeExtensionDictionary();
        return object->extensionDictionaryId();
    }
    static bool rootHas(const XoDbDatabase& drawing, const wchar_t* key) {
        return read<XoDbDictionary>(drawing.rootDictionaryId())->has(key);
    }
    // Adds an entity whose class isn't known, as a drawing from another program may contain. The
    // tests below use flag 1 for proxies that may be erased and thus replaced, and 0 for those
    // that must stay. The name includes the flags, so that the two kinds are distinct classes.
    XoDbObjectId addProxy(int32_t flags, XoDbObjectId block = {}) {
        auto stored = std::make_shared<XoDbStoredClass>();
        stored->name = xoFormat(L"Gadget%d", flags);
        stored->parents = {L"XoDbEntity"};
        stored->proxyFlags = flags;
        const XoDbObjectId model = addPolygon(70);
        auto proxy = std::make_unique<XoDbProxyEntity>();
        // The picture is taken from a real polygon, which has to exist until then and is erased
        // right after, so that just the proxy remains.
        proxy->setStored(stored, xodbPictureOf(*read(model)));
        write(model)->erase();
        return add(std::move(proxy), block);
    }

    // Each group of the file as its values by code; equal codes are joined by blanks.
    using Groups = std::vector<std::map<int, std::string>>;
    // DXF is a sequence of line pairs, a code and its value. Code 0 begins a new group, so "0,
    // LINE, 60, 1" becomes a group with LINE under 0 and 1 under 60.
    static Groups readGroups(const std::wstring& path) {
        XoFile file;
        EXPECT_EQ(file.open(path, XoFileMode::Read), XoFileStatus::Ok);
        std::string text(file.size(), ' ');
        file.read(text.data(), text.size());
        std::erase(text, '\r');
        std::istringstream lines(text);
        // Starts with one group for what comes before the first code 0, such as the comment with
        // code 999.
        Groups groups(1);
        for (std::string code, value; std::getline(lines, code) && std::getline(lines, value);) {
            std::string& kept = (std::stoi(code) == 0 ? groups.emplace_back() : groups.back())[std::stoi(code)];
            kept += (kept.empty() ? "" : " ") + value;
        }
        return groups;
    }
    // Works on its own copy. Looking up code 0 adds an empty value to a group without one, which
    // is then dropped like other names.
    static Groups named(Groups groups, const char* name) {
        std::erase_if(groups, [&](auto& group) { return group[0] != name; });
        return groups;
    }
    // The path is typed without its extension, which the exporter adds. The status starts as
    // NotDone, so a command that never gets to the export can't pass for a success.
    ErrorStatus exportTo(const wchar_t* name, int version, FileKind kind) {
        ErrorStatus status = ErrorStatus::NotDone;
        inCommand([&] { status = ZelObjectExploderImp().exportToMorvane(version, kind, false); }, pathOf(name) + L"\n");
        return status;
    }
    // Lets the caller set the options first, then explodes within a command, with the typed text
    // as answers to its prompts.
    ErrorStatus runOlder(const std::function<void(ZelObjectExploderImpOld::Options&)>& change,
                         std::wstring_view typed = {}) {
        ZelObjectExploderImpOld older;
        change(older.options());
        ErrorStatus status = ErrorStatus::NotDone;
        inCommand([&] { status = older.explodeDatabase(nullptr); }, typed);
        return status;
    }
};

TEST(ShortNames, AreDistinctWithoutRegardToCase) {
    using Names = std::vector<std::wstring>;
    // Cut to 8 characters, "Ground floor" becomes "Ground f", and its other spelling gets the same
    // result because it is the same name. "Ground flat" would be cut to that too and becomes
    // "Ground~1". "Ground~2" fits and keeps its name, so "ground fl" has to go on to ~3.
    EXPECT_EQ(ZelExport::fitSharedNames(
                  {L"Ground floor", L"ground FLOOR", L"Ground flat", L"Ground~2", L"ground fl", L"A"}, 8),
              (Names{L"Ground f", L"Ground f", L"Ground~1", L"Ground~2", L"ground~3", L"A"}));
    // All twelve are cut to "Basement". The first keeps that and the others are numbered, so the
    // last gets 11. Its longer number takes one more letter away, which gives "Basem~11".
    Names alike;
    for (int i = 0; i < 12; ++i)
        alike.push_back(L"Basement" + std::to_wstring(i));
    EXPECT_EQ(ZelExport::fitSharedNames(alike, 8).back(), L"Basem~11");
}

// Shows what goes and what stays. VUN_OUTER goes since it holds nothing but a product dictionary,
// while ZEL_USED stays because of the foreign entry in it. The line loses its extension
// dictionary, which is empty without ZELS_EMPTY. The application ZEL_NOTES goes and Zel_Other
// stays, although the key zel_inner is removed in spite of its small letters.
TEST_F(ExplodePass, RemovesTheProductsDataAlsoOnLockedLayers) {
    const XoDbObjectId root = database()->rootDictionaryId(), line = addLine({}, {1, 0, 0}),
                       layer = addLayer(L"Locked");
    addEntry(addEntry(root, L"VUN_OUTER"), L"zel_inner");
    addEntry(addEntry(root, L"ZEL_USED"), L"Other");
    addEntry(root, L"Mine");
    addEntry(extensionOf(line), L"ZELS_EMPTY");
    for (const auto& [id, application] :
         {std::pair{line, L"ZEL_NOTES"}, {line, L"Zel_Other"}, {layer, L"XoZelLayerStandard"}}) {
        ZelXDataAccess data(application, database(), ZelXDataAccess::Mode::Write);
        data.setInteger(1, 2);
        ASSERT_EQ(data.write(*write<XoDbObject>(id)), ErrorStatus::Ok);
    }
    // This list names the evaluators that count as the product's. Of the two fields below, Volume
    // is in it and goes, while Date isn't and stays.
    XoRegKey::make(XoRegRoot::User, getZelRegPath() + L"\\ZelCore80\\FieldEvaluators")
        .writeText(L"Ours", L"Area, Volume");
    for (const wchar_t* evaluator : {L"Volume", L"Date"}) {
        auto* const field = new XoDbField;
        field->set(evaluator, L"");
        addEntry(extensionOf(add(std::make_unique<XoDbText>(XoGePoint3d(), L"12"))), kXoDbFieldKey, field);
    }
    // Comes after all the data has been attached, and the layer is locked last, because a locked
    // layer would get in the way of the preparations.
    write(line)->setLayerId(layer);
    write<XoDbLayerTableRecord>(layer)->setLocked(true);

    const ZelExport::Database plain = exported();

    EXPECT_FALSE(rootHas(*plain, L"VUN_OUTER"));
    EXPECT_TRUE(rootHas(*plain, L"ZEL_USED") && rootHas(*plain, L"Mine"));
    // The export is a separate database, so the line is found there by its handle; its id belongs
    // to the open drawing.
    EXPECT_TRUE(read(plain->idOfHandle(line.handle()))->extensionDictionaryId().isNull());
    EXPECT_EQ(namesIn(*plain, XoDbTable::Applications), (Names{L"VOLO", L"Zel_Other"}));
    const XoDbObjectIdArray fields = Zel::objectsOfClass(plain.get(), XoDbField::desc());
    ASSERT_EQ(fields.length(), 1);
    EXPECT_STREQ(read<XoDbField>(fields[0])->evaluatorId(), L"Date");
}

// The proxy in the model space may be erased and is replaced by an anonymous block, shown as "*".
// The one in the door's definition may not and must be found in the exploded definition.
TEST_F(ExplodePass, ReplacesErasableProxiesAndKeepsTheOthersAndClips) {
    const XoDbObjectId door = addDoor();
    addProxy(1);
    addProxy(0, blockIn(*database(), L"DOOR"));
    auto* const clip = new XoDbSpatialFilter;
    clip->setDefinition({.points = {{0, 0}, {5, 5}}});
    ASSERT_EQ(XoDbIndexFilterManager::addFilter(write<XoDbBlockReference>(door).get(), clip), ErrorStatus::Ok);
    clip->close();
    // Taken before the pass, which works on the open drawing itself; afterwards there is nothing
    // left to compare with.
    const Picture expected = pictureOf(*database());

    inCommand([&] { EXPECT_EQ(ZelObjectExploderImp().explodeDatabase(nullptr), ErrorStatus::Ok); });

    EXPECT_EQ(differences(expected, pictureOf(*database())), "");
    EXPECT_EQ(contentsOf(database()->modelSpaceId()), "* DOOR_1");
    // The exploded definition gets a name of its own, DOOR_1, and the reference must point to it
    // and still carry its clip.
    EXPECT_EQ(contentsOf(blockIn(*database(), L"DOOR_1")), "* XoDbLine XoDbProxyEntity");
    // The filter is returned open, so it is closed by hand below.
    XoDbObject* copy = nullptr;
    ASSERT_EQ(XoDbIndexFilterManager::getFilter(read<XoDbBlockReference>(entitiesOf().back()).get(),
                                                XoDbSpatialFilter::desc(), XoDb::OpenMode::ForRead, copy),
              ErrorStatus::Ok);
    EXPECT_EQ(xoCast<XoDbSpatialFilter>(copy)->definition().points.size(), 2u);
    copy->close();
}

// The picture of the proxy has extents but yields no entity, so the pass falls back to drawing its
// box, here as six polylines.
TEST_F(ExplodePass, ProxyWithoutUsableGraphicsIsReplacedByItsBox) {
    Sliver::rxInit();
    auto stored = std::make_shared<XoDbStoredClass>();
    stored->name = L"Gadget";
    stored->parents = {L"XoDbEntity"};
    stored->proxyFlags = 1;
    auto proxy = std::make_unique<XoDbProxyEntity>();
    // Never added to the drawing; it serves just to have its picture taken.
    Sliver sliver;
    proxy->setStored(stored, xodbPictureOf(sliver));
    add(std::move(proxy));
    addPolygon(0);
    const ZelExport::Database plain = exported();
    // The proxy was added before the polygon, so what replaces it comes first.
    const XoDbObjectId box = read(entitiesOf(plain->modelSpaceId()).front())->shownBlockId();
    EXPECT_EQ(contentsOf(box),
              "XoDb3dPolyline XoDb3dPolyline XoDb3dPolyline XoDb3dPolyline XoDb3dPolyline XoDb3dPolyline");
}

// With its own explode the pin yields one point. If that fails, the pass draws the outline, which
// gives the three lines of the triangle and not an empty block.
TEST_F(ExplodePass, EntitiesCanSupplyTheirOwnPieces) {
    Pin::rxInit();
    auto pin = std::make_unique<Pin>();
    pin->setOutline({{0, 0}, {10, 0}, {10, 10}});
    add(std::move(pin));
    for (const bool explodes : {true, false}) {
        Pin::explodes = explodes;
        // The drawing itself isn't changed by the export, so the second round finds the same pin
        // again.
        const ZelExport::Database plain = exported();
        const XoDbObjectId pieces = read(entitiesOf(plain->modelSpaceId()).front())->shownBlockId();
        EXPECT_EQ(contentsOf(pieces), explodes ? "XoDbPoint" : "XoDbLine XoDbLine XoDbLine");
    }
}

// Writes each version to the same file, so the detailed checks after the loop look at the last
// one. Version 99 is unknown and is written as 33.
TEST_F(ExplodePass, WritesDxfWithViewportsAndInvisibleEntities) {
    addPolygon(0);
    write(addLine({}, {1, 0, 0}))->setVisible(false);
    addViewport({0, 0, 1});
    addViewport({1, 2, 3});
    run(L"SETVAR TILEMODE 0\n");

    for (const int version : {16, 23, 25, 27, 29, 31, 33, 99}) {
        ASSERT_EQ(exportTo(L"plain", version, FileKind::Dxf), ErrorStatus::Ok);
        Groups groups = readGroups(pathOf(L"plain.dxf"));
        // The comment with code 999 stands before the first code 0 and is therefore in the first
        // group.
        EXPECT_TRUE(groups[0][999].starts_with("VERSION " + std::to_string(std::min(version, 33))));
        EXPECT_EQ(groups.back()[0], "EOF");
    }
    const Groups groups = readGroups(pathOf(L"plain.dxf"));
    Groups viewports = named(groups, "VIEWPORT");
    // The sheet has a viewport of its own besides the two added ones, so index 2 is the one that
    // looks along 1,2,3.
    ASSERT_EQ(viewports.size(), 3u);
    // Codes 16, 26 and 36 hold the view direction, here "1.0", "2.0" and "3.0" joined without
    // blanks.
    EXPECT_EQ(viewports[2][16] + viewports[2][26] + viewports[2][36], "1.02.03.0");
    // Each viewport hides the layer made for the other one. The sheet counts as number 1, so the
    // aslant viewport is number 3 and freezes the layer of number 2.
    EXPECT_EQ(viewports[2][1003], "ZelObjExplode_Layout1_Vport_2");
    // Code 60 with the value 1 marks an entity as invisible; the line must be written that way and
    // not left out.
    EXPECT_EQ(named(groups, "LINE").back()[60], "1");

    // Reads the file back, which checks it as a whole: the aslant viewport must still show the
    // same picture as the drawing.
    XoDbDatabase again({.withoutDocument = true});
    ASSERT_EQ(again.dxfIn(pathOf(L"plain.dxf").c_str()), ErrorStatus::Ok);
    const XoDbObjectId aslant = entitiesOf(again.paperSpaceId()).at(2);
    EXPECT_EQ(read<XoDbViewport>(aslant)->frozenLayers().length(), 1);
    EXPECT_EQ(differences(pictureOf(*database()), pictureOf(again, aslant)), "");

    EXPECT_EQ(exportTo(L"refused", 21, FileKind::Dxf), ErrorStatus::InvalidInput);
    EXPECT_EQ(exportTo(L"refused", 16, FileKind::Dwg), ErrorStatus::InvalidInput);
    // A refused version must leave nothing behind, whatever the extension.
    EXPECT_TRUE(XoFile::list(pathOf(L"refused.*")).empty());
}

// No path is typed here, so the file can come from the dialog alone. It takes both the variable
// and the last argument of the export.
TEST_F(ExplodePass, AsksForTheFileInADialogIfTheVariableSaysSo) {
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", {1, {{L"path", pathOf(L"chosen.dwg")}}});
    run(L"SETVAR FILEDIALOG 1\n");
    inCommand([&] { EXPECT_EQ(ZelObjectExploderImp().exportToMorvane(27, FileKind::Dwg, true), ErrorStatus::Ok); });
    EXPECT_EQ(summaryOf(pathOf(L"chosen.dwg")).version, 27);
}

// Covers an attached reference, a locked layer and empty dictionaries. The reference isn't bound
// and stays as it is, the layer has to be locked at the end although its polygon was exploded, and
// the picture must not change.
TEST_F(ExplodePass, OlderExporterExplodesInPlaceAndCanBeUndone) {
    const std::wstring annex = saveDrawing(L"annex.dwg", [&] { addPolygon(0); });
    run(L"XATTACH " + annex + L"\n0,30\n");
    const XoDbObjectId layer = addLayer(L"Locked");
    write(addPolygon(0))->setLayerId(layer);
    addDoor();
    write<XoDbLayerTableRecord>(layer)->setLocked(true);
    addEntry(database()->rootDictionaryId(), L"ZELS_EMPTY");
    addEntry(database()->rootDictionaryId(), L"QUOR_EMPTY");
    const Picture expected = pictureOf(*database());

    inCommand([&] { EXPECT_EQ(ZelObjectExploderImpOld().explodeInPlace(33, database()), ErrorStatus::Ok); });

    EXPECT_TRUE(said(L"annex is not bound"));
    EXPECT_EQ(contentsOf(database()->modelSpaceId()), "* DOOR_1 annex");
    EXPECT_TRUE(read<XoDbLayerTableRecord>(layer)->isLocked());
    EXPECT_TRUE(!rootHas(*database(), L"ZELS_EMPTY") && rootHas(*database(), L"QUOR_EMPTY"));
    // The explode type is global to the session, so it must be back at 0 for the commands that
    // follow.
    EXPECT_EQ(activeExplodeType(), 0u);
    EXPECT_EQ(differences(expected, pictureOf(*database())), "");
    // The whole explosion ran within one command, so one U brings back the door, the polygon and
    // their picture.
    run(L"U\n");
    EXPECT_EQ(contentsOf(database()->modelSpaceId()), "DOOR ZelDbPolygon annex");
    EXPECT_EQ(differences(expected, pictureOf(*database())), "");

    // With references that are found but shall not be bound, the exporter asks first. The answer
    // No ends it before anything is changed.
    const auto leaveUnbound = [](auto& options) {
        options.hasResolvedXrefs = options.commandLine = true, options.bindXrefs = false;
    };
    EXPECT_EQ(runOlder(leaveUnbound, L"No\n"), ErrorStatus::RefusedByUser);
    EXPECT_EQ(contentsOf(database()->modelSpaceId()), "DOOR ZelDbPolygon annex");
    EXPECT_EQ(ZelObjectExploderImpOld().explodeInPlace(33, nullptr), ErrorStatus::InvalidInput);
    inCommand(
        [&] {
            // The older class refuses this way of exporting, and must do so without creating a
            // file at the typed path.
            EXPECT_EQ(ZelObjectExploderImpOld().exportToMorvane(33, FileKind::Dwg, false), ErrorStatus::InvalidInput);
        },
        pathOf(L"never") + L"\n");
    EXPECT_FALSE(XoFile::exists(pathOf(L"never.dwg")));
}

// Without the data service, both ways in must give up with an error, though not with the same one.
TEST_F(ExplodePass, OlderExporterNeedsProductData) {
    zelBaseSession()->withhold(ZelBaseSession::Service::DatabaseData);
    EXPECT_EQ(runOlder([](auto&) {}), ErrorStatus::MissingArgument);
    inCommand(
        [&] { EXPECT_EQ(ZelObjectExploderImpOld().explodeProductObjects(*database()), ErrorStatus::InvalidInput); });
}

TEST_F(ExplodePass, OlderExporterAsksBeforeItLeavesReferencesUnbound) {
    run(L"XATTACH " + saveDrawing(L"annex.dwg", [&] { addPolygon(0); }) + L"\n0,30\n");
    addPolygon(0);
    constexpr int kContinue = 1000, kStop = 1001;
    // Stopping comes first because it leaves the drawing as it was. After continuing, the polygon
    // would already be a block.
    for (const int button : {kStop, kContinue}) {
        XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"will not be bound", {button, {}});
        EXPECT_EQ(runOlder([](auto& options) { options.hasResolvedXrefs = true, options.bindXrefs = false; }),
                  button == kStop ? ErrorStatus::RefusedByUser : ErrorStatus::Ok);
        EXPECT_EQ(contentsOf(database()->modelSpaceId()), button == kStop ? "ZelDbPolygon annex" : "* annex");
    }

    // Asks the same question on the command line. One exporter is used for both answers, so No
    // must override the Yes given before.
    ZelObjectExploderImpOld older;
    older.options().hasResolvedXrefs = true;
    inCommand([&] { older.askBindXrefs(); }, L"Yes\nInsert\n");
    EXPECT_EQ(older.options().bindType, ZelExport::kInsert);
    inCommand([&] { older.askBindXrefs(); }, L"No\n");
    EXPECT_FALSE(older.options().bindXrefs);
}

// The copy is replaced by what was read back from a temporary file. The author is set on the copy
// in memory after copying, so it is there at the end just if the summary survives that round trip.
TEST_F(ExplodePass, OlderReloadKeepsTheSummaryAndLeavesItsFileToTheCaller) {
    addDoor();
    saveAs(L"house.dwg");
    ZelExport::Database copy;
    ASSERT_EQ(ZelExport::copyDrawing(*database(), copy), ErrorStatus::Ok);
    copy->fileProperties().summary.author = L"Ann";
    std::wstring file;

    ASSERT_EQ(ZelObjectExploderImpOld::saveAndReload(copy, FileKind::Dwg, file), ErrorStatus::Ok);

    EXPECT_EQ(contentsOf(copy->modelSpaceId()), "DOOR");
    EXPECT_EQ(copy->fileProperties().summary.author, L"Ann");
    EXPECT_TRUE(XoFile::exists(file));
    // The exporter leaves the file in place and returns its path; removing it is up to the caller.
    ZelExport::removeTempFiles(file);
    EXPECT_FALSE(XoFile::exists(file));
}

// Explodes the door's definition itself and not each reference, with a separate set of pieces for
// each viewport and one for the model space, since the box looks different from each side.
TEST_F(ExplodePass, OlderPlainFormExplodesDefinitionsForEachViewport) {
    // The box goes into the definition of the door, not into the model space.
    addBox({}, {1, 2, 3}, read(addDoor())->shownBlockId());
    auto made = std::make_unique<ZelDbScheduleTable>();
    made->setAutoUpdate(true);
    const XoDbObjectId table = add(std::move(made));
    const XoDbObjectId viewports[] = {addViewport({0, 0, 1}), addViewport({1, 1, 1})};
    // Takes the layer name that the second viewport would get, so the pass has to evade to one
    // ending in _1. It is also the layer that hasExportLayers finds below.
    addLayer(L"ZelObjExplode_Layout1_Vport_2");
    EXPECT_TRUE(ZelObjectExploderImpOld::hasExportLayers(database()));
    EXPECT_TRUE(ZelObjectExploderImpOld::hasPaperSpaceContent(database()));
    const Picture expected[] = {pictureOf(*database(), viewports[0]), pictureOf(*database(), viewports[1])};
    const auto perViewport = [](ZelObjectExploderImpOld::Options& options) {
        options.floatingViewports = 1;
        options.modelSpaceToo = true;
        options.namesAsFormatted = false;
    };

    // Runs once without cleaning up and is undone, so the second run starts from the same drawing.
    // The table must still update itself afterwards, even without the clean-up.
    EXPECT_EQ(runOlder([&](auto& options) { perViewport(options), options.cleanUp = false; }), ErrorStatus::Ok);
    EXPECT_TRUE(read<ZelDbScheduleTable>(table)->isAutoUpdate());
    run(L"U\n");
    EXPECT_EQ(runOlder(perViewport), ErrorStatus::Ok);

    // The definition now holds a block for each of the two viewports and one for the model space.
    // The plain line looks the same from all sides and remains as it is.
    EXPECT_EQ(
        contentsOf(blockIn(*database(), L"DOOR")),
        "DOOR_ZelObjExplode_Layout1_Vport_2_1 DOOR_ZelObjExplode_Layout1_Vport_3 DOOR_ZelObjExplode_Model XoDbLine");
    // Each viewport must show what it did before; pieces meant for the other one would appear as
    // differences.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(differences(expected[i], pictureOf(*database(), viewports[i])), "");
}

}  // namespace
