// The host's wildcard patterns.
//
//   #  a digit                *  any text         ,  separates alternatives
//   @  a letter               ?  one character    ~  at the start of an alternative: negates it
//   .  any other character                        `  removes the special meaning of the next character
#pragma once

#include <string_view>

enum XoWildcardResult { kXoWildcardMatches = 5100, kXoWildcardDiffers = -5001 };

XoWildcardResult xoWildcardMatch(std::wstring_view text, std::wstring_view pattern, bool ignoreCase = false);

// Returns whether a backquote removes the special meaning of the character at `index`.
bool xoIsEscaped(std::wstring_view pattern, size_t index);
