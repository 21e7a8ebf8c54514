#include "events/kinds/tower/TowerOfFortuneEvent.h"

#include "engine/core/Random.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "foundation/records/EventRewardSourceData.h"
#include "framework/data/StoredFields.h"
#include "server/operations/EventOperation.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/ParameterViews.h"

namespace game::events {

using progression::TowerStage;
using records::EventStatus;
using tower::TowerOfFortuneEventManager;

// --- the floors

TowerOfFortuneEvent::TowerOfFortuneEvent() {
    eventType = records::EventType::TowerOfFortune;
    configuration = "TowerOfFortune";
}

void TowerOfFortuneEvent::Describe(Fields& f) {
    Event::Describe(f);
    DescribeRun(f);
    STORED(allowCashoutAnywhere, ticketCost, stages, milestones, towerContinuationConfig, showTimer);
}

const TowerStage* TowerOfFortuneEvent::StageAt(int index) const {
    return index >= 0 && index < StageCount() ? &stages[index] : nullptr;
}

TowerOfFortuneEvent::StageType TowerOfFortuneEvent::GetStageType(int index) const {
    if (!StageAt(index)) return StageType::None;
    if (index == 0) return StageType::FirstStage;
    if (IsMilestoneStage(index)) return StageType::Special;
    return StageHasPig(index) ? StageType::Regular : StageType::Safe;
}

bool TowerOfFortuneEvent::IsMilestoneStage(int index) const { return std::ranges::count(milestones, index + 1) > 0; }

bool TowerOfFortuneEvent::StageHasPig(int index) const {
    auto floor = StageAt(index);
    return floor && floor->PigIndex() >= 0;
}

// Whoever leaves takes the prizes along. That is possible either before a danger or before a safe floor, as the event
// says, but not right after the player has paid to go on.
bool TowerOfFortuneEvent::IsExitAllowed() const {
    if (stage < 1 || !CurrentStage()) return false;
    if (!CurrentStageHasPig()) return !allowCashoutAnywhere;
    return !IsSafeAfterPig() && allowCashoutAnywhere;
}

int TowerOfFortuneEvent::GetNextMilestone() const {
    auto next = std::ranges::find_if(milestones, [&](int floor) { return floor > stage; });
    return next == milestones.end() ? 0 : *next;
}

int TowerOfFortuneEvent::SelectItemByWeight(const TowerStage* stage, bool excludePig) {
    if (!stage) return -1;
    std::vector<int> indices;
    for (int i = 0; i < std::ssize(stage->revealCandidates); ++i)
        if (!excludePig || stage->revealCandidates[i].itemID != PIG) indices.push_back(i);
    if (indices.empty()) return -1;
    auto& dice = Random::Shared();
    auto any = [&] { return indices[dice.Range(0, static_cast<int>(indices.size()))]; };
    auto& weights = stage->itemWeights;
    if (weights.size() != stage->revealCandidates.size()) return any();
    int sum = 0;
    for (int index : indices) {
        if (weights[index] < 0) return any();
        sum += weights[index];
    }
    if (sum <= 0) return any();
    int drawn = dice.Range(0, sum);
    for (int index : indices)
        if ((drawn -= weights[index]) < 0) return index;
    return indices.back();
}

// --- the badge and the popup

bool TowerOfFortuneEvent::DontClearOnEnd() const { return runActive; }

NotificationType TowerOfFortuneEvent::Notification() const {
    auto manager = Manager().As<TowerOfFortuneEventManager>();
    if (manager->IsOffline()) return NotificationType::Offline;
    return manager->HasEnoughTicketsForNewRun(Id()) ? NotificationType::Exclamation : NotificationType::None;
}

BadgeCTA TowerOfFortuneEvent::CallToAction() const {
    if (runActive || Manager().As<TowerOfFortuneEventManager>()->HasEnoughTicketsForNewRun(Id())) return BadgeCTA::Play;
    if (showTimer) return Event::CallToAction();
    return StatusMatches(EventStatus::Ended) ? BadgeCTA::Finished : BadgeCTA::None;
}

bool TowerOfFortuneEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (runActive) return true;
    return StatusMatches(EventStatus::Joined) && IsPlayerEligible() && ShouldAutoTriggerPopup();
}

