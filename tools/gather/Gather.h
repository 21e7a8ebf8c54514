// Each feature brings its texts, level elements, tutorials and bundles in files of its own. These functions merge them
// into the tables that the game reads. A mistake is thrown as an Error that names the file.
#pragma once
#include <map>
#include <string>

#include "engine/core/Json.h"

namespace gather {

using Documents = std::map<std::string, game::Json>;  // By their name in the content, without ".json".

bool IsTextFile(const std::string& name);  // Texts are in texts/FEATURE and in events/KIND/texts.
Documents Texts(const Documents& authored);
Documents Bundles(const Documents& authored);
Documents Elements(const Documents& authored);
Documents Tutorials(const Documents& authored);

}  // namespace gather
