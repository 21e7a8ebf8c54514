#include "shared/ui/tokens/EventCollectableInfoBase.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "foundation/records/Tokens.h"
#include "framework/data/ContentListing.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/tokens/EventTokenIcon.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::ui {

using Control = EventCollectableInfoBase::Control;

constexpr std::size_t MAX_TOKENS_WITHOUT_SCROLL = 4;

void EventCollectableInfoBase::Describe(Fields& f) {
    STORED(m_container, m_firstTryContainer, m_firstTryToolTipLocalization, m_firstTryTooltipControl);
    STORED(m_token, m_tokenFolder);
}

void EventCollectableInfoBase::Init(Tokens collectables, bool firstTry, int levelDifficulty,
                                    const LevelComplete& levelComplete) {
    m_controls.clear();
    m_container->ClearChildren();
    if (m_firstTryContainer) m_firstTryContainer->SetActive(firstTry && m_gameParameters->Data()->firstTryBonusEnabled);
    if (m_firstTryTooltipControl) m_firstTryTooltipControl->SetData({m_firstTryToolTipLocalization});
    std::ranges::stable_sort(collectables,
                             records::TokenInfo::TokenPriorityComparer(m_priority->GetEventPriorityList()));
    CreateTokens(collectables, levelDifficulty, levelComplete);
}

void EventCollectableInfoBase::CreateTokens(const Tokens& collectables, int levelDifficulty,
                                            const LevelComplete& levelComplete) {
    for (auto& token : collectables) CreateToken(*token, levelDifficulty, levelComplete);
}

Control EventCollectableInfoBase::CreateToken(const records::TokenInfo& token, int levelDifficulty,
                                              const LevelComplete&) {
    auto control = AddControl(token);
    control->Setup(token, nullptr, levelDifficulty, /*multiTokenLossAversion=*/false);
    return control;
}

Control EventCollectableInfoBase::AddControl(const records::TokenInfo& token) {
    std::string own;
    if (!m_tokenFolder.empty())
        own = data::ContentListing::Find(GetLevelTokenType(token), {"events/*/" + m_tokenFolder});
    return m_controls.emplace_back(
        Instantiate(own.empty() ? m_token : Assets::Get<EventTokenInteractableControl>(own), m_container));
}

bool EventCollectableInfoBase::NeedsToEnableScroll() const { return m_controls.size() > MAX_TOKENS_WITHOUT_SCROLL; }

Ref<Entity> EventCollectableInfoBase::FindDoubledToken() const {
    auto found = std::ranges::find_if(m_controls, [](auto& control) { return control->HasDoubler(); });
    return found == m_controls.end() ? nullptr : (*found)->Owner();
}

Ref<Entity> EventCollectableInfoBase::FindToken(const Ref<Sprite>& icon) const {
    auto found = std::ranges::find_if(m_controls,
                                      [&](auto& control) { return control->EventTokenIcon()->IconSprite() == icon; });
    return found == m_controls.end() ? nullptr : (*found)->Owner();
}

COMPONENT(EventCollectableInfoBase);

}  // namespace game::ui
