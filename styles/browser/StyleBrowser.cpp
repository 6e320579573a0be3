/*
 * Passes calls on the public browser classes to the implementation objects behind them. The style,
 * file, source and context fronts share one owning pointer in ZelDiStyleBase, and each gets its
 * own type back through imp(). Commands are wrapped anew on each request and belong to the caller,
 * while the manager keeps no data and goes to ZelDiImpStyleManager and ZelStyleHelper. Names such
 * as fullPath() point into strings of the implementation, so they must not outlive it.
 */
#include "styles/browser/StyleBrowser.h"

#include "base/data/ObjectPtr.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "styles/browser/Style.h"
#include "styles/browser/StyleContext.h"
#include "styles/browser/StyleFile.h"
#include "styles/browser/StyleManager.h"
#include "styles/browser/StyleSource.h"
#include "styles/browser/commands/StyleCommand.h"
#include "ui/styles/StyleHelper.h"

using Volo::ErrorStatus;

namespace {

// Keeps null as null: a front around a missing implementation would fail in execute, which uses
// m_imp without a check.
std::unique_ptr<ZelDiStyleCommand> frontOf(std::unique_ptr<ZelDiImpStyleCommand> command) {
    return command ? std::make_unique<ZelDiStyleCommand>(std::move(command)) : nullptr;
}

}  // namespace

ZelDiStyleBase::ZelDiStyleBase(std::unique_ptr<ZelDiImpStyleBase> imp) : m_imp(std::move(imp)) {}
// Defined here because the header only declares ZelDiImpStyleBase, and deleting it through
// unique_ptr needs the full type.
ZelDiStyleBase::~ZelDiStyleBase() = default;
// The data holds a class name, not a pointer, so the class is searched for at each call, and an
// empty name gives null.
XoRxClass* ZelDiStyleBase::objectType() const {
    return m_imp->data().objectClass();
}
XoRxClass* ZelDiStyleBase::styleType() const {
    return m_imp->data().styleClass();
}

// --- Style ---

ZelDiStyle::ZelDiStyle(std::unique_ptr<ZelDiImpStyle> imp) : ZelDiStyleBase(std::move(imp)) {}
// The cast is unchecked but holds, since the constructor accepts nothing except a ZelDiImpStyle.
// The other fronts rely on the same rule in their own constructors.
ZelDiImpStyle& ZelDiStyle::imp() const {
    return static_cast<ZelDiImpStyle&>(*m_imp);
}
// May read a drawing: for a ZelDiImpStyleData this virtual call asks the database cache as long as
// the id is null.
const XoDbObjectId& ZelDiStyle::styleId() const {
    return imp().styleId();
}
const wchar_t* ZelDiStyle::name() const {
    return imp().name().c_str();
}
const wchar_t* ZelDiStyle::fullPath() const {
    return imp().fullPath().c_str();
}
const wchar_t* ZelDiStyle::dictName() const {
    return imp().data().dictionaryKey.c_str();
}
ErrorStatus ZelDiStyle::getDisplayName(ZelRmCString& text) const {
    return imp().getDisplayName(text);
}
ErrorStatus ZelDiStyle::getDescription(XoString& text) const {
    return imp().getDescription(text);
}

// --- File ---

ZelDiStyleFile::ZelDiStyleFile(std::unique_ptr<ZelDiImpStyleFile> imp) : ZelDiStyleBase(std::move(imp)) {}
ZelDiImpStyleFile& ZelDiStyleFile::imp() const {
    return static_cast<ZelDiImpStyleFile&>(*m_imp);
}
const wchar_t* ZelDiStyleFile::fullPath() const {
    return imp().fullPath().c_str();
}
const XoArray<ZelDiStyle*>& ZelDiStyleFile::objectStyles() {
    return imp().objectStyles();
}
void ZelDiStyleFile::addReactor(ZelDiStyleFileReactor* reactor) {
    imp().listeners().add(reactor);
}
void ZelDiStyleFile::removeReactor(ZelDiStyleFileReactor* reactor) {
    imp().listeners().remove(reactor);
}

