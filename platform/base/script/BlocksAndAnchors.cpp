// The lines of "%show object" for anchored objects, building elements and multi-view blocks.
#include "base/anchors/Anchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/entity/Prisms.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/text/Format.h"

namespace {

// An entity without an anchor still gets the line, with the value "none", so the output shows that
// the anchor was looked for.
void describeAnchor(const ZelDbAnchorableEntity& entity, XoScriptLines& lines) {
    const ZelOpenedAnchor anchor(entity);
    xoScriptSetLine(lines, L"anchor", anchor ? anchor->describe() : ZelRmCString(L"none"));
}

void describeBox(const ZelDbAxialBox& box, XoScriptLines& lines) {
    xoScriptSetLine(lines, L"size", xoScriptVector(box.anchoredExtents().size()));
}

void describeSpace(const ZelDbSpace& space, XoScriptLines& lines) {
    xoScriptSetLine(lines, L"height", xoScriptNumber(space.height()));
}

// The place is the alignment point for a text with its own alignment, and the position otherwise.
// It is converted with toWorld, while the rotation is printed just as the text holds it. Text of
// several lines also gets its width at the end.
std::wstring attributeLine(const XoDbAttribute& text, const XoGeMatrix3d& toWorld) {
    const XoGePoint3d place = toWorld * (text.isDefaultAlignment() ? text.position() : text.alignmentPoint());
    const std::wstring line = xoFormat(L"attribute %s \"%s\" at %s, rotation %s", text.tag(), text.textString(),
                                       xoScriptPoint(place), xoScriptAngle(text.rotation()));
    return text.isMultiLine() ? line + L", width " + xoScriptNumber(text.multiLineWidth()) : line;
}

// Every view block line is followed at once by the lines of its attributes. This order is the only
// thing in the output that ties an attribute to its view block, so keep the two loops nested.
void describeReference(const ZelDbMvBlockRef& reference, XoScriptLines& lines) {
    const XoGeScale3d& scale = reference.blockRefScale();
    xoScriptSetLine(lines, L"scale", xoScriptVector({scale.sx, scale.sy, scale.sz}));
    for (const ZelViewBlockRef& viewBlock : reference.viewBlockRefs()) {
        lines.push_back(xoFormat(L"view block %s, offset %s", xoScriptName(viewBlock.blockId),
                                 xoScriptVector(reference.viewBlockOffset(viewBlock.blockId))));
        for (const ZelMvBlockAttribute& attribute : viewBlock.attributes)
            lines.push_back(attributeLine(*attribute.text, reference.viewBlockToWorld(viewBlock.blockId)));
    }
}

void describeDefinition(const ZelDbMvBlockDef& definition, XoScriptLines& lines) {
    // Indexed by the number of the direction, so the order must match ZelViewBlock::Direction and
    // there must be a name for each number below kDirectionCount. A new direction needs its name
    // here, or the loop below reads past the end.
    constexpr const wchar_t* kNames[] = {L"top", L"bottom", L"front", L"back", L"left", L"right", L"other"};
    for (const ZelViewBlockSet& set : definition.viewBlockSets()) {
        for (const ZelViewBlock& viewBlock : set.viewBlocks) {
            std::wstring line =
                xoFormat(L"%s shows %s from", xoScriptName(set.representationId), xoScriptName(viewBlock.blockId));
            // A view block that applies to directions 0 and 2 ends with "from top front". One that
            // applies to no direction still gets its line, which then ends with "from".
            for (int direction = 0; direction < ZelViewBlock::kDirectionCount; ++direction)
                if (viewBlock.appliesTo(static_cast<ZelViewBlock::Direction>(direction)))
                    line += std::wstring(L" ") + kNames[direction];
            lines.push_back(line);
        }
    }
}

// Each text tells the user which lines the function beside it writes. Nothing checks that the two
// agree, so change them together.
const XoScriptObjectLines kBlockAndAnchorLines[] = {
    {L"objects that can be anchored: anchor", &describeAnchor},
    {L"walls and members: size", &describeBox},
    {L"spaces: height", &describeSpace},
    {L"multi-view blocks: scale, view blocks with offsets, attributes", &describeReference},
    {L"multi-view block definitions: view blocks and their directions", &describeDefinition},
};

}  // namespace
