// Finds or imports what a tag is made from, and works out which objects it can tag.
#include "base/app/ClassGroups.h"
#include "base/blocks/MvBlockDef.h"
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "base/session/RecordImport.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "schedule/tags/Leaders.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagTexts.h"
#include "system/files/Path.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/styles/StyleRegister.h"
#include "util/text/CoreTexts.h"

using namespace ZelTag;
using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

namespace {

// Imports the record that `find` returns for the drawing in that file, if it returns one.
void importFromFile(const ZelRmCString& file, Text unreadableMessage,
                    const std::function<XoDbObjectId(XoDbDatabase*)>& find) {
    // No file is a normal case: the caller looks the record up in the drawing afterwards and
    // notices that it is missing.
    if (file.isEmpty())
        return;
    // The database starts without default contents because reading the file fills it. It must
    // outlive the import below, since the record belongs to it.
    XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
    if (const ErrorStatus status = source.readDwgFile(file.c_str()); status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        Zel::showFailure(zelText(unreadableMessage));
    } else if (const XoDbObjectId record = find(&source); !record.isNull()) {
        zelBaseReportStatus(Zel::importRecords({record}, xodbWorkingDatabase()));
    }
}

// Crosses off every spelling of the class name, without regard to case, and tells whether there
// was one. A null class matches nothing, so callers can pass a lookup result directly.
bool removeName(ZelRmCStringArray& names, const XoRxClass* named) {
    return named &&
           std::erase_if(names, [&](const ZelRmCString& name) { return name.equalsNoCase(named->name()); }) > 0;
}

// Returns the class of the style that a new entity of that class has in the working drawing.
const XoRxClass* defaultStyleClassOf(const XoRxClass& entityClass) {
    // The class of the style cannot be read from the entity class, so a sample entity is created
    // and asked for it. It is never added to a drawing, and the unique_ptr deletes it.
    const std::unique_ptr<XoRxObject> made(entityClass.isDerivedFrom(ZelDbEntity::desc()) ? entityClass.create()
                                                                                          : nullptr);
    auto* const entity = xoCast<ZelDbEntity>(made.get());
    if (!entity)
        return nullptr;
    // Gives the sample its style. Without a database there would be no style id to ask for its
    // class.
    entity->setDatabaseDefaults(xodbWorkingDatabase());
    return entity->styleId().runtimeClass();
}

// Returns no names for a definition that applies to everything.
ZelRmCStringArray entityClassesOf(const ZelDbPropertySetDef& definition) {
    if (definition.appliesToAll())
        return {};
    ZelRmCStringArray mapped;
    // A style-based definition names style classes, but the user picks objects, so the names are
    // translated. If only some of them can be, the original names are returned and not a partial
    // list.
    const bool isMapped =
        definition.isStyleBased() && Prompt::mapStyleClassesToObjectClasses(definition.appliesTo(), mapped);
    return isMapped ? mapped : definition.appliesTo();
}

}  // namespace

// --- The tag definition ---

bool Prompt::promptSymbol() {
    // Cleared first, so that after a cancelled prompt no earlier definition is used by mistake.
    // placeTag refuses to run without one.
    tagDefinitionId = {};
    ZelUiPrStringDef prompt(zelText(AskSymbol), symbolName, true);
    return prompt.go() == PromptResult::Value && setSymbolName(prompt.value(), true);
}

// A definition in the drawing takes precedence over one of the same name in the library. With
// messages on, an unknown name leaves `symbolName` as it was; with messages off the name is kept
// even if nothing was found, and is the default of the next prompt.
bool Prompt::setSymbolName(const ZelRmCString& name, bool showMessages) {
    const bool isFound = findSymbolInDrawing(name) || importSymbolFromLibrary(name);
    if (!isFound && showMessages)
        Zel::showFailure(zelText(SymbolNotFound));
    else
        symbolName = name;
    return isFound;
}

// Sets `tagDefinitionId` as well, which is how both the drawing search and the library import
// deliver their result.
bool Prompt::findSymbolInDrawing(const ZelRmCString& name) {
    return ZelDbMvBlockDefDictionary(xodbWorkingDatabase()).idOf(name.c_str(), tagDefinitionId) == ErrorStatus::Ok;
}

