/*
 * Describes the league assets and answers lookups in them. GetRanks cuts the list to its last
 * entries and keeps the cut list for the next call, while GetRankByRankId searches the full list
 * by id. GetLeagueScoreIcons turns the stored list into a map and refuses duplicates.
 */
#include "shared/skins/LeagueAssets.h"

#include "engine/core/Game.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"

namespace game::skins {

// --- ranks

void LeagueRank::Describe(Fields& f) {
    STORED(RankIcon, RankBackground, RankBackgroundMiddle, RankBackgroundBack, RankBannerIcon, CrownIcon, JewelIcon,
           BadgeShineMaterial, RankShineMaterial, RankSpecifics, RankId);
}

const LeagueRanksConfig::Ranks& LeagueRanksConfig::GetRanks(int maxRankToShow) {
    int count = static_cast<int>(m_ranks.size());
    if (maxRankToShow == 0 || count < maxRankToShow || count == 0) return m_ranks;
    // The cut list is rebuilt only when its length differs from the wanted one. With five ranks
    // and a limit of 3 it holds the third to the fifth. The reference returned points at this
    // shared list, so a call with another limit changes what earlier callers see.
    if (static_cast<int>(m_ranksTrimmed.size()) != maxRankToShow)
        m_ranksTrimmed.assign(m_ranks.end() - std::max(maxRankToShow, 1), m_ranks.end());
    return m_ranksTrimmed;
}

Ref<LeagueRank> LeagueRanksConfig::GetRankByRankId(int rankId, int maxRankToShow) const {
    int count = static_cast<int>(m_ranks.size());
    // With five ranks and a limit of 3, id 5 becomes 3 and id 0 becomes 1; a limit of 0 or 8
    // leaves five as the upper end.
    int wanted = Clamp(rankId, 1, maxRankToShow != 0 && count >= maxRankToShow ? maxRankToShow : count);
    for (auto& rank : m_ranks)
        if (rank->RankId == wanted) return rank;
    LogError("Error while getting rank: " + std::to_string(rankId) + " no rank has this id");
    // Null comes back only when there are no ranks at all, provided the list holds no null
    // entries.
    return m_ranks.empty() ? nullptr : m_ranks.back();
}

CONFIG_ASSET(LeagueRanksConfig);

// --- score

void LeagueScoreIcons::Describe(Fields& f) { STORED(ScoreSource, Icon); }

std::map<records::ScoreSource, Ref<Sprite>> LeagueScoreIconsConfig::GetLeagueScoreIcons() const {
    std::map<records::ScoreSource, Ref<Sprite>> icons;
    // insert leaves an existing entry alone and reports false, which is how a repeated source is
    // noticed.
    for (auto& entry : m_leagueScoreIcons)
        if (!icons.insert({entry.ScoreSource, entry.Icon}).second)
            throw ArgumentError(Path() + ": two icons for " + ToString(entry.ScoreSource));
    return icons;
}

CONFIG_ASSET(LeagueScoreIconsConfig);

// --- screens

void LeagueEventTemplates::Describe(Fields& f) {
    STORED(m_leaguesLeaderboardTabTemplate, m_leaguesLevelCompleteSrollableBarTemplate, m_leagueLevelGroupTemplate,
           m_leagueRankLevelGroupTemplate, m_leagueRanksPopupTemplate, m_leagueTutorialPopupTemplate,
           m_oldLeaderboardTemplate, m_leaguesTokenFlyerTemplate, m_leaguesEndedPopup, m_leaguesUnlockPlayPopup,
           m_leaguesAvatarRewardPopup, m_fallbackRankRewards);
}

CONFIG_ASSET(LeagueEventTemplates);

}  // namespace game::skins
