// The wizard that turns selected objects into the block of a tag, and the tool that says which tag to place.
#include "base/blocks/MvBlockDef.h"
#include "base/data/Access.h"
#include "base/properties/PropertySetDef.h"
#include "base/units/DwgSetup.h"
#include "base/units/Ucs.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/script/ScriptText.h"
#include "schedule/commands/AttributeFromText.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "system/files/Path.h"
#include "system/text/Format.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

// --- The wizard ---

constexpr const wchar_t *kName = L"name", *kPoint = L"point", *kShownProperties = L"properties", *kHeight = L"height";
// With a text height of 2, the centres of neighbouring lines are 3 units apart.
constexpr double kLineSpacing = 1.5;  // in text heights

using Attributes = std::vector<std::unique_ptr<XoDbAttributeDefinition>>;

// The drawing and all external references in it, whose objects can be tagged too.
std::vector<XoDbDatabase*> shownDrawings() {
    // The list is also the queue of the search: drawings found on the way are appended and then
    // searched themselves, which reaches nested references. The working drawing stays first, so
    // propertyNamed asks it first.
    std::vector<XoDbDatabase*> drawings{xodbWorkingDatabase()};
    // Goes by index because push_back may move the elements and would invalidate iterators. A
    // drawing that is already listed is not added again, which ends the loop even when drawings
    // refer to each other. References without a database are skipped.
    for (size_t i = 0; i < drawings.size(); ++i)
        for (const XoDbObjectId id : xodbReferenceBlocks(*drawings[i]))
            if (const XoDbOpened<XoDbBlockTableRecord> block(id);
                block && block->referenceDatabase() && !std::ranges::count(drawings, block->referenceDatabase()))
                drawings.push_back(block->referenceDatabase());
    return drawings;
}

// Refuses a name that is not of the form Definition:Property, or that no shown drawing has.
ZelPropertyName propertyNamed(const std::wstring& text, const ZelDialogForm& form) {
    // Returns the name as soon as one drawing has both the definition and the property. Without a
    // match it ends in a refusal and has no return there, so it relies on refuse not coming back.
    const std::optional<ZelPropertyName> name = ZelPropertyName::parse(text);
    if (!name || name->definition.isEmpty() || name->property.isEmpty())
        form.refuse(xoFormat(L"\"%s\" is not of the form Definition:Property.", text));
    // Remembers that some drawing has the definition, though without the property. The search goes
    // on, since another drawing may have a definition of the same name with that property; the
    // flag only chooses between the two messages at the end.
    bool isDefined = false;
    for (XoDbDatabase* const drawing : shownDrawings())
        if (const XoDbOpened<ZelDbPropertySetDef> definition(
                ZelDbPropertySetDefDictionary(drawing).idOf(name->definition.c_str()));
            definition) {
            isDefined = true;
            if (definition->property(name->property))
                return *name;
        }
    form.refuse(isDefined ? xoFormat(L"\"%s\" has no property \"%s\".", name->definition, name->property)
                          : xoFormat(L"There is no property set definition \"%s\".", name->definition));
}

// The properties are listed below one another, with the first centred on the block's origin.
Attributes attributesFor(const ZelDialogForm& form) {
    // A single text serves as the pattern for all attributes. It is moved down after each one, so
    // the order in the form is the order from top to bottom.
    Attributes attributes;
    XoDbMText text;
    text.setDatabaseDefaults(xodbWorkingDatabase());
    text.setAttachment(XoDbMText::kMiddleCenter);
    text.setContents(L"?");
    // Zero is refused as well as negative numbers: the height also sets the line spacing, and at 0
    // all lines would fall on one point.
    form.require(text.setTextHeight(form.real(kHeight, XoInit::NoZero | XoInit::NoNegative)), kHeight);
    for (const std::wstring& item : form.list(kShownProperties)) {
        const ZelPropertyName name = propertyNamed(item, form);
        attributes.push_back(attributeDefinitionFromMText(text, name.definition, name.property));
        // Moved only after the attribute has been made from it, so that the first stays at the
        // origin. With a height of 2 the lines are centred at y = 0, -3 and -6.
        text.setLocation(text.location() - XoGeVector3d::kYAxis * (text.textHeight() * kLineSpacing));
    }
    return attributes;
}

