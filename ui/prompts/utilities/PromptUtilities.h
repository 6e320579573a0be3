// The questions that every command module asks.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/db/OpenObject.h"
#include "host/ge/PointsAndVectors.h"
#include "system/text/Text.h"

class XoDbDatabase;
class XoDbEntity;
class ZelGeProfile;

namespace Zelu {

// --- Yes or no: Value with the answer, else Cancelled and the answer untouched ---
int getYesNo(const wchar_t* message, bool& answer, bool defaultYes);  // Enter takes the default
int getYesNo(const wchar_t* message, bool& answer);                   // No by default
int getYesNo(bool& answer);                                           // whether to erase the selected objects
int getYesNoPrompt(const wchar_t* message, bool& answer);             // without a default

// --- Objects: 1 or true with one, else 0 or false ---
int getEntity(XoDbObjectId& id);  // picked or, after Enter, named: its handle is typed. Not on locked layers.
// A single try, with a prompt for null.
bool pickEntityId(const wchar_t* prompt, XoDbObjectId& id);
XoDbEntity* pickAndOpenEntity(const wchar_t* prompt, XoDb::OpenMode mode);  // null, else for the caller to close
// A curve that can be the outline of a shape; asked for until one is picked.
int selectCurve(const ZelRmCString& message, XoDbObjectId& id);

// --- Areas ---
// Asks for objects, then for a point inside one of the areas that they enclose, as seen from above in the user's
// system. Curves whose ends lie no farther apart than "HPGAPTOL" count as joined. With `outerFallback` a point in none
// of the areas takes the outline of all, which `usedOuterFallback` tells. A PromptResult; Cancelled also without an
// area. The outputs only change with a Value.
int pickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                 const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback);

// --- Points, in the UCS ---
// Appends points, joined by lines for as long as it asks. InvalidInput for fewer than two.
Volo::ErrorStatus getPoints(XoArray<XoGePoint3d>& points);
void drawTemporaryPolyline(const XoArray<XoGePoint3d>& points, bool isClosed, bool alternateColor);  // until a redraw

// --- Files: InvalidInput without one, and the path untouched. The two flags go to the host, which ignores them. ---
Volo::ErrorStatus getFileNavDialog(bool save, const wchar_t* title, const wchar_t* defaultName,
                                   const wchar_t* extensions, ZelRmCString& path, bool optionSixteen, bool optionFour);
Volo::ErrorStatus getOpenFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen = false, bool optionFour = false);
Volo::ErrorStatus getSaveFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen = false, bool optionFour = false);
Volo::ErrorStatus findFile(const wchar_t* fileName, ZelRmCString& path);  // on the search path; shows a failure
void waitForEnter(const wchar_t* prompt = nullptr);

// --- Names of layers, blocks and other records: Value with a name, asked for until it fits, else Cancelled ---
int getNewSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name, XoDbDatabase* database);
int getExistingSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name,
                          XoDbDatabase* database, bool allowVerticalBar);
bool extendedNamesAllowed();  // in the working drawing: names with blanks, for instance

}  // namespace Zelu
