// What "%show" prints about the session, a line for each thing.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"

// `what` is objects, object, var, documents, commands, dictionary or events; `which` names the block, handle, variable,
// group or path. None when there is no such thing.
std::optional<std::vector<std::wstring>> describe(const std::wstring& what, const std::wstring& which);

// The object of the current drawing with this handle, in hexadecimal digits; null without one.
XoDbObjectId objectOfHandle(const std::wstring& handle);
