// The styles of one kind that one drawing holds. The drawing is an open document, whose changes are followed, a file on
// disk, or a library file that a data provider lists.
#pragma once

#include "host/db/Reactors.h"
#include "styles/browser/StyleArray.h"
#include "styles/browser/StyleBrowser.h"

class XoApDocument;
class ZelDictionaryDataProvider;
class ZelDiImpStyleFile;

// Flags the file as changed whenever its style dictionary was open.
class ZelDiImpDbObjectReactor : public XoDbObjectReactor {
public:
    ZelDiImpDbObjectReactor(ZelDiImpStyleFile& file, const XoDbObject& dictionary);
    void objectClosed(XoDbObjectId) override;

private:
    ZelDiImpStyleFile& m_file;
};

// Detects the closing of the document's drawing, and the changes that do not open the dictionary: erasing a style, and
// undo.
class ZelDiImpDatabaseReactor : public XoDbDatabaseReactor {
public:
    ZelDiImpDatabaseReactor(ZelDiImpStyleFile& file, XoDbDatabase& db);

    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { note(*object); }
    void goodbye(XoDbDatabase*) override;

private:
    void note(const XoDbObject& object);

    ZelDiImpStyleFile& m_file;
};

class ZelDiImpStyleFile : public ZelDiImpStyleArrayBase<ZelDiStyle, std::pair<XoDbObjectId, std::wstring>> {
public:
    using Key = std::pair<XoDbObjectId, std::wstring>;  // a style's id and name

    ZelDiImpStyleFile(const IZelDiStyleSourceHost& host, XoApDocument& document);
    ZelDiImpStyleFile(const IZelDiStyleSourceHost& host, ZelRmCString path);

    const ZelRmCString& fullPath() const { return m_path; }
    const XoArray<ZelDiStyle*>& objectStyles() { return items(); }
    virtual XoDbDatabase* database() const { return m_documentDatabase; }  // null for a file on disk
    XoReactorList<ZelDiStyleFileReactor>& listeners() { return m_listeners; }

    void flush() override;
    void documentClosed();  // the file keeps its last list

protected:
    void loadAll() override;
    void notifyLoaded();

private:
    std::unique_ptr<ZelDiStyle> createItem(const Key& key) override;
    Key keyOf(const ZelDiStyle& style) const override;
    std::vector<Key> allKeys() const override;
    void notifyItemsChanged(const XoArray<ZelDiStyle*>& added, const XoArray<ZelDiStyle*>& removed) override;

    std::vector<Key> keysIn(const ZelDict& dictionary) const;
    void describeToProvider();

    const IZelDiStyleSourceHost& m_host;
    ZelRmCString m_path;
    XoReactorList<ZelDiStyleFileReactor> m_listeners;
    const bool m_isDocument;
    XoDbDatabase* m_documentDatabase = nullptr;  // null after the document was closed
    std::unique_ptr<ZelDiImpDbObjectReactor> m_dictionaryWatcher;
    std::unique_ptr<ZelDiImpDatabaseReactor> m_databaseWatcher;
};

// A library file.
class ZelDiImpStyleDictionaryData : public ZelDiImpStyleFile {
public:
    ZelDiImpStyleDictionaryData(const IZelDiStyleSourceHost& host, ZelRmCString path,
                                ZelDictionaryDataProvider& provider);

    XoDbDatabase* database() const override;  // reads the drawing

private:
    void loadAll() override;

    ZelDictionaryDataProvider& m_provider;
};
