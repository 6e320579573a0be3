#pragma once

#include <optional>
#include <string>

// Returns nullopt if the variable isn't set. The folders of "PATH" are separated by semicolons.
std::optional<std::wstring> xoEnvironment(const char* name);

std::wstring xoProgramFile();  // full path of the running program
