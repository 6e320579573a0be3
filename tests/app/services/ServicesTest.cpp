// The editor services that the base library uses.
#include "app/documents/CoreDocumentData.h"
#include "base/app/Application.h"
#include "base/app/EditorServices.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "base/session/Session.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/ed/input/InputQueue.h"
#include "host/gi/TransientManager.h"
#include "host/gs/GraphicsManager.h"
#include "host/gs/ViewState.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

// Fixture for calls through the services interface. The reference is bound after the constructor
// of HostTest has run, so the services must be registered by then. The helpers change a copy of
// the current view state, which takes effect with store().
class Services : public HostTest {
protected:
    ZelAppEditorServices& services = *ZelAppEditorServices::get();

    // Centres the view at (105,5) with the given height and twist.
    void look(double height, double twist = 0) {
        XoGsViewState view = XoGsViewState::current();
        view.centre = {105, 5};
        view.height = height;
        view.twist = twist;
        view.store();
    }
    // Sets the visual style of the current view, which makes it a 3D view.
    void setVisualStyle(const wchar_t* name) {
        const XoDbOpened<XoDbDictionary> styles(database()->dictionaryId(XoDbHostDictionary::VisualStyles));
        XoGsViewState view = XoGsViewState::current();
        // Writes the id straight into the view state. If the style is missing, the method returns
        // before store() and the view stays as it was.
        ASSERT_EQ(styles->find(name, view.visualStyleId), ErrorStatus::Ok);
        view.store();
    }
};

// An override that makes another object a component of its owner.
class Attachment : public ZelOverride {
    XO_CLASS(Attachment)

public:
    // The default id lets xorxMake create an empty object, whose id fileIn() then reads.
    explicit Attachment(XoDbObjectId id = {}) : m_id(id) {}
    void relations(ZelRelations& out) const override { out.append({m_id, ZelRelationKind::Component}); }
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        // The data of the base class comes first, and fileIn() has to read in the same order.
        ZelOverride::fileOut(filer);
        return filer->writeSoftPointerId(m_id);
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        ZelOverride::fileIn(filer);
        return filer->readSoftPointerId(m_id);
    }

private:
    XoDbObjectId m_id;
};
XO_CLASS_BODY(Attachment, ZelOverride, xorxMake<Attachment>)

// Records the render mode with which it is drawn.
class RenderModeProbe : public XoGiDrawable {
public:
    int mode = 0;
    // Draws nothing and only notes the mode, so the value changes when a view is updated and not
    // when a flag is set.
    bool subWorldDraw(XoGiWorldDraw* context) override {
        mode = ZelAppEditorServices::get()->getWorldDrawRenderMode(context);
        return true;
    }
};

}  // namespace

// The screen is twice as wide as high, so a view with a height of 10 is 20 wide. Around (105,5)
// this gives the corners (95,10) and (115,0).
TEST_F(Services, ReturnTheFrameOfTheView) {
    constexpr double kQuarterTurn = 1.57079632679489662;
    XoGsViewState::setScreenSize(800, 400);
    // The shifted origin must not influence the results: the centre is expected at 105 and not at
    // 5.
    run(L"UCS O 100,0,0\n");
    XoGePoint3d centre, corner1, corner2;
    XoGeVector3d x, up, direction;
    const struct {
        double twist;
        XoGePoint3d corner1, corner2;
        XoGeVector3d x;
    } cases[] = {{0, {95, 10, 0}, {115, 0, 0}, {1, 0, 0}}, {kQuarterTurn, {110, 15, 0}, {100, -5, 0}, {0, -1, 0}}};
    for (const auto& each : cases) {
        XoGsViewState view = XoGsViewState::current();
        view.height = 10;
        view.twist = each.twist;
        // The centre is stored in display coordinates, which depend on the twist, so it is
        // calculated after the twist has been set.
        view.centre = (view.worldToDisplay() * XoGePoint3d(105, 5, 0)).convert2d();
        view.store();
        ASSERT_EQ(services.getViewFrame(centre, x, up, direction, corner1, corner2), ErrorStatus::Ok);
        EXPECT_TRUE(centre.isEqualTo({105, 5, 0}));
        EXPECT_TRUE(corner1.isEqualTo(each.corner1)) << corner1.x << ' ' << corner1.y;
        EXPECT_TRUE(corner2.isEqualTo(each.corner2)) << corner2.x << ' ' << corner2.y;
        EXPECT_TRUE(x.isEqualTo(each.x));
        EXPECT_TRUE(direction.isEqualTo({0, 0, 1}));
    }
    // A view with practically no height has no usable frame.
    look(1e-12);
    EXPECT_EQ(services.getViewFrame(centre, x, up, direction, corner1, corner2), ErrorStatus::InvalidInput);
    // In a view with a height of 100 the sizes 0 and -10 become 2.5 and 5, whereas the positive 7
    // is returned as it is.
    look(100);
    for (const auto& [size, resolved] : {std::pair(0.0, 2.5), {-10.0, 5.0}, {7.0, 7.0}})
        EXPECT_DOUBLE_EQ(services.resolveViewSize(size), resolved);
}

