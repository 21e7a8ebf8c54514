// A PaintSpinner gives bubbles its colour, and a MagicSpinner makes them magic.
#pragma once
#include <string>
#include <vector>

#include "core/mechanics/paint/PaintObjectBase.h"
#include "core/rules/safeguard/Counting.h"

namespace game::mechanics {

class PaintSpinner : public PaintObjectBase, public rules::IMatchableSpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    void SaveTo(level::PaintObjectData& data) const override;

    int GetColor() const { return MatchIndex; }

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    // Counts how many bubbles of the scope's target colour this spinner can make.
    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override;

    int MatchIndex = 0;  // Below 0, each activation draws one of the level's colours.

protected:
    void Apply(const level::PaintObjectData& data) override;
    bool IsEnabledBy(const parameters::GameParametersBase& parameters) const override;
    void UpdateVisuals() override;
    void CreateFlyers(int amount) override;

private:
    // Leaves MatchIndex alone, so a spinner below 0 draws afresh at its next activation.
    int DrawColor() const;

    // These three lists are indexed by colour. The number of skin names decides which colours
    // exist, so a new colour needs its skin here and its entries in the other two lists.
    std::vector<std::string> m_indexSkinNames;
    std::vector<Ref<Sprite>> m_indexFlySprites;
    std::vector<Color> m_indexFlyColors;
};

class MagicSpinner : public PaintObjectBase, public objects::ICriticalCameraObject {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    // The answer does not depend on the state, so an inactive spinner still counts.
    bool IsCriticalForCamera() override { return true; }

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

protected:
    bool IsEnabledBy(const parameters::GameParametersBase& parameters) const override;
    void OnLevelComplete() override;
    void AdvanceState() override;
    Routine WaitToDie() override;
    void CreateFlyers(int amount) override;

private:
    // Must run after each change of state, as the effects do not follow the state by themselves.
    void ShowParticlesOfState();

    // At most one of these is active at a time, and both may be unset.
    Ref<Entity> m_idleParticles, m_activatedParticles;
};

}  // namespace game::mechanics
