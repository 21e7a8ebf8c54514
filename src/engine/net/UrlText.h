// The text of addresses and their queries.
// Escaping and form encoding are two things: a blank is %20 in one, + in the other.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/OrderedMap.h"

namespace game {

std::string EscapeUrl(std::string_view text);
std::string EncodeForm(std::string_view text);  // one name or value: name=value&name=value
// The fields of a form or query, decoded. The values of a repeated name are joined by commas; a part without = is the
// value of the name "".
OrderedMap<std::string, std::string> DecodeForm(std::string_view form);

// For logs: without the query, user and password, which may be secrets.
std::string PublicUrl(std::string_view url);

}  // namespace game
