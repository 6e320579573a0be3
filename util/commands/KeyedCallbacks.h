// Lets one module run a function of another that it doesn't know: found by a number that both agreed on.
#pragma once

#include <cstdint>
#include <map>

#include "host/rx/ErrorStatus.h"

class ZelKeyedCallbacks {
public:
    using Callback = void (*)();

    static ZelKeyedCallbacks& instance();

    Volo::ErrorStatus add(uint64_t key, Callback callback);  // AlreadyListed, and the earlier one stays
    Volo::ErrorStatus remove(uint64_t key);                  // always Ok
    Volo::ErrorStatus invoke(uint64_t key);                  // KeyNotFound

private:
    std::map<uint64_t, Callback> m_callbacks;
};
