// Attaching property sets and placing tags must cost the same for each object, however many there are.
// Arguments: numbers of walls. A quarter of them is tagged.
#include <chrono>

#include "base/data/Append.h"
#include "base/entity/Prisms.h"
#include "base/properties/Maintenance.h"
#include "base/properties/PropertySetDef.h"
#include "bench/Measuring.h"
#include "host/ap/HostSession.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/ed/input/InputQueue.h"
#include "schedule/commands/TagCommands.h"
#include "schedule/tags/TagCreatePrompt.h"

namespace {

constexpr int kPerRow = 100;
constexpr double kSpacing = 20;
constexpr const wchar_t* kSwitchOn = L"SETVAR ZELPSDAUTOATTACH 1\n";

XoGePoint3d placeOf(int index) {
    // The integer division picks the row before the spacing is applied: index 250 is column 50 of
    // row 2, at (1000, 40).
    return {index % kPerRow * kSpacing, index / kPerRow * kSpacing, 0};
}

std::unique_ptr<ZelDbWall> wallAt(const XoGePoint3d& start) {
    auto wall = std::make_unique<ZelDbWall>();
    wall->setAxis(start, start + XoGeVector3d(10, 0, 0));
    return wall;
}

XoDbObjectId blockWith(const wchar_t* name, std::unique_ptr<XoDbEntity> entity) {
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId id, entityId;
    Zel::createBlock(name, xodbWorkingDatabase(), block, id);
    block->append(entity.get(), entityId);
    // Once appended, the entity belongs to the drawing, so the smart pointer lets go of it and it
    // is closed instead of deleted.
    entity.release()->close();
    block->close();
    return id;
}

class Bench {
public:
    explicit Bench(XoHostSession& session) : m_session(session) {
        session.newDocument();
        auto* const definition = new ZelDbPropertySetDef;
        // The set is meant for walls, and its one property numbers them. The names `Wall` and
        // `Number` come back in the attribute tag of `measureTags`, so they have to change
        // together.
        definition->setAppliesTo({L"ZelDbWall"}, false);
        definition->addProperty({.name = L"Number", .type = ZelPropertyType::AutoIncrement});
        ZelDbPropertySetDefDictionary(xodbWorkingDatabase()).add(L"Wall", definition, &m_definition);
        definition->close();
    }
    // Each measurement works in a drawing of its own, which closes here, so nothing carries over
    // to the next one.
    ~Bench() { m_session.closeDocument(xoapCurrentDocument()); }

    XoDbObjectId definition() const { return m_definition; }

    // Runs the typed input. It may name the command STEP, which calls `step`.
    void time(const char* what, const wchar_t* typed, const std::function<void()>& step = {}) {
        // STEP is defined anew for each measurement, before any input runs. Input typed earlier
        // may thus already name it. Without a `step` the function is empty, so only input that
        // leaves STEP out may go without one.
        m_session.defineCommand(L"STEP", 0, step);
        const auto start = std::chrono::steady_clock::now();
        m_session.type(typed);
        m_session.run();
        const std::chrono::duration<double, std::milli> elapsed = std::chrono::steady_clock::now() - start;
        std::printf("  %-28s %9.1f ms, %6zu sets\n", what, elapsed.count(),
                    Zel::propertySetsUsing(m_definition).size());
        m_session.output();
    }

private:
    XoHostSession& m_session;
    XoDbObjectId m_definition;
};

void measurePasses(XoHostSession& session, int count) {
    Bench bench(session);
    for (int i = 0; i < count; ++i)
        Zel::appendToCurrentSpace(wallAt(placeOf(i)));
    bench.time("forced pass", kSwitchOn);
    // The same input again, now that the first pass has been over all the walls: it shows what a
    // pass costs when the sets are already there.
    bench.time("second forced pass", kSwitchOn);
}

// Half of the places are insertions of one small block, and the other half lie in one insertion of a large block.
void measureNestedPlaces(XoHostSession& session, int count) {
    Bench bench(session);
    const XoDbObjectId block = blockWith(L"Wall", wallAt({}));
    const XoDbObjectId floor = blockWith(L"Floor", wallAt({}));
    // One wall is in the large block already, so one fewer is made here. For 2000 places, 999
    // walls join the first to make 1000, and the other 1000 places are insertions of the small
    // block.
    XoDbObjectIdArray walls(static_cast<size_t>(count / 2 - 1));
    for (XoDbObjectId& id : walls)
        Zel::appendToCurrentSpace(wallAt({}), &id);
    Zel::moveIntoBlock(walls, floor, XoGeMatrix3d::kIdentity);
    Zel::appendToCurrentSpace(std::make_unique<XoDbBlockReference>(XoGePoint3d(), floor));
    for (int i = 0; i < count / 2; ++i)
        Zel::appendToCurrentSpace(std::make_unique<XoDbBlockReference>(placeOf(i), block));
    bench.time("attaching at nested places", kSwitchOn);
    // The definition stops applying to walls, so the sets attached just before lose their objects.
    // The change is made inside a command so that the `U` below has one step to undo.
    bench.time("removing there", L"STEP\n", [&] {
        XoDbOpened<ZelDbPropertySetDef>(bench.definition(), XoDb::OpenMode::ForWrite)
            ->setAppliesTo({L"ZelDbSpace"}, false);
    });
    bench.time("undoing that", L"U\n");
}

void measureTags(XoHostSession& session, int count) {
    Bench bench(session);
    for (int i = 0; i < count; ++i)
        Zel::appendToCurrentSpace(wallAt(placeOf(i)));
    ZelUiPromptScheduleTagCreate prompt(nullptr);
    // The tag block holds a single attribute whose tag names the property set and its property,
    // `Wall:Number`, as the constructor of `Bench` defined them.
    prompt.tagDefinitionId = makeTagDefinition(
        blockWith(L"Tag", std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(), L"?", L"Wall:Number", L"")), L"Tag");
    prompt.editScheduleData = false;
    prompt.loadReferencedDefinitions();
    // The input is lined up in the order in which it is consumed: the zoom, then STEP, then the
    // window that answers its selection, and last the empty line from `time`, which ends the
    // selection. Nothing runs until `time` has defined STEP, so the zoom is part of the measured
    // time.
    session.type(L"ZOOM Extents\nSTEP\n");
    // The window leaves a margin around the grid. For 500 walls it reaches from (-20, -20) to
    // (2000, 120), while the last wall of a row ends at x = 1990 and the top row lies at y = 80.
    session.feed(XoEdInputToken::window({-kSpacing, -kSpacing}, {kPerRow * kSpacing, placeOf(count).y + kSpacing}));
    bench.time("Multiple on a quarter", L"\n", [&] { prompt.tagMultiple(); });
}

}  // namespace

int main(int argc, char** argv) {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    for (const int size : countsFrom(argc, argv, {2'000, 20'000})) {
        std::printf("%d walls\n", size);
        measurePasses(session, size);
        measureNestedPlaces(session, size);
        // This drawing gets a quarter of the walls, 500 of 2000, and the window selects every one
        // of them for a tag.
        measureTags(session, size / 4);
    }
}
