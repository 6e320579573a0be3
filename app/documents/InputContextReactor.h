// Remembers the answers to a document's last prompts, for code that needs them while a command runs.
#pragma once

#include "host/ed/input/InputContext.h"

class ZelEdInputContextReactor : public XoEdInputContextReactor {
public:
    explicit ZelEdInputContextReactor(XoApDocument* document);  // attaches itself

    const XoDbObjectIdArray& lastSelection() const { return m_lastSelection; }
    bool wasUndoPicked() const { return m_wasUndoPicked; }  // the last point prompt ended with the keyword "Undo"

    void endPoint(int status, const XoGePoint3d& ucsPoint, const wchar_t* keyword) override;
    void beginKeyword(const wchar_t* prompt) override;
    void endKeyword(int status, const wchar_t* keyword) override;
    void endSelection(int status, const XoDbObjectIdArray& ids) override;
    void beginQuiescent() override;

private:
    XoDbObjectIdArray m_lastSelection;
    bool m_wasUndoPicked = false;
    XoApDocument* m_document;
};
