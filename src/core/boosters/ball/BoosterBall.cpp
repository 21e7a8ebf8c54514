/*
 * Sets up a booster bird and works out its look and the size of its blast. Two values steer much
 * of it: the blast flags choose the animator, the particles and the size formula, and the level
 * picks the entry in the lists. Init() clears what an earlier use left, hands the flags and match
 * amount to the base class, and announces the bird with sound and particles.
 * UpdateVisualsFirstTime() waits for the animator before UpdateSprite() starts an animation. A
 * super bomb is prepared by two separate calls, one for its particles and one for its size.
 */
#include "core/boosters/ball/BoosterBall.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBallEmotionAnimator.h"
#include "core/boosters/ball/BoosterBallParticleAnimator.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "framework/data/ListExt.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/ParameterViews.h"

namespace game::boosters {

using objects::BoosterAnimator;
using records::BirdType;
using records::BlastFlag;
using records::BoosterActionType;
using records::BoosterFormType;

void BoosterParticles::Describe(Fields& f) { f("type", type)("particles", particles); }

void BoosterBall::Describe(Fields& f) {
    Booster::Describe(f);
    f("animations", m_animations)("particles", m_particles)("m_spellBooster", m_spellBooster)("m_canMerge", m_canMerge);
    f("m_touchableObject", m_touchableObject)("m_appearParticles", m_appearParticles);
    f("m_baseCollider", m_ownBaseCollider)("m_triggerCollider", m_ownTriggerCollider);
}

// --- life

void BoosterBall::OnAwake() {
    Booster::OnAwake();
    m_boosterBallParticleAnimator = New<BoosterBallParticleAnimator>();
    // A touchable object that is already set wins over the search. With neither, no handler is
    // added and the ball does not answer to taps.
    if (!m_touchableObject) m_touchableObject = Find<objects::TouchableObject>();
    if (m_touchableObject) {
        m_touchableObject->OnTouchStarted.Add(this, &BoosterBall::OnTouchStarted);
        m_touchableObject->OnTouchEnded.Add(this, &BoosterBall::OnTouchEnded);
    }
    // These come after Booster::OnAwake(), so they override colliders that it may have stored.
    if (m_ownTriggerCollider) m_triggerCollider = m_ownTriggerCollider;
    if (m_ownBaseCollider) m_baseCollider = m_ownBaseCollider;
}

// A ball can come back from SceneObjectPool, so marks of its last use are cleared. The negative
// start time also makes a leftover highlight loop quit.
void BoosterBall::OnEnabled() {
    Booster::OnEnabled();
    m_isMerging = m_manuallyTriggered = false;
    m_touchStarted = -1;
    m_mergeQueue.clear();
}

int BoosterBall::Init(BlastFlag blastFlags, int matchAmount, const Ref<BoosterExplosion>& explosion,
                      records::BoosterFormType createType) {
    m_explosionTargetAmountCheckCount = 0;
    m_isMerging = false;
    // This line and the next undo SetupSuperBomb(float), so that call must follow Init() to have a
    // lasting effect.
    m_canBeDoubleBooster = true;
    m_sizeModifier = 1;
    ResetAllAnimators();
    int level = Booster::Init(blastFlags, matchAmount, explosion, createType);
    ShowAppearance();
    auto circle = m_triggerCollider.As<CircleCollider>();
    // A radius of 0 or less, or a collider that is no circle, leaves the trigger as it is.
    if (auto* parameters = Parameters(); circle && parameters && parameters->boosterTriggerRadius > 0)
        circle->SetRadius(parameters->boosterTriggerRadius);
    return level;
}

void BoosterBall::SetupBoosterLevel(int matchAmount) {
    Booster::SetupBoosterLevel(matchAmount);
    ForceBigSizeIfNeeded();
}

void BoosterBall::OnExitPortal() { UpdateSize(); }

// The particles given to SetupSuperBomb() are the mark of a super bomb; the size modifier alone
// does not make one.
bool BoosterBall::IsSuperBomb() const {
    return m_canMerge && !m_superParticles.empty() && BlastFlags() == BlastFlag::Circle;
}

bool BoosterBall::IsDoubleBooster() const {
    return !m_spellBooster && m_canBeDoubleBooster && BlastFlags() == BlastFlag::Circle;
}

void BoosterBall::SetupSuperBomb(std::vector<Ref<ParticleSystem>> particles) {
    m_superParticles = std::move(particles);
}

// The ball counts as exploding from here on: AttemptMergeWithBooster() does not fuse it,
// OnTouchEnded() ignores taps, and UpdateSprite() starts no animation for its creation.
void BoosterBall::SetupSuperBomb(float sizeModifier) {
    m_canBeDoubleBooster = false;
    m_isExploding = true;
    m_sizeModifier = sizeModifier;
}

int BoosterBall::GetMatchAmount() const {
    return parameters::GameParametersBase::ConvertBoosterSizeToMatchSize(m_boosterLevel);
}

// --- its look

BirdType BoosterBall::GetBirdType() { return static_cast<BirdType>(BirdOf(BlastFlags())); }

// The result is the index in m_animations: 2 for Circle, 1 for FourWay, and 0 for the rest, a ball
// without flags included.
static std::size_t LookOf(const BoosterBall& ball) {
    return ball.HasFlags(BlastFlag::Circle) ? 2 : ball.HasFlags(BlastFlag::FourWay) ? 1 : 0;
}

// A Circle needs a third animation: with two entries the test 2 < 2 fails, an error is logged and
// the caller gets null.
Ref<BoosterAnimator> BoosterBall::GetActiveAnimator() {
    if (LookOf(*this) < m_animations.size()) return m_animations[LookOf(*this)];
    LogError("BoosterBall without animations");
    return nullptr;
}

Ref<game::Renderer> BoosterBall::Renderer() {
    auto animator = GetActiveAnimator();
    return animator ? animator->Renderer() : nullptr;
}

void BoosterBall::ShowActiveAnimator() {
    for (std::size_t i = 0; i < m_animations.size(); ++i) m_animations[i]->Owner()->SetActive(i == LookOf(*this));
    // The active animator changes when birds fuse, so the emotions are tied to the present one
    // each time.
    auto emotions = Find<BoosterBallEmotionAnimator>();
    auto level = m_boosterManager ? m_boosterManager->Level() : nullptr;
    if (emotions && level) emotions->Setup(GetActiveAnimator(), level->CoreManagerRef());
}

Routine BoosterBall::UpdateVisualsFirstTime(bool frozen) {
    UpdateSize();
    UpdateParticles();
    if (!m_spellBooster) ShowActiveAnimator();
    // The empty list is tested first, since GetActiveAnimator() would log an error for it.
    auto animator = m_animations.empty() ? nullptr : GetActiveAnimator();
    while (animator && !animator->HasInitialized()) co_await Frames(1);
    UpdateSprite(/*firstTime=*/true, frozen);
}

void BoosterBall::UpdateSprite(bool firstTime, bool frozen) {
    if (m_spellBooster) return;  // It has its own look.
    ShowActiveAnimator();
    auto animator = GetActiveAnimator();
    if (!animator) return;
    // This stands before the return below, so a super bomb gets its look even while it is
    // exploding.
    if (IsSuperBomb()) animator->SetupSuperBomb();
    if (m_isExploding || m_activated) return;  // It already trembles or attacks.
    if (firstTime && m_boosterFormType == BoosterFormType::PreLevel)
        animator->PreLevelBooster();
    else if (firstTime && m_boosterFormType == BoosterFormType::WinStreak)
        animator->Streak();
    else
        animator->Created(frozen);
}

void BoosterBall::ShowAppearance() {
    PlayBoosterAudio(BoosterActionType::Appear, AppearDelay(m_boosterFormType));
    auto level = m_boosterManager ? m_boosterManager->Level() : nullptr;
    if (level && level->ParticleManagerRef())
        level->ParticleManagerRef()->EmitParticles(m_appearParticles, Owner()->Position(), 0);
}

// Entries are found by type, not by place, and the flags must be equal as a whole. A level beyond
// the list takes its last entry: level 2 with two entries gives index 1. With no list the former
// particles stay.
void BoosterBall::UpdateParticles() {
    const std::vector<Ref<ParticleSystem>>* byLevel = IsSuperBomb() ? &m_superParticles : nullptr;
    for (auto& entry : m_particles)
        if (!byLevel && entry.type == BlastFlags()) byLevel = &entry.particles;
    if (byLevel && !byLevel->empty())
        SetParticles((*byLevel)[std::min(static_cast<std::size_t>(m_boosterLevel), byLevel->size() - 1)]);
}

void BoosterBall::ResetAllAnimators() {
    for (auto& animator : m_animations) animator->ResetAnimations();
    ShowHighlight(false);
}

void BoosterBall::SkeletalResetImmediate() {
    auto puppet = Find<Puppet>();
    if (!puppet) return;
    puppet->ClearTracks();
    puppet->Rest();
    puppet->Step(0);
}

void BoosterBall::PlayMergeAnimation() {
    if (!m_animations.empty()) GetActiveAnimator()->Merge();
}

void BoosterBall::SetLayer(const std::string& layerName) {
    for (auto& animator : m_animations) animator->Owner()->SetLayer(Layers::Find(layerName), /*children=*/true);
}

void BoosterBall::TweenScaleFrom(float scale, float duration) {
    // Both colliders are needed, since the tween on m_baseCollider is what clears m_isMerging
    // again. Until then taps are ignored.
    if (!m_triggerCollider || !m_baseCollider) return;
    m_isMerging = true;
    for (auto& collider : {m_triggerCollider, m_baseCollider}) {
        auto growth = ScaleTo(collider->Owner(), 1, duration);
        growth->SetFrom({scale, scale})->SetEase(Ease::InQuint);
        if (collider == m_baseCollider) growth->OnComplete([self = Ref(this)] { self->m_isMerging = false; });
    }
}

// --- the size of its blast

float BoosterBall::GetBoosterSize(BlastFlag forFlag) {
    return m_canMerge ? GetStandardBirdBoosterSize(forFlag) : GetTovinBotBoosterSize(forFlag);
}

float BoosterBall::GetStandardBirdBoosterSize(BlastFlag forFlag) {
    auto level = static_cast<std::size_t>(Clamp(m_boosterLevel, 0, MaxBoosterLevel));
    // The modifier works on the result of max, so it scales the minimum too. Level 1 with the
    // defaults and no bonus gives 0.6 + 1.2 = 1.8, and a modifier of 1.5 makes it 2.7.
    if (forFlag == BlastFlag::Circle)
        return m_sizeModifier * std::max(MinimumBoosterBombValue, GetAdditionalBombRadius() + BaseBoosterBombSize());
    // None is ruled out by itself, because an empty set lies within FourWay. At level 0 a bonus of
    // -0.1 would give 0.35, which is raised to 0.45.
    if (forFlag != BlastFlag::None && Has(BlastFlag::FourWay, forFlag))
        return std::max(MinimumBoosterWidthValue[level], GetAdditionalBoosterWidth() + BaseBoosterThickness());
    LogError("Unexpected blast flag: " + ToString(BlastFlags()) + " for booster " + Owner()->Name());
    return Booster::GetBoosterSize(forFlag);
}

float BoosterBall::GetTovinBotBoosterSize(BlastFlag forFlag) {
    auto& settings = m_winStreakVersion2SettingProvider;
    if (!settings) return Booster::GetBoosterSize(forFlag);
    if (forFlag == BlastFlag::Horizontal || forFlag == BlastFlag::Vertical) return settings->BeamThickness();
    return forFlag == BlastFlag::Circle ? settings->GuskExplosionSize() : 0;
}

float BoosterBall::GetAdditionalBoosterWidth() {
    if (!m_boosterManager) return 0;
    // Cheats replace only the dynamic bonus; the amount for the level remains.
    bool isCheated = m_cheats && m_cheats->OverridesEnabled;
    return data::ListExt::At(AdditionalBoosterThicknesses(), m_boosterLevel) +
           (isCheated ? m_cheats->BoosterSizeModifier : m_boosterManager->DynamicBonusWidth());
}

float BoosterBall::GetAdditionalBombRadius() {
    // A cheated size is taken whole, without this share. A dynamic bonus of 0.5 adds 0.3.
    constexpr float SHARE = 0.6f;  // A share of the bonus for discs.
    if (!m_boosterManager) return 0;
    bool isCheated = m_cheats && m_cheats->OverridesEnabled;
    return data::ListExt::At(AdditionalBoosterBombSizes(), m_boosterLevel) +
           (isCheated ? m_cheats->GuskSizeModifier : m_boosterManager->DynamicBonusBombSize() * SHARE);
}

float BoosterBall::BaseBoosterThickness() const {
    auto* parameters = Parameters();
    return parameters ? parameters->boosterBeamThicknessBase : 0.45f;
}

float BoosterBall::BaseBoosterBombSize() const {
    auto* parameters = Parameters();
    return parameters ? parameters->boosterGuskSizeBase : 1.2f;
}

// A list from the parameters replaces the default as a whole, and an empty one counts as not set.
std::vector<float> BoosterBall::AdditionalBoosterThicknesses() const {
    auto* parameters = Parameters();
    if (parameters && !parameters->AddedThicknessByBoosterSize.empty()) return parameters->AddedThicknessByBoosterSize;
    return {0, 0.27f, 0.45f};
}

std::vector<float> BoosterBall::AdditionalBoosterBombSizes() const {
    auto* parameters = Parameters();
    if (parameters && !parameters->AddedRadiusByBoosterGuskSize.empty())
        return parameters->AddedRadiusByBoosterGuskSize;
    return {0, 0.6f, 1.2f};
}

bool BoosterBall::ForceMediumBombsIntoBigBombs() const {
    auto* parameters = Parameters();
    return !parameters || !parameters->boosterGuskMediumSizeSupport;
}

// Flags and level must both be set before this call, as it depends on both. For a Circle level 1
// becomes 2, while 0 and 2 stay.
void BoosterBall::ForceBigSizeIfNeeded() {
    if (HasFlags(BlastFlag::Circle) && m_boosterLevel == 1 && ForceMediumBombsIntoBigBombs()) m_boosterLevel = 2;
}

COMPONENT(BoosterBall);

}  // namespace game::boosters
