// Marks one style of the host's collection as current: the one that the context's add command has as its default.
#pragma once

#include "host/di/DataItems.h"
#include "host/rx/ReactorPointer.h"
#include "styles/browser/StyleBase.h"

class ZelDiImpStyleCurTracker : public XoDiCurrencyTracker {
public:
    explicit ZelDiImpStyleCurTracker(const IZelDiStyleSourceHost& context) : m_context(context) {}

    XoDiDynamicObject* current() override;              // falls back to the item named "Standard"
    void setCurrent(XoDiDynamicObject* item) override;  // takes effect at the next refresh
    void refresh() override;                            // notifies the listener that was added last first
    void addReactor(XoDiCurrencyTrackerReactor* reactor) override { m_listeners.emplace_back(reactor); }
    void removeReactor(XoDiCurrencyTrackerReactor* reactor) override { std::erase(m_listeners, reactor); }

private:
    ZelRmCString readCurrentStyleName() const;
    XoDiDynamicObject* findItem(const ZelRmCString& name);

    const IZelDiStyleSourceHost& m_context;
    std::vector<XoReactorPointer<XoDiCurrencyTrackerReactor>> m_listeners;
    ZelRmCString m_name;
};
