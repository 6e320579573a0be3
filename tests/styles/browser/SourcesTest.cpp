/*
 * Exercises where a style context finds its files: in other open drawings, in a content library
 * and in project standards, along with the styles of the active drawing. The tests change a
 * drawing, library, project or profile, let the idle handler run through idleAfter, and compare
 * the notifications collected in m_log with exact lists. take() empties that log, so an
 * expectation covers what happened since the previous one. Several sources, files and collections
 * are held by reference across the changes, which checks that they are updated in place.
 */
#include "host/ap/ProfileManager.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/di/DataItems.h"
#include "siblings/project/Standards.h"
#include "styles/browser/DataProvider.h"
#include "styles/browser/DatabaseCache.h"
#include "styles/browser/StyleSource.h"
#include "system/process/Clock.h"
#include "tests/styles/browser/BrowserTest.h"
#include "util/selection/Pickfirst.h"

namespace {

using Sources = BrowserTest;

Names pathsOf(const ZelDiStyleSource& source) {
    Names paths;
    for (const ZelDiStyleFile* file : source.styleFiles())
        paths.push_back(file->fullPath());
    return paths;
}

// Plays the module that manages content libraries. A file becomes a library once its styles were described.
class Libraries final : public IZelContentLibraryManager,
                        public IZelDiStyleLibraryManager,
                        public ZelDictionaryDataProvider {
public:
    // The helper gets the bare address, so an instance must outlive the calls that use it; the
    // destructor withdraws both registrations.
    Libraries() {
        ZelStyleHelper::theHelper().setContentLibraryManager(this);
        ZelStyleHelper::theHelper().setStyleLibraryManager(this);
    }
    ~Libraries() {
        ZelStyleHelper::theHelper().setContentLibraryManager(nullptr);
        ZelStyleHelper::theHelper().setStyleLibraryManager(nullptr);
    }

    ErrorStatus getFiles(const wchar_t*, ZelRmCStringArray& paths) override { return paths = files, ErrorStatus::Ok; }
    void addReactor(ZelContentLibraryManagerReactor* added) override { reactor = added; }
    void removeReactor(ZelContentLibraryManagerReactor*) override { reactor = nullptr; }
    // Serves just the first file, so files must not be empty. With create false a provider is
    // returned once items were stored: before that the caller has to read the drawing itself,
    // afterwards it can use the index.
    ZelDictionaryDataProvider* dataProvider(const wchar_t* path, const wchar_t*, bool create) override {
        return path == files.front() && (create || !items.isEmpty()) ? this : nullptr;
    }
    ErrorStatus getItems(XoArray<ZelDictionaryDataItem>& out) override { return out = items, ErrorStatus::Ok; }
    void setItems(const XoArray<ZelDictionaryDataItem>& described) override { items = described; }

    ZelRmCStringArray files;
    XoArray<ZelDictionaryDataItem> items;
    ZelContentLibraryManagerReactor* reactor = nullptr;
};

TEST_F(Sources, OpenDrawingIsFollowedThroughChangesAndUndo) {
    addMaskDefinition(database(), L"Own");
    // A drawing without mask definitions. The expected list leaves it out, as it does the active
    // drawing, which has one.
    openOtherDrawing({});
    XoApDocument *const own = document(), *const other = openOtherDrawing({L"A", L"B", L"C"});
    ASSERT_EQ(pathsOf(masks().currentlyOpenedFiles()), Names{other->fileName()});
    ZelDiStyleFile& file = *masks().currentlyOpenedFiles().styleFiles().front();
    masks().addReactor(&m_log);
    file.addReactor(&m_log);
    EXPECT_EQ(namesOf(file.objectStyles()), (Names{L"A", L"B", L"C"}));
    EXPECT_EQ(m_log.take(), Names{L"loaded"});

    ZelDbMaskBlockDefDictionary definitions(other->database());
    // The lists show how the order comes about. Renaming A to Z drops A and puts Z at the end: B,
    // C, Z. Removing B moves the last entry into the gap: Z, C. Undo brings B back at the end.
    // Merely looking for B tells nothing.
    const struct {
        std::function<void()> change;
        Names told, listed;
    } steps[] = {
        {[&] { command([&] { definitions.rename(L"A", L"Z"); }); }, {L"styles +Z -A"}, {L"B", L"C", L"Z"}},
        {[&] { definitions.has(L"B"); }, {}, {L"B", L"C", L"Z"}},
        {[&] { command([&] { definitions.remove(L"B"); }); }, {L"styles -B"}, {L"Z", L"C"}},
        {[&] { run(L"U\n"); }, {L"styles +B"}, {L"Z", L"C", L"B"}},
    };
    for (const auto& step : steps) {
        // The definitions belong to the other drawing, so it is active during the change; going
        // back to own afterwards makes it a listed file again when the idle pass runs.
        xoapDocManager()->activateDocument(other);
        step.change();
        xoapDocManager()->activateDocument(own);
        idleAfter();
        Names told = m_log.take();
        std::erase(told, L"selection");
        EXPECT_EQ(told, step.told);
        EXPECT_EQ(namesOf(file.objectStyles()), step.listed);
        // A second idle pass must stay silent, or one change would be reported twice.
        idleAfter();
        EXPECT_EQ(m_log.take(), Names{});
    }
}

TEST_F(Sources, FileOfClosedDrawingKeepsItsLastList) {
    XoApDocument* const other = openOtherDrawing({L"A"});
    masks().addReactor(&m_log);
    ZelDiStyleFile& file = *masks().currentlyOpenedFiles().styleFiles().at(0);
    // The list has to be read before closing, since this is what remains afterwards. The names
    // survive, but getDisplayName fails once the drawing is gone.
    EXPECT_EQ(namesOf(file.objectStyles()), Names{L"A"});
    ASSERT_EQ(session().closeDocument(other), ErrorStatus::Ok);
    idleAfter();
    EXPECT_EQ(namesOf(file.objectStyles()), Names{L"A"});
    ZelRmCString text;
    EXPECT_NE(file.objectStyles().front()->getDisplayName(text), ErrorStatus::Ok);
}

TEST_F(Sources, ContentLibraryListsFilesOnDiskAndThenThroughItsProvider) {
    EXPECT_EQ(pathsOf(masks().contentLibraryFiles()), Names{});
    Libraries libraries;
    libraries.files = {saveDrawing(L"library.dwg", {L"A", L"B"}), L"C:\\missing.dwg"};
    const ZelDiStyleSource& source = masks().contentLibraryFiles();
    masks().addReactor(&m_log);
    // The source keeps its empty list until a change is announced for the class of its own styles,
    // so this announcement for polygon styles has no effect.
    libraries.reactor->contentLibraryChanged(L"ZelDbPolygonStyle");
    EXPECT_EQ(pathsOf(source), Names{});
    libraries.reactor->contentLibraryChanged(L"ZelDbMaskBlockDef");
    EXPECT_EQ(m_log.take(), Names{L"change 1"});
    ASSERT_EQ(source.styleFiles().size(), 2u);

    source.styleFiles()[1]->addReactor(&m_log);
    EXPECT_TRUE(source.styleFiles()[1]->objectStyles().isEmpty());
    EXPECT_EQ(m_log.take(), Names{});
    const XoDbObjectId id = source.styleFiles()[0]->objectStyles().at(1)->styleId();
    EXPECT_EQ(libraries.items, (XoArray<ZelDictionaryDataItem>{{L"A", L"About A"}, {L"B", L"About B"}}));

    // The drawing still says About B, so this text can only come from the provider. Switching the
    // profile makes the source build its list again, and the style must keep its id, since
    // importing works from that id.
    libraries.items[1].description = L"From the index";
    xoapProfileManager()->setCurrent(L"Other");
    const ZelDiStyle& listed = *source.styleFiles()[0]->objectStyles().at(1);
    XoString description;
    listed.getDescription(description);
    EXPECT_EQ(description, L"From the index");
    EXPECT_EQ(listed.styleId(), id);
    EXPECT_EQ(masks().getImportingCommand()->execute(listed.styleId()), ErrorStatus::Ok);
    EXPECT_TRUE(said(L"\"B\" was imported from " + libraries.files[0]));
}

TEST_F(Sources, FlaggedSourceMergesOrReloadsItsFilesWhenIdle) {
    Libraries libraries;
    libraries.files = {L"C:\\a.dwg", L"C:\\b.dwg"};
    const ZelDiStyleSource& source = masks().contentLibraryFiles();
    const ZelDiStyleFile* const kept = source.styleFiles().at(1);
    masks().addReactor(&m_log);
    source.addReactor(&m_log);
    // The files change without an announcement, so an idle pass leaves the list as it was until a
    // flag is set.
    libraries.files = {L"C:\\c.dwg", L"C:\\b.dwg"};
    idleAfter();
    EXPECT_EQ(pathsOf(source), (Names{L"C:\\a.dwg", L"C:\\b.dwg"}));
    m_log.take();

    // kChanged merges: a.dwg goes, b.dwg stays as the same object and moves up, and c.dwg is
    // appended. The result is b, c although the library names c first.
    source.imp().setFlag(ZelDiImpStyleSource::kChanged);
    idleAfter();
    EXPECT_EQ(m_log.take(), Names{L"files +1 -1"});
    EXPECT_EQ(pathsOf(source), (Names{L"C:\\b.dwg", L"C:\\c.dwg"}));
    EXPECT_EQ(source.styleFiles().at(0), kept);

    libraries.files = {L"C:\\d.dwg"};
    source.imp().setFlag(ZelDiImpStyleSource::kReload);
    idleAfter();
    EXPECT_EQ(pathsOf(source), Names{L"C:\\d.dwg"});
}

TEST_F(Sources, SideDatabaseIsSharedWithoutCaseAndHasNoAssociativeHatches) {
    const XoDbObjectId circle = append(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, 1));
    auto hatch = std::make_unique<XoDbHatch>();
    hatch->setAssociative(true);
    ASSERT_EQ(hatch->appendLoop(XoDbObjectIdArray{circle}), ErrorStatus::Ok);
    const XoDbObjectId id = append(std::move(hatch));
    ASSERT_EQ(database()->saveAs(L"C:\\hatched.dwg"), ErrorStatus::Ok);

