// Says which display configuration holds in a drawing and in each of its viewports. Looking makes nothing; the first
// call that needs a configuration to open makes the standard ones: sets "Plan", "Model" and "Section_Elev",
// configuration "Standard".
#pragma once

#include <map>

#include "base/display/DisplayObjects.h"
#include "base/display/DisplayPropsWatcher.h"
#include "base/display/DisplayTab.h"

class XoDbBlockReference;

class ZelDisplayManager {
public:
    explicit ZelDisplayManager(XoDbDatabase* db) : m_database(db), m_watcher(*db) {}
    ZelDisplayManager(const ZelDisplayManager&) = delete;
    ZelDisplayManager& operator=(const ZelDisplayManager&) = delete;

    XoDbObjectId currentConfiguration();                           // made when the drawing has none
    XoDbObjectId currentConfigurationId() const;                   // null when it has none
    XoDbObjectId ownConfigurationOf(XoDbObjectId viewport) const;  // null: it shows the drawing's
    XoDbObjectId configurationOf(XoDbObjectId viewport) const;     // its own, else the drawing's
    // Null viewport: the drawing's. Null configuration: the viewport has no own any more.
    Volo::ErrorStatus setConfiguration(XoDbObjectId viewport, XoDbObjectId configuration);

    // Adds the standard representations that a drawing of an earlier release lacks, without which the newer kinds of
    // objects would be invisible in it, and the default display properties of those it has. Only the first call does
    // any work.
    void addMissingRepresentations();

    XoDbObjectId displaySet(XoDbObjectId configuration, const XoGeVector3d& direction) const;
    void activeReps(const XoRxClass* objectClass, XoDbObjectIdArray& representations);  // under the current one
    XoDbObjectIdArray repsOfClass(const XoRxClass* objectClass) const;
    ZelDict configurations() const;
    ZelDict sets() const;
    ZelDict representations() const;

    void announceChange(int = 0) { ++m_announced; }  // the two only mark
    void markLockChange(bool isComing) { m_isLockChanging = isComing; }
    bool isLockChanging() const { return m_isLockChanging; }
    void refresh();                    // the product's entities are drawn again
    void suspend() { ++m_suspended; }  // meanwhile nothing is
    void resume();
    bool isSuspended() const { return m_suspended > 0; }
    void setNavigationDisplay(bool on);  // coarse while the user moves through the model
    bool isNavigationDisplay() const { return m_isNavigating; }

    // The configuration that belongs to an annotation scale, by names.
    void scaleMap(std::map<ZelRmCString, ZelRmCString>& out) const;
    void setScaleConfiguration(const ZelRmCString& scale, const ZelRmCString& configuration);

    // What a reference's drawing shows, by name; "/" lets nothing further in change it. Empty without one.
    static ZelRmCString xrefConfiguration(const XoDbBlockReference& reference);
    static Volo::ErrorStatus setXrefConfiguration(XoDbBlockReference& reference, const ZelRmCString& name);

    // The records of the display tab, by object.
    ZelDisplayTabRecord* findDisplayTabRecord(XoDbObjectId object);  // null if the object has none
    ZelDisplayTabRecord& addDisplayTabRecord(XoDbObjectId object) { return m_displayTabRecords[object]; }
    void removeDisplayTabRecord(XoDbObjectId object) { m_displayTabRecords.erase(object); }

private:
    void makeStandard();
    bool addToStandardSets(const ZelStandardRepresentation& standard);  // false while one of the sets is in use
    Volo::ErrorStatus makeCurrent(XoDbObjectId configuration);
    Volo::ErrorStatus setOwn(XoDbObjectId viewport, XoDbObjectId configuration);

    XoDbDatabase* m_database;
    ZelDisplayPropsWatcher m_watcher;
    std::map<XoDbObjectId, ZelDisplayTabRecord> m_displayTabRecords;
    size_t m_checkedRepresentations = 0;
    int m_announced = 0, m_suspended = 0;
    bool m_isLockChanging = false, m_isNavigating = false, m_isOutOfDate = false;
};

XoDbObjectId zelBaseCurrentDisplayConfiguration(XoDbDatabase* db);  // only looks
void zelBaseSetNavigationDisplay(ZelDisplayManager* manager, bool on);
void zelBaseMarkLockChange(ZelDisplayManager* manager, bool isComing);
