// Shows the album emblem that a player wears over the avatar.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::shell {

struct EmblemOverlay {
    // Hides the container if there is no such emblem. Every reference may be null.
    static void Refresh(const Ref<Entity>& container, const Ref<Image>& image, const std::string& badgeId,
                        const Ref<contracts::INimbraAlbumEmblemSpriteMapping>& sprites,
                        const Ref<contracts::INimbraAlbumDataProvider>& album);
};

}  // namespace game::shell
