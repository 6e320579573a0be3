// The form in which input functions, result buffers and selection sets refer to a drawing object: the value of its id
// and the complement of that value, so that arbitrary data is not mistaken for a name. xodbGetEntityName and
// xodbGetObjectId convert between ids and names.
#pragma once

#include <array>
#include <cstdint>

using XoDbEntityName = std::array<uint64_t, 2>;
