// The directives that make building elements, which no command of this module does.
#include "base/entity/Prisms.h"
#include "host/ed/script/ScriptEntries.h"

using Volo::ErrorStatus;

namespace {

constexpr double kDefaultWidth = 1, kDefaultHeight = 3;

// The optional arguments are positional: "wall 0,0 5,0 2" has three, so index 2 gives a width of 2
// and index 3 falls back to the height of 3.
double optionalReal(const XoScriptArguments& arguments, size_t index, double byDefault) {
    return index < arguments.count() ? arguments.real(index) : byDefault;
}

void addWall(const XoScriptArguments& arguments) {
    auto wall = std::make_unique<ZelDbWall>();
    if (wall->setSize(1, optionalReal(arguments, 2, kDefaultWidth), optionalReal(arguments, 3, kDefaultHeight)) !=
        ErrorStatus::Ok)
        throw XoScriptError{L"the width and the height must be above 0"};
    // Size and axis are both checked before the drawing is touched, so a refused directive throws
    // without changing it and the unique_ptr frees the wall.
    if (wall->setAxis(arguments.point(0), arguments.point(1)) != ErrorStatus::Ok)
        throw XoScriptError{L"the start and the end must differ"};
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        // This must come before the move below, which leaves `wall` empty.
        wall->initFromDatabase(&drawing);
        xoScriptAppend(std::move(wall));
    });
}
const XoScriptDirective kWall(L"wall START END [WIDTH [HEIGHT]]",
                              L"Makes a straight wall, by default 1 wide and 3 high.", &addWall);

}  // namespace
