#pragma once

#include <cstdint>

// What objects explode into while this lives. Its end sets 0, not the earlier type.
class ZelExplodeTypeScope {
public:
    explicit ZelExplodeTypeScope(uint32_t explodeType);
    ~ZelExplodeTypeScope();
    ZelExplodeTypeScope(const ZelExplodeTypeScope&) = delete;
    ZelExplodeTypeScope& operator=(const ZelExplodeTypeScope&) = delete;
};
