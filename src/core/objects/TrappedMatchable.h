// TrappedMatchable: a block with a bubble inside, which any match beside it sets free.
#pragma once
#include "core/objects/Destroyable.h"

namespace game::objects {

class TrappedMatchable : public Destroyable, public IColor, public rules::IMatchableSpawnerCountProvider {
public:
    void Describe(Fields& f) override;

    Ref<Entity> SeparableVisuals() override { return m_visualsRoot; }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SetLevel(const Ref<level::TevikLevel>& level) override;  // It shows this level's bubbles.
    void UpdateVisuals() override;
    void CleanUp() override;
    void DestroySelf() override;

    void SetMatchIndex(int index) override;

    int GetMatchIndex() override { return m_matchIndex; }

    void SpawnMatchable();
    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override;

protected:
    void RegisterComponentTypes() override;

private:
    Ref<SpriteRenderer> m_matchableRenderer;
    Ref<Entity> m_visualsRoot;
};

}  // namespace game::objects
