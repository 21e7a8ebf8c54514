#include "core/hud/popups/ChargedBoosterPopup.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpButton.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/hud/popups/ChargedBoosterFloater.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/tween/Tween.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::hud {

using boosters::BoosterManager;

void ChargedBoosterPopup::Describe(Fields& f) {
    PowerUpPopup::Describe(f);
    f("m_spawnedBoostersContainer", m_spawnedBoostersContainer)("m_trailParticlesParent", m_trailParticlesParent);
    f("m_chargedBoosterFloaterPositions", m_chargedBoosterFloaterPositions)("m_burstParticles", m_burstParticles);
    f("m_chargedBoosterFloaterTemplate", m_chargedBoosterFloaterTemplate)("m_activationDelay", m_activationDelay);
}

void ChargedBoosterPopup::Invoke(const Ref<boosters::PowerUpManager>& manager, Action<> activationPhaseCallback,
                                 Action<> endCallback) {
    m_powerUpManager = manager;
    Begin({}, activationPhaseCallback, endCallback);
    m_animationRoot->SetActive(false);
    auto slot = manager->GetPowerUpButton(records::InventoryEnums::PowerUpItemID::ChargedBooster)->Owner()->Parent();
    float besideButton = slot->LocalPosition().x - slot->Rect().Size().x;
    m_animationRoot->SetLocalPosition({besideButton * m_animationRoot->LocalScale().x, 0});
    StartRoutine(ChargedBoosterRoutine());
}

Routine ChargedBoosterPopup::ChargedBoosterRoutine() {
    co_await RealSeconds(m_activationDelay);
    m_animationRoot->SetActive(true);
    while (!m_animator->HasInitialized()) co_await Frames();
    StartAnimation();
    LocalMoveTo(m_animationRoot, {}, 0.2f)->SetEase(Ease::OutCubic);
    m_animator->AddTrackEntryEventHandler("FxIN", [this] { m_burstParticles->Owner()->SetActive(true); });
    m_animator->AddTrackEntryEventHandler("BoostersIN", Action<>(this, &ChargedBoosterPopup::OnBoostersIn));
    co_await WaitAtMost(LONGEST_ANIMATION, [this] { return m_allLanded; });
    Activate();
    FadeOut(0.1f);
    co_await WaitAtMost(LONGEST_ANIMATION, [this] { return m_animator->CurrentAnimationEnded(); });
    End();
    co_await Seconds(0.5f);
    Close();
}

void ChargedBoosterPopup::OnBoostersIn() {
    Activate();
    m_trailParticlesParent->SetActive(false);
    StartRoutine(FloaterRoutine());
}

Routine ChargedBoosterPopup::FloaterRoutine() {
    auto types = m_powerUpManager->GetActiveChargedBoosterConfig()->spawnedBoosters;
    for (std::size_t i = 0; i < types.size() && m_powerUpManager; ++i) {
        auto* booster = BoosterManager::GetLevelBoosterDefinition(types[i]);
        std::vector<Vec2> places;
        if (!booster || !m_powerUpManager->TevikLevel()->Boosters()->FindSpawnPositions(1, places)) break;
        auto& appearAt = m_chargedBoosterFloaterPositions[i % m_chargedBoosterFloaterPositions.size()];
        Launch(*booster, appearAt->Position(), places.front());
        co_await Seconds(0.15f);
    }
    while (m_floatersInFlight > 0) co_await Frames();
    m_allLanded = true;
}

void ChargedBoosterPopup::Launch(const records::PreLevelBoosterDefinition& booster, Vec2 appearAt, Vec2 spawnPosition) {
    auto land = [self = Ref<ChargedBoosterPopup>(this), manager = m_powerUpManager, booster, spawnPosition] {
        if (self) --self->m_floatersInFlight;
        if (!manager) return;
        manager->TevikLevel()->Boosters()->CreateBooster(booster.Type, booster.MatchCount, spawnPosition,
                                                         records::BoosterFormType::WinStreak, /*isBrandedSpell=*/false,
                                                         /*isMergeable=*/true);
    };
    Vec2 target = CanvasCamera()->ToWorld(m_powerUpManager->WorldCamera()->ToScreen(spawnPosition));
    auto floater = Instantiate(m_chargedBoosterFloaterTemplate, m_spawnedBoostersContainer);
    floater->Setup(booster.Type);
    floater->Appear(appearAt, [floater, target, land] { floater->FlyToTarget(target, land); });
    ++m_floatersInFlight;
}

COMPONENT(ChargedBoosterPopup);

}  // namespace game::hud
