// How input functions, result buffers and selection sets name a drawing object: the value of its id and its complement,
// so that two arbitrary words are recognised as naming nothing. xodbGetEntityName and xodbGetObjectId convert.
#pragma once

#include <cstdint>

struct XoDbEntityName {
    int64_t word[2] = {0, 0};

    bool isNull() const { return word[0] == 0 && word[1] == 0; }
    bool operator==(const XoDbEntityName&) const = default;
};
