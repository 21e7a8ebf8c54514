// The main screen of the expert mode: the path of the run, the play button and the chest. It shows what its controller
// hands over, and plays one thing after the other. The play button waits until all has been played.
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/kinds/expert/ExpertModeEffects.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeLevelPath.h"
#include "events/kinds/expert/ExpertModePlayButton.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/sound/sessions/ExpertModeRadioSession.h"
#include "shared/ui/effects/ZoomEffect.h"
#include "shared/ui/popups/CloudTransitionPopup.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::events::expert {
namespace {

using PathModel = ExpertModeEventPopupModel;
using Blocker = ExpertModePlayBlocker;
using Radio = sound::ExpertModeRadioSession;

class ExpertModeEventPopup : public EventPopupModelControlBase<PathModel> {
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnAwake() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void OnEventTimerExpired() override;
    void BackButtonPress() override;
    void Close() override;
    void OnDestroyed() override;

protected:
    void OnModelUpdate(const Ref<PathModel>& model, const Ref<PathModel>& previous) override;

private:
    void ChoosePath(int levelCount);
    void ShowStreak(const PathModel& model, bool isFirst);
    void ShowPath(const PathModel& model);
    void ShowRunState(const PathModel& model);
    void SetBlocked(Blocker blocker, bool isBlocked);

    void OnIntroCompleted();
    void OnProgressPlayed();
    void OnFailurePlayed();
    Task<> ShowInfogramAsync();
    void OnInfogramClosed();
    Task<> ShowcaseChestAsync();
    void ShowFailedMessage(bool visible);
    Task<> ShowFailedMessageLaterAsync();
    Task<> CloseLaterAsync();

    void PlayChest();
    Task<> PlayChestAsync();
    void Play();
    Task<> CloseBehindCloudsAsync(Ref<ui::CloudTransitionPopup> clouds, bool isLaunching);
    void CloseInputBlocker();

    Ref<RichText> m_progressLabel;
    Ref<ExpertModeFailedMessage> m_failedMessage;
    Ref<ExpertModePlayButton> m_playButton;
    Ref<ui::ZoomEffect> m_zoomEffect;
    std::vector<Ref<ExpertModeLevelPath>> m_levelPaths;  // One for each shape. The best one is shown.
    Ref<ExpertModeChestButton> m_chestButton;
    Ref<ExpertModeStreakFlag> m_streakFlag;
    Ref<ExpertModeCelebrationOverlay> m_celebration;

    // The entry of m_levelPaths that ChoosePath has picked. It is null until the first model
    // arrives.
    Ref<ExpertModeLevelPath> m_levelPath;
    Ref<ui::InputBlockerPopup> m_inputBlocker;  // It is there during the intro.
    // None of these flags goes back to false, so what they guard happens once in the life of the
    // popup.
    bool m_closeRequested = false, m_exitingBehindClouds = false, m_launchingLevel = false;
    bool m_autoCloseStarted = false, m_chestShowcased = false, m_chestFlowStarted = false;
    Inject<ExpertModeEventPopupController> m_controller;
    Inject<contracts::IGameModeService> m_gameModeService;
};

void ExpertModeEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_progressLabel, m_failedMessage, m_playButton, m_zoomEffect, m_levelPaths, m_chestButton, m_streakFlag);
    STORED(m_celebration);
}

// --- opening

void ExpertModeEventPopup::Init(const Ref<ui::PopupHost>& host, const Content& content) {
    m_controller->MarkInteraction();
    audio::RadioChannel<Radio::OnPopupOpened>::Send();
    EventPopup::Init(host, content);
}

void ExpertModeEventPopup::OnAwake() {
    EventPopup::OnAwake();
    // The shape is chosen only with the first model, so all paths are connected beforehand.
    for (auto& path : m_levelPaths) {
        path->IntroCompleted.Add(this, &ExpertModeEventPopup::OnIntroCompleted);
        path->ProgressPlayed.Add(this, &ExpertModeEventPopup::OnProgressPlayed);
        path->FailurePlayed.Add(this, &ExpertModeEventPopup::OnFailurePlayed);
        path->ChestReached.Add(this, &ExpertModeEventPopup::PlayChest);
    }
    m_playButton->Clicked.Add(this, &ExpertModeEventPopup::Play);
}

void ExpertModeEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    ClearModel();
    m_eventReference = m_controller->Open(Ref(this), ev, DestroyToken());
    // Without an event there is nothing to animate, so the popup closes at once and the controller
    // is not started.
    if (!m_eventReference) {
        LogError("ExpertModeEventPopup: no ExpertModeEvent to display");
        return CloseImmediate();
    }
    UpdateTimer(/*animateClock=*/true);
    m_zoomEffect->StartZoomEffect(/*isZoomIn=*/true, {});
    m_controller->Start();
}

