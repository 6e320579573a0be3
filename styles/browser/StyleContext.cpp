/*
 * Gives one kind of style its sources, commands and effective collection, and passes outside
 * events on to listeners. Four reactors turn events of the collection, the profile, the project
 * and the content library into notifyChanged, which tells the listeners at once, drops the lists
 * of the affected sources and leaves a flag. A later flush turns that flag into onIdleChange and
 * then flushes the sources. Sources are created when first asked for, and asking for one, or for
 * the effective styles, is also what attaches the reactors.
 */
#include "styles/browser/StyleContext.h"

#include "base/app/ClassGroups.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/ProfileManager.h"
#include "siblings/project/Standards.h"
#include "styles/browser/CurrentStyleTracker.h"
#include "styles/browser/StyleSource.h"
#include "styles/browser/commands/AddingCommands.h"
#include "styles/browser/commands/ApplyingCommands.h"
#include "ui/styles/StyleHelper.h"

using Volo::ErrorStatus;

namespace {

class ZelDiStyleCollectionReactor : public XoDiCollectionReactor {
public:
    explicit ZelDiStyleCollectionReactor(ZelDiImpStyleContext& context) : m_context(context) {}
    void collectionChanged() override { m_context.notifyChanged(ZelDiChangeKind::kOpenedFiles); }
    // An update that ends without a rebuild reports nothing from here.
    void updateEnded(bool wasRebuilt) override {
        if (wasRebuilt)
            collectionChanged();
    }

private:
    ZelDiImpStyleContext& m_context;
};

class ZelDiImpProfileReactor : public XoApProfileManagerReactor {
public:
    explicit ZelDiImpProfileReactor(ZelDiImpStyleContext& context) : m_context(context) {}
    void currentProfileChanged(const wchar_t*) override { m_context.notifyChanged(ZelDiChangeKind::kContentLibrary); }

private:
    ZelDiImpStyleContext& m_context;
};

class ZelDiImpProjectUtilsReactor : public ZelProjectUtilsReactor {
public:
    explicit ZelDiImpProjectUtilsReactor(ZelDiImpStyleContext& context) : m_context(context) {}
    void currentProjectChanged() override { m_context.notifyChanged(ZelDiChangeKind::kProjectStandards); }
    void standardsChanged() override { currentProjectChanged(); }

private:
    ZelDiImpStyleContext& m_context;
};

class ZelDiContentLibraryManagerReactor final : public ZelContentLibraryManagerReactor {
public:
    explicit ZelDiContentLibraryManagerReactor(ZelDiImpStyleContext& context) : m_context(context) {}
    // The manager may have been replaced or unregistered since attach, so the stored pointer is
    // used only if it is still the current one.
    ~ZelDiContentLibraryManagerReactor() {
        if (m_manager && m_manager == ZelStyleHelper::theHelper().contentLibraryManager())
            m_manager->removeReactor(this);
    }

    // The manager can have been registered since the last call.
    void attach() {
        IZelContentLibraryManager* const current = ZelStyleHelper::theHelper().contentLibraryManager();
        // The exchange stores the new manager and yields the former one, so each is joined once in
        // a row. If B replaces A, the first call yields A and adds the reactor to B; the next
        // yields B and adds nothing.
        if (current && std::exchange(m_manager, current) != current)
            current->addReactor(this);
    }
    void contentLibraryChanged(const wchar_t* styleClassName) override {
        // Changes to the library of another style class are ignored, so they do not drop this
        // context's list.
        if (ZelRmCString(styleClassName) == m_context.data().styleClass()->name())
            m_context.notifyChanged(ZelDiChangeKind::kContentLibrary);
    }

private:
    ZelDiImpStyleContext& m_context;
    IZelContentLibraryManager* m_manager = nullptr;
};

template <class Source>
ZelDiStyleSource& sourceIn(std::unique_ptr<ZelDiStyleSource>& slot, const IZelDiStyleSourceHost& host) {
    // Later calls return the same object, so listeners added to a source stay with it until
    // releaseSources deletes it.
    if (!slot)
        slot = std::make_unique<ZelDiStyleSource>(std::make_unique<Source>(host));
    return *slot;
}

}  // namespace

