// What the player sees of the peak beside its leaderboard.
#include <fmt/format.h>

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/peak/NimbraPeakCelebrationPopup.h"
#include "events/kinds/peak/NimbraPeakEvent.h"
#include "events/kinds/peak/NimbraPeakPlayPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/DifficultyGlow.h"
#include "meta/shell/screen/PlayButton.h"
#include "meta/shell/screen/PlayScreen.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILoadedLevelInfo.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::events::peak {

// --- the play popup

void NimbraPeakPlayPopup::SetInitialGoalState() {
    // The loading state is set before anything is asked for, so a level that is found at once or
    // an error that follows replaces it, and not the other way round.
    SetContentState(ContentState::Loading);
    ShowLevelNumber(m_nimbraPeakManager->CurrentEventLevelCount());
    // With no level at hand, the queued operations are sent first and the search goes on in the
    // callback. Its bool is ignored, because LoadAfterDownloadAsync looks for a level either way
    // and IsOffline reads the sync status itself. The callback may come after the popup is gone,
    // so self is tested before use.
    if (!TryLoadLevel())
        m_clientOperationManager->Flush([self = Ref(this)](bool) {
            if (self) self->LoadAfterDownloadAsync().Forget();
        });
}

// True means that a read was asked for, not that the level has arrived.
bool NimbraPeakPlayPopup::TryLoadLevel() {
    if (m_nimbraPeakManager->GetCurrentLevelNumber() < 0) return false;
    m_nimbraPeakManager->LoadLevelInfo();
    return true;
}

// Looks for a level twice: right after the flush, and again when a running download has settled.
// Only if both find none does the popup close with an error.
Task<> NimbraPeakPlayPopup::LoadAfterDownloadAsync() {
    // The token is taken before the wait, so that afterwards it can be tested ahead of IsClosed
    // and TryLoadLevel, which need the popup to be alive.
    auto destroyed = DestroyToken();
    if (IsClosed() || TryLoadLevel()) co_return;
    co_await Settled(m_peak->WaitForContentAsync());
    if (destroyed.IsCancelled() || IsClosed() || TryLoadLevel()) co_return;
    co_await CloseWithErrorAsync();
}

// A device with a network still counts as offline if its last sync failed.
bool NimbraPeakPlayPopup::IsOffline() const {
    return m_osprinServices->InternetReachability() == Reachability::None ||
           m_clientOperationManager->LastSyncStatus() == records::SyncStatus::Failed;
}

// An error while offline closes the popup and never reaches the base class. Other states, and an
// error while online, are passed on as usual.
void NimbraPeakPlayPopup::SetContentState(ContentState state) {
    if (state == ContentState::Error && IsOffline()) return CloseWithErrorAsync().Forget();
    PlayLevelPopup::SetContentState(state);
}

void NimbraPeakPlayPopup::SendLoadLevelEvent() { Signals::Send<contracts::LoadNimbraPeakLevelEvent>(); }

Task<> NimbraPeakPlayPopup::CloseWithErrorAsync() {
    // Waiting a frame lets the caller, such as SetContentState, return before the popup is closed.
    co_await NextFrame(DestroyToken());
    // Asked once, so that the log and the message agree. Being offline is an ordinary case and is
    // not logged as an error.
    bool isOffline = IsOffline();
    if (!isOffline) LogError(DescribeMissingLevel());
    CloseImmediate();
    ui::PopupHost::Show<ui::TroubleMessagePopup>(
        "QVMR_POPUPS/errorTitle",
        isOffline ? "QVMR_POPUPS/nimbrapeakOfflineError" : "QVMR_POPUPS/nimbrapeakEventUnavailableError");
}

// Only the log gets this text. It tells apart a player who has a peak but no playable level from
// one who has no peak at all.
std::string NimbraPeakPlayPopup::DescribeMissingLevel() {
    if (auto ev = m_nimbraPeakManager->GetCurrentEvent())
        return fmt::format("Player has active nimbra peak event with max saga level {}, but couldn't play Nimbra peak",
                           ev->maxSagaLevel);
    return fmt::format(
        "Player has network reachability, but doesn't have a nimbra peak event available, so player couldn't play "
        "Nimbra peak! Player's cached max saga level is {}",
        m_nimbraPeakManager->CachedMaxSagaLevel());
}

COMPONENT(NimbraPeakPlayPopup);

// --- the winner

void NimbraPeakCelebrationPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_preWinnerScreen, m_winnerScreen, m_winnerPlayerName, m_winnerPlayerBadge, m_playerWonText,
           m_playerLostText, m_otherWonText);
    f.Operation("Continue", this, &NimbraPeakCelebrationPopup::Continue);
}

// The close action is registered before the leaderboard is checked, so it is already in place when
// a peak without players closes the popup at once.
void NimbraPeakCelebrationPopup::Setup(const Ref<NimbraPeakEvent>& ev, Action<> onClose) {
    OnCloseActions().push_back(std::move(onClose));
    if (!ev->leaderboard || ev->leaderboard->players.empty()) return CloseImmediate();
    ShowWinner(*ev);
    StartRoutine(Celebrate());
}

