// The state of the host constraint command that is running. There is one for the process.
//
// Object modules read it, and add filters that decide which edges of their objects can be picked and are highlighted.
// A filter that has several edges to choose from uses getCandidateIndex, which the Tab key advances.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/db/SubentityPath.h"
#include "host/ed/CommandVariable.h"
#include "host/ge/PointsAndVectors.h"

class XoDbEntity;
class XoRxLibraryRange;

// In all three, Unset is the value after a reset, and None the value before the first pick and after the command.
enum class ZelConstraintFamily : int32_t { Unset = -1, None, Geometric, Dimensional, Automatic };
enum class ZelGeomConstraint : int32_t {
    Unset = -1,
    None,
    Horizontal,
    Vertical,
    Perpendicular,
    Tangent,
    Parallel,
    Smooth,
    Coincident,
    Collinear,
    Concentric,
    Symmetric,
    Equal,
    Fix
};
enum class ZelDimConstraint : int32_t {
    Unset = -1,
    None,
    Linear,
    Aligned,
    Horizontal,
    Vertical,
    Angular,
    Radius,
    Diameter
};

enum class ZelConstraintPickMode : int32_t { None, Point, Edge };

class ZelConstraintAddingContext : private XoEdSwappedState {
public:
    using Filter = bool (*)(const XoDbEntity& entity, const XoDbSubentId& part, ZelConstraintAddingContext& context);

    static ZelConstraintAddingContext& instance();
    ~ZelConstraintAddingContext() override = default;

    void reset() { m_command = {}; }  // The filters and their cached answers stay.

    // --- The command and the current pick ---
    ZelConstraintFamily getCommandFamily() const { return m_command.family; }
    void setCommandFamily(ZelConstraintFamily family);  // Also sets both constraint types to None.
    ZelGeomConstraint getGeomConstraintType() const { return m_command.geometric; }
    void setGeomConstraintType(ZelGeomConstraint type) { m_command.geometric = type; }
    ZelDimConstraint getDimConstraintType() const { return m_command.dimensional; }
    void setDimConstraintType(ZelDimConstraint type) { m_command.dimensional = type; }
    ZelConstraintPickMode getPickMode() const { return m_command.pickMode; }
    void setPickMode(ZelConstraintPickMode mode) { m_command.pickMode = mode; }
    const XoGePoint3d& getPickPoint() const { return m_command.pickPoint; }
    void setPickPoint(const XoGePoint3d& point) { m_command.pickPoint = point; }

    // --- Candidates. Every change clears the cached answers of the filters. ---
    int32_t getCandidateIndex(int32_t count) const;  // Returns the index modulo `count`; 0 for a count below 1.
    void setCandidateIndex(int32_t index);
    void nextCandidate() { setCandidateIndex(m_command.candidate + 1); }
    void resetCandidateIndex() { setCandidateIndex(0); }

    // --- Filters. All of them must accept a part, and one that is added twice counts once. ---
    void addSubentFilter(Filter filter);
    void removeSubentFilter(Filter filter) { std::erase(m_selectFilters, filter); }
    void addSubentDisplayFilter(Filter filter);
    void removeSubentDisplayFilter(Filter filter) { std::erase(m_displayFilters, filter); }
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many filters those were
    bool isSubentDisplayable(const XoDbEntity& entity, const XoDbSubentId& part);  // False outside a drawing.

    // While it is on, picking in product entities obeys the selection filters. Switching it off resets the pick mode.
    bool isSubentFilterOn() const { return m_command.isFilterOn; }
    void setSubentFilterOn(bool on);

    // --- What was picked. It stays until the next command starts. ---
    void addSubentPath(const XoDbFullSubentPath& path) { m_command.paths.append(path); }
    void clearSubentPaths() { m_command.paths.clear(); }
    bool getSubentPaths(XoArray<XoDbFullSubentPath>& paths) const;  // Appends; returns false if there are none.
    // Both return false if there is no such path, or if it names no part.
    bool getFirstSubentPath(XoDbFullSubentPath& path) const { return getPath(0, path); }
    bool getSecondSubentPath(XoDbFullSubentPath& path) const { return getPath(1, path); }

    // --- Constraints that the module adds for the length of a command ---
    // Fixes the first picked part if the second one belongs to another product entity. It acts only while the debug
    // switch "AddTempFixConstraintOnFirstSubent" is on.
    void addTempFixConstraint();
    void addTempConstraintId(int32_t node);
    void removeTempConstraintId(int32_t node) { std::erase(m_command.temporaryNodes, node); }
    int32_t getTempConstraintId(int32_t index) const;  // Returns 0 for an index out of range.
    int32_t getTempConstraintCount() const { return static_cast<int32_t>(m_command.temporaryNodes.size()); }
    void deleteTempConstraints();  // The ids stay if the constraint group of the current space cannot be opened.

private:
    struct CommandState {
        int32_t candidate = 0;
        ZelConstraintPickMode pickMode = ZelConstraintPickMode::None;
        ZelConstraintFamily family = ZelConstraintFamily::Unset;
        bool isFilterOn = false;
        XoGePoint3d pickPoint{};
        ZelGeomConstraint geometric = ZelGeomConstraint::Unset;
        ZelDimConstraint dimensional = ZelDimConstraint::Unset;
        XoArray<XoDbFullSubentPath> paths{};
        std::vector<int32_t> temporaryNodes{};
    };

    ZelConstraintAddingContext() = default;
    Restore putAway() override;
    static bool isSubentSelectable(const XoDbEntity& entity, const XoDbSubentId& part);
    bool allAccept(std::vector<Filter> filters, const XoDbEntity& entity, const XoDbSubentId& part);
    bool getPath(size_t index, XoDbFullSubentPath& path) const;

    CommandState m_command;
    std::vector<Filter> m_selectFilters, m_displayFilters;
    // By entity and by the index of the part. The type of the part is not looked at.
    std::unordered_map<XoDbObjectId, std::unordered_map<int64_t, bool>> m_selectability;
};
