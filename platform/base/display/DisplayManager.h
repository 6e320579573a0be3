// Manages the display configurations of a drawing and of each of its viewports. The first call of currentConfiguration
// creates the standard records if the drawing has none: the display sets "Plan", "Model" and "Section_Elev" and the
// configuration "Standard". Const functions never create anything.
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

    XoDbObjectId currentConfiguration();                           // creates the standard one if there is none
    XoDbObjectId currentConfigurationId() const;                   // null if the drawing has none
    XoDbObjectId ownConfigurationOf(XoDbObjectId viewport) const;  // null if it uses the drawing's configuration
    XoDbObjectId configurationOf(XoDbObjectId viewport) const;     // its own, or else the drawing's
    // A null viewport means the drawing itself. A null configuration makes the viewport use that of the drawing again.
    Volo::ErrorStatus setConfiguration(XoDbObjectId viewport, XoDbObjectId configuration);

    // Adds the standard representations that a drawing of an earlier release lacks, without which the newer kinds of
    // objects would be invisible in it, and the default display properties of those it has. Standard sets that have
    // lost representations get them back. Only the first call does any work.
    void addMissingRepresentations();

    XoDbObjectId displaySet(XoDbObjectId configuration, const XoGeVector3d& direction) const;
    // Appends the representations that draw objects of the class in the current configuration and view direction.
    void activeReps(const XoRxClass* objectClass, XoDbObjectIdArray& representations);
    XoDbObjectIdArray repsOfClass(const XoRxClass* objectClass) const;
    ZelDict configurations() const;
    ZelDict sets() const;
    ZelDict representations() const;

    void refresh();                    // redraws the product's entities
    void suspend() { ++m_suspended; }  // delays refresh until the matching resume
    void resume();
    bool isSuspended() const { return m_suspended > 0; }
    void setNavigationDisplay(bool on);  // switches to a coarse display while the user moves through the model

    // Adds the name of the configuration that belongs to each annotation scale, by the name of the scale.
    void scaleMap(std::map<ZelRmCString, ZelRmCString>& out) const;
    void setScaleConfiguration(const ZelRmCString& scale, const ZelRmCString& configuration);

    // The name of the display configuration that an external reference chooses for its drawing, or empty. The name "/"
    // means that references nested in it cannot choose one either.
    static ZelRmCString xrefConfiguration(const XoDbBlockReference& reference);
    static Volo::ErrorStatus setXrefConfiguration(XoDbBlockReference& reference, const ZelRmCString& name);

    ZelDisplayTabRecord* findDisplayTabRecord(XoDbObjectId object);  // null if the object has none
    ZelDisplayTabRecord& addDisplayTabRecord(XoDbObjectId object) { return m_displayTabRecords[object]; }

private:
    void makeStandard();
    bool addToStandardSets(const ZelStandardRepresentation& standard);  // false while one of the sets is in use
    Volo::ErrorStatus makeCurrent(XoDbObjectId configuration);
    Volo::ErrorStatus setOwn(XoDbObjectId viewport, XoDbObjectId configuration);

    XoDbDatabase* m_database;
    ZelDisplayPropsWatcher m_watcher;
    std::map<XoDbObjectId, ZelDisplayTabRecord> m_displayTabRecords;
    // Valid at one change count of the display records. Null if it must be searched for.
    mutable XoDbObjectId m_currentConfiguration;
    mutable uint64_t m_currentSince = 0;
    size_t m_checkedRepresentations = 0;
    int m_suspended = 0;
    bool m_isNavigating = false, m_isOutOfDate = false;
};

XoDbObjectId zelBaseCurrentDisplayConfiguration(XoDbDatabase* db);  // null if the drawing has none
void zelBaseSetNavigationDisplay(ZelDisplayManager* manager, bool on);
