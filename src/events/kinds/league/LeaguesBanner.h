// The league on the popups around a level: the time left, the rank, and the strip of the player's group.
#pragma once
#include "events/kinds/league/LeagueRanks.h"
#include "events/kinds/league/LeagueStrip.h"
#include "events/ui/EventBanner.h"

namespace game::events::league {

class LeaguesBanner : public EventBanner {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    Ref<events::Event> Event() override { return m_leaguesEvent; }

    void Setup(const Ref<events::Event>& ev, Location bannerLocation) override;

    bool CanShow(const Ref<events::Event>&, EventManager&, Location bannerLocation) override {
        return bannerLocation == Location::PlayPopup || bannerLocation == Location::LevelComplete;
    }

    std::optional<int> TierToAdvanceTo() override { return 0; }  // The strip moves when the banner's turn comes.

    Routine Advance(int tier) override;

private:
    int ScoreAfterLevel();
    void OnPlayPopupClosing();

    Ref<ui::TimerAsync> m_timer;
    Ref<LeaguesRankLevelGroup> m_rankIcon;
    Ref<LeaguesLevelCompleteScrollableBar> m_scrollableBar;
    Ref<RichText> m_leagueRankText;
    Ref<ClipPlayer> m_hideShowAnimation;

    Ref<LeaguesEvent> m_leaguesEvent;
    Ref<LeaderboardControlModel> m_waitingModel;
    Ref<IDisposable> m_countdown;
    Inject<LeaguesDataProvider> m_provider;
    Inject<LeaguesDataContainerAdapter> m_container;
    Inject<LeaguesEventManager> m_leaguesEventManager;
};

// Offers the league to a player who may join it.
class LeaguesPlayPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    Actions<bool> OnJoinAccepted;  // It is raised with true for "play" and with false for "maybe later".

private:
    void Answer(bool plays);

    Ref<LeaguesRankLevelGroup> m_rankIcon;
    Ref<Button> m_playButton, m_maybeLaterButton;
    Inject<LeaguesDataContainerAdapter> m_container;
};

}  // namespace game::events::league
