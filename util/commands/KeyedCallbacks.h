// Called only by other modules.
// Lets a module call a function of another module that it can't link to. Both use the same number as the key.
#pragma once

#include <cstdint>
#include <map>

#include "host/rx/ErrorStatus.h"

class XoRxLibraryRange;

class ZelKeyedCallbacks {
public:
    using Callback = void (*)();

    static ZelKeyedCallbacks& instance();

    Volo::ErrorStatus add(uint64_t key, Callback callback);  // AlreadyListed if the key is taken
    Volo::ErrorStatus remove(uint64_t key);                  // always Ok
    Volo::ErrorStatus invoke(uint64_t key);                  // KeyNotFound for an unknown key
    size_t removeThoseOf(const XoRxLibraryRange& library);   // returns how many callbacks those were

private:
    std::map<uint64_t, Callback> m_callbacks;
};
