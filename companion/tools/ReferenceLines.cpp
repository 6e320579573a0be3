// What "%show" prints about entity references, wall connections and the parts picked for a constraint.
#include "base/entity/EntRef.h"
#include "base/entity/Prisms.h"
#include "base/relations/ConnectionGraph.h"
#include "host/ed/script/ScriptEntries.h"
#include "tools/constraints/ConstraintAddingContext.h"

namespace {

void describeReference(const ZelDbEntRef& reference, XoScriptLines& lines) {
    const XoDbObjectId source = reference.entityId();
    // A null id, an erased source and a source without a class all count as no source. The last
    // test also protects the call of name() in the next statement, which needs a class.
    const bool hasSource = !source.isNull() && !source.isErased() && source.runtimeClass();
    lines.push_back(hasSource ? L"shows " + std::wstring(source.runtimeClass()->name()) + L" " + xoScriptHandle(source)
                              : L"shows nothing");
}
const XoScriptObjectLines kReferences(L"entity references: the entity that is shown", &describeReference);

void describeConnections(const ZelDbWall& wall, XoScriptLines& lines) {
    // A database without a connection graph prints nothing, just like a wall that meets no other.
    if (ZelConnectionGraph* const graph = ZelConnectionGraph::of(wall.database()))
        for (const XoDbObjectId other : graph->connectedTo(wall.id()))
            lines.push_back(L"meets wall " + xoScriptHandle(other));
}
const XoScriptObjectLines kConnections(L"walls: the walls that their ends meet", &describeConnections);

// Describes no object of the drawing, unlike the functions above: it reads the one shared
// constraint context, so it prints what that holds at the moment of the call.
void listPickedParts(const XoScriptArguments&, XoScriptLines& lines) {
    XoArray<XoDbFullSubentPath> paths;
    if (!ZelConstraintAddingContext::instance().getSubentPaths(paths))
        lines.push_back(L"no parts");
    // Every part that isn't a vertex is called an edge. The depth is the number of ids in the
    // path, so a path with a single id prints "at depth 1".
    for (const XoDbFullSubentPath& path : paths)
        lines.push_back((path.subentId.type == XoDbSubentId::kVertex ? L"point " : L"edge ") +
                        std::to_wstring(path.subentId.index) + L" at depth " + std::to_wstring(path.objectIds.size()));
}
const XoScriptSubject kPickedParts(L"constraint", L"The parts that the last constraint command picked.",
                                   &listPickedParts);

}  // namespace
