// Reactors are notified of changes to drawings. During a notice the object can be opened for read by its id although it
// is open for write. A reactor that is destroyed removes itself from all lists.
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
    virtual void objectClosed(XoDbObjectId) {}  // after every close, also if it was open for read
    virtual void erased(const XoDbObject*, bool /*isErased*/) {}
    virtual void modified(const XoDbObject*) {}
    virtual void goodbye(const XoDbObject*) {}  // the drawing is being destroyed
};

// Undo and redo send their notices after all objects have been restored. They never send objectAppended or
// objectOpenedForModify.
class XoDbDatabaseReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoDbDatabaseReactor)

public:
    virtual void objectAppended(XoDbDatabase*, const XoDbObject*) {}         // an owner before the objects it owns
    virtual void objectUnAppended(XoDbDatabase*, const XoDbObject*) {}       // undo has removed it
    virtual void objectReAppended(XoDbDatabase*, const XoDbObject*) {}       // redo has added it again
    virtual void objectOpenedForModify(XoDbDatabase*, const XoDbObject*) {}  // before its first change
    virtual void objectModified(XoDbDatabase*, const XoDbObject*) {}
    virtual void objectErased(XoDbDatabase*, const XoDbObject*, bool /*isErased*/) {}
    virtual void objectQueuedForRegen(XoDbDatabase*, XoDbObjectId) {}  // must be redrawn although it didn't change
    virtual void headerVariableWillChange(XoDbDatabase*, const wchar_t* /*name*/) {}
    virtual void headerVariableChanged(XoDbDatabase*, const wchar_t* /*name*/, bool /*success*/) {}
    virtual void goodbye(XoDbDatabase*) {}  // the drawing is being destroyed; its objects can still be opened for read
};

class XoDbAnnotationScaleReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoDbAnnotationScaleReactor)

public:
    // `viewport` is null if the scale of the drawing has changed. `isInitializing` is true if a new drawing gets its
    // first scale.
    virtual void annotationScaleChanged(XoDbDatabase*, XoDbViewport* /*viewport*/, const XoDbAnnotationScale* /*scale*/,
                                        bool /*isInitializing*/) {}
};

void xodbAddAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor);
void xodbRemoveAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor);
