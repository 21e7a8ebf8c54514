#include "events/kinds/riverrush/ReverOzuzCoreEvent.h"

#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "foundation/records/GameModes.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/StartUp.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::riverrush {

using contracts::LevelCompleted;
using contracts::LevelFailed;
using records::LossAversionState;

void ReverOzuzCoreEvent::Init() {
    if (IsInit()) return;
    CoreEventBase::Init();
    Signals::Connect<LevelCompleted>(this, &ReverOzuzCoreEvent::OnLevelCompleted);
    Signals::Connect<LevelFailed>(this, &ReverOzuzCoreEvent::OnLevelFailed);
}

void ReverOzuzCoreEvent::Reset() {
    CoreEventBase::Reset();
    m_hasFallen = false;
    Signals::Disconnect<LevelCompleted>(this, &ReverOzuzCoreEvent::OnLevelCompleted);
    Signals::Disconnect<LevelFailed>(this, &ReverOzuzCoreEvent::OnLevelFailed);
}

Ref<ReverOzuzEvent> ReverOzuzCoreEvent::CurrentEvent() {
    return m_eventQuery->GetEndedOrCurrentEvent<ReverOzuzEvent>().As<ReverOzuzEvent>();
}

// --- levels

void ReverOzuzCoreEvent::OnLevelCompleted(LevelCompleted& level) {
    auto evt = records::GameModeRulesTable::For(level.Mode).AffectsOtherEvents ? CurrentEvent() : nullptr;
    if (evt && evt->IsOptedIn()) m_manager->SetLevelComplete(evt->Id()).Forget();
}

// A level that was left after a few moves costs nothing. The loss also ends the attempt, so the question whether there
// was anything to lose comes first.
void ReverOzuzCoreEvent::OnLevelFailed(LevelFailed& level) {
    m_hasFallen = false;
    auto evt = level.MovesSpend ? CurrentEvent() : nullptr;
    if (!evt || m_hub->HasEventEnded(evt) || evt->IsAtTop()) return;
    m_hasFallen = evt->GetReverOzuzEventState()->LastShownPlayerStone > 0 || (evt->optInEnabled && evt->optedIn);
    m_manager->SetLevelFailed(evt->Id(), /*sagaLevel=*/0).Forget();
    m_hub->SendReverOzuzEventProgressAnalytics(evt->Id());
}

void ReverOzuzCoreEvent::FailEventRound() {
    auto evt = CurrentEvent();
    if (!evt) return;
    m_manager->ChangeState(evt->Id(), [](ReverOzuzEventState& state) { state.CurrentScore = state.WinStreak = 0; })
        .Forget();
    m_hub->SendReverOzuzLevelFailed(evt->Id(), /*sagaLevel=*/0);
    m_hub->SendReverOzuzEventProgressAnalytics(evt->Id());
}

// --- its popup

Ref<contracts::IEvent> ReverOzuzCoreEvent::LevelEndEvent() { return CurrentEvent(); }

bool ReverOzuzCoreEvent::NeedsLevelCompleteInteraction() {
    auto evt = CurrentEvent();
    return evt && !m_hub->HasEventEnded(evt) && evt->IsOptedIn();
}

void ReverOzuzCoreEvent::ShowEventPopup(Action<bool> onComplete) {
    m_hasFallen = false;
    auto evt = CurrentEvent();
    if (!evt || m_manager->IsStartPopupPending(*evt)) return onComplete(false);
    auto analytics =
        analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "", /*autoTriggered=*/false, "");
    m_eventPopupService->ShowEventPopup(evt, std::move(onComplete), analytics);
}

void ReverOzuzCoreEvent::SendEventActionAnalytics(const std::string& eventId, const std::string& actionName,
                                                  int itemId) {
    auto evt = m_manager->FindEvent(eventId);
    if (!evt) return;
    auto report = evt->GetCommonAnalyticsParameters();
    report.Set("event_id", eventId);
    report.Set("action", actionName);
    report.Set("leaderboard_position", std::to_string(evt->position));
    report.Set("item", std::to_string(itemId));
    m_analyticsManager->SendAnalyticsEvent("event_action", report);
}

// --- the warning before a level is given up

namespace {

class LossAversionStateReverOzuz : public hud::LossAversionStateBase {
public:
    LossAversionStateReverOzuz() : LossAversionStateBase(LossAversionState::ReverOzuz, "events/riverrush/LossPanel") {}

    bool CanBeShown() override { return AtStake().has_value(); }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return ScoreAnalytics(AtStake().value_or(0)); }

private:
    std::optional<int> AtStake() {
        if (!m_eventManager->IsConfigurationParticipating(CONFIGURATION)) return {};
        auto river = m_eventManager->GetCurrentEvent<ReverOzuzEvent>();
        if (!river || river->IsAtTop()) return {};
        return m_lossAversionChecker->CheckForReverOzuzLossAversion(m_playerStatistics);
    }

    Inject<EventManager> m_eventManager;
};

class ReverOzuzLoss : public Component, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_amountText, m_frameBadge); }

    void Setup(const Flow&) override {
        if (auto evt = m_eventManager->GetCurrentEvent<ReverOzuzEvent>())
            m_amountText->SetText(std::to_string(evt->score));
        auto badge = m_badges->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
        m_frameBadge->SetBadge(badge);
    }

    std::string ShownEventConfiguration() const override { return CONFIGURATION; }

private:
    Ref<RichText> m_amountText;
    Ref<ui::FrameBadgeBase> m_frameBadge;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badges;
};

void InstallReverOzuzCoreEvent(Container& c) {
    c.Single<ReverOzuzCoreEvent, contracts::ILevelEndPopup>();
    hud::BindLossAversionState<LossAversionStateReverOzuz>(c, LossAversionState::ReverOzuz);
}

COMPONENT(ReverOzuzLoss);
INSTALLER("App", InstallReverOzuzCoreEvent, 1031);
START_UP(47, ReverOzuzCoreEvent);

}  // namespace
}  // namespace game::events::riverrush
