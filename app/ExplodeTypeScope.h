#pragma once

#include <cstdint>

// Sets what objects explode into for the length of a scope. The destructor resets the type to 0, not to the previous
// one.
class ZelExplodeTypeScope {
public:
    explicit ZelExplodeTypeScope(uint32_t explodeType);
    ~ZelExplodeTypeScope();
    ZelExplodeTypeScope(const ZelExplodeTypeScope&) = delete;
    ZelExplodeTypeScope& operator=(const ZelExplodeTypeScope&) = delete;
};
