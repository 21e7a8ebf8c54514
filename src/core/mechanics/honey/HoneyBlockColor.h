// HoneyBlockColor is a honey block with a colour. It breaks at once beside a match of that colour and starts a chain.
#pragma once
#include "core/mechanics/honey/HoneyBlock.h"
#include "core/mechanics/jelly/JellyLike.h"
#include "engine/Forward.h"
#include "engine/scene/Assets.h"

namespace game::mechanics {

struct HoneyBlockColorVisualData {
    Ref<Sprite> HoneyBlockSprite, OverlayAdditive, OverlayFrame, Hp2, Hp3, MatchSymbolHp1, MatchSymbolHp2;
    Ref<ParticleSystem> Hp2DamageParticleSystem, Hp3DamageParticleSystem, OnDestroyParticleSystem;
    void Describe(Fields& f);
};

class HoneyBlockColorVisualDatas : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    const HoneyBlockColorVisualData& Of(int color) const;  // An unknown colour gives red.

private:
    std::array<HoneyBlockColorVisualData, 6> m_byColor;
};

class HoneyBlockColor : public JellyLike<HoneyBlock> {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void SetMatchIndex(int index) override;

protected:
    void OnChainHit(const ChainHit& hit) override;

private:
    Routine Pulse();

    Ref<HoneyBlockColorVisualDatas> m_colorVisualDatas;
    Ref<SpriteRenderer> m_overlayAdditive, m_overlayFrame, m_starSpriteRenderer;
    RoutineHandle m_jellyAnimRoutine;
};

}  // namespace game::mechanics
