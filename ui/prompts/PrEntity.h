// Asks for one entity of certain classes. Only entities that it accepts are highlighted under the cursor.
#pragma once

#include "host/ed/input/InputContext.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/PrBase.h"

class ZelUiPrEntity : public ZelUiPrBase, public XoEdSSGetFilter {
public:
    using ZelUiPrBase::ZelUiPrBase;

    // After a miss, and for an entity of a wrong class or on a locked layer, prints a message and asks again. If the
    // entity can't be opened, reports that and returns Cancelled.
    int go() override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    // If none are added, all classes are allowed.
    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);
    Volo::ErrorStatus setRejectLocked(bool on);  // rejects objects on locked layers
    bool rejectLocked() const { return m_rejectsLocked; }
    void setNullAllowed(bool on) { m_isNullAllowed = on; }
    // A message that doesn't name the allowed classes.
    void setShortClassMessage(bool on) { m_hasShortClassMessage = on; }

    XoDbObjectId objectId() const { return m_objectId; }
    const XoGePoint3d& pickPoint() const { return m_pickPoint; }  // UCS

protected:
    // These check a picked entity and tell the user why it is rejected. checkLocked accepts everything unless
    // setRejectLocked is on.
    bool checkClass(XoDbObjectId id) const;
    bool checkLocked(XoDbObjectId id) const;
    void leaveOutOthers(XoDbFullSubentPath& highlight) const;  // empties the path unless its entity is accepted
    ZelUiQuestion entityQuestion();
    const ZelUiClassFilter& allowedClasses() const { return m_allowedClasses; }

    XoDbObjectId m_objectId;
    XoGePoint3d m_pickPoint;

private:
    ZelUiClassFilter m_allowedClasses;
    bool m_rejectsLocked = false, m_isNullAllowed = false, m_hasShortClassMessage = false;
};
