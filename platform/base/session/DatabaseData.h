// Data that applications keep in memory for each drawing. Every drawing, even one without a document, has one object of
// each registered class for as long as it exists.
#pragma once

#include <array>
#include <map>

#include "base/app/SystemTools.h"
#include "base/session/UiState.h"
#include "host/db/EventSink.h"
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
    virtual void init() {}  // called once database() is set

private:
    friend class ZelDatabaseDataRegistration;
    XoDbDatabase* m_database = nullptr;
};

// The objects of one registered class.
class ZelDatabaseDataRegistration {
public:
    explicit ZelDatabaseDataRegistration(XoRxClass* dataClass) : m_class(dataClass) {}
    const XoRxClass* dataClass() const { return m_class; }
    ZelDatabaseData* find(const XoDbDatabase* db) const;  // null without one
    void findAll(XoArray<ZelDatabaseData*>& out) const;   // appends them, oldest drawing first

private:
    friend class ZelDatabaseDataRegistry;
    void make(XoDbDatabase* db);
    void end(const XoDbDatabase* db);

    XoRxClass* m_class;
    std::vector<std::unique_ptr<ZelDatabaseData>> m_data;
};

class ZelDatabaseDataRegistry {
public:
    // Also makes the objects for all existing drawings. Returns InvalidInput for a class that cannot be created or does
    // not derive from ZelDatabaseData, and DuplicateKey if the application already has a class.
    static Volo::ErrorStatus registerClass(const wchar_t* appName, XoRxClass* dataClass);
    static ZelDatabaseDataRegistration* registration(const wchar_t* appName);  // null without one
    static Volo::ErrorStatus unregisterClass(const wchar_t* appName);          // also deletes the objects

    // Called for the events of the host. A repeated call does nothing.
    static void databaseConstructed(XoDbDatabase* db);
    static void databaseToBeDestroyed(XoDbDatabase* db);
};

// Records whether a command is running in a drawing.
class ZelCommandWatch {
public:
    void commandStarts() { m_isRunning = true; }
    void commandEnded() { m_isRunning = false; }
    bool isRunning() const { return m_isRunning; }

private:
    bool m_isRunning = false;
};

enum class ZelXrefOperation { Bind = 1, Path = 2, Detach = 3, Reload = 5, Unload = 6, None = 7 };

// The face of a product object under the cursor from which the user gets a temporary coordinate system.
struct ZelDynamicUcs {
    XoDbObjectId entity;
    const void* body = nullptr;  // only compared
    int face = -1;
    int viewportWindow = 0;
    XoDbObjectId viewport;
    XoGePoint3d point;
    double rayParameter = 0;
};

// The base library's own data for a drawing. Other libraries set and read its fields.
class ZelDatabaseDataZelBase : public ZelDatabaseData {
    XO_CLASS(ZelDatabaseDataZelBase)

public:
    ZelDatabaseDataZelBase();
    ~ZelDatabaseDataZelBase() override;

    // These are made at the first call, so that short-lived drawings stay cheap.
    ZelRelationGraph& relationGraph();
    ZelUpdateController& updates();
    ZelDisplayManager& displayManager();

    static constexpr int16_t kCurrentVersion = 8;

    int16_t KWPDwgVersion = kCurrentVersion;                             // product version that wrote the drawing
    std::array<uint16_t, 4> version = ZelSystemTools::productVersion();  // the full version number

    // While one of these is true, some reactions to changed objects are suppressed.
    bool perCommandFlag = false;             // the running command has requested a full regeneration
    bool inserting = false;                  // objects are being inserted from another drawing
    bool underConversion = false;            // the units are being converted
    bool isLoading() const;                  // a file is being read, or `inserting`
    bool hiding = false, restoring = false;  // objects are being isolated, or shown again

    // How the drawing was opened, and which steps of opening it are complete.
    bool fileOpened = false, initialOpenComplete = false, dxfInComplete = false;
    bool recovering = false, partialOpen = false;
    bool mixedVersion = false;  // objects of another product version were copied into the drawing

    XoDbObjectIdArray modifiedInCommand, appendedInCommand;
    XoDbObjectIdArray afterEditIds;   // refreshed after an audit or a reference edit
    XoDbObjectIdArray checkedOutIds;  // by a reference edit

    // The running operation on external references, and the last activity that the host has reported for one.
    ZelXrefOperation xrefOperation = ZelXrefOperation::None;
    int xrefPhase = static_cast<int>(XoDbXrefActivity::Ends);
    XoDbObjectIdArray xrefItems;
    std::map<ZelRmCString, XoDbObjectId, XoLessNoCase> blockNames;  // of the drawing that is being attached

    ZelRmCString insertUnitsBlock;  // a block that INSERT made and that has no units
    bool insertUnitsPending = false;

    ZelCommandWatch commandWatch;
    ZelDynamicUcs dynamicUcs;

    bool productCommandsBarred = false, compareClaimed = false, liveSectionEdit = false;
    int lastEditMode = 0;                           // the mode in which the last grip was dragged
    std::map<std::wstring, int32_t> paletteValues;  // by class: see ZelPalette
    ZelUiState uiState;                             // of the current layout

    // Objects do not follow the changes that are made between these calls. The calls can be nested.
    void beginBulk();
    void endBulk();

    // --- Settings that are stored in the drawing, in sections named "application|section" ---
    const ZelRmCString* setting(const ZelRmCString& section, const ZelRmCString& key);  // null without one
    void setSetting(const ZelRmCString& section, const ZelRmCString& key, const ZelRmCString& value);
    using Section = std::map<ZelRmCString, ZelRmCString, XoLessNoCase>;
    const Section& settings(const ZelRmCString& name) { return section(name); }
    // The unit of the lengths among the settings. It is that of the drawing until the drawing is converted, which calls
    // keepSettingsUnit with the unit before. So undo can take a conversion back although it does not restore settings.
    int settingsUnit();
    void keepSettingsUnit(int unit);
    // These two write into the drawing before it is saved, without an undo step.
    void storeSettings();
    void storeVersion();  // only if the drawing has a set-up

private:
    Section& section(const ZelRmCString& name);  // reads it from the drawing at the first call

    std::unique_ptr<ZelRelationGraph> m_relationGraph;
    std::unique_ptr<ZelUpdateController> m_updates;
    std::unique_ptr<ZelDisplayManager> m_displayManager;
    std::map<ZelRmCString, Section, XoLessNoCase> m_sections;
    bool m_areSettingsChanged = false;
    int m_bulk = 0;
};
