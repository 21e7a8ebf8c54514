// Signals that live events send to the meta screen.
#pragma once
#include "engine/core/Ref.h"

namespace game {
class Texture;
}

namespace game::contracts {

// The event banner was shown or hidden.
struct EventBannerUpdatedEvent {
    bool BannerVisible = false;
    Ref<Texture> MetaBackgroundTexture;  // Null when the banner brings no background.
};

struct NimbraPassDoublerReceived {};

}  // namespace game::contracts
