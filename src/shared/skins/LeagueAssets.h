// What the leagues show: ranks, sources of score, and the templates of their screens.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::skins {

ENUM(LeagueRankSpecifics, Rank1, Rank2, Rank3, RankLegendary)

struct LeagueRank {
    Ref<Sprite> RankIcon, RankBackground, RankBackgroundMiddle, RankBackgroundBack, RankBannerIcon, CrownIcon;
    Ref<Sprite> JewelIcon;
    Ref<Material> BadgeShineMaterial, RankShineMaterial;
    LeagueRankSpecifics RankSpecifics = LeagueRankSpecifics::Rank1;
    int RankId = 0;
    void Describe(Fields& f);
};

class LeagueRanksConfig : public ConfigAsset {
public:
    using Ranks = std::vector<Ref<LeagueRank>>;

    void Describe(Fields& f) override { f("m_ranks", m_ranks); }

    const Ranks& GetRanks(int maxRankToShow);  // Returns the last ones. With 0, or more than there are, it returns all.
    // Ids out of range give the nearest rank, an id that no rank has the last one.
    Ref<LeagueRank> GetRankByRankId(int rankId, int maxRankToShow) const;

private:
    Ranks m_ranks;
    Ranks m_ranksTrimmed;  // The last answer that did not hold all.
};

struct LeagueScoreIcons {
    records::ScoreSource ScoreSource = records::ScoreSource::WinNormalLevel;
    Ref<Sprite> Icon;
    void Describe(Fields& f);
};

class LeagueScoreIconsConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("m_leagueScoreIcons", m_leagueScoreIcons); }

    std::map<records::ScoreSource, Ref<Sprite>> GetLeagueScoreIcons() const;  // Throws for a source with two icons.

private:
    std::vector<LeagueScoreIcons> m_leagueScoreIcons;
};

class LeagueEventTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> m_leaguesLeaderboardTabTemplate, m_leaguesLevelCompleteSrollableBarTemplate;
    Ref<Entity> m_leagueLevelGroupTemplate, m_leagueRankLevelGroupTemplate, m_leagueRanksPopupTemplate;
    Ref<Entity> m_leagueTutorialPopupTemplate, m_oldLeaderboardTemplate, m_leaguesTokenFlyerTemplate;
    Ref<Entity> m_leaguesEndedPopup, m_leaguesUnlockPlayPopup, m_leaguesAvatarRewardPopup;
    Json m_fallbackRankRewards;  // It serves when the server sends none.
};

}  // namespace game::skins
