/*
 * Follows a style by its name from any drawing to the point where something can be drawn with it,
 * because the copy in the working drawing has an id of its own. The base class fixes the sequence
 * of import, stored default and then either the object being created or the command line. Derived
 * classes vary the command text, the way an object's style is read and set, and whether a default
 * is stored. Without a row, the object being created can still receive the style, but no command
 * can be sent.
 */
#include "styles/browser/commands/AddingCommands.h"

#include <cwctype>

#include "base/app/Application.h"
#include "base/data/ObjectPtr.h"
#include "base/entity/DbEntity.h"
#include "base/entity/StyleExtensions.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/selection/Selection.h"
#include "system/process/Output.h"
#include "ui/styles/StyleHelper.h"

using Volo::ErrorStatus;

namespace {

// Names come from other people's drawings. On the command line a control character would end the answer, and "(" or
// "!" would start a LISP expression.
bool isSafeToType(const ZelRmCString& name) {
    // Leading spaces are skipped, so with two spaces before a parenthesis first is 2 and the name
    // is refused, whereas "A(1)" passes. An empty or blank name gives npos and is refused as well.
    const size_t first = name.find_first_not_of(L' ');
    return first != ZelRmCString::npos && name[first] != L'(' && name[first] != L'!' &&
           std::none_of(name.begin(), name.end(), [](wchar_t c) { return std::iswcntrl(static_cast<wint_t>(c)); });
}

const ZelDbEntityRoutingPrefEx* routingExtension(const XoDbObject& object) {
    return xoCast<ZelDbEntityRoutingPrefEx>(object.queryX(ZelDbEntityRoutingPrefEx::desc()));
}

}  // namespace

std::unique_ptr<ZelRegDefsUi> openStyleDefaults(const ZelDiAddTableRow* row) {
    const ZelAppVrk* const application = row ? zelBaseFindApp(row->application) : nullptr;
    return application ? std::make_unique<ZelRegDefsUi>(xodbWorkingDatabase(), application, row->promptKey) : nullptr;
}

ErrorStatus ZelDiImpStyleCmdAdding::execute(XoDbObjectId style) {
    ZelRmCString name;
    ErrorStatus status = readName(style, name);
    if (status == ErrorStatus::Ok && !isInDrawing(name))
        status = ZelDiImpStyleCmdImporting(m_styleClass).execute(style);
    if (status != ErrorStatus::Ok)
        return status;
    // The default is stored before the command is sent, because a command text without the name
    // relies on it.
    rememberStyleName(name);
    return targetsCreatingObject() ? applyToCreating(name) : sendAddCommand(name);
}

ErrorStatus ZelDiImpStyleCmdAdding::sendAddCommand(const ZelRmCString& styleName) const {
    // This check also covers the getAddCommandText versions, which use m_row and its addCommand
    // without testing them.
    if (!m_row || !m_row->addCommand)
        return ErrorStatus::NoDictionary;
    if (!xoapCurrentDocument())
        return ErrorStatus::NoCurrentDocument;
    ZelRmCString text;
    if (const ErrorStatus status = getAddCommandText(styleName, text); status != ErrorStatus::Ok)
        return status;
    // With an addCommand of "FooAdd" and the style "Oak", the _Style form of the text becomes
    // "^C^CFooAdd _Style Oak" plus the line end.
    if (cancelsActiveCommand())
        text = xoFormat(L"^C^C%s", text);
    if (keepsPickfirst())
        xoedSetKeepPickfirstSelectionSet(true);
    do_cmd(text.c_str());
    return ErrorStatus::Ok;
}

bool ZelDiImpStyleCmdAdding::skipsCreatingObject() const {
    // The flag is tested only when there is a row, so a null row does not skip the object being
    // created.
    return m_row && m_row->flags & ZelDiAddTableRow::kNeverApplied;
}

ErrorStatus ZelDiImpStyleCmdAdding::getAddCommandText(const ZelRmCString&, ZelRmCString& text) const {
    text = m_row->addCommand;
    return ErrorStatus::Ok;
}

void ZelDiImpStyleCmdAdding::rememberStyleName(const ZelRmCString& styleName) const {
    if (const auto defaults = openStyleDefaults(m_row); defaults && m_row->styleOption)
        defaults->setText(m_row->styleOption, styleName.c_str());
}

// --- Structural members ---

ErrorStatus ZelDiImpStyleCmdAddingEx::getAddCommandText(const ZelRmCString& styleName, ZelRmCString& text) const {
    if (!isSafeToType(styleName))
        return ZelDiImpStyleCmdAdding::getAddCommandText(styleName, text);  // the name is the command's default
    text = xoFormat(L"%s _Style %s\n", m_row->addCommand, styleName);
    return ErrorStatus::Ok;
}

// --- System definitions ---

ErrorStatus ZelDiImpSysDefCmdAdding::getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const {
    IVunStyleHelper* const systems = ZelStyleHelper::theHelper().wbxStyleHelper();
    // A missing helper makes targetsCreatingObject answer false, so execute goes on to the add
    // command.
    return systems ? systems->getSystemId(entity, style) : ErrorStatus::ServiceNotRegistered;
}

ErrorStatus ZelDiImpSysDefCmdAdding::setStyleId(ZelDbEntity& entity, XoDbObjectId style) const {
    IVunStyleHelper* const systems = ZelStyleHelper::theHelper().wbxStyleHelper();
    return systems ? systems->setSystemId(entity, style) : ErrorStatus::ServiceNotRegistered;
}

ErrorStatus ZelDiImpSysDefCmdAdding::getAddCommandText(const ZelRmCString& styleName, ZelRmCString& text) const {
    // There is no fallback to the plain command here: rememberStyleName stores nothing in this
    // class, so the command would start without the chosen system.
    if (!isSafeToType(styleName))
        return ErrorStatus::InvalidInput;
    text = xoFormat(L"%s _System %s\n", m_row->addCommand, styleName);
    return ErrorStatus::Ok;
}

// --- Routing preferences ---

ErrorStatus ZelDiImpCmdAddingRoutingRef::getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const {
    const ZelDbEntityRoutingPrefEx* const extension = routingExtension(entity);
    return extension ? extension->getStyleId(entity, style) : ErrorStatus::NotApplicable;
}

ErrorStatus ZelDiImpCmdAddingRoutingRef::applyToCreatingObject(IVoloBaseObject2& wrapper, XoDbObjectId style) const {
    // applyToCreating comes here because setStyleId of this class returns UseCreatedObject. The
    // entity serves only to find the extension and is closed before the extension gets the
    // wrapper, so that it is not still open here while the style is set.
    ZelObjExPtr<ZelDbEntity> entity(&wrapper);
    const ZelDbEntityRoutingPrefEx* const extension = entity ? routingExtension(*entity) : nullptr;
    entity.close();
    return extension ? extension->setOnCreatingObject(wrapper, style) : ErrorStatus::NotApplicable;
}