// --- Source ---

ZelDiStyleSource::ZelDiStyleSource(std::unique_ptr<ZelDiImpStyleSource> imp) : ZelDiStyleBase(std::move(imp)) {}
ZelDiImpStyleSource& ZelDiStyleSource::imp() const {
    return static_cast<ZelDiImpStyleSource&>(*m_imp);
}
const XoArray<ZelDiStyleFile*>& ZelDiStyleSource::styleFiles() const {
    return imp().styleFiles();
}
bool ZelDiStyleSource::isAvailable() const {
    return imp().isAvailable();
}
const wchar_t* ZelDiStyleSource::displayName() const {
    return imp().displayName().c_str();
}
void ZelDiStyleSource::addReactor(ZelDiStyleSourceReactor* reactor) const {
    imp().listeners().add(reactor);
}
void ZelDiStyleSource::removeReactor(ZelDiStyleSourceReactor* reactor) const {
    imp().listeners().remove(reactor);
}

// --- Command ---

ZelDiStyleCommand::ZelDiStyleCommand(std::unique_ptr<ZelDiImpStyleCommand> imp) : m_imp(std::move(imp)) {}
// Out of line for the same reason as in ZelDiStyleBase: the header knows ZelDiImpStyleCommand by
// name only.
ZelDiStyleCommand::~ZelDiStyleCommand() = default;
ErrorStatus ZelDiStyleCommand::execute(XoDbObjectId style) {
    return m_imp->execute(style);
}
ErrorStatus ZelDiStyleCommand::execute(const XoDbObjectIdArray& styles) {
    return m_imp->execute(styles);
}

// --- Context ---

ZelDiStyleContext::ZelDiStyleContext(std::unique_ptr<ZelDiImpStyleContext> imp) : ZelDiStyleBase(std::move(imp)) {}
ZelDiImpStyleContext& ZelDiStyleContext::imp() const {
    return static_cast<ZelDiImpStyleContext&>(*m_imp);
}
const wchar_t* ZelDiStyleContext::getContextKey() const {
    return imp().contextKey().c_str();
}
const wchar_t* ZelDiStyleContext::getStyleDictName() const {
    return imp().data().dictionaryKey.c_str();
}
const wchar_t* ZelDiStyleContext::displayTypeName() const {
    return imp().displayTypeName().c_str();
}
const wchar_t* ZelDiStyleContext::category() {
    return imp().category().c_str();
}
int32_t ZelDiStyleContext::categoryOrder() const {
    return imp().categoryOrder();
}
const wchar_t* ZelDiStyleContext::stylePropertyName() const {
    return imp().stylePropertyName();
}
bool ZelDiStyleContext::isApplicable(XoDbObjectId object) const {
    // The object stays open until the return expression is done, so the implementation can inspect
    // it. An id that cannot be opened counts as not applicable.
    const XoDbOpened<XoDbObject> opened(object);
    return opened && imp().isApplicable(opened.get());
}
bool ZelDiStyleContext::allowAddingObject() const {
    return imp().allowAddingObject();
}
ErrorStatus ZelDiStyleContext::validateStyle(XoDbObjectId style, const wchar_t* name) const {
    return imp().validateStyle(style, name);
}
std::unique_ptr<ZelDiStyleCommand> ZelDiStyleContext::getAddingCommand() {
    return frontOf(imp().getAddingCommand());
}
std::unique_ptr<ZelDiStyleCommand> ZelDiStyleContext::getApplyingCommand() {
    return frontOf(imp().getApplyingCommand());
}
std::unique_ptr<ZelDiStyleCommand> ZelDiStyleContext::getImportingCommand() {
    return frontOf(imp().getImportingCommand());
}
XoDiCollection* ZelDiStyleContext::effectiveStyles() {
    return imp().effectiveStyles();
}
// More than a getter: the first call creates the source, and the call also attaches the reactors
// that report changes to it.
const ZelDiStyleSource& ZelDiStyleContext::contentLibraryFiles() {
    return imp().contentLibraryFiles();
}
const ZelDiStyleSource& ZelDiStyleContext::projectStandardFiles() {
    return imp().projectStandardFiles();
}
const ZelDiStyleSource& ZelDiStyleContext::currentlyOpenedFiles() {
    return imp().currentlyOpenedFiles();
}
ErrorStatus ZelDiStyleContext::showContentLibraryDialog(ZelRmCStringArray& paths) {
    return imp().showContentLibraryDialog(paths);
}
void ZelDiStyleContext::addReactor(ZelDiStyleContextReactor* reactor) {
    imp().listeners().add(reactor);
}
void ZelDiStyleContext::removeReactor(ZelDiStyleContextReactor* reactor) {
    imp().listeners().remove(reactor);
}