bool Prompt::importSymbolFromLibrary(const ZelRmCString& name) {
    importFromFile(symbolLibraryDrawing, LibraryUnreadable,
                   [&](XoDbDatabase* library) { return ZelDbMvBlockDefDictionary(library).idOf(name.c_str()); });
    // The name is looked up again because the id from the library belongs to another database.
    // This also shows whether the import worked.
    if (symbolLibraryDrawing.isEmpty() || !findSymbolInDrawing(name))
        return false;
    // From now on, its tags have the size of library tags, also in runs that name no library.
    if (const XoDbOpened<ZelDbMvBlockDef> definition(tagDefinitionId, XoDb::OpenMode::ForWrite); definition)
        definition->setUnitLength(definition->unitLength());
    return true;
}

// --- The dimension style ---

bool Prompt::promptDimstyle() {
    const std::optional<ZelRmCString> name = askDimstyleName(dimstyleName);
    return name && setDimstyleName(*name, true);
}

bool Prompt::setDimstyleName(const ZelRmCString& name, bool showMessages) {
    // An empty name from a tool, the name of the current style and "_CURRENT" in any case all mean
    // the current style, so no file is searched for them.
    if ((runByTool && name.isEmpty()) || namesCurrentDimstyle(name) || name.equalsNoCase(L"_CURRENT"))
        return useCurrentDimstyle();
    dimstyleName = name;
    if (findDimstyle())
        return true;
    // The message has to come before the fallback, which overwrites the name that was not found.
    if (showMessages)
        zelPrintFailure(DimstyleNotFound, dimstyleName);
    return useCurrentDimstyle();
}

bool Prompt::useCurrentDimstyle() {
    return currentLeaderDimstyle(dimstyleName);
}

bool Prompt::findDimstyle() {
    // One lookup serves both the working drawing and the file, because importFromFile calls it
    // with the database that it has read.
    const auto findIn = [this](XoDbDatabase* db) { return dimstyleIdOf(dimstyleName, db); };
    if (findIn(xodbWorkingDatabase()).isNull())
        importFromFile(runByTool ? toolDimstyleDrawing : symbolLibraryDrawing,
                       runByTool ? DimstyleDrawingUnreadable : LibraryUnreadable, findIn);
    // Looked up again after a possible import. The id is null if neither the drawing nor the file
    // has the style, so it never keeps the value of an earlier run.
    dimstyleId = findIn(xodbWorkingDatabase());
    return !dimstyleId.isNull();
}

// --- The property set definitions ---

int Prompt::promptPropertyDataDrawing() {
    ZelUiPrStringDef prompt(zelText(AskDataDrawing), propertyDataDrawing, true);
    if (const int result = prompt.go(); result != PromptResult::Value)
        return result;
    const ZelRmCString name = XoPath::typed(prompt.value(), {L".dwg"});
    // The first file found wins: the search folder, then its parent, then the name on its own,
    // which the host looks for along its search path.
    for (const std::wstring& candidate : {searchFolder + name, searchFolder + L"..\\" + name, std::wstring(name)})
        if (const ZelRmCString path(xoapFindFile(candidate)); !path.isEmpty()) {
            propertyDataDrawing = path;
            return PromptResult::Value;
        }
    // Differs from the result of a cancellation, so the caller can tell an unknown file from a
    // user who wants to stop. The earlier drawing stays set.
    zelPrintFailure(DrawingNotFound, name);
    return PromptResult::Empty;
}

bool Prompt::loadReferencedDefinitions() {
    // Without a tag there are no references to load, which is no failure.
    if (tagDefinitionId.isNull())
        return true;
    propertySetDefNames = ZelScheduleDataUtils::getPropertySetDefsReferencedByTag(tagDefinitionId);
    return importMissingDefinitions();
}

bool Prompt::importMissingDefinitions() const {
    using namespace ZelScheduleDataUtils;
    // Only definitions that the drawing lacks are fetched, so its own versions stay as they are.
    // Without a data drawing nothing is imported and the call succeeds, even if some are missing.
    const ZelRmCStringArray missing = getPropertySetDefsToImport(xodbWorkingDatabase(), propertySetDefNames);
    return propertyDataDrawing.isEmpty() ||
           importPropertySetDefs(propertyDataDrawing, xodbWorkingDatabase(), missing) == ErrorStatus::Ok;
}

bool findPropertySetDef(XoDbDatabase* db, const ZelRmCString& name, XoDbObjectId& id) {
    return ZelScheduleDataUtils::getPropSetDefId(db, name, id) == ErrorStatus::Ok;
}

