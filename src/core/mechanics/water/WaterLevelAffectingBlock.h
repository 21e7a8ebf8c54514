// A WaterLevelAffectingBlock changes the water level when it is destroyed. Water balloons are the plain kind.
#pragma once
#include <vector>

#include "core/objects/Destroyable.h"
#include "engine/Forward.h"

namespace game::mechanics {

class WaterLevelAffectingBlock : public objects::Destroyable {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;
    void OnCollisionEnter(const Contact& contact) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    void DestroySelf() override;
    using Destroyable::RaiseDestroyedEvent;
    void RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) override;
    void Wiggle(float magnitude);

protected:
    void RandomizeColor(const Ref<level::TevikLevel>& level);
    void ChangeWater();

private:
    void StopWiggle();

    float m_waterLevelChange = 0;
    std::vector<Ref<Entity>> m_rotationLocked;
    Ref<Entity> m_wiggleObject;
    Ref<TweenSequence> m_wiggleSequence;
};

// Only a match of its own colour pops this balloon.
class WaterBalloon : public WaterLevelAffectingBlock, public objects::IColor {
public:
    void Describe(Fields& f) override;
    void UpdateVisuals() override;
    void SetMatchIndex(int index) override;

    int GetMatchIndex() override { return m_matchIndex; }

private:
    std::vector<Ref<SpriteRenderer>> m_colorIndex;
};

class WaterBalloonColorless : public WaterLevelAffectingBlock {};

}  // namespace game::mechanics
