// The three places from which a context offers styles that are not in the current drawing.
#pragma once

#include "styles/browser/StyleArray.h"
#include "styles/browser/StyleBrowser.h"

class XoApDocument;

class ZelDiImpStyleSource : public ZelDiImpStyleArrayBase<ZelDiStyleFile, std::wstring> {
public:
    ZelDiImpStyleSource(const IZelDiStyleSourceHost& host, ZelRmCString displayName);

    const XoArray<ZelDiStyleFile*>& styleFiles() { return items(); }
    const ZelRmCString& displayName() const { return m_displayName; }
    virtual bool isAvailable() const { return true; }
    XoReactorList<ZelDiStyleSourceReactor>& listeners() { return m_listeners; }

    void flush() override;  // also flushes each file

protected:
    virtual Volo::ErrorStatus collectPaths(ZelRmCStringArray& paths) const = 0;
    std::unique_ptr<ZelDiStyleFile> createFileForDocument(XoApDocument& document) const;
    std::unique_ptr<ZelDiStyleFile> createFileForPath(const ZelRmCString& path) const;

    const IZelDiStyleSourceHost& m_host;

private:
    void loadAll() override;
    std::unique_ptr<ZelDiStyleFile> createItem(const std::wstring& path) override;
    std::wstring keyOf(const ZelDiStyleFile& file) const override { return file.fullPath(); }
    std::vector<std::wstring> allKeys() const override;
    void notifyItemsChanged(const XoArray<ZelDiStyleFile*>& added, const XoArray<ZelDiStyleFile*>& removed) override;

    ZelRmCString m_displayName;
    XoReactorList<ZelDiStyleSourceReactor> m_listeners;
};

class ZelDiImpContentLibraryFiles : public ZelDiImpStyleSource {
public:
    explicit ZelDiImpContentLibraryFiles(const IZelDiStyleSourceHost& host);

private:
    Volo::ErrorStatus collectPaths(ZelRmCStringArray& paths) const override;
};

class ZelDiImpProjectStandardFiles : public ZelDiImpStyleSource {
public:
    explicit ZelDiImpProjectStandardFiles(const IZelDiStyleSourceHost& host);

    bool isAvailable() const override;  // while the current project is set up for standards
    void flush() override;              // also reports a change of availability

private:
    Volo::ErrorStatus collectPaths(ZelRmCStringArray& paths) const override;

    bool m_wasAvailable = false;
};

// The open documents other than the current one that have the context's style dictionary.
class ZelDiImpOpenedFiles : public ZelDiImpStyleSource {
public:
    explicit ZelDiImpOpenedFiles(const IZelDiStyleSourceHost& host);

private:
    Volo::ErrorStatus collectPaths(ZelRmCStringArray&) const override { return Volo::ErrorStatus::NoDictionary; }
    void loadAll() override;
};