TEST_F(Services, ReturnTheStateOfADocument) {
    // A database without a document has nowhere to keep such state, so reading fails and setting
    // has no effect.
    XoDbDatabase side({.withoutDocument = true});
    XoDbObjectIdArray* pickfirst = nullptr;
    EXPECT_EQ(services.getPickfirstIdList(pickfirst, &side), ErrorStatus::NoDocumentData);
    EXPECT_FALSE(services.setTrimActive(&side, true));
    EXPECT_FALSE(services.isTrimActive(&side));
    // Returns the previous state: false for the first call and true for the second.
    EXPECT_FALSE(services.setTrimActive(database(), true));
    EXPECT_TRUE(services.setTrimActive(database(), true));
    EXPECT_TRUE(services.isTrimActive(database()));

    ZelRmCString name;
    EXPECT_EQ(services.getActiveCommandName(name), ErrorStatus::InvalidInput);
    // The command stays active because it waits for a selection, and check() looks at it in that
    // state. The empty input afterwards ends it.
    session().type(L"ERASE ");
    session().check([&] {
        EXPECT_EQ(services.getActiveCommandName(name), ErrorStatus::Ok);
        EXPECT_EQ(name, L"ERASE");
        EXPECT_EQ(services.getCommandDepth(), 1);
    });
    run(L"\n");
    EXPECT_EQ(services.getCommandDepth(), 0);

    ASSERT_EQ(services.getPickfirstIdList(pickfirst, database()), ErrorStatus::Ok);
    // The pointer leads to the document's own list, so this changes the selection of the document.
    pickfirst->append(database()->modelSpaceId());
    ZelDocumentDataZelCore::current()->gripEditInProgress = true;
    // Source and destination are the same list here. If the destination were emptied before the
    // source is read, the id would be lost.
    EXPECT_EQ(services.getCurrentSelection(*pickfirst, database()), ErrorStatus::Ok);
    EXPECT_EQ(pickfirst->length(), 1) << "works for the same list";
    ZelDocumentDataZelCore::current()->gripEditInProgress = false;
}

// The mode for a viewport depends on the visual style and on the document's flags. Plotting turns
// the requested modes 3 and 4 into 8 and 9, and a running render gives 9 as well.
TEST_F(Services, ReturnRenderModes) {
    constexpr int kRender = 4, kHide = 3;
    ZelDocumentDataZelCore& data = *ZelDocumentDataZelCore::current();
    const int viewport = services.getCurrentViewportNumber();
    EXPECT_EQ(services.getViewportRenderMode(viewport, kRender), 1) << "2D wireframe has no view";
    setVisualStyle(L"Hidden");
    EXPECT_EQ(services.getViewportRenderMode(viewport, kRender), 3);
    EXPECT_FALSE(services.isShadedViewport(viewport));
    setVisualStyle(L"Shaded");
    EXPECT_TRUE(services.isShadedViewport(viewport));
    RenderModeProbe drawable;
    XoGsView& view = *xogsGetManager()->currentView(viewport);
    // The view keeps the address of the local drawable, which must therefore be erased from the
    // view before the test ends.
    view.add(&drawable);
    view.update();
    // The mode seen while drawing must match the one asked for by viewport number.
    EXPECT_EQ(drawable.mode, services.getViewportRenderMode(viewport, 2));
    data.plotInProgress = true;
    EXPECT_EQ(services.getViewportRenderMode(viewport, kHide), 8);
    EXPECT_EQ(services.getViewportRenderMode(viewport, kRender), 9);
    data.plotInProgress = false;
    data.renderInProgress = true;
    // The probe still holds the mode of its last drawing, so the view has to be drawn again after
    // the flag is set.
    view.update();
    EXPECT_EQ(drawable.mode, 9);
    data.renderInProgress = false;
    view.erase(&drawable);

    ZelViewParameters parameters;
    EXPECT_EQ(services.getCurrentViewParameters(parameters), ErrorStatus::Ok);
    // There is no viewport 99.
    EXPECT_EQ(services.getViewParameters(99, parameters), ErrorStatus::NotApplicable);
    // Without a view the drawable goes to the transient manager, which also holds just an address,
    // so it is taken out again below.
    EXPECT_TRUE(services.addTransientToView(&drawable, nullptr));
    EXPECT_EQ(xogiGetTransientManager()->shown().size(), 1u);
    EXPECT_TRUE(services.eraseTransientFromView(&drawable, nullptr));
    EXPECT_TRUE(xogiGetTransientManager()->shown().empty());
    EXPECT_FALSE(services.addTransientToView(nullptr, nullptr));
}

