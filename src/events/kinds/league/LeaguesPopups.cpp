#include "events/kinds/league/LeaguesPopups.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/localisation/RichTextHeaderInOutFx.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/player/PlayerProfile.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::league {

using ui::Localizer;

// --- the result of a week

void LeaguesEndPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_stateSwitcher, m_oldRankIcon, m_newRankIcon, m_titleText, m_bodyText, m_rankUpTitleKey, m_rankUpBodyKey,
           m_rankDownTitleKey, m_rankDownBodyKey, m_sameRankTitleKey, m_sameRankBodyKey);
}

void LeaguesEndPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    if (!ev) return CloseImmediate();
    auto outcome = m_leaguesDataProvider->GetRankEndState();
    int oldRankId = m_leaguesDataProvider->GetCurrentRankId();
    SetState(outcome, oldRankId, m_leaguesDataProvider->GetRankIdUnlockedAtEnd().value_or(oldRankId));

    constexpr float SECOND_SOUND_DELAY = 0.9f;
    const std::string sound = "ui/leagues/end_popup_rank_";
    bool isUp = outcome == LeaguesRankEndState::RankUp, isDown = outcome == LeaguesRankEndState::RankDown;
    audio::Core::PostEvent(sound + "new");
    audio::Core::PostEvent(sound + (isUp ? "up" : isDown ? "down" : ""), nullptr, SECOND_SOUND_DELAY);
}

void LeaguesEndPopup::SetState(LeaguesRankEndState outcome, int oldRankId, int nextRankId) {
    m_stateSwitcher->ChangeState(ToString(outcome));
    m_oldRankIcon->Show(oldRankId, LeagueRankState::Unlocked, LeagueRankPlacement::EndPopup);
    m_newRankIcon->Show(nextRankId, LeagueRankState::Unlocked, LeagueRankPlacement::EndPopup);
    bool isUp = outcome == LeaguesRankEndState::RankUp, isDown = outcome == LeaguesRankEndState::RankDown;
    auto& title = isUp ? m_rankUpTitleKey : isDown ? m_rankDownTitleKey : m_sameRankTitleKey;
    auto& body = isUp ? m_rankUpBodyKey : isDown ? m_rankDownBodyKey : m_sameRankBodyKey;
    m_titleText->SetText(Localizer::Localize(title.Value));
    m_bodyText->SetText(Localizer::Localize(body.Value, {{"league", m_leaguesDataProvider->GetRankTitle(nextRankId)}}));
}

bool LeaguesEndPopup::ShowPopupPreview(int state) {
    static constexpr int NEXT_RANKS[] = {4, 2, 3};
    if (state >= std::ssize(NEXT_RANKS)) return false;
    SetState(static_cast<LeaguesRankEndState>(state), /*oldRankId=*/3, NEXT_RANKS[state]);
    return true;
}

COMPONENT(LeaguesEndPopup);

// --- a new rank

void LeaguesRankUpPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_stateSwitcher, m_titleText, m_newRankKey, m_oldRankKey, m_tutorialObjectsHighlightWindow, m_headerInOutFx);
}

void LeaguesRankUpPopup::SetupUIState(int newRank) {
    bool isNew = m_leaguesDataContainer->GetHighestRankSeen() < newRank;
    m_stateSwitcher->ChangeState(
        ToString(isNew ? LeaguesRankUpState::NewRankReached : LeaguesRankUpState::OldRankReached));
    m_titleText->SetArgument("rank", m_leaguesDataProvider->GetRankNameLocalized(newRank));
    m_titleText->SetKey((isNew ? m_newRankKey : m_oldRankKey).Value);
    auto& ranks = m_leaguesDataProvider->GetRankConfig()->GetRanks(m_leaguesDataProvider->GetMaxRankToShow());
    if (ranks.empty() || ranks.front()->RankId != newRank || !m_headerInOutFx) return;
    // The badge of the first rank is so large that the title bends around it from below.
    m_headerInOutFx->SetRadiusEnd(-700);
    auto header = m_headerInOutFx->Owner();
    header->SetLocalPosition(header->LocalPosition() - Vec2(0, 300));
}

void LeaguesRankUpPopup::HighlightNewRank(const Ref<LeagueRanksPopup>& ranksPopup, int newRankID) {
    HighlightAsync(ranksPopup, newRankID).Forget();
}

Task<> LeaguesRankUpPopup::HighlightAsync(Ref<LeagueRanksPopup> ranksPopup, int newRankID) {
    Ref<LeaguesRankUpPopup> self = this;
    SetupUIState(newRankID);
    auto badge = ranksPopup->Bar()->BadgeOf(newRankID);
    if (!badge) {
        LogError("The ladder of ranks does not show rank " + std::to_string(newRankID) + ".");
        co_return Close();
    }
    ranksPopup->BlockScrolling(true);
    badge->ChangeRankState(LeagueRankState::Selected, LeagueRankPlacement::RanksPopup);
    m_tutorialObjectsHighlightWindow->SetModel(
        New<TutorialObjectsHighlightModel>(std::vector{badge->Owner()}, "", Action<>()));
    co_await m_tutorialObjectsHighlightWindow->HighlightAsync(DestroyToken());
    if (ranksPopup) ranksPopup->BlockScrolling(false);
    if (self) Close();
}

bool LeaguesRankUpPopup::ShowPopupPreview(int state) {
    if (state > 0) return false;
    SetupUIState(4);
    return true;
}

COMPONENT(LeaguesRankUpPopup);

// --- the avatar for the highest rank

void LeaguesAvatarRewardPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_playerBadge, m_rewardBadge);
}

void LeaguesAvatarRewardPopup::Setup(const std::string& avatarId) {
    auto own = m_badgeSpriteMapping->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
    m_playerBadge->SetBadge(own);
    m_playerBadge->SetNimbraPeakCrown(m_playerProfile->GetNimbraPeakData());
    m_rewardBadge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(avatarId));
}

bool LeaguesAvatarRewardPopup::ShowPopupPreview(int state) {
    if (state > 0) return false;
    Setup("1031");
    return true;
}

COMPONENT(LeaguesAvatarRewardPopup);

// --- the help

void LeaguesInfoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_leaderboardSizeInfo);
}

void LeaguesInfoPopup::OnAwake() {
    if (auto evt = m_leaguesDataProvider->GetLeaguesEvent(); evt && m_leaderboardSizeInfo)
        m_leaderboardSizeInfo->SetArgument("count", evt->rankConfig.groupSize);
    Popup::OnAwake();
}

COMPONENT(LeaguesInfoPopup);

}  // namespace game::events::league
