// The text of addresses and their queries.
// Escaping and form encoding are two things: a blank is %20 in one, + in the other.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/OrderedMap.h"

namespace game {

std::string EscapeUrl(std::string_view text);
std::string EncodeForm(std::string_view text);   // Encodes one name or value of name=value&name=value.
std::string UnescapeUrl(std::string_view text);  // Undoes either of the two.
// Returns the decoded fields of a form or query. The values of a repeated name are joined by commas. A part without =
// is the value of the name "".
OrderedMap<std::string, std::string> DecodeForm(std::string_view form);

// Removes the query, user and password, which may be secrets. Use it for logs.
std::string PublicUrl(std::string_view url);

}  // namespace game
