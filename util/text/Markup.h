#pragma once

#include <string>
#include <string_view>

namespace Zelu {

// Makes a text safe to insert into HTML or XML, between tags or in an attribute with double quotes.
std::wstring escapeMarkup(std::wstring_view text);

}  // namespace Zelu
