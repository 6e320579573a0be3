// An open drawing with its file, its locks and the data that the editor stores for it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/rx/ErrorStatus.h"
#include "system/files/File.h"

class CWnd;
class IVoloDocument;
class XoDbDatabase;
class XoEdDocumentVariables;
class XoEdInputPointManager;
class XoEdLisp;

// Lock modes of documents. The numbers are fixed, because other modules pass them as plain integers.
namespace XoApLock {
enum : int {
    None = 0,  // only as an argument: don't change the locks
    AutoWrite = 1,
    NotLocked = 2,
    Write = 4,
    Read = 0x20,
    ExclusiveWrite = 0x40,
};
}

class XoApDocument {
public:
    XoApDocument(const XoApDocument&) = delete;
    XoApDocument& operator=(const XoApDocument&) = delete;
    ~XoApDocument();

    XoDbDatabase* database() const { return m_database; }
    const wchar_t* fileName() const {
        return m_fileName.c_str();
    }                                           // as passed when opening; "Drawing1.dwg" if never saved
    bool isNamed() const { return m_isNamed; }  // false if the drawing was never saved
    bool isReadOnly() const { return m_isReadOnly; }
    bool isPartlyRead() const { return m_isPartlyRead; }  // true if its file is damaged, or holds what can't be read

    // The flag for unsaved changes. Push and pop save and restore it around changes that must not count.
    bool isModified() const;
    void pushDbmod();
    void popDbmod();
    void clearDbmod();

    int ownLockMode() const;           // the strongest lock, or XoApLock::NotLocked
    int lockMode(bool withOwn) const;  // XoApLock::NotLocked without the own locks, since there are no others
    // Returns whether no command and no LISP expression is running and the lock of the last one was released. Locks
    // that code has set don't count.
    bool isQuiescent() const;

    XoEdInputPointManager* inputPointManager() const { return m_inputPointManager.get(); }
    CWnd* view() const { return m_view.get(); }
    IVoloDocument* automation() const { return m_automation.get(); }
    XoEdDocumentVariables& variables() const { return *m_variables; }
    XoEdLisp& lisp() const { return *m_lisp; }

private:
    friend class XoApDocManager;
    XoApDocument(XoDbDatabase* database, std::wstring fileName, bool isNamed, bool isReadOnly);

    XoDbDatabase* m_database;
    std::wstring m_fileName;
    bool m_isNamed, m_isReadOnly, m_isPartlyRead = false;
    bool m_wasActivated = false;
    struct Lock {
        int mode;
        std::wstring name;  // reported again when the lock is released
    };
    std::vector<Lock> m_locks;
    XoFile m_file;  // open while the document is, so that nobody else can write to it

    // With an explicit deleter, so that this header doesn't need the definitions of these classes.
    template <class T>
    using Part = std::unique_ptr<T, void (*)(T*)>;
    Part<XoEdInputPointManager> m_inputPointManager;
    Part<CWnd> m_view;
    Part<IVoloDocument> m_automation;
    Part<XoEdDocumentVariables> m_variables;
    Part<XoEdLisp> m_lisp;
};
