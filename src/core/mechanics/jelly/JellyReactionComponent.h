// JellyReactionComponent spreads a chain reaction through touching elements of one colour, one ring at a time.
#pragma once
#include "core/objects/GoalElement.h"
#include "engine/scene/Entity.h"

namespace game::mechanics {

class JellyReactionComponent : public Component {
public:
    class IJellyReactable {
    public:
        virtual ~IJellyReactable() = default;
        virtual bool Destroyed() const = 0;
        virtual int MatchIndex() const = 0;
        virtual int CurrentHealth() const = 0;
    };

    struct ChainReactionData {
        double timeKey = 0;
        int matchIndex = 0;
        Vec2 position;  // This is where the element is that passed the chain on.
        Ref<IJellyReactable> adjacentJellyReactable;
        Ref<JellyReactionComponent> lastDamageDealtBy;
    };

    struct OnTakeDamageDelayedData {
        Vec2 PositionOfDamage;
        double TimeKey = 0;
        Ref<JellyReactionComponent> DamageDealtBy;
    };

    void Describe(Fields& f) override;
    void OnDisabled() override;

    float ChainReactionRadius() const { return m_chainReactionRadius; }

    void SetChainReactionRadius(float radius) { m_chainReactionRadius = radius; }

    void NotifyNeighbors(double timeKey, int matchIndex);
    void TakeDamageWithDelay(const ChainReactionData& data);

    // A chain reaches an element only once. These two tell and record that it has.
    bool Contains(double timeKey) const;
    void AddTimeKey(double timeKey);

    Actions<const OnTakeDamageDelayedData&> OnTakeDamageDelayed;

private:
    Routine TakeDamageDelayed(ChainReactionData entry);

    float m_chainReactionRadius = 0.35f;
    float m_chainDamageDelay = 0.2f;  // In seconds.
    std::vector<double> m_chainReactionTimeKeys;
};

// Tells whether a goal can ask for what an element of this colour gives.
bool GoalAcceptsColor(const objects::ILevelGoal::CountOverrideData& data, int ownColor);

}  // namespace game::mechanics
