/*
 * Turns game signals into emotions that a booster plays. OnAwake subscribes the handlers, a
 * handler picks an emotion from its event, and Play drops the request if the ball is busy. Setup
 * must have handed over an animator before anything shows. The last move total is kept between
 * events, because the end of the level chooses its emotion by it.
 */
#include "core/boosters/ball/BoosterBallEmotionAnimator.h"

#include "core/boosters/ball/BoosterBall.h"
#include "core/level/facade/CoreManager.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "core/rules/goals/IngameAffirmationController.h"
#include "engine/core/Game.h"

namespace game::boosters {

using contracts::MoveCountEvent;
using Praise = rules::IngameAffirmationController;

void BoosterBallEmotionAnimator::OnAwake() {
    // Seeding by the owner's id lets birds with different ids choose differently on the same
    // signal.
    m_dice.Seed(static_cast<uint64_t>(Owner()->Id()));
    using This = BoosterBallEmotionAnimator;
    m_subscriptions.Add(Signals::Connect<MoveCountEvent>(this, &This::OnMoveCount));
    m_subscriptions.Add(Signals::Connect<contracts::MatchablesMatchedEvent>(this, &This::OnMatchablesMatched));
    m_subscriptions.Add(Signals::Connect<contracts::LevelCompleted>(this, &This::OnLevelCompleted));
    m_subscriptions.Add(Signals::Connect(Praise::AFFIRMATION_KEY_BIG, Action<>(this, &This::OnBigAffirmation)));
    m_subscriptions.Add(Signals::Connect(Praise::AFFIRMATION_KEY_MEDIUM, Action<>(this, &This::OnMediumAffirmation)));
}

void BoosterBallEmotionAnimator::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    m_subscriptions.Clear();
}

void BoosterBallEmotionAnimator::Setup(const Ref<objects::BoosterAnimator>& activeAnimator,
                                       const Ref<level::CoreManager>& coreManager) {
    m_boosterAnimator = activeAnimator;
    m_coreManager = coreManager;
}

// One that is merging or about to go off has other things on its mind.
void BoosterBallEmotionAnimator::Play(EmotionType emotion) {
    auto ball = Find<BoosterBall>();
    // A missing ball counts as busy, so nothing plays without one.
    bool isBusy = !ball || ball->IsMerging() || ball->IsExploding() || ball->Activated();
    if (m_boosterAnimator && IsActiveAndEnabled() && !isBusy) m_boosterAnimator->PlayEmotion(emotion);
}

void BoosterBallEmotionAnimator::PlayEither(EmotionType one, EmotionType other) {
    Play(m_dice.Chance(0.5f) ? one : other);
}

void BoosterBallEmotionAnimator::OnMoveCount(MoveCountEvent* e) {
    if (!e) return;
    // Bought moves are celebrated at once, but the stored total waits for a Total event.
    if (e->Type == records::MoveEventType::Add && e->Source == records::MoveEventSource::Purchase)
        Play(EmotionType::CelebrationPlusMoves);
    if (e->Type != records::MoveEventType::Total) return;
    constexpr int CLOSE = 90;  // In percent of the goals.
    m_totalMovesState = e->Moves;
    // With no moves left, 90 percent of the goals gives SoClose and 89 gives Disappointment.
    // Without a core manager it is Disappointment too.
    if (m_totalMovesState == 0)
        Play(m_coreManager && m_coreManager->GetObjectiveClearedPercentage() >= CLOSE ? EmotionType::SoClose
                                                                                      : EmotionType::Disappointment);
    // Totals are compared exactly, so a jump from 6 to 4 plays nothing.
    if (m_totalMovesState == 3) Play(EmotionType::Last3Moves);
    if (m_totalMovesState == 5) Play(EmotionType::Last5Moves);
}

void BoosterBallEmotionAnimator::OnMatchablesMatched(contracts::MatchablesMatchedEvent* e) {
    if (!e) return;
    // Amounts from 4 to 8 fall between the cases and get no reaction.
    if (e->Amount <= 3)
        PlayEither(EmotionType::Angry, EmotionType::Disappointment);
    else if (e->Amount >= 13)
        PlayEither(EmotionType::Fabulous, EmotionType::Great);
    else if (e->Amount >= 9)
        PlayEither(EmotionType::Celebration, EmotionType::Excitement);
}

void BoosterBallEmotionAnimator::OnLevelCompleted(contracts::LevelCompleted* e) {
    if (!e) return;
    // The stored total starts at 0, so a win before the first Total event counts as a win on the
    // last move.
    Play(!e->IsCompleted          ? EmotionType::Cry
         : m_totalMovesState != 0 ? EmotionType::Fabulous
                                  : EmotionType::WinLastMove);
}

void BoosterBallEmotionAnimator::OnBigAffirmation() { Play(EmotionType::WellDone); }

void BoosterBallEmotionAnimator::OnMediumAffirmation() {
    // About half of these affirmations pass without a reaction.
    if (m_dice.Chance(0.5f)) Play(EmotionType::Triggered2);
}

COMPONENT(BoosterBallEmotionAnimator);

}  // namespace game::boosters
