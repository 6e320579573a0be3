// Limits a recursive walk through the blocks inside blocks, such as drawing or exploding a reference. A damaged or
// planted drawing can nest blocks so deeply that the walk would exhaust the stack. It can also multiply them, by
// showing each block several times in the next one, so that the walk would never end.
//
//   XoDbBlockWalk walk(block);
//   for (const XoDbObjectId id : block.entityIds())
//       if (walk.goesOn())
//           visit(id);  // can begin a walk through a nested block
#pragma once

#include <cstddef>
#include <functional>

#include "host/db/ObjectId.h"

class XoDbBlockWalk {
public:
    struct Limits {
        size_t levels = 1000;
        size_t entities = 1'000'000;  // of all levels together
    };
    static Limits limits;

    // A walk that begins while another one is at work is inside it. The entities of a layout's block are not limited,
    // only those in the blocks that they show.
    // `consequence` ends the message "<why the walk was cut short>, so ...".
    explicit XoDbBlockWalk(XoDbObjectId block, const wchar_t* consequence = L"some objects are not shown");
    ~XoDbBlockWalk();  // The outermost walk reports a failure if it was cut short.
    XoDbBlockWalk(const XoDbBlockWalk&) = delete;
    XoDbBlockWalk& operator=(const XoDbBlockWalk&) = delete;

    // Call this before each entity. Returns false if the rest of the innermost block must be left out. An entity that
    // takes much longer to visit than to draw can count as several.
    static bool goesOn(size_t entities = 1);

    // Returns how many walks were cut short so far. The difference shows whether a result is complete.
    static int cutShort();

    // The function returns whether the user has pressed Esc or Ctrl-C since the last prompt. Walks through many
    // entities call it now and then.
    using BreakTest = std::function<bool()>;
    static void setBreakTest(BreakTest test);
    static bool isCancelled();

private:
    const bool m_isNested;
    const XoDbObjectId m_block;
    const wchar_t* m_consequence;
};
