// The steps of a player in the account's sign-in window.
#pragma once
#include "driver/Driver.h"
#include "driver/Mailbox.h"

namespace game::account {

inline const std::string EMAIL = "ada@example.com";

// Reads the code mailed to EMAIL from the server's folder, so an address must have been sent
// first.
inline std::string MailedCode(const std::string& serverFolder = Files::UserFolder() + "/server") {
    return driver::MailedCode(EMAIL, serverFolder);
}

inline void SendAddress(driver::Driver& game, const std::string& email = EMAIL) {
    game.Tap("AuthenticationWindow/Email/Field");
    game.Type(email);
    game.Tap("AuthenticationWindow/Send");
}

// The code is looked up for EMAIL, also when SendAddress was given another address.
inline void SendCode(driver::Driver& game, const std::string& serverFolder = Files::UserFolder() + "/server") {
    game.Tap("Verification/Code");
    game.Type(MailedCode(serverFolder));
    game.Tap("Verification/Verify");
}

// The order matters: the code is read from the mail that follows the tap on Send.
inline void SignIn(driver::Driver& game) {
    SendAddress(game);
    SendCode(game);
    game.Tap("Final/Done");
}

}  // namespace game::account
