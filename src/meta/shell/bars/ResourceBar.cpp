#include "meta/shell/bars/ResourceBar.h"

#include <numbers>

#include "audio/Core.h"
#include "engine/core/Random.h"
#include "engine/core/Statics.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/Buttons.h"
#include "framework/ui/widgets/IPhoneDuoInset.h"
#include "meta/economy/LifeManager.h"
#include "meta/shell/bars/ProfileBar.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/animators/FadeAnimator.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/floaters/RewardObjectTargets.h"
#include "shared/ui/floaters/TokenFloaters.h"
#include "shared/ui/popups/GenericPlayPopup.h"
#include "shared/ui/timers/TimeCounter.h"

namespace game::shell {

using namespace contracts;
using records::ItemType;
using ui::MetaNavigationState;
using ui::PopupHost;

namespace {

// The level and the reward coins at the last claim. They outlive the bar.
int s_lastCheckedLevel = 0, s_lastCoinValue = 0;

STATIC_RESET(ForgetRewardLevelCoins) { s_lastCheckedLevel = s_lastCoinValue = 0; }

void Bump(const Ref<Entity>& icon) {
    Tween::KillAll(icon);
    ScaleTo(icon, 1, 0.25f)->SetFrom({1.3f, 1.3f})->SetUnscaled();
}

}  // namespace

void ResourceBar::Describe(Fields& f) {
    f("lives", m_lives)("coins", m_coins)("livesFull", m_livesFull)("CoinsButton", m_coinsButton);
    f("LivesButton", m_livesButton)("LimitedLives", m_limitedLives)("UnlimitedLives", m_unlimitedLives);
    STORED(m_lifePurchaseIcon, m_profileBar, m_profileBarTweenDuration, m_backgroundImage, m_uiContainer);
    STORED(m_overrideMaxLivesEffect, m_settingsButton, m_coinInfoButton, m_lifeRefillProductName);
    STORED(m_flyingCoinSpawnInterval, m_flyingCoinMaxAmount, m_rewardCoinFloaterTemplate, m_flyingCoinTarget);
    STORED(m_flyingLivesTarget, m_livesAnimator, m_coinsAnimator, m_settingsAnimator, m_receivedLivesButton);
    f.Operation("OpenShop", this, &ResourceBar::OpenShop);
    f.Operation("OpenLives", this, &ResourceBar::OpenLivesFromButton);
    f.Operation("OpenSettings", this, &ResourceBar::OpenSettings);
    f.Operation("ShowCoinBalance", this, &ResourceBar::ShowCoinBalance);
    f.Operation("CreateRewardLevelFlyers", this, &ResourceBar::CreateRewardLevelFlyers);
}

void ResourceBar::OnAwake() {
    ResourceBarBase::OnAwake();
    ui::IPhoneDuoInset::AddTo(Owner());
    m_timeCounter = Owner()->FindInChildren<ui::TimeCounter>(Include::Inactive);
    m_timeContainerOriginalSize = m_timeCounter->Owner()->Rect().OffsetMax();

    m_subscriptions.Add(Signals::Connect<InventoryLivesChangedEvent>(this, &ResourceBar::UpdateLivesValue));
    m_subscriptions.Add(Signals::Connect<InventoryCoinsChangedEvent>(this, &ResourceBar::UpdateCoinsValue));
    m_subscriptions.Add(Signals::Connect<InventoryBlockCoinUpdatesEvent>(this, &ResourceBar::OnBlockCoinUpdates));
    m_subscriptions.Add(Signals::Connect<UnreadMessageCountUpdated>(this, &ResourceBar::OnUnreadMessageCount));
    m_subscriptions.Add(Signals::Connect<UIVisibilityEvent>(this, &ResourceBar::OnUIVisibility));
    m_subscriptions.Add(MetaNavigationState::OnScreenChangeStart().Add(this, &ResourceBar::OnScreenChangeStart));
    m_subscriptions.Add(MetaNavigationState::OnScreenChanged().Add(this, &ResourceBar::ApplyScreenVisibility));
}

void ResourceBar::OnDestroyed() {
    m_subscriptions.Dispose();
    ResourceBarBase::OnDestroyed();
}

void ResourceBar::OnEnabled() {
    RegisterTargets();
    SetUIVisible(true);
    ShowProfileBar(true);
    m_screenVisibilityApplied = false;
    ApplyScreenVisibility(MetaNavigationState::CurrentScreenIndex());

    // Coins that have yet to fly are not counted yet.
    int waitingCoins = GetUnclaimdRewardLevelCoins(/*claim=*/false);
    m_blockCoinUpdates = waitingCoins > 0;
    m_currentCoinsShowing = std::max(0, m_inventory->GetCoins() - std::max(0, waitingCoins));
    UpdateCoinsValue();
    m_lifeManager->ConsumeLivesProducts(/*claimingRewardBundle=*/false);
    UpdateLivesValue();
    ShowLivesKind(m_lifeManager->IsUnlimitedLivesEnabled());

    Signals::Connect<LoadCoreLevelEvent>(this, &ResourceBar::OnLoadCoreLevel);
    RegisterUpdate();
    SetupInfoButton();
    m_settingsButton->SetBlipVisible(false);
    Signals::Send<RequestUnreadMessageCount>();
}

void ResourceBar::OnApplicationPause(bool paused) {
    if (paused || !IsActiveAndEnabled() || !m_lifeManager->IsInit()) return;
    // The countdowns run on frame time, which stands still in the background.
    m_lifeManager->GetLives(/*updateLives=*/true);
    UpdateLivesValue();
}

void ResourceBar::OnDisabled() {
    Signals::Disconnect<LoadCoreLevelEvent>(this, &ResourceBar::OnLoadCoreLevel);
    UnregisterUpdate();
    UnregisterTargets();
    FinishCoinFlight();
}

void ResourceBar::RegisterTargets() {
    auto add = [&](ItemType type, const std::string& id, const Ref<Entity>& icon, void (ResourceBar::*onReach)(int)) {
        auto target = m_rewardObjectTargets->FindOrAddTarget(type, id);
        target->TargetTransform = icon;
        target->OnReachTarget = Action<int>(this, onReach);
        return target;
    };
    m_coinTarget = add(ItemType::Currency, "HardCoin", m_flyingCoinTarget, &ResourceBar::UpdateCoins);
    m_livesTarget = add(ItemType::Currency, "Lives", m_flyingLivesTarget, &ResourceBar::UpdateLives);
    m_unlimitedLivesTarget =
        add(ItemType::Progress, "UnlimitedLives", m_flyingLivesTarget, &ResourceBar::UpdateUnlimitedLives);
}

void ResourceBar::UnregisterTargets() {
    for (auto& target : {m_coinTarget, m_livesTarget, m_unlimitedLivesTarget}) target->OnReachTarget = {};
}

void ResourceBar::OnLoadCoreLevel() { PopupHost::CloseBanner<ResourceBar>(); }

void ResourceBar::OnBlockCoinUpdates(InventoryBlockCoinUpdatesEvent& e) { m_blockCoinUpdates = e.Block; }

void ResourceBar::OnUnreadMessageCount(UnreadMessageCountUpdated& e) {
    m_supportTicketsUpdated = e.UnreadMessageCount > 0;
    m_settingsButton->SetBlipVisibleOnMainThread(m_supportTicketsUpdated);
}

Ref<Entity> ResourceBar::CoinsArea() const { return m_coinsAnimator->Owner(); }

// --- What shows on which page.

void ResourceBar::SetUIVisible(bool visible) {
    m_isVisible = visible;
    m_uiContainer->SetActive(visible || m_isAbovePopups);
}

void ResourceBar::ShowAbovePopups(float alpha) {
    constexpr int ABOVE_OTHER_POPUPS = 10;
    bool above = alpha > 0;
    if (std::exchange(m_isAbovePopups, above) != above) {
        auto canvas = m_uiContainer->FindOrAdd<Canvas>();
        canvas->SetOverrideSorting(above);
        canvas->SetSortingLayer(Layers::FindSorting("Popup"));
        canvas->SetOrder(ABOVE_OTHER_POPUPS);
        m_uiContainer->FindOrAdd<Raycaster>()->SetEnabled(!above);
        SetUIVisible(m_isVisible);
        if (m_livesCoinsHidden) RevealAreas(above);  // The page below shows no counters.
    }
    m_uiContainer->FindOrAdd<CanvasGroup>()->SetAlpha(above && !m_isVisible ? alpha : 1);
}

void ResourceBar::SetButtonsInteractable(bool interactable) {
    for (auto& button : {m_coinsButton, m_livesButton, Ref<Button>(m_settingsButton), m_coinInfoButton})
        if (button) button->SetInteractable(interactable);
}

void ResourceBar::OnScreenChangeStart(int index) {
    ShowProfileBar(index == static_cast<int>(MetaNavigationState::ScreenType::Home));
    ApplyScreenVisibility(index);
}

void ResourceBar::ApplyScreenVisibility(int index) {
    // The play popup jumps to the home page without a slide, so the start of a slide is not enough.
    if (MetaNavigationState::IsOnPlayScreen()) ShowProfileBar(true);
    bool hidden = ReceivedLivesButton::IsHiddenTab(index);
    if (std::exchange(m_screenVisibilityApplied, true) && hidden == m_livesCoinsHidden) return;
    m_livesCoinsHidden = hidden;
    RevealAreas(!hidden);
}

void ResourceBar::OnUIVisibility(UIVisibilityEvent& e) {
    RevealAreas(e.Visible);
    ShowProfileBar(e.Visible);
    m_screenVisibilityApplied = false;
}

void ResourceBar::RevealAreas(bool show) {
    for (auto& animator : {m_livesAnimator, m_coinsAnimator, m_settingsAnimator}) {
        animator->AnimateRevealAsync(show, /*keepDisabledIfHidden=*/true).Forget();
        animator->Find<CanvasGroup>()->SetBlocksTouches(show);  // A hidden area must not cover the page below.
    }
    SetButtonsInteractable(show);
    m_overrideMaxLivesEffect->SetActive(show && m_lifeManager->IsOverrideMaxLivesActive());
}

void ResourceBar::ShowProfileBar(bool show) {
    if (!Owner()->IsActive()) return;
    m_activeTween.Stop();
    m_activeTween = StartRoutine(FadeProfileBar(show));
}

Routine ResourceBar::FadeProfileBar(bool show) {
    auto setActive = [this](bool active) {
        m_backgroundImage->Owner()->SetActive(active);
        m_profileBar->Owner()->SetActive(active);
    };
    if (show) setActive(true);
    for (float alpha = m_backgroundImage->Tint().a; alpha != (show ? 1 : 0);) {
        co_await EndOfFrame();
        alpha = std::clamp(alpha + (show ? 1.0f : -1.0f) * Time::Delta() / m_profileBarTweenDuration, 0.0f, 1.0f);
        m_backgroundImage->SetTint({1, 1, 1, alpha});
        m_profileBar->CanvasGroup()->SetAlpha(alpha);
    }
    if (!show) setActive(false);
}

// --- Coins.

void ResourceBar::UpdateCoins(int coinsAdded) {
    m_currentCoinsShowing += coinsAdded;
    Bump(m_flyingCoinTarget);
    UpdateCoinsValue();
}

void ResourceBar::UpdateCoinsValue() {
    if (!IsActiveAndEnabled()) return;
    if (m_inventory->IsInit() && m_coinTarget->FliersActive == 0 && !m_blockCoinUpdates) {
        int coins = m_inventory->GetCoins();
        if (coins < m_currentCoinsShowing) audio::Core::PostEvent("ui/ui_buyitem");
        m_currentCoinsShowing = coins;
    }
    m_coins->SetText(std::to_string(m_currentCoinsShowing));
}

bool ResourceBar::WouldShowRewardLevelCoins() {
    return RewardLevelCoinsPredicate::WouldShowRewardLevelCoins(
        s_lastCheckedLevel, m_progress->CurrentLevelNumber(), s_lastCoinValue,
        m_playerStatistics->GetStatCount(records::StatType::RewardCoins, /*isTotalStat=*/true),
        ui::GenericPlayPopup::CheatShowRewardLevelSkin());
}

int ResourceBar::GetUnclaimdRewardLevelCoins(bool claim) {
    int level = m_progress->CurrentLevelNumber();
    if (s_lastCheckedLevel >= level && !ui::GenericPlayPopup::CheatShowRewardLevelSkin()) return 0;
    int earned = m_playerStatistics->GetStatCount(records::StatType::RewardCoins, /*isTotalStat=*/true);
    int unclaimed = earned - s_lastCoinValue;
    if (claim) {
        s_lastCheckedLevel = level;
        s_lastCoinValue = earned;
    }
    return unclaimed;
}

void ResourceBar::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    ShowRewardLevelCoins([evt](bool popupOpened) { evt->Complete(popupOpened); });
}

