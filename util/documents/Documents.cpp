#include "util/documents/Documents.h"

#include "base/app/VariableNames.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/objects/Layout.h"
#include "siblings/project/Project.h"
#include "system/files/Path.h"
#include "util/documents/SysVarStack.h"
#include "util/files/FileName.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

namespace {

std::vector<XoApDocument*> documents() {
    return xoapDocManager() ? xoapDocManager()->documents() : std::vector<XoApDocument*>();
}

bool wasWrittenByOlderVersion(XoDbDatabase* database) {
    if (!zelBaseSession())
        return false;
    Zel::setUpDatabase(database);
    const ZelDatabaseDataZelBase* const data = zelBaseSession()->databaseData(database);
    return data && data->KWPDwgVersion != ZelDatabaseDataZelBase::kCurrentVersion;
}

}  // namespace

ErrorStatus Zelu::getDrawingFileName(XoDbDatabase* database, ZelRmCString& name) {
    if (!database)
        return ErrorStatus::NoDatabase;
    const XoApDocument* const document = xoapDocManager() ? xoapDocManager()->ownDocument(database) : nullptr;
    name = document ? document->fileName() : database->getFilename();
    return ErrorStatus::Ok;
}

XoApDocument* Zelu::findDocument(const ZelRmCString& fileName) {
    XoApDocument* readOnly = nullptr;
    for (XoApDocument* document : documents()) {
        if (!isSamePath(document->fileName(), fileName))
            continue;
        if (!document->isReadOnly())
            return document;
        readOnly = document;
    }
    return readOnly;
}

XoApDocument* Zelu::findDocumentOfDatabase(const XoDbDatabase* database) {
    for (XoApDocument* document : documents()) {
        if (database && document->database() == database)
            return document;
    }
    return nullptr;
}

XoApDocument* Zelu::activeDocument() {
    XoApDocManager* const manager = xoapDocManager();
    if (!manager)
        return nullptr;
    XoApDocument* const active = manager->activeDocument();
    return active || xoedFiberWorld() ? active : manager->curDocument();
}

XoApDocument* Zelu::openDrawing(const ZelRmCString& fileName, XoDbDatabase*& database, bool update, int shareMode,
                                bool readCompletely) {
    if (XoApDocument* const document = findDocument(fileName)) {
        database = document->database();
        return document;
    }
    database = nullptr;
    ZelRmCString path = fileName;
    makeFullPath(path);
    auto drawing =
        std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
    if (drawing->readDwgFile(path.c_str(), shareMode >= 2 && shareMode <= 4 ? shareMode : 1) != ErrorStatus::Ok)
        return nullptr;
    const bool mustUpdate = update && wasWrittenByOlderVersion(drawing.get());
    if ((readCompletely || mustUpdate) && drawing->closeInput(true) != ErrorStatus::Ok)
        return nullptr;
    if (mustUpdate)
        Zel::updateDatabase(drawing.get());
    database = drawing.release();
    return nullptr;
}

bool Zelu::isSamePath(const ZelRmCString& first, const ZelRmCString& second) {
    return XoPath::isSame(ZelProject::normalisePath(first), ZelProject::normalisePath(second));
}

void Zelu::makeFullPath(ZelRmCString& path) {
    path = XoPath::full(path);
}

ErrorStatus Zelu::chooseFromIds(XoDbObjectId byDefault, const XoDbObjectIdArray& ids, XoDbObjectId& chosen) {
    if (ids.isEmpty())
        return ErrorStatus::NotApplicable;
    const int index = ZelProject::choosePathIndex(ids.length());
    chosen = index == ids.length() ? byDefault : ids[static_cast<size_t>(std::max(index, 0))];
    return ErrorStatus::Ok;
}

bool Zelu::isNotDxfDocument(const XoDbDatabase* database) {
    if (!database)
        database = xodbWorkingDatabase();
    ZelRmCString name;
    if (!database || zelBaseDatabaseFileName(database, name))
        return false;
    const XoApDocument* const document = xoapCurrentDocument();
    if (!document || !*document->fileName())
        return false;
    ZelRmCString extension;
    ZelFileName::splitExtension(document->fileName(), nullptr, nullptr, &extension);
    return !extension.equalsNoCase(L".dxf");
}

void Zelu::getCurrentViewport(XoDbObjectId& viewport, int& number) {
    number = 0;
    viewport = xoedGetCurViewportObjectId();
    if (!viewport.isNull())
        return;
    number = -1;
    getSysVar(Zel::Variable::kViewportNumber, number);
}

XoGeVector3d& Zelu::normalizedViewDirection(XoGeVector3d& direction) {
    return direction = viewDirection().normal();
}

bool Zelu::isRibbonOn() {
    int state = 0;
    return getSysVar(L"RIBBONSTATE", state) == ErrorStatus::Ok && state > 0;
}

void* Zelu::queryGraphicsConfig() {
    return nullptr;
}
