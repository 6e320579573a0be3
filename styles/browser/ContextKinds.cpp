/*
 * Decides which objects a style context serves, whether a style can be added to the object being
 * created, and which command adds or applies it. The discipline table turns the add table's
 * category order into a category text and a system kind, on which the building system contexts
 * rely. Plug-ins are fetched from ZelStyleHelper at each call and tested for null, so a missing
 * one gives a negative answer or an error status. The constructors set the keys and display names
 * that tell apart several contexts made from one record.
 */
#include "styles/browser/ContextKinds.h"

#include "base/data/ObjectPtr.h"
#include "base/entity/DbEntity.h"
#include "styles/browser/BrowserTexts.h"
#include "styles/browser/commands/AddingCommands.h"
#include "styles/browser/commands/ApplyingCommands.h"
#include "ui/styles/StyleHelper.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using ZelBrowser::Text;

namespace {

struct MemberType {
    std::wstring_view name;
    Text displayText;
};
constexpr MemberType kMemberTypes[] = {{L"Beam", Text::Beam}, {L"Column", Text::Column}, {L"Brace", Text::Brace}};

// These values are compared with what the plug-in's systemKind returns for an object, so they must
// keep its numbering.
enum SystemKind : int32_t { kNoSystem = 0, kDuctSystem = 1, kPipeSystem = 2, kSchematicSystem = 7 };

// By the category order of the add table.
struct Discipline {
    int32_t order;
    Text category;
    SystemKind systemKind;
};
// Orders 7 and 8 differ in category but share system kind 7. Order 4 has no kind here, since the
// electrical contexts override systemKind and return their own index.
constexpr Discipline kDisciplines[] = {
    {4, Text::Electrical, kNoSystem},      {5, Text::Hvac, kDuctSystem},           {6, Text::Piping, kPipeSystem},
    {7, Text::Plumbing, kSchematicSystem}, {8, Text::Schematic, kSchematicSystem},
};

// An order outside the table is no error: 9, for instance, gives the general BuildingSystems
// category and kNoSystem.
Discipline disciplineOf(int32_t order) {
    for (const Discipline& discipline : kDisciplines)
        if (discipline.order == order)
            return discipline;
    return {order, Text::BuildingSystems, kNoSystem};
}

}  // namespace

// --- Structural members ---

ZelDiImpStructuralMemberContext::ZelDiImpStructuralMemberContext(const ZelStyleRegisterData& record,
                                                                 const wchar_t* memberName)
    : ZelDiImpStyleContext(record), m_memberName(memberName) {
    // All three member contexts come from the same record, so the member name is needed to keep
    // their keys distinct, as in "ZEL_STRUCTURALMEMBER_STYLES:Beam".
    m_contextKey = xoFormat(L"%s:%s", record.getKey(), memberName);
    // A member name that is not in the table leaves the display name as the base class set it.
    for (const MemberType& type : kMemberTypes)
        if (type.name == memberName)
            m_displayTypeName = zelText(type.displayText);
}

// Beams, columns and braces share a class, so the plug-in has to tell them apart after the base
// class has accepted the object. Without the plug-in the context applies to nothing.
bool ZelDiImpStructuralMemberContext::isApplicable(const XoDbObject* object) const {
    IZelStructuralMemberStyleHelper* const members = ZelStyleHelper::theHelper().structuralMemberStyleHelper();
    return ZelDiImpStyleContext::isApplicable(object) && members &&
           members->checkMember(*object, m_memberName.c_str()) == ErrorStatus::Ok;
}

ZelDiImpStyleContext::Command ZelDiImpStructuralMemberContext::getAddingCommand() const {
    return std::make_unique<ZelDiImpStyleCmdAddingEx>(data().styleClass(), addTableRow());
}

// --- Building systems ---

