/*
 * Holds the steps that the palette commands share: finding a style by name in the working drawing,
 * setting it on the object being created, and importing it. Derived classes choose through
 * getStyleId, setStyleId and styleExtension which kind of style is meant. An import runs under a
 * document lock unless an object with a style of the command's class is being created. The
 * dictionary's listeners are told after a successful import and after a style has been set on the
 * object being created.
 */
#include "styles/browser/commands/StyleCommand.h"

#include "base/data/ObjectPtr.h"
#include "base/entity/DbEntity.h"
#include "base/entity/StyleExtensions.h"
#include "base/session/DrawingEvents.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "styles/DocumentLock.h"
#include "styles/browser/BrowserTexts.h"
#include "ui/styles/StyleHelper.h"
#include "ui/styles/StyleRegister.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/ObjectCopier.h"

using Volo::ErrorStatus;
using ZelBrowser::Text;

namespace {

ZelRmCString fileNameOf(XoDbDatabase* db) {
    ZelRmCString name;
    // If the database yields no file name, the name comes from the document that owns it.
    if (!zelBaseDatabaseFileName(db, name))
        if (const XoApDocument* unsaved = xoapDocManager()->ownDocument(db))
            name = unsaved->fileName();
    return name;
}

}  // namespace

// --- Reading and setting the style of an object ---

ErrorStatus ZelDiImpStyleCommand::getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const {
    style = entity.styleId();
    // A null id becomes an error, so targetsCreatingObject passes over an object without a style.
    return style.isNull() ? ErrorStatus::NullObjectId : ErrorStatus::Ok;
}

ErrorStatus ZelDiImpStyleCommand::setStyleId(ZelDbEntity& entity, XoDbObjectId style) const {
    return entity.setStyleId(style);
}

ErrorStatus ZelDiImpStyleCommand::applyToCreatingObject(IVoloBaseObject2&, XoDbObjectId) const {
    // Reached when setStyleId returns UseCreatedObject, so a class that returns it must override
    // this method as well.
    return ErrorStatus::NotDone;
}

const ZelDbEntityStyleExBase* ZelDiImpStyleCommand::styleExtension(const XoDbObject& object) const {
    return xoCast<ZelDbEntityStyleEx>(object.queryX(ZelDbEntityStyleEx::desc()));
}

// --- The working drawing ---

ErrorStatus ZelDiImpStyleCommand::readName(XoDbObjectId style, ZelRmCString& name) {
    const ZelObjExPtr<ZelDbDictRecord> record(style, XoDb::OpenMode::ForRead);
    if (record)
        name = record->objectName();
    return record.status();
}

ErrorStatus ZelDiImpStyleCommand::findInDrawing(const ZelRmCString& name, XoDbObjectId& style) const {
    const std::unique_ptr<ZelDict> styles(ZelStyleHelper::theHelper().openDictForClass(m_styleClass));
    return styles ? styles->idOf(name.c_str(), style) : ErrorStatus::NoDictionary;
}

bool ZelDiImpStyleCommand::isInDrawing(const ZelRmCString& name) const {
    XoDbObjectId found;
    // Any failure counts as absent, including a style class without a dictionary.
    return findInDrawing(name, found) == ErrorStatus::Ok;
}

void ZelDiImpStyleCommand::notifyDictionaryListeners() const {
    if (ZelStyleDictReactor* watcher = ZelStyleHelper::theHelper().dictReactorFor(m_styleClass))
        watcher->notifyModified();
}

// --- The object that is being created ---

bool ZelDiImpStyleCommand::targetsCreatingObject() const {
    if (skipsCreatingObject())
        return false;
    const ZelObjExPtr<ZelDbEntity> entity(ZelStyleHelper::theHelper().creatingObject());
    XoDbObjectId style;
    // The object's present style shows which kind it takes. The classes must be identical; a style
    // of a derived class does not match.
    return entity && getStyleId(*entity, style) == ErrorStatus::Ok && style.runtimeClass() == m_styleClass;
}

ErrorStatus ZelDiImpStyleCommand::applyToCreating(const ZelRmCString& name) const {
    XoDbObjectId style;
    ErrorStatus status = findInDrawing(name, style);
    if (status != ErrorStatus::Ok)
        return status;
    const XoComPtr<IVoloBaseObject2> wrapper(ZelStyleHelper::theHelper().creatingObject());
    {
        // The block ends the entity's use before applyToCreatingObject or modified works on the
        // same object through the wrapper.
        const ZelObjExPtr<ZelDbEntity> entity(wrapper.get());
        status = entity ? setStyleId(*entity, style) : entity.status();
    }
    if (status == ErrorStatus::UseCreatedObject)
        status = applyToCreatingObject(*wrapper.get(), style);
    if (status != ErrorStatus::Ok)
        return status;
    if (const auto object = wrapper.query<IVoloBaseObject>())
        object->modified();
    notifyDictionaryListeners();
    return ErrorStatus::Ok;
}

// --- Importing ---

template <class Import>
ErrorStatus ZelDiImpStyleCmdImporting::whileLocked(Import import) const {
    if (targetsCreatingObject())
        return import();
    const ZelDiDocumentLock lock(L"Import Styles", zelText(Text::ImportStyles).c_str(), xoapCurrentDocument());
    // The result is computed before lock is destroyed, so the whole import runs under it.
    return lock.status() == ErrorStatus::Ok ? import() : lock.status();
}

ErrorStatus ZelDiImpStyleCmdImporting::execute(XoDbObjectId style) {
    if (style.database() && style.database() == xodbWorkingDatabase())
        return ErrorStatus::AlreadyInState;
    // Only names are compared: "Oak" from another drawing is not imported over an existing "Oak",
    // even if the two differ.
    if (ZelRmCString name; readName(style, name) == ErrorStatus::Ok && isInDrawing(name))
        return ErrorStatus::AlreadyInState;
    return whileLocked([&] { return importStyle(style, xodbWorkingDatabase()); });
}

ErrorStatus ZelDiImpStyleCmdImporting::execute(const XoDbObjectIdArray& styles) {
    if (styles.isEmpty())
        return ErrorStatus::InvalidInput;
    return whileLocked([&] {
        // The class name keeps the call on this class's version, even when a derived command
        // overrides execute to do more than import. Of three styles with one already present, two
        // can be copied, and the result is Ok in any case.
        for (const XoDbObjectId style : styles)
            ZelDiImpStyleCmdImporting::execute(style);  // one that fails must not stop the others
        return ErrorStatus::Ok;
    });
}

ErrorStatus ZelDiImpStyleCmdImporting::importStyle(XoDbObjectId style, XoDbDatabase* target) const {
    if (!target)
        return ErrorStatus::NoDatabase;
    ZelRmCString name;
    ErrorStatus status = readName(style, name);  // the copy would silently skip a style that it cannot read
    if (status != ErrorStatus::Ok)
        return status;
    constexpr uint32_t kKeepExisting = 0;
    constexpr bool kOverwrite = false, kContextFlag = true, kCloneFlag = true;
    status = Zelu::copyObjectsToDatabase(style.database(), {style}, m_styleClass, kKeepExisting, target, kOverwrite,
                                         kContextFlag, kCloneFlag);
    if (status != ErrorStatus::Ok)
        return status;
    // The file in the message is the one the style came from, not the drawing that receives it.
    zelPrint(Text::Imported, Zel::displayName(m_styleClass), name, fileNameOf(style.database()));
    notifyDictionaryListeners();
    return ErrorStatus::Ok;
}
