#include "events/kinds/league/LeaguesBanner.h"

#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/league/LeaguesController.h"
#include "foundation/records/GameModes.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/popups/GenericPlayPopup.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::league {

using contracts::PlayPopupButtonCloseClick;

void LeaguesBanner::Describe(Fields& f) {
    EventBanner::Describe(f);
    STORED(m_timer, m_rankIcon, m_scrollableBar, m_leagueRankText, m_hideShowAnimation);
}

void LeaguesBanner::OnEnabled() {
    EventBanner::OnEnabled();
    Signals::Connect<PlayPopupButtonCloseClick>(this, &LeaguesBanner::OnPlayPopupClosing);
}

void LeaguesBanner::OnDisabled() {
    EventBanner::OnDisabled();
    Signals::Disconnect<PlayPopupButtonCloseClick>(this, &LeaguesBanner::OnPlayPopupClosing);
}

void LeaguesBanner::OnDestroyed() {
    EventBanner::OnDestroyed();
    if (m_countdown) m_countdown->Dispose();
}

void LeaguesBanner::OnPlayPopupClosing() {
    if (m_hideShowAnimation && m_bannerLocation == Location::PlayPopup) m_hideShowAnimation->Play("LeaguesBannerHide");
}

void LeaguesBanner::Setup(const Ref<events::Event>& ev, Location bannerLocation) {
    m_bannerLocation = bannerLocation;
    m_leaguesEvent = ev.As<LeaguesEvent>();
    if (auto earlier = std::exchange(m_countdown, nullptr)) earlier->Dispose();
    if (!m_leaguesEvent) return;
    m_countdown = m_timer->UpdateTimerSubscription(m_eventManager->GetTimeLeft(m_leaguesEvent), /*showFinished=*/true);
    int rank = m_provider->GetCurrentRankId();
    m_rankIcon->Show(rank, LeagueRankState::Unlocked, LeagueRankPlacement::LeaguesRankBar);
    m_leagueRankText->SetText(m_provider->GetRankTitle(rank));

    int score = ScoreAfterLevel();
    auto model = m_provider->GetLeaguesLeaderboardModel(score);
    if (model.As<LeaguesLeaderboardLevelCompleteModel>())
        m_waitingModel = model;
    else if (model)
        m_scrollableBar->SetModel(model);
    m_leaguesEventManager
        ->ChangeState(m_leaguesEvent->Id(), [score](LeaguesEventData& data) { data.lastSeenScore = score; })
        .Forget();
    m_container->SetLastSeenRank(rank);
}

// The popup of a won level opens just before the level's points are booked.
int LeaguesBanner::ScoreAfterLevel() {
    int score = m_leaguesEvent->score;
    auto history = m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared);
    auto* last = history->Last();
    if (m_bannerLocation != Location::LevelComplete || !last || !last->Completed) return score;
    for (auto& gained : m_eventManager->GetEventScoresForLevel({m_leaguesEvent}, m_playerStatistics))
        if (gained.eventId == m_leaguesEvent->Id()) score += gained.score;
    return score;
}

Routine LeaguesBanner::Advance(int) {
    auto model = std::exchange(m_waitingModel, nullptr);
    if (!model) co_return;
    m_scrollableBar->SetModel(model);
    // The popup of a won level closes by itself once its banners have played.
    constexpr float MOST_SECONDS = 5, READING_SECONDS = 0.7f;
    for (float left = MOST_SECONDS; left > 0 && m_scrollableBar->IsMoving(); left -= Time::Delta()) co_await Frames();
    if (m_bannerLocation == Location::LevelComplete) co_await Seconds(READING_SECONDS);
}

COMPONENT(LeaguesBanner);

// --- Where the popups find it.

class LeaguesBannerSource : public EventBannerSource {
public:
    LeaguesBannerSource() : EventBannerSource(2) {}

    std::optional<Offer> FindBanner(records::EventBannerLocation location) override {
        using State = records::LeaguesEventState;
        auto evt = m_provider->GetLeaguesEvent();
        auto state = m_controller->GetLeaguesEventState();
        if (!evt || !evt->leaderboard || location == records::EventBannerLocation::LevelGoals) return {};
        if (state != State::Active && state != State::TutorialState) return {};
        auto templates = m_provider->GetTemplates();
        auto original = templates ? templates->m_leaguesLevelCompleteSrollableBarTemplate : nullptr;
        auto banner = original ? original->Find<LeaguesBanner>() : nullptr;
        if (!banner) return {};
        return Offer{.event = evt, .bannerTemplate = banner, .hasOwnContainer = true};
    }

private:
    Inject<LeaguesDataProvider> m_provider;
    Inject<LeaguesController> m_controller;
};

static void InstallLeaguesBanner(Container& c) { c.Single<LeaguesBannerSource, EventBannerSource>(); }

INSTALLER("App", InstallLeaguesBanner, 1035);

// --- The offer.

void LeaguesPlayPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_rankIcon, m_playButton, m_maybeLaterButton);
}

void LeaguesPlayPopup::OnAwake() {
    Popup::OnAwake();
    if (m_rankIcon)
        m_rankIcon->Show(m_container->GetLastSeenRank(), LeagueRankState::Selected, LeagueRankPlacement::LeaguesTab);
    m_playButton->OnClick().Add([this] { Answer(/*plays=*/true); });
    if (m_maybeLaterButton) m_maybeLaterButton->OnClick().Add([this] { Answer(/*plays=*/false); });
}

void LeaguesPlayPopup::Answer(bool plays) {
    Close();
    if (plays) ui::PopupHost::GetOpenedPopup<ui::GenericPlayPopup>(/*showIfNotOpen=*/true);
    OnJoinAccepted(plays);
}

COMPONENT(LeaguesPlayPopup);

}  // namespace game::events::league
