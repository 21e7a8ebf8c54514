/*
 * Runs a matchable bubble through its lives: loading, look, touches, highlights, blasts and the
 * flight that brings it in. Init puts a reused object back into a known state, and m_index with
 * the chain and magic flags then decides sprites and particles through UpdateVisuals. Touches go
 * to the MatchManager, which is looked up on demand and may be absent. A blast either breaks the
 * chain or fires onDestroyed and hands the bubble to the manager.
 */
#include "core/objects/Matchable.h"

#include "audio/Core.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/EffectHelpers.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/objects/presentation/TouchFeedback.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/InThisLife.h"
#include "engine/scene/Scene.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::objects {

using boosters::ExplodedBy;
using data::ListExt;
using level::MatchableData;

// The first bubble to wake with a source material makes these copies. Bubbles share them, so the
// wave that HighlightRoutine writes shows on all that wear the material, and the source stays
// unchanged.
static Ref<Material> s_sharedHighlightMaterial, s_sharedHintMaterial;

STATIC_RESET(ForgetBubbleMaterials) { s_sharedHighlightMaterial = s_sharedHintMaterial = nullptr; }

const Ref<Material>& Matchable::SharedHighlightMaterial() { return s_sharedHighlightMaterial; }

const Ref<Material>& Matchable::SharedHintMaterial() { return s_sharedHintMaterial; }

void Matchable::Describe(Fields& f) {
    Spawnable::Describe(f);
    f("data", Data())("m_boosterMergeData", m_boosterMergeData);
    f("m_matchableParticleWrappers", m_matchableParticleWrappers);
    f("m_particleToUseOnDeathWithoutStreakByBooster", m_particleToUseOnDeathWithoutStreakByBooster);
    f("m_highlightMaterial", m_highlightMaterial)("m_hintMaterial", m_hintMaterial);
    f("m_matchableMaterial", m_matchableMaterial)("m_highlightWaveSpeed", m_highlightWaveSpeed);
    f("m_highlightWaveMaxScale", m_highlightWaveMaxScale)("m_highlightPulseDuration", m_highlightPulseDuration);
    f("m_visualsRoot", m_visualsRoot)("m_boosterHint", m_boosterHint)("m_icon", m_icon);
    f("m_blastHighlight", m_blastHighlight)("m_negativeHighlight", m_negativeHighlight);
    f("chain", m_chain)("magicChain", m_magicChain)("isChained", m_isChained)("isMagic", m_isMagic);
    f("ballIcons", m_ballIcons)("magicIcons", m_magicIcons)("particles", m_particles);
    f("magicParticles", m_magicParticles)("m_chainBreakParticle", m_chainBreakParticle);
    f("m_positionCurve", m_positionCurve)("m_flyerTemplate", m_flyerTemplate)("m_large", m_large);
}

// --- life

void Matchable::OnAwake() {
    Spawnable::OnAwake();
    // Inactive ones are included, because ShowHighlight shifts the draw order of the whole bubble,
    // with the parts that are hidden for now.
    m_renderers = Owner()->FindAllInChildren<SpriteRenderer>(Include::Inactive);
    if (auto touchable = Find<TouchableObject>()) {
        touchable->OnTouchStarted.Add(this, &Matchable::OnTouchStarted);
        touchable->OnTouchEnded.Add(this, &Matchable::OnTouchEnded);
    }
    if (!s_sharedHighlightMaterial && m_highlightMaterial) s_sharedHighlightMaterial = m_highlightMaterial->Copy();
    if (!s_sharedHintMaterial && m_hintMaterial) s_sharedHintMaterial = m_hintMaterial->Copy();
}

void Matchable::OnEnabled() {
    Spawnable::OnEnabled();
    SetSelected(false);
}

void Matchable::OnDisabled() {
    Spawnable::OnDisabled();
    m_touchStarted = -1;  // It may vanish under the finger without a call.
}

// The flags must be set before SetIndex, whose UpdateVisuals reads them to choose between plain
// and magic icons and chains.
void Matchable::Init(int matchIndex, bool chained, bool magic, bool isPrePlaced) {
    IsPrePlaced = isPrePlaced;
    HasBeenRevealed = !isPrePlaced;
    m_isChained = chained;
    m_isMagic = magic;
    m_colorLocked = chained || isPrePlaced;
    SetIndex(matchIndex);
    // Radius reads this collider, so Init must have found it before Radius is called.
    if (auto collider = Owner()->FindChild("Collider")) m_circleCollider = collider->Find<CircleCollider>();
    if (m_visualsRoot) m_visualsRoot->SetActive(true);  // Its last life may have ended in flight.
    if (m_blastHighlight) m_blastHighlight->SetEnabled(false);
    UpdateMaterial(MatchableState::Clear);
    ClearTargeters();
}

