#pragma once

#include <map>

#include "host/db/ObjectId.h"

class IVoloDocument;
class XoDbDatabase;

// Combines all changes to a drawing within a scope into one undo step. Controllers of the same drawing can be nested:
// the step is closed with the last of them.
class ZelUndoController {
public:
    explicit ZelUndoController(XoDbDatabase* database);
    explicit ZelUndoController(XoDbObjectId id);  // any object of the drawing
    ZelUndoController(const ZelUndoController&) = delete;
    ZelUndoController& operator=(const ZelUndoController&) = delete;
    virtual ~ZelUndoController();

    bool isStarted() const { return m_starts > 0; }
    virtual void reset();  // gives up the step without closing it
    virtual bool start();  // false for a drawing without a document
    virtual bool end();    // ends the step early; false if it did nothing

private:
    static std::map<XoDbDatabase*, int> s_counts;  // controllers inside the open step of each drawing

    XoDbDatabase* m_database;  // null once it has ended
    int m_starts = 0;          // calls of start() without a matching end()
};
