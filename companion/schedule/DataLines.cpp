/*
 * Prints property sets as script lines, either for a single object or for all that a block
 * contains. For one object the schedule helper locates the sets; a block is walked as a tree,
 * whose nodes carry the sets located for them. Both ways end in the same function, which prints a
 * line for each set with its name, level and values, and the walk only puts the path and the class
 * in front. The last function words the complaint about a text that does not fit the type of a
 * property.
 */
#include "companion/schedule/DataLines.h"

#include "base/data/Access.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "companion/dialogs/TypedValues.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockWalk.h"
#include "host/ed/script/ScriptEntries.h"
#include "schedule/modelview/ModelViewTree.h"
#include "system/text/Format.h"

namespace {

// Returns nothing for a set whose definition hides its values.
std::optional<std::wstring> valuesText(XoDbObjectId setId) {
    const XoDbOpened<ZelDbPropertySet> set(setId);
    // A set that did not open leads to a null id, so the test of the definition also protects the
    // use of the set below.
    const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId());
    if (!definition || !definition->showsValues())
        return std::nullopt;
    std::wstring text;
    // A property whose value cannot be read is left out. The comma depends on the text so far and
    // not on the position, so two readable values give "A=1, B=2" even if one before them was
    // skipped.
    for (const ZelPropertyDef& property : definition->properties())
        if (ZelVariant value; set->getAt(property.id, value) == Volo::ErrorStatus::Ok)
            text += xoFormat(L"%s%s=%s", text.empty() ? L"" : L", ", property.name, Zel::propertyValueText(value));
    return text;
}

// A set that hides its values gets no line at all, whereas a set that shows them but has none to
// read still gets a line with nothing after the colon.
void describe(const ZelLocatedPropertySetMap& located, const std::wstring& start, XoScriptLines& lines) {
    for (const auto& [name, record] : located)
        for (const ZelLocatedPropertySets::Found& found : record.sets)
            if (const std::optional<std::wstring> values = valuesText(found.set))
                lines.push_back(xoFormat(L"%sset %s level %d: %s", start, name, found.level, *values));
}

void describeChildren(ZelBldgModelViewNodeContainer& parent, XoDbObjectIdArray& path, XoScriptLines& lines) {
    using Sets = ZelBldgModelViewNodeDataPropSets;
    // A node for a block reference leads to the block that it inserts. The root is the block
    // itself and does not open as a reference, so its own id is used.
    const XoDbOpened<XoDbBlockReference> reference(parent.objectId());
    const XoDbBlockWalk walk(reference ? reference->blockTableRecord() : parent.objectId());
    for (const std::unique_ptr<ZelBldgModelViewNode>& child : parent.children()) {
        // Leaving here keeps the path in order, since each child has already taken its id off
        // again.
        if (!walk.goesOn())
            return;
        if (path.contains(child->objectId()))
            continue;  // a damaged block holds itself
        // The id stays on the path while the child and everything below it are described, so that
        // deeper lines show the whole way to them. The removal at the end of the loop must match
        // it.
        path.append(child->objectId());
        if (const auto* const sets = xoCast<Sets>(child->getData(Sets::desc())); sets && sets->hasPropertySets())
            describe(sets->locatedMap(), xoFormat(L"%s %s ", Zel::pathText(path), child->objectClass()->name()), lines);
        // Only containers have children to descend into.
        if (auto* const container = dynamic_cast<ZelBldgModelViewNodeContainer*>(child.get()))
            describeChildren(*container, path, lines);
        path.pop_back();
    }
}

void describeObject(const XoDbObject& object, XoScriptLines& lines) {
    // The empty path means that the object is looked at directly and not through a reference.
    zelDescribePropertySets({object.id(), {}}, lines);
}
const XoScriptObjectLines kSetLines(L"property sets", &describeObject);

void describeModel(const XoScriptArguments&, XoScriptLines& lines) {
    zelDescribeBlockData(xoScriptDrawing().modelSpaceId(), lines);
}
const XoScriptSubject kData(L"data",
                            L"The property sets in model space, also inside blocks and references, with their levels.",
                            &describeModel);

}  // namespace

void zelDescribePropertySets(const ZelObjectEntry& object, XoScriptLines& lines) {
    ZelLocatedPropertySetMap located;
    ZelScheduleDataUtils::locatePropertySets(object.id, object.path, located);
    describe(located, {}, lines);
}

void zelDescribeBlockData(XoDbObjectId block, XoScriptLines& lines) {
    ZelBldgModelViewTree tree;
    // The tree is told which data its nodes are to carry before it gets its root, since
    // describeChildren() asks the nodes for this class.
    tree.addNodeDataClass(ZelBldgModelViewNodeDataPropSets::desc());
    tree.setRoot(std::make_unique<ZelBldgModelViewNodeContainer>(nullptr, block));
    XoDbObjectIdArray path;
    // The cast holds because the root was made as a container just above.
    describeChildren(static_cast<ZelBldgModelViewNodeContainer&>(*tree.root()), path, lines);
}

std::wstring zelPropertyComplaint(ZelPropertyType type) {
    switch (type) {
        case ZelPropertyType::TrueFalse:
            return ZelTyped::complaint(std::vector<std::wstring>{L"True", L"False"});
        case ZelPropertyType::Real:
            return ZelTyped::complaint(XoPropertyKind::Number);
        default:  // every text is a value of the remaining types
            return ZelTyped::complaint(XoPropertyKind::Count);
    }
}
