// RewardLevelCoinConversion shows how the nuggets of a won reward level become coins. One flyer leaves the goal counter
// for each nugget. It only displays the result; the coins are granted elsewhere, with the same rounding.
#pragma once
#include <deque>

#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::level {
class TevikLevel;
}

namespace game::hud {

class RewardLevelCoinConversion : public Component {
public:
    void Describe(Fields& f) override;

    void ScaleInCoinGraphic();
    // Any key or touch shortens the count. The routine always ends by calling onComplete.
    Routine StartCounter(Ref<level::TevikLevel> level, bool skip, Action<> onComplete);
    void ShowCelebration();
    // The coin glows, then flies to a local position and is hidden.
    Routine EndCoinCounter(Vec2 coinEndPosition, Action<> onComplete);

    // Raised by ShowCelebration. The popup around this component fades its overlay in.
    Actions<>& RaiseCelebration() { return m_raiseCelebration; }

private:
    struct Count {
        int nuggets = 0, rate = 1;
        Vec2 start, end;  // Local positions.
        std::deque<Ref<Entity>> idleCoins, idleNuggets;
        std::vector<Ref<Tween>> flights;
        bool isWaitingForFlyers = false;

        int Coins() const { return (nuggets + rate - 1) / rate; }

        bool IsCoin(int flyer) const { return flyer % rate == 0 || flyer == nuggets; }
    };

    void Launch(int number);
    Ref<Entity> TakeFlyer(bool isCoin);
    void OnArrival(int number, const Ref<Entity>& flyer);
    void Bump();
    void FinishFlights();
    void ShowCoins(int coins);

    Ref<Entity> m_coinContainer, m_coinGraphic, m_nuggetTemplate, m_coinTemplate, m_coinRainParticles;
    Ref<Image> m_beam;
    Ref<RichText> m_coinCounter;
    float m_delayBetweenNuggets = 0.0125f;  // Real seconds. The other times are in scaled seconds.
    float m_flightDuration = 0.15f, m_endDelay = 1, m_coinBumpScaleDurationHalf = 0.15f, m_skipDelay = 0.1f;
    float m_fadeInDurationPortion = 0.2f;
    float m_coinFlightXOffset = -150, m_coinFlightXOffsetTimePortion = 0.1f;  // The sideways swing of a flyer.
    std::string m_nuggetSpawnAudio, m_coinGainAudio, m_coinTransitionAudio;
    Inject<contracts::IRewardManager> m_rewardManager;

    Count m_count;
    Ref<Tween> m_bump;
    Actions<> m_raiseCelebration;
};

}  // namespace game::hud