TEST_F(Services, ReturnSameCameraForWireframeAndShadedView) {
    XoGeVector3d flat, shaded;
    services.getViewCameraVector(flat);
    setVisualStyle(L"Shaded");
    services.getViewCameraVector(shaded);
    EXPECT_TRUE(flat.isEqualTo(shaded));
    // Two zero vectors would be equal too, so the direction itself is checked.
    EXPECT_FALSE(flat.isZeroLength());
    // Neither asking for the camera nor changing the style may create a graphics kernel.
    EXPECT_EQ(xogsGetManager()->kernelCount(), 0);
}

TEST_F(Services, SetSymbolsForScripts) {
    // The first text contains a backslash and quotes, which have a meaning of their own in a Lisp
    // string. The second is long enough to show whether anything gets cut off.
    for (const std::wstring& text : {std::wstring(L"C:\\a \"b\""), std::wstring(600, L'x')}) {
        EXPECT_EQ(services.setLispString(L"s", text.c_str(), database()), ErrorStatus::Ok);
        // Carries out the queued assignment. The output up to here is then thrown away, so the
        // text found below can only come from princ.
        run();
        output();
        run(L"(princ s)\n");
        EXPECT_NE(output().find(text), std::wstring::npos);
    }
    XoDbDatabase side({.withoutDocument = true});
    EXPECT_EQ(services.setLispReal(L"r", 1.5, database()), ErrorStatus::Ok);
    // The values for a database without a document are refused, and r must keep its 1.5.
    for (const ErrorStatus status : {services.setLispReal(L"r", 2.5, &side), services.setLispShort(L"r", 2, &side),
                                     services.setLispString(L"r", L"2", &side)})
        EXPECT_EQ(status, ErrorStatus::InvalidInput);
    run(L"(princ r)\n");
    EXPECT_NE(output().find(L"1.5"), std::wstring::npos);
}

TEST_F(Services, FormatAndParseLengthsAndAngles) {
    ZelRmCString text;
    EXPECT_EQ(services.formatDistance(0.5, text, 2, 3), L"0.500");
    // The last argument is a setting that applies to this call alone. With 12 the zeros at both
    // ends go, so 0.500 becomes .5.
    EXPECT_EQ(services.formatDistanceWithSetting(0.5, text, 2, 3, 12), L".5");
    EXPECT_EQ(services.formatDistance(0.5, text, 2, 3), L"0.500") << "the setting is restored";
    // The full number would have 201 digits before the point, but the result is limited to 99
    // characters.
    EXPECT_EQ(services.formatDistance(1e200, text, 2, 3).length(), 99u);

    double value = 1;
    EXPECT_TRUE(services.parseDistance(L"1'6\"", value, 2));
    // One foot and six inches: 12 + 6 = 18.
    EXPECT_EQ(value, 18);
    EXPECT_FALSE(services.parseDistance(L"wide", value, -1));
    // A failed call sets the value to 0 and doesn't leave the earlier 18.
    EXPECT_EQ(value, 0);
    // Without a working database no distance can be parsed here. An angle can, as long as its unit
    // is given: -1 fails, while 0 reads 180 as degrees and returns pi.
    xodbSetWorkingDatabase(nullptr);
    EXPECT_FALSE(services.parseDistance(L"5", value, 0));
    EXPECT_FALSE(services.parseAngle(L"5", value, -1));
    EXPECT_TRUE(services.parseAngle(L"180", value, 0));
    EXPECT_NEAR(value, 3.14159265, 1e-8);
    // The working database is shared state, so it is put back for the code that runs after this.
    xodbSetWorkingDatabase(database());
}

