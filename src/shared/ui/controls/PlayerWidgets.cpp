#include "shared/ui/controls/PlayerWidgets.h"

#include "engine/text/RichText.h"
#include "foundation/records/Players.h"
#include "framework/data/StoredFields.h"

namespace game::ui {

void UIPlayerMedalsContainer::Describe(Fields& f) {
    STORED(m_selectedProvider, GoldMedalContainer, SilverMedalContainer, BronzeMedalContainer, m_showZero,
           m_goldMedalsAmount, m_silverMedalsAmount, m_bronzeMedalsAmount);
}

void UIPlayerMedalsContainer::OnEnabled() {
    m_provider = (m_selectedProvider ? m_selectedProvider : Owner())->FindInParents<contracts::IPlayerMedals>();
    if (auto updates = m_provider.As<IDynamicUpdate>())
        m_subscription = updates->OnContentUpdate().Add(this, &UIPlayerMedalsContainer::ShowProvided);
    ShowProvided();
}

void UIPlayerMedalsContainer::OnDisabled() { m_subscription.Dispose(); }

void UIPlayerMedalsContainer::ShowProvided() {
    if (m_provider) UpdateWithContent(m_provider->PlayerMedalContainer());
}

void UIPlayerMedalsContainer::UpdateWithContent(const records::PlayerMedalContainer& medals) {
    auto show = [this](const Ref<Entity>& container, const Ref<RichText>& label, int count) {
        container->SetActive(count >= 1 || m_showZero);
        label->SetText((count < 10 ? "0" : "") + std::to_string(count));
    };
    show(GoldMedalContainer, m_goldMedalsAmount, medals.GoldMedals());
    show(SilverMedalContainer, m_silverMedalsAmount, medals.SilverMedals());
    show(BronzeMedalContainer, m_bronzeMedalsAmount, medals.BronzeMedals());
}

COMPONENT(UIPlayerMedalsContainer);

}  // namespace game::ui