// Takes over the attributes. Those that are not appended, because the block could not be created
// or an earlier append failed, are deleted with the vector. The block is closed on each path, and
// the first error is returned.
ErrorStatus makeBlock(const std::wstring& name, Attributes attributes, XoDbObjectId& id) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    XoDbBlockTableRecord* block = nullptr;
    // The block gets a free name derived from the tag's name, so the two can differ. The caller
    // therefore has to go by the id.
    ErrorStatus status = Zel::createBlock(xodbFreeRecordName(*db, XoDbTable::Blocks, name).c_str(), db, block, id);
    // Once an attribute is appended it belongs to the database, so it is released and closed;
    // deleting it as well would destroy an object that the drawing owns. After an error the status
    // test skips the remaining attributes.
    for (std::unique_ptr<XoDbAttributeDefinition>& attribute : attributes)
        if (XoDbObjectId appended;
            status == ErrorStatus::Ok && (status = block->append(attribute.get(), appended)) == ErrorStatus::Ok)
            attribute.release()->close();
    if (block)
        block->close();
    return status;
}

// The selection is read before the dialog asks. All input is read before the block is created,
// including the properties, as attributesFor runs while the arguments of makeBlock are evaluated.
// A refused name, point, height or property thus leaves no block behind.
ErrorStatus defineTag(ZelUiWshtTagWizardParams& record, ZelDialogForm& form) {
    XoDbObjectIdArray linework;
    Zelu::getPickfirstIds(linework);
    form.setDefault(kName, record.proposedName);
    // This default depends on the scale of the drawing, so it is set here and not in the row
    // below.
    form.setDefault(kHeight, xoScriptNumber(Zel::tagScale(xodbWorkingDatabase(), Zel::kNoUnit)));
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    record.name = xoTrimmed(form.text(kName));
    // Checks the trimmed name, which is also the one that is recorded and from which the block's
    // name is made.
    if (const std::wstring reason = xodbWhyNoSymbolName(record.name); !reason.empty())
        form.refuse(reason);
    const XoGePoint3d point = form.point(kPoint);
    XoDbObjectId block;
    form.require(makeBlock(record.name, attributesFor(form), block));
    // Cleared before the objects move, so that the selection does not keep ids of objects that now
    // belong to a block.
    Zelu::setPickfirstIds({});
    form.require(Zel::moveIntoBlock(linework, block, Zel::placementTransform(point)));
    record.block = block;
    // The linework is placed by the world point, whereas the record takes the point in the user
    // coordinate system.
    record.point = Zel::wcsToUcs(point);
    return ErrorStatus::Ok;
}
const ZelDialogRow kWizard(L"ZelUiWshtTagWizard",
                           {{kName},
                            {kPoint, L"0,0", L"the insertion point of the tag"},
                            {kShownProperties, L"", L"Definition:Property,... to show at that point"},
                            {kHeight, L"", L"of their texts"}},
                           &defineTag);

// --- The tool ---

constexpr const wchar_t *kSymbol = L"symbol", *kLibrary = L"library", *kDataDrawing = L"dataDrawing", *kSets = L"sets",
                        *kLeader = L"leader", *kLeaderPoints = L"leaderPoints", *kDimstyle = L"dimstyle",
                        *kLayerKey = L"layerKey", *kScale = L"scale", *kConstrained = L"constrained",
                        *kRotates = L"rotates", *kEdit = L"edit";

