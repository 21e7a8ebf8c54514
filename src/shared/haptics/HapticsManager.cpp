#include "shared/haptics/HapticsManager.h"

#include "framework/runtime/StartUp.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/TabSystem.h"

namespace game::haptics {

using namespace contracts;
using services::HapticsWrapper;

static constexpr float GENTLE_AMPLITUDE = 0.25f;
static constexpr float LEVEL_END_SECONDS = 2;
static constexpr double DESTROYED_PAUSE_SECONDS = 0.35;
static constexpr int LARGEST_PLAIN_MATCH = 3;  // A larger match is felt through the booster that it forms.

static void Rumble(float amplitude, float seconds) {
    HapticsWrapper::VibrateContinuous(amplitude, /*frequency=*/0, seconds);
}

template <class Signal, class F> void HapticsManager::On(F handler) {
    m_connections.push_back(Signals::Connect<Signal>(std::move(handler)));
}

template <class Signal> void HapticsManager::VibrateOn(Effect effect) {
    On<Signal>([this, effect] { Vibrate(effect); });
}

bool HapticsManager::IsFeatureEnabled() const {
    auto section = m_gameParameters->Data()->HapticFeedback;
    return section && section->IsFeatureEnabled;
}

void HapticsManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    On<BeforeGameStartEvent>([this] { Setup(); });
    On<ToggleHapticsEvent>([this] { Toggle(); });
    ConnectRequests();
    ConnectLevel();
    ConnectInterface();
}

void HapticsManager::Reset() {
    m_isInit = false;
    for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
}

void HapticsManager::ConnectRequests() {
    On<HapticsSignals::HapticEffect>([this](const HapticsSignals::HapticEffect& e) { Vibrate(e.Effect); });
    On<HapticsSignals::ContinuousEffect>([](const HapticsSignals::ContinuousEffect& e) {
        if (e.Duration > 0) Rumble(e.Amplitude, e.Duration);
    });
    On<HapticsSignals::FlowerCoopCustomHapticFeedback>(
        [](const HapticsSignals::FlowerCoopCustomHapticFeedback& e) { Rumble(e.Amplitude, e.Duration); });
}

void HapticsManager::ConnectLevel() {
    On<MatchablesMatchedEvent>([this](const MatchablesMatchedEvent& e) {
        if (e.Amount <= LARGEST_PLAIN_MATCH) Vibrate(Effect::Light);
    });
    On<BoosterActivatedEvent>([this](const BoosterActivatedEvent& e) {
        if (e.ActivationType == records::BoosterActivationType::UserActivated) Vibrate(Effect::Rigid);
    });
    VibrateOn<BoosterFormedEvent>(Effect::Light);
    On<DestroyedEvent>([this] {
        if (Time::Now() - m_lastVibrationTime > DESTROYED_PAUSE_SECONDS) Vibrate(Effect::Medium);
    });
    VibrateOn<PowerUpUsedEvent>(Effect::Light);
    VibrateOn<PowerUpActivatedEvent>(Effect::Heavy);
    auto highlight = [this] {
        if (IsLevelRunning()) Vibrate(Effect::Rigid);
    };
    On<HapticsSignals::MatchableHighlightStart>(highlight);
    On<HapticsSignals::BoosterHighlightStart>(highlight);
    On<HapticsSignals::MatchableNegativeHighlightStart>([this] {
        if (IsLevelRunning()) VibrateDouble(/*delay=*/0.1f, Effect::Medium, Effect::Medium).Forget();
    });
    On<HapticsSignals::SuperBombEffectEvent>([this](const HapticsSignals::SuperBombEffectEvent& e) {
        VibrateDouble(e.duration, Effect::Heavy, Effect::Heavy).Forget();
    });
    On<HapticsSignals::LevelEndPopMatchablesStart>([] { Rumble(GENTLE_AMPLITUDE, LEVEL_END_SECONDS); });
    On<HapticsSignals::LevelEndPopMatchablesEnd>([] { HapticsWrapper::Stop(); });
}

void HapticsManager::ConnectInterface() {
    VibrateOn<Pressed>(Effect::Selection);
    VibrateOn<ui::Tab::Pressed>(Effect::Selection);
    On<MetaScreenChangedSignal>([this](const MetaScreenChangedSignal& e) {
        if (!e.IsDrag) Vibrate(Effect::Selection);
    });
    On<HapticsSignals::FloaterReachedTargetEvent>([this](const HapticsSignals::FloaterReachedTargetEvent& e) {
        if (e.IsHapticFeedbackEnabled) Vibrate(Effect::Light);
    });
    On<HapticsSignals::FloaterInstantiatedEvent>([this](const HapticsSignals::FloaterInstantiatedEvent& e) {
        if (e.IsHapticFeedbackOnAppearEnabled) Vibrate(Effect::Light);
    });
    On<HapticsSignals::SkeletalTriggered>([this](const HapticsSignals::SkeletalTriggered& e) {
        if (e.HapticsDuration == 0) Vibrate(Effect::Light);
        if (e.HapticsDuration > 0) Rumble(GENTLE_AMPLITUDE, e.HapticsDuration);
    });
    On<HapticsSignals::ImageRevealHaptics>(
        [](const HapticsSignals::ImageRevealHaptics& e) { Rumble(GENTLE_AMPLITUDE, e.HapticsDuration); });
}

void HapticsManager::Setup() {
    constexpr int UNDECIDED = -1;
    if (!IsFeatureEnabled() || !HapticsWrapper::IsHapticsSupported()) return HapticsWrapper::SetHapticsEnabled(false);
    if (int stored = m_userPrefs->GetInt(HapticsEnabledKey, UNDECIDED); stored != UNDECIDED)
        return HapticsWrapper::SetHapticsEnabled(stored != 0);
    auto section = m_gameParameters->Data()->HapticFeedback;
    bool isNewPlayer = m_coreProgress->CurrentSagaLevel() == 1;
    Choose(isNewPlayer ? section->IsEnabledByDefaultForNewUsers : section->IsEnabledByDefaultForOldUsers);
}

void HapticsManager::Toggle() {
    Choose(!HapticsWrapper::IsHapticsEnabled());
    if (HapticsWrapper::IsHapticsEnabled()) Vibrate(Effect::Heavy);
}

void HapticsManager::Choose(bool enabled) {
    HapticsWrapper::SetHapticsEnabled(enabled);
    m_userPrefs->SetInt(HapticsEnabledKey, enabled ? 1 : 0);
}

void HapticsManager::ClearUserPrefs() { m_userPrefs->DeleteKey(HapticsEnabledKey); }

bool HapticsManager::IsLevelRunning() const {
    return m_coreManager->HasTevikLevelInstance() && m_coreManager->IsLevelRunning();
}

void HapticsManager::Vibrate(Effect effect) {
    m_lastVibrationTime = Time::Now();
    HapticsWrapper::Vibrate(effect);
}

Task<> HapticsManager::VibrateDouble(float delay, Effect firstEffect, Effect secondEffect) {
    Vibrate(firstEffect);
    if (delay < 0) co_return;
    if (float wholeMilliseconds = std::trunc(delay * 1000); wholeMilliseconds > 0)
        co_await Delay(wholeMilliseconds / 1000);
    Vibrate(secondEffect);
}

static void InstallHaptics(Container& c) { c.Single<HapticsManager, HapticsManagerBase>(); }

INSTALLER("App", InstallHaptics);
START_UP(15, HapticsManagerBase);

}  // namespace game::haptics