    XoDbDatabase* const side = ZelDiImpDatabaseCache::instance().getDatabase(L"C:\\hatched.dwg");
    ASSERT_NE(side, nullptr);
    EXPECT_EQ(ZelDiImpDatabaseCache::instance().getDatabase(L"c:\\HATCHED.dwg"), side);
    // Object ids belong to one open database, so the hatch is found in the other one by its
    // handle, which is saved with the drawing.
    EXPECT_FALSE(XoDbOpened<XoDbHatch>(side->idOfHandle(id.handle()))->isAssociative());
}

TEST_F(Sources, ProjectStandardsFollowTheProject) {
    idleAfter();
    const ZelDiStyleSource& source = masks().projectStandardFiles();
    masks().addReactor(&m_log);
    source.addReactor(&m_log);
    EXPECT_FALSE(source.isAvailable());
    EXPECT_EQ(pathsOf(source), Names{});

    ZelProjectStandards standards{.isConfigured = true};
    standards.drawings = {{L"C:\\walls.dwg", {L"ZelDbWallStyle"}},
                          {L"C:\\masks.dwg", {L"Other", L"ZelDbMaskBlockDef"}}};
    ZelProject::setCurrentProject(standards);
    EXPECT_EQ(pathsOf(source), Names{L"C:\\masks.dwg"});
    idleAfter();
    idleAfter();
    EXPECT_EQ(m_log.take(), (Names{L"change 2", L"idle 2", L"available"}));

    // Standards that are configured but not applied leave the source available with an empty list;
    // with no project it becomes unavailable.
    standards.areApplied = false;
    ZelProject::setStandards(standards);
    EXPECT_TRUE(source.isAvailable());
    EXPECT_EQ(pathsOf(source), Names{});
    ZelProject::setCurrentProject({});
    masks().contentLibraryFiles();
    xoapProfileManager()->setCurrent(L"Other");
    idleAfter();
    EXPECT_EQ(m_log.take(), (Names{L"change 2", L"change 2", L"change 1", L"idle 1", L"unavailable"}));
}