TEST_F(Services, ListTheObjectsOfABlock) {
    XoDbObjectIdArray ids, viewports;
    const XoDbObjectId sheet = database()->paperSpaceId();
    // Makes the sheet current, so that the line and currentSpaceId() below refer to paper space.
    xodbLayoutManager().setCurrentLayout(
        XoDbOpened<XoDbLayout>(XoDbOpened<XoDbBlockTableRecord>(sheet)->layoutId())->layoutName());
    ASSERT_EQ(Zel::appendToCurrentSpace(new XoDbLine({0, 0, 0}, {1, 0, 0})), ErrorStatus::Ok);
    const XoDbOpened<XoDbBlockTableRecord> block(currentSpaceId());
    services.getBlockEntityIdsAndViewports(block.get(), ids, viewports, true);
    // A sheet may have viewports already, so the test compares with their number and not with a
    // fixed one.
    const size_t others = viewports.size();
    // The block was opened for reading, and appending needs it open for writing.
    block.get()->upgradeOpen();
    XoDbObjectId id;
    auto* viewport = new XoDbViewport;
    ASSERT_EQ(block->append(viewport, id), ErrorStatus::Ok);
    viewport->close();
    services.getBlockEntityIdsAndViewports(block.get(), ids, viewports, true);
    // The line is still the only entity, although the arrays were filled before: each call starts
    // them anew.
    EXPECT_EQ(ids.length(), 1);
    EXPECT_EQ(viewports.size(), others + 1);
    EXPECT_FALSE(viewports.contains(block->entityIds()[0])) << "the sheet itself";
    services.getBlockEntityIds(block.get(), ids, true);
    // The plain list contains the viewports, the line and the viewport of the sheet itself, which
    // gives two more.
    EXPECT_EQ(ids.size(), viewports.size() + 2);
}

TEST_F(Services, BlockIteratorStartsAtEitherEnd) {
    run(L"LINE 0,0 1,0 1,1 0,1 \n");
    const XoDbOpened<XoDbBlockTableRecord> block(currentSpaceId());
    // The ids are read before erasing, so the erased line can still be named in the cases.
    const XoDbObjectIdArray lines = block->entityIds();
    ASSERT_EQ(lines.length(), 3);
    XoDbOpened<XoDbEntity>(lines[2], XoDb::OpenMode::ForWrite)->erase();
    const struct {
        bool atStart, skipErased;
        int expected;
    } cases[] = {{true, true, 0}, {false, true, 1}, {false, false, 2}};
    for (const auto& c : cases) {
        XoDbBlockIterator* made = nullptr;
        ASSERT_EQ(services.newBlockIterator(block.get(), made, c.atStart, c.skipErased), ErrorStatus::Ok);
        // The caller owns the iterator, and the temporary pointer deletes it after the comparison.
        EXPECT_EQ(std::unique_ptr<XoDbBlockIterator>(made)->entityId(), lines[c.expected]) << c.expected;
    }
}

TEST_F(Services, SaveAndReadDrawings) {
    const std::wstring path = session().home() + L"/own.dwg", copy = session().home() + L"/copy.dwg";
    run(L"LINE 0,0 1,0 \n");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    // This line is drawn after the first save, so the two lines counted below show that
    // saveDrawingAs() has written the file again.
    run(L"LINE 0,0 1,0 \n");
    // Without a path the drawing is saved under its own name.
    EXPECT_TRUE(services.saveDrawingAs(database(), nullptr));
    EXPECT_TRUE(services.saveDrawingAs(database(), copy.c_str()));
    EXPECT_FALSE(services.saveDrawingAs(database(), L"Q:\\nowhere\\x.dwg"));
    constexpr int kEvenWhileOpen = 3;
    // The document still has own.dwg open, so reading it takes mode 3. The copy isn't open, and 0
    // is enough.
    for (const auto& [file, mode] : {std::pair(path, kEvenWhileOpen), {copy, 0}}) {
        XoDbDatabase* read = nullptr;
        // Starts as true, so the false expected below must have been set by the call.
        bool fromCache = true;
        ASSERT_TRUE(services.readDrawing(file.c_str(), read, fromCache, mode));
        EXPECT_FALSE(fromCache);
        EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(read->modelSpaceId())->entityIds().length(), 2);
        // The caller owns the database that was read.
        delete read;
    }
    XoDbDatabase* none = nullptr;
    bool fromCache = false;
    EXPECT_FALSE(services.readDrawing(L"C:\\nowhere.dwg", none, fromCache, 0));
    EXPECT_EQ(none, nullptr);
}