// The listeners are moved out before they run, so a second call does not fire them again.
void Matchable::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) { std::exchange(onDestroyed, {})(); }

const Ref<rules::MatchManager>& Matchable::FindMatchManager() {
    if (!m_matchManager) m_matchManager = Owner()->GetScene()->Top()->FindInChildren<rules::MatchManager>();
    return m_matchManager;
}

float Matchable::Radius() const { return m_circleCollider->WorldRadius(); }

// --- its record

void Matchable::Apply(const MatchableData& data) {
    // Just the fields change here; the sprites follow when LevelDataLoaded passes the record to
    // Init.
    m_index = data.MatchableId;
    m_isChained = data.IsChained;
    m_isMagic = data.IsMagic;
}

void Matchable::SaveTo(MatchableData& data) const {
    data.MatchableId = m_index;
    data.IsChained = m_isChained;
    data.IsMagic = m_isMagic;
}

void Matchable::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    auto& spawner = level->Spawner();
    // Having a LevelObject tells a placed bubble from a spawned one, which is not initialized
    // here.
    bool isPlaced = LevelObject() != nullptr;
    if (isPlaced) Init(Data().MatchableId, Data().IsChained, Data().IsMagic, true);
    if (!spawner) return;
    if (isPlaced)
        spawner->AddToPreplacedMatchables(this);
    else
        spawner->AddToSpawnedObjects(this);
}

// --- its look

void Matchable::SetMatchIndex(int index) { m_index = index; }

// Unlike SetMatchIndex, this redraws the bubble at once.
void Matchable::SetIndex(int index) {
    m_index = index;
    UpdateVisuals();
}

Ref<Sprite> Matchable::GetMatchableSprite(int matchIndex, bool magic) const {
    return ListExt::At(magic ? m_magicIcons : m_ballIcons, matchIndex);
}

Ref<boosters::MatchableParticleWrapper> Matchable::GetParticleWrapper(int index) const {
    for (auto& wrapper : m_matchableParticleWrappers)
        if (wrapper && wrapper->Index == index) return wrapper;
    return nullptr;
}

void Matchable::UpdateVisuals() {
    m_icon->SetSprite(GetMatchableSprite(m_index, m_isMagic));
    // An index without particles of its own keeps the previous m_destroyParticle.
    if (auto particles = ListExt::At(m_isMagic ? m_magicParticles : m_particles, m_index))
        m_destroyParticle = particles;
    if (auto wrapper = GetParticleWrapper(m_index)) {
        if (wrapper->ChainSprite) m_chain->SetSprite(wrapper->ChainSprite);
        if (wrapper->ChainMagicSprite) m_magicChain->SetSprite(wrapper->ChainMagicSprite);
    }
    // At most one chain renderer shows: the magic one if the bubble is also magic.
    m_chain->SetEnabled(m_isChained && !m_isMagic);
    m_magicChain->SetEnabled(m_isChained && m_isMagic);
}

void Matchable::SetLayer(const std::string& layerName) { m_icon->Owner()->SetLayer(Layers::Find(layerName)); }

void Matchable::UpdateMaterial(MatchableState state) {
    bool isNegative = state == MatchableState::Negative;
    if (m_negativeHighlight) m_negativeHighlight->Owner()->SetActive(isNegative);
    // Negative is an overlay, so the icon below it keeps its material and order.
    if (isNegative) return;

    bool isClear = state == MatchableState::Clear;
    m_icon->SetMaterial(isClear                                ? m_matchableMaterial
                        : state == MatchableState::Highlighted ? s_sharedHighlightMaterial
                                                               : s_sharedHintMaterial);
    m_icon->SetOrder(isClear ? 1 : 2);
    if (!m_boosterHint || state == MatchableState::Highlighted) return;
    // Without this stop, a hint shown at 0 and again at 1.5 seconds would be hidden at 2 by the
    // first timer.
    m_boosterHintRoutine.Stop();
    m_boosterHint->SetActive(!isClear);
    if (!isClear) m_boosterHintRoutine = StartRoutine(HideBoosterHint());
}

Routine Matchable::HideBoosterHint() {
    co_await Seconds(2);
    m_boosterHint->SetActive(false);
}

// --- touches