// --- Manager ---

ZelDiStyleManager& ZelDiStyleManager::theManager() {
    static ZelDiStyleManager manager;
    return manager;
}

ZelDiStyleContext* ZelDiStyleManager::getContext(const wchar_t* contextKey) {
    const auto& contexts = ZelDiImpStyleManager::instance().contexts();
    const auto found = contexts.find(ZelRmCString(contextKey));
    // The map keeps ownership, so the caller must not delete the context.
    return found == contexts.end() ? nullptr : found->second.get();
}

ZelDiStyleContext* ZelDiStyleManager::getContext(const XoRxClass* objectOrStyleClass, const XoDbEntity* entity) {
    return ZelDiImpStyleManager::instance().contextForClass(objectOrStyleClass, entity);
}

ZelDiStyleContext* ZelDiStyleManager::workingContext() {
    // The result is null both when nothing is being created and when the object cannot be opened
    // as a ZelDbEntity. The entity stays open during the lookup, which receives it besides its
    // class.
    const ZelObjExPtr<ZelDbEntity> entity(ZelStyleHelper::theHelper().creatingObject());
    return entity ? getContext(entity->isA(), entity.get()) : nullptr;
}

ErrorStatus ZelDiStyleManager::getAllContexts(XoArray<ZelDiStyleContext*>& contexts) {
    // Cleared first, so contexts from an earlier call do not stay in front of the new ones.
    contexts.clear();
    for (const auto& [key, context] : ZelDiImpStyleManager::instance().contexts())
        contexts.append(context.get());
    return ErrorStatus::Ok;
}

XoRxClass* ZelDiStyleManager::getObjectClass(const XoRxClass* styleClass) const {
    // A class outside the ZelDbStyle branch gives null without a search for its record. Null is
    // ruled out first because the second test calls through the pointer.
    if (!styleClass || !styleClass->isDerivedFrom(ZelDbStyle::desc()))
        return nullptr;
    const ZelStyleRegisterData* record = ZelStyleHelper::theHelper().findRegisterData(styleClass);
    return record ? record->objectClass() : nullptr;
}

ErrorStatus ZelDiStyleManager::getPreviewImage(XoDbObjectId style, const ZelStylePreviewParameter& wanted,
                                               CBitmap*& image) {
    // Set before the utility is looked up, so the caller does not find an old pointer here when
    // none is registered.
    image = nullptr;
    IZelStyleInternalUtil* const utility = ZelStyleHelper::theHelper().styleInternalUtil();
    return utility ? utility->getPreviewImage(style, wanted, image) : ErrorStatus::ServiceNotRegistered;
}

void ZelDiStyleManager::addReactor(ZelDiStyleContextManagerReactor* reactor) {
    ZelDiImpStyleManager::instance().listeners().add(reactor);
}
void ZelDiStyleManager::removeReactor(ZelDiStyleContextManagerReactor* reactor) {
    ZelDiImpStyleManager::instance().listeners().remove(reactor);
}
