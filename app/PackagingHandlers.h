// Base classes of the handlers that ZelBundlorManager lists. Each operation serves the method of the same name in
// siblings/packaging/PackagingCallbacks.h, which also names the arguments.
#pragma once

#include "app/Packaging.h"
#include "siblings/packaging/PackagingCallbacks.h"

// Each operation has a body, so a handler overrides only what it needs. Handlers can come from
// separately built libraries, so the order of the virtual functions counts: inserting or moving
// one shifts the slots of those after it, and such libraries must be rebuilt.
class ZelBundlorMainDlgCallback : public CObject {
    XO_SERIAL(ZelBundlorMainDlgCallback)
public:
    virtual HRESULT dialogOpened() { return E_NOTIMPL; }
    virtual HRESULT dialogAccepted() { return E_NOTIMPL; }
    virtual HRESULT dialogCancelled() { return E_NOTIMPL; }
    virtual HRESULT fileIncluded(const wchar_t*) { return E_NOTIMPL; }
    virtual HRESULT fileExcluded(const wchar_t*) { return E_NOTIMPL; }
    // The answer is an HRESULT, not a bool. E_NOTIMPL is nonzero, so testing the default as a
    // truth value would read it as a veto.
    virtual HRESULT vetoesClosing() { return E_NOTIMPL; }
    virtual HRESULT setupCreated(IPackagingSetup*) { return E_NOTIMPL; }
    virtual HRESULT setupRenamed(IPackagingSetup*) { return E_NOTIMPL; }
    // Both arguments have the same type, so the compiler won't notice if an override swaps them.
    virtual HRESULT setupCopied(IPackagingSetup*, IPackagingSetup*) { return E_NOTIMPL; }
    virtual HRESULT setupSelected(IPackagingMainDialog*, IPackagingSetup*) { return E_NOTIMPL; }
    virtual HRESULT setupChanged(IPackagingSetup*) { return E_NOTIMPL; }
    virtual HRESULT setupDeleted(IPackagingSetup*) { return E_NOTIMPL; }
    virtual HRESULT setupsOpened() { return E_NOTIMPL; }
    virtual HRESULT setupsClosed() { return E_NOTIMPL; }
    virtual HRESULT notesChanged(const wchar_t*) { return E_NOTIMPL; }
    virtual HRESULT reportRequested() { return E_NOTIMPL; }
    virtual HRESULT helpRequested() { return E_NOTIMPL; }
};

// Shares no base with the main dialog's callback but CObject, and has its own list, although
// several operations have the same names.
class ZelBundlorSetupDlgCallback : public CObject {
    XO_SERIAL(ZelBundlorSetupDlgCallback)
public:
    virtual HRESULT dialogOpened(CWnd*, IPackagingSetup*, IPackagingMainDialog*, CComboBox*) { return E_NOTIMPL; }
    virtual HRESULT packageTypeChanged() { return E_NOTIMPL; }
    virtual HRESULT folderChanged() { return E_NOTIMPL; }
    virtual HRESULT formatSelected() { return E_NOTIMPL; }
    virtual HRESULT dialogAccepted() { return E_NOTIMPL; }
    virtual HRESULT dialogCancelled() { return E_NOTIMPL; }
    // The default leaves the argument as the caller set it.
    virtual HRESULT chosenFormat(uint32_t&) { return E_NOTIMPL; }
    virtual HRESULT helpRequested() { return E_NOTIMPL; }
};

class ZelBundlorAddFileNotificationHandler : public CObject {
    XO_SERIAL(ZelBundlorAddFileNotificationHandler)
public:
    virtual HRESULT fileFound(const wchar_t*) { return E_NOTIMPL; }
    virtual HRESULT fileAdded(const wchar_t*) { return E_NOTIMPL; }
    virtual HRESULT fileMissing(const wchar_t*) { return E_NOTIMPL; }
};

// endDrawing gets no arguments, so a handler that needs the drawing there has to keep it from
// beginDrawing. By COM's rules it must then hold its own reference to the IUnknown.
class ZelBundlorDatabaseNotificationHandler : public CObject {
    XO_SERIAL(ZelBundlorDatabaseNotificationHandler)
public:
    // The default doesn't write the last argument, and neither does that of convertDrawing.
    virtual HRESULT beginDrawing(IUnknown*, const wchar_t*, const wchar_t*, int32_t&) { return E_NOTIMPL; }
    virtual HRESULT endDrawing() { return E_NOTIMPL; }
    virtual HRESULT convertDrawing(IUnknown*, const wchar_t*, const wchar_t*, int32_t&) { return E_NOTIMPL; }
};
