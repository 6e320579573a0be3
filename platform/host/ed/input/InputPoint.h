// What a place of the cursor means, and who wants to know it.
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
    XoGiViewportDraw* drawContext() const { return m_data.drawContext; }  // records; null only when a test wants that
    const XoGePoint3d& rawPoint() const { return m_data.rawPoint; }       // world
    const XoGePoint3d& computedPoint() const { return m_data.computedPoint; }  // world, after the object snaps
    // The top-level objects under the aperture, nearest first; filled in prompts and drags only while somebody forces
    // picking. The two lists below run parallel, one entry per hit.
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

// Called for every place of the cursor.
class XoEdInputPointMonitor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdInputPointMonitor)

public:
    virtual Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) = 0;
    virtual void mouseHasMoved() {}
};

// Decides which face of an object gives its plane to the cursor.
class XoEdSubSelectFilter : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdSubSelectFilter)

public:
    virtual bool servesClass(const XoRxClass* entityClass) const = 0;
    // Whether the ray from the point along the direction hits the entity.
    virtual bool hitTest(XoDbEntity* entity, uint32_t flags, const XoGePoint3d& from,
                         const XoGeVector3d& direction) = 0;
    // The paths of the faces hit, nearest first.
    virtual Volo::ErrorStatus selectSubentities(XoDbEntity* entity, const XoGePoint3d& from,
                                                const XoGeVector3d& direction, XoArray<XoDbFullSubentPath>& paths) = 0;
};

// One for each document. Adding twice and removing what is absent are harmless.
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
    void removeSubSelectFilter(XoEdSubSelectFilter* filter);

    // Counts, and never falls below 0: monitors nest, and some callers switch off twice.
    void forcePicking(bool on);
    bool isPickingForced() const { return m_forcedPicking > 0; }
    // Windows select nested objects one by one in place of the references that hold them.
    void setSubentityWindowSelection(bool on) { m_selectsSubentities = on; }
    bool subentityWindowSelection() const { return m_selectsSubentities; }

    void runMonitors(const XoEdInputPoint& input);             // in the order added
    const std::wstring& tooltip() const { return m_tooltip; }  // the texts of the last run, one a line
    // Selection filters hear the notices too, once each.
    void notifyContext(const std::function<void(XoEdInputContextReactor&)>& notice);
    void askFilters(const std::function<void(XoEdSSGetFilter&)>& question);
    // The face under the point that a filter offers: false without one.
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
