#pragma once

#include <map>

#include "host/db/ObjectId.h"

class IVoloDocument;
class XoDbDatabase;

// Makes one undo step of everything done to a drawing while it lives. Controllers of one drawing may nest: only the
// last one to end closes the step.
class ZelUndoController {
public:
    explicit ZelUndoController(XoDbDatabase* database);
    explicit ZelUndoController(XoDbObjectId id);  // of an object of the drawing
    ZelUndoController(const ZelUndoController&) = delete;
    ZelUndoController& operator=(const ZelUndoController&) = delete;
    virtual ~ZelUndoController();

    bool isStarted() const { return m_starts > 0; }
    virtual void reset();  // the step stays open, and somebody else's to close
    virtual bool start();  // false for a drawing without a document
    virtual bool end();    // before the destructor does it; false if it did nothing

private:
    static std::map<XoDbDatabase*, int> s_counts;  // controllers inside the open step of each drawing

    XoDbDatabase* m_database;  // null once it has ended
    int m_starts = 0;          // The calls of start() that have not been ended yet.
};
