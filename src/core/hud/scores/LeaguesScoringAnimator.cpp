/*
 * Counts up league points source by source on top of the base animator. AnimateScore keeps the
 * counting task in a member, from which HoldsLevelComplete tells whether the count still runs. For
 * each source with points the loop stores the source, posts a sound and awaits the base animation,
 * during which FlyingScoreSetup reads the stored source to choose the icon. The skin of the
 * running league supplies the icons.
 */
#include "core/hud/scores/LeaguesScoringAnimator.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/LeagueAssets.h"

namespace game::hud {

void LeaguesScoringAnimator::Describe(Fields& f) {
    ScoringAnimator::Describe(f);
    f("m_delayBetweenScores", m_delayBetweenScores)("m_leagueScoreIcon", m_leagueScoreIcon);
}

void LeaguesScoringAnimator::OnAwake() {
    auto skin = FindSkin();
    // Null stands for a missing league, configuration or skin alike. The icon then keeps the look
    // it had before.
    if (!skin) return;
    auto& trophies = skin->TrophyFlier.Sprites;
    m_leagueScoreIcon->SetSprite(trophies.empty() ? nullptr : trophies.front().Sprite);
    m_leagueScoreIcon->SetEnabled(!trophies.empty());
}

Ref<skins::EventSkin> LeaguesScoringAnimator::FindSkin() const {
    auto league = m_leaguesDataProvider->PlimvaleEvent();
    auto configuration = league ? m_eventConfigurationProvider->GetConfiguration(league) : nullptr;
    return configuration ? configuration->Skin() : nullptr;
}

bool LeaguesScoringAnimator::LoadIcons() {
    // The config is kept after the first success, so a later count works even if the league has
    // ended since.
    if (!m_leagueScoreIconsConfig) {
        auto skin = FindSkin();
        if (!skin) {
            auto league = m_leaguesDataProvider->PlimvaleEvent();
            LogError("LeaguesScoringAnimator no skin for " + (league ? league->Id() : ""));
            return false;
        }
        m_leagueScoreIconsConfig = skin->LeagueScoreIconsConfig;
    }
    // A skin without a config still counts as success: the map stays empty and the points are
    // counted without icons.
    if (m_leagueScoreIconsConfig) m_leagueScoreIcons = m_leagueScoreIconsConfig->GetLeagueScoreIcons();
    return true;
}

Task<> LeaguesScoringAnimator::AnimateScore(OrderedMap<records::ScoreSource, int> scoresToAdd, int currentScore) {
    return m_counting = CountAsync(std::move(scoresToAdd), currentScore);
}

Task<> LeaguesScoringAnimator::CountAsync(OrderedMap<records::ScoreSource, int> scoresToAdd, int currentScore) {
    constexpr int SETTLING_FRAMES = 5;
    auto destroyed = DestroyToken();
    co_await Delay(m_delayBetweenScores, destroyed);
    if (!LoadIcons()) co_return;
    for (int i = 0; i < SETTLING_FRAMES; ++i) co_await NextFrame(destroyed);

    for (auto& [source, score] : scoresToAdd) {
        if (destroyed.IsCancelled()) co_return;
        // A source without points gets no sound, no flying text and no pause.
        if (score == 0) continue;
        // Has to be set before the call below, since FlyingScoreSetup reads it while that call
        // runs.
        m_currentAnimatedScoreSource = source;
        audio::Core::PostEvent("ui/leagues/score_add");
        co_await AnimateScore(score, currentScore);
        // Starting from 100 with additions of 20, 0 and 5, the label shows 120 and then 125.
        currentScore += score;
    }
}

void LeaguesScoringAnimator::FlyingScoreSetup(int scoreToAdd, RichText& flyingTextInstance, TweenSequence& sequence) {
    ScoringAnimator::FlyingScoreSetup(scoreToAdd, flyingTextInstance, sequence);
    auto icon = flyingTextInstance.Owner()->FindInChildren<Image>();
    if (!icon) return;
    // A source that is not in the map gets an empty entry here, and its image is switched off
    // below.
    auto& sprite = m_leagueScoreIcons[m_currentAnimatedScoreSource];
    icon->SetSprite(sprite);
    icon->SetEnabled(static_cast<bool>(sprite));  // An image without a sprite would show as a white square.
    // The icon has its own alpha, so it is faded beside the text, over the same time and with the
    // same curve.
    sequence.Join(AlphaTo(icon->Owner(), 0, m_flyingTimeSeconds)->SetFrom(1)->SetEase(Ease::InCubic));
}

COMPONENT(LeaguesScoringAnimator);

}  // namespace game::hud
