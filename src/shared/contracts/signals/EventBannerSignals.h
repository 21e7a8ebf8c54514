// Signals that live events send to the meta screen.
#pragma once
#include "engine/core/Ref.h"

namespace game {
class Sprite;
}

namespace game::contracts {

// The event banner was shown or hidden.
struct EventBannerUpdatedEvent {
    bool BannerVisible = false;
    Ref<Sprite> MetaBackground;  // Null when the sender brings no background.
};

struct NimbraPassDoublerReceived {};

}  // namespace game::contracts
