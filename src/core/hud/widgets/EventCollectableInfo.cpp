#include "core/hud/widgets/EventCollectableInfo.h"

#include "engine/core/Game.h"
#include "engine/tween/Fade.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::hud {

COMPONENT(EventCollectableInfo);

constexpr float CAPTION_FADE_SECONDS = 0.25f;

void EventCollectableInfo::Describe(Fields& f) {
    EventCollectableInfoBase::Describe(f);
    STORED(m_text, m_extraMovesTxt, m_curve);
}

void EventCollectableInfo::Init(Tokens collectables, bool firstTry, int levelDifficulty,
                                const LevelComplete& levelComplete) {
    std::erase_if(collectables, [](auto& token) { return !token->Validate(); });
    bool hasTokens = !collectables.empty();
    Owner()->SetActive(hasTokens);
    if (m_text) m_text->SetActive(hasTokens);
    EventCollectableInfoBase::Init(std::move(collectables), firstTry && hasTokens, levelDifficulty, levelComplete);
}

auto EventCollectableInfo::CreateToken(const records::TokenInfo& token, int levelDifficulty,
                                       const LevelComplete& levelComplete) -> Control {
    auto control = AddControl(token);
    control->Setup(token, levelComplete, levelDifficulty, /*multiTokenLossAversion=*/false);
    if (token.HasMoveLeft) {
        m_icon = control->EventTokenIcon();
        m_iconScale = m_icon->Owner()->LocalScale().x;
    }
    return control;
}

Ref<Sprite> EventCollectableInfo::ExtraMoveTokenIcon() const { return m_icon ? m_icon->IconSprite() : nullptr; }

Vec2 EventCollectableInfo::ExtraMoveTokenPosition() const { return m_icon ? m_icon->Owner()->Position() : Vec2(); }

Routine EventCollectableInfo::SetIcons(float timer, bool isLast) {
    if (!m_extraMovesTxt->IsActiveSelf()) {
        m_extraMovesTxt->SetActive(true);
        AlphaTo(m_extraMovesTxt, 1, CAPTION_FADE_SECONDS)->SetFrom(0)->SetEase(Ease::Linear);
    }
    m_icon->SetExtraMoves(true);
    for (float elapsed = 0; elapsed <= 1;) {
        elapsed += Time::Delta() / timer;
        m_icon->Owner()->SetLocalScale(m_iconScale * m_curve.Evaluate(elapsed));
        co_await Frames();
    }
    if (isLast) ResetIcons();
}

void EventCollectableInfo::ResetIcons() {
    auto hide = [caption = m_extraMovesTxt] { caption->SetActive(false); };
    AlphaTo(m_extraMovesTxt, 0, CAPTION_FADE_SECONDS)->SetEase(Ease::Linear)->OnComplete(hide);
    m_icon->SetExtraMoves(false);
    m_icon->Owner()->SetLocalScale(m_iconScale);
}

}  // namespace game::hud
