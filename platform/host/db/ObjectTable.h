// The objects of one drawing, by handle.
//
// Handles are given out in rising order and files list them so: slots therefore stand in order of handle, in chunks
// that never move, and a list of runs of consecutive handles leads to them. A look-up costs the same for every object
// near the last one, memory is about 56 bytes an object whatever the handles are, and walking gives the order of
// creation.
#pragma once

#include <memory>
#include <vector>

#include "host/db/filing/ObjectImage.h"

class XoDbDatabase;
class XoDbObject;

struct XoDbObjectSlot {
    enum Flag : uint16_t {
        kWriting = 1,        // open for write
        kInTransaction = 2,  // the open one is held by a transaction
        kErased = 4,
        kNew = 8,             // came into the drawing since it was last closed
        kTold = 16,           // "opened for modify" went out for this opening
        kModified = 32,       // changed in this opening, to be told at its end
        kEraseChanged = 64,   // erased or brought back in this opening
        kNotifying = 128,     // a notice about it is being sent: it can be read
        kReplaying = 256,     // undo or redo changes it
        kToldModified = 512,  // a downgrade told of changes since it was last closed
        kUnappended = 1024,   // undo took its creation back
        kPuttingBack = 2048,  // a former state is being read into it
        kForwarded = 4096,    // a reference's symbol that the root drawing stands for
        kCheckedOut = 8192,   // a copy of it is being edited elsewhere: it isn't drawn
    };
    bool has(int flag) const { return (flags & flag) != 0; }
    void set(int flag, bool on = true) { flags = static_cast<uint16_t>(on ? flags | flag : flags & ~flag); }

    XoDbObject* object = nullptr;  // null until first use of an object that a file holds
    XoRxClass* record = nullptr;
    XoDbImagePtr before;       // state at the first change since it was last closed
    uint32_t storedBody = 0;   // its place in the file's directory, until first use
    uint32_t recordedSet = 0;  // the last change set that recorded it, and where
    uint32_t recordedAt = 0;
    uint32_t readers = 0;
    uint16_t flags = 0;
};

class XoDbObjectTable {
public:
    explicit XoDbObjectTable(XoDbDatabase& database) : m_database(database) {}
    ~XoDbObjectTable();
    XoDbObjectTable(const XoDbObjectTable&) = delete;
    XoDbObjectTable& operator=(const XoDbObjectTable&) = delete;

    XoDbObjectSlot* find(XoDbHandle handle) const;  // null when nothing bears it
    // The slot of a new object. The handle must be above all others: nextHandle, or one from a file.
    XoDbObjectSlot& add(XoDbHandle handle);
    XoDbHandle nextHandle() const { return XoDbHandle(m_nextHandle); }
    void skipHandlesTo(XoDbHandle next);  // never downwards

    size_t size() const { return m_size; }
    // In order of handle; objects made meanwhile are met too.
    template <class Call>
    void forEach(Call call) const {
        for (size_t run = 0; run < m_runs.size(); ++run)
            for (uint64_t i = 0; i < lengthOf(run); ++i)
                call(XoDbHandle(m_runs[run].firstHandle + i), slot(m_runs[run].firstSlot + i));
    }
    void deleteObjects();  // the last first

private:
    static constexpr size_t kChunk = 256;
    struct Run {
        uint64_t firstHandle;
        uint64_t firstSlot;
    };
    XoDbObjectSlot& slot(uint64_t index) const { return m_chunks[index / kChunk][index % kChunk]; }
    uint64_t lengthOf(size_t run) const {
        return (run + 1 < m_runs.size() ? m_runs[run + 1].firstSlot : m_size) - m_runs[run].firstSlot;
    }

    XoDbDatabase& m_database;
    std::vector<std::unique_ptr<XoDbObjectSlot[]>> m_chunks;
    std::vector<Run> m_runs;
    size_t m_size = 0;
    uint64_t m_nextHandle = 1;
    mutable size_t m_lastRun = 0;
};