static int s_timesOpenedWhenExpectingAutoTrigger = 0, s_popupLastShownWithTicketCount = -1;

bool TowerOfFortuneEvent::ShouldAutoTriggerPopup() const {
    auto manager = Manager().As<TowerOfFortuneEventManager>();
    return s_timesOpenedWhenExpectingAutoTrigger < manager->GetAutoPopupMaxPerSession() &&
           manager->HasEnoughTicketsForNewRun(Id()) && manager->GetTicketCount() > s_popupLastShownWithTicketCount;
}

void TowerOfFortuneEvent::NotifyPopupShown() const {
    if (ShouldAutoTriggerPopup()) ++s_timesOpenedWhenExpectingAutoTrigger;
    s_popupLastShownWithTicketCount = Manager().As<TowerOfFortuneEventManager>()->GetTicketCount();
}

namespace tower {

void TowerOfFortuneEventState::Describe(Fields& f) {
    STORED(lastSelectedItemIndex, lastClickedDoorIndex, localPigDoorIndex, hasSeenBadgePointer);
}

// --- what the player does

using Answer = TowerOfFortuneEventManager::Answer;

Answer TowerOfFortuneEventManager::StartRunAsync(std::string eventId, CancelToken ct) {
    if (!FindEvent(eventId)) return FromResult(EventRequestResponse::InvalidEventId);
    return ForgetDoorsAfter(SendChoice(eventId, START_RUN_OPERATION_ID, Json().MakeObject(), ct), eventId);
}

Answer TowerOfFortuneEventManager::SelectCardAsync(std::string eventId, int cardIndex, CancelToken ct) {
    if (!FindEvent(eventId)) return FromResult(EventRequestResponse::InvalidEventId);
    Json payload;
    payload.Set("cardIndex", cardIndex);
    return SendChoice(std::move(eventId), CARD_OPERATION_ID, payload, ct);
}

Answer TowerOfFortuneEventManager::ContinueRunAsync(std::string eventId, int coinsConsumed, CancelToken ct) {
    if (!FindEvent(eventId)) return FromResult(EventRequestResponse::InvalidEventId);
    Json payload;
    payload.Set("coinsConsumed", coinsConsumed);
    return SendChoice(std::move(eventId), CONTINUE_OPERATION_ID, payload, ct);
}

Answer TowerOfFortuneEventManager::EndRunAsync(std::string eventId, bool cashOut, CancelToken ct) {
    if (!FindEvent(eventId)) return FromResult(EventRequestResponse::InvalidEventId);
    Json payload;
    payload.Set("cashOut", cashOut);
    return ForgetDoorsAfter(SendChoice(eventId, END_RUN_OPERATION_ID, payload, ct), eventId);
}

// The state has an operation of its own, so it is not changed where the other one is applied, which happens repeatedly.
Answer TowerOfFortuneEventManager::ForgetDoorsAfter(Answer answer, std::string eventId) {
    auto result = co_await answer;
    if (result == EventRequestResponse::NoError)
        ChangeState(eventId, [](TowerOfFortuneEventState& state) { state.ForgetDoors(); }).Forget();
    co_return result;
}

bool TowerOfFortuneEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    auto& tower = dynamic_cast<TowerOfFortuneEvent&>(evt);
    if (operationId == START_RUN_OPERATION_ID)
        return !tower.runActive && m_inventory->ConsumeEventItem(TowerOfFortuneEvent::TICKET, tower.ticketCost) &&
               tower.Start();
    if (operationId == CARD_OPERATION_ID)
        return tower.OpenDoor(tower.stages, static_cast<int>(payload["cardIndex"].AsInt(-1)));
    if (operationId == CONTINUE_OPERATION_ID) {
        int cost = tower.towerContinuationConfig.GetContinueCost(tower.pigCounter - 1);
        return tower.expectingPigResolution && cost >= 0 &&
               m_inventory->ConsumeCount(records::ItemType::Currency, records::InventoryStrings::CurrencyHardCoin,
                                         cost) &&
               tower.Continue();
    }
    if (operationId == END_RUN_OPERATION_ID) return EndRun(tower, payload["cashOut"].AsBool());
    return EventManagerBase::ApplyOperation(evt, operationId, payload);
}

