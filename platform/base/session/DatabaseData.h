// Data that applications keep in memory for each drawing. Every drawing, also one without a document, has one object of
// each registered class from its making until it goes.
#pragma once

#include <array>
#include <map>

#include "base/app/SystemTools.h"
#include "base/session/UiState.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

class XoDbDatabase;
class ZelDisplayManager;
class ZelRelationGraph;
class ZelUpdateController;

class ZelDatabaseData : public XoRxObject {
    XO_CLASS(ZelDatabaseData)

public:
    XoDbDatabase* database() const { return m_database; }
    virtual void init() {}  // once the drawing is known

private:
    friend class ZelDatabaseDataRegistration;
    XoDbDatabase* m_database = nullptr;
};

// The objects of one registered class.
class ZelDatabaseDataRegistration {
public:
    explicit ZelDatabaseDataRegistration(XoRxClass* dataClass) : m_class(dataClass) {}
    ZelDatabaseData* find(const XoDbDatabase* db) const;  // null without one
    void findAll(XoArray<ZelDatabaseData*>& out) const;   // appended, in order of the drawings' making

private:
    friend class ZelDatabaseDataRegistry;
    void make(XoDbDatabase* db);
    void end(const XoDbDatabase* db);

    XoRxClass* m_class;
    std::vector<std::unique_ptr<ZelDatabaseData>> m_data;
};

class ZelDatabaseDataRegistry {
public:
    // Makes the objects for all living drawings. InvalidInput for a class that is none of these or can't be made,
    // DuplicateKey when the application has one already.
    static Volo::ErrorStatus registerClass(const wchar_t* appName, XoRxClass* dataClass);
    static ZelDatabaseDataRegistration* registration(const wchar_t* appName);  // null without one
    static Volo::ErrorStatus unregisterClass(const wchar_t* appName);          // KeyNotFound; ends the objects

    // Told by the host; telling twice is harmless.
    static void databaseConstructed(XoDbDatabase* db);
    static void databaseToBeDestroyed(XoDbDatabase* db);
};

// Hears about the commands that run in a drawing.
class ZelCommandWatch {
public:
    void commandStarts() { m_isRunning = true; }
    void commandEnded() { m_isRunning = false; }
    void finished() { ++m_finished; }
    bool isRunning() const { return m_isRunning; }
    int finishedCommands() const { return m_finished; }

private:
    bool m_isRunning = false;
    int m_finished = 0;
};

// The face of a product object under the cursor that gives the user a temporary coordinate system.
struct ZelDynamicUcs {
    XoDbObjectId entity;
    const void* body = nullptr;  // only compared
    int face = -1;
    int viewportWindow = 0;
    XoDbObjectId viewport;
    XoGePoint3d point;
    double rayParameter = 0;
};

// What the base library itself keeps for a drawing. Its fields are marks that other libraries set and read.
class ZelDatabaseDataZelBase : public ZelDatabaseData {
    XO_CLASS(ZelDatabaseDataZelBase)

public:
    ZelDatabaseDataZelBase();
    ~ZelDatabaseDataZelBase() override;

    // Made when they are asked for first, so that short-lived drawings stay cheap.
    ZelRelationGraph& relationGraph();
    ZelUpdateController& updates();
    ZelDisplayManager& displayManager();

    static constexpr int16_t kCurrentVersion = 8;

    int16_t KWPDwgVersion = kCurrentVersion;                             // product version that wrote the drawing
    std::array<uint16_t, 4> version = ZelSystemTools::productVersion();  // the same in full, for the user

    // What keeps the product's objects quiet meanwhile.
    bool perCommandFlag = false;             // a whole regeneration was asked for while a command runs
    bool inserting = false;                  // objects come from another drawing
    bool underConversion = false;            // its units change
    bool isLoading() const;                  // a file is being read, or `inserting`
    bool hiding = false, restoring = false;  // objects are being isolated, or shown again

    // How far the opening came.
    bool fileOpened = false, initialOpenComplete = false, dxfInComplete = false;
    bool recovering = false, partialOpen = false;
    bool mixedVersion = false;  // objects of another product version came in

    XoDbObjectIdArray modifiedInCommand, appendedInCommand;
    XoDbObjectIdArray afterEditIds;   // to be touched after an audit or a reference edit
    XoDbObjectIdArray checkedOutIds;  // by a reference edit

    // An operation on external references that is under way: 1 bind, 2 path, 3 detach, 5 reload, 6 unload, 7 none.
    int xrefOperation = 7;
    int xrefPhase = 4;  // activity of the last notice; 6 aborted
    XoDbObjectIdArray xrefItems;
    std::map<ZelRmCString, XoDbObjectId, XoLessNoCase> blockNames;  // of the drawing being attached

    ZelRmCString insertUnitsBlock;  // made by INSERT without units
    bool insertUnitsPending = false;

    ZelCommandWatch commandWatch;
    ZelDynamicUcs dynamicUcs;

    bool productCommandsBarred = false, compareClaimed = false, liveSectionEdit = false;
    int lastEditMode = 0;                           // of grips
    std::map<std::wstring, int32_t> paletteValues;  // by class: see ZelPalette
    ZelUiState uiState;                             // of the current layout

    // While many objects change that nobody shall follow.
    void beginBulk();
    void endBulk();
    bool isInBulk() const { return m_bulk > 0; }

    // --- Sections of settings that lie in the drawing: "application|section", then by key ---
    const ZelRmCString* setting(const ZelRmCString& section, const ZelRmCString& key);  // null without one
    void setSetting(const ZelRmCString& section, const ZelRmCString& key, const ZelRmCString& value);
    using Section = std::map<ZelRmCString, ZelRmCString, XoLessNoCase>;
    const Section& settings(const ZelRmCString& name) { return section(name); }
    // Into the drawing, before it is saved, outside undo.
    void storeSettings();
    void storeVersion();  // only into one that holds a set-up

private:
    Section& section(const ZelRmCString& name);  // read from the drawing when it is asked for first

    std::unique_ptr<ZelRelationGraph> m_relationGraph;
    std::unique_ptr<ZelUpdateController> m_updates;
    std::unique_ptr<ZelDisplayManager> m_displayManager;
    std::map<ZelRmCString, Section, XoLessNoCase> m_sections;
    bool m_areSettingsChanged = false;
    int m_bulk = 0;
};