// Each is attached when its source is first used. Attaching twice is harmless, and each detaches when it is destroyed.
struct ZelDiImpStyleContext::Reactors {
    explicit Reactors(ZelDiImpStyleContext& context)
        : collection(context), profile(context), project(context), library(context) {}

    ZelDiStyleCollectionReactor collection;
    ZelDiImpProfileReactor profile;
    ZelDiImpProjectUtilsReactor project;
    ZelDiContentLibraryManagerReactor library;
};

// A missing class becomes an empty name, which ZelDiStyleData::objectClass turns back into null.
static ZelRmCString nameOf(const XoRxClass* classOrNull) {
    return classOrNull ? ZelRmCString(classOrNull->name()) : ZelRmCString();
}

// A class passed in wins over the one in the record. The base is initialized first, so data() can
// already be used for the display name, which falls back to the style class if there is no object
// class. The reactors only store the reference to this context while it is being built.
ZelDiImpStyleContext::ZelDiImpStyleContext(const ZelStyleRegisterData& record, XoRxClass* objectClass)
    : ZelDiImpStyleBase({record.getKey(), nameOf(objectClass ? objectClass : record.objectClass())}),
      m_displayTypeName(Zel::displayName(data().objectClass() ? data().objectClass() : record.styleClass())),
      m_contextKey(record.getKey()),
      m_reactors(std::make_unique<Reactors>(*this)) {}

// Defined here because Reactors is a complete type only in this file.
ZelDiImpStyleContext::~ZelDiImpStyleContext() = default;

// --- What it is for ---

const ZelRmCString& ZelDiImpStyleContext::category() {
    // Only a category that is not empty is remembered; an empty result is searched for again at
    // the next call.
    if (m_category.isEmpty())
        m_category = findCategory();
    return m_category;
}

ZelRmCString ZelDiImpStyleContext::findCategory() const {
    // Styles that no objects use are placed by the class of their dictionary instead.
    return ZelClassGroups::instance().categoryOf(data().objectClass() ? data().objectClass()
                                                                      : data().dictionaryClass());
}

int32_t ZelDiImpStyleContext::categoryOrder() const {
    return addTableRow() ? addTableRow()->order : kLastCategoryOrder;
}

bool ZelDiImpStyleContext::isApplicable(const XoDbObject* object) const {
    return object && object->isKindOf(data().objectClass());
}

// --- Commands ---

ZelDiImpStyleContext::Command ZelDiImpStyleContext::getAddingCommand() const {
    return std::make_unique<ZelDiImpStyleCmdAdding>(data().styleClass(), addTableRow());
}

ZelDiImpStyleContext::Command ZelDiImpStyleContext::getApplyingCommand() const {
    return std::make_unique<ZelDiImpCmdApplyStyle>(data().styleClass(), data().objectClass());
}

ZelDiImpStyleContext::Command ZelDiImpStyleContext::getImportingCommand() const {
    return std::make_unique<ZelDiImpStyleCmdImporting>(data().styleClass());
}

// --- Sources ---

ZelDiStyleSource& ZelDiImpStyleContext::contentLibraryFiles() {
    // Done on each call, not just the first, because releaseSources replaces the reactors with
    // ones that are not attached.
    if (XoApProfileManager* profiles = xoapProfileManager())
        profiles->addReactor(&m_reactors->profile);
    m_reactors->library.attach();
    return sourceIn<ZelDiImpContentLibraryFiles>(m_contentLibrary, *this);
}

ZelDiStyleSource& ZelDiImpStyleContext::projectStandardFiles() {
    ZelProject::addReactor(&m_reactors->project);
    return sourceIn<ZelDiImpProjectStandardFiles>(m_projectStandards, *this);
}

// Attaches nothing itself: the collection reactor that reports kOpenedFiles is attached in
// effectiveStyles.
ZelDiStyleSource& ZelDiImpStyleContext::currentlyOpenedFiles() {
    return sourceIn<ZelDiImpOpenedFiles>(m_openedFiles, *this);
}

void ZelDiImpStyleContext::releaseSources() {
    // The new set is built before the old one is destroyed and detached, so m_reactors is not left
    // null for the methods that use it unchecked. References to the sources handed out earlier
    // become invalid below.
    m_reactors = std::make_unique<Reactors>(*this);
    m_contentLibrary.reset();
    m_projectStandards.reset();
    m_openedFiles.reset();
}