void Matchable::OnTouchStarted() {
    if (!Owner()->IsActive()) return;
    Signals::Send(rules::SuggestedMoveSystem::MatchableTouchStarted);
    m_touchStarted = Time::Real();
    if (auto& matcher = FindMatchManager())
        matcher->StartTouchHighlight(this, Func<bool>(this, &Matchable::IsTouched), /*isTouch=*/true);
}

void Matchable::OnTouchEnded(bool stillOnObject) {
    // A tap is a release on the bubble before the highlight delay has passed. With a delay of 0.2
    // seconds, 0.15 is a tap and 0.3 a hold. This must be worked out before m_touchStarted is
    // reset below.
    bool isTap =
        stillOnObject && IsTouched() && Time::Real() - m_touchStarted < double(DelayBeforeHighlightWhenTouching);
    m_touchStarted = -1;
    Signals::Send(rules::SuggestedMoveSystem::MatchableTouchEnded);
    // The end signal has been sent by now, so it follows the start even for a hold or a chained
    // bubble.
    if (!isTap || m_isChained) return;

    auto& matcher = FindMatchManager();
    if (!matcher || matcher->TryMatch(this)) return;
    if (!matcher->TevikLevel() || !matcher->TevikLevel()->IsLevelRunning()) return;
    audio::Core::PostEvent("ui_invalid_tap");
    // Two routines at once would both write the shader time, and the older one would clear the
    // overlay early.
    StopNegativeHighlight();
    Signals::Send<contracts::HapticsSignals::MatchableNegativeHighlightStart>();
    m_negativeHighRoutine = StartRoutine(NegativeHighlight());
    if (auto feedback = Find<TouchFeedback>()) feedback->Refuse();
}

void Matchable::StopNegativeHighlight() { m_negativeHighRoutine.Stop(); }

Routine Matchable::NegativeHighlight() {
    UpdateMaterial(MatchableState::Negative);
    for (float time = 0; time < 1;) {
        co_await Frames(1);
        // Here time is a share of the duration, from 0 to 1: with a duration of 0.5 seconds, a
        // frame of 0.05 adds 0.1.
        time += Time::Delta() / NegativeHighlightDuration;
        if (m_negativeHighlight) m_negativeHighlight->Overrides().floats[ShaderTime] = time;
    }
    UpdateMaterial(MatchableState::Clear);
}

// --- highlights

void Matchable::PulseTouchHighlight() {
    if (auto& matcher = FindMatchManager()) matcher->PulseTouchHighlight(this);
}

Routine Matchable::HighlightRoutine(Func<bool> condition) {
    // The pulse plays to its end even if the condition fails early, and the loop goes on for as
    // long as the condition holds.
    for (float elapsed = 0; condition() || elapsed < m_highlightPulseDuration;) {
        elapsed += Time::Delta();
        // The clamp stops the wave after m_highlightWaveSpeed swells. With a duration of 1, a
        // speed of 2 and a scale of 1, the wave is 1 at 0.25 seconds and 0 at 0.5, and from 1
        // second on it stays 0. A speed of 1.5 would rest at the peak.
        float swells = Clamp01(elapsed / m_highlightPulseDuration) * m_highlightWaveSpeed;
        float wave = (1 - std::cos(2 * PI * swells)) * 0.5f * m_highlightWaveMaxScale;
        if (s_sharedHighlightMaterial)
            s_sharedHighlightMaterial->values.colors[ShaderWaveColor] = {wave, wave, wave, wave};
        co_await Frames(1);
    }
}

void Matchable::ShowHighlight(bool enable) {
    // The order shifts below are relative, so they must come in pairs. A second
    // ShowHighlight(true) while the renderer is on returns here; otherwise an order of 1 would go
    // to 6 and then 11, and come back just to 6.
    if (!m_highlightRenderer || m_highlightRenderer->IsEnabled() == enable) return;
    Spawnable::ShowHighlight(enable);
    constexpr int NEARER = 5;  // This draws it in front of the bubbles around it.
    for (auto& renderer : m_renderers) renderer->SetOrder(renderer->Order() + (enable ? NEARER : -NEARER));
    m_highlightRoutine.Stop();
    if (enable) m_highlightRoutine = StartRoutine(PulseOverlay());
}

