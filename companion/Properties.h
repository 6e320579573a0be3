// Properties of entities by name, as the palette and the modify dialogs read and set them. An entity with an automation
// wrapper has the wrapper's properties; every entity has Layer, Linetype and Color.
#pragma once

#include <string>
#include <vector>

#include "host/ap/Automation.h"
#include "host/db/ObjectId.h"

class XoDbObject;

// Returns a null pointer for a class without a wrapper. The wrapper takes over an object that is in no drawing.
XoComPtr<IVoloBaseObject2> zelWrapObject(XoDbObject* object);

// Both return false if there is no such property or it does not accept the value. Angles are typed in degrees.
bool zelSetProperty(IUnknown* wrapper, const std::wstring& property, const std::wstring& value);
bool zelSetProperty(XoDbObjectId entity, const std::wstring& property, const std::wstring& value);

// Returns a line "NAME=VALUE" for each of the common properties in which all the entities agree.
std::vector<std::wstring> zelSharedProperties(const XoDbObjectIdArray& entities);
