// Called only by other modules.
// The Prompt family's prompts for objects.
#pragma once

#include "host/db/OpenObject.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/Prompt.h"

class XoDbEntity;

// Asks for one entity. After a miss or a wrong class, prints a message and asks again.
class ZelUiPromptEntity : public ZelUiPrompt {
public:
    ZelUiPromptEntity(const ZelRmCString& message, const ZelRmCString& keywords,
                      XoRxClass* wantedClass);  // null: all classes
    int run() override { return go(); }
    virtual int go();

    void addClass(XoRxClass* objectClass) { wantedClasses.add(objectClass); }
    bool checkClass(XoDbObjectId id) const;  // prints which classes are wanted if this is another one
    // Opens the picked one, which the caller must close; null on failure.
    XoDbEntity* openEntity(XoDb::OpenMode mode) const;

    XoDbObjectId entityId;
    ZelUiClassFilter wantedClasses;
    bool nullAllowed = false;
    XoGePoint3d pickPoint;  // UCS
};

// Always returns Cancelled without asking: ZelUiPrSubentity picks parts of objects.
class ZelUiPromptSubentity : public ZelUiPromptEntity {
public:
    using ZelUiPromptEntity::ZelUiPromptEntity;
    int go() override { return PromptResult::Cancelled; }

    void setSubentityType(int32_t type) { m_subentityType = type; }
    int32_t markerAt(int index) const;  // -1 if out of range

private:
    int32_t m_subentityType = 0;
    XoArray<int32_t> m_markers;
};

// Asks for any number of entities. Those of other classes are dropped without a message.
class ZelUiPromptSelectEnt : public ZelUiPrompt {
public:
    ZelUiPromptSelectEnt(const ZelRmCString& message, const ZelRmCString& keywords,
                         XoRxClass* wantedClass);  // null: all classes
    int run() override { return go(); }
    virtual int go();  // asks again if no wanted entity was selected

    void setClass(XoRxClass* objectClass);  // replaces all others
    void addClass(XoRxClass* objectClass) { m_wantedClasses.add(objectClass); }
    bool checkClass(XoDbObjectId id) const { return m_wantedClasses.takes(id); }
    XoDbObjectIdArray& objectIds() { return m_objectIds; }

private:
    XoDbObjectIdArray m_objectIds;
    ZelUiClassFilter m_wantedClasses;
};
