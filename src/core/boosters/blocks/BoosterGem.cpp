/*
 * Runs a block whose health is worn down by matches and blasts, with an optional chain that a
 * blast must break first. Loading sets colour, chain and health, and later hits go through Damage,
 * which stores the new health and then updates animation, particles and sound. It can go off only
 * when it is unchained and its health is exactly 1, so a match that sets it off brings the health
 * to 1 before BoosterBlock takes over. The index is the colour and selects skin and particles.
 */
#include "core/boosters/blocks/BoosterGem.h"

#include "audio/Core.h"
#include "core/boosters/BoosterBlock.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/GoalElement.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/SpriteRenderer.h"
#include "foundation/records/enums/AudioEnums.h"
#include "framework/data/ListExt.h"

namespace game::boosters {

using level::BoosterGemData;
using records::AudioGameplayTrigger;
using Animation = objects::SkeletalAnimator::Animation;

void BoosterGem::Describe(Fields& f) {
    BoosterBlock::Describe(f);
    f("m_chainSprite", m_chainSprite)("m_chainBreakParticle", m_chainBreakParticle)("m_animator", m_animator);
    f("m_colorDamageParticles", m_colorDamageParticles)("m_colorPerfectMatchParticles", m_colorPerfectMatchParticles);
    f("m_animationSkinNames", m_animationSkinNames)("m_chained", m_chained);
}

void BoosterGem::OnEnabled() {
    BoosterBlock::OnEnabled();
    UpdateVisuals();
    UpdateAnimation();
}

// --- Loading

void BoosterGem::Apply(const BoosterGemData& data) {
    m_chained = data.Chained;
    SetIndex(data.Index);
}

void BoosterGem::SaveTo(BoosterGemData& data) const {
    data.Chained = m_chained;
    data.Index = Index();
}

void BoosterGem::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    // A negative index asks for a random colour. It must be drawn before UpdateVisuals, which
    // picks the skin by the index.
    if (Index() < 0) SetIndex(rules::SpawnDefinitions::GetRandomMatchableColor(level));
    // The level data holds no health, so a loaded gem starts whole.
    m_health = FULL_HEALTH;
    ClearTargeters();
    UpdateVisuals();
    UpdateAnimation();
    BoosterBlock::LevelDataLoaded(level);
}

// --- Its look

Ref<game::Renderer> BoosterGem::Renderer() { return m_animator->Animator(); }

void BoosterGem::UpdateVisuals() {
    if (m_chainSprite) m_chainSprite->SetEnabled(m_chained);
    // An empty name leaves the present skin in place.
    if (auto skin = data::ListExt::At(m_animationSkinNames, Index()); !skin.empty()) m_animator->SetSkin(skin);
}

void BoosterGem::UpdateAnimation() {
    if (IsExploding()) return;
    // The animation names are built from the health. At 3 they are "3hp", "3hp_idleactivity" and
    // "3hp_spawn", at 2 they are "2hp", "2hp_idleactivity" and "2hp_damaged".
    auto idle = std::to_string(m_health) + "hp";
    m_animator->ClearStack();
    m_animator->PushAnimation(Animation(idle, /*loop=*/true, 1, {{idle + "_idleactivity", /*loop=*/false, 0.2f}}), 0,
                              /*clearTracks=*/false);
    m_animator->SetAnimation(idle + (m_health == FULL_HEALTH ? "_spawn" : "_damaged"), 0, /*clearTracks=*/true);
}

std::vector<Ref<ParticleSystem>> BoosterGem::GetPrewarmedParticles(int, int) {
    // This is a copy, so appending to it does not make the member list grow with each call.
    auto particles = m_colorDamageParticles;
    particles.insert(particles.end(), m_colorPerfectMatchParticles.begin(), m_colorPerfectMatchParticles.end());
    return particles;
}

void BoosterGem::PostAudio(AudioGameplayTrigger trigger, const std::string& key) {
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, trigger, key);
}

// --- Hits

