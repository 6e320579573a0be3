// The commands for property data, schedule tags and tag anchors, and the context menu of tags.
#pragma once

#include "ui/cmd/CommandGroup.h"

// The commands are static and take no arguments, so that they fit in constant tables as plain
// function pointers. They therefore cannot keep state in the group object; what one command leaves
// for the next has to go through the drawing or the pickfirst set.
class ZelUiCmdScheduleData : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    using ZelUiCmd::getContextMenu;
    // The using-declaration above keeps the base class overloads visible, which this override
    // would otherwise hide.
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;

    // ScheduleDataCommands.cpp
    static void propertyData();

    // EditCommands.cpp
    static void editData();
    static void editReferencedData();
    static void editDataOnCommandLine();
    static void browseData();
    static void editExternalData();
    static void defineSets();
    static void defineFormats();

    // MaintenanceCommands.cpp
    static void dumpDefinitions();
    static void dumpSets();
    static void syncDefinitions();
    static void purgeSets();
    static void cleanDefinitions();
    static void mergeDefinitions();
    static void editAccess();

    // Samples.cpp
    static void hardwireSamples();

    // Renumber.cpp
    static void renumber();

    // TagAnchorCommands.cpp
    static void tagAnchor();
    // Works through pairs of one tag and one host, whereas setTagAnchors ties a whole selection to
    // a single host.
    static void addTagAnchors();
    static void setTagAnchors();
    static void releaseTagAnchors();

    // TagCommands.cpp
    static void scheduleTag();
    static void applyTool();
    static void addSelectedTag();
    static void defineTag();
};