// Copies the fields that need no drawing into the prompt. A field that is refused leaves the
// earlier ones set.
void readPlacement(const ZelDialogForm& form, ZelUiPromptScheduleTagCreate& prompt) {
    prompt.scale = XoGeScale3d(form.real(kScale, XoInit::NoZero | XoInit::NoNegative));
    prompt.layerKey = form.text(kLayerKey);
    prompt.constrained = form.flag(kConstrained);
    // The form asks the opposite question: "rotates" with its default no gives a fixed rotation.
    prompt.fixedRotation = !form.flag(kRotates);
    prompt.editScheduleData = form.flag(kEdit);
    // The place of the word in this list becomes the leader type, so none is 0, straight 1 and
    // spline 2. Reordering the words would change the meaning of what is typed.
    prompt.leaderType = static_cast<int32_t>(form.choice(kLeader, {L"none", L"straight", L"spline"}));
    prompt.maxLeaderPoints = form.integer(kLeaderPoints, XoInit::NoNegative);
    // 0 stands for any number of points and switches the limit off; 4 switches it on with at most
    // 4 points.
    prompt.limitLeaderPoints = prompt.maxLeaderPoints > 0;
    prompt.setDimstyleName(form.text(kDimstyle), true);
}

// A tool without a symbol only attaches property sets.
ErrorStatus askForTool(ZelToolScheduleTagGetValueParams& record, ZelDialogForm& form) {
    form.setDefault(kEdit, readDisplayEditScheduleDataDialog() ? L"yes" : L"no");
    ZelDbMvBlockDefDictionary tags(xodbWorkingDatabase());
    zelListDefinitions(tags, form, {}, L"Multi-view block definitions");
    // Without a symbol and without sets the tool would have nothing to do, so this counts as
    // cancelling.
    if (!form.ask() || !(form.has(kSymbol) || form.has(kSets)))
        return ErrorStatus::RefusedByUser;
    ZelUiPromptScheduleTagCreate& prompt = *record.prompt;
    // One library drawing serves for both the symbol and the dimension style. It has to be in the
    // prompt before the symbol is set, because setSymbolName gets only a name and a flag.
    prompt.symbolLibraryDrawing = prompt.toolDimstyleDrawing = XoPath::typed(form.text(kLibrary), {L".dwg"});
    prompt.propertyDataDrawing = XoPath::typed(form.text(kDataDrawing), {L".dwg"});
    readPlacement(form, prompt);
    prompt.toolWantsSelection = !form.has(kSymbol);
    // Filled before the import below, which takes no arguments and can learn the names only from
    // the prompt.
    for (const std::wstring& name : form.list(kSets))
        prompt.propertySetDefNames.append(name);
    if (form.has(kSymbol) && !prompt.setSymbolName(form.text(kSymbol), true))
        return ErrorStatus::KeyNotFound;
    // With sets named in the form, the missing ones among them are imported; otherwise the
    // definitions that the tag refers to are loaded.
    if (!(form.has(kSets) ? prompt.importMissingDefinitions() : prompt.loadReferencedDefinitions()))
        form.refuse(L"The property set definitions cannot be imported.");
    // A successful import does not settle that each typed name exists, so each one is looked up in
    // the working drawing afterwards.
    for (const std::wstring& name : form.list(kSets))
        if (!ZelDbPropertySetDefDictionary(xodbWorkingDatabase()).has(name.c_str()))
            form.refuse(xoFormat(L"There is no property set definition \"%s\".", name));
    return ErrorStatus::Ok;
}
// The default of the last field comes from the stored setting, which askForTool reads before it
// asks.
const ZelDialogRow kTool(L"ZelToolScheduleTagGetValue",
                         {{kSymbol, L"", L"the name of the tag definition"},
                          {kSets, L"", L"the property sets to attach; by default those that the tag shows"},
                          {kLibrary, L"", L"a drawing with the tag definition and the dimension style"},
                          {kDataDrawing, L"", L"a drawing with the property set definitions"},
                          {kLeader, L"none", L"none, straight or spline"},
                          {kLeaderPoints, L"0", L"the most points of a leader; 0 for any number"},
                          {kDimstyle, L"Current"},
                          {kLayerKey},
                          {kScale, L"1"},
                          {kConstrained, L"no", L"yes or no: the tag moves with its object"},
                          {kRotates, L"no", L"yes or no: a constrained tag turns with its object"},
                          {kEdit, L"", L"yes or no: shows the worksheet after tagging"}},
                         &askForTool);

}  // namespace
