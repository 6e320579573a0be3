// Walls, dialog answers and tags for the tests of this folder.
#pragma once

#include <fstream>

#include "base/blocks/MvBlockRef.h"
#include "base/entity/Prisms.h"
#include "base/properties/Tags.h"
#include "host/db/entities/Leader.h"
#include "host/db/entities/Lines.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/script/ScriptText.h"
#include "schedule/commands/TagCommands.h"
#include "system/ui/UiScript.h"
#include "tests/support/PropertyDataTest.h"

// Results are read back as text, so one comparison covers the number, order, place and value of
// the tags at once. `type`, `click` and `select` wait in a queue until `run` plays it, so a test
// must queue them in the order in which the command asks.
class ScheduleTest : public PropertyDataTest {
protected:
    using Fields = decltype(XoUiAnswer::fields);

    // The wall is 1 wide and 3 high around its axis, so one from (0,0) to (10,0) has an edge at y
    // = 0.5, where the tests pick it.
    XoDbObjectId addWall(const XoGePoint3d& start, const XoGePoint3d& end, XoDbObjectId block = {}) {
        auto* const wall = new ZelDbWall;
        wall->setSize(1, 1, 3);
        wall->setAxis(start, end);
        return add(wall, block);
    }
    // W1 along X, W2 along Y, and a shorter W3, all one wide. The view is zoomed to them.
    void addThreeWalls() {
        w1 = addWall({0, 0, 0}, {10, 0, 0});
        w2 = addWall({20, 0, 0}, {20, 10, 0});
        w3 = addWall({0, 20, 0}, {6, 20, 0});
        zoomIn();
    }
    void zoomIn() { run(L"ZOOM W -10,-10 90,70\n"); }
    void hardwire() { run(L"ZelPropertyData Hardwire\n\n"); }

    // A drawing with one wall from (0,0) to (10,0), which `fill` may add to.
    std::wstring saveFloor(const std::function<void(XoDbDatabase&, XoDbObjectId wall)>& fill = {}) {
        return saveDrawing(L"floor.dwg", [&](XoDbDatabase& floor) {
            const XoDbObjectId wall = addWall({0, 0, 0}, {10, 0, 0}, floor.modelSpaceId());
            // `fill` may be empty, and calling an empty `std::function` would throw. The wall is
            // already in by then, so it stays the first entity, which `savedValue` reads.
            if (fill)
                fill(floor, wall);
        });
    }
    // Reads from the disk into a database of its own, so the result tells what was saved and not
    // what an attached reference holds in memory. The drawing needs at least one entity.
    static std::wstring savedValue(const std::wstring& path, const wchar_t* name) {
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(drawing.readDwgFile(path.c_str()), ErrorStatus::Ok);
        return valueOf(entitiesIn(drawing.modelSpaceId())[0], name);
    }
    static std::string bytesOf(const std::wstring& path) {
        std::ifstream file(xoToUtf8(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    static void answer(const wchar_t* dialog, Fields fields = {}, int32_t button = 1) {
        XoUiScript::instance().expect(dialog, L"", {.button = button, .fields = std::move(fields)});
    }
    // These queue input; `run` follows.
    void type(std::wstring_view text) { session().type(text); }
    void click(double x, double y) { session().feed(XoEdInputToken::click(XoGePoint3d(x, y, 0))); }
    void select(const XoDbObjectIdArray& ids) { session().feed(XoEdInputToken::select(ids)); }

    // The tag definition "Tag": a square around the origin with sides of 1, and a small attribute inside it.
    XoDbObjectId defineTag(const wchar_t* property = L"Hardwired:Integer") {
        const XoDbObjectId block = newBlock(L"TagBlock");
        const XoGePoint3d corners[] = {{-0.5, -0.5, 0}, {0.5, -0.5, 0}, {0.5, 0.5, 0}, {-0.5, 0.5, 0}};
        // The modulo closes the square: the fourth line runs from corner 3 back to corner 0. The
        // attribute follows the lines, and tests find it as the last entity of the block.
        for (size_t i = 0; i < 4; ++i)
            add(new XoDbLine(corners[i], corners[(i + 1) % 4]), block);
        const XoDbObjectId attribute = add(new XoDbAttributeDefinition({-0.3, 0, 0}, L"-", property, L""), block);
        // Text this small stays within the square with the short values of these tests, so the
        // extents of a tag measure the side of the square.
        Opened<XoDbText>(attribute, kWrite)->setHeight(0.02);
        return makeTagDefinition(block, L"Tag");
    }
    template <class Entity>
    XoDbObjectIdArray all() {
        // The comparison is with the exact class, so objects of a derived class are left out.
        XoDbObjectIdArray ids = entitiesIn(currentSpaceId());
        std::erase_if(ids, [](XoDbObjectId id) { return id.runtimeClass() != Entity::desc(); });
        return ids;
    }
    static std::wstring pointText(const XoGePoint3d& point) {
        return xoScriptNumber(point.x) + L"," + xoScriptNumber(point.y);
    }
    // The tags of the current space: "7,3=234 17,5<90=234", with the rotation in degrees unless it is 0.
    std::wstring tags() {
        std::wstring text;
        for (const XoDbObjectId id : all<ZelDbMvBlockRef>()) {
            const Opened<ZelDbMvBlockRef> tag(id);
            const std::wstring angle = xoScriptAngle(tag->rotation());
            text += L" " + pointText(tag->location()) + (angle == L"0" ? L"" : L"<" + angle);
            tag->forEachAttribute([&](const XoDbAttribute& attribute) { text += L"=" + attribute.textString(); });
        }
        return xoTrimmed(text);
    }
    // The leaders of the current space: "5,0.5>5,4.5 20,5>16,5".
    std::wstring leaders() {
        std::wstring text;
        for (const XoDbObjectId id : all<XoDbLeader>()) {
            const Opened<XoDbLeader> leader(id);
            // The first vertex is recognised by its address, so the loop variable has to stay a
            // reference. The address of a copy would not match, and no space would separate the
            // leaders.
            for (const XoGePoint3d& vertex : leader->vertices())
                text += (&vertex == leader->vertices().data() ? L" " : L">") + pointText(vertex);
        }
        return xoTrimmed(text);
    }

    XoDbObjectId w1, w2, w3;
};

inline testing::AssertionResult contains(const std::wstring& text, const std::wstring& part) {
    if (text.find(part) != std::wstring::npos)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << '"' << xoToUtf8(part) << "\" is not in:" << xoToUtf8(text);
}