bool getPropertySetDefClasses(XoDbDatabase* db, const ZelRmCString& name, XoArray<XoRxClass*>& classes) {
    // If the drawing has no such definition, `classes` keeps its contents and the result is false.
    const XoDbOpened<ZelDbPropertySetDef> definition(ZelDbPropertySetDefDictionary(db).idOf(name.c_str()));
    if (definition)
        classes = classesFromNames(definition->appliesTo());
    return static_cast<bool>(definition);
}

// --- The objects that can be tagged ---

bool Prompt::makeObjectPrompt(std::unique_ptr<ZelUiPrNestedEntity>& prompt, const ZelRmCString& message,
                              const ZelRmCString& keywords) {
    ZelDbPropertySetDefDictionary definitions(xodbWorkingDatabase());
    if (!definitions.open())
        return false;
    prompt = std::make_unique<ZelUiPrNestedEntity>(message, keywords);
    prompt->setThroughViewports(true);
    // The filter is used only if the drawing has every definition. Otherwise the common classes
    // are not fully known, and the filter could refuse an object that can be tagged.
    // `taggableClasses` is filled in either case.
    if (collectTaggableClasses(propertySetDefNames, definitions, taggableClasses))
        addClassFilter(taggableClasses, *prompt);
    return true;
}

// Keeps the classes that every restricting definition accepts. If one applies to walls and doors
// and a second to doors and windows, only doors remain. A missing definition makes the result
// false, but the others are still evaluated.
bool Prompt::collectTaggableClasses(const ZelRmCStringArray& definitionNames, const ZelDict& definitions,
                                    ZelRmCStringArray& classNames) {
    bool areAllFound = true;
    std::optional<ZelRmCStringArray> common;
    for (const ZelRmCString& name : definitionNames) {
        areAllFound = areAllFound && definitions.has(name.c_str());
        const XoDbOpened<ZelDbPropertySetDef> definition(definitions.idOf(name.c_str()));
        const ZelRmCStringArray own = definition ? entityClassesOf(*definition) : ZelRmCStringArray();
        // An empty list means no restriction, or a missing definition. Intersecting with it would
        // wrongly remove every class.
        if (own.isEmpty())
            continue;
        // The first restricting definition supplies the starting list, and each later one can only
        // shorten it. The optional tells "none seen yet" from a list that has become empty.
        if (common)
            std::erase_if(*common, [&](const ZelRmCString& className) { return !own.contains(className); });
        else
            common = own;
    }
    classNames = common.value_or(ZelRmCStringArray());
    return areAllFound;
}

// Takes the style names by value and crosses off each one for which an object class is found. The
// result is true only if none is left. With two names, the style register might settle one and the
// class groups the other. Object classes found before a failure stay in `objectClasses`.
bool Prompt::mapStyleClassesToObjectClasses(ZelRmCStringArray styleClasses, ZelRmCStringArray& objectClasses) {
    if (styleClasses.isEmpty())
        return false;
    const ZelStyleRegister& styles = ZelStyleRegister::theRegister();
    ZelStyleRegisterData* kind = nullptr;
    // The register is tried first because it knows the object class directly. The call returns
    // false past its last entry, which ends the loop.
    for (int index = 0; styles.getStyleData(index, kind); ++index)
        if (kind->objectClass() && removeName(styleClasses, kind->styleClass()))
            objectClasses.append(kind->objectClass()->name());
    for (const ZelRmCString& group : ZelClassGroups::instance().groups())
        for (const XoRxClass* const candidate : ZelClassGroups::instance().classes(group))
            if (!styleClasses.isEmpty() && removeName(styleClasses, defaultStyleClassOf(*candidate)))
                objectClasses.append(candidate->name());
    return styleClasses.isEmpty();
}

// A prompt that takes block references picks them instead of their contents by itself.
void Prompt::addClassFilter(const ZelRmCStringArray& classNames, ZelUiPrEntity& prompt) {
    for (XoRxClass* const allowed : classesFromNames(classNames))
        prompt.addAllowedClass(allowed);
}

void Prompt::addClassFilter(const ZelRmCStringArray& classNames, ZelUiPrNestedEntitySet& prompt) {
    for (XoRxClass* const allowed : classesFromNames(classNames)) {
        prompt.addAllowedClass(allowed);
        // This prompt has to be told to stop at the block reference. One such class among those
        // allowed switches it for the whole selection.
        if (allowed->isDerivedFrom(XoDbBlockReference::desc()))
            prompt.setResolveToBlockReference(true);
    }
}
