#pragma once

#include <optional>
#include <string>

// None when the variable isn't set. "PATH" comes with semicolons between its folders.
std::optional<std::wstring> xoEnvironment(const char* name);

std::wstring xoProgramFile();  // full path of the program that runs