ErrorStatus ZelDiImpWBXStyleContext::validateStyle(XoDbObjectId, const wchar_t* name) const {
    // The flag is set by the protected constructor, which routing preferences use too, so
    // "Standard" is refused only for the plain building system styles.
    const bool isReserved = !m_isSystemDefinition && ZelRmCString(name) == Zel::kStandardName;
    return isReserved ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

ZelRmCString ZelDiImpWBXStyleContext::findCategory() const {
    return zelText(disciplineOf(categoryOrder()).category);
}

// Calls the virtual isApplicable, so each derived context applies its own rule to the new object.
// Something being created that is not a ZelDbEntity gives false, not `otherwise`.
bool ZelDiImpWBXStyleContext::appliesToCreatingObject(bool otherwise) const {
    IVoloBaseObject2* const wrapper = ZelStyleHelper::theHelper().creatingObject();
    if (!wrapper)
        return otherwise;
    const ZelObjExPtr<ZelDbEntity> entity(wrapper);
    return entity && isApplicable(entity.get());
}

// --- System definitions ---

ZelDiImpSystemDefContext::ZelDiImpSystemDefContext(const ZelStyleRegisterData& record, const ZelRmCString& displayText)
    : ZelDiImpWBXStyleContext(record, nullptr) {
    m_displayTypeName = displayText;
}

ZelDiImpSystemDefContext::ZelDiImpSystemDefContext(const ZelStyleRegisterData& record, XoRxClass& objectClass)
    : ZelDiImpWBXStyleContext(record, &objectClass) {
    // One record can yield a context for each of several classes, so the class name is part of the
    // key: "SYSDEF:VUN_DUCTSYSTEMDEFS:VunDbDuct" beside the one for VunDbDuctFlex.
    m_contextKey = xoFormat(L"SYSDEF:%s:%s", record.getKey(), objectClass.name());
}

bool ZelDiImpSystemDefContext::isApplicable(const XoDbObject* object) const {
    if (!object)
        return false;
    // A context with a class name compares the exact class and never asks the plug-in. One without
    // a class goes by system kind instead, so it can match objects of different classes.
    if (!data().objectClassName.isEmpty())
        return object->isA() == data().objectClass();
    IVunStyleHelper* const systems = ZelStyleHelper::theHelper().wbxStyleHelper();
    return systems && systems->systemKind(*object) == systemKind();
}

// While nothing is being created, a context with an object class allows adding and one without
// refuses.
bool ZelDiImpSystemDefContext::allowAddingObject() const {
    return appliesToCreatingObject(!data().objectClassName.isEmpty());
}

ZelDiImpStyleContext::Command ZelDiImpSystemDefContext::getAddingCommand() const {
    // The first test matters when the lookup finds no such class: a context without a class would
    // otherwise compare null with null and lose its adding command.
    if (data().objectClass() && data().objectClass() == xorxFindClass(L"VunDbBuildingServiceMember"))
        return nullptr;
    return std::make_unique<ZelDiImpSysDefCmdAdding>(data().styleClass(), addTableRow());
}

ZelDiImpStyleContext::Command ZelDiImpSystemDefContext::getApplyingCommand() const {
    return std::make_unique<ZelDiImpCmdApplySystemDef>(data().styleClass(), data().objectClass());
}

// Derived from the category order, so both 7 and 8 give kSchematicSystem. It is virtual because
// that order cannot separate the electrical systems from one another.
int32_t ZelDiImpSystemDefContext::systemKind() const {
    return disciplineOf(categoryOrder()).systemKind;
}

ZelDiImpElecSystemDefContext::ZelDiImpElecSystemDefContext(const ZelStyleRegisterData& record,
                                                           const ZelRmCString& displayText, int32_t index)
    : ZelDiImpSystemDefContext(record, displayText), m_index(index) {
    // The conduit, wire and cable tray contexts share one dictionary key, so the index separates
    // them: wires get "VUN_ELECSYSTEMDEFS:3". The constructor that takes a class keeps the SYSDEF
    // key of its base.
    m_contextKey = xoFormat(L"%s:%d", record.getKey(), index);
}

ZelDiImpElecSystemDefContext::ZelDiImpElecSystemDefContext(const ZelStyleRegisterData& record, int32_t index,
                                                           XoRxClass& objectClass)
    : ZelDiImpSystemDefContext(record, objectClass), m_index(index) {}

// Replaces the check for "Standard" with the plug-in's own, which needs the index to know the
// electrical system meant. With no plug-in the style is not accepted.
ErrorStatus ZelDiImpElecSystemDefContext::validateStyle(XoDbObjectId style, const wchar_t* name) const {
    IVunStyleHelper* const systems = ZelStyleHelper::theHelper().wbxStyleHelper();
    return systems ? systems->validateStyle(m_index, style, name) : ErrorStatus::ServiceNotRegistered;
}

// --- Routing preferences ---

ZelDiImpRoutingPreference::ZelDiImpRoutingPreference(const ZelStyleRegisterData& record, ZelRmCStringArray classNames,
                                                     const ZelRmCString& displayText)
    : ZelDiImpWBXStyleContext(record, nullptr), m_classNames(std::move(classNames)) {
    m_displayTypeName = displayText;
}

// Unlike system definitions, this accepts subclasses through isKindOf. The classes are looked up
// by name at each call, so one that is not registered is passed over now and counts as soon as it
// is.
bool ZelDiImpRoutingPreference::isApplicable(const XoDbObject* object) const {
    return object && std::ranges::any_of(m_classNames, [&](const ZelRmCString& name) {
               const XoRxClass* const served = xorxFindClass(name.c_str());
               return served && object->isKindOf(served);
           });
}

// Nothing can be added until an object is being created, and then only if it is of one of the
// served classes.
bool ZelDiImpRoutingPreference::allowAddingObject() const {
    return appliesToCreatingObject(false);
}

ZelDiImpStyleContext::Command ZelDiImpRoutingPreference::getAddingCommand() const {
    return std::make_unique<ZelDiImpCmdAddingRoutingRef>(data().styleClass(), addTableRow());
}

ZelDiImpStyleContext::Command ZelDiImpRoutingPreference::getApplyingCommand() const {
    return std::make_unique<ZelDiImpCmdApplyRoutingRef>(data().styleClass());
}
