// Who is told about changes in drawings. During a notice the object concerned can be opened for read by its id,
// although it is open for write. A reactor that goes leaves every list by itself.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorList.h"

class XoDbAnnotationScale;
class XoDbObject;
class XoDbViewport;

class XoDbObjectReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoDbObjectReactor)

public:
    virtual void objectClosed(XoDbObjectId) {}  // after every close, also of a reader
    virtual void erased(const XoDbObject*, bool /*isErased*/) {}
    virtual void modified(const XoDbObject*) {}
    virtual void goodbye(const XoDbObject*) {}  // the drawing goes
};

// Undo and redo send their notices after everything is back in place, and never "appended" or "opened for modify": a
// reactor that writes on those can't destroy redo.
class XoDbDatabaseReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoDbDatabaseReactor)

public:
    virtual void objectAppended(XoDbDatabase*, const XoDbObject*) {}         // the owner before what it owns
    virtual void objectUnAppended(XoDbDatabase*, const XoDbObject*) {}       // undo took its creation back
    virtual void objectReAppended(XoDbDatabase*, const XoDbObject*) {}       // redo
    virtual void objectOpenedForModify(XoDbDatabase*, const XoDbObject*) {}  // first change; the old state still stands
    virtual void objectModified(XoDbDatabase*, const XoDbObject*) {}
    virtual void objectErased(XoDbDatabase*, const XoDbObject*, bool /*isErased*/) {}
    virtual void objectQueuedForRegen(XoDbDatabase*, XoDbObjectId) {}  // looks different, though it didn't change
    virtual void headerVariableWillChange(XoDbDatabase*, const wchar_t* /*name*/) {}
    virtual void headerVariableChanged(XoDbDatabase*, const wchar_t* /*name*/, bool /*success*/) {}
    // Never sent: a proxy stays one while its drawing is open.
    virtual void proxyResurrectionCompleted(XoDbDatabase*, const wchar_t* /*application*/, XoDbObjectIdArray&) {}
    virtual void goodbye(XoDbDatabase*) {}  // everything can still be opened for read
};

class XoDbAnnotationScaleReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoDbAnnotationScaleReactor)

public:
    // `viewport` is null when the scale is the drawing's. `isInitializing`: a new drawing gets its first one.
    virtual void annotationScaleChanged(XoDbDatabase*, XoDbViewport* /*viewport*/, const XoDbAnnotationScale* /*scale*/,
                                        bool /*isInitializing*/) {}
};

void xodbAddAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor);
void xodbRemoveAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor);
