/*
 * Builds the style contexts from the style register and turns host events into notifications at
 * idle time. The selection and creating-object reactors only set flags; onIdle() calls
 * flushNotifications(), which passes them on to the contexts and to the manager's own listeners. A
 * module event acts at once through closeBrowsedFiles(). On shutdown stopStyleBrowser() has to run
 * before releaseStyleSources(), because an idle call after the release would make instance() build
 * a new manager.
 */
#include "styles/browser/StyleManager.h"

#include "app/subsystems/Styles.h"
#include "base/entity/DbEntity.h"
#include "host/di/DataItems.h"
#include "host/ed/Editor.h"
#include "host/ed/WinMsg.h"
#include "host/rx/DynamicLinker.h"
#include "styles/browser/ContextKinds.h"
#include "styles/browser/DatabaseCache.h"
#include "styles/browser/StyleFacet.h"
#include "system/process/Clock.h"
#include "ui/styles/StyleHelper.h"

namespace {

std::unique_ptr<ZelDiImpStyleManager> theManager;

class ZelDiSelectionReactor : public XoDiCollectionReactor, public XoEditorReactor {
public:
    explicit ZelDiSelectionReactor(ZelDiImpStyleManager& manager) : m_manager(manager) {
        if (XoDiObservableCollection* selected = XoDiManager::getKnownCollection(XoDiManager::kSelectedItems))
            selected->addReactor(this);
        if (XoEditor* editor = xoedEditor())
            editor->addReactor(this);
    }

    void itemsAdded() override { collectionChanged(); }
    void itemsRemoved() override { collectionChanged(); }
    // Selecting a hundred objects may call this many times, but the contexts hear of it once, at
    // the next flush.
    void collectionChanged() override { m_manager.setFlag(ZelDiImpStyleManager::kSelectionChanged); }
    void quitWillStart() override {
        // The editor makes this call, so it needs no null check as in the constructor. The
        // collection is looked up again, since it may not be there.
        xoedEditor()->removeReactor(this);
        if (XoDiObservableCollection* selected = XoDiManager::getKnownCollection(XoDiManager::kSelectedItems))
            selected->removeReactor(this);
    }

private:
    ZelDiImpStyleManager& m_manager;
};

class ZelDiImpStyleHelperReactor : public ZelStyleHelperReactor {
public:
    explicit ZelDiImpStyleHelperReactor(ZelDiImpStyleManager& manager) : m_manager(manager) {
        ZelStyleHelper::theHelper().addReactor(this);
    }
    ~ZelDiImpStyleHelperReactor() override { ZelStyleHelper::theHelper().removeReactor(this); }

    void creatingObjectChanged(IVoloBaseObject2*, IVoloBaseObject2*) override {
        m_manager.setFlag(ZelDiImpStyleManager::kCreatingObjectChanged);
    }

private:
    ZelDiImpStyleManager& m_manager;
};

// Browsed style files don't keep the module whose objects are in them.
class ZelDiModuleReactor : public XoRxDLinkerReactor {
public:
    explicit ZelDiModuleReactor(ZelDiImpStyleManager& manager) : m_manager(manager) {
        if (XoRxDynamicLinker* linker = xorxDynamicLinker())
            linker->addReactor(this);
    }
    // The module's name is not used: the browsed files of all contexts are closed, whichever
    // module it is.
    void moduleHasObjects(const wchar_t*) override { m_manager.closeBrowsedFiles(); }

private:
    ZelDiImpStyleManager& m_manager;
};

}  // namespace

struct ZelDiImpStyleManager::Reactors {
    explicit Reactors(ZelDiImpStyleManager& manager) : selection(manager), creatingObject(manager), modules(manager) {}

    ZelDiSelectionReactor selection;
    ZelDiImpStyleHelperReactor creatingObject;
    ZelDiModuleReactor modules;
};

// --- Lifetime ---

void startStyleBrowser() {
    // Creates the manager now, so that its reactors already record events before the first idle
    // call.
    ZelDiImpStyleManager::instance();
    xoedRegisterOnIdleWinMsg(&ZelDiImpStyleManager::onIdle);
}

void registerStyleFacets() {
    ZelDiStyleFacetProvider::attach();
}

