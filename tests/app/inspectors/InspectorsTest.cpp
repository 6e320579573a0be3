// Tooltips for the object under the cursor.
#include "app/CoreServices.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

// Checks how the tooltip for an object is put together from registered inspectors. A test
// registers stub inspectors for classes of objects, rests the cursor on a point while ERASE waits
// for a selection, and compares the tooltip text. The stub also records the object and the
// containers it was called with, which shows how objects inside external references are reported.
// Inspectors are registered by the address of local objects, so the tests remove them before they
// end. The last two tests need no drawing and check the joining of title lines and the order of
// monitors.
class Inspector : public ZelEntityInspectorBase {
public:
    explicit Inspector(const wchar_t* name, bool stops = false, ErrorStatus answer = ErrorStatus::Ok)
        : m_name(name), m_stops(stops), m_answer(answer) {}
    // The stub adds its property and the title even if it stops the round or answers with an
    // error. What the tooltip shows therefore depends on how the caller treats `stop` and the
    // returned status.
    ErrorStatus inspect(const XoDbObject& object, const XoDbObjectIdArray& containers, const XoDbObjectIdArray&,
                        const XoArray<XoDbObjectIdArray>&, XoArray<ZelInspectorProperty>& properties,
                        ZelRmCString& title, bool& stop) override {
        // The list must be empty for each inspector, including one that is called after another
        // has added a property.
        EXPECT_TRUE(properties.isEmpty());
        inspected = object.id();
        path = containers;
        properties.append({m_name, XoValue(int32_t{1}), 7});
        title = L"Title";
        stop = m_stops;
        return m_answer;
    }
    XoDbObjectId inspected;
    XoDbObjectIdArray path;

private:
    const wchar_t* m_name;
    bool m_stops;
    ErrorStatus m_answer;
};

class Inspectors : public HostTest {
protected:
    ZelEntityInspectorRegistry& registry() { return *zelCoreServices()->inspectors(); }

    // Returns the tooltip at a point while a command asks for an object.
    std::wstring tooltipAt(const XoGePoint3d& point) {
        std::wstring tooltip;
        session().type(L"ERASE ");
        session().feed(XoEdInputToken::rest(point));
        // The tooltip is read between the rest of the cursor and the Escape below, because the
        // Escape ends the command that asks for an object.
        session().check([&] { tooltip = document()->inputPointManager()->tooltip(); });
        run(L"\x1b");
        return tooltip;
    }
};

}  // namespace

TEST_F(Inspectors, AreCalledForTheirClassesUntilOneStops) {
    run(L"LINE 0,0 10,0 \n");
    // B and D both ask to stop, so C is missing from the last two tooltips. B answers Ok and its
    // text replaces that of A; D answers NotApplicable, so its own text is dropped and that of A
    // stays.
    Inspector a(L"A"), stopping(L"B", true), c(L"C"), silent(L"D", true, ErrorStatus::NotApplicable);
    const struct {
        std::vector<ZelEntityInspectorBase*> inspectors;
        const wchar_t* tooltip;
    } cases[] = {
        {{}, L""},
        {{&a, &c}, L"Title\nA: 1\nC: 1"},
        {{&a, &stopping, &c}, L"Title\nB: 1"},
        {{&a, &silent, &c}, L"Title\nA: 1"},
    };
    for (const auto& each : cases) {
        // Each inspector is registered for two classes, but its text must still appear only once.
        for (ZelEntityInspectorBase* inspector : each.inspectors)
            EXPECT_EQ(registry().addInspector(inspector, {XoDbEntity::desc(), XoDbObject::desc()}), ErrorStatus::Ok);
        EXPECT_EQ(tooltipAt({5, 0, 0}), each.tooltip);
        // Removing them here lets the next case start without the inspectors of this one. It is
        // also why removing `a` once more after the loop gives KeyNotFound.
        for (ZelEntityInspectorBase* inspector : each.inspectors)
            EXPECT_EQ(registry().removeInspector(inspector), ErrorStatus::Ok);
    }
    EXPECT_EQ(registry().removeInspector(&a), ErrorStatus::KeyNotFound);
    EXPECT_FALSE(registry().isBusy);
}

TEST_F(Inspectors, AFailureLeavesTheTextsOfTheOthers) {
    // This one is registered ahead of `a`, so the text of `a` can only appear if the exception
    // does not end the round.
    struct FailingInspector : ZelEntityInspectorBase {
        ErrorStatus inspect(const XoDbObject&, const XoDbObjectIdArray&, const XoDbObjectIdArray&,
                            const XoArray<XoDbObjectIdArray>&, XoArray<ZelInspectorProperty>&, ZelRmCString&,
                            bool&) override {
            throw std::runtime_error("no luck");
        }
    } failingInspector;
    struct FailingMonitor : ZelRolloverPointMonitorBase {
        int monitorInputPoint(const XoEdInputPoint&, XoEdInputPointMonitorResult&) override { return 1; }
        int monitor(ZelRolloverContext&) override { throw std::runtime_error("no luck either"); }
    } failingMonitor;
    run(L"LINE 0,0 10,0 \n");
    Inspector a(L"A");
    registry().addInspector(&failingInspector, {XoDbEntity::desc()});
    registry().addInspector(&a, {XoDbEntity::desc()});
    EXPECT_EQ(zelCoreServices()->rolloverMonitors()->add(&failingMonitor, 1, false), ErrorStatus::Ok);
    EXPECT_EQ(tooltipAt({5, 0, 0}), L"Title\nA: 1");
    // The message of the monitor's exception is printed for the user and not lost.
    EXPECT_NE(output().find(L"no luck either"), std::wstring::npos);
    registry().removeInspector(&failingInspector);
    registry().removeInspector(&a);
}