void BoosterGem::Damage(int healthLeft, bool byOwnColor) {
    // The health is stored first because UpdateAnimation builds its names from it.
    m_health = healthLeft;
    UpdateAnimation();
    auto& particles = byOwnColor ? m_colorPerfectMatchParticles : m_colorDamageParticles;
    // The remainder lets a short list serve more colours: index 5 in a list of 4 takes entry 1. A
    // negative index would turn into a huge number in the cast, so it is kept out.
    if (!particles.empty() && Index() >= 0)
        EmitParticles(particles[static_cast<std::size_t>(Index()) % particles.size()]);
    if (byOwnColor) PostAudio(AudioGameplayTrigger::Custom, "match");
    PostAudio(AudioGameplayTrigger::Damaged);
}

void BoosterGem::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    if (m_chained) return;
    // A match of its own colour sets it off at any health, another colour only at 1. From 3, two
    // foreign matches leave 2 and then 1, and the third sets it off.
    bool isOwnColor = data.MatchIndex == Index(), goesOff = isOwnColor || m_health < 2;
    Damage(goesOff ? 1 : m_health - 1, isOwnColor);
    // The base is given FIRST_TNT_MATCHED in place of the colour that was matched. Damage has to
    // come before this, since CanBeActivated refuses any health but 1.
    if (goesOff) BoosterBlock::OnMatchInNeighbor({FIRST_TNT_MATCHED, data.TimeKey, data.TouchPosition});
}

void BoosterGem::OnBlast(const OnBlastData& data) {
    if (data.Booster == Ref(this)) return;
    SetSelected(false);
    // The exchange tests and removes the chain in one step. The blast that breaks it costs no
    // health.
    if (std::exchange(m_chained, false)) {
        EmitParticles(m_chainBreakParticle);
        UpdateVisuals();
    } else if (m_health > 1) {
        // A blast takes one point but never the last, so at health 1 it changes nothing here.
        Damage(m_health - 1, /*byOwnColor=*/false);
    }
}

// --- Going off

bool BoosterGem::DelayActivation() {
    // A chained gem is refused before the fuse sound and the waiting animation start.
    if (m_chained) return false;
    BoosterBlock::DelayActivation();
    audio::Core::PostEvent("gameplay/gem_fuse_loop");
    m_animator->ClearStack();
    m_animator->SetAnimation(Animation("WaitingExploding", /*loop=*/true), 0, /*clearTracks=*/false);
    return true;
}

bool BoosterGem::Activate(bool initial, Action<> callback) {
    // The test comes first so that a refused activation leaves the current animation running.
    if (!CanBeActivated()) return false;
    m_animator->ClearStack();
    m_animator->SetAnimation(Animation("Explodes"), 0, /*clearTracks=*/false);
    return BoosterBlock::Activate(initial, std::move(callback));
}

void BoosterGem::CleanUp() {
    if (!Activated() && !IsExploding()) {
        // Setting the flag before the report marks a gem that is removed without going off as
        // spent.
        m_activated = true;
        TellDestroyed();
    } else if (IsExploding() && Level() && Level()->IsLevelRunning()) {
        // A gem that is removed in mid-explosion takes itself out of the manager's queue while the
        // level still runs.
        m_boosterManager->RemoveActivatedBoosterFromQueue(this);
    }
}

objects::ILevelGoal::OverrideCountResult BoosterGem::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    bool isTarget = data.LevelObject && objects::Destroyable::CheckOverrideCountGuidValidity(data, Level());
    auto gem = isTarget ? data.LevelObject->Find<BoosterGem>() : nullptr;
    // A negative TargetId counts gems of every colour. Anything that is not a gem adds nothing,
    // yet the result is still Successful.
    if (gem && (data.Goal->TargetId < 0 || data.Goal->TargetId == gem->Index())) ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(BoosterGem);
LEVEL_DATA_KIND(BoosterGem, BoosterGemData, BoosterGemDatas, 17, 18, 19);

}  // namespace game::boosters
