/*
 * Holds the identity and the settings of one library's application and supplies neutral defaults
 * for its operations, so a derived class overrides just what it needs. The dispatcher takes Ok
 * from a start step as leave to go on, so the defaults let an application start. The name for the
 * user comes from appDescription and falls back to the name given at construction.
 */
#include "base/app/Application.h"

#include <dlfcn.h>

#include "base/app/Decorators.h"
#include "base/app/SystemTools.h"
#include "host/db/Object.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelAppVrk, XoRxService, nullptr)

ZelAppVrk::ZelAppVrk(void* appId, const wchar_t* name, void* const* instance, const wchar_t* moduleName)
    : m_appId(appId),
      m_name(name),
      m_moduleName(moduleName),
      m_instance(instance),
      m_defaultSettings(ZelRegistryInfo::create(false, nullptr, name)),
      m_userSettings(std::make_unique<ZelRegistryInfoDesktop>(name)) {}

// The lookup uses the address of the handle variable, not the handle in it. The variable lies
// inside the library's image, so dladdr can name the file even before the handle is set. The
// result is empty if no library contains the address.
ZelRmCString ZelAppVrk::folder() const {
    Dl_info library = {};
    if (!dladdr(m_instance, &library) || !library.dli_fname)
        return {};
    const std::wstring path = xoFromUtf8(library.dli_fname);
    // For /opt/zel/ZelBase.vrk the last slash is at index 8, so the first 9 characters remain:
    // /opt/zel/. With no slash, npos + 1 wraps to 0 and the folder is empty.
    return path.substr(0, path.find_last_of(L'/') + 1);
}

ZelRmCString ZelAppVrk::displayName() const {
    ZelRmCString text;
    // The cast is needed because appDescription is not const, though this getter is. An override
    // must therefore leave the object unchanged.
    const_cast<ZelAppVrk*>(this)->appDescription(text);
    return text.isEmpty() ? m_name : text;
}

// By default, the operations do nothing.
void ZelAppVrk::requiredBaseModules(ZelRmCStringArray&) {}
void ZelAppVrk::requiredHostModules(ZelRmCStringArray&) {}
void ZelAppVrk::requiredModelerModules(ZelRmCStringArray&) {}
// A status other than Ok stops the start before the application is listed, and init is then not
// called.
ErrorStatus ZelAppVrk::addServiceDependencies() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::removeServiceDependencies() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::init() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::unload() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::registerCommands() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::unregisterCommands() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::bindCommandHelp() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::defineLispFunctions() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::undefineLispFunctions() {
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppVrk::invokeLispFunction() {
    return ErrorStatus::Ok;
}
void ZelAppVrk::applyDefaultAnnotationScale(XoDbDatabase*) {}
void ZelAppVrk::commandPrefix(ZelRmCString&, int32_t&) {}
ZelRmCString ZelAppVrk::hostProductQuery(bool) {
    return {};
}
void ZelAppVrk::appDescription(ZelRmCString&) {}
void ZelAppVrk::printVersion() {
    const auto& version = ZelSystemTools::productVersion();
    xoutPrintf(L"\n%s %d.%d.%d.%d", displayName(), version[0], version[1], version[2], version[3]);
}
void ZelAppVrk::xrefBind(XoDbDatabase*, int, XoDbObjectId) {}
void ZelAppVrk::xrefDetach(XoDbDatabase*, int, XoDbObjectId) {}
void ZelAppVrk::xrefUnload(XoDbDatabase*, int, XoDbObjectId) {}
void ZelAppVrk::xrefAttach(XoDbDatabase*, int, const wchar_t*, const Databases&) {}
void ZelAppVrk::xrefOverlay(XoDbDatabase*, int, const wchar_t*, const Databases&) {}
void ZelAppVrk::xrefReload(XoDbDatabase*, int, XoDbObjectId, const Databases&) {}
void ZelAppVrk::xrefPath(int, XoDbObjectId, const wchar_t*, const Databases&) {}
void ZelAppVrk::compareUndo(XoDbDatabase*, int) {}
void ZelAppVrk::checkOutBegins(XoDbDatabase*, XoDbDatabase*, XoDbObjectIdArray&) {}
void ZelAppVrk::checkOutEnded(XoDbDatabase*, XoDbDatabase*) {}
void ZelAppVrk::checkInBegins(XoDbDatabase*, XoDbDatabase*) {}
void ZelAppVrk::checkInEnded(XoDbDatabase*, XoDbDatabase*, const XoDbObjectIdArray&) {}
void ZelAppVrk::longTransactionAborted(XoDbDatabase*, XoDbDatabase*) {}
bool ZelAppVrk::inplaceEditRequest(const ZelRmCString&, bool) {
    return false;
}
