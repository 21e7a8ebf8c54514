/*
 * Lets a bar of jelly segments take part in the chain reactions of jellies. A segment that is hit
 * by a match or a chain stores the time key of the reaction before it reports the hit. The bar
 * remembers the first such segment and lets its whole active length pass the key on to the
 * neighbours. When the bar breaks, the pieces and shorter bars receive the same key, which marks
 * them as part of that reaction.
 */
#include "core/mechanics/krindle/KrindleJelly.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/jelly/Jelly.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/tween/Tween.h"

namespace game::mechanics {

// --- Segments

void SubJellyKrindle::OnAwake() {
    SubKrindle::OnAwake();
    Reaction()->OnTakeDamageDelayed.Add(this, &SubJellyKrindle::OnChainHit);
}

void SubJellyKrindle::Reset() {
    SubKrindle::Reset();
    // A key of 0 means that no jelly has hit this segment yet, and OnChainHit() depends on it.
    LastKey = 0;
    HitByJelly = false;
    if (!Visuals()) return;
    // A running tween would go on changing the scale, so it is stopped before the scale is set
    // back.
    Tween::KillAll(Visuals()->Owner());
    Visuals()->Owner()->SetLocalScale(1);
}

void SubJellyKrindle::OnBlast(const OnBlastData& data) {
    SubKrindle::OnBlast(data);
    // A blast is no jelly hit, so it leaves no mark for a later touch to pass on.
    HitByJelly = false;
}

void SubJellyKrindle::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    if (MatchIndex() >= 0) {
        if (data.MatchIndex != MatchIndex()) return;
        // The flag and the key must be set before Triggered(), because TagForSplit() reads both.
        HitByJelly = true;
        LastKey = data.TimeKey;
        Triggered();
    }
    SubKrindle::OnMatchInNeighbor(data);
}

void SubJellyKrindle::OnChainHit(const JellyReactionComponent::OnTakeDamageDelayedData& hit) {
    // Only the first reaction counts for a segment, and later keys are ignored.
    if (LastKey != 0) return;
    HitByJelly = true;
    LastKey = hit.TimeKey;
    auto bar = ParentKrindle.As<KrindleJelly>();
    // The segment keeps the key even when the bar already knows it, but then it neither moves nor
    // breaks.
    if (!bar || bar->ContainsJellyTimeKey(hit.TimeKey)) return;
    auto source = hit.DamageDealtBy ? hit.DamageDealtBy->Find<SubJellyKrindle>() : nullptr;
    // The bar is told only about hits from another bar. Its own segments also notify each other,
    // and those hits must not count as coming from outside.
    if (source && source->ParentKrindle != ParentKrindle) bar->OnSubKrindleJellyNotified(hit.TimeKey);
    Animate();
    Triggered();
}

void SubJellyKrindle::NotifyNeighbours(double timeKey, int matchIndex) {
    Reaction()->NotifyNeighbors(timeKey, matchIndex);
    Animate();
}

void SubJellyKrindle::Animate() {
    constexpr float SECONDS = 0.2f;
    if (!Visuals()) return;
    auto picture = Visuals()->Owner();
    // An older pop is stopped first, so that two of them don't pull at the same scale. The new one
    // takes 0.4 seconds in all.
    Tween::KillAll(picture);
    auto pop = TweenSequence::Make(picture);
    pop->Append(ScaleTo(picture, 1.5f, SECONDS)->SetEase(Ease::Linear));
    pop->Append(ScaleTo(picture, 1.0f, SECONDS)->SetEase(Ease::Linear));
}

// --- The bar

void KrindleJelly::Describe(Fields& f) {
    KrindleBlock::Describe(f);
    f("m_colorHp1s", m_colorHp1s)("m_colorHp2s", m_colorHp2s)("m_colorHp3s", m_colorHp3s);
    f("m_outlineGaps", m_outlineGaps)("m_twinkleParticles", m_twinkleParticles)("m_gapColors", m_gapColors);
    f("m_gapSprites", m_gapSprites)("m_gaps", m_gaps);
}

void KrindleJelly::OnEnabled() {
    KrindleBlock::OnEnabled();
    // The first hit segment is kept through the break for the new objects, so it is forgotten only
    // when the bar is used again.
    m_subJellyKrindleAffected = nullptr;
    m_timeKeys.clear();
}

