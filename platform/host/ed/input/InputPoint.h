// A position of the cursor with the objects under it, and the monitors and filters that process it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorList.h"

class XoApDocument;
class XoDbDatabase;
class XoDbEntity;
class XoDbFullSubentPath;
class XoEdInputContextReactor;
class XoEdInputPointManager;
class XoEdSSGetFilter;
class XoGiViewportDraw;

class XoEdInputPoint {
public:
    struct Data {
        XoApDocument* document = nullptr;
        XoGiViewportDraw* drawContext = nullptr;
        XoGePoint3d rawPoint, computedPoint;
        XoDbObjectIdArray picked;
        XoArray<XoDbObjectIdArray> nestedPicked;
        XoArray<int64_t> marks;
        bool isResting = false;
    };
    XoEdInputPoint() = default;
    explicit XoEdInputPoint(Data data) : m_data(std::move(data)) {}

    XoApDocument* document() const { return m_data.document; }
    XoGiViewportDraw* drawContext() const { return m_data.drawContext; }  // Records what monitors draw.
    const XoGePoint3d& rawPoint() const { return m_data.rawPoint; }       // world
    // world, after object snaps and ortho mode
    const XoGePoint3d& computedPoint() const { return m_data.computedPoint; }
    // The top-level objects under the aperture, nearest first. Except in selections and entity picks, the list is empty
    // unless picking is forced (see XoEdInputPointManager). The two lists below have one entry for each hit.
    const XoDbObjectIdArray& pickedEntities() const { return m_data.picked; }
    const XoArray<XoDbObjectIdArray>& nestedPickedEntities() const { return m_data.nestedPicked; }  // outermost first
    const XoArray<int64_t>& gsSelectionMarks() const { return m_data.marks; }
    bool isResting() const { return m_data.isResting; }

private:
    Data m_data;
};

class XoEdInputPointMonitorResult {
public:
    void setAdditionalTooltipString(const std::wstring& text) { m_tooltip = text; }
    const std::wstring& additionalTooltipString() const { return m_tooltip; }

private:
    std::wstring m_tooltip;
};

// Called for every position of the cursor.
class XoEdInputPointMonitor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdInputPointMonitor)

public:
    virtual Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) = 0;
    virtual void mouseHasMoved() {}
};

// Finds the face of an object under the cursor.
class XoEdSubSelectFilter : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdSubSelectFilter)

public:
    virtual bool servesClass(const XoRxClass* entityClass) const = 0;
    // Returns whether the ray from the point along the direction hits the entity.
    virtual bool hitTest(XoDbEntity* entity, uint32_t flags, const XoGePoint3d& from,
                         const XoGeVector3d& direction) = 0;
    // Returns the paths of the faces that the ray hits, nearest first.
    virtual Volo::ErrorStatus selectSubentities(XoDbEntity* entity, const XoGePoint3d& from,
                                                const XoGeVector3d& direction, XoArray<XoDbFullSubentPath>& paths) = 0;
};

// The monitors, reactors and filters of one document. Adding one twice and removing one that was not added do nothing.
class XoEdInputPointManager {
public:
    explicit XoEdInputPointManager(XoApDocument* document);
    ~XoEdInputPointManager();
    XoEdInputPointManager(const XoEdInputPointManager&) = delete;
    XoEdInputPointManager& operator=(const XoEdInputPointManager&) = delete;

    void addPointMonitor(XoEdInputPointMonitor* monitor);
    void removePointMonitor(XoEdInputPointMonitor* monitor);
    void addInputContextReactor(XoEdInputContextReactor* reactor);
    void removeInputContextReactor(XoEdInputContextReactor* reactor);
    void addSelectionFilter(XoEdSSGetFilter* filter);
    void removeSelectionFilter(XoEdSSGetFilter* filter);
    void addSubSelectFilter(XoEdSubSelectFilter* filter);

    // Calls are counted, so that several callers can force picking at the same time. Extra calls with false are
    // ignored.
    void forcePicking(bool on);
    bool isPickingForced() const { return m_forcedPicking > 0; }
    // While on, a selection window selects the objects inside block references instead of the references.
    void setSubentityWindowSelection(bool on) { m_selectsSubentities = on; }
    bool subentityWindowSelection() const { return m_selectsSubentities; }

    void runMonitors(const XoEdInputPoint& input);  // in the order added
    // The texts of all monitors in the last run, one per line.
    const std::wstring& tooltip() const { return m_tooltip; }
    // Notifies the input-context reactors, including the selection filters, once each.
    void notifyContext(const std::function<void(XoEdInputContextReactor&)>& notice);
    void askFilters(const std::function<void(XoEdSSGetFilter&)>& question);
    // Asks the sub-selection filters for the face under the point. Returns false if there is none.
    bool findFace(const XoGePoint3d& worldPoint, XoDbFullSubentPath& face);

private:
    XoApDocument* m_document;
    XoReactorList<XoEdInputPointMonitor> m_monitors;
    XoReactorList<XoEdInputContextReactor> m_contextReactors;
    XoReactorList<XoEdSSGetFilter> m_selectionFilters;
    XoReactorList<XoEdSubSelectFilter> m_subSelectFilters;
    std::wstring m_tooltip;
    int m_forcedPicking = 0;
    bool m_selectsSubentities = false;
};