void ResourceBar::ShowRewardLevelCoins(Action<bool> onComplete) {
    FinishCoinFlight();
    m_onCoinsShown = std::move(onComplete);
    int coins = GetUnclaimdRewardLevelCoins(/*claim=*/true);
    if (coins > 0 && Owner()->IsActive() && FlyingCoinContainer) {
        StartRoutine(FlyCoins(coins));
        return;
    }
    m_blockCoinUpdates = false;
    FinishCoinFlight();
}

Routine ResourceBar::FlyCoins(int coins) {
    PopupHost::ShowFloatingText("GENERIC/plusAmount", {{"amount", coins}});
    int count = std::min(coins, m_flyingCoinMaxAmount);
    m_coinsInFlight = 0;
    for (int i = 0; i < count && FlyingCoinContainer; ++i) {
        ++m_coinsInFlight;
        SpawnCoinFlyer(static_cast<float>(i) / static_cast<float>(count), [bar = Ref<ResourceBar>(this)] {
            if (!bar) return;
            --bar->m_coinsInFlight;
            Signals::Send(HapticsSignals::FloaterReachedTargetEvent{.IsHapticFeedbackEnabled = true});
            Bump(bar->m_flyingCoinTarget);
        });
        co_await Seconds(m_flyingCoinSpawnInterval);
    }
    co_await Until([this] { return m_coinsInFlight <= 0; });
    m_blockCoinUpdates = false;
    FinishCoinFlight();
}

