#include "host/ap/Document.h"

#include "host/ap/Automation.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Lisp.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputPoint.h"

namespace {

template <class T>
void destroy(T* part) {
    delete part;
}

class DocumentAutomation : public IVoloDocument {
public:
    explicit DocumentAutomation(XoApDocument& document) : m_document(document) {}

    Volo::ErrorStatus startUndoMark() override {
        ++m_marks;
        m_document.database()->journal()->beginGroup(L"Marked");
        return Volo::ErrorStatus::Ok;
    }
    Volo::ErrorStatus endUndoMark() override {
        if (m_marks == 0)
            return Volo::ErrorStatus::InvalidInput;
        --m_marks;
        m_document.database()->journal()->endGroup();
        return Volo::ErrorStatus::Ok;
    }

private:
    XoApDocument& m_document;
    int m_marks = 0;
};

constexpr int kWeakestFirst[] = {XoApLock::NotLocked, XoApLock::Read, XoApLock::AutoWrite, XoApLock::Write,
                                 XoApLock::ExclusiveWrite};

int strength(int mode) {
    return static_cast<int>(std::find(std::begin(kWeakestFirst), std::end(kWeakestFirst), mode) - kWeakestFirst);
}

}  // namespace

XoApDocument::XoApDocument(XoDbDatabase* database, std::wstring fileName, bool isNamed, bool isReadOnly)
    : m_database(database),
      m_fileName(std::move(fileName)),
      m_isNamed(isNamed),
      m_isReadOnly(isReadOnly),
      m_inputPointManager(new XoEdInputPointManager(this), &destroy<XoEdInputPointManager>),
      m_view(new XoEdDrawingView(*this), &destroy<CWnd>),
      m_automation(new DocumentAutomation(*this), &destroy<IVoloDocument>),
      m_variables(new XoEdDocumentVariables, &destroy<XoEdDocumentVariables>),
      m_lisp(new XoEdLisp, &destroy<XoEdLisp>) {}

XoApDocument::~XoApDocument() = default;

bool XoApDocument::isModified() const {
    return m_database->isModified();
}
void XoApDocument::pushDbmod() {
    m_database->pushDbmod();
}
void XoApDocument::popDbmod() {
    m_database->popDbmod();
}
void XoApDocument::clearDbmod() {
    m_database->setModified(false);
}

int XoApDocument::ownLockMode() const {
    int strongest = XoApLock::NotLocked;
    for (const Lock& lock : m_locks)
        if (strength(lock.mode) > strength(strongest))
            strongest = lock.mode;
    return strongest;
}

int XoApDocument::lockMode(bool withOwn) const {
    return withOwn ? ownLockMode() : static_cast<int>(XoApLock::NotLocked);
}

bool XoApDocument::isQuiescent() const {
    return xoedCommandRunner().isQuiescent(this);
}
