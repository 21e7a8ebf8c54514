// The chat client's signals. NewMessage is in shared/contracts/signals/ChatSignals.h.
#pragma once
#include "shared/contracts/signals/ChatSignals.h"

namespace game::teams {

struct ChatConnect {};

struct ChatDisconnect {};

struct ChatBanned {};  // The server has banned the local player from the chat.

struct UnreadMessagesStatusChange {};

struct BlockListChanged {};  // The player has blocked or unblocked a team mate.

}  // namespace game::teams
