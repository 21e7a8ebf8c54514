#include "core/boosters/prelevel/PreLevelHatchlings.h"

#include "audio/Core.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Random.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::boosters {

using Animator = ui::SkeletalGraphicAnimator;

struct PreLevelHatchlings::Attack {
    Ref<level::TevikLevel> level;
    std::vector<Ref<Entity>> hatchlings;
    Vec2 blastSize;
    Ref<ParticleSystem> explosion;
    int inFlight = 0;
};

Vec2 LevelToPopup(Vec2 position) {
    auto levelCamera = Camera::WithTag("MainCamera"), popupCamera = Camera::WithTag("UICamera");
    return levelCamera && popupCamera ? popupCamera->FromViewport(levelCamera->ToViewport(position)) : position;
}

static Ref<Animator> Play(const Ref<Entity>& hatchling, const char* animation, const char* afterwards = nullptr) {
    auto animator = hatchling->Find<Animator>();
    if (!animator) return nullptr;
    animator->ClearStack();
    if (afterwards) animator->PushAnimation({afterwards});
    animator->SetAnimation({animation});
    return animator;
}

void PreLevelHatchlings::Describe(Fields& f) {
    STORED(m_placeholderHatchling, m_distanceBetweenHatchlingsInFormation, m_hatchlingsPerRowInFormation,
           m_maxDelayBeforeHatchlingStart, m_delayBetweenHatchlingAppearances, m_formationDelayBeforeAttackStart);
    STORED(m_hatchlingAttackMoveDuration, m_hatchlingDelayBetweenAttacks, m_hatchlingEndDelay, m_hatchlingBlastType,
           m_hatchlingBlastSize, m_hatchlingAttacksDeprioritiseMatchables);
}

// --- The attack.

Task<> PreLevelHatchlings::WaitForHatchlingsAsync(int hatchlings, Ref<level::TevikLevel> level, Vec2 topCenterPosition,
                                                  CancelToken ct, Action<> onBeginAttack, Action<> completionCallback) {
    auto attack = New<Attack>();
    attack->level = level;
    co_await Logged(ShowAndLaunchHatchlings(attack, hatchlings, topCenterPosition, ct, onBeginAttack));
    for (auto& hatchling : attack->hatchlings)
        if (hatchling) Destroy(hatchling);
    if (completionCallback) completionCallback();
}

Task<> PreLevelHatchlings::WaitForLevelAsync(Ref<level::TevikLevel> level, CancelToken ct) {
    double deadline = Time::Now() + m_maxDelayBeforeHatchlingStart;
    while (!level->Boosters()->InitDone() && !level->LevelStable() && Time::Now() < deadline) co_await NextFrame(ct);
}

Task<> PreLevelHatchlings::ShowAndLaunchHatchlings(Ref<Attack> attack, int amount, Vec2 topCenter, CancelToken ct,
                                                   Action<> onBeginAttack) {
    co_await WaitForLevelAsync(attack->level, ct);
    float size = m_gameParameters->Data()->winStreakHatchlingsOverrideExplosionSize;
    attack->blastSize = size > 0 ? Vec2(size, size) : m_hatchlingBlastSize;
    CreateHatchlings(*attack, amount);
    co_await NextFrame(ct);

    if (topCenter == Vec2()) topCenter = ui::PopupHost::Instance()->PopupRoot()->Position();
    for (int index = 0; auto hatchling : attack->hatchlings) {
        Play(hatchling, "PopUp", "Idle_LineUp");
        hatchling->SetPosition(topCenter + FormationOffset(index++, amount));
        audio::Core::PostEvent("event/winstreakhatchlings/bubble_spawn", hatchling);
        if (auto trail = hatchling->FindInChildren<TrailRenderer>()) trail->Clear();
        co_await Delay(m_delayBetweenHatchlingAppearances, ct);
    }
    co_await Delay(m_formationDelayBeforeAttackStart, ct);
    if (onBeginAttack) onBeginAttack();

    std::optional<Vec2> previous;
    for (auto hatchling : attack->hatchlings) {
        Vec2 target = GetHatchlingAttackTarget(previous, attack->blastSize, *attack->level);
        Launch(attack, hatchling, target, /*isFirst=*/!previous);
        previous = target;
        co_await Delay(m_hatchlingDelayBetweenAttacks, ct);
    }
    co_await WaitUntil([&] { return attack->inFlight == 0; }, ct);
    co_await Delay(m_hatchlingEndDelay, ct);
}

