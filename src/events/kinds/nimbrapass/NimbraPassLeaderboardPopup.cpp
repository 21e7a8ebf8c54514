// The challenge of the Nimbra pass: after the last tier the tokens count against others. Offline it shows the last
// known place. When the pass has ended, its button plays the end.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/hub/EventManager.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/ui/EventPopup.h"
#include "events/ui/EventPopupWidgets.h"
#include "events/ui/LeaderboardControl.h"
#include "events/ui/RewardLayout.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/skins/NimbraPassContent.h"

namespace game::events::nimbrapass {
namespace {

using runtime::Show;

// Each refresh ends in one of two looks: ShowOnline, which also saves time, place and score in the
// data provider's container, or ShowOffline, which reads them back. The popup holds the event's id
// and looks the pass up again when needed. Once ShowOnline finds that the pass has ended, the
// claim button replaces the close button, and PlayEnd becomes the way out.
class NimbraPassLeaderboardPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void OnDestroyed() override;
    void BackButtonPress() override;  // Once the pass has ended, this plays the end.

    Ref<contracts::IPopupContent> GetPopupContent() override { return m_dataProvider->Content(); }

protected:
    bool CoversHomeScreen() const override { return true; }

    void OnDisappearing() override;

private:
    // Null once the provider no longer has the pass, so check the result after every wait.
    // ShowOnline relies on RefreshAsync having done so.
    Ref<NimbraPassEvent> Pass() { return m_dataProvider->Find(m_eventId); }

    void Refresh() { RefreshAsync().Forget(); }

    Task<> RefreshAsync();
    bool IsFresh(const NimbraPassEvent& pass);
    void ShowOnline();
    void ShowOffline();
    records::Player LocalPlayer(int score);
    Ref<LeaderboardControlModel> MakeModel(const NimbraPassEvent& pass);
    void PlayEnd();
    Task<> PlayEndAsync();

    Ref<LeaderboardControlBase> m_leaderboard;
    Ref<Entity> m_offlineContainer, m_loadingSpinner, m_ongoingText, m_endedText;
    Ref<ui::LocalizedRichText> m_offlineLastUpdateTime;
    Ref<EventLeaderboardRow> m_offlinePlayerRow;
    Ref<Button> m_claimButton;
    Ref<EventPopupSwapButton> m_popupSwapButton;
    Ref<Entity> m_mainPopup;  // The template of the track.

    std::string m_eventId;
    Ref<IDisposable> m_focus;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    Inject<contracts::INimbraPassEndCoordinator> m_endCoordinator;
    Inject<bases::PlayerProfileBase> m_playerProfile;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
};

void NimbraPassLeaderboardPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_leaderboard, m_offlineContainer, m_loadingSpinner, m_ongoingText, m_endedText, m_offlineLastUpdateTime);
    STORED(m_offlinePlayerRow, m_claimButton, m_popupSwapButton, m_mainPopup);
}

void NimbraPassLeaderboardPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    m_eventId = ev ? ev->Id() : "";
    auto pass = Pass();
    if (!pass) return CloseImmediate();
    if (auto content = m_dataProvider->Content()) content->Apply(this, m_gameParameters);
    auto token = m_eventManager->GetTokenIconSprite(pass, /*isFirstAttempt=*/false);
    m_leaderboard->SetupRowIcons(token);
    m_offlinePlayerRow->SetTokenIcon(token);
    m_claimButton->OnClick().Add(this, &NimbraPassLeaderboardPopup::PlayEnd);
    m_popupSwapButton->Setup(pass, m_mainPopup);
    UpdateTimer(/*animateClock=*/false);
    RegisterUpdate();
    // The look for an ended pass is chosen only during a refresh, so the end of the event has to
    // start one.
    RaiseFinishedEvent.Add(this, &NimbraPassLeaderboardPopup::Refresh);
    // The callback holds this popup, so OnDestroyed has to end the subscription. Losing the focus
    // does nothing.
    m_focus = m_hardwareEvents->OnAppFocus()->Subscribe([this](bool isFocused) {
        if (isFocused) Refresh();
    });
    if (!m_dataProvider->Container.ChallengeInfogramShown()) {
        m_dataProvider->Container.SetChallengeInfogramShown(true);
        OnInfoButtonClicked();
    }
    Refresh();
}

