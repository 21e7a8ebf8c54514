#include "shared/ui/tokens/EventCollectableInfoBase.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Entity.h"
#include "foundation/records/Tokens.h"
#include "framework/ui/popups/UIView.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/StoredFields.h"

namespace game::ui {

constexpr std::size_t MAX_TOKENS_WITHOUT_SCROLL = 4;

void EventCollectableInfoBase::Describe(Fields& f) {
    STORED(m_container, m_firstTryContainer, m_token, m_tokensByType);
}

void EventCollectableInfoBase::Init(Tokens collectables, bool firstTry, int, const Ref<contracts::ILevelComplete>&) {
    m_shown.clear();
    m_container->ClearChildren();
    if (m_firstTryContainer) m_firstTryContainer->SetActive(firstTry && m_gameParameters->Data()->firstTryBonusEnabled);
    std::ranges::stable_sort(collectables,
                             records::TokenInfo::TokenPriorityComparer(m_priority->GetEventPriorityList()));
    for (auto& token : collectables) CreateToken(token);
}

void EventCollectableInfoBase::CreateToken(const Ref<records::TokenInfo>& token) {
    auto special = m_tokensByType.find(GetLevelTokenType(*token));
    auto object = Instantiate(special == m_tokensByType.end() ? m_token : special->second, m_container);
    int amount = token->HideAmount ? 0 : token->VisibleAmount();
    object->Find<UIView>()->ReloadTags();
    object->Find<UIView>()->SetContent(
        {{"icon", token->Sprite}, {"amount", amount > 0 ? token->Prefix + std::to_string(amount) : std::string()}});
    m_shown.push_back({token, object});
}

bool EventCollectableInfoBase::NeedsToEnableScroll() const { return m_shown.size() > MAX_TOKENS_WITHOUT_SCROLL; }

Ref<Entity> EventCollectableInfoBase::FindDoubledToken() const {
    auto found = std::ranges::find_if(m_shown, [](auto& token) { return token.info->Duration > 0; });
    return found == m_shown.end() ? nullptr : found->object;
}

Ref<Entity> EventCollectableInfoBase::FindToken(const Ref<Sprite>& icon) const {
    auto found = std::ranges::find_if(m_shown, [&](auto& token) { return token.info->Sprite == icon; });
    return found == m_shown.end() ? nullptr : found->object;
}

COMPONENT(EventCollectableInfoBase);

}  // namespace game::ui
