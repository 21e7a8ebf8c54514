// KrindleJelly is a bar of jelly. Only its own colour breaks it, it passes on chain reactions, and its pieces are
// jellies.
#pragma once
#include "core/mechanics/jelly/JellyReactionComponent.h"
#include "core/mechanics/krindle/KrindleBlock.h"
#include "engine/Forward.h"

namespace game::mechanics {

class SubJellyKrindle : public SubKrindle, public JellyReactionComponent::IJellyReactable {
public:
    void OnAwake() override;
    void Reset() override;
    void OnBlast(const OnBlastData& data) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;

    bool Destroyed() const override { return !ParentKrindle || ParentKrindle->Destroyed(); }

    int MatchIndex() const override { return ParentKrindle ? ParentKrindle->MatchIndex() : -1; }

    int CurrentHealth() const override { return ParentKrindle ? ParentKrindle->CurrentHealth() : 0; }

    Ref<JellyReactionComponent> Reaction() const { return Find<JellyReactionComponent>(); }

    void NotifyNeighbours(double timeKey, int matchIndex);
    void Animate();

    double LastKey = 0;  // It is 0 until the segment is hit by its colour.
    bool HitByJelly = false;

private:
    void OnChainHit(const JellyReactionComponent::OnTakeDamageDelayedData& hit);
};

class KrindleJelly : public KrindleBlock, public objects::IColor {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    void SetMatchIndex(int index) override;

    int GetMatchIndex() override { return MatchIndex(); }

    bool ContainsJellyTimeKey(double timeKey) const;

    void OnSubKrindleJellyNotified(double timeKey) { m_timeKeys.push_back(timeKey); }

protected:
    void TagForSplit(const Ref<SubKrindle>& segment) override;
    void OnPieceSpawn(const Ref<Entity>& piece) override;
    void OnKrindleSpawn(const Ref<KrindleBlock>& bar) override;

private:
    void UpdateJellyVisual();

    int m_jellyHealth = 1;
    // These lists are indexed by colour.
    std::vector<Ref<Sprite>> m_colorHp1s, m_colorHp2s, m_colorHp3s, m_gapSprites;
    std::vector<Color> m_gapColors;

    std::vector<Ref<SpriteRenderer>> m_gaps, m_outlineGaps;
    std::vector<Ref<ParticleSystem>> m_twinkleParticles;
    Ref<SubJellyKrindle> m_subJellyKrindleAffected;  // The bar passes on the time key of this segment.
    std::vector<double> m_timeKeys;                  // These chains came from other bars.
};

}  // namespace game::mechanics
