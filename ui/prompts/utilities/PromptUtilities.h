// Common questions of the command modules.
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

// --- Yes or no. Return Value and set the answer, or return Cancelled and leave it unchanged ---
int getYesNo(const wchar_t* message, bool& answer, bool defaultYes);  // Enter accepts the default
int getYesNo(const wchar_t* message, bool& answer);                   // the default is No
int getYesNo(bool& answer);                                           // asks whether to erase the selected objects
int getYesNoPrompt(const wchar_t* message, bool& answer);             // without a default

// --- Objects. Return 1 or true if one was picked, otherwise 0 or false ---
// Picks an object that is not on a locked layer. After Enter, the user can type its handle instead.
int getEntity(XoDbObjectId& id);
// These ask only once. Null means the standard prompt.
bool pickEntityId(const wchar_t* prompt, XoDbObjectId& id);
// Null on failure; the caller must close the entity.
XoDbEntity* pickAndOpenEntity(const wchar_t* prompt, XoDb::OpenMode mode);
// Asks for a curve that can be the outline of a shape, until one is picked or the user cancels.
int selectCurve(const ZelRmCString& message, XoDbObjectId& id);

// --- Areas ---
// Asks for objects, then for a point inside one of the areas that they enclose, as seen from above in the UCS. Curves
// count as joined if the gap between their ends is at most "HPGAPTOL". With `outerFallback`, a point outside all areas
// picks their common outline, and `usedOuterFallback` is set. Returns a PromptResult, which is also Cancelled if there
// is no area. Only Value changes the outputs.
int pickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                 const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback);

// --- Points, in the UCS ---
// Appends the picked points, and draws lines between them meanwhile. Returns InvalidInput for fewer than two.
Volo::ErrorStatus getPoints(XoArray<XoGePoint3d>& points);
// Disappears at the next redraw.
void drawTemporaryPolyline(const XoArray<XoGePoint3d>& points, bool isClosed, bool alternateColor);

// --- Files. Return InvalidInput and leave the path unchanged if none was chosen. ---
Volo::ErrorStatus getFileNavDialog(bool save, const wchar_t* title, const wchar_t* defaultName,
                                   const wchar_t* extensions, ZelRmCString& path, bool optionSixteen, bool optionFour);
Volo::ErrorStatus getOpenFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen = false, bool optionFour = false);
Volo::ErrorStatus getSaveFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen = false, bool optionFour = false);
// Searches the search path; shows a message on failure.
Volo::ErrorStatus findFile(const wchar_t* fileName, ZelRmCString& path);
void waitForEnter(const wchar_t* prompt = nullptr);

// --- Names of layers, blocks and other records. Ask until the name is suitable; return Value, or Cancelled ---
int getNewSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name, XoDbDatabase* database);
int getExistingSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name,
                          XoDbDatabase* database, bool allowVerticalBar);
bool extendedNamesAllowed();  // whether the working drawing allows names with blanks, for instance

}  // namespace Zelu
