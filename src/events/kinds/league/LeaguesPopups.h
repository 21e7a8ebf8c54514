// The small popups of the leagues: the result of a week, a new rank, the avatar for the highest rank, and the help.
#pragma once
#include "events/kinds/league/LeagueRanks.h"
#include "events/kinds/league/LeaguesTutorialWindow.h"
#include "events/ui/EventPopup.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::ui {
class RichTextHeaderInOutFx;
}

namespace game::events::league {

class LeaguesEndPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    bool ShowPopupPreview(int state) override;

private:
    void SetState(LeaguesRankEndState outcome, int oldRankId, int nextRankId);

    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<LeaguesRankLevelGroup> m_oldRankIcon, m_newRankIcon;
    Ref<RichText> m_titleText, m_bodyText;
    ui::LocalizationKey m_rankUpTitleKey, m_rankUpBodyKey, m_rankDownTitleKey, m_rankDownBodyKey;
    ui::LocalizationKey m_sameRankTitleKey, m_sameRankBodyKey;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
};

class LeaguesRankUpPopup : public ui::Popup {
public:
    ENUM_MEMBER(LeaguesRankUpState, NewRankReached, OldRankReached)

    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override {}

    void SetupUIState(int newRank);
    // Lifts the badge of that rank out of the ladder until the player taps. Then this popup closes.
    void HighlightNewRank(const Ref<LeagueRanksPopup>& ranksPopup, int newRankID);

private:
    Task<> HighlightAsync(Ref<LeagueRanksPopup> ranksPopup, int newRankID);

    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<ui::LocalizedRichText> m_titleText;
    ui::LocalizationKey m_newRankKey, m_oldRankKey;
    Ref<TutorialObjectsHighlightWindow> m_tutorialObjectsHighlightWindow;
    Ref<ui::RichTextHeaderInOutFx> m_headerInOutFx;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
    Inject<LeaguesDataContainerAdapter> m_leaguesDataContainer;
};

class LeaguesAvatarRewardPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;
    void Setup(const std::string& avatarId);

private:
    Ref<ui::FrameBadgeBase> m_playerBadge, m_rewardBadge;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

class LeaguesInfoPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

private:
    Ref<ui::LocalizedRichText> m_leaderboardSizeInfo;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
};

}  // namespace game::events::league
