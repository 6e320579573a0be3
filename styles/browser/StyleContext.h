// One browsable kind of style: the styles of a dictionary, or of one kind of object within it (ContextKinds.h).
#pragma once

#include "styles/browser/StyleBase.h"
#include "styles/browser/StyleBrowser.h"

class XoDiObservableCollection;
class ZelDiImpStyleCurTracker;

class ZelDiImpStyleContext : public ZelDiImpStyleBase, public IZelDiStyleSourceHost {
public:
    using Command = std::unique_ptr<ZelDiImpStyleCommand>;
    static constexpr int32_t kLastCategoryOrder = 9999;

    // Without an object class the context serves that of the record.
    explicit ZelDiImpStyleContext(const ZelStyleRegisterData& record, XoRxClass* objectClass = nullptr);
    ~ZelDiImpStyleContext() override;

    const ZelRmCString& displayTypeName() const { return m_displayTypeName; }
    const ZelRmCString& category();
    int32_t categoryOrder() const;
    virtual const wchar_t* stylePropertyName() const { return L"StyleId"; }
    virtual bool isApplicable(const XoDbObject* object) const;
    virtual bool allowAddingObject() const { return true; }

    virtual Command getAddingCommand() const;
    virtual Command getApplyingCommand() const;
    Command getImportingCommand() const;

    // Sources and their reactors are created on first use.
    ZelDiStyleSource& contentLibraryFiles();
    ZelDiStyleSource& projectStandardFiles();
    ZelDiStyleSource& currentlyOpenedFiles();
    void releaseSources();
    // Returns ServiceNotRegistered without the module that shows it, and NoDictionary without a row in the add table.
    Volo::ErrorStatus showContentLibraryDialog(ZelRmCStringArray& paths);

    // The contexts of one dictionary share their collection.
    XoDiObservableCollection* effectiveCollection(bool create);
    XoDiCollection* effectiveStyles();

    XoReactorList<ZelDiStyleContextReactor>& listeners() { return m_listeners; }
    // Notifies the listeners, and only then drops the files of the changed sources, which they may still hold.
    void notifyChanged(uint32_t kind);
    // Passes on what is pending. A context without listeners keeps it.
    void flush(bool hasSelectionChanged);

    const ZelDiStyleData& styleData() const override { return data(); }
    const ZelDiAddTableRow* addTableRow() const override { return ZelDiAddTable::find(m_contextKey); }
    const ZelRmCString& contextKey() const override { return m_contextKey; }
    Volo::ErrorStatus validateStyle(XoDbObjectId, const wchar_t*) const override { return Volo::ErrorStatus::Ok; }
    Volo::ErrorStatus contentLibraryFolders(ZelRmCStringArray& paths) const override;

protected:
    virtual ZelRmCString findCategory() const;

    ZelRmCString m_displayTypeName, m_contextKey;

private:
    enum Flag : uint32_t { kChangePending = 2 };
    struct Reactors;

    ZelRmCString m_category;
    uint32_t m_lastChangeKind = 0;
    XoReactorList<ZelDiStyleContextReactor> m_listeners;
    std::unique_ptr<ZelDiImpStyleCurTracker> m_tracker;
    std::unique_ptr<ZelDiStyleSource> m_contentLibrary, m_projectStandards, m_openedFiles;
    std::unique_ptr<Reactors> m_reactors;
};
