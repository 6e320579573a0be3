// Owns the style contexts, and passes the host's events on to their listeners while the host is idle.
#pragma once

#include <map>

#include "styles/browser/StyleBase.h"
#include "styles/browser/StyleBrowser.h"

class ZelDiImpStyleManager : public ZelDiImpNotifiyBase {
public:
    using Contexts = std::map<std::wstring, std::unique_ptr<ZelDiStyleContext>>;
    enum Flag : uint32_t { kSelectionChanged = 1, kCreatingObjectChanged = 2 };
    static constexpr uint32_t kFlushInterval = 250;  // in milliseconds

    static ZelDiImpStyleManager& instance();
    static void release();  // when the library is unloaded
    static void onIdle();   // flushes at most once in each interval

    ZelDiImpStyleManager();
    ~ZelDiImpStyleManager() override;

    const Contexts& contexts();  // by key; built from the style register by the first call
    // Returns the context with the smallest key that serves the class and applies to the object.
    ZelDiStyleContext* contextForClass(const XoRxClass* objectOrStyleClass, const XoDbObject* object);
    XoReactorList<ZelDiStyleContextManagerReactor>& listeners() { return m_listeners; }
    void flushNotifications();
    void closeBrowsedFiles();  // they are read again when needed

private:
    struct Reactors;
    void buildContexts();

    Contexts m_contexts;
    XoReactorList<ZelDiStyleContextManagerReactor> m_listeners;
    std::unique_ptr<Reactors> m_reactors;
    uint32_t m_lastFlush = 0;  // a tick count
};
