#include "events/ui/BirdFeedback.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Image.h"
#include "framework/data/ListExt.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::events {
namespace {

void Call(const Action<>& callback) {
    if (callback && !callback.Dead()) callback();
}

// Passes the share of the time that has elapsed, once a frame. The last share is 1.
Routine Over(float seconds, Action<float> step) {
    for (float elapsed = 0; elapsed < seconds;) {
        co_await Frames();
        elapsed += Time::Delta();
        step(Clamp01(elapsed / seconds));
    }
}

}  // namespace

void BirdFeedback::Describe(Fields& f) {
    STORED(m_localizationTextParent, m_bubbleContainer, m_bubbleSpeechAnimationAppear, m_bubbleSpeechAnimationDisappear,
           m_chestCurve, m_useOnlySingleLocalization, m_singleLocalization, m_bonusProgressText, m_bonusProgressBar);
    STORED(m_chestTr, m_idleAnimationNames, m_celebrateAnimationNames, m_waveAnimationNames, m_animationNames);
}

void BirdFeedback::OnEnabled() {
    m_subscription = Signals::Connect<Feedback>([this](const Feedback& data) { OnFeedbackSignal(data); });
}

void BirdFeedback::OnDisabled() { m_subscription = {}; }

void BirdFeedback::InitFeedback(int maxTier, int count, const Ref<Sprite>& token) {
    m_maxTier = maxTier;
    m_token = token;
    auto pick = [](auto& names, auto& usual) { return names.empty() ? usual : data::ListExt::GetRandomElement(names); };
    AnimationNames usual;
    m_animationNames = {pick(m_idleAnimationNames, usual.Idle), pick(m_celebrateAnimationNames, usual.Celebrate),
                        pick(m_waveAnimationNames, usual.Wave)};
    Owner()->SetActive(true);
    m_chestTr->SetActive(true);
    m_birdAnimation = Owner()->FindInChildren<Puppet>(Include::Inactive);
    m_adviceTxt = Owner()->FindInChildren<ui::LocalizedRichText>(Include::Inactive);
    SetBonusChestSection(count);
    m_bubbleContainer->SetLocalScale(0);
    SetAdviceText(count != 0 ? InfoText::EventEncourageMessage : InfoText::EventGenericMessage);
    ShowBubble();
    SetBirdAnimation(m_animationNames.Wave, m_animationNames.Idle);
}

// --- The bubble

void BirdFeedback::SetAdviceText(InfoText infoText) {
    if (!m_adviceTxt) return;
    m_adviceTxt->Owner()->Parent()->SetActive(infoText != InfoText::None);
    if (infoText == InfoText::None) return;
    if (m_useOnlySingleLocalization)
        return m_adviceTxt->SetKey(m_localizationTextParent + ToString(m_singleLocalization));
    bool isVariant = infoText == InfoText::EventEncourageMessage && Random::Shared().Range(0, 2) == 1;
    m_adviceTxt->SetKey(m_localizationTextParent + ToString(infoText) + (isVariant ? "2" : ""));
}

void BirdFeedback::SetAdviceText(const ui::LocalizationKey& localizationKey) {
    if (m_adviceTxt) m_adviceTxt->SetKey(localizationKey.Value);
}

void BirdFeedback::ShowBubble() {
    if (Owner()->IsActive()) StartRoutine(AnimateSpeechBubble(/*show=*/true, {}));
}

void BirdFeedback::HideBubble(Action<> onComplete, bool hideBubbleOnCompletion) {
    if (!Owner()->IsActive()) return;
    StartRoutine(AnimateSpeechBubble(/*show=*/false, [=, this] {
        Call(onComplete);
        m_bubbleContainer->SetActive(!hideBubbleOnCompletion);
    }));
}

void BirdFeedback::UpdateBubble(InfoText text, bool setTextOnly) {
    if (setTextOnly) return SetAdviceText(text);
    auto showAgain = [this, text] {
        SetAdviceText(text);
        ShowBubble();
    };
    HideBubble(showAgain, /*hideBubbleOnCompletion=*/text == InfoText::None);
}

Routine BirdFeedback::AnimateSpeechBubble(bool show, Action<> onComplete) {
    auto& curve = show ? m_bubbleSpeechAnimationAppear : m_bubbleSpeechAnimationDisappear;
    co_await Over(0.5f, [&](float share) { m_bubbleContainer->SetLocalScale(curve.Evaluate(share)); });
    Call(onComplete);
}

// --- Reactions

void BirdFeedback::SetBirdAnimation(const std::string& animation, bool loop, Action<> onComplete) {
    if (m_birdAnimation) Owner()->SetActive(true);
    if (!m_birdAnimation || !m_birdAnimation->HasAnimation(animation)) return Call(onComplete);
    m_birdAnimation->Set(animation, loop)->OnComplete([once = std::make_shared<Action<>>(onComplete)] {
        Call(std::exchange(*once, {}));
    });
}

void BirdFeedback::SetBirdAnimation(const std::string& anim, const std::string& nextAnim) {
    SetBirdAnimation(anim, /*loop=*/false, [self = Weak<BirdFeedback>(Ref(this)), nextAnim] {
        if (auto bird = self.Lock(); bird && !nextAnim.empty()) bird->SetBirdAnimation(nextAnim, /*loop=*/true, {});
    });
}

void BirdFeedback::Cheer(InfoText text) {
    SetAdviceText(text);
    ShowBubble();
    BirdCelebrate(/*onlyWhenIdle=*/false);
}

