// Asks for parts of one object: what it draws under markers of their own. Picking a part again takes it out.
//
//   ZelUiPrSubentity prompt(text.c_str(), nullptr);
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
    ZelUiPrSubentity(const wchar_t* message, const wchar_t* keywords);

    // Picks of earlier runs stay and are added to, on the same object. While it runs they are highlighted; a keyword
    // and a reported interruption leave them so, for the next run.
    int go() override;

    virtual bool highlight(XoDbObjectId id);
    virtual bool unhighlight(XoDbObjectId id);
    virtual bool processPick(int index);  // takes it in or out; false, and told, when it can't be
    virtual void onRejectedPick() {}      // acceptPick said no
    virtual bool acceptPick(int /*index*/) { return true; }

    Volo::ErrorStatus setNullAllowed(bool on);         // an empty answer before any pick
    Volo::ErrorStatus setMultiplePicks(bool on);       // until an empty answer
    Volo::ErrorStatus setSubentityType(int32_t type);  // kept for the caller
    int32_t subentityType() const { return m_subentityType; }
    Volo::ErrorStatus setObjectId(XoDbObjectId id);     // InvalidInput when it is known already
    void setRawMarkers(bool on) { m_rawMarkers = on; }  // as the host gives them

    XoDbObjectId firstSelectedId() const { return m_selectedIds.isEmpty() ? XoDbObjectId() : m_selectedIds.front(); }
    bool hasPicked() const { return m_hasPicked; }  // a part was added by the last run
    int markerCount() const { return static_cast<int>(m_picks.size()); }
    // Of a part; the index must be below markerCount.
    XoGePoint3d pickPointAt(int index) const { return pickAt(index).point; }  // world
    XoGeVector3d viewVectorAt(int index) const { return pickAt(index).view; }
    int64_t markerAt(int index) const;
    XoDbSubentId subentIdAt(int index) const;  // null unless the marker names one edge of the object
    const XoArray<int64_t>& translatedMarkers();
    virtual bool hasAllowedClass(XoDbObjectId id) const;  // false also when no classes were listed

    // --- Overlapping graphics ---
    // Replaces the markers by that of the component which the pick really hits, if several components of the entity lie
    // on one another there. Else they stay.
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
    // Reads what was selected; told when the host's answer makes no sense.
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