TEST_F(Sources, IdleNotifiesAtMostEvery250Milliseconds) {
    // Removes itself from inside its own notification. m_log was added after it and must still be
    // told in the same round, and calls must stay at 1.
    struct Leaving : ZelDiStyleContextReactor {
        void onSelectionChange() override { ++calls, masks().removeReactor(this); }
        int calls = 0;
    } leaving;
    const XoDbObjectId circle = append(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, 1));
    XoClock::set(UINT32_MAX - 100);  // the tick count wraps during the first interval
    idleAfter(0);
    masks().addReactor(&leaving);
    masks().addReactor(&m_log);
    for (int round = 0; round < 2; ++round) {
        Zelu::setPickfirstId(circle);
        Zelu::setPickfirstIds({});
        // The clock starts at 2^32 - 101, so 249 ms later it reads 148. Unsigned subtraction still
        // gives 249, which is short of 250; one more millisecond completes the interval. Selecting
        // and clearing within it give a single entry.
        idleAfter(249);
        EXPECT_EQ(m_log.take(), Names{});
        idleAfter(1);
        EXPECT_EQ(m_log.take(), Names{L"selection"});
    }
    EXPECT_EQ(leaving.calls, 1);
}

TEST_F(Sources, EffectiveStylesFollowTheActiveDrawing) {
    XoApDocument *const own = document(), *const other = openOtherDrawing({L"A", L"B"});
    addMaskDefinition(database(), L"Own");
    XoDiCollection& collection = *masks().effectiveStyles();
    EXPECT_EQ(pathsOf(masks().currentlyOpenedFiles()), Names{other->fileName()});
    ASSERT_EQ(collection.getItems().size(), 1u);

    const XoDiDynamicObject& item = *collection.getItems().front();
    Names values;
    for (const auto members = item.newMemberIterator(); !members->done(); members->next()) {
        XoValue value;
        ASSERT_EQ(item.getValue(*members->current(), value), ErrorStatus::Ok);
        values.push_back(members->current()->name() + std::wstring(L"=") +
                         (value.is<XoString>() ? value.as<XoString>()->c_str() : *value.as<const wchar_t*>()));
        EXPECT_EQ(members->current()->setValue(nullptr, value), ErrorStatus::NotApplicable);
        EXPECT_EQ(members->current()->getValue(database(), value), ErrorStatus::WrongClass);
    }
    EXPECT_EQ(values, (Names{L"Name=Own", L"DisplayName=Own", L"Description=About Own",
                             L"AssociatedObjectType=ZelDbMaskBlockRef"}));

    xoapDocManager()->activateDocument(other);
    // The collection was fetched before the switch and is used again: it follows the active
    // drawing, from one style to two.
    EXPECT_EQ(collection.getItems().size(), 2u);
    EXPECT_EQ(pathsOf(masks().currentlyOpenedFiles()), Names{own->fileName()});
    masks().addReactor(&m_log);
    idleAfter();
    EXPECT_EQ(m_log.take(), (Names{L"idle 4", L"selection"}));
    command([&] { addMaskDefinition(database(), L"C"); });
    EXPECT_EQ(m_log.take().at(0), L"change 4");
    EXPECT_EQ(collection.getItems().size(), 3u);
}