void ResourceBar::SpawnCoinFlyer(float portion, Action<> callback) {
    auto coin = Instantiate(m_rewardCoinFloaterTemplate, FlyingCoinContainer);
    Vec2 start = FlyingCoinStart->Position();
    coin->Owner()->SetPosition(start);
    if (auto fanned = coin.As<ui::UI3DCoinFloater>()) {
        float angle = (portion * 0.5f + 0.25f) * std::numbers::pi_v<float>;
        fanned->Setup(start + Vec2(std::cos(angle), std::sin(angle)) * (2 + Random::Shared().Unit()));
    }
    coin->Init(m_flyingCoinTarget->Position(), std::move(callback), /*useRealtime=*/true);
}

void ResourceBar::FinishCoinFlight() {
    UpdateCoinsValue();
    if (auto onComplete = std::exchange(m_onCoinsShown, {})) onComplete(false);
}

// --- Lives.

void ResourceBar::UpdateLives(int livesAdded) {
    m_currentLivesCountShowing += livesAdded;
    Bump(m_flyingLivesTarget);
    UpdateLivesValue();
}

void ResourceBar::UpdateUnlimitedLives(int) {
    m_lifeManager->ConsumeLivesProducts(/*claimingRewardBundle=*/false);
    Bump(m_flyingLivesTarget);
    UpdateLivesValue();
}

