// The host's wildcard patterns.
//
//   #  a digit            *  any text          ~  first in an alternative: everything but what follows
//   @  a letter           ?  one character     ,  parts alternatives
//   .  neither of both                         `  takes the next character as it stands
#pragma once

#include <string_view>

enum XoWildcardResult { kXoWildcardMatches = 5100, kXoWildcardDiffers = -5001 };

XoWildcardResult xoWildcardMatch(std::wstring_view text, std::wstring_view pattern, bool ignoreCase = false);

// Whether the character of a pattern at `index` has lost its special meaning to a backquote before it.
bool xoIsEscaped(std::wstring_view pattern, size_t index);
