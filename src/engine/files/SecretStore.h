// SecretStore keeps named secrets of this user, such as the last login token. Only the owner can read its file, and it
// is encrypted with a key of this device, so a copy is useless elsewhere. Damage to either file is repaired from its
// copy.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/files/Files.h"

namespace game {

class SecretStore {
public:
    static std::optional<std::string> Get(const std::string& name);
    static std::vector<std::string> NamesFrom(std::string_view start);  // The names of all secrets that start so.
    // The secret is on the disk when this returns.
    static FileResult Set(const std::string& name, const std::string& secret);
    static FileResult Delete(const std::string& name);
};

}  // namespace game
