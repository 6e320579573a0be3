// The document and the database on which code works.
#pragma once

class XoApDocument;
class XoDbDatabase;

struct XoApCurrentState {
    XoApDocument* document;
    XoDbDatabase* working;

    static XoApCurrentState now();
    // Makes them current again. If the document was closed, the active one becomes current. Without a session, does
    // nothing.
    void restore() const;
};