TEST_F(Inspectors, OneCanReplaceTheWholeTooltip) {
    run(L"LINE 0,0 10,0 \n");
    registry().isOverridden = true;
    registry().overrideText = L"All of it";
    // No inspector is registered here, so the text can only come from the override. The second
    // call finds it used up and gives an empty tooltip.
    EXPECT_EQ(tooltipAt({5, 0, 0}), L"All of it");
    EXPECT_EQ(tooltipAt({5, 0, 0}), L"") << "applies only once";
}

TEST_F(Inspectors, DescribeObjectsInsideExternalReferences) {
    auto* side = new XoDbDatabase({.withoutDocument = true});
    XoDbObjectId block, id;
    XoDbBlockTableRecord* record = nullptr;
    ASSERT_EQ(Zel::createBlock(L"Plain", side, record, block), ErrorStatus::Ok);
    auto* line = new XoDbLine({0, 0, 0}, {10, 0, 0});
    record->append(line, id);
    line->close();
    record->close();
    // The file gets two kinds of content: a block reference that holds a line, and a box that lies
    // directly in the drawing.
    auto* inside = new XoDbBlockReference({0, 0, 0}, block);
    auto* box = new ZelDbMassElem;
    box->setSize(4, 4, 4);
    box->setLocation({50, 0, 0});
    ASSERT_EQ(Zel::appendToCurrentSpace(inside, false, side), ErrorStatus::Ok);
    ASSERT_EQ(Zel::appendToCurrentSpace(box, false, side), ErrorStatus::Ok);
    const std::wstring file = L"C:\\plan.dwg";
    ASSERT_EQ(side->saveAs(file.c_str()), ErrorStatus::Ok);
    // Attaching below reads the saved file, so the database that wrote it is no longer needed.
    delete side;
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(file.c_str(), L"", reference), ErrorStatus::Ok);
    // The reference may be placed and scaled when it is attached, so points given in the
    // coordinates of the file are converted with its position and scale.
    const XoGePoint3d origin = XoDbOpened<XoDbBlockReference>(reference)->position();
    const double scale = XoDbOpened<XoDbBlockReference>(reference)->scaleFactors().sx;

    Inspector inspector(L"A");
    registry().addInspector(&inspector, {XoDbEntity::desc()});
    // In the file, x = 5 is the middle of the line that runs from 0 to 10 inside the block.
    tooltipAt(origin + XoGeVector3d(5, 0, 0) * scale);
    // The inspected object is the inner block reference, neither the line in it nor the attached
    // reference. The attached reference appears only as the container.
    EXPECT_EQ(inspector.inspected.runtimeClass(), XoDbBlockReference::desc());
    EXPECT_NE(inspector.inspected, reference);
    EXPECT_EQ(inspector.path, XoDbObjectIdArray{reference});
    // In the file, x = 52 is 2 away from the location of the box at 50, which is half its size of
    // 4.
    tooltipAt(origin + XoGeVector3d(52, 0, 0) * scale);
    EXPECT_EQ(inspector.inspected.runtimeClass(), ZelDbMassElem::desc());
    EXPECT_EQ(inspector.path, XoDbObjectIdArray{reference});
    registry().removeInspector(&inspector);
}

TEST(InspectorTitles, AreJoinedFromLines) {
    // No lines leave the old text alone, and a first line that is not empty replaces it. An empty
    // first line keeps the old text and adds no line break, so "old" with "" and "b" becomes
    // "oldb". An empty line further on stays as a blank line.
    const struct {
        ZelRmCStringArray lines;
        const wchar_t* text;
    } cases[] = {{{}, L"old"}, {{L"", L"b"}, L"oldb"}, {{L"a", L"b"}, L"a\nb"}, {{L"a", L"", L"b"}, L"a\n\nb"}};
    for (const auto& each : cases) {
        ZelRmCString text = L"old";
        ZelEntityInspectorBase::joinLines(each.lines, text);
        EXPECT_EQ(text, each.text);
    }
}

TEST(RolloverMonitors, AreSortedByPriority) {
    ZelEntityInspectorPointMonitor first, second;
    ZelRolloverMonitorList list, copy;
    EXPECT_EQ(list.copyTo(copy), ErrorStatus::NotApplicable);
    EXPECT_EQ(list.add(&first, 400, false), ErrorStatus::Ok);
    // A priority can be used only once, and so can a monitor: here 400 is taken, and in the next
    // call `first` is already in the list.
    EXPECT_EQ(list.add(&second, 400, true), ErrorStatus::DuplicateKey);
    EXPECT_EQ(list.add(&first, 300, true), ErrorStatus::DuplicateKey);
    EXPECT_EQ(list.add(&second, 100, true), ErrorStatus::Ok);
    EXPECT_EQ(list.copyTo(copy), ErrorStatus::Ok);
    // The lower number comes first: `second` with 100 stands before `first` with 400, although it
    // was added later.
    EXPECT_EQ(copy.entries()[0].monitor, &second);
    EXPECT_EQ(list.remove(&second), ErrorStatus::Ok);
    EXPECT_EQ(list.remove(&second), ErrorStatus::KeyNotFound);
}
