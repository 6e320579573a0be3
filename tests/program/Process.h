#pragma once

#include <fstream>
#include <string>

// Whether a library is mapped into this process.
inline bool isInProcess(const std::string& file) {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        if (line.find(file) != std::string::npos)
            return true;
    return false;
}
