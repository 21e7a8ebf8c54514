#include "events/kinds/album/RewardTip.h"

#include "engine/render/Sprite.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"

namespace game::events::album {

Ref<popups::RewardPreviewToolTip> ShowRewardTip(const Ref<Entity>& target, const Rewards& rewards, TipSide side,
                                                const Ref<Sprite>& emblem) {
    auto tip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(target->Name());
    if (!tip) return nullptr;
    tip->Setup(rewards, /*showAvatars=*/true, /*maxItemsPerRow=*/3, /*preserveAspect=*/true, /*animated=*/true,
               /*belowTarget=*/side == TipSide::Below, /*keepInitialPosition=*/false, emblem);
    auto edge = target->Rect().World();
    tip->Owner()->SetPosition({(edge.min.x + edge.max.x) / 2, side == TipSide::Above ? edge.max.y : edge.min.y});
    return tip;
}

}  // namespace game::events::album
