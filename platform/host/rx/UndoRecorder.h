// The part of a drawing's undo that commands use, declared here so that they don't depend on `host/db`.
#pragma once

// Records the undo steps of one document's drawing. Groups can be nested; only the outermost one becomes a step.
class XoUndoRecorder {
public:
    virtual ~XoUndoRecorder();
    virtual void beginGroup(const wchar_t* name) = 0;
    virtual void endGroup() = 0;
    virtual bool setRecording(bool on) = 0;  // returns the previous state
    virtual bool isRecording() const = 0;
};

// Within its scope, nothing is recorded.
class XoUnrecorded {
public:
    explicit XoUnrecorded(XoUndoRecorder& recorder)
        : m_recorder(recorder), m_wasRecording(recorder.setRecording(false)) {}
    ~XoUnrecorded() { m_recorder.setRecording(m_wasRecording); }
    XoUnrecorded(const XoUnrecorded&) = delete;
    XoUnrecorded& operator=(const XoUnrecorded&) = delete;

private:
    XoUndoRecorder& m_recorder;
    bool m_wasRecording;
};
