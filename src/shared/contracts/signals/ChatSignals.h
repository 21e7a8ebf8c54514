// The signals of the team chat that other features listen to.
#pragma once
#include "engine/core/Ref.h"

namespace game::records {
struct Message;
}

namespace game::contracts {

struct NewMessage {  // The chat has just stored this message.
    Ref<records::Message> Message;
};

}  // namespace game::contracts
