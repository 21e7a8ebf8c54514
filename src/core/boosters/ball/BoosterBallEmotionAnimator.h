// How a booster bird takes what the player does.
#pragma once
#include "engine/core/Random.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::level {
class CoreManager;
}

namespace game::objects {
class BoosterAnimator;
}

namespace game::boosters {

ENUM(EmotionType, Angry, Celebration, CelebrationPlusMoves, Cry, Disappointment, Excitement, Fabulous, Great,
     Last3Moves, Last5Moves, SoClose, Triggered2, WellDone, WinLastMove)

class BoosterBallEmotionAnimator : public runtime::SceneBehaviour {
public:
    void OnAwake() override;
    void OnDestroyed() override;
    void Setup(const Ref<objects::BoosterAnimator>& activeAnimator, const Ref<level::CoreManager>& coreManager);

private:
    void OnMoveCount(contracts::MoveCountEvent* e);
    void OnMatchablesMatched(contracts::MatchablesMatchedEvent* e);
    void OnLevelCompleted(contracts::LevelCompleted* e);
    void OnBigAffirmation();
    void OnMediumAffirmation();
    void Play(EmotionType emotion);
    void PlayEither(EmotionType one, EmotionType other);

    Ref<objects::BoosterAnimator> m_boosterAnimator;
    Ref<level::CoreManager> m_coreManager;
    signals::CompositeDisposable m_subscriptions;
    int m_totalMovesState = 0;  // The moves that are left.
    Random m_dice{1};           // Looks have their own, so that they never change how a recorded level plays.
};

}  // namespace game::boosters
