#pragma once

#include <string>
#include <vector>

// Returns the names of the libraries that a library file was linked with, without opening them. Returns none if the
// file is no library.
std::vector<std::wstring> xorxLinkedLibraries(const std::string& realFile);
