// The objects of the host's packaging component that its clients work with.
#pragma once

#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

class XoDbDatabase;

// The file formats in which packaged drawings can be saved.
namespace XoPackagingFormat {
enum : uint32_t { k2004 = 1, k2000 = 2, k2007 = 4, k2010 = 5, k2013 = 6, k2018 = 7 };

int versionOf(uint32_t format);  // the current version for an unknown format
}  // namespace XoPackagingFormat

// A named set of packaging options.
class IPackagingSetup : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{3B0D6C52-7E41-4A19-9C58-1F6A2D90B7E3}"};

    virtual HRESULT name(std::wstring& name) = 0;
    virtual HRESULT fileFormat(uint32_t& format) = 0;
    virtual HRESULT setFileFormat(uint32_t format) = 0;
    virtual HRESULT setProperty(const wchar_t* name, const XoVariant& value) = 0;
    virtual HRESULT getProperty(const wchar_t* name, XoVariant& value) = 0;  // Fails for a property that was never set.
};

class IPackagingSetups : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{A47E19C0-52D3-4B8F-8E06-C93B5D71F2A4}"};

    virtual HRESULT remove(const wchar_t* name) = 0;  // fails for an unknown name
};

class IPackagingSetupList : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kClassId{"{6F92B3D7-0C8A-4E55-B1D4-7A28E6C0395B}"};
    static constexpr XoGuid kIid{"{C15A8E64-9B27-4D03-A7F1-42D0B96E8C37}"};

    virtual HRESULT setups(XoComPtr<IPackagingSetups>& setups) = 0;
};

// What the main dialog knows about the package to be made.
class IPackagingInformation : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{8D36F0A1-E47C-49B2-95AD-0B7C3E21D648}"};

    // Whether the package must include what is needed to show the objects of other modules.
    virtual HRESULT setIncludesModuleFiles(bool on) = 0;
};

class IPackagingMainDialog : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{E2794BD8-16F5-4C6E-83B0-D5A1F4087C92}"};

    virtual HRESULT information(XoComPtr<IPackagingInformation>& information) = 0;
};

// Implemented by the object that represents a drawing during packaging.
class IPackagedDatabase : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{50C8D2EB-A36F-4781-BE49-68F3071AC5D0}"};

    virtual HRESULT database(XoDbDatabase*& database) = 0;
};

// Created through XoIds::kPackagingEngineClass. Removing a handler that was not added fails.
class IPackagingEngine : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingEngine;

    virtual HRESULT addFileHandler(IUnknown* handler) = 0;
    virtual HRESULT removeFileHandler(IUnknown* handler) = 0;
    virtual HRESULT addDatabaseHandler(IUnknown* handler) = 0;
    virtual HRESULT removeDatabaseHandler(IUnknown* handler) = 0;
};