void KrindleJelly::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    KrindleBlock::LevelDataLoaded(level);
    m_jellyHealth = static_cast<int>(std::clamp<uint32_t>(Data().ExtraData, 1, Jelly::EDITOR_MAX_HEALTH));
    // The twinkle marks bars whose jellies have more than one health.
    for (auto& twinkle : m_twinkleParticles) twinkle->Owner()->SetActive(m_jellyHealth > 1);
    UpdateJellyVisual();
}

void KrindleJelly::SetMatchIndex(int index) {
    Destroyable::SetMatchIndex(index);
    // The sprites depend on the colour as well as on the jelly health, so a change of either one
    // redraws the bar.
    UpdateJellyVisual();
}

void KrindleJelly::UpdateJellyVisual() {
    auto sprite = OfColor(m_jellyHealth == 3   ? m_colorHp3s
                          : m_jellyHealth == 2 ? m_colorHp2s
                                               : m_colorHp1s,
                          MatchIndex());
    // Without a sprite for this colour the bar keeps its present look, gaps included.
    if (!sprite) return;
    // Inactive segments are painted too, so they look right if the bar grows.
    for (auto& segment : GetSubKrindles()) segment->Visuals()->SetSprite(sprite);
    for (auto& gap : m_gaps) gap->SetSprite(OfColor(m_gapSprites, MatchIndex()));
    if (m_gapColors.empty()) return;
    // The tints repeat when there are more colours than tints: with five tints, colour 7 takes the
    // one at index 2.
    for (auto& gap : m_outlineGaps)
        gap->SetTint(m_gapColors[static_cast<std::size_t>(MatchIndex()) % m_gapColors.size()]);
}

// The keys are compared exactly, so a key must be passed on unchanged.
bool KrindleJelly::ContainsJellyTimeKey(double timeKey) const { return std::ranges::count(m_timeKeys, timeKey) > 0; }

void KrindleJelly::TagForSplit(const Ref<SubKrindle>& segment) {
    KrindleBlock::TagForSplit(segment);
    auto hit = segment.As<SubJellyKrindle>();
    // Only the first jelly hit spreads the reaction. Later hits, and blasts without a jelly hit,
    // still mark their segment for the break above.
    if (m_subJellyKrindleAffected || !hit || !hit->HitByJelly) return;
    // This is set before the neighbours are notified, so a hit that comes back during the loop
    // does not start it again.
    m_subJellyKrindleAffected = hit;
    // The reaction leaves from the whole bar and not just from the segment that was hit. Each
    // segment has to be a SubJellyKrindle, as the cast is not checked.
    for (auto& each : GetActiveSubKrindles()) each.As<SubJellyKrindle>()->NotifyNeighbours(hit->LastKey, MatchIndex());
}

void KrindleJelly::OnPieceSpawn(const Ref<Entity>& piece) {
    auto jelly = piece->Find<Jelly>();
    if (!jelly) return;
    // A bar without a colour leaves the piece with its own colour and health.
    if (MatchIndex() >= 0) jelly->Become(MatchIndex(), m_jellyHealth);
    jelly->PlayInstaPopParticles();
    // The piece appears next to the jellies that are reacting, so it is given their key.
    if (m_subJellyKrindleAffected) jelly->Reaction()->AddTimeKey(m_subJellyKrindleAffected->LastKey);
}

void KrindleJelly::OnKrindleSpawn(const Ref<KrindleBlock>& bar) {
    if (!m_subJellyKrindleAffected) return;
    // The new bar has loaded its data by now, so its active segments can be marked one by one.
    for (auto& each : bar->GetActiveSubKrindles()) {
        auto segment = each.As<SubJellyKrindle>();
        segment->Reaction()->AddTimeKey(m_subJellyKrindleAffected->LastKey);
        segment->Animate();
    }
}

objects::ILevelGoal::OverrideCountResult KrindleJelly::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // A goal for another colour counts neither the bar nor its pieces.
    return GoalAcceptsColor(data, MatchIndex()) ? KrindleBlock::OnOverrideCount(data, totalFound)
                                                : OverrideCountResult::Successful;
}

COMPONENT(SubJellyKrindle);
COMPONENT(KrindleJelly);

}  // namespace game::mechanics
