// The objects of one drawing, by handle.
//
// New objects get a higher handle or a reserved slot, and files list objects by handle. The slots are therefore stored
// in order of handle, in chunks that never move, and a list of runs of consecutive handles is used to find them. A
// look-up in the same run as the previous one takes constant time. Memory is about 56 bytes an object, however
// scattered the handles are. Iterating visits the objects in order of handle, which is that of creation unless slots
// were reserved.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "host/db/filing/ObjectImage.h"

class XoDbDatabase;
class XoDbObject;

struct XoDbObjectSlot {
    enum Flag : uint16_t {
        kWriting = 1,        // open for write
        kInTransaction = 2,  // a transaction keeps it open
        kErased = 4,
        kNew = 8,                  // added to the drawing and not closed since
        kOpenNotified = 16,        // reactors were notified that it was opened for modify
        kModified = 32,            // changed; reactors are notified when it is closed or downgraded
        kEraseChanged = 64,        // erased or restored; reactors are notified when it is closed or downgraded
        kNotifying = 128,          // reactors are being notified of it, and can open it for read
        kReplaying = 256,          // undo or redo is restoring it
        kModifyNotified = 512,     // reactors were notified of changes, and it was not closed since
        kUnappended = 1024,        // undo has removed it
        kRestoring = 2048,         // an earlier state is being read into it
        kForwarded = 4096,         // a reference's symbol for which the root drawing keeps a "Ref|Name" record
        kCheckedOut = 8192,        // a copy of it is being edited in place
        kHidesCheckedOut = 16384,  // a block reference that doesn't draw those, because the user sees the copies there
    };
    bool has(int flag) const { return (flags & flag) != 0; }
    void set(int flag, bool on = true) { flags = static_cast<uint16_t>(on ? flags | flag : flags & ~flag); }

    XoDbObject* object = nullptr;  // null until the object is created from its file
    XoRxClass* record = nullptr;
    XoDbImagePtr before;       // its state before the first change since it was last closed
    uint32_t storedBody = 0;   // its index in the directory of the file
    uint32_t recordedSet = 0;  // number of the last change set that recorded it
    uint32_t recordedAt = 0;   // index of the change in that set
    uint32_t readers = 0;
    uint16_t flags = 0;
};

class XoDbObjectTable {
public:
    explicit XoDbObjectTable(XoDbDatabase& database) : m_database(database) {}
    ~XoDbObjectTable();
    XoDbObjectTable(const XoDbObjectTable&) = delete;
    XoDbObjectTable& operator=(const XoDbObjectTable&) = delete;

    XoDbObjectSlot* find(XoDbHandle handle) const;  // null if no object has this handle
    // Adds a slot for a new object. The handle must be greater than all others in the table.
    XoDbObjectSlot& add(XoDbHandle handle);
    XoDbHandle nextHandle() const { return XoDbHandle(m_nextHandle); }
    void skipHandlesTo(XoDbHandle next);  // does nothing if `next` is below nextHandle
    // Adds slots for objects that are added later under these handles, and until then count as erased. Ignores handles
    // below nextHandle.
    void reserve(const std::set<XoDbHandle>& handles);
    XoDbObjectSlot* findReserved(XoDbHandle handle) const;  // null if the handle is not reserved or has been used

    size_t size() const { return m_size; }
    // Visits all slots in order of handle, including those that are added meanwhile.
    template <class Call>
    void forEach(Call call) const {
        for (size_t run = 0; run < m_runs.size(); ++run)
            for (uint64_t i = 0; i < lengthOf(run); ++i)
                call(XoDbHandle(m_runs[run].firstHandle + i), slot(m_runs[run].firstSlot + i));
    }
    void deleteObjects();  // in reverse order of creation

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
