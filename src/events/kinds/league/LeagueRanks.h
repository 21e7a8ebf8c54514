// The ranks of the league: the badge of one rank, and the popup with the ladder of all of them.
#pragma once
#include "events/kinds/league/LeaguesDataProvider.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "events/ui/ScrollableBarControl.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::events::league {

ENUM(LeagueRankPlacement, RanksPopup, TutorialPopup, LeaguesTab, LeaguesTabMaintenance, LeaguesRankBar, EndPopup)

struct LeagueRankLevelGroupModel {
    Ref<skins::LeagueRank> Rank;
    LeagueRankState State = LeagueRankState::Selected;
    LeagueRankPlacement Placement = LeagueRankPlacement::RanksPopup;
};

class LeaguesRankLevelGroup : public ui::ModelControlBase<LeagueRankLevelGroupModel> {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Show(int rankId, LeagueRankState state, LeagueRankPlacement placement);
    void ChangeRankState(LeagueRankState state, LeagueRankPlacement placement, std::optional<float> scale = {});
    // Shows that rank, or the one that the player saw last, as the button of the league's page does.
    void ForceUpdateRankIcon(bool rankUp, std::optional<int> rankId = {});

protected:
    void OnModelUpdate(const Ref<LeagueRankLevelGroupModel>& model) override;

private:
    void PlayClip(const LeagueRankLevelGroupModel& model);

    Ref<ClipPlayer> m_animation, m_newRankHighlightAnimation;
    Ref<Image> m_rankIcon, m_background, m_backgroundMiddle, m_backgroundBack, m_bannerIcon;
    Ref<Image> m_crown, m_jewel, m_badgeShine, m_rankShine;
    Ref<ui::CompositeStateSwitcher> m_rankStateStateSwitcher, m_rankPlacementStateSwitcher, m_rankSpecificStateSwitcher;
    Ref<RichText> m_rankText;
    Ref<Entity> m_roundedShine;
    bool m_autoSetupOfflineMode = false;  // It then shows the last seen rank at once, and never changes its state.
    Inject<LeaguesDataContainerAdapter> m_container;
    Inject<LeaguesDataProvider> m_provider;
};

struct LeaguesRankBarModel {
    std::vector<Ref<skins::LeagueRank>> Ranks;  // From the lowest one on.
    int CurrentRankId = 1;
    int RankToScroll = 0;  // An index into the ranks.
    bool Animated = false;
    Action<> OnScrollComplete;
};

class LeaguesProgressionBarModel : public MilestoneProgressionBarModel {  // The fill behind the badges.
public:
    explicit LeaguesProgressionBarModel(const LeaguesRankBarModel& bar);

    int GetFinalTierToShow() override { return m_lastIndex; }

    int GetInitialTierToShow() override { return 0; }

    int GetTierMaxProgress() override { return m_lastIndex; }

    std::string GetText(int, int) override { return ""; }

    void OnAnimationFinished() override {
        if (m_onFinished) m_onFinished();
    }

private:
    int m_lastIndex;
    Action<> m_onFinished;
};

class LeagueRanksScrollableBar : public ScrollableBarControlBase<LeaguesRankBarModel> {
public:
    void Describe(Fields& f) override;

    void OnAwake() override { SpringBackAfterDrags(); }

    const Ref<Entity>& LevelGroupContainer() const { return m_levelGroupContainer; }

    Ref<LeaguesRankLevelGroup> BadgeOf(int rankId) const;  // Null if that rank is not shown.

protected:
    void OnModelUpdate(const Ref<LeaguesRankBarModel>& model) override;

private:
    Task<> ShowProgressAsync(Ref<LeaguesRankBarModel> model, CancelToken ct);

    Ref<MilestoneProgressionBarControl> m_milestoneProgressionBarControl;
    Ref<Entity> m_levelGroupContainer;
    Ref<LeaguesRankLevelGroup> m_badgeTemplate;
    std::vector<Ref<LeaguesRankLevelGroup>> m_badges;
    Inject<Container> m_diContainer;
    Inject<LeaguesDataProvider> m_provider;
};

class LeagueRanksPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void BackButtonPress() override;
    bool ShowPopupPreview(int state) override;

    // Ranks are indices here. Without one, it is that of the player's present rank.
    void ScrollToRank(Action<> onComplete = {}, std::optional<int> rank = {});
    void ScrollToRankAnimated(Action<> onComplete, std::optional<int> rank = {}, std::optional<int> startingRank = {});
    // Shows the first rank at once, and then climbs or falls to the other one. It always ends, and closing is possible
    // again then. The caller closes the popup.
    Task<> OpenAndScrollToRank(int startingRank, int rankToScroll, CancelToken ct, bool blockInputs);

    void BlockClosing(bool block) { m_closingIsBlocked = block; }

    void BlockScrolling(bool block);

    const Ref<LeagueRanksScrollableBar>& Bar() const { return m_leagueRanksScrollableBar; }

    const Ref<Entity>& LeagueRanksContent() const { return m_leagueRanksContent; }

private:
    Ref<LeaguesRankBarModel> MakeModel(std::optional<int> rank, std::optional<int> startingRank, Action<> onComplete);
    Task<> ClimbAsync(int startingRank, int rankToScroll, CancelToken ct);

    Ref<LeagueRanksScrollableBar> m_leagueRanksScrollableBar;
    Ref<ui::TimerAsync> m_timerAsync;
    Ref<Entity> m_blockRaycastObject;  // While it is active, it catches every touch.
    Ref<Entity> m_closeObject;
    Ref<Entity> m_leagueRanksContent;
    Ref<ScrollView> m_scrollRect;
    bool m_closingIsBlocked = false;
    Ref<IDisposable> m_countdown;
    Inject<LeaguesDataProvider> m_provider;
    Inject<EventManager> m_eventManager;
};

}  // namespace game::events::league
