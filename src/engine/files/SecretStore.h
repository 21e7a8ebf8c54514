// Named secrets of this user on this device, such as the token of the last login.
// The file is readable by its owner alone and encrypted with a key of this device: copied elsewhere it says nothing.
#pragma once
#include <optional>
#include <string>

#include "engine/files/Files.h"

namespace game {

class SecretStore {
public:
    static std::optional<std::string> Get(const std::string& name);
    static FileResult Set(const std::string& name, const std::string& secret);  // on the disk when it returns
    static FileResult Delete(const std::string& name);
};

}  // namespace game
