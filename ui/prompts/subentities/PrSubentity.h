// Asks for parts of one object. A part is whatever the object draws with its own marker. Picking a part again removes
// it.
//
//   ZelUiPrSubentity prompt(text);
//   prompt.setMultiplePicks(true);
//   if (prompt.go() == PromptResult::Value)
//       for (int i = 0; i < prompt.markerCount(); ++i) use(prompt.markerAt(i), prompt.pickPointAt(i));
#pragma once

#include "host/db/SubentityPath.h"
#include "ui/prompts/PrEntitySet.h"

class ZelDispItem;
class ZelMarkerContext;

class ZelUiPrSubentity : public ZelUiPrEntitySet {
public:
    explicit ZelUiPrSubentity(const ZelRmCString& message, const ZelRmCString& keywords = {});

    // Adds to the picks of earlier runs, on the same object. Picked parts are highlighted while it runs, and stay so
    // for the next run after a keyword or a reported interruption.
    int go() override;

    virtual bool highlight(XoDbObjectId id);
    virtual bool unhighlight(XoDbObjectId id);
    virtual bool processPick(int index);  // adds or removes the part; prints a message and returns false on failure
    virtual void onRejectedPick() {}      // called if acceptPick returned false
    virtual bool acceptPick(int /*index*/) { return true; }

    Volo::ErrorStatus setNullAllowed(bool on);         // allows an empty answer before the first pick
    Volo::ErrorStatus setMultiplePicks(bool on);       // continues until an empty answer
    Volo::ErrorStatus setSubentityType(int32_t type);  // only stored for the caller
    int32_t subentityType() const { return m_subentityType; }
    Volo::ErrorStatus setObjectId(XoDbObjectId id);     // InvalidInput if there already is one
    void setRawMarkers(bool on) { m_rawMarkers = on; }  // returns markers as the host supplied them

    XoDbObjectId firstSelectedId() const { return m_selectedIds.isEmpty() ? XoDbObjectId() : m_selectedIds.front(); }
    bool hasPicked() const { return m_hasPicked; }  // the last run has added a part
    int markerCount() const { return static_cast<int>(m_picks.size()); }
    // These return the data of a part. The index must be less than markerCount.
    XoGePoint3d pickPointAt(int index) const { return pickAt(index).point; }  // world
    XoGeVector3d viewVectorAt(int index) const { return pickAt(index).view; }
    int64_t markerAt(int index) const;
    XoDbSubentId subentIdAt(int index) const;  // null unless the marker belongs to exactly one edge
    const XoArray<int64_t>& translatedMarkers();
    virtual bool hasAllowedClass(XoDbObjectId id) const;  // also false if no classes were added

    // --- Overlapping graphics ---
    // If several components of the entity overlap at the pick point, replaces the markers by that of the component that
    // was really hit. Otherwise, leaves them unchanged.
    static void resolveOverlappingPick(XoDbObjectId entity, const XoGePoint3d& pickPoint,
                                       const ZelMarkerContext& context, XoArray<int64_t>& markers);
    static bool needsNoOverlapResolution(const ZelMarkerContext& context, const XoArray<int64_t>& markers);
    static bool hasSkipClassComponent(const ZelMarkerContext& context, const XoArray<int64_t>& markers);
    static bool isPerspectiveView();
    static bool directionToCamera(const XoGePoint3d& point, XoGeVector3d& direction);  // false in parallel views
    static void sortComponentsByMarker(const std::vector<ZelDispItem*>& components, std::vector<ZelDispItem*>& sorted);

protected:
    struct Pick {
        int64_t marker = 0;
        XoGePoint3d point;
        XoGeVector3d view{0, 0, 1};
    };
    // Reads a pick from the host's selection. Prints a message if its data is malformed.
    bool parsePick(int index, XoDbObjectId& id, Pick& pick) const;
    XoArray<int64_t> pickedMarkers() const;

private:
    enum class Answer { Picked, Missed, Empty, Keyword, Interrupted, Cancelled };
    Answer ask();
    const Pick& pickAt(int index) const { return m_picks[static_cast<size_t>(index)]; }

    int32_t m_subentityType = 0;
    bool m_isNullAllowed = false, m_picksMany = false, m_hasPicked = false, m_rawMarkers = false;
    std::vector<Pick> m_picks;
    XoDbObjectId m_object;
    XoArray<int64_t> m_translated;
};
