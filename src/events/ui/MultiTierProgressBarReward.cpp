#include "events/ui/MultiTierProgressBarReward.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "events/ui/RewardButton.h"

namespace game::events {

void MultiTierProgressBarReward::Describe(Fields& f) {
    f("m_rewardIcon", m_rewardIcon)("m_text", m_text)("m_rewardButton", m_rewardButton);
}

void MultiTierProgressBarReward::Setup(bool isCollected, const std::string& text,
                                       const std::vector<records::InventoryItemStacked>& rewardItems) {
    for (auto& part : {m_rewardIcon, m_text->Owner(), m_rewardButton->Owner()}) part->SetActive(!isCollected);
    m_text->SetText(text);
    m_rewardButton->RewardItems = rewardItems;
}

void MultiTierProgressBarReward::Collect() {
    ScaleTo(m_rewardIcon, 0, 0.5f)->SetEase(Ease::InBack)->SetDelay(0.25f);
    ScaleTo(m_text->Owner(), 0, 0.5f)->SetEase(Ease::InBack);
    m_rewardButton->Owner()->SetActive(false);
}

COMPONENT(MultiTierProgressBarReward);

}  // namespace game::events
