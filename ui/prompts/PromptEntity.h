// The Prompt family's prompts for objects.
#pragma once

#include "host/db/OpenObject.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/Prompt.h"

class XoDbEntity;

// One entity. A miss and a wrong class are told, and asked again.
class ZelUiPromptEntity : public ZelUiPrompt {
public:
    ZelUiPromptEntity(const wchar_t* message, const wchar_t* keywords, XoRxClass* wantedClass);  // null: all classes
    int run() override { return go(); }
    virtual int go();

    void addClass(XoRxClass* objectClass) { wantedClasses.add(objectClass); }
    bool checkClass(XoDbObjectId id) const;             // tells the user which classes are wanted
    XoDbEntity* openEntity(XoDb::OpenMode mode) const;  // the picked one, for the caller to close; null when it fails

    XoDbObjectId entityId;
    ZelUiClassFilter wantedClasses;
    bool nullAllowed = false;
    XoGePoint3d pickPoint;  // UCS
};

// Asks nothing: parts of objects are picked by other prompts.
class ZelUiPromptSubentity : public ZelUiPromptEntity {
public:
    using ZelUiPromptEntity::ZelUiPromptEntity;
    int go() override { return PromptResult::Cancelled; }

    void setSubentityType(int32_t type) { m_subentityType = type; }
    int32_t markerAt(int index) const;  // -1 without one

private:
    int32_t m_subentityType = 0;
    XoArray<int32_t> m_markers;
};

// Any number of entities; those of other classes are dropped without a word.
class ZelUiPromptSelectEnt : public ZelUiPrompt {
public:
    ZelUiPromptSelectEnt(const wchar_t* message, const wchar_t* keywords, XoRxClass* wantedClass);  // null: all classes
    int run() override { return go(); }
    virtual int go();  // asks again while nothing wanted was selected

    void setClass(XoRxClass* objectClass);  // the only one
    void addClass(XoRxClass* objectClass) { m_wantedClasses.add(objectClass); }
    bool checkClass(XoDbObjectId id) const { return m_wantedClasses.takes(id); }
    XoDbObjectIdArray& objectIds() { return m_objectIds; }

private:
    XoDbObjectIdArray m_objectIds;
    ZelUiClassFilter m_wantedClasses;
};
