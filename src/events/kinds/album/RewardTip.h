// A tooltip that shows what a set, a chest or a full album brings.
#pragma once
#include "events/kinds/album/AlbumBook.h"

namespace game::popups {
class RewardPreviewToolTip;
}

namespace game::events::album {

enum class TipSide { Above, Below };

// Returns null if the tap has just closed the same tooltip.
Ref<popups::RewardPreviewToolTip> ShowRewardTip(const Ref<Entity>& target, const Rewards& rewards,
                                                TipSide side = TipSide::Above, const Ref<Sprite>& emblem = nullptr);

}  // namespace game::events::album