void stopStyleBrowser() {
    xoedRemoveOnIdleWinMsg(&ZelDiImpStyleManager::onIdle);
    ZelDiStyleFacetProvider::detach();
}

void releaseStyleSources() {
    // The manager goes first, because its contexts own sources and files that were read from the
    // databases in the cache.
    ZelDiImpStyleManager::release();
    ZelDiImpDatabaseCache::release();
}

ZelDiImpStyleManager& ZelDiImpStyleManager::instance() {
    if (!theManager)
        theManager = std::make_unique<ZelDiImpStyleManager>();
    return *theManager;
}

void ZelDiImpStyleManager::release() {
    theManager.reset();
}

ZelDiImpStyleManager::ZelDiImpStyleManager() : m_reactors(std::make_unique<Reactors>(*this)) {}

ZelDiImpStyleManager::~ZelDiImpStyleManager() {
    // Releases the sources while all contexts still exist; the map destroys the contexts only
    // after this body.
    for (const auto& [key, context] : m_contexts)
        context->imp().releaseSources();
}

// --- Contexts ---

const ZelDiImpStyleManager::Contexts& ZelDiImpStyleManager::contexts() {
    buildContexts();
    return m_contexts;
}

void ZelDiImpStyleManager::buildContexts() {
    // An empty map counts as not built, so if the register had no records yet, the next call tries
    // again.
    if (!m_contexts.empty())
        return;
    ZelStyleRegisterData* record = nullptr;
    for (int i = 0; ZelStyleRegister::theRegister().getStyleData(i, record); ++i)
        for (std::unique_ptr<ZelDiImpStyleContext>& context : zelCreateStyleContexts(*record)) {
            // The key is copied before the context is moved from; afterwards the pointer is null.
            // If two contexts share a key, the later one replaces the earlier.
            const std::wstring key = context->contextKey();
            m_contexts[key] = std::make_unique<ZelDiStyleContext>(std::move(context));
        }
}

ZelDiStyleContext* ZelDiImpStyleManager::contextForClass(const XoRxClass* objectOrStyleClass,
                                                         const XoDbObject* object) {
    if (!objectOrStyleClass)
        return nullptr;
    // The map is sorted by key, so the first match has the smallest one. The object class may be
    // derived from the context's type, but a style class must match exactly. An object that is not
    // an entity reaches isApplicable() as null.
    for (const auto& [key, context] : contexts()) {
        const bool isCandidate =
            objectOrStyleClass->isDerivedFrom(context->objectType()) || objectOrStyleClass == context->styleType();
        if (isCandidate && context->imp().isApplicable(xoCast<ZelDbEntity>(object)))
            return context.get();
    }
    return nullptr;
}

void ZelDiImpStyleManager::closeBrowsedFiles() {
    // The mask is 1 | 2 = 3. Opened files (4) are left out, as they read their documents'
    // databases and not the cache. The contexts must drop their files before the cache releases
    // the databases.
    for (const auto& [key, context] : m_contexts)
        context->imp().notifyChanged(ZelDiChangeKind::kContentLibrary | ZelDiChangeKind::kProjectStandards);
    ZelDiImpDatabaseCache::release();
}

// --- Notifications ---

void ZelDiImpStyleManager::onIdle() {
    ZelDiImpStyleManager& manager = instance();
    // The unsigned difference stays right when the tick count wraps: from 4294967200 to 100 it is
    // 196, which is under 250, so nothing is flushed yet.
    if (GetTickCount() - manager.m_lastFlush < kFlushInterval)
        return;
    manager.flushNotifications();
    // Read again after the flush, so that a slow flush is still followed by a full interval.
    manager.m_lastFlush = GetTickCount();
}

void ZelDiImpStyleManager::flushNotifications() {
    // Taken once before the loop, so that each context gets the same answer; taken inside it, only
    // the first would see the change.
    const bool hasSelectionChanged = takeFlag(kSelectionChanged);
    for (const auto& [key, context] : m_contexts)
        context->imp().flush(hasSelectionChanged);
    // The order matters: without listeners the flag is not taken, and the change waits for the
    // first listener to be added.
    if (!m_listeners.isEmpty() && takeFlag(kCreatingObjectChanged))
        m_listeners.notify([](ZelDiStyleContextManagerReactor& listener) { listener.onWorkingContextChange(); });
}
