// What the display tab of the properties palette, which belongs to another module, needs to show and change the level
// that controls how an object is drawn. The levels are described in base/display/DisplayProps.h.
#pragma once

#include "app/subsystems/Styles.h"  // declares refreshDisplayTabHighlight
#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "system/text/Text.h"

class XoDbObject;
class ZelWriteBracket;
struct ZelDisplayTabRecord;

struct ZelUiDispRepDisplayControlledByInfo {
    ZelRmCString name{};
    uint32_t level = 0;
    bool active = false;  // the level itself has display properties
};

// --- The display tab's records; null while its notification is off ---
ZelDisplayTabRecord* getDisplayTabRecord(XoDbObjectId object);
ZelDisplayTabRecord* getDisplayTabRecordForObject(const XoDbObject* object);  // only of entities that the tab shows

// --- Representations ---
bool getActiveDisplayReps(const XoDbObject& object, XoDbObjectIdArray& representations);  // false if there are none
// Takes the active representation that is chosen in the display tab, else the first by name. Leaves `representation`
// alone if none is active.
void getDisplayRepForObject(const XoDbObject& object, XoDbObjectId& representation);

// --- Reading the levels ---
void getDefaultLevelName(XoDbObject* object, ZelRmCString& name);  // unchanged if no module supplies one
// Appends the levels to which control can be moved. Returns false without an object or a representation.
bool getDisplayControlledBy(XoDbObject* object, XoArray<ZelUiDispRepDisplayControlledByInfo>& levels,
                            uint32_t& levelInForce, bool& isChosenInDisplayTab);
// Both return true even if they find nothing; the outputs are then unchanged.
bool getEffectiveDisplayProps(const XoDbObject& object, XoDbObjectId& representation, XoDbObjectId& properties);
bool getEffectiveDisplayPropsForRep(const XoDbObject& object, XoDbObjectId representation, XoDbObjectId& properties);
bool copyDisplayPropsTo(XoDbObjectId properties, XoDbObject& target);

// --- Changing the levels ---
// Gives level `to` a copy of the properties below it unless it has some, and when moving down removes those of level
// `from`. Returns S_OK or E_FAIL.
HRESULT changeDisplayControlLevel(XoDbObjectId object, uint32_t from, uint32_t to);
HRESULT changeDisplayControlLevel(IUnknown* object, uint32_t from, uint32_t to);  // needs a display tab record
// When these two have added or removed a record, the bracket's owner is left open for read.
bool addDisplayPropsOverride(XoDbObjectId representation, XoDbObjectId source, ZelWriteBracket& bracket);
bool removeDisplayPropsOverride(XoDbObjectId representation, XoDbObjectId properties, ZelWriteBracket& bracket);
void regenerateObjectDisplay(XoDbObject& object);  // open for read
