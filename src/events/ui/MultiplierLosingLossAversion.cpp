#include "events/ui/MultiplierLosingLossAversion.h"

#include "engine/ui/Image.h"
#include "events/ui/MultiplierBar.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/events/Event.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/LossAversionAssetData.h"

namespace game::events {

void WinLoseTokensLossAversionBaseInfo::Describe(Fields& f) {
    STORED(m_assetDataManager, m_bonusTokens, m_standardTokens, m_eventNameText, m_eventLoseDescription);
}

void WinLoseTokensLossAversionBaseInfo::OnModelUpdate(const Ref<WinLoseTokensLossAversionModel>& model) {
    m_bonusTokens->SetText(std::to_string(model->AmountToWin));
    m_standardTokens->SetText(std::to_string(model->AmountAfterLose));
    if (m_eventNameText) m_eventNameText->SetKey(model->EventNameKey);
    if (m_eventLoseDescription) m_eventLoseDescription->SetText(model->EventLoseDescription);
    if (!model->Event || !m_assetDataManager) return;
    if (auto skin = m_assetDataManager->GetAllSprites(model->Event))
        skin->Apply(Owner(), /*checkChildrenOfImages=*/true);
}

void WinLoseTokensLossAversionBaseInfo::ShowLossOf(int tokens, const Ref<Event>& ev,
                                                   const std::string& descriptionKey) {
    auto config = m_eventConfigurationProvider->GetConfiguration(ev);
    auto model = New<WinLoseTokensLossAversionModel>();
    *model = {.AmountToWin = tokens,
              .Event = ev,
              .EventNameKey = config ? config->GetEventNameLocalization().Value : "",
              .EventLoseDescription = ui::Localizer::Localize(descriptionKey)};
    SetModel(model);
}

void MultiplierLosingLossAversion::Describe(Fields& f) {
    WinLoseTokensLossAversionBaseInfo::Describe(f);
    STORED(m_multiplierBar, m_eventIcon);
}

void MultiplierLosingLossAversion::Show(const Ref<Event>& ev, int amountToWin, const std::string& descriptionKey,
                                        int winStreak, const std::vector<int>& multipliers) {
    ShowLossOf(amountToWin, ev, descriptionKey);
    m_multiplierBar->AnimateLossAversion(winStreak, multipliers);
    m_eventIcon->Owner()->SetActive(false);
    auto config = m_eventConfigurationProvider->GetConfiguration(ev);
    auto skin = config ? config->Skin() : nullptr;
    if (!skin) return LogError("Event skin not found for event " + ev->ToString());
    auto icon = std::ranges::find(skin->Badge.Sprites, "BadgeIcon", &skins::SpriteReplace::Name);
    if (icon == skin->Badge.Sprites.end()) return;
    m_eventIcon->SetSprite(icon->Sprite);
    m_eventIcon->Owner()->SetActive(true);
}

COMPONENT(WinLoseTokensLossAversionBaseInfo);
COMPONENT(MultiplierLosingLossAversion);

}  // namespace game::events