TEST_F(Sources, CurrentStyleIsTheDefaultOfTheAddCommand) {
    struct Counter final : XoDiCurrencyTrackerReactor {
        void currentChanged() override { ++changes; }
        int changes = 0;
    } counter;
    ZelDiStyleContext& polygons = *manager().getContext(L"ZEL_POLYGON_STYLES");
    const std::unique_ptr<ZelDict> styles(m_helper.openDictForClass(polygons.styleType()));
    XoDiCollection& collection = *polygons.effectiveStyles();
    XoDiCurrencyTracker& tracker = *collection.currencyTracker();
    const XoDbObjectId glass = addRecord(*styles, L"Glass");
    EXPECT_EQ(tracker.current(), nullptr);
    // Glass alone does not become current, but a style named Standard does, here even in capitals.
    const XoDbObjectId standard = addRecord(*styles, L"STANDARD");
    EXPECT_EQ(tracker.current()->objectId(), standard);

    tracker.addReactor(&counter);
    // The reactor is not called from inside setCurrent. The first idle pass tells it, and the
    // second has nothing left to tell.
    tracker.setCurrent(collection.getItems().front());
    EXPECT_EQ(counter.changes, 0);
    idleAfter();
    idleAfter();
    EXPECT_EQ(counter.changes, 1);
    EXPECT_EQ(tracker.current()->objectId(), glass);
    tracker.removeReactor(&counter);

    // The input names no style, so the polygon's style can only come from the current one.
    run(L"ZelPolygonAdd\n0,0\n10,0\n10,10\nClose\n");
    const XoDbOpened<ZelDbEntity> polygon(Zel::objectsOfClass(database(), polygons.objectType()).at(0));
    EXPECT_EQ(polygon->styleId(), glass);
}

}  // namespace