// --- the model

void ExpertModeEventPopup::OnModelUpdate(const Ref<PathModel>& model, const Ref<PathModel>& previous) {
    constexpr float ENTER_AMPLITUDE = 0.5f;
    bool isFirst = !previous;
    if (isFirst) {
        // The shape is chosen once and kept for later models, so the path does not change under
        // the player.
        ChoosePath(model->TotalLevels);
        if (model->OpenedInMeta)
            Signals::Send(contracts::HapticsSignals::ContinuousEffect{.Amplitude = ENTER_AMPLITUDE,
                                                                      .Duration = m_zoomEffect->ZoomInDuration()});
        // Keeps the player from tapping during the intro. CloseInputBlocker takes it away again.
        if (model->PlayIntro) m_inputBlocker = ui::PopupHost::Show<ui::InputBlockerPopup>();
    }
    m_progressLabel->SetText(std::to_string(model->LevelsCompleted) + "/" + std::to_string(model->TotalLevels));
    m_playButton->SetModel(model);
    m_chestButton->SetRewards(model->ChestRewards);
    ShowStreak(*model, isFirst);
    ShowPath(*model);
    // This has to follow ShowPath, which sets blocks without refreshing the button. ShowRunState
    // ends up in SetBlocked, which refreshes it once they are all in place.
    ShowRunState(*model);
    if (model->IsChestPending() && !model->PlayProgress) PlayChest();  // Otherwise the path reaches it first.
}

// The spot counts have the order of m_levelPaths, so the index that comes back fits both lists. An
// index outside of them throws.
void ExpertModeEventPopup::ChoosePath(int levelCount) {
    std::vector<int> spotCounts;
    for (auto& path : m_levelPaths) spotCounts.push_back(path->SpotCount());
    m_levelPath =
        m_levelPaths.at(static_cast<std::size_t>(ExpertModePathLayout::GetBestPathIndex(levelCount, spotCounts)));
    for (auto& path : m_levelPaths) path->Owner()->SetActive(path == m_levelPath);
}

void ExpertModeEventPopup::ShowStreak(const PathModel& model, bool isFirst) {
    // Has to be read before the next line changes the activity. A flag that appears is shown anew,
    // and one already visible only gets its number of days.
    bool wasHidden = isFirst || !m_streakFlag->Owner()->IsActiveSelf();
    m_streakFlag->Owner()->SetActive(model.ShowStreak());
    if (!model.ShowStreak()) return;
    if (wasHidden)
        m_streakFlag->Show(model.Streak, /*animate=*/isFirst && model.OpenedInMeta);
    else
        m_streakFlag->SetDays(model.Streak);
}

void ExpertModeEventPopup::ShowPath(const PathModel& model) {
    // Cleared before the early return, so that a hidden path cannot leave the button waiting for
    // progress that will not be played.
    m_playButton->SetBlocked(Blocker::Progress, false);
    if (model.RestartPending) return m_levelPath->Hide();
    // The intro block is only set here. A later model without an intro must not lift it while the
    // intro still plays, so that is left to OnIntroCompleted.
    if (model.PlayIntro) m_playButton->SetBlocked(Blocker::Intro, true);
    m_playButton->SetBlocked(Blocker::Failure, model.PlayFailure);
    m_playButton->SetBlocked(Blocker::Progress, model.PlayProgress);
    // The blocks are set before this, so a signal that came during Build would already find the
    // block it has to lift.
    m_levelPath->Build(model);
    m_controller->MarkProgressShown(model);
}

void ExpertModeEventPopup::ShowRunState(const PathModel& model) {
    // The message about a lost run waits for the animation. If one is still to play,
    // OnFailurePlayed or OnProgressPlayed shows the message afterwards.
    bool isPlayed = model.RestartPending || !model.PlayFailure;
    bool isMessageDue = isPlayed && !(model.EventEndedMidRun && model.PlayProgress);
    m_failedMessage->SetEventEnded(model.EventEndedMidRun);
    ShowFailedMessage(model.IsRunLost() && isMessageDue);
    // After a loss or with a chest pending, the buttons for closing and for information are
    // hidden. The popup then closes on its own, through CloseLaterAsync or PlayChestAsync.
    bool canLeave = !model.IsRunLost() && !model.IsChestPending();
    m_closeButton->Owner()->SetActive(canLeave);
    m_infoButton->Owner()->SetActive(canLeave);
    if (model.IsRunLost() && isMessageDue) CloseLaterAsync().Forget();
}

