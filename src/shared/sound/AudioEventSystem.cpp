/*
 * Posts fixed events for transitions and popups, and asks the booster registry for the event of a
 * power-up overlay. A blasting overlay also keeps a flag set from its activation to its end.
 */
#include "shared/sound/AudioEventSystem.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::sound {

using audio::Core;

void AudioEventSystem::OnCloudTransitionIn() { Core::PostEvent("ui/ui_level_transition_enter"); }

void AudioEventSystem::OnCloudTransitionOut() { Core::PostEvent("ui/ui_level_transition_exit"); }

void AudioEventSystem::OnStandardRewardPopupOpen() { Core::PostEvent("ui/ui_reward_appear"); }

void AudioEventSystem::OnSupriseRewardPopupOpen() { Core::PostEvent("ui/ui_reward_surprise_appear"); }

void AudioEventSystem::OnLevelUpRewardPopupOpen() { Core::PostEvent("ui/ui_reward_levelup_appear"); }

void AudioEventSystem::OnChapterUnlockPopupOpen() { Core::PostEvent("ui/ui_chapter_popup_unlock"); }

void AudioEventSystem::OnBoosterOverlayActivate(records::AudioBoosterType type, bool isAlt, bool isBlastingExplosion) {
    // False leaves the flag as it is, so an ordinary overlay does not clear what a blasting one
    // has set.
    if (isBlastingExplosion) m_isBlastingExplosion = true;
    // A type without a popup sound gives an empty name.
    if (auto event = m_boosterRegistry->GetBoosterPopupAudioEvent(type, isAlt); !event.empty()) Core::PostEvent(event);
}

void AudioEventSystem::OnBoosterOverlayEnd(bool isBlastingExplosion) {
    if (isBlastingExplosion) m_isBlastingExplosion = false;
}

}  // namespace game::sound
