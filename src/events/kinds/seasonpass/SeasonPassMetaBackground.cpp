#include "events/kinds/seasonpass/SeasonPassMetaBackground.h"

#include <set>

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/ui/SkeletalReveals.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events::seasonpass {

using ui::PopupHost;

// --- The figures

void SeasonPassAnimationController::Describe(Fields& f) {
    STORED(m_skeletalGraphic, m_tapAnimationName, m_tooltipRoot, m_tooltipButton);
}

bool SeasonPassAnimationController::PlayTooltipAnimation(float startTime) {
    if (m_skeletalGraphic && m_skeletalGraphic->HasAnimation(m_tapAnimationName)) {
        m_skeletalGraphic->Set(m_tapAnimationName)->OnComplete([figure = m_skeletalGraphic] {
            if (figure) figure->Restart();
        });
        return true;
    }
    RestartAnimation(startTime);
    return false;
}

void SeasonPassAnimationController::RestartAnimation(float startTime) {
    if (!m_skeletalGraphic) return;
    m_skeletalGraphic->Restart();
    if (auto idle = m_skeletalGraphic->Current(); idle && idle->Length() > 0)
        idle->SetTime(std::fmod(startTime, idle->Length()));
}

// --- The scene

void SeasonPassMetaBackground::Describe(Fields& f) {
    STORED(m_tooltipLocalizations, m_tooltipLocalizationsVIP, m_tooltipCharacterLocalizations);
    STORED(m_tooltipCharacterLocalizationsVIP, m_reveals, m_finalReveal, m_multiTierReveals, m_metaMusic);
    STORED(m_animationControllers);
}

void SeasonPassMetaBackground::OnEnabled() {
    Signals::Connect<StartReveal>(this, &SeasonPassMetaBackground::OnStartReveal);
}

void SeasonPassMetaBackground::OnDisabled() {
    Signals::Disconnect<StartReveal>(this, &SeasonPassMetaBackground::OnStartReveal);
    m_film->Dispose();
    StopMusic();
    Finish();
}

void SeasonPassMetaBackground::OnDestroyed() { m_film->Dispose(); }

int SeasonPassMetaBackground::GetMetaRevealClaimedTier(const SeasonPassEvent& ev, EventRewardService& rewards) {
    int current = ev.GetCurrentTier(), count = 0;
    auto bundles = rewards.GetEventBundles();
    for (int tier : ev.backgroundUnlockTiers) {
        auto gift = EventManager::GetEventRewardBundleId(ev, tier, /*premium=*/false);
        count += tier < current && std::ranges::count(bundles, gift, [](auto& bundle) { return bundle->Id; }) == 0;
    }
    return count;
}

void SeasonPassMetaBackground::Setup(const Ref<contracts::IEvent>& event) {
    m_openCount = 0;
    m_eventId = event ? event->Id() : "";
    if (m_dataProvider->IsMetaBackgroundLockedState()) {
        for (auto& item : m_reveals) item->Owner()->SetActive(false);
        return;
    }
    if (auto pass = event.As<SeasonPassEvent>()) m_openCount = GetMetaRevealClaimedTier(*pass, *m_eventRewardService);
    if (int count = static_cast<int>(m_reveals.size()); m_openCount > count) {
        LogError("Trying to reveal tier index " + std::to_string(m_openCount - 1) + ", but maximum is " +
                 std::to_string(count - 1) + ".");
        m_openCount = count;
    }
    for (int i = 0; i < m_openCount; ++i) m_reveals[i]->Reveal();
    if (m_finalReveal && m_openCount == std::ssize(m_reveals)) m_finalReveal->Reveal();
    for (auto& item : m_reveals) SetupTooltip(item);
    for (auto& piece : m_multiTierReveals) piece->InitToTier(m_openCount - 1);

    audio::Core::PostEvent("event/base/mus/mute");
    PlayMusic();
}

// --- The reveal

void SeasonPassMetaBackground::OnStartReveal(StartReveal& signal) {
    if (m_onRevealed) return;  // The sender of this one is called back at once.
    signal.IsTaken = true;
    m_onRevealed = signal.OnComplete ? signal.OnComplete : Action<>([] {});
    StartRoutine(RevealRoutine());
}

void SeasonPassMetaBackground::Finish() {
    if (auto onRevealed = std::exchange(m_onRevealed, {}); onRevealed && !onRevealed.Dead()) onRevealed();
}

Routine SeasonPassMetaBackground::RevealRoutine() {
    while (PopupHost::AnyPopupVisible()) co_await Frames(1);
    auto ev = m_eventManager->GetEventById(m_eventId).As<SeasonPassEvent>();
    int target =
        ev ? std::min(GetMetaRevealClaimedTier(*ev, *m_eventRewardService), static_cast<int>(m_reveals.size())) : 0;
    if (m_openCount >= target) co_return Finish();
    m_film->BeginReveal();
    while (m_openCount < target) {
        int tier = m_openCount++;
        co_await RevealFlow(tier);
        if (m_finalReveal && m_openCount == std::ssize(m_reveals))
            co_await m_finalReveal->RevealSequence("ui/ui_eventend_celebration_applauseAndFireworks");
    }
    m_film->EndReveal();
    Finish();
}

Routine SeasonPassMetaBackground::RevealFlow(int tier) {
    constexpr float ZOOM = 1.5f;
    auto item = m_reveals[tier];
    co_await EndOfFrame();
    co_await m_film->ZoomInAsync(item->Owner(), Owner(), DestroyToken(), /*speedMultiplier=*/1, ZOOM);
    co_await item->RevealSequence("event/seasonal_advance");
    for (auto& piece : m_multiTierReveals) co_await piece->RevealTier(tier);
    PlayMusic();
    co_await m_film->ZoomOutAsync(DestroyToken());
    SetupTooltip(item);
}

// --- The music

// All voices begin anew together, and the figures with them, so that they keep in time.
void SeasonPassMetaBackground::PlayMusic() {
    StopMusic();
    m_metaMusicStartTime = Time::SinceSceneLoad();
    for (auto& figure : m_animationControllers) figure->RestartAnimation(0);
    bool isFull = m_openCount == std::ssize(m_reveals);
    int last = std::min(m_openCount + isFull, static_cast<int>(m_metaMusic.size()) - 1);
    std::set<int> replaced;
    for (int i = 0; i <= last; ++i) replaced.insert(m_metaMusic[i].Overrides.begin(), m_metaMusic[i].Overrides.end());
    for (int i = 0; i <= last; ++i)
        if (!replaced.contains(i)) audio::Core::PostEvent(m_metaMusic[i].EventName);
}

void SeasonPassMetaBackground::StopMusic() {
    for (auto& layer : m_metaMusic) audio::Core::PostEvent(layer.EventName + "_stop");
}

// --- What the pieces say

void SeasonPassMetaBackground::SetupTooltip(const Ref<ImageReveal>& item) {
    if (item->IsInitialActive()) return SetupSleepingTooltip(item);
    for (auto& figure : item->Owner()->FindAllInChildren<SeasonPassAnimationController>(Include::Inactive)) {
        if (!figure->ShowTooltip()) continue;
        figure->GetTooltipButton()->OnClick().Clear();
        figure->GetTooltipButton()->OnClick().Add([this, figure] { ShowCharacterTooltip(figure); });
    }
}

void SeasonPassMetaBackground::SetupSleepingTooltip(const Ref<ImageReveal>& item) {
    auto piece = item->InitialObjRef();
    auto place = piece->FindDeep(ToolTipObjectName);
    auto button = piece->FindInChildren<Button>(Include::Inactive);
    if (!place || !button) return;
    button->OnClick().Clear();
    button->OnClick().Add([this, piece, place] { ShowSleepingTooltip(piece, place); });
}

void SeasonPassMetaBackground::ShowSleepingTooltip(const Ref<Entity>& piece, const Ref<Entity>& place) {
    auto tooltip = PopupHost::ShowToolTip<ui::FloatingTooltip>(piece->Name());
    if (!tooltip) return;
    AnimateTooltipHit(piece);
    tooltip->Owner()->SetPosition(place->Position());
    tooltip->ShowTooltip(NextText(/*isAwake=*/false));
}

void SeasonPassMetaBackground::ShowCharacterTooltip(const Ref<SeasonPassAnimationController>& figure) {
    bool hasMoved = figure->PlayTooltipAnimation(MusicTime());
    auto tooltip = PopupHost::ShowToolTip<ui::SpeechBubbleTooltip>(figure->Owner()->Name());
    if (!tooltip) return;
    if (!hasMoved) AnimateTooltipHit(figure->Owner());
    tooltip->Owner()->SetPosition(figure->GetTooltipRoot()->Position());
    tooltip->ShowTooltip(NextText(/*isAwake=*/true));
}

// The texts come in turn, also from one day to the next. Without the pass, some of them speak of it.
std::string SeasonPassMetaBackground::NextText(bool isAwake) {
    auto texts = isAwake ? m_tooltipCharacterLocalizations : Keys();
    bool isPurchased = m_dataProvider->IsPurchased();
    if (isAwake && !isPurchased)
        texts.insert(texts.end(), m_tooltipCharacterLocalizationsVIP.begin(), m_tooltipCharacterLocalizationsVIP.end());
    texts.insert(texts.end(), m_tooltipLocalizations.begin(), m_tooltipLocalizations.end());
    if (!isAwake && !isPurchased)
        texts.insert(texts.end(), m_tooltipLocalizationsVIP.begin(), m_tooltipLocalizationsVIP.end());
    if (texts.empty()) return "";
    auto* key = isAwake ? ToolTipCharacterKey : ToolTipKey;
    int last = static_cast<int>(texts.size()) - 1, index = std::clamp(m_userPrefs->GetInt(key), 0, last);
    m_userPrefs->SetInt(key, index == last ? 0 : index + 1);
    return texts[index];
}

void SeasonPassMetaBackground::AnimateTooltipHit(const Ref<Entity>& root) {
    constexpr float SMALLER = 0.95f, DOWN_SECONDS = 0.1f, UP_SECONDS = 0.2f;
    Tween::CompleteAll(root);
    Vec2 scale = root->LocalScale();
    auto hit = TweenSequence::Make(root);
    hit->Append(ScaleTo(root, scale * SMALLER, DOWN_SECONDS)->SetEase(Ease::Linear));
    hit->Append(ScaleTo(root, scale, UP_SECONDS)->SetEase(Ease::OutBounce));
}

COMPONENT(SeasonPassAnimationController);
COMPONENT(SeasonPassMetaBackground);

}  // namespace game::events::seasonpass
