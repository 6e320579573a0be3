// Requests to the properties palette, which another module shows. Without that module nothing happens, and answers are
// null or false.
#pragma once

#include "system/com/Com.h"

class XoDbObject;

bool isPropertiesPaletteShown();
bool isPropertiesPaletteAnchored();  // docked, and folded until the cursor comes there
void showPropertiesPalette();        // for what is selected

// Shows the wrapper of an object and answers the one shown before, null without one. Only asked with `isWanted`.
XoComPtr<IUnknown> queryPropertiesPaletteObject(IUnknown* object, bool isWanted);
void exchangePropertiesPaletteObject(XoComPtr<IUnknown>& object);  // the same with one variable; nothing for null
void setPropertiesPaletteObject(IUnknown* object);                 // the wrapper of an object that is being created
void propertiesPaletteRequest5(XoDbObject* object);  // the user settles the properties of an object in no drawing
void propertiesPaletteRequest3(void* valueA, void* valueB);  // the palette knows what for

// Warns that a folded palette won't show what is created. Answers the pressed button.
int showPropertyPaletteAnchoredDialog();
constexpr int kDontCreate = 1002;
