// What documents and commands ask of the drawing database, so that neither needs the other to be built.
#pragma once

#include <vector>

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

// The undo of one document's drawing. Groups nest: only the outermost one is a step.
class XoUndoRecorder {
public:
    virtual ~XoUndoRecorder();
    virtual void beginGroup(const wchar_t* name) = 0;
    virtual void endGroup() = 0;
    virtual bool setRecording(bool on) = 0;  // answers the former state
    virtual bool isRecording() const = 0;
};

class XoDatabaseFactory {
public:
    virtual ~XoDatabaseFactory();
    virtual XoDbDatabase* newDatabase(bool withContents, bool metric) = 0;  // for a document; the caller owns it
    // By the kind of the file: a drawing or an exchange file.
    virtual Volo::ErrorStatus read(XoDbDatabase* database, const wchar_t* file, bool readOnly) = 0;
    virtual Volo::ErrorStatus save(XoDbDatabase* database, const wchar_t* file) = 0;
    virtual std::vector<XoDbDatabase*> living() = 0;  // in order of making
};

XoDatabaseFactory* xorxDatabaseFactory();  // null until one is set
void xorxSetDatabaseFactory(XoDatabaseFactory* factory);
