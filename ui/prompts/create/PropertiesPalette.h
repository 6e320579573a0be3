// Requests to the properties palette, which belongs to another module. Without that module, these functions do nothing
// and return null or false, except as noted.
#pragma once

#include "system/com/Com.h"

class XoDbObject;

bool isPropertiesPaletteShown();
bool isPropertiesPaletteAnchored();  // docked, and folded unless the cursor is over it
void showPropertiesPalette();        // for the selected objects

// Shows the wrapper of an object and returns the one shown before, or null. Does nothing if `isWanted` is false.
XoComPtr<IUnknown> queryPropertiesPaletteObject(IUnknown* object, bool isWanted);
// Swaps the shown wrapper with this one; ignores null.
void exchangePropertiesPaletteObject(XoComPtr<IUnknown>& object);
void setPropertiesPaletteObject(IUnknown* object);  // the wrapper of an object that is being created
// Lets the user edit an object that is not in a drawing. Returns false only if the user cancels.
bool propertiesPaletteRequest5(XoDbObject* object);
void propertiesPaletteRequest3(void* valueA, void* valueB);  // passes two arguments that the palette defines

// Warns that a folded palette won't show the object being created. Returns the pressed button.
int showPropertyPaletteAnchoredDialog();
constexpr int kDontCreate = 1002;
