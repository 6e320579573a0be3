// The interfaces through which the host's packaging component notifies its clients.
#pragma once

#include "siblings/packaging/PackagingObjects.h"

class CComboBox;
class CWnd;

// `vetoesClosing` returns S_OK to keep the dialog open.
class ITransmittalUIMainDlgCallback : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingMainDialogCallback;

    virtual HRESULT dialogOpened() = 0;
    virtual HRESULT dialogAccepted() = 0;
    virtual HRESULT dialogCancelled() = 0;
    virtual HRESULT fileIncluded(const wchar_t* path) = 0;
    virtual HRESULT fileExcluded(const wchar_t* path) = 0;
    virtual HRESULT vetoesClosing() = 0;
    virtual HRESULT setupCreated(IPackagingSetup* setup) = 0;
    virtual HRESULT setupRenamed(IPackagingSetup* setup) = 0;
    virtual HRESULT setupCopied(IPackagingSetup* source, IPackagingSetup* copy) = 0;
    virtual HRESULT setupSelected(IPackagingMainDialog* dialog, IPackagingSetup* setup) = 0;
    virtual HRESULT setupChanged(IPackagingSetup* setup) = 0;
    virtual HRESULT setupDeleted(IPackagingSetup* setup) = 0;
    virtual HRESULT setupsOpened() = 0;
    virtual HRESULT setupsClosed() = 0;
    virtual HRESULT notesChanged(const wchar_t* notes) = 0;
    virtual HRESULT reportRequested() = 0;
    virtual HRESULT helpRequested() = 0;
};

// The item data of each entry in the format list is its format. If the user has chosen an entry that a client added,
// that client returns S_OK from `chosenFormat`, with the format to use.
class ITransmittalUISetupDlgCallback : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingSetupDialogCallback;

    virtual HRESULT dialogOpened(CWnd* dialog, IPackagingSetup* setup, IPackagingMainDialog* owner,
                                 CComboBox* formatList) = 0;
    virtual HRESULT dialogAccepted() = 0;
    virtual HRESULT dialogCancelled() = 0;
    virtual HRESULT packageTypeChanged() = 0;
    virtual HRESULT folderChanged() = 0;
    virtual HRESULT formatSelected() = 0;
    virtual HRESULT chosenFormat(uint32_t& format) = 0;
    virtual HRESULT helpRequested() = 0;
};

class ITransmittalAddFileNotificationHandler : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingAddFileHandler;

    virtual HRESULT fileFound(const wchar_t* path) = 0;
    virtual HRESULT fileAdded(const wchar_t* path) = 0;
    virtual HRESULT fileMissing(const wchar_t* path) = 0;
};

// Called for each drawing in the order begin, convert, end. The drawing implements IPackagedDatabase.
class ITransmittalDatabaseNotificationHandler : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingDatabaseHandler;

    virtual HRESULT beginDrawing(IUnknown* drawing, const wchar_t* source, const wchar_t* target,
                                 int32_t& isChanged) = 0;
    virtual HRESULT endDrawing() = 0;
    virtual HRESULT convertDrawing(IUnknown* drawing, const wchar_t* source, const wchar_t* target,
                                   int32_t& isChanged) = 0;
};

class ITransmittalCreationNotification : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingCreationHandler;

    virtual HRESULT beginCreation(void* package) = 0;
    virtual HRESULT endCreation(void* package) = 0;
};
