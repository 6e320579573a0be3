/*
 * Passes changes of one style dictionary on to the registered listeners. The constructor attaches
 * the object to the dictionary; from then on the callbacks modified and objectClosed, and direct
 * calls of notifyModified, meet in notifyListeners. Only modified is silenced while one of two
 * style editing commands runs.
 */
#include "ui/styles/StyleDictReactor.h"

#include "base/data/Dictionaries.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/rx/LibraryRange.h"
#include "ui/styles/StyleHelper.h"
#include "util/commands/Commands.h"

namespace {

bool isStyleEditRunning() {
    XoApDocManager* const documents = xoapDocManager();
    ZelRmCString command;
    if (!documents || !Zelu::getActiveCommandName(documents->curDocument(), command))
        return false;
    return command.equalsNoCase(L"ZELWALLENDCAPEDIT") || command.equalsNoCase(L"ZELINPLACEEDITSAVEALL");
}

}  // namespace

ZelStyleDictReactor::ZelStyleDictReactor(const XoRxClass* styleClass) {
    const std::unique_ptr<ZelDict> styles(ZelStyleHelper::theHelper().openDictForClass(styleClass));
    if (!styles)
        return;
    // The erased option lets the reactor attach even if the dictionary is currently erased.
    if (const XoDbOpened<XoDbObject> dictionary(styles->dictionaryId(), XoDb::OpenMode::ForRead, {.erased = true});
        dictionary)
        dictionary->addReactor(this);
}

size_t ZelStyleDictReactor::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_listeners);
}

// Notifies the listeners, the latest one first.
template <class Call>
void ZelStyleDictReactor::notifyListeners(Call call) {
    // Iterates over a copy, because the catch block removes a throwing listener from m_listeners,
    // and listeners may add or remove themselves during the call. Both would disturb a loop over
    // the member itself.
    const XoArray<IZelStyleDictReactor*> listeners = m_listeners;
    for (auto listener = listeners.rbegin(); listener != listeners.rend(); ++listener) {
        try {
            call(**listener);
        } catch (...) {
            m_listeners.remove(*listener);
        }
    }
}

void ZelStyleDictReactor::modified(const XoDbObject* dictionary) {
    if (!isStyleEditRunning())
        notifyListeners([&](IZelStyleDictReactor& listener) { listener.dictionaryModified(dictionary); });
}

void ZelStyleDictReactor::objectClosed(XoDbObjectId dictionary) {
    notifyListeners([&](IZelStyleDictReactor& listener) { listener.dictionaryClosed(dictionary); });
}

void ZelStyleDictReactor::notifyModified() {
    notifyListeners([](IZelStyleDictReactor& listener) { listener.dictionaryModified(nullptr); });
}
