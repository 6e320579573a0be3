// The directive that makes attribute definitions, which no command of the host does.
#include "base/units/Ucs.h"
#include "host/db/entities/Attribute.h"
#include "host/ed/script/ScriptEntries.h"

namespace {

// Everything that can be refused is checked before the drawing is changed; until then the
// definition belongs to this function and is deleted if a step fails.
void addAttributeDefinition(const XoScriptArguments& arguments) {
    const wchar_t* const tag = arguments.word(0).c_str();
    auto definition = std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(), arguments.word(2).c_str(), tag, tag);
    // The width is the optional fourth argument, and its presence alone selects several lines.
    if (arguments.count() > 3) {
        xoScriptRequire(definition->setMultiLineWidth(arguments.real(3)));
        definition->setMultiLine(true);
        definition->setVerticalMode(XoDbText::kTop);
    }
    // The definition was made at the origin, so this transform alone brings it to the given point.
    xoScriptRequire(definition->transformBy(Zel::placementTransform(arguments.point(1)).inverse()));
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        // Must come before the append, which takes the definition away.
        definition->setDatabaseDefaults(&drawing);
        xoScriptAppend(std::move(definition));
    });
}
const XoScriptDirective kAttribute(L"attribute TAG POINT TEXT [WIDTH]",
                                   L"Makes an attribute definition for %block; with a width, one of several lines.",
                                   &addAttributeDefinition);

}  // namespace
