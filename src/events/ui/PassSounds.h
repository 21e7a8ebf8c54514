// The sounds that the screens of a pass share.
#pragma once
#include "audio/Core.h"

namespace game::events {

// Posts fixed audio events through static functions without state, so callers need no instance and
// each event string stands in one place. PassTierSide plays its claim, landing and lock sounds
// through it.
struct PassSounds {
    static void StartAnim() { audio::Core::PostEvent("ui/ui_reward_daily_combined"); }

    static void RuskVoice() { audio::Core::PostEvent("character/rusk/happy"); }

    static void TutorialInfo() { audio::Core::PostEvent("ui/ui_popup_open"); }

    static void Claim() { audio::Core::PostEvent("ui/ui_reward_claim"); }

    static void ItemReachTarget() { audio::Core::PostEvent("ui/ui_item_gain_powerup"); }

    static void OpenLock() { audio::Core::PostEvent("ui/seasonpass/openlock"); }
};

}  // namespace game::events
