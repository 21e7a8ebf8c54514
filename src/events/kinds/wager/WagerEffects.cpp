#include "events/kinds/wager/WagerEffects.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"

namespace game::events::wager {

void WagerEventBoosterEffect::Describe(Fields& f) { STORED(m_text); }

void WagerEventBoosterEffect::SetupMultipliers(const std::vector<BoosterMultiplier>& multipliers) {
    constexpr float STEP = 0.15f;
    m_multipliers.clear();
    for (auto bird : {LevelCollectionEvent::RUSK_MULTIPLIER_KEY, LevelCollectionEvent::QUILLO_MULTIPLIER_KEY,
                      LevelCollectionEvent::GUSK_MULTIPLIER_KEY}) {
        auto found = std::ranges::find(multipliers, bird, &BoosterMultiplier::item);
        int amount = found == multipliers.end() ? 0 : found->amount;
        m_multipliers.push_back({amount, STEP * static_cast<float>(m_multipliers.size())});
    }
}

Vec2 WagerEventBoosterEffect::BoosterSpawned(int boosterType, Vec2 position) {
    bool isBird = boosterType >= 0 && boosterType < std::ssize(m_multipliers) && m_multipliers[boosterType].Amount > 0;
    m_text->SetText(isBird ? "+" + std::to_string(m_multipliers[boosterType].Amount) : "");
    if (!isBird) return position;
    audio::Core::PostEvent("event/wager/booster");
    return position + Vec2(m_multipliers[boosterType].SideMovement, 0);
}

COMPONENT(WagerEventBoosterEffect);

}  // namespace game::events::wager
