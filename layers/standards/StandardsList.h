// The layer standards of one drawing. They are stored together as one record, "XoZelLayerManager" / "Standards".
// Changes stay in the list until saveToDatabase. Names are compared without regard to case.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "layers/standards/LayerStandard.h"

class XoZelUkLayerStandardsList : public CObject {
    XO_SERIAL(XoZelUkLayerStandardsList)

public:
    // Loads the standards of the database, or of the working one for null.
    explicit XoZelUkLayerStandardsList(XoDbDatabase* database = nullptr);

    // Returns the list that the module keeps for the database, or null while the module is not running.
    static XoZelUkLayerStandardsList* cachedFor(XoDbDatabase* database);

    XoDbDatabase* database() const { return m_database; }

    // Loading destroys the list's standards. If a standard is damaged, those before it are kept. A drawing without the
    // record leaves the list as it is, unless it is reloaded.
    void loadFromDatabase(XoDbDatabase* database);
    void reload();
    // Reloads if the drawing's record is no longer the one that was loaded, for example after an undo. Returns whether
    // it did.
    bool reloadIfStale();
    // Null means the list's own database. The cached list of that database is reloaded, even if it is this one.
    Volo::ErrorStatus saveToDatabase(XoDbDatabase* database = nullptr);

    int getCount() const { return m_standards.getSize(); }
    XoZelUkLayerStandard* getAt(int index) const;  // Returns null for an index that is out of range.
    int findIndex(const ZelRmCString& name) const;
    XoZelUkLayerStandard* find(const ZelRmCString& name) const { return getAt(findIndex(name)); }
    ZelRmCString getNameAt(int index) const;  // Returns "Non Standard" for an index that is out of range.
    void getNames(ZelRmCStringArray& names) const;

    XoZelUkLayerStandard* add(const ZelRmCString& name);  // Does not check that the name is free.
    void addOrReplace(const XoZelUkLayerStandard& standard);
    // Without `force`, a standard that a layer key style uses stays, and a message is printed. These return whether the
    // standard was removed; removeAt throws CInvalidArgException for a bad index.
    bool remove(const ZelRmCString& name);
    bool removeAt(int index, bool force = false);
    static std::unique_ptr<XoZelUkLayerStandard> copyStandard(const XoZelUkLayerStandard* standard);

    // Appends the standard of an ".ldf" file unless its name is taken. Returns the new count, or 0 if the file cannot
    // be read.
    int loadLdf(const ZelRmCString& path);
    // Loads the ".ldf" files in the folders of VOLOPREFIX and then of PATH. The first standard of a name wins.
    Volo::ErrorStatus loadLdfFiles();
    void saveLdfFiles() const;
    // Appends the standards of a file in the text form (see StandardText.cpp), under new names where theirs are taken.
    // Mistakes in the file are printed. A file that cannot be opened is ignored.
    Volo::ErrorStatus readTextFile(const ZelRmCString& path);

    // The default name is read from and written to the drawing directly. `name` stays as it is if there is none.
    const wchar_t* getDefaultStandardName(ZelRmCString& name) const;
    Volo::ErrorStatus setDefaultStandardName(const ZelRmCString& name);

    // The standard editors keep these two here. The name is emptied when the standard of that name is removed, and when
    // the list is loaded from a drawing.
    const ZelRmCString& getSelectedName() const { return m_selectedName; }
    void setSelectedName(const ZelRmCString& name) { m_selectedName = name; }
    void* getTag() const { return m_tag; }
    void setTag(void* tag) { m_tag = tag; }

    void Serialize(CArchive& archive) override;

private:
    XoDbObjectId storedRecordId() const;
    bool isUsedByLayerKeyStyle(const ZelRmCString& name) const;

    XoDbDatabase* m_database;
    CArray<std::unique_ptr<XoZelUkLayerStandard>> m_standards;
    ZelRmCString m_selectedName;
    void* m_tag = nullptr;
    XoDbObjectId m_loadedRecord;  // Every save makes a new record, so the id identifies the stored contents.
};
