// LeaguesScoringAnimator counts up the league points of a won level, with an icon and a sound for each source.
#pragma once
#include "core/hud/scores/ScoringAnimator.h"
#include "engine/core/OrderedMap.h"
#include "foundation/records/enums/LiveEventEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelCompleteHold.h"

namespace game::skins {
class LeagueScoreIconsConfig;
}  // namespace game::skins

namespace game::hud {

class LeaguesScoringAnimator : public ScoringAnimator, public contracts::ILevelCompleteHold {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    using ScoringAnimator::AnimateScore;
    Task<> AnimateScore(OrderedMap<records::ScoreSource, int> scoresToAdd, int currentScore);

    bool HoldsLevelComplete() const override { return m_counting && !m_counting.IsDone(); }

protected:
    void FlyingScoreSetup(int scoreToAdd, RichText& flyingTextInstance, TweenSequence& sequence) override;

private:
    Ref<skins::EventSkin> FindSkin() const;  // Null while no league runs.
    bool LoadIcons();
    Task<> CountAsync(OrderedMap<records::ScoreSource, int> scoresToAdd, int currentScore);

    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
    float m_delayBetweenScores = 1.5f;  // Seconds before the first addition.
    Ref<Image> m_leagueScoreIcon;
    Ref<skins::LeagueScoreIconsConfig> m_leagueScoreIconsConfig;
    std::map<records::ScoreSource, Ref<Sprite>> m_leagueScoreIcons;
    records::ScoreSource m_currentAnimatedScoreSource{};
    Task<> m_counting;
};

}  // namespace game::hud
