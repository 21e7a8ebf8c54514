// The tower of fortune. Tickets buy a run up the tower. Each opened door adds a prize and leads one floor up, until the
// pig sits behind one.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "shared/Forward.h"
#include "shared/progression/TowerRun.h"

namespace game::events {

class TowerOfFortuneEvent : public Event, public progression::TowerRun {
public:
    enum class StageType { None = -1, FirstStage, Regular, Safe, Special };

    bool allowCashoutAnywhere = false, showTimer = false;
    int ticketCost = 0;
    std::vector<progression::TowerStage> stages;  // From the ground up.
    std::vector<int> milestones;                  // Floors, counted from 1.
    progression::TowerContinuationConfig towerContinuationConfig;

    TowerOfFortuneEvent();
    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "TowerOfFortune"; }

    bool DontClearOnEnd() const override;

    bool ShowMetaFlyers() const override { return false; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;

    // --- the floors
    int StageCount() const { return static_cast<int>(stages.size()); }

    const progression::TowerStage* StageAt(int index) const;  // Returns null outside of the tower.

    const progression::TowerStage* CurrentStage() const { return StageAt(stage); }

    StageType GetStageType(int index) const;

    StageType GetCurrentStageType() const { return GetStageType(stage); }

    bool IsMilestoneStage(int index) const;
    bool StageHasPig(int index) const;

    bool CurrentStageHasPig() const { return StageHasPig(stage); }

    // The player has paid, and one of the other doors may be opened without danger.
    bool IsSafeAfterPig() const { return encounteredPigInThisStage && !expectingPigResolution; }

    bool IsExitAllowed() const;
    int GetNextMilestone() const;  // Returns 0 if there is none above.

    // Draws what a door hides, as an index into the floor's candidates. Returns -1 if there are none.
    static int SelectItemByWeight(const progression::TowerStage* stage, bool excludePig);

    // --- The popup opens by itself a few times in a run of the game, and only after the player has got more tickets.
    bool ShouldAutoTriggerPopup() const;
    void NotifyPopupShown() const;
};

namespace tower {

class TowerOfFortuneEventState : public EventStateBase {
public:
    int lastSelectedItemIndex = -1;  // The last candidate that was found.
    int lastClickedDoorIndex = -1;   // The door that hid it.
    int localPigDoorIndex = -1;      // The door on this floor behind which the pig sits.
    bool hasSeenBadgePointer = false;

    void Describe(Fields& f) override;

    void ForgetDoors() { lastSelectedItemIndex = lastClickedDoorIndex = localPigDoorIndex = -1; }
};

class TowerOfFortuneEventManager : public EventManagerBase<TowerOfFortuneEvent, TowerOfFortuneEventState>,
                                   public IRoundEventAnalytics,
                                   public IMilestoneAnalytics,
                                   public ITokenRewardsAnalytics {
public:
    using Answer = Task<EventRequestResponse>;
    static constexpr const char *START_RUN_OPERATION_ID = "TowerStartRun", *CARD_OPERATION_ID = "TowerCard",
                                *CONTINUE_OPERATION_ID = "TowerContinue", *END_RUN_OPERATION_ID = "TowerEndRun";

    TowerOfFortuneEventManager() : EventManagerBase("TowerOfFortune", records::EventType::TowerOfFortune) {}

    // While an earlier choice waits for the server, these send that one and refuse the new one.
    Answer StartRunAsync(std::string eventId, CancelToken ct = {});
    Answer SelectCardAsync(std::string eventId, int cardIndex, CancelToken ct = {});
    Answer ContinueRunAsync(std::string eventId, int coinsConsumed, CancelToken ct = {});
    Answer EndRunAsync(std::string eventId, bool cashOut, CancelToken ct = {});

    bool HasEnoughTicketsForNewRun(const std::string& eventId);
    bool HasActiveRun(const std::string& eventId);
    int GetContinueCost(const std::string& eventId);  // Returns -1 if the player cannot go on.
    int GetAutoPopupMaxPerSession() const;

    int GetRoundsTotal(const Event& evt) override { return Typed(evt).StageCount(); }

    int GetRoundCurrent(const Event& evt) override { return Typed(evt).stage + 1; }

    int RoundAttemptNumber(const Event& evt) override { return Typed(evt).currentRun; }

    int MilestoneRewardsTotal(const Event& evt) override { return static_cast<int>(Typed(evt).milestones.size()); }

    int MilestoneRewardUnlock(const Event& evt) override;

    int TokenRequiredNextReward(const Event&) override { return 0; }

    int GetTokenBalance(const Event&) override { return GetTicketCount(); }

    int GetTicketCount();

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;
    void ApplyScore(Event& evt, int score) override;

private:
    bool EndRun(TowerOfFortuneEvent& evt, bool cashOut);
    Answer ForgetDoorsAfter(Answer answer, std::string eventId);

    Inject<inventory::InventoryBase> m_inventory;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace tower
}  // namespace game::events