// The first player of the leaderboard is taken as the winner, so the list must be in order of rank
// and not empty, which Setup has checked.
void NimbraPeakCelebrationPopup::ShowWinner(const NimbraPeakEvent& ev) {
    auto& winner = ev.leaderboard->players.front();
    bool isPlayer = winner.playerTag == m_playerProfile->GetPlayerTag();
    auto& crowns = m_playerProfile->GetNimbraPeakData().crownExpiryTimes;  // Each lasts until the next peak ends.
    // A crown that expires at the very end of this peak was won in the one before. If somebody
    // else wins now, the player has lost it.
    bool hasLostCrown = !isPlayer && std::ranges::count(crowns, ev.end) > 0;
    m_winnerPlayerBadge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(winner.avatar));
    m_winnerPlayerBadge->SetNimbraPeakCrown(/*showCrown=*/true, /*ignoreEventFlag=*/true);
    m_winnerPlayerName->SetText(winner.name);
    for (auto& text : {m_otherWonText, m_playerLostText}) text->SetArgument("Name", winner.name);
    // Exactly one of the three texts is shown: the player won, the player lost the crown to the
    // winner, or somebody else won and no crown was at stake.
    runtime::Show(m_playerWonText, isPlayer);
    runtime::Show(m_playerLostText, hasLostCrown);
    runtime::Show(m_otherWonText, !isPlayer && !hasLostCrown);
}

// Runs in unscaled time, so a changed game speed does not stretch the build-up. A skip ends the
// wait early but still goes through the same switch of screens and the sound.
Routine NimbraPeakCelebrationPopup::Celebrate() {
    constexpr double BUILD_UP = 3;  // In seconds.
    m_preWinnerScreen->SetActive(true);
    m_winnerScreen->SetActive(false);
    double end = Time::Unscaled() + BUILD_UP;
    co_await Until([this, end] { return m_isSkipped || Time::Unscaled() >= end; });
    m_preWinnerScreen->SetActive(false);
    m_winnerScreen->SetActive(true);
    audio::Core::PostEvent("ui/ui_eventend_celebration_applauseAndFireworks");
    m_hasEnded = true;
}

// A tap during the build-up only skips it, since m_hasEnded is still false. A tap on the winner's
// screen closes the popup.
void NimbraPeakCelebrationPopup::Continue() {
    m_isSkipped = true;
    if (m_hasEnded) Close();
}

COMPONENT(NimbraPeakCelebrationPopup);

// --- the play button

namespace {

class NimbraPeakPlayButton : public shell::PlayButton {
public:
    void Describe(Fields& f) override {
        PlayButton::Describe(f);
        STORED(m_levelText, m_glow);
    }

    void OnEnabled() override {
        Signals::Connect<contracts::LoadLevelInfoDoneEvent>(this, &NimbraPeakPlayButton::OnLevelInfo);
        m_eventAdded =
            m_eventManager->OnEventAdded(records::EventType::NimbraPeak, [this](const Ref<Event>&) { ShowLevel(); });
        ShowLevel();
    }

    // Undoes both subscriptions of OnEnabled, whose handlers use this button. A new one there
    // needs its counterpart here.
    void OnDisabled() override {
        Signals::Disconnect<contracts::LoadLevelInfoDoneEvent>(this, &NimbraPeakPlayButton::OnLevelInfo);
        m_eventAdded.Dispose();
    }

protected:
    ui::ViewType PopupType() const override { return ui::ViewType::Of<NimbraPeakPlayPopup>(); }

    void OnBeforeOpenPlayPopup() override {
        m_levelText->SetArgument("LevelNumber", m_nimbraPeakManager->CurrentEventLevelCount());
    }

    bool HasLevelToPlay() override { return true; }  // The popup says if there is none.

private:
    void ShowLevel() {
        OnBeforeOpenPlayPopup();
        ShowDifficultyAsync().Forget();
    }

    // The level is read ahead, since its difficulty is not known before.
    Task<> ShowDifficultyAsync() {
        auto destroyed = DestroyToken();
        // Without a level number yet, a running download may still bring one. If there is none
        // after it, the glow is left as it is.
        if (m_nimbraPeakManager->GetCurrentLevelNumber() < 1) {
            co_await Settled(m_peak->WaitForContentAsync());
            if (destroyed.IsCancelled() || m_nimbraPeakManager->GetCurrentLevelNumber() < 1) co_return;
        }
        auto loaded = m_coreManager->LoadedLevelInfo();
        if (loaded && loaded->LevelNumber() == m_nimbraPeakManager->GetCurrentLevelNumber())
            m_glow->UpdateLevelNumber(loaded->LevelNumber());
        else
            m_nimbraPeakManager->LoadLevelInfo();
    }

    void OnLevelInfo(contracts::LoadLevelInfoDoneEvent& e) {
        // The info is null when the read failed, and the glow then keeps what it showed.
        if (e.LoadedLevelInfo) m_glow->UpdateLevelNumber(e.LoadedLevelInfo->LevelNumber());
    }

    Ref<ui::LocalizedRichText> m_levelText;
    Ref<journey::DifficultyGlow> m_glow;
    Token m_eventAdded;
    Inject<EventManager> m_eventManager;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<shell::IPlayScreenPeak> m_peak;
};

COMPONENT(NimbraPeakPlayButton);

}  // namespace
}  // namespace game::events::peak