// Changes one block and refreshes the button at once. ShowPath goes to the button directly,
// because it changes several in a row.
void ExpertModeEventPopup::SetBlocked(Blocker blocker, bool isBlocked) {
    m_playButton->SetBlocked(blocker, isBlocked);
    m_playButton->UpdateVisibility();
}

void ExpertModeEventPopup::OnEventTimerExpired() {
    if (!m_closeRequested) m_controller->Refresh(/*playIntro=*/false);
}

// --- the first visit

void ExpertModeEventPopup::OnIntroCompleted() {
    // The infogram block comes before the intro block is lifted. In the other order, the play
    // button could appear for a moment in between.
    if (Model->ShowInfogram) m_playButton->SetBlocked(Blocker::Infogram, true);
    SetBlocked(Blocker::Intro, false);
    if (Model->ShowInfogram) return ShowInfogramAsync().Forget();
    CloseInputBlocker();
    ShowcaseChestAsync().Forget();
}

void ExpertModeEventPopup::CloseInputBlocker() {
    // The member is emptied before the blocker closes, so further calls, such as the one in
    // OnDestroyed, do nothing.
    if (auto blocker = std::exchange(m_inputBlocker, nullptr)) blocker->CloseImmediate();
}

Task<> ExpertModeEventPopup::ShowInfogramAsync() {
    constexpr float DELAY = 0.4f;
    co_await Delay(DELAY, DestroyToken());
    // The input blocker stays through the delay and goes before the infogram opens, so that the
    // player can close it.
    CloseInputBlocker();
    m_controller->MarkInfogramShown();
    // Without an infogram the flow goes on as if it had been closed. Otherwise its block would
    // stay on the play button.
    if (auto infogram = ShowCustomInfoPopup())
        infogram->OnCloseActions().push_back({this, &ExpertModeEventPopup::OnInfogramClosed});
    else
        OnInfogramClosed();
}

void ExpertModeEventPopup::OnInfogramClosed() {
    SetBlocked(Blocker::Infogram, false);
    ShowcaseChestAsync().Forget();
}

Task<> ExpertModeEventPopup::ShowcaseChestAsync() {
    constexpr float DELAY = 0.3f, SECONDS = 3;
    auto ct = DestroyToken();
    co_await WaitUntil([this] { return !m_zoomEffect->IsZooming(); }, ct);
    co_await Delay(DELAY, ct);
    // Judged after the waits, because the model may have changed meanwhile.
    bool isRunOpen = !Model->IsRunLost() && !Model->RestartPending && Model->LevelsCompleted < Model->TotalLevels;
    // The exchange stands last, so the showcase counts as done only if nothing else has prevented
    // it.
    if (!isRunOpen || m_closeRequested || m_launchingLevel || std::exchange(m_chestShowcased, true)) co_return;
    m_chestButton->ShowcaseRewards(SECONDS, ct);
}

// --- a lost run

void ExpertModeEventPopup::OnProgressPlayed() {
    SetBlocked(Blocker::Progress, false);
    // Progress normally ends here. If the event ended in the middle of the run, ShowRunState has
    // held back the message, and it follows now.
    if (!Model->EventEndedMidRun) return;
    ShowFailedMessageLaterAsync().Forget();
    CloseLaterAsync().Forget();
}

void ExpertModeEventPopup::OnFailurePlayed() {
    SetBlocked(Blocker::Failure, false);
    // A restart that is already pending needs neither the message nor the automatic close.
    if (Model->RestartPending) return;
    ShowFailedMessageLaterAsync().Forget();
    audio::RadioChannel<Radio::OnExpertModeLevelFail>::Send();
    CloseLaterAsync().Forget();
}

// Message and block change together, so the play button is not offered beside the message.
void ExpertModeEventPopup::ShowFailedMessage(bool visible) {
    m_failedMessage->SetVisible(visible);
    SetBlocked(Blocker::FailedMessage, visible);
}

Task<> ExpertModeEventPopup::ShowFailedMessageLaterAsync() {
    constexpr float DELAY = 0.4f;
    // Blocks at once rather than after the delay, or the play button could show up during the 0.4
    // seconds.
    SetBlocked(Blocker::FailedMessage, true);
    co_await Delay(DELAY, ModelToken());  // Another model decides anew.
    ShowFailedMessage(/*visible=*/true);
    m_failedMessage->SlideIn();
}

