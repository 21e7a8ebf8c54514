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

void MedalSpriteMapping::MedalSpriteDefinition::Describe(Fields& f) {
    f("type", type)("sprite", sprite)("spriteLarge", spriteLarge);
}

void MedalSpriteMapping::Describe(Fields& f) { f("medalSprites", m_medalSprites); }

Ref<Sprite> MedalSpriteMapping::GetMedalSprite(const std::string& type, bool largeVersion) const {
    for (auto& medal : m_medalSprites)
        if (ToString(medal.type) == ToLower(type)) return largeVersion ? medal.spriteLarge : medal.sprite;
    return m_medalSprites.empty() ? nullptr : m_medalSprites.front().sprite;
}

Ref<Sprite> MedalSpriteMapping::GetMedalSprite(MedalTypes type, bool largeVersion) const {
    return GetMedalSprite(ToString(type), largeVersion);
}

Ref<Sprite> MedalSpriteMapping::GetMedalSprite(int position) const {
    constexpr MedalTypes BY_POSITION[] = {MedalTypes::gold, MedalTypes::gold, MedalTypes::silver, MedalTypes::bronze};
    if (position < 0 || position >= std::ssize(BY_POSITION)) return nullptr;
    return GetMedalSprite(BY_POSITION[position], /*largeVersion=*/true);
}

COMPONENT(RewardButton);
CONFIG_ASSET(MedalSpriteMapping);

}  // namespace game::events
