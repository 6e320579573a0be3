// What commands need of a drawing's undo, declared here so that they don't depend on the database.
#pragma once

// The undo of one document's drawing. Groups nest: only the outermost one is a step.
class XoUndoRecorder {
public:
    virtual ~XoUndoRecorder();
    virtual void beginGroup(const wchar_t* name) = 0;
    virtual void endGroup() = 0;
    virtual bool setRecording(bool on) = 0;  // answers the former state
    virtual bool isRecording() const = 0;
};