void NimbraPassLeaderboardPopup::OnDestroyed() {
    EventPopup::OnDestroyed();
    // Null if Setup closed the popup early, before it subscribed, because the pass was not found.
    if (m_focus) m_focus->Dispose();
}

// --- the ranking

Task<> NimbraPassLeaderboardPopup::RefreshAsync() {
    auto ct = DestroyToken();
    auto pass = Pass();
    Show(m_loadingSpinner, true);
    // Fresh data skips the flush, since the right side is only awaited when the left is false.
    // Otherwise the flush result alone decides between the two looks.
    bool isOnline = (pass && IsFresh(*pass)) || co_await m_clientOperationManager->FlushAsync();
    ct.ThrowIfCancelled();
    Show(m_loadingSpinner, false);
    // The wait may have brought a new event object or removed the pass, so the one fetched above
    // must not be used from here on.
    m_eventReference = Pass();
    if (!m_eventReference) co_return Close();
    UpdateTimer(/*animateClock=*/false);
    isOnline ? ShowOnline() : ShowOffline();
}

bool NimbraPassLeaderboardPopup::IsFresh(const NimbraPassEvent& pass) {
    constexpr int64_t COOLDOWN_MS = 5000;
    // With the last online time at 12000, the data is recent at 16999 and no longer at 17000. A
    // pass without a group or one that has ended is never fresh, so the final ranking is shown
    // only after a successful flush.
    bool isRecent = m_timeProvider->GetTimeMs() - m_dataProvider->Container.LastOnlineTime() < COOLDOWN_MS;
    return isRecent && pass.IsChallengeActive() && !m_eventManager->HasEventEnded(Pass());
}

void NimbraPassLeaderboardPopup::ShowOnline() {
    auto pass = Pass();
    auto& known = m_dataProvider->Container;
    known.SetLastOnlineTime(m_timeProvider->GetTimeMs());
    known.SetLastLeaderboardPosition(pass->position);
    known.SetLastLeaderboardScore(pass->score);
    bool hasEnded = m_eventManager->HasEventEnded(pass);
    Show(m_offlineContainer, false);
    Show(m_leaderboard, true);
    Show(m_ongoingText, !hasEnded);
    Show(m_endedText, hasEnded);
    // The claim and close buttons must stay opposites, because BackButtonPress looks at whether
    // the close button is active to choose between closing and playing the end.
    Show(m_claimButton, hasEnded);
    Show(m_closeButton, !hasEnded);
    Show(m_popupSwapButton, !hasEnded);
    if (hasEnded) audio::Core::PostEvent("ui/ui_eventend_celebration");
    m_leaderboard->SetModel(MakeModel(*pass));
}

void NimbraPassLeaderboardPopup::ShowOffline() {
    auto& known = m_dataProvider->Container;
    Show(m_leaderboard, false);
    Show(m_offlineContainer, true);
    auto seconds = static_cast<double>(m_timeProvider->GetTimeMs() - known.LastOnlineTime()) / 1000;
    // At least a minute is shown: 20 seconds become 60, and so does a negative span after the
    // clock was set back, while 150 stay 150. A place of 0 means that none is known, and hides
    // both time and row.
    m_offlineLastUpdateTime->SetArgument("Time", ui::Localizer::GetLocalizedTimeSpan(std::max(seconds, 60.0)));
    int place = known.LastLeaderboardPosition(), score = known.LastLeaderboardScore();
    Show(m_offlineLastUpdateTime, place > 0);
    Show(m_offlinePlayerRow, place > 0);
    if (place > 0)
        m_offlinePlayerRow->Setup(LocalPlayer(score), place, /*localPlayer=*/true, {}, /*showPositionMedals=*/false,
                                  /*eventEnded=*/false, /*showChestForReward=*/false);
}

