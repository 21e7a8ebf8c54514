/*
 * Chooses the look of a regular mergeable booster when it wakes. The order matters: the seasonal
 * skins come first, then those of a joined FlockRush event, then the bomb of an active SuperBomb
 * event, so that a later skin replaces an earlier one on the same puppet. Both event looks are
 * found through SkinOf.
 */
#include "core/boosters/ball/BoosterSkinSetter.h"

#include "core/boosters/ball/BoosterBall.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "foundation/records/Events.h"
#include "foundation/records/Presentation.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IFlockRush.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/skins/SeasonalSkin.h"

namespace game::boosters {

using records::EventType;
using records::SkeletalData;
using skins::SeasonalSkinHelper;

void BoosterSkinSetter::Describe(Fields& f) {
    f("m_twoWayAnimator", m_twoWayAnimator)("m_fourWayAnimator", m_fourWayAnimator)("m_bombAnimator", m_bombAnimator);
}

void BoosterSkinSetter::OnAwake() {
    auto ball = Find<BoosterBall>();
    // Other booster types are left as they are, and so is an owner without a BoosterBall.
    if (!ball || !ball->IsRegularMergeableType()) return;
    SeasonalSkinHelper::ApplyBoostersSkins(m_twoWayAnimator, m_fourWayAnimator, m_bombAnimator);
    // Without an event query the seasonal look stands.
    if (!m_eventQuery) return;
    ApplyFlockRushSkins();
    auto event = m_eventQuery->GetActiveEvent(EventType::SuperBomb);
    auto bomb = event.As<contracts::ISuperBombEvent>();
    // An active event is not enough, SuperBombActive must hold too. If either fails, or the event
    // has no skin, the earlier look stays.
    if (auto skin = bomb && bomb->SuperBombActive() ? SkinOf(event) : nullptr)
        SetupSuperBomb(skin->SuperBombConfigs, ball);
}

Ref<skins::EventSkin> BoosterSkinSetter::SkinOf(const Ref<contracts::IEvent>& event) const {
    auto configuration = m_eventConfigurationProvider->GetConfiguration(event);
    return configuration ? configuration->Skin() : nullptr;
}

void BoosterSkinSetter::ApplyFlockRushSkins() {
    auto event = m_eventQuery->GetActiveEvent(EventType::FlockRush);
    // A player who has not joined the running event keeps the seasonal birds.
    auto skin = event && m_flockRushEventManager->HasJoined(event) ? SkinOf(event) : nullptr;
    auto birds = skin ? skin->FlockRushTemplates : nullptr;
    if (!birds) return;
    SeasonalSkinHelper::ApplyBoosterSkin(m_twoWayAnimator,
                                         New<SkeletalData>(birds->RuskSkeletonData, birds->RuskMaterial));
    SeasonalSkinHelper::ApplyBoosterSkin(m_fourWayAnimator,
                                         New<SkeletalData>(birds->QuilloSkeletonData, birds->QuilloMaterial));
    SeasonalSkinHelper::ApplyBoosterSkin(m_bombAnimator,
                                         New<SkeletalData>(birds->GuskSkeletonData, birds->GuskMaterial));
}

void BoosterSkinSetter::SetupSuperBomb(const Ref<skins::SuperBombConfigs>& boosterConfig,
                                       const Ref<BoosterBall>& booster) {
    // The method is public, so it repeats the type check of OnAwake for other callers.
    if (!boosterConfig || !booster || !booster->IsRegularMergeableType()) return;
    // Look and particles are applied independently, so a configuration may bring just one of them.
    if (auto bomb = boosterConfig->BoosterBomb()) SeasonalSkinHelper::ApplyBoosterSkin(m_bombAnimator, bomb);
    if (!boosterConfig->BoosterParticles.empty()) booster->SetupSuperBomb(boosterConfig->BoosterParticles);
}

COMPONENT(BoosterSkinSetter);

}  // namespace game::boosters
