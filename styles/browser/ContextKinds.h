// Contexts for the kinds of style whose objects cannot be told apart by their class alone. They consult the plug-ins
// of ZelStyleHelper.
#pragma once

#include "styles/browser/StyleContext.h"

// The beams, the columns or the braces among the structural members.
class ZelDiImpStructuralMemberContext : public ZelDiImpStyleContext {
public:
    ZelDiImpStructuralMemberContext(const ZelStyleRegisterData& record, const wchar_t* memberName);

    bool isApplicable(const XoDbObject* object) const override;
    Command getAddingCommand() const override;

private:
    ZelRmCString m_memberName;
};

// The styles of the building systems.
class ZelDiImpWBXStyleContext : public ZelDiImpStyleContext {
public:
    explicit ZelDiImpWBXStyleContext(const ZelStyleRegisterData& record) : ZelDiImpStyleContext(record) {}

    // Returns NotApplicable for "Standard", except among system definitions and routing preferences.
    Volo::ErrorStatus validateStyle(XoDbObjectId style, const wchar_t* name) const override;

protected:
    ZelDiImpWBXStyleContext(const ZelStyleRegisterData& record, XoRxClass* objectClass)
        : ZelDiImpStyleContext(record, objectClass), m_isSystemDefinition(true) {}

    ZelRmCString findCategory() const override;
    // Whether the context applies to the object that is being created; `otherwise` while there is none.
    bool appliesToCreatingObject(bool otherwise) const;

private:
    bool m_isSystemDefinition = false;
};

class ZelDiImpSystemDefContext : public ZelDiImpWBXStyleContext {
public:
    ZelDiImpSystemDefContext(const ZelStyleRegisterData& record, const ZelRmCString& displayText);
    ZelDiImpSystemDefContext(const ZelStyleRegisterData& record, XoRxClass& objectClass);

    const wchar_t* stylePropertyName() const override { return L"SystemId"; }
    bool isApplicable(const XoDbObject* object) const override;  // not to subclasses of the object class
    bool allowAddingObject() const override;
    Command getAddingCommand() const override;
    Command getApplyingCommand() const override;
    virtual int32_t systemKind() const;  // as IVunStyleHelper::systemKind numbers them
};

class ZelDiImpElecSystemDefContext : public ZelDiImpSystemDefContext {
public:
    ZelDiImpElecSystemDefContext(const ZelStyleRegisterData& record, const ZelRmCString& displayText, int32_t index);
    ZelDiImpElecSystemDefContext(const ZelStyleRegisterData& record, int32_t index, XoRxClass& objectClass);

    Volo::ErrorStatus validateStyle(XoDbObjectId style, const wchar_t* name) const override;
    int32_t systemKind() const override { return m_index; }

private:
    int32_t m_index;
};

class ZelDiImpRoutingPreference : public ZelDiImpWBXStyleContext {
public:
    ZelDiImpRoutingPreference(const ZelStyleRegisterData& record, ZelRmCStringArray classNames,
                              const ZelRmCString& displayText);

    const wchar_t* stylePropertyName() const override { return L"RoutingPreferenceId"; }
    bool isApplicable(const XoDbObject* object) const override;
    bool allowAddingObject() const override;
    Command getAddingCommand() const override;
    Command getApplyingCommand() const override;

private:
    ZelRmCStringArray m_classNames;
};

// Returns the contexts of a registered kind of style: none if the browser does not know the kind.
std::vector<std::unique_ptr<ZelDiImpStyleContext>> zelCreateStyleContexts(const ZelStyleRegisterData& record);
