/*
 * Plays the change of nuggets into coins. StartCounter fills m_count, launches a flyer for each
 * nugget and waits, while OnArrival raises the coin number, returns the flyer to its idle queue
 * and ends the wait with the last nugget. A skipped count and a full one both go through
 * FinishFlights, after which the final numbers are set outright. Launch, TakeFlyer and OnArrival
 * rely on the m_count that StartCounter has filled. EndCoinCounter is a separate closing step.
 */
#include "core/hud/scores/RewardLevelCoinConversion.h"

#include "audio/Core.h"
#include "core/hud/widgets/LevelGoalInfo.h"
#include "core/hud/widgets/LevelGoalItem.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"
#include "framework/data/InputBridge.h"
#include "shared/contracts/IRewardManager.h"

namespace game::hud {

using data::InputBridge;
using level::SingleGoalRuntime;

namespace {
// Returns the first goal of the reward type, or null. StartCounter takes null as nothing to
// convert and completes at once.
Ref<SingleGoalRuntime> FindRewardGoal(level::TevikLevel& level) {
    for (auto& goal : level.LevelGoals()->Progress()->Goals())
        if (goal->Type == records::GoalType::Reward) return goal;
    return nullptr;
}

// The pitch rises with the count, by one octave at most. The count itself, as a factor, would soon be inaudible.
void PostWithPitch(const std::string& audioEvent, int count) {
    constexpr float STEPS_IN_OCTAVE = 24;
    // Count 1 gives the exponent 0 and the pitch 1, count 13 gives 12 / 24 and about 1.41, and
    // from 25 on the pitch stays at 2.
    audio::Core::PostEvent(audioEvent)->SetPitch(std::exp2(Clamp01(static_cast<float>(count - 1) / STEPS_IN_OCTAVE)));
}

// Moves one coordinate, so that x and y of the same entity can run as separate tweens. The setter
// reads the position afresh each time; writing back a remembered vector would undo the work of the
// other tween.
Ref<Tween> LocalAxisTo(const Ref<Entity>& e, float Vec2::* axis, float to, float duration) {
    auto get = [e, axis] { return e->LocalPosition().*axis; };
    auto set = [e, axis](float value) {
        Vec2 position = e->LocalPosition();
        position.*axis = value;
        e->SetLocalPosition(position);
    };
    return ValueTween<float>::Make(e, get, set, to, duration);
}
}  // namespace

void RewardLevelCoinConversion::Describe(Fields& f) {
    f("m_coinContainer", m_coinContainer)("m_beam", m_beam)("m_coinGraphic", m_coinGraphic);
    f("m_coinCounter", m_coinCounter)("m_nuggetTemplate", m_nuggetTemplate)("m_coinTemplate", m_coinTemplate);
    f("m_coinRainParticles", m_coinRainParticles)("m_delayBetweenNuggets", m_delayBetweenNuggets);
    f("m_flightDuration", m_flightDuration)("m_endDelay", m_endDelay)("m_skipDelay", m_skipDelay);
    f("m_coinBumpScaleDurationHalf", m_coinBumpScaleDurationHalf)("m_fadeInDurationPortion", m_fadeInDurationPortion);
    f("m_coinFlightXOffset", m_coinFlightXOffset)("m_coinFlightXOffsetTimePortion", m_coinFlightXOffsetTimePortion);
    f("m_nuggetSpawnAudio", m_nuggetSpawnAudio)("m_coinGainAudio", m_coinGainAudio);
    f("m_coinTransitionAudio", m_coinTransitionAudio);
}

void RewardLevelCoinConversion::ScaleInCoinGraphic() {
    m_coinContainer->SetActive(true);
    ScaleTo(m_coinContainer, 1, 0.5f)->SetFrom({0, 0})->SetEase(Ease::Linear);
}

void RewardLevelCoinConversion::ShowCelebration() {
    m_raiseCelebration();
    m_coinRainParticles->SetActive(true);
}

Routine RewardLevelCoinConversion::StartCounter(Ref<level::TevikLevel> level, bool skip, Action<> onComplete) {
    auto goal = FindRewardGoal(*level);
    if (!goal) {
        onComplete();
        co_return;
    }
    auto counter = level->LevelGoals()->Info()->GetGoalItems(goal);
    auto shown = New<SingleGoalRuntime>(*goal);  // The goal itself keeps its amount, from which the coins are granted.
    // The rate is raised to at least 1 because Coins and IsCoin divide by it. Both places are
    // local to this component, as the flyers are its children. With no nuggets nothing would
    // arrive to clear isWaitingForFlyers, so it starts as false.
    m_count = {.nuggets = goal->Amount,
               .rate = std::max(1, m_rewardManager->GetNuggetToCoinConversionRate()),
               .start = Owner()->ToLocal(counter->Owner()->Position()),
               .end = Owner()->ToLocal(m_coinGraphic->Position()),
               .isWaitingForFlyers = goal->Amount > 0};
    if (skip) {
        ShowCoins(m_count.Coins());
        onComplete();
        co_return;
    }
    level->ShowBonusLevelConversionRate(/*show=*/true);
    ShowCelebration();

    for (int number = 1; number <= m_count.nuggets; ++number) {
        // From here on the parameter tells whether the player cut the count short. The nuggets
        // left over are then not launched at all.
        skip = InputBridge::AnyKeyOrTouchHeld();
        if (skip) break;
        Launch(number);
        --shown->Amount;
        counter->UpdateGoalInfo(shown);
        // By default the gap is 0.0125 seconds and a flight takes 0.15, so up to about 12 flyers
        // are in the air together at normal speed.
        co_await RealSeconds(m_delayBetweenNuggets);
    }
    while (m_count.isWaitingForFlyers && !skip) co_await Frames();

    // Completing the flights runs their arrivals now. The totals have to be set after that, or a
    // late arrival could put a smaller coin number back.
    FinishFlights();
    // After a skip the shown amount still contains the nuggets that were not launched, so it is
    // set and not counted down.
    shown->Amount = 0;
    counter->UpdateGoalInfo(shown);
    // Coins rounds up while OnArrival rounds down. For 25 nuggets at a rate of 10 the last arrival
    // shows 2, and this line makes it (25 + 9) / 10 = 3.
    ShowCoins(m_count.Coins());

    // Only one of the two waits runs: the short one after a skip, otherwise the longer one, which
    // a key or touch can end.
    if (skip) co_await Seconds(m_skipDelay);
    for (float left = m_endDelay; !skip && left > 0 && !InputBridge::AnyKeyOrTouchHeld(); left -= Time::Delta())
        co_await Frames();
    level->ShowBonusLevelConversionRate(/*show=*/false);
    onComplete();
}

void RewardLevelCoinConversion::Launch(int number) {
    PostWithPitch(m_nuggetSpawnAudio, number);
    // At a rate of 10 with 25 nuggets, the flyers 10, 20 and 25 are coins. The last one is a coin
    // even for an incomplete group, as in the rounding of Coins.
    auto flyer = TakeFlyer(m_count.IsCoin(number));
    auto picture = flyer->FindInChildren<Image>()->Owner();
    SetAlpha(*picture, 0);

    // The x path has two legs. By default the first takes 0.15 * 0.1 = 0.015 seconds to a point
    // 150 left of the start, and the second takes the other 0.135 to the end. Height and scale use
    // the whole time.
    float swingTime = m_flightDuration * m_coinFlightXOffsetTimePortion;
    auto flight = TweenSequence::Make(flyer);
    flight->Append(ScaleTo(flyer, 1.5f, m_flightDuration));
    flight->Join(AlphaTo(picture, 1, m_flightDuration * m_fadeInDurationPortion));
    flight->Join(LocalAxisTo(flyer, &Vec2::y, m_count.end.y, m_flightDuration));
    flight->Join(LocalAxisTo(flyer, &Vec2::x, m_count.start.x + m_coinFlightXOffset, swingTime));
    flight->Insert(swingTime, LocalAxisTo(flyer, &Vec2::x, m_count.end.x, m_flightDuration - swingTime));
    flight->SetEase(Ease::InCubic)->OnComplete([this, number, flyer] { OnArrival(number, flyer); });
    m_count.flights.push_back(flight);
}

Ref<Entity> RewardLevelCoinConversion::TakeFlyer(bool isCoin) {
    // Coins and nuggets have separate queues because their templates differ. A new entity is made
    // just when the queue is empty, so landed flyers are used again.
    auto& idle = isCoin ? m_count.idleCoins : m_count.idleNuggets;
    if (idle.empty()) idle.push_back(Instantiate(isCoin ? m_coinTemplate : m_nuggetTemplate, Owner()));
    auto flyer = idle.front();
    idle.pop_front();
    // A used flyer still has the place and the scale of 1.5 from the end of its last flight, so
    // both are set again.
    flyer->SetLocalPosition(m_count.start);
    flyer->SetActive(true);
    flyer->SetFirstSibling();
    flyer->SetLocalScale(0.5f);
    return flyer;
}

void RewardLevelCoinConversion::OnArrival(int number, const Ref<Entity>& flyer) {
    bool isCoin = m_count.IsCoin(number);
    if (isCoin) {
        int converted = number / m_count.rate;
        ShowCoins(converted);
        PostWithPitch(m_coinGainAudio, converted);
        Bump();
    }
    flyer->SetActive(false);
    (isCoin ? m_count.idleCoins : m_count.idleNuggets).push_back(flyer);
    // Flights last equally long and start in order, so the last nugget is taken as the sign that
    // the others have landed.
    if (number == m_count.nuggets) m_count.isWaitingForFlyers = false;
}

void RewardLevelCoinConversion::Bump() {
    // The running bump is taken to its end first, so the new one grows from scale 1 and not from a
    // size in between.
    if (m_bump) m_bump->Complete();
    auto bump = TweenSequence::Make(m_coinContainer);
    bump->Append(ScaleTo(m_coinContainer, 1.5f, m_coinBumpScaleDurationHalf));
    bump->Append(ScaleTo(m_coinContainer, 1, m_coinBumpScaleDurationHalf));
    m_bump = bump;
}

// Each arrival hides its flyer.
void RewardLevelCoinConversion::FinishFlights() {
    if (m_bump) m_bump->Complete();
    // The list is emptied before the flights are completed, so a second call finds nothing to do.
    for (auto& flight : std::exchange(m_count.flights, {}))
        if (flight) flight->Complete();
}

void RewardLevelCoinConversion::ShowCoins(int coins) { m_coinCounter->SetText("x" + std::to_string(coins)); }

Routine RewardLevelCoinConversion::EndCoinCounter(Vec2 coinEndPosition, Action<> onComplete) {
    constexpr float FADE_TIME = 0.25f, FLIGHT_TIME = 0.5f;
    // The beam's alpha rises as the time runs down: with 0.1 seconds left it is 1 - 0.1 / 0.25 =
    // 0.6. The clamp covers the last frame, where the rest falls below 0.
    for (float left = FADE_TIME; left > 0;) {
        co_await Frames();
        left -= Time::Delta();
        SetAlpha(*m_beam->Owner(), 1 - Clamp01(left / FADE_TIME));
    }
    audio::Core::PostEvent(m_coinTransitionAudio);
    // The routine ends here while the coin is still flying. onComplete follows from the tween,
    // whose callback holds the coin itself and does not use this component.
    LocalMoveTo(m_coinContainer, coinEndPosition, FLIGHT_TIME)
        ->SetEase(Ease::InCirc)
        ->OnComplete([coin = m_coinContainer, onComplete] {
            coin->SetActive(false);
            onComplete();
        });
}

COMPONENT(RewardLevelCoinConversion);

}  // namespace game::hud
