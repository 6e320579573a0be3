// Asks for one entity of certain classes. Only what it takes is highlighted under the cursor.
#pragma once

#include "host/ed/input/InputContext.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/PrBase.h"

class ZelUiPrEntity : public ZelUiPrBase, public XoEdSSGetFilter {
public:
    using ZelUiPrBase::ZelUiPrBase;

    // A miss, a wrong class and a locked layer are told, and asked again. An entity that can't be opened ends it.
    int go() override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);  // none: all of them
    Volo::ErrorStatus setRejectLocked(bool on);                                       // what lies on locked layers
    bool rejectLocked() const { return m_rejectsLocked; }
    void setNullAllowed(bool on) { m_isNullAllowed = on; }
    void setShortClassMessage(bool on) { m_hasShortClassMessage = on; }  // doesn't name the classes

    XoDbObjectId objectId() const { return m_objectId; }
    const XoGePoint3d& pickPoint() const { return m_pickPoint; }  // UCS

protected:
    // Of an entity that was picked, told to the user; the second only by its layer and with the option on.
    bool checkClass(XoDbObjectId id) const;
    bool checkLocked(XoDbObjectId id) const;
    void leaveOutOthers(XoDbFullSubentPath& highlight) const;  // empties it unless its entity is taken
    ZelUiQuestion entityQuestion();
    const ZelUiClassFilter& allowedClasses() const { return m_allowedClasses; }

    XoDbObjectId m_objectId;
    XoGePoint3d m_pickPoint;

private:
    ZelUiClassFilter m_allowedClasses;
    bool m_rejectsLocked = false, m_isNullAllowed = false, m_hasShortClassMessage = false;
};
