#include "meta/shell/widgets/EmblemOverlay.h"

#include "engine/ui/Image.h"
#include "shared/contracts/INimbraAlbum.h"

namespace game::shell {

void EmblemOverlay::Refresh(const Ref<Entity>& container, const Ref<Image>& image, const std::string& badgeId,
                            const Ref<contracts::INimbraAlbumEmblemSpriteMapping>& sprites,
                            const Ref<contracts::INimbraAlbumDataProvider>& album) {
    bool canShow = album && album->IsAlbumEnabled() && !badgeId.empty() && sprites && sprites->IsReady() && image;
    auto sprite = canShow ? sprites->GetEmblemSprite(badgeId) : nullptr;
    if (sprite) image->SetSprite(sprite);
    if (container) container->SetActive(static_cast<bool>(sprite));
}

}  // namespace game::shell
