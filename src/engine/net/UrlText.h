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

// Returns the host of an absolute https address in lower case. Any other address gives "", and so does one that
// browsers might read differently, such as one with a user name or a backslash before its path.
std::string HttpsHost(std::string_view url);
bool IsHttpsInDomain(std::string_view url, std::string_view domain);  // Subdomains count.

// Removes the query, user and password, which may be secrets. Use it for logs.
std::string PublicUrl(std::string_view url);

}  // namespace game