TEST_F(Services, FindObjectsInTheWorkSetOfALongTransaction) {
    run(L"LINE 0,0 1,0 \nLINE 5,0 6,0 \n");
    const XoDbObjectIdArray lines = XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds();
    XoDbObjectId transaction;
    XoDbDatabase* db = nullptr;
    EXPECT_FALSE(services.getCurrentLongTransaction(transaction, db));
    // Only the first line is checked out, while ids begins with both, so each call below has one
    // id inside the work set and one outside.
    XoDbObjectIdArray edited = {lines[0]}, ids = lines;
    XoDbIdMapping errors;
    xoapLongTransactionManagerPtr()->checkOut(transaction, edited, database()->modelSpaceId(), errors);
    EXPECT_TRUE(services.getCurrentLongTransaction(transaction, db));
    EXPECT_EQ(db, database());
    // An empty list is an error and doesn't count as all being in the work set.
    EXPECT_EQ(services.areAllInWorkSet(transaction, {}, false), ErrorStatus::InvalidInput);
    // One id outside the work set is enough for this status; here it is that of the second line.
    EXPECT_EQ(services.areAllInWorkSet(transaction, lines, false), ErrorStatus::KeyNotFound);
    EXPECT_EQ(services.isInWorkSet(transaction, lines[0], false), ErrorStatus::Ok);
    // Removes the ids that are in the work set: of both lines the second remains. keepWorkSetIds()
    // does the opposite, so nothing is left of it.
    EXPECT_TRUE(services.dropWorkSetIds(transaction, ids));
    EXPECT_EQ(ids, XoDbObjectIdArray{lines[1]});
    EXPECT_TRUE(services.keepWorkSetIds(transaction, ids));
    EXPECT_TRUE(ids.isEmpty());
    EXPECT_TRUE(services.getWorkSetIds(transaction, ids));
    EXPECT_EQ(ids, XoDbObjectIdArray{lines[0]});
    EXPECT_EQ(services.getLongTransactionOriginDatabase(transaction, nullptr), nullptr);
    xoapLongTransactionManagerPtr()->abort(transaction);
    // After abort() the id no longer leads to a work set.
    EXPECT_FALSE(services.getWorkSetIds(transaction, ids));
}

// The box to be exploded has two components. One is used by it alone and goes with it, the other
// also belongs to a fourth box and stays. A single U brings back what was erased.
TEST_F(Services, ExplodeErasesComponentsThatNoOtherObjectUses) {
    // The class has to be registered before objects of it are used.
    Attachment::rxInit();
    const auto addBox = [&](double x, const XoDbObjectIdArray& attached) {
        auto* box = new ZelDbMassElem;
        box->setLocation({x, 0, 0});
        for (const XoDbObjectId id : attached)
            box->appendOverride(std::make_unique<Attachment>(id));
        EXPECT_EQ(Zel::appendToCurrentSpace(box, true), ErrorStatus::Ok);
        const XoDbObjectId id = box->id();
        box->close();
        return id;
    };
    // Initialised from left to right, so both components exist when the box that refers to them is
    // made.
    const XoDbObjectId own = addBox(10, {}), shared = addBox(20, {}), first = addBox(0, {own, shared});
    addBox(30, {shared});
    // Selected beforehand, so EXPLODE needs no further input.
    session().feed(XoEdInputToken::select({first}));
    run(L"EXPLODE\n");
    EXPECT_TRUE(first.isErased());
    EXPECT_TRUE(own.isErased());
    EXPECT_FALSE(shared.isErased());
    run(L"U\n");
    EXPECT_FALSE(own.isErased());
}

// The setting chooses the way: 1 shows the message in the user interface, 2 prints it, and 3 does
// neither.
TEST_F(Services, ShowOrPrintNotImplementedMessage) {
    const auto messagesFor = [&](int way) {
        zelBaseAppSettings()->setInt(L"Messages", L"stubmsg", way);
        const size_t before = XoUiScript::instance().transcript().size();
        // Empties the output, so that the pair returned below holds only what this call has
        // printed.
        output();
        // The percent sign shows that the text is printed as it is and not taken as a format.
        services.showNotImplementedMessage(L"100 % of it");
        return std::pair(XoUiScript::instance().transcript().size() - before, output());
    };
    EXPECT_EQ(messagesFor(1), std::pair(size_t{1}, std::wstring()));
    EXPECT_EQ(messagesFor(2), std::pair(size_t{0}, std::wstring(L"100 % of it")));
    EXPECT_EQ(messagesFor(3), std::pair(size_t{0}, std::wstring()));
}
