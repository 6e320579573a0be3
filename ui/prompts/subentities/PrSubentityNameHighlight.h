// Called only by other modules.
// Asks for parts of objects of certain classes, with an optional filter for each class.
#pragma once

#include <map>

#include "host/ed/input/InputContext.h"
#include "ui/prompts/subentities/PrSubentity.h"
#include "ui/prompts/subentities/SubentityFilters.h"

// This object is also a selection filter, which decides what is highlighted under the cursor. Callers must register it
// with the host before `go` and remove it afterwards. Without allowed classes, every pick is rejected.
class ZelUiPrSubentityNameHighlight : public ZelUiPrSubentity, public XoEdSSGetFilter {
public:
    using ZelUiPrSubentity::ZelUiPrSubentity;

    int go() override;
    XoResbufPtr buildFilter() const override;
    void onRejectedPick() override;  // prints the allowed classes
    bool acceptPick(int index) override;
    bool hasAllowedClass(XoDbObjectId id) const override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    // Sets the name of a class in that message. By default, it is the class's display name.
    void setClassName(const XoRxClass* objectClass, const ZelRmCString& text) { m_classNames[objectClass] = text; }
    void removeClassName(const XoRxClass* objectClass) { m_classNames.erase(objectClass); }
    ZelRmCString className(const XoRxClass* objectClass) const;

    // Takes ownership of the filter. Returns NullHandle for null, and DuplicateKey if its class already has one. The
    // caller keeps ownership after a failure, and of a filter without a class.
    Volo::ErrorStatus addSubentityFilter(ZelUiSubentitySSGetFilter* filter);
    // If on, as by default, the host can select anything and classes are only checked afterwards, so that the message
    // about the allowed classes can be shown.
    void setUnfilteredSelection(bool on) { m_isUnfiltered = on; }
    bool unfilteredSelection() const { return m_isUnfiltered; }

private:
    ZelUiSubentitySSGetFilter* filterOf(const XoRxClass* objectClass) const;  // null if there is none
    void endRollover();

    std::map<const XoRxClass*, ZelRmCString> m_classNames;
    std::map<const XoRxClass*, std::unique_ptr<ZelUiSubentitySSGetFilter>> m_filters;
    bool m_isUnfiltered = true;
    XoArray<int64_t> m_rolloverMarkers;
    XoDbObjectId m_rolloverObject;
    ZelRmCString m_classMessage;  // built on first use
};