records::Player NimbraPassLeaderboardPopup::LocalPlayer(int score) {
    return {.name = m_playerProfile->GetPlayerName(),
            .score = score,
            .avatar = m_playerProfile->GetPlayerAvatar(),
            .playerTag = m_playerProfile->GetPlayerTag()};
}

// Until the server has found others, the player is alone in the first place.
Ref<LeaderboardControlModel> NimbraPassLeaderboardPopup::MakeModel(const NimbraPassEvent& pass) {
    auto model = New<LeaderboardControlModel>();
    // This is a copy, so the player added and the score changed below do not reach the event
    // itself.
    model->Leaderboard = pass.eoc && pass.eoc->leaderboard ? *pass.eoc->leaderboard : Leaderboard();
    if (pass.eoc) model->LeaderboardRewards = pass.eoc->rewards;
    auto& players = model->Leaderboard->players;
    if (players.empty()) players.push_back(LocalPlayer(pass.score));
    // A lone player is first whatever the position says. At place 3 of 20, players[2] gets the
    // pass's own score, which the list may not have yet. A place outside the list changes no row.
    // The list is not sorted again.
    int place = players.size() == 1 ? 1 : pass.position;
    if (place >= 1 && place <= std::ssize(players)) players[place - 1].score = pass.score;
    model->EventEnded = m_eventManager->HasEventEnded(Pass());
    model->PlayerPositionOneBased = place;
    model->PlayerLocalScore = pass.score;
    return model;
}

// --- the end

void NimbraPassLeaderboardPopup::BackButtonPress() {
    m_closeButton->Owner()->IsActive() ? EventPopup::BackButtonPress() : PlayEnd();
}

void NimbraPassLeaderboardPopup::PlayEnd() {
    // The flag keeps the popup open and also stops a second start: the first call finds false and
    // sets it, while a second tap or the back button finds true and does nothing.
    if (!std::exchange(m_preventClose, true)) PlayEndAsync().Forget();
}

Task<> NimbraPassLeaderboardPopup::PlayEndAsync() {
    auto ct = DestroyToken();
    m_claimButton->SetInteractable(false);
    audio::Core::PostEvent("ui/ui_reward_claim");
    auto end = m_endCoordinator->RunEndSequenceAsync(Pass(), ct);
    // Waits for the end without throwing, so that after a failure the flag is still released, the
    // text shown and the popup closed. Only then does Result pass the failure on. If the popup was
    // destroyed meanwhile, the next line stops before its widgets are touched.
    co_await Settled(end);
    ct.ThrowIfCancelled();
    m_preventClose = false;
    // Otherwise a later visit to the home screen plays the end.
    if (auto pass = Pass(); pass && !pass->RewardsClaimed())
        ui::PopupHost::ShowFloatingText("ERRORS/serverConnectionRequired");
    Close();
    end.Result();  // Throws its failure, which is then logged.
}

void NimbraPassLeaderboardPopup::OnDisappearing() {
    // A position of 0 is not saved, so it cannot replace a real place that was shown before.
    if (auto pass = Pass(); pass && pass->position > 0)
        m_eventInMemoryCache->SetLastShownValues(m_eventId, pass->score, pass->position);
    EventPopup::OnDisappearing();
}

class NimbraPassChallengeInfogram : public ui::Popup {  // It also shows the avatars that the best players win.
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_avatars);
    }

    void OnStart() override {
        // No event is handed to this popup, so it asks for the current pass itself. Without a pass
        // or a challenge the avatars are not set up.
        auto pass = m_dataProvider->CurrentPass();
        if (pass && pass->eoc) m_avatars->SetupAvatarsContainer(pass->eoc->rewards);
    }

private:
    Ref<SeasonPassAvatarsContainer> m_avatars;
    Inject<NimbraPassDataProvider> m_dataProvider;
};

COMPONENT(NimbraPassLeaderboardPopup);
COMPONENT(NimbraPassChallengeInfogram);

}  // namespace
}  // namespace game::events::nimbrapass
