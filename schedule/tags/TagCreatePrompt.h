// Holds the settings for placing schedule tags and runs the loops that place them. It lives for one command.
//
//   ZelXrefWriteLockSet locks;
//   ZelUiPromptScheduleTagCreate prompt(&locks);
//   prompt.runFromTool();
//   locks.saveAndReleaseAll();
//
// For each picked object a tag is dragged into place or put at the end of a leader, the object gets the property sets
// that the tag shows, and the tag is anchored to it. The place of that tag relative to its object is remembered, and
// the keyword "Multiple" repeats it on further objects.
#pragma once

#include <map>
#include <memory>

#include "base/data/ObjectContainer.h"
#include "base/data/Variant.h"
#include "schedule/tags/NewTag.h"

class ZelDbMvBlockRef;
class ZelDict;
class ZelKeywordArray;
class ZelUiPrEntity;
class ZelUiPrNestedEntity;
class ZelUiPrNestedEntitySet;
class ZelXrefWriteLockSet;

class ZelUiPromptScheduleTagCreate {
public:
    using Points = XoArray<XoGePoint3d>;
    enum Placement : int { kCancelled = 0, kNoDefinition = 1, kPlaced = 2 };
    static constexpr int32_t kCurrentTextStyle = 1;  // a value of textStyleMode

    // Without a lock set nothing is written into external references.
    explicit ZelUiPromptScheduleTagCreate(ZelXrefWriteLockSet* xrefLocks) : xrefLocks(xrefLocks) {}
    virtual ~ZelUiPromptScheduleTagCreate() = default;

    // --- The loops (TagCreatePrompt.cpp) ---
    // The command-line loop with all keywords. It starts from the choices of the last tag in this document.
    virtual void go(const ZelRmCString& searchFolder, const ZelRmCString& symbolLibraryDrawing,
                    const ZelRmCString& layerKey, const XoGeScale3d& scale, double dimensionScale,
                    bool editScheduleData, int32_t textStyleMode, int32_t textRotationMode);
    virtual void runFromTool();  // the tool's dialog fills the fields
    virtual void runFromToolOnSelection();
    virtual void runFromTag(XoDbObjectId tag, const ZelTagSettings& settings);
    virtual void placeTags();  // with the fields as they are, and only the keyword "Multiple"

    bool getToolValues();  // returns false if the dialog is cancelled
    bool initFromTag(XoDbObjectId tag, const ZelTagSettings& settings);
    void loadSettings();
    void saveSettings() const;
    void promptLeaderType();
    void promptEditData();
    void promptRotation();
    void promptConstrained();

    // --- What tags are made from (TagSources.cpp) ---
    // These look in the working drawing first, then import from the library, and return whether they found one.
    bool promptSymbol();
    bool setSymbolName(const ZelRmCString& name, bool showMessages);
    bool findSymbolInDrawing(const ZelRmCString& name);
    bool importSymbolFromLibrary(const ZelRmCString& name);
    bool findDimstyle();
    // These fall back on the current dimension style, and return whether `dimstyleName` is usable.
    bool promptDimstyle();
    bool setDimstyleName(const ZelRmCString& name, bool showMessages);
    bool useCurrentDimstyle();
    int promptPropertyDataDrawing();  // a PromptResult; Empty if the drawing was not found
    // Sets `propertySetDefNames` to those that the tag shows, and imports the missing ones from `propertyDataDrawing`.
    bool loadReferencedDefinitions();
    bool importMissingDefinitions() const;

    // Replaces the prompt by one that takes the classes to which all definitions apply, or any if one is missing.
    bool makeObjectPrompt(std::unique_ptr<ZelUiPrNestedEntity>& prompt, const ZelRmCString& message,
                          const ZelRmCString& keywords);
    // Returns false if a definition is missing.
    static bool collectTaggableClasses(const ZelRmCStringArray& definitionNames, const ZelDict& definitions,
                                       ZelRmCStringArray& classNames);
    // Returns false unless every style class has a class of objects.
    static bool mapStyleClassesToObjectClasses(ZelRmCStringArray styleClasses, ZelRmCStringArray& objectClasses);
    static void addClassFilter(const ZelRmCStringArray& classNames, ZelUiPrEntity& prompt);
    static void addClassFilter(const ZelRmCStringArray& classNames, ZelUiPrNestedEntitySet& prompt);

    // --- Placing one tag by hand (TagPlacement.cpp) ---
    Placement placeTag(const ZelUiPrNestedEntity& pick);

    // --- Making tags (TagCreation.cpp) ---
    bool createTagAtPoint(const XoGePoint3d& ucsPoint, XoDbObjectId& tag) const;
    // The centre lies in the coordinates of the object's block, with z = 0.
    bool createTagAtObjectCenter(XoDbObjectId object, XoDbObjectId& tag, XoGePoint3d& center) const;
    // Returns the scales at which tags and leaders have their size on paper.
    void computeLibraryScale(XoGeScale3d& tagScale, double& leaderScale, double& unitFactor) const;
    static bool applyCurrentTextStyle(XoDbObjectId tag);
    bool adjustAttributeRotation(XoDbObjectId tag) const;  // by `textRotationMode`, a mode of Zel::readableAngle
    // Turns `tagOffset` (world) and `leaderPoints` (UCS) into offsets from the object's centre, along its own axes.
    // They are lengths in the drawing, however large the object's block is shown.
    Volo::ErrorStatus makeTagOffsetRelative(XoDbObjectId object, const XoGeMatrix3d& drawingToBlock);

