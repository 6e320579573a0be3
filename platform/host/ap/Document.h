// One open drawing: its file, its locks, and what the editor keeps for it.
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

// How strongly a document is held. Callers in other modules pass these as plain numbers.
namespace XoApLock {
enum : int {
    None = 0,  // only as an argument: leave the locks alone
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
    const wchar_t* fileName() const { return m_fileName.c_str(); }  // as it was opened; "Drawing1.dwg" when never saved
    bool isNamed() const { return m_isNamed; }                      // false while the drawing was never saved
    bool isReadOnly() const { return m_isReadOnly; }

    // The mark that the drawing has unsaved changes. Pushed and popped around changes that must not count.
    bool isModified() const;
    void pushDbmod();
    void popDbmod();
    void clearDbmod();

    int ownLockMode() const;           // the strongest lock held, XoApLock::NotLocked without one
    int lockMode(bool withOwn) const;  // there is only one holder: without the own locks, NotLocked
    // No command and no LISP expression runs, and the lock of the last one was given back. Locks taken by code don't
    // count.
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
    bool m_isNamed, m_isReadOnly;
    bool m_wasActivated = false;
    struct Lock {
        int mode;
        std::wstring name;  // told again when it is given back
    };
    std::vector<Lock> m_locks;
    XoFile m_file;  // keeps other writers away

    // Held through functions, so that this header needs none of these classes.
    template <class T>
    using Part = std::unique_ptr<T, void (*)(T*)>;
    Part<XoEdInputPointManager> m_inputPointManager;
    Part<CWnd> m_view;
    Part<IVoloDocument> m_automation;
    Part<XoEdDocumentVariables> m_variables;
    Part<XoEdLisp> m_lisp;
};
