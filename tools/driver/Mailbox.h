// Reads the letters that the account server writes into its data folder in place of sending them.
#pragma once
#include "engine/files/Files.h"
#include "engine/net/UrlText.h"

namespace game::driver {

inline std::string MailedCode(const std::string& address,
                              const std::string& serverFolder = Files::UserFolder() + "/server") {
    auto letter = Files::Read(serverFolder + "/mailbox/" + EscapeUrl(address) + ".txt").text;
    return letter.substr(letter.find("\n\n") + 2, 6);
}

}  // namespace game::driver