    // --- Leaders (TagLeaders.cpp); their points are in the UCS ---
    // Returns false if the user cancels or gives fewer than two points.
    bool promptLeaderPoints(const XoGePoint3d& start, Points& points) const;
    bool leaderThroughViewport(const XoGePoint3d& pickPoint, XoDbObjectId viewport, XoGePoint3d& lastPoint,
                               XoDbObjectId& leader);
    bool createLeader(XoDbObjectId& leader) { return createLeaderFromPoints(leader, leaderPoints); }
    bool createLeaderFromPoints(XoDbObjectId& leader, const Points& points);
    Volo::ErrorStatus attachLeaderToTag(XoDbObjectId tag, XoDbObjectId leader) const;

    // --- The property sets of tagged objects (TagPropertySets.cpp) ---
    // The sets are stored through the path of `place`, or on the object itself if that is empty.
    void attachPropertySets(const ZelRmCStringArray& names, const ZelObjectEntry& place) const;
    // Stores them on the level that the project chooses, and returns that place.
    ZelObjectEntry attachPropertySetsWithPath(const ZelObjectEntry& object) const;
    // Imports what an external reference lacks, from `propertyDataDrawing` or else from the working drawing.
    bool importPropertySetDefsIntoXref(XoDbDatabase* reference, const ZelRmCStringArray& names) const;
    static void splitPropertySetDefs(const ZelRmCStringArray& names, ZelRmCStringArray& objectBased,
                                     ZelRmCStringArray& styleBased);
    Volo::ErrorStatus collectPropertyValues(XoDbObjectId tag);
    Volo::ErrorStatus applyPropertyValues(XoDbObjectId set) const;
    void collectValuesOf(XoDbObjectId set, const ZelRmCString& definitionName);

    // --- Tagging without a jig (TagMultiple.cpp); these return whether every object was tagged ---
    bool tagMultiple();
    bool tagObjectSet(std::vector<ZelObjectEntry> objects);
    virtual bool tagObject(const ZelObjectEntry& object);
    virtual void tagSelection();  // attaches the property sets and places no tags
    // Hooks for subclasses. The centre and the points are in the object's own coordinates.
    virtual void adjustTag(XoDbObjectId /*object*/, const XoGePoint3d& /*center*/, ZelDbMvBlockRef& /*tag*/) {}
    virtual XoGePoint3d leaderPointFor(const XoGePoint3d& center, const XoGeVector3d& vertex) {
        return center + vertex;
    }

    // --- The fields, which the tool's dialog writes directly ---
    XoDbObjectId tagDefinitionId;
    ZelRmCString symbolName;
    ZelRmCString propertyDataDrawing;   // the source of missing property set definitions
    ZelRmCString symbolLibraryDrawing;  // the source of a missing tag definition or dimension style
    ZelRmCString searchFolder;          // for a typed `propertyDataDrawing`
    int32_t leaderType = ZelLeaderType::kStraight;
    ZelRmCString dimstyleName;
    XoDbObjectId dimstyleId;
    ZelRmCString layerKey, layerStandard;
    ZelRmCStringArray layerOverrides;
    XoGeScale3d scale;          // multiplies the scale at which a tag has its size on paper
    double dimensionScale = 1;  // of leaders that are not annotative
    ZelRmCStringArray propertySetDefNames;
    bool constrained = false, fixedRotation = false;
    int8_t tagFlagA = 0, tagFlagB = 0;  // these three are copied to the tags' settings
    int32_t tagValueC = 0;
    bool editScheduleData = true;  // shows the worksheet after tagging
    int32_t textStyleMode = 0, textRotationMode = 0;
    ZelXrefWriteLockSet* xrefLocks;
    bool runByTool = false;  // also true for runs that start from an existing tag
    bool toolWantsSelection = false;
    ZelRmCString toolDimstyleDrawing;
    bool limitLeaderPoints = false;
    int32_t maxLeaderPoints = 0;
    XoDbObjectId layerId, sourceTagId;                  // of the existing tag that new tags copy
    std::map<ZelRmCString, ZelVariant> propertyValues;  // of that tag's object, by "Definition:Property"
    double unitScaleFactor = 1;
    ZelRmCStringArray taggableClasses;
    XoGePoint3d tagOffset;
    Points leaderPoints;

private:
    void runKeyword(const ZelRmCString& globalName);
    bool runKeywordTakenForLast(const ZelUiPrNestedEntity& pick, const ZelKeywordArray& keywords);

    bool createTagWithLeader(const ZelUiPrNestedEntity& pick, XoDbObjectId& tag, XoDbObjectId& leader);
    bool dragTagIntoPlace(const ZelUiPrNestedEntity& pick, XoDbObjectId& tag);
    void anchorTag(ZelDbMvBlockRef& tag, const ZelObjectEntry& object, XoDbObjectId viewport = {}) const;
    void showWorksheet(const std::vector<ZelObjectEntry>& objects) const;

    ZelTagSettings currentSettings() const;
    ZelNewTag newTag() const;

    XoGeScale3d m_paperScale;  // at which a tag has its size on paper; 1 for a tag like an existing one

    Volo::ErrorStatus attachObjectSet(XoDbObjectId definition, const ZelObjectEntry& place) const;
    Volo::ErrorStatus attachStyleSet(const ZelRmCString& name, XoDbObjectId object) const;
};

// The user's preference for showing the worksheet after tagging; true by default.
bool readDisplayEditScheduleDataDialog();

// Both return false if the drawing has no such definition.
bool findPropertySetDef(XoDbDatabase* db, const ZelRmCString& name, XoDbObjectId& id);
bool getPropertySetDefClasses(XoDbDatabase* db, const ZelRmCString& name, XoArray<XoRxClass*>& classes);
