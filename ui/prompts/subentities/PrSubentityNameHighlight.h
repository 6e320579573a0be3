// Asks for parts of objects of certain classes, each of which can bring a filter of its own.
#pragma once

#include <map>

#include "host/ed/input/InputContext.h"
#include "ui/prompts/subentities/PrSubentity.h"
#include "ui/prompts/subentities/SubentityFilters.h"

// As a filter of the host it decides what is highlighted under the cursor: callers register it for the length of `go`.
// Without allowed classes it refuses every pick.
class ZelUiPrSubentityNameHighlight : public ZelUiPrSubentity, public XoEdSSGetFilter {
public:
    using ZelUiPrSubentity::ZelUiPrSubentity;

    int go() override;
    XoResbufPtr buildFilter() const override;
    void onRejectedPick() override;  // names the classes that it takes
    bool acceptPick(int index) override;
    bool hasAllowedClass(XoDbObjectId id) const override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    // What the message calls a class; by default the name that the user knows.
    void setClassName(const XoRxClass* objectClass, const ZelRmCString& text) { m_classNames[objectClass] = text; }
    void removeClassName(const XoRxClass* objectClass) { m_classNames.erase(objectClass); }
    ZelRmCString className(const XoRxClass* objectClass) const;

    // Takes the filter over. NullHandle; DuplicateKey when its class has one already. A filter that is not taken, also
    // one without a class, stays the caller's.
    Volo::ErrorStatus addSubentityFilter(ZelUiSubentitySSGetFilter* filter);
    // On at first: the host selects anything, and classes are checked afterwards, so that the message can come.
    void setUnfilteredSelection(bool on) { m_isUnfiltered = on; }
    bool unfilteredSelection() const { return m_isUnfiltered; }

private:
    ZelUiSubentitySSGetFilter* filterOf(const XoRxClass* objectClass) const;  // null without one
    void endRollover();

    std::map<const XoRxClass*, ZelRmCString> m_classNames;
    std::map<const XoRxClass*, std::unique_ptr<ZelUiSubentitySSGetFilter>> m_filters;
    bool m_isUnfiltered = true;
    XoArray<int64_t> m_rolloverMarkers;
    XoDbObjectId m_rolloverObject;
    ZelRmCString m_classMessage;  // made once
};