bool TowerOfFortuneEventManager::EndRun(TowerOfFortuneEvent& evt, bool cashOut) {
    records::RewardBundle bundle{.id = evt.Id() + TowerOfFortuneEvent::CASH_OUT_SUFFIX, .source = "TowerEvent"};
    if (!evt.Finish(cashOut, bundle.items)) return false;
    if (bundle.items.empty()) return true;
    if (auto earlier = m_inventory->GetBundle(bundle.id)) {  // The prizes of an earlier run still wait.
        std::ranges::copy(bundle.items, std::back_inserter(earlier->Items));
        m_inventory->SetInventoryDirty();
        return true;
    }
    bundle.sourceData = ToJson(records::EventRewardSourceData{.eventId = evt.Id(), .eventType = evt.eventType});
    m_inventory->AddRewardBundle(bundle);
    return true;
}

// Each won level brings a ticket.
void TowerOfFortuneEventManager::ApplyScore(Event& evt, int score) {
    EventManagerBase::ApplyScore(evt, score);
    if (score <= 0) return;
    m_inventory->AddItem(records::ItemType::EventItem, TowerOfFortuneEvent::TICKET, score, m_timeProvider->GetTimeMs());
}

// --- what is asked about it

bool TowerOfFortuneEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& stages = Typed(evt).stages;
    auto hasPrize = [](const TowerStage& stage) {
        return std::ranges::any_of(stage.revealCandidates,
                                   [](auto& item) { return item.itemID != TowerOfFortuneEvent::PIG; });
    };
    bool isSound = !stages.empty() && std::ranges::all_of(stages, hasPrize) && Typed(evt).ticketCost >= 0;
    if (!isSound) LogWarning("The tower " + evt.Id() + " has a floor without prizes, and is skipped.");
    return isSound;
}

int TowerOfFortuneEventManager::GetTicketCount() { return m_inventory->GetEventItemCount(TowerOfFortuneEvent::TICKET); }

bool TowerOfFortuneEventManager::HasEnoughTicketsForNewRun(const std::string& eventId) {
    auto evt = FindEvent(eventId);
    return evt && GetTicketCount() >= evt->ticketCost;
}

bool TowerOfFortuneEventManager::HasActiveRun(const std::string& eventId) {
    auto evt = FindEvent(eventId);
    return evt && evt->runActive;
}

int TowerOfFortuneEventManager::GetContinueCost(const std::string& eventId) {
    auto evt = FindEvent(eventId);
    return evt ? evt->towerContinuationConfig.GetContinueCost(evt->pigCounter - 1) : -1;
}

int TowerOfFortuneEventManager::GetAutoPopupMaxPerSession() const {
    return parameters::TowerOfFortuneConfig(m_gameParameters).AutoPopupMaxPerSession();
}

int TowerOfFortuneEventManager::MilestoneRewardUnlock(const Event& evt) {
    auto& tower = Typed(evt);
    return static_cast<int>(std::ranges::count_if(tower.milestones, [&](int floor) { return tower.stage >= floor; }));
}

namespace {

class TowerOfFortuneRules : public EventRules {
public:
    TowerOfFortuneRules() : EventRules(records::EventType::TowerOfFortune) {}

    bool IsOngoing(const Ref<Event>& ev) override { return HasRun(*ev); }

    // A run may be finished after the end. Then nothing is left that a popup would show.
    bool EndsItself(const Event& ev) override { return HasRun(ev); }

