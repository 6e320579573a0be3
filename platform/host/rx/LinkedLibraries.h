#pragma once

#include <string>
#include <vector>

// Returns the names of the libraries that a library file was linked with, without opening them. Returns none if the
// file is no library.
std::vector<std::wstring> xorxLinkedLibraries(const std::string& realFile);

// Returns the path of a library that a library file was linked with, from the folders that the file itself names for
// this (its "rpath"). Returns an empty text if it is in none of them.
std::string xorxFindLinkedLibrary(const std::string& realFile, const std::wstring& name);
