// How input functions, result buffers and selection sets name a drawing object: the value of its id and its complement,
// so that two arbitrary words are recognised as naming nothing. xodbGetEntityName and xodbGetObjectId convert.
#pragma once

#include <array>
#include <cstdint>

using XoDbEntityName = std::array<uint64_t, 2>;