    std::optional<bool> EndIsDue(const Event& ev) override { return !HasRun(ev); }

    // The popup that pays the prizes may have been cut short.
    bool IsOrphanBundle(const Event&, const std::string& bundleId) override {
        return bundleId.ends_with(TowerOfFortuneEvent::CASH_OUT_SUFFIX);
    }

    bool CountsAsLoss(const Event&) override { return false; }

    // The ticket that a level brings is announced, but its loss needs no warning.
    std::optional<bool> ShowsTokens(const Event&, TokenList list) override { return list != TokenList::LossAversion; }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override { return PreLevelEntry{}; }

private:
    static bool HasRun(const Event& ev) { return dynamic_cast<const TowerOfFortuneEvent&>(ev).runActive; }
};

// --- the operations

class TowerOfFortuneStartRunOperation : public server::EventOperation {
public:
    explicit TowerOfFortuneStartRunOperation(std::string eventId = "")
        : EventOperation(TowerOfFortuneEventManager::START_RUN_OPERATION_ID, std::move(eventId)) {}
};

class TowerOfFortuneCardOperation : public server::EventOperation {
public:
    int cardIndex;

    explicit TowerOfFortuneCardOperation(std::string eventId = "", int cardIndex = 0)
        : EventOperation(TowerOfFortuneEventManager::CARD_OPERATION_ID, std::move(eventId)), cardIndex(cardIndex) {}

protected:
    void DescribePayload(Fields& f) override { f("cardIndex", cardIndex); }
};

class TowerOfFortuneContinueOperation : public server::EventOperation {
public:
    int coinsConsumed;

    explicit TowerOfFortuneContinueOperation(std::string eventId = "", int coinsConsumed = 0)
        : EventOperation(TowerOfFortuneEventManager::CONTINUE_OPERATION_ID, std::move(eventId)),
          coinsConsumed(coinsConsumed) {}

protected:
    void DescribePayload(Fields& f) override { f("coinsConsumed", coinsConsumed); }
};

class TowerOfFortuneEndRunOperation : public server::EventOperation {
public:
    bool cashOut;

    explicit TowerOfFortuneEndRunOperation(std::string eventId = "", bool cashOut = false)
        : EventOperation(TowerOfFortuneEventManager::END_RUN_OPERATION_ID, std::move(eventId)), cashOut(cashOut) {}

protected:
    void DescribePayload(Fields& f) override { f("cashOut", cashOut); }
};

void InstallTower(Container& c) {
    c.Single<TowerOfFortuneEventManager, EventKindManager>();
    c.Single<TowerOfFortuneRules, EventRules>();
}

EVENT_CLASS(TowerOfFortuneEvent);
EVENT_LIST(34, "towerEvents", TowerOfFortuneEvent);
OPERATION(TowerOfFortuneStartRunOperation, "m_towerOfFortuneOperations");
OPERATION(TowerOfFortuneCardOperation, "m_towerOfFortuneOperations");
OPERATION(TowerOfFortuneContinueOperation, "m_towerOfFortuneOperations");
OPERATION(TowerOfFortuneEndRunOperation, "m_towerOfFortuneOperations");
EVENT_OPERATION(TowerOfFortuneEventManager::START_RUN_OPERATION_ID, TowerOfFortuneStartRunOperation);
EVENT_OPERATION(TowerOfFortuneEventManager::CARD_OPERATION_ID, TowerOfFortuneCardOperation, payload.Int("cardIndex"));
EVENT_OPERATION(TowerOfFortuneEventManager::CONTINUE_OPERATION_ID, TowerOfFortuneContinueOperation,
                payload.Int("coinsConsumed"));
EVENT_OPERATION(TowerOfFortuneEventManager::END_RUN_OPERATION_ID, TowerOfFortuneEndRunOperation,
                payload.Bool("cashOut"));
INSTALLER("App", InstallTower, 1030);

}  // namespace
}  // namespace tower
}  // namespace game::events