void ResourceBar::UpdateLivesValue() {
    if (!IsActiveAndEnabled() || !m_lifeManager->IsInit() || m_unlimitedLivesTarget->FliersActive > 0) return;
    double timeLeft = m_lifeManager->GetUnlimitedLivesTimeLeft();
    bool unlimited = timeLeft != 0;
    if (m_livesTarget->FliersActive == 0) m_currentLivesCountShowing = m_lifeManager->GetVisibleLives();
    m_secondsToEndUnlimitedLives = unlimited ? static_cast<float>(timeLeft) : -1;
    if (!unlimited) m_lives->SetText(std::to_string(m_currentLivesCountShowing));
    m_secondsToNextLife = m_lifeManager->GetSecondsToNextLife();
    UpdateTimer(unlimited);
}

void ResourceBar::ShowLivesKind(bool unlimited) {
    m_limitedLives->SetActive(!unlimited);
    m_unlimitedLives->SetActive(unlimited);
}

void ResourceBar::UpdateTimer(bool unlimited) {
    constexpr float FULL_WIDTH_OFFSET = -20;
    if (m_unlimitedLivesTarget->FliersActive > 0) return;
    if (!unlimited || !ShowUnlimitedTimer()) ShowRefillTimer();

    bool hasNeighbour =
        m_lifePurchaseIcon->Owner()->IsActiveSelf() || (m_receivedLivesButton && m_receivedLivesButton->IsVisible());
    auto& rect = m_timeCounter->Owner()->Rect();
    Vec2 corner{hasNeighbour ? m_timeContainerOriginalSize.x : FULL_WIDTH_OFFSET, m_timeContainerOriginalSize.y};
    if (corner != rect.OffsetMax()) rect.SetOffsets(rect.OffsetMin(), corner);
}