Routine Matchable::PulseOverlay() {
    Color color = m_highlightRenderer->Tint();
    for (float time = 0; time < m_highlightPulseDuration; time += Time::Delta()) {
        // The alpha is a triangle: with a duration of 0.4 seconds it is 0 at the start, 0.5 at
        // 0.1, 1 at 0.2 and 0.5 at 0.3.
        m_highlightRenderer->SetTint(color.WithAlpha(1 - std::abs(2 * time / m_highlightPulseDuration - 1)));
        co_await Frames(1);
    }
    // This takes the draw order back as well. It also stops this same routine, so nothing may
    // follow it.
    ShowHighlight(false);
}

// The list is taken by value because the routine outlives its caller's variables. Bubbles are
// tested again at every step, since they may vanish during the waits.
static Routine HintWave(std::vector<Ref<Matchable>> matchables, float stepDelay, float holdTime) {
    for (auto& matchable : matchables) {
        if (matchable && matchable->Owner()->IsActive()) matchable->UpdateMaterial(MatchableState::Hint);
        co_await RealSeconds(stepDelay);
    }
    if (holdTime > 0) co_await RealSeconds(holdTime);
    for (auto& matchable : matchables)
        if (matchable && matchable->Owner()->IsActive()) matchable->UpdateMaterial(MatchableState::Clear);
}