// They wait out of sight. Any five in a row have five different skins.
void PreLevelHatchlings::CreateHatchlings(Attack& attack, int amount) {
    constexpr float BELOW_THE_SCREEN = -6000;  // Design pixels.
    auto templates = m_winstreakTemplateFactory->Create();
    if (!templates) LogError("[Hatchlings] No winstreak event. Using placeholders.");
    auto own = templates.As<skins::HatchlingWinStreakRefreshedTemplates>();
    if (int index = m_gameParameters->Data()->winStreakHatchlingsExplosionParticleIndex; own && index >= 0)
        if (auto& effects = own->HatchlingExplosionParticles; !effects.empty())
            attack.explosion = effects[std::min(static_cast<std::size_t>(index), effects.size() - 1)];

    std::vector<const char*> bag;
    for (int i = 0; i < amount; ++i) {
        auto hatchling =
            attack.hatchlings.emplace_back(Instantiate(own ? own->WinStreakPreLevelHatchling : m_placeholderHatchling,
                                                       ui::PopupHost::Instance()->RewardContainer()));
        hatchling->SetLocalPosition({0, BELOW_THE_SCREEN});
        auto animator = hatchling->Find<Animator>();
        if (!animator) continue;
        if (bag.empty()) {
            bag.assign(std::begin(HATCHLING_SKINS), std::end(HATCHLING_SKINS));
            Random::Shared().Shuffle(bag);
        }
        animator->SetSkin(bag.back());
        bag.pop_back();
    }
}

Vec2 PreLevelHatchlings::FormationOffset(int index, int count) const {
    int perRow = std::max(m_hatchlingsPerRowInFormation, 1), row = index / perRow;
    int inRow = std::min(count - row * perRow, perRow);
    float column = static_cast<float>(index % perRow) + 0.5f - static_cast<float>(inRow) / 2;
    return Vec2(column, static_cast<float>(-row)) * m_distanceBetweenHatchlingsInFormation;
}

// The hatchling flies head first, and ends exactly above its explosion.
void PreLevelHatchlings::Launch(const Ref<Attack>& attack, const Ref<Entity>& hatchling, Vec2 target, bool isFirst) {
    ++attack->inFlight;
    Vec2 aim = LevelToPopup(target), way = aim - hatchling->Position();
    hatchling->SetAngle(std::atan2(-way.x, way.y) * 180 / std::numbers::pi_v<float>);
    hatchling->SetLastSibling();
    float duration = std::max(m_hatchlingAttackMoveDuration, 0.001f);
    if (auto animator = Play(hatchling, isFirst ? "FlyInStill" : "FlyInStill_2"))
        animator->SetTrackTimeScale(0, animator->GetTrackDuration(0) / duration);
    MoveTo(hatchling, aim, duration)
        ->SetEase(Ease::Linear)
        ->OnComplete([self = Ref(this), attack, hatchling, target, isFirst] {
            --attack->inFlight;
            if (self) self->Land(*attack, hatchling, target, isFirst);
        });
    audio::Core::PostEvent("event/winstreakhatchlings/bubble_launch", hatchling);
}

void PreLevelHatchlings::Land(Attack& attack, const Ref<Entity>& hatchling, Vec2 target, bool isFirst) {
    attack.level->Boosters()->ManualExplosion(target, attack.blastSize, m_hatchlingBlastType, ExplodedBy::Hatchling);
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Heavy});
    if (attack.explosion) attack.level->ParticleManagerRef()->EmitParticles(attack.explosion, target, 0);
    Play(hatchling, isFirst ? "FlyInStillEnd" : "FlyInStillEnd_2");
    audio::Core::PostEvent("event/winstreakhatchlings/attack_explode", hatchling);
}

// --- Choosing a target.

Vec2 PreLevelHatchlings::GetHatchlingAttackTarget(std::optional<Vec2> previous, Vec2 blastSize,
                                                  level::TevikLevel& level) const {
    std::vector<Vec2> places, lowPriority;
    auto consider = [&](const Ref<Entity>& object, bool isLowPriority) {
        auto target = object ? object->Find<objects::IBlastTargetable>() : nullptr;
        if (target && level.Matcher()->IsVisible(object) && target->AllowTargeting())
            (isLowPriority ? lowPriority : places).push_back(object->Position());
    };
    for (auto& spawned : level.Spawner()->SpawnedObjects())
        if (spawned) consider(spawned->Owner(), m_hatchlingAttacksDeprioritiseMatchables && spawned->AsMatchable());
    for (auto& [id, placed] : level.LevelObjectInstances())
        if (placed) consider(placed->Owner(), /*isLowPriority=*/false);

    Random::Shared().Shuffle(places);
    places.insert(places.end(), lowPriority.begin(), lowPriority.end());
    for (Vec2 place : places)
        if (!previous || Distance(place, *previous) >= 2 * Distance(blastSize, {})) return place;
    return places.empty() ? Vec2() : places.front();
}

COMPONENT(PreLevelHatchlings);

}  // namespace game::boosters