bool ResourceBar::ShowUnlimitedTimer() {
    double timeLeft = m_lifeManager->GetUnlimitedLivesTimeLeft();
    m_secondsToEndUnlimitedLives = timeLeft > 0 ? static_cast<float>(std::trunc(timeLeft)) : -1;
    if (timeLeft <= 0) return false;

    m_lifePurchaseIcon->Owner()->SetActive(false);
    m_livesFull->Owner()->SetActive(false);
    ShowLivesKind(/*unlimited=*/true);
    m_timeCounter->ShowEndTimeCountdown(timeLeft, /*automaticUpdate=*/true);
    if (!m_lifeManager->IsOverrideMaxLivesActive()) m_overrideMaxLivesEffect->SetActive(false);
    return true;
}

void ResourceBar::ShowRefillTimer() {
    ShowLivesKind(/*unlimited=*/false);
    bool full = m_currentLivesCountShowing >= m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true);
    full ? m_timeCounter->Hide() : m_timeCounter->ShowEndTimeCountdown(m_secondsToNextLife, /*automaticUpdate=*/false);
    m_lifePurchaseIcon->Owner()->SetActive(!full && !(m_receivedLivesButton && m_receivedLivesButton->IsVisible()));
    m_livesFull->Owner()->SetActive(full);
    m_overrideMaxLivesEffect->SetActive(!m_livesCoinsHidden && m_lifeManager->IsOverrideMaxLivesActive());
}

void ResourceBar::OnUpdate() {
    // A popup with counters of its own takes the targets over, and removes them when it closes.
    auto isGone = [&](auto& target) { return std::ranges::count(m_rewardObjectTargets->Targets(), target) == 0; };
    if (isGone(m_coinTarget) || isGone(m_livesTarget) || isGone(m_unlimitedLivesTarget)) RegisterTargets();

    float elapsed = Time::UnscaledDelta();
    if (m_secondsToNextLife >= 0) {
        // The popups ask the life manager too. A sum of frame times would drift away from what they show.
        float seconds = m_lifeManager->IsInit() ? m_lifeManager->GetSecondsToNextLife() : 0;
        bool hasNewLife = seconds < 0 || seconds > m_secondsToNextLife;
        m_secondsToNextLife = seconds;
        if (hasNewLife) UpdateLivesValue();
        if (m_secondsToEndUnlimitedLives <= 0) UpdateTimer(/*unlimited=*/false);
    }
    if (m_secondsToEndUnlimitedLives >= 0) {
        m_secondsToEndUnlimitedLives = std::max(0.0f, m_secondsToEndUnlimitedLives - elapsed);
        if (m_secondsToEndUnlimitedLives <= 1) UpdateLivesValue();
    }
}

COMPONENT(ResourceBar);

static void InstallBarRules(Container& c) {
    landing::BindBannerRule(
        c, LandingScreenEventTypes::RewardLevelCoins,
        [](landing::IBannerLocator& banners) -> landing::Source { return banners.GetOpenedBanner<ResourceBar>(); });
    landing::BindBannerRule(c, LandingScreenEventTypes::XPChangeEvent,
                            [](landing::IBannerLocator& banners) -> landing::Source {
                                auto bar = banners.GetOpenedBanner<ResourceBar>();
                                return bar ? bar->ProfileBar() : nullptr;
                            });
}

INSTALLER("App", InstallBarRules);

}  // namespace game::shell