void BirdFeedback::Celebrate(const std::string& audioEvent, float audioEventDelay) {
    Cheer(InfoText::EventTierReachedMessage);
    PlaySound(audioEvent, audioEventDelay);
}

void BirdFeedback::CelebrateBonus(const std::string& audioEvent, float audioEventDelay) {
    Cheer(InfoText::EventBonusMessage);
    PlaySound(audioEvent, audioEventDelay);
}

void BirdFeedback::SetCompletedState(const std::string& audioEvent, float audioEventDelay) {
    Cheer(InfoText::EventCompletedStateMessage);
    HideBubble({}, /*hideBubbleOnCompletion=*/true);
    PlaySound(audioEvent, audioEventDelay);
    m_chestTr->Parent()->SetActive(false);
}

void BirdFeedback::SetEndedState() {
    SetAdviceText(InfoText::EventEndedStateMessage);
    ShowBubble();
    SetBirdAnimation(m_animationNames.Wave, m_animationNames.Idle);
}

void BirdFeedback::BirdCelebrate(bool onlyWhenIdle) {
    auto current = m_birdAnimation ? m_birdAnimation->Current() : nullptr;
    if (!onlyWhenIdle || (current && current->Name() == m_animationNames.Idle))
        SetBirdAnimation(m_animationNames.Celebrate, m_animationNames.Idle);
}

void BirdFeedback::SetFinale() {
    m_chestTr->Parent()->SetActive(false);
    Owner()->SetActive(false);
}

void BirdFeedback::PlaySound(const std::string& audioEvent, float audioEventDelay) {
    if (!audioEvent.empty()) audio::Core::PostEvent(audioEvent, nullptr, audioEventDelay);
}

void BirdFeedback::OnFeedbackSignal(const Feedback& data) {
    auto showText = [this, key = data.LocalizationKey] {
        SetAdviceText(key);
        ShowBubble();
    };
    if (!data.LocalizationKey.Value.empty()) HideBubble(showText, /*hideBubbleOnCompletion=*/false);
    if (!data.BirdAnimation.empty()) SetBirdAnimation(data.BirdAnimation, m_animationNames.Idle);
}

// --- The chest

float BirdFeedback::FillOf(int tier) const {
    return m_maxTier > 0 ? Clamp01(static_cast<float>(tier) / static_cast<float>(m_maxTier)) : 0;
}

void BirdFeedback::ShowCount(int tier) {
    if (m_bonusProgressText) m_bonusProgressText->SetText(std::to_string(tier) + " / " + std::to_string(m_maxTier));
}

void BirdFeedback::SetBonusChestSection(int currentTier) {
    ShowCount(std::max(0, std::min(currentTier, m_maxTier)));
    if (m_bonusProgressBar) m_bonusProgressBar->SetFillAmount(FillOf(currentTier));
}

void BirdFeedback::SetFlyingItem(int count, Vec2 startPos, const Ref<Sprite>& tokenSprite, Action<> onCompletion) {
    if (tokenSprite && startPos != Vec2()) Owner()->SetActive(true);
    if (!tokenSprite || startPos == Vec2() || !Owner()->IsActive()) {
        SetBonusChestSection(count);
        return Call(onCompletion);
    }
    auto icon = Entity::Make("Token", Owner());
    icon->SetLayer(Owner()->Layer());
    auto image = icon->Add<Image>();
    image->SetSprite(tokenSprite);
    image->SetTouchable(false);
    icon->Rect();
    icon->SetPosition(startPos);
    StartRoutine(DeliverToken(icon, startPos, count, std::move(onCompletion)));
}

Routine BirdFeedback::DeliverToken(Ref<Entity> icon, Vec2 startPos, int count, Action<> onCompletion) {
    co_await FlyIconToChest(icon, startPos);
    m_bubbleContainer->SetActive(true);
    Cheer(count == m_maxTier ? InfoText::EventBonusMessage : InfoText::EventTierReachedMessage);
    if (m_bonusProgressBar) co_await AnimateChestAndProgressOnFlyIcon(count);
    ShowCount(count);
    Call(onCompletion);
}

Routine BirdFeedback::FlyIconToChest(Ref<Entity> icon, Vec2 startPos) {
    constexpr float DURATION = 0.75f;  // Of the pop-in and of the flight.
    icon->SetLocalScale(0);
    co_await Seconds(0.5f);
    co_await Over(DURATION, [&](float share) {
        icon->SetLocalScale(Clamp01(m_bubbleSpeechAnimationAppear.Evaluate(share)));
        icon->SetLocalAngle(static_cast<float>(std::cos(25 * Time::SinceSceneLoad())) * 10);
    });
    icon->SetLocalAngle(0);
    auto ease = Curve::Smooth(0, 0, 1, 1);
    co_await Over(DURATION, [&](float share) {
        icon->SetPosition(startPos + (m_chestTr->Position() - startPos) * ease.Evaluate(share));
    });
    Destroy(icon);
    audio::Core::PostEvent("ui/ui_level_goal");
}

Routine BirdFeedback::AnimateChestAndProgressOnFlyIcon(int currentTier) {
    float from = m_bonusProgressBar->FillAmount(), to = FillOf(currentTier);
    co_await Over(0.5f, [&](float share) {
        m_bonusProgressBar->SetFillAmount(from + (to - from) * share);
        m_chestTr->SetLocalScale(Clamp01(m_chestCurve.Evaluate(share)));
    });
}

COMPONENT(BirdFeedback);

}  // namespace game::events
