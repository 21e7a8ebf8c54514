#include "meta/shell/widgets/EmblemOverlay.h"

#include "engine/ui/Image.h"
#include "shared/contracts/INimbraAlbum.h"

namespace game::shell {

namespace {

// The pictures of the emblems may still be loading when an avatar is shown.
class LateEmblem : public Component {
public:
    Action<> Show;

    void OnReady() {
        if (auto show = std::exchange(Show, {})) show();
    }
};

COMPONENT(LateEmblem);

}  // namespace

void EmblemOverlay::Refresh(const Ref<Entity>& container, const Ref<Image>& image, const std::string& badgeId,
                            const Ref<contracts::INimbraAlbumEmblemSpriteMapping>& sprites,
                            const Ref<contracts::INimbraAlbumDataProvider>& album) {
    bool canShow = album && album->IsAlbumEnabled() && !badgeId.empty() && sprites && image;
    auto late = image ? image->Find<LateEmblem>() : nullptr;
    if (late) late->Show = {};  // This avatar now belongs to another player.
    if (canShow && !sprites->IsReady()) {
        if (!late) {
            late = image->Owner()->Add<LateEmblem>();
            sprites->OnReady().Add(late.Ptr(), &LateEmblem::OnReady);
        }
        late->Show = [=] { Refresh(container, image, badgeId, sprites, album); };
    }
    auto sprite = canShow && sprites->IsReady() ? sprites->GetEmblemSprite(badgeId) : nullptr;
    if (sprite) image->SetSprite(sprite);
    if (container) container->SetActive(static_cast<bool>(sprite));
}

}  // namespace game::shell
