// A visual snapshot: the lines and arcs that a drawing draws, in memory and as a ".vif" file.
//
// In tree mode (see CompareSettings.h) recording, reading and writing use the tree; otherwise they use the map. All
// other operations work on the map. The class is spread over VisualFile.cpp (the file format), VisualFileRecording.cpp,
// VisualFileCompare.cpp and VisualFileEntities.cpp.
#pragma once

#include <map>
#include <optional>

#include "graphics/compare/VisualRecord.h"
#include "host/db/ObjectId.h"
#include "system/text/Text.h"

class CMemFile;
class ZelVDiffSpatialTree;

struct ZelVisualCamera {
    XoGePoint3d position, target;
    XoGeVector3d upVector;
    uint8_t isPerspective = 0;
    double fieldHeight = -1, fieldWidth = -1, viewTwist = -1;

    void writeTo(CFile& file) const;
    bool readFrom(CFile& file);
};

// Says in which of two compared snapshots a record occurs.
struct ZelVisualFlags {
    static constexpr uint8_t kInBaseline = 2, kInValidate = 4, kInBoth = 6;

    uint8_t value = 0;

    uint8_t masked() const { return value & 0xFE; }  // Bit 0 is free for callers.

    void writeTo(CFile& file) const;
    bool readFrom(CFile& file) const;  // Skips the byte: loaded records start without flags.
    void writeText(CFile& file) const;
};

class ZelVisualFile {
public:
    using Records = std::map<ZelVisualRecord, ZelVisualFlags>;
    using CountsByHandle = std::map<XoDbHandle, int32_t>;

    // Records with this marker take no part in a compare.
    static constexpr int64_t kRemovedMarker = 0x7FFFFF9B;

    ZelVisualFile();
    explicit ZelVisualFile(const ZelVisualCamera& camera);
    ZelVisualFile(const ZelVisualFile& other);             // Copies neither the camera nor the tree.
    ZelVisualFile& operator=(const ZelVisualFile& other);  // Copies the camera too; the target keeps its own tree.
    ~ZelVisualFile();

    Records& records() { return m_records; }
    const Records& records() const { return m_records; }
    // Null until something is recorded or read in tree mode.
    ZelVDiffSpatialTree* tree() const;
    const ZelVisualCamera& camera() const { return m_camera; }
    void setCamera(const ZelVisualCamera& camera) { m_camera = camera; }
    // Whether colinear lines are merged after recording and after reading.
    bool mergeColinear() const { return options & 1; }
    void setMergeColinear(bool on) { options = static_cast<uint8_t>((options & ~1) | (on ? 1 : 0)); }

    // --- Files ---
    // Returns InvalidInput if the file cannot be written, and in tree mode without a tree. Writing uses up the tree.
    Volo::ErrorStatus writeFile(const wchar_t* path);
    // Adds the file's records, with their flags cleared, and takes its camera. Returns InvalidInput if the file cannot
    // be opened and NotVisualFile if it is foreign, damaged or cut short; nothing changes then.
    Volo::ErrorStatus readFile(const wchar_t* path);
    static size_t headerLength();

    // One row for each record: its number, its curve and its flags. With a handle, only the rows of that entity.
    void writeText(CFile& file) const;
    void writeTextForHandle(CFile& file, XoDbHandle handle) const;
    Volo::ErrorStatus writeTextFile(const wchar_t* path) const;
    Volo::ErrorStatus writeTextFileForHandle(const wchar_t* path, XoDbHandle handle) const;

    // --- Recording ---
    // Replaces the map, or adds to the tree. `context` is a display configuration or a display set.
    void recordEntities(const XoDbObjectIdArray& ids, XoDbObjectId context);
    // Records the entities with the current display configuration of their drawing, seen as in the current view.
    void recordCurrentView(const XoDbObjectIdArray& ids);
    void recordCurve(const ZelGraphicsVectorCurve& curve, XoDbHandle handle, const ZelVisualTraits& traits);
    // Whether both have recorded the same in tree mode. Returns false if that cannot be told without their trees.
    bool hasRecordedLike(const ZelVisualFile& other) const;
    void addRecord(const ZelVisualRecord& record);  // To the map. An equal record that is there already stays.
    // Merges touching colinear lines of one entity that are neighbours in the map. Esc stops it.
    void mergeColinearSegments();

    // --- Comparing, with this snapshot as the baseline ---
    // Fills `result` with the records of both. Sets `differ` if they differ, and never clears it.
    void compare(const ZelVisualFile& validate, ZelVisualFile& result, bool& differ) const;
    // Reports each record with these flags against its counterpart, then the counts.
    void reportSummary(ZelTestMessageHandler& handler, uint8_t flags) const;
    void reportCameraDifferences(ZelTestMessageHandler& handler) const;
    // Finds the neighbour in the map that most likely is the same vector in the other drawing; else InvalidInput.
    Volo::ErrorStatus findCounterpart(const ZelVisualRecord& record, const ZelVisualRecord*& counterpart) const;
    size_t removeMarkedRecords();
    void clearFlags();
    size_t countFlagged(uint8_t flags) const;

    // --- The result of a compare, entity by entity. Handles are those of the working drawing. ---
    void drawFlagged(uint8_t flags, ZelStreamVolo& stream) const;
    void drawEntity(XoDbHandle handle, uint8_t flags, ZelStreamVolo& stream) const;  // Nothing for the null handle.
    // Grows the box by the entity's curves, or only by those with the given flags. Nothing for the null handle.
    void entityExtents(XoDbHandle handle, XoDbExtents& box, std::optional<uint8_t> flags = {}) const;
    void countOnlyInBaseline(CountsByHandle& counts) const;
    void countOnlyInValidate(CountsByHandle& counts) const;
    // Copies the records that have all of `requiredFlags`. Those that are new here also get kInBaseline.
    void copyEntityRecords(const ZelVisualFile& source, XoDbHandle handle, uint8_t requiredFlags = 0);
    void eraseEntityRecords(XoDbHandle handle);
    void unchangedEntityIds(XoDbObjectIdArray& ids) const;
    void redrawUnchanged(int mode) const;  // A negative mode takes them off the screen.
    void highlightFlagged(uint8_t flags) const;

    ZelVisualRecord templateRecord;  // For callers; it is copied with the snapshot but not written.
    uint8_t options = 0;
    double scale = 1;  // Enlarges the curves that are recorded, for comparing drawings in different units.
    // Set by callers and reported by reportCameraDifferences: one bit for each field of the camera, in their order.
    uint8_t cameraDifferences = 0;

private:
    void beginAdding();
    void finishAdding();
    Records::iterator mergeRun(Records::iterator first);
    void writeRows(CFile& file, std::optional<XoDbHandle> handle) const;
    static Volo::ErrorStatus save(const CMemFile& contents, const wchar_t* path);

    Records m_records;
    ZelVisualCamera m_camera;
    std::unique_ptr<ZelVDiffSpatialTree> m_tree;
    // What is recorded or read last is added to the tree when somebody asks for it, and is merged then.
    mutable bool m_isTreeBehind = false, m_mustMergeTree = false;
};

struct ZelNamedVisualFile : ZelVisualFile {
    explicit ZelNamedVisualFile(const wchar_t* name) : name(name) {}
    ZelRmCString name;
};