Task<> ExpertModeEventPopup::CloseLaterAsync() {
    constexpr float DELAY = 4;
    // Several paths lead here, and the first one starts the 4 seconds. Later calls do not prolong
    // them.
    if (std::exchange(m_autoCloseStarted, true)) co_return;
    co_await Delay(DELAY, DestroyToken());
    // The wait outlives a change of model, so a restart that came in the meantime has to be
    // checked here.
    if (!m_closeRequested && !Model->RestartPending) Close();
}

// --- the chest

void ExpertModeEventPopup::PlayChest() {
    // Both OnModelUpdate and the path's ChestReached call this, and the flag lets the chest play
    // once.
    if (!std::exchange(m_chestFlowStarted, true)) PlayChestAsync().Forget();
}

// The order is celebration, received rewards, claim, close. The claim waits until the player has
// closed the rewards.
Task<> ExpertModeEventPopup::PlayChestAsync() {
    constexpr float CLOSE_DELAY = 1.5f;
    auto ct = DestroyToken();
    if (!co_await m_celebration->PlayAsync(ct)) co_return;
    auto ev = m_controller->CurrentEvent();
    if (!ev) co_return Close();
    if (auto chest = m_chestButton->ShowReceived(ev)) {
        chest->FlyUntargetedRewardsToScreenBottom = !Model->OpenedInMeta;
        // The popup may be gone altogether by then, so a null reference ends the wait as well.
        co_await WaitUntil([chest] { return !chest || chest->IsClosed(); }, ct);
    }
    if (!co_await m_controller->ClaimChestAsync(ev->Id(), ct)) co_return;
    co_await Delay(CLOSE_DELAY, ct);
    if (!m_closeRequested) Close();
}

// --- leaving

void ExpertModeEventPopup::Play() {
    if (m_launchingLevel) return;
    if (!m_controller->Play()) return Close();
    // Set only after the controller has agreed. OnDestroyed passes it on to the radio, and
    // ShowcaseChestAsync stops because of it.
    m_launchingLevel = true;
    m_playButton->LockForLaunch();
    auto clouds = ui::PopupHost::GetOpenedPopup<ui::CloudTransitionPopup>();
    // With no clouds on screen there is nothing to hide behind, and the popup leaves in the usual
    // way.
    if (!clouds) return Close();
    CloseBehindCloudsAsync(clouds, /*isLaunching=*/true).Forget();
}

Task<> ExpertModeEventPopup::CloseBehindCloudsAsync(Ref<ui::CloudTransitionPopup> clouds, bool isLaunching) {
    co_await WaitUntil([clouds] { return !clouds || clouds->AreCloudsIn(); }, DestroyToken());
    // Set directly instead of through Close(), so a launch behind clouds does not call
    // EndExpiredEvent.
    m_closeRequested = true;
    if (isLaunching)
        CloseImmediate();
    else
        EventPopup::Close();
}

void ExpertModeEventPopup::Close() {
    // The clouds are already on their way and will close the popup, so another request is ignored.
    if (m_exitingBehindClouds) return;
    if (!std::exchange(m_closeRequested, true)) m_controller->EndExpiredEvent();
    Signals::Send(landing::LandingScreenManager::SkipAutoPopup{});
    // Outside the meta, the popup leaves behind clouds if there are any for the level transition.
    // In all other cases it zooms out.
    if (Model && !Model->OpenedInMeta) {
        if (auto clouds = ui::CloudTransitionPopup::GetOpened(m_gameModeService->Rules().LevelTransitionStyle)) {
            m_exitingBehindClouds = true;
            clouds->Open({});
            return CloseBehindCloudsAsync(clouds, /*isLaunching=*/false).Forget();
        }
    }
    // The base is named explicitly, since a plain Close() would come back to this method.
    m_zoomEffect->StartZoomEffect(/*isZoomIn=*/false, [this] { EventPopup::Close(); });
}

void ExpertModeEventPopup::BackButtonPress() {
    // Going back is ignored during a zoom, before the first model, and while a chest is pending,
    // so the chest is not skipped.
    bool isBusy = m_zoomEffect->IsZooming() || !Model || Model->IsChestPending();
    if (!isBusy) EventPopup::BackButtonPress();
}

void ExpertModeEventPopup::OnDestroyed() {
    audio::RadioChannel<Radio::OnPopupClosed>::Send({.LaunchingLevel = m_launchingLevel});
    // If the popup goes away during the intro, the input blocker would otherwise stay on screen.
    CloseInputBlocker();
    EventPopupModelControlBase::OnDestroyed();
}

COMPONENT(ExpertModeEventPopup);

}  // namespace
}  // namespace game::events::expert