// The wave runs on the given runner, so it does not depend on one of its bubbles staying alive.
void Matchable::PlayBoosterHintWave(const Ref<runtime::SceneBehaviour>& runner, std::vector<Ref<Matchable>> matchables,
                                    Vec2 center, float stepDelay, float holdTime) {
    // The distance function reads the owner of its arguments, so empty entries must go before the
    // sort.
    std::erase_if(matchables, [](auto& matchable) { return !matchable || !matchable->Owner()->IsActive(); });
    if (!runner || matchables.empty()) return;
    auto distance = [center](const Ref<Matchable>& matchable) {
        return (matchable->Owner()->Position() - center).LengthSquared();
    };
    // Squared distances give the same order without a root, and the stable sort keeps the given
    // order among equals.
    std::stable_sort(matchables.begin(), matchables.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
    runner->StartRoutine(HintWave(std::move(matchables), stepDelay > 0 ? stepDelay : 0.03f, holdTime));
}

// --- its end

void Matchable::OnBlast(const Ref<boosters::ParticleManager>& particleManager, ExplodedBy explodedBy) {
    // A chained bubble survives this blast and loses just its chain; onDestroyed and the manager's
    // Dispose wait for a later one.
    if (m_isChained) {
        m_isChained = false;
        m_chain->SetEnabled(false);
        m_magicChain->SetEnabled(false);
        if (particleManager && m_chainBreakParticle)
            particleManager->EmitParticles(m_chainBreakParticle, Owner()->Position(), 0);
        SetSelected(false);
        return;
    }
    auto& matcher = FindMatchManager();
    if (!matcher) return;
    // If this cause has no particles, those chosen by UpdateVisuals stay.
    if (auto particles = ParticlesOfDeathBy(explodedBy, GetParticleWrapper(m_index))) m_destroyParticle = particles;
    std::exchange(onDestroyed, {})();
    matcher->Dispose(this);
}

// Null means that there is nothing special for this cause. The switch has no default, so compilers
// can warn when a new ExplodedBy value is not handled.
Ref<ParticleSystem> Matchable::ParticlesOfDeathBy(ExplodedBy explodedBy,
                                                  const Ref<boosters::MatchableParticleWrapper>& colour) const {
    if (!colour) return nullptr;
    switch (explodedBy) {
        case ExplodedBy::None: return nullptr;
        case ExplodedBy::TNT: return colour->Tnt;
        case ExplodedBy::Gem: return colour->Gem;
        case ExplodedBy::Booster:
            return m_particleToUseOnDeathWithoutStreakByBooster == UseParticleOnDeath::Bubbly ? colour->Bubbly
                                                                                              : colour->MagicJuicy;
        case ExplodedBy::Hatchling: return colour->Hatchling;
        case ExplodedBy::FireSpirit: return colour->FireSpiritExplosion;
        case ExplodedBy::BoomClam: return colour->BoomClam;
        case ExplodedBy::MegaBomb: return colour->MegaBomb;
        case ExplodedBy::StreakBoosterBot: return colour->TovinStreakBot;
    }
    return nullptr;
}

void Matchable::EmitParticles(const Ref<boosters::ParticleManager>& particleManager) {
    if (particleManager && m_destroyParticle)
        particleManager->EmitParticles(m_destroyParticle, Owner()->Position(), m_destroyParticle->Settings().delay.max);
}

// A chained bubble takes two blasts, one for the chain and one for itself, so two targeters may
// claim it.
bool Matchable::AllowTargeting() { return Targeters().size() < (m_isChained ? 2u : 1u); }

std::vector<Ref<Entity>> Matchable::GetPrewarmedObjects() {
    auto wrapper = GetParticleWrapper(m_index);
    if (!wrapper || !wrapper->BoosterLine) return {};
    return {wrapper->BoosterLine->Owner()};
}

std::vector<Ref<ParticleSystem>> Matchable::GetPrewarmedParticles(int index, int extraIndex) {
    std::vector<Ref<ParticleSystem>> particles;
    for (auto& w : m_matchableParticleWrappers)
        if (w && w->Index == index)
            particles.insert(particles.end(), {w->MatchableBoosterMerge, w->TargetMatchableBoostMerge, w->Tnt, w->Gem,
                                               ParticlesOfDeathBy(ExplodedBy::Booster, w)});
    // A negative index asks for the bubble's own state. Otherwise extraIndex holds it: 0 is plain,
    // 1 chained, 2 magic and 3 both.
    bool isOwn = index < 0, isChained = isOwn ? m_isChained : extraIndex % 2 == 1;
    bool isMagic = isOwn ? m_isMagic : extraIndex > 1;
    if (isChained) particles.push_back(m_chainBreakParticle);
    particles.push_back(ListExt::At(isMagic ? m_magicParticles : m_particles, isOwn ? m_index : index));
    std::erase(particles, nullptr);
    return particles;
}

// --- flying in

void Matchable::AnimateFromPosition(Vec2 position, int newMatchIndex, bool isMagic) {
    // A negative index keeps the present look and ignores isMagic.
    if (newMatchIndex >= 0) {
        m_isMagic = isMagic;
        SetIndex(newMatchIndex);
    }
    auto& matcher = FindMatchManager();
    auto flyers = matcher && matcher->TevikLevel() ? matcher->TevikLevel()->IngameFlyerManagerRef() : nullptr;
    if (!flyers) return;
    rules::FlyerSettings flight{
        .target = Owner(),
        .startPosition = position,
        .flightPath = m_positionCurve ? m_positionCurve->CurrentValue() : Curve::Linear(0, 0, 1, 1),
        .duration = 0.25f,
        .allowFlip = false};
    // The bubble may be gone or reused by the time the flight ends. Its visuals are switched on
    // just if it is still in the same life, while the flyer is disposed of in both cases.
    flight.onEnd = [self = Ref(this), life = InThisLife(Owner()), flyers](Ref<Entity> flyer, Ref<Entity>) {
        if (life) self->m_visualsRoot->SetActive(true);
        flyers->DisposeAfterDelay(flyer, 0);
    };
    flyers->SpawnFlyer(m_flyerTemplate, flight, [self = Ref(this)](Ref<Entity> flyer, Ref<Entity>) {
        audio::Core::PostEvent("gameplay/magicmatchable_fly", flyer);
        self->m_visualsRoot->SetActive(false);
        // SetIndex ran before the flight, so the flyer wears the new icon.
        if (auto renderer = flyer->FindInChildren<SpriteRenderer>()) renderer->SetSprite(self->m_icon->GetSprite());
    });
}

bool Matchable::IsVisibleOnPlayArea(const Ref<LevelCamera>& camera) const {
    float bottom =
        camera->Data()->Dynamic ? camera->GetTargetDepthCameraBottom() : camera->GetCurrentWaypointLowestPos();
    // There is no upper limit: a bubble above the view counts as visible.
    return Owner()->Position().y > bottom;
}

// --- counting for goals

rules::CountResult Matchable::CountMatchables(const rules::ObjectScope& scope) {
    // Something not yet instantiated has no index of its own to read, so the checker's index
    // stands in.
    int index = scope.IsInstantiated() ? m_index : scope.CheckerMatchIndex;
    if (index != scope.TargetMatchIndex) return {};
    return {.MatchableFound = m_large ? LARGE_MATCHABLE_COUNTS_AS : 1};
}

ILevelGoal::OverrideCountResult Matchable::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // This looks at the record of the given level object, not at this bubble's m_index, and
    // reports Successful even when nothing is added.
    auto placed = data.LevelObject ? data.LevelObject->Find<Matchable>() : nullptr;
    if (placed && data.GoalTarget == level::GoalTarget::Matchable && data.Goal &&
        placed->Data().MatchableId == data.Goal->TargetId)
        ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(Matchable);
LEVEL_DATA_KIND(Matchable, MatchableData, MatchableDatas, 9, 9, 10);

}  // namespace game::objects