ErrorStatus ZelDiImpStyleContext::contentLibraryFolders(ZelRmCStringArray& paths) const {
    paths.clear();
    IZelContentLibraryManager* const manager = ZelStyleHelper::theHelper().contentLibraryManager();
    return manager ? manager->getFiles(data().styleClass()->name(), paths) : ErrorStatus::ServiceNotRegistered;
}

ErrorStatus ZelDiImpStyleContext::showContentLibraryDialog(ZelRmCStringArray& paths) {
    IZelStyleInternalUtil* const utility = ZelStyleHelper::theHelper().styleInternalUtil();
    if (!utility)
        return ErrorStatus::ServiceNotRegistered;
    // The row supplies the prompt key, so the dialog cannot be shown without one.
    if (!addTableRow())
        return ErrorStatus::NoDictionary;
    const ErrorStatus status = utility->showContentLibraryDialog(data().styleClass(), addTableRow()->promptKey, paths);
    if (status == ErrorStatus::Ok)
        notifyChanged(ZelDiChangeKind::kContentLibrary);
    return status;
}

// --- The styles of the working drawing ---

XoDiObservableCollection* ZelDiImpStyleContext::effectiveCollection(bool create) {
    const wchar_t* const name = data().dictionaryKey.c_str();
    // An existing collection is returned as it is. Without create, the search ends here and no
    // tracker is made.
    if (XoDiObservableCollection* known = XoDiManager::getKnownCollection(name); known || !create)
        return known;
    if (!m_tracker)
        m_tracker = std::make_unique<ZelDiImpStyleCurTracker>(*this);
    return xoCast<XoDiObservableCollection>(XoDiManager::getKnownCollection(name, m_tracker.get()));
}

XoDiCollection* ZelDiImpStyleContext::effectiveStyles() {
    XoDiObservableCollection* const collection = effectiveCollection(true);
    if (!collection)
        return nullptr;
    // Attached before the activity test, so a caller that gets null now can still be told when the
    // collection changes.
    collection->addReactor(&m_reactors->collection);
    return collection->isActive() ? collection : nullptr;
}

// --- Notifications ---

void ZelDiImpStyleContext::notifyChanged(uint32_t kind) {
    // Listeners are called while the old items still exist; the loop below then deletes those of
    // the affected sources. The source pointers are read only afterwards, so a source that a
    // listener creates is included.
    m_listeners.notify([&](ZelDiStyleContextReactor& listener) { listener.onChange(kind); });
    const std::pair<uint32_t, ZelDiStyleSource*> sources[] = {
        {ZelDiChangeKind::kContentLibrary, m_contentLibrary.get()},
        {ZelDiChangeKind::kProjectStandards, m_projectStandards.get()},
        {ZelDiChangeKind::kOpenedFiles, m_openedFiles.get()}};
    // The kind is a set of bits: kContentLibrary | kOpenedFiles would drop two lists and leave the
    // project standards alone. Sources not yet created have nothing to drop.
    for (const auto& [bit, source] : sources)
        if (kind & bit && source)
            source->imp().dropItems();
    // One flag covers several changes, so they lead to a single onIdleChange at the next flush.
    setFlag(kChangePending);
    m_lastChangeKind = kind;
}

void ZelDiImpStyleContext::flush(bool hasSelectionChanged) {
    // The pending flag stays set here, so a listener added later still gets the idle notification.
    if (m_listeners.isEmpty())
        return;
    // Flag and kind are both reset before the listeners run, so a change that a listener causes is
    // kept for the next flush.
    if (takeFlag(kChangePending)) {
        const uint32_t kind = std::exchange(m_lastChangeKind, 0);
        m_listeners.notify([&](ZelDiStyleContextReactor& listener) { listener.onIdleChange(kind); });
    }
    // Without a current document the sources are not flushed, and their own flags wait for a later
    // call.
    for (ZelDiStyleSource* source : {m_contentLibrary.get(), m_projectStandards.get(), m_openedFiles.get()})
        if (source && xoapCurrentDocument())
            source->imp().flush();
    // Comes last, so listeners that react to the selection find the sources already flushed.
    if (hasSelectionChanged)
        m_listeners.notify([](ZelDiStyleContextReactor& listener) { listener.onSelectionChange(); });
}
