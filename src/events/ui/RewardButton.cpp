#include "events/ui/RewardButton.h"

#include "audio/Core.h"
#include "engine/render/Sprite.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/assets/EventExtensions.h"

namespace game::events {

using records::MedalTypes;

void RewardButton::Describe(Fields& f) {
    f("m_skipAvatars", m_skipAvatars)("m_offset", m_offset);
    f.Operation("ShowReward", this, &RewardButton::ShowReward);
}

void RewardButton::ShowReward() {
    if (!RewardItems) return LogError("RewardItems is not set.");
    auto tooltip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name());
    if (!tooltip) return;
    auto items = *RewardItems;
    if (m_skipAvatars) std::erase_if(items, &assets::EventFrameworkExtensions::IsAvatar);
    tooltip->Setup(items);
    tooltip->Owner()->SetPosition(Owner()->Position() + m_offset);
    audio::Core::PostEvent("ui/popup/event/pimsy/badge_popup");
}

COMPONENT(RewardButton);

}  // namespace game::events
