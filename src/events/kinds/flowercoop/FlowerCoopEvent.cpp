#include "events/kinds/flowercoop/FlowerCoopEvent.h"

#include "events/framework/DifficultyPoints.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "events/kinds/flowercoop/FlowerCoopEndScreens.h"
#include "events/kinds/flowercoop/FlowerCoopInvites.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/StartUp.h"
#include "server/operations/EventOperation.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/CoreEventBase.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::events {

using flowercoop::FlowerCoopEventManager;
using records::EventStatus;
using records::EventType;

// --- The event

void FlowerCoopEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(flowersToGrow, autoSpinTutorialTokens, autoSpinTutorialPopupOpens, levelDifficultyTokens, multipliers);
    STORED(spinnerRewards, superSpinnerRewards, milestoneRewards, completionReward, slots);
    STORED(tutorialInitialTokens, initialTokens);
}

Ref<FlowerCoopEventManager> FlowerCoopEvent::Garden() const {
    if (auto garden = Manager().As<FlowerCoopEventManager>()) return garden;
    throw Error(
        "FlowerCoopEvent has not been initialized properly! Was the instance created outside of EventFramework?");
}

int FlowerCoopEvent::NotificationCount() const {
    auto garden = Garden();
    return StatusMatches(EventStatus::Ended) ? garden->GetBundlesCount(*this)
                                             : garden->HowManyFriendsHaveUnlockedMilestoneRewardsInSlots(*this);
}

NotificationType FlowerCoopEvent::Notification() const {
    using enum NotificationType;
    auto garden = Garden();
    if (garden->IsOffline()) return Offline;
    if (!StatusMatches(EventStatus::StartSeen)) return Exclamation;
    if (NotificationCount() > 0) return StatusMatches(EventStatus::Ended) ? Exclamation : Number;
    return garden->HowManyFriendsHaveProgressedInSlots(*this) > 0 ? Exclamation : None;
}

bool FlowerCoopEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    return !StatusMatches(EventStatus::InfoSeen) && !StatusMatches(EventStatus::StartSeen);
}

contracts::Parameters FlowerCoopEvent::GetProgressAnalyticsParameters(int) const {
    if (!Manager()) return {};
    return {{"event_name", configuration},
            {"event_id", Id()},
            {"event_start_time", std::to_string(start)},
            {"score_count", std::to_string(score)}};
}

contracts::Parameters FlowerCoopEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    auto garden = Garden();
    int grown = 0;
    for (int slot = 0; slot < flowercoop::FLOWERS; ++slot) grown += garden->IsSlotCompleted(*this, slot);
    return {{"completed_rounds", std::to_string(grown)}};
}

bool FlowerCoopEvent::HasTeamToPlayWith() const {
    auto garden = Garden();
    return (garden->HasTeam() || !garden->Newest(*this).slots.empty()) && IsPlayerEligible();
}

int FlowerCoopEvent::GetTokenCount() const { return Garden()->GetTokenCount(*this); }

int FlowerCoopEvent::GetPointsForDifficulty(int difficulty) const {
    return HasTeamToPlayWith() ? PointsForDifficulty(levelDifficultyTokens, difficulty) : 0;
}

namespace flowercoop {

using Saving = FlowerCoopEventManager::Saving;
using State = FlowerCoopEventState;

void SlotPlayer::Describe(Fields& f) {
    STORED(playerTag, name, avatar, avatarFrameType, rankId, score, sagaLevel, bot);
}

void FlowerCoopEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    STORED(InfogramShown, MultiplierIndex, SuperSpinSlots, LastSeenFlowerSlots, MilestoneRewardsShownClaimed);
    STORED(TimesPlayAreaOpened, LevelsComplete, LastTimeBadgeInviteShown, FlowerToTagMapping);
    STORED(SuperSpinMultipliersIndexes, ExtraTutorialSpins, ExtraSpinsGiven, ExtraTutorialSuperSpin);
    FitSizes();  // What was stored may have lists of any length.
}

void FlowerCoopEventState::FitSizes() {
    LastSeenFlowerSlots.resize(FLOWERS);
    MilestoneRewardsShownClaimed.resize(FLOWERS);
    FlowerToTagMapping.resize(FLOWERS);
    SuperSpinMultipliersIndexes.resize(FLOWERS);
}

// --- The manager

namespace {

bool IsFlower(int index) { return index >= 0 && index < FLOWERS; }

int SumOfProbabilities(const FlowerCoopEvent::Sectors& sectors) {
    int sum = 0;
    for (auto& sector : sectors)
        if (!sector.IsSuperSpin()) sum += sector.probability;
    return sum;
}

bool IsWheel(const FlowerCoopEvent::Sectors& sectors, int superSpins) {
    return sectors.size() == SECTORS && std::ranges::count_if(sectors, &SpinnerSector::IsSuperSpin) == superSpins &&
           std::ranges::all_of(sectors, [](auto& sector) { return sector.value != 0 && sector.probability >= 0; }) &&
           SumOfProbabilities(sectors) > 0;
}

bool IsRising(const std::vector<SinglePlayerEventReward>& rewards) {
    int price = 0;
    for (auto& reward : rewards)
        if (reward.price <= std::exchange(price, reward.price)) return false;
    return rewards.size() == MILESTONES;
}

std::string FaultIn(const FlowerCoopEvent& evt) {
    if (evt.flowersToGrow != FLOWERS || evt.milestoneRewards.size() != FLOWERS) return "another number of flowers";
    if (!std::ranges::all_of(evt.milestoneRewards, IsRising)) return "a flower whose milestones do not rise";
    if (evt.slots.size() > FLOWERS) return "too many partners";
    if (evt.multipliers.empty() || std::ranges::min(evt.multipliers) < 1) return "no usable multipliers";
    if (!IsWheel(evt.spinnerRewards, /*superSpins=*/1) || !IsWheel(evt.superSpinnerRewards, /*superSpins=*/0))
        return "a wheel with other sectors";
    return "";
}

}  // namespace

bool FlowerCoopEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto fault = FaultIn(Typed(evt));
    if (!fault.empty()) LogWarning("The event " + evt.Id() + " has " + fault + ", and is skipped.");
    return fault.empty();
}

void FlowerCoopEventManager::DropPlayer() {
    EventManagerBase::DropPlayer();
    m_invites->Forget();
}

const FlowerCoopEvent& FlowerCoopEventManager::Newest(const FlowerCoopEvent& evt) {
    auto newest = FindEvent(evt.Id());
    return newest ? *newest : evt;
}

int FlowerCoopEventManager::GetBundlesCount(const FlowerCoopEvent& evt) {
    if (StatusMatches(evt.Id(), EventStatus::Ended)) return m_inventory->HasNonEmptyRewardBundleForEvent(EventType());
    return m_inventory->GetBundlesCountForBadges(evt.Id(), /*includeFinal=*/true);
}

int FlowerCoopEventManager::GetTokenCount(const FlowerCoopEvent& evt) {
    return Newest(evt).score + std::max(0, StateOf(evt)->ExtraTutorialSpins);
}

// --- The wheel

int FlowerCoopEventManager::GetMultiplier(const FlowerCoopEvent& evt, int multiplierIndex) {
    auto& multipliers = Newest(evt).multipliers;
    if (multipliers.empty()) return 1;
    return multipliers[static_cast<std::size_t>(std::clamp(multiplierIndex, 0, int(multipliers.size()) - 1))];
}

int FlowerCoopEventManager::GetMultiplierIndex(const FlowerCoopEvent& evt, int slotIndex) {
    if (Newest(evt).multipliers.empty()) return 0;
    auto state = StateOf(evt);
    return IsFlower(slotIndex) && IsSuperSpinEnabled(evt, slotIndex) ? state->SuperSpinMultipliersIndexes[slotIndex]
                                                                     : state->MultiplierIndex;
}

Saving FlowerCoopEventManager::SetMultiplierIndex(const FlowerCoopEvent& evt, int multiplierIndex) {
    bool isUsable = multiplierIndex >= 0 && multiplierIndex < std::ssize(Newest(evt).multipliers) &&
                    multiplierIndex <= GetTokenCount(evt);
    return ChangeState(evt.Id(), [&](State& state) { state.MultiplierIndex = isUsable ? multiplierIndex : 0; });
}

std::vector<int> FlowerCoopEventManager::GetSuperSpinMultiplierIndexes(const FlowerCoopEvent& evt) {
    return StateOf(evt)->SuperSpinMultipliersIndexes;
}

Saving FlowerCoopEventManager::SaveSuperSpinMultiplierIndex(const FlowerCoopEvent& evt, int slotIndex,
                                                            int multiplierIndex) {
    if (!IsFlower(slotIndex)) return FromResult(EventRequestResponse::InvalidEventStatus);
    return ChangeState(evt.Id(), [&](State& state) { state.SuperSpinMultipliersIndexes[slotIndex] = multiplierIndex; });
}

bool FlowerCoopEventManager::IsSuperSpinEnabled(const FlowerCoopEvent& evt, int slotIndex) {
    return std::ranges::count(StateOf(evt)->SuperSpinSlots, slotIndex) > 0;
}

int FlowerCoopEventManager::GetSectorIndex(const FlowerCoopEvent::Sectors& sectors, bool skipSuperSpin,
                                           bool forceSuperSpin) {
    auto superSpin = std::ranges::find_if(sectors, &SpinnerSector::IsSuperSpin);
    if (forceSuperSpin && superSpin != sectors.end()) return static_cast<int>(superSpin - sectors.begin());
    int total = SumOfProbabilities(sectors);
    if (!skipSuperSpin && superSpin != sectors.end()) total += superSpin->probability;
    int drawn = Random::Shared().Range(0, total);
    for (int index = 0; index < std::ssize(sectors); ++index) {
        auto& sector = sectors[index];
        if (skipSuperSpin && sector.IsSuperSpin()) continue;
        if ((drawn -= sector.probability) < 0) return index;
    }
    throw Error("Random probability out of range");
}

// The operation takes the tokens and adds the points, because each answer of the server replaces the record, and the
// queue then applies again what the server has not seen.
int FlowerCoopEventManager::SpinWheel(const FlowerCoopEvent& shown, int slotIndex, int multiplier, bool skipSuperSpin) {
    auto evt = FindEvent(shown.Id());
    if (!evt || !IsSlotFilled(*evt, slotIndex) || IsSlotCompleted(*evt, slotIndex)) return -1;
    bool isSuperSpin = IsSuperSpinEnabled(*evt, slotIndex);
    if (multiplier < 1 || (!isSuperSpin && GetTokenCount(*evt) < multiplier)) {
        LogError("[FlowerCoop] Invalid multiplier value on SpinWheel");
        return -1;
    }
    auto state = GetEventState(*evt);
    int freeTokens = isSuperSpin ? 0 : std::clamp(state->ExtraTutorialSpins, 0, multiplier);
    auto& sectors = isSuperSpin ? evt->superSpinnerRewards : evt->spinnerRewards;
    int index = GetSectorIndex(sectors, skipSuperSpin, state->ExtraTutorialSuperSpin);
    auto sector = sectors[index];
    auto multiplierIndex = static_cast<int>(std::ranges::find(evt->multipliers, multiplier) - evt->multipliers.begin());

    Json spin;
    spin.Set("pairedPlayerId", evt->slots[slotIndex].partner.playerTag);
    spin.Set("tokensUsed", isSuperSpin ? 0 : multiplier - freeTokens);
    spin.Set("scoreIncrement", sector.IsSuperSpin() ? 0 : sector.value * multiplier);
    ChangeState(evt->Id(), [&](State& changed) {
        changed.ExtraTutorialSuperSpin = false;
        changed.ExtraTutorialSpins -= freeTokens;
        auto& pending = changed.SuperSpinSlots;
        if (isSuperSpin) pending.erase(std::ranges::find(pending, slotIndex));
        if (!sector.IsSuperSpin()) return;
        pending.push_back(slotIndex);
        changed.SuperSpinMultipliersIndexes[slotIndex] = multiplierIndex;
    }).Forget();
    SendOperation(evt->Id(), SPIN_OPERATION, spin).Forget();
    return index;
}

bool FlowerCoopEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != SPIN_OPERATION) return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto& garden = dynamic_cast<FlowerCoopEvent&>(evt);
    garden.score = std::max(0, garden.score - static_cast<int>(payload["tokensUsed"].AsInt()));
    for (auto& slot : garden.slots)
        if (slot.partner.playerTag == payload["pairedPlayerId"].AsText())
            slot.score += static_cast<int>(payload["scoreIncrement"].AsInt());
    return true;
}

// --- The flowers

const FlowerSlot* FlowerCoopEventManager::FindSlot(const FlowerCoopEvent& evt, int slotIndex) {
    auto& slots = Newest(evt).slots;
    return slotIndex >= 0 && slotIndex < std::ssize(slots) ? &slots[slotIndex] : nullptr;
}

bool FlowerCoopEventManager::IsSlotFilled(const FlowerCoopEvent& evt, int slotIndex) {
    return FindSlot(evt, slotIndex) != nullptr;
}

bool FlowerCoopEventManager::IsAllSlotsFilled(const FlowerCoopEvent& evt) { return IsSlotFilled(evt, FLOWERS - 1); }

int FlowerCoopEventManager::GetScoreToCompleteFlower(const FlowerCoopEvent& evt, int slotIndex) {
    return evt.milestoneRewards.at(slotIndex).back().price;
}

int FlowerCoopEventManager::GetFlowerState(const FlowerCoopEvent& evt, int slotIndex, int totalScore) {
    return static_cast<int>(std::ranges::count_if(evt.milestoneRewards.at(slotIndex),
                                                  [&](auto& reward) { return reward.price <= totalScore; }));
}

bool FlowerCoopEventManager::IsSlotCompleted(const FlowerCoopEvent& evt, int slotIndex) {
    auto slot = FindSlot(evt, slotIndex);
    return slot && slot->GetTotalScore() >= GetScoreToCompleteFlower(evt, slotIndex);
}

bool FlowerCoopEventManager::IsSlotCompletedShown(const FlowerCoopEvent& evt, int slotIndex) {
    if (!IsSlotFilled(evt, slotIndex)) return false;
    auto seen = GetLastSeenFlowerSlot(evt, slotIndex);
    return seen && seen->GetTotalScore() >= GetScoreToCompleteFlower(evt, slotIndex);
}

std::optional<FlowerSlot> FlowerCoopEventManager::GetLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex) {
    if (IsFlower(slotIndex)) return StateOf(evt)->LastSeenFlowerSlots[slotIndex];
    LogError("[FlowerCoopEvent] GetLastSeenFlowerSlot: Slot index out of range");
    return {};
}

bool FlowerCoopEventManager::StoreLastSeen(const FlowerCoopEvent& evt, int slotIndex, bool withPartnersPoints) {
    auto slot = FindSlot(evt, slotIndex);
    if (!slot) return false;
    auto seen = *slot;
    if (!withPartnersPoints) seen.partner.score = 0;
    ChangeState(evt.Id(), [&](State& state) { state.LastSeenFlowerSlots[slotIndex] = seen; }).Forget();
    return true;
}

bool FlowerCoopEventManager::CreateLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex) {
    if (StoreLastSeen(evt, slotIndex, /*withPartnersPoints=*/false)) return true;
    LogError("[FlowerCoopEvent] CreateLastSeenFlowerSlot: Slot index " + std::to_string(slotIndex) + " out of range");
    return false;
}

bool FlowerCoopEventManager::UpdateLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex) {
    if (StoreLastSeen(evt, slotIndex, /*withPartnersPoints=*/true)) return true;
    LogError("[FlowerCoopEvent] UpdateLastSeenFlowerSlot: Slot index out of range");
    return false;
}

// --- The partners

std::vector<std::string> FlowerCoopEventManager::GetAllPairedPlayerTags(const FlowerCoopEvent& evt) {
    std::vector<std::string> tags;
    for (auto& slot : Newest(evt).slots) tags.push_back(slot.partner.playerTag);
    return tags;
}

std::string FlowerCoopEventManager::GetTagForFlower(const FlowerCoopEvent& evt, int flowerIndex) {
    return IsFlower(flowerIndex) ? StateOf(evt)->FlowerToTagMapping[flowerIndex] : "";
}

int FlowerCoopEventManager::GetSlotForFlower(const FlowerCoopEvent& evt, int flowerIndex) {
    auto tag = GetTagForFlower(evt, flowerIndex);
    auto tags = GetAllPairedPlayerTags(evt);
    auto found = std::ranges::find(tags, tag);
    return tag.empty() || found == tags.end() ? -1 : static_cast<int>(found - tags.begin());
}

int FlowerCoopEventManager::GetFlowerForSlot(const FlowerCoopEvent& evt, int slotIndex) {
    auto slot = FindSlot(evt, slotIndex);
    if (!slot || slot->partner.playerTag.empty()) return -1;
    auto tags = StateOf(evt)->FlowerToTagMapping;
    auto found = std::ranges::find(tags, slot->partner.playerTag);
    return found == tags.end() ? -1 : static_cast<int>(found - tags.begin());
}

Saving FlowerCoopEventManager::SetPlayerInviteAccepted(const FlowerCoopEvent& evt, const std::string& playerTag,
                                                       int flowerIndex) {
    auto tags = StateOf(evt)->FlowerToTagMapping;
    auto index = std::to_string(flowerIndex), taken = GetTagForFlower(evt, flowerIndex);
    std::string problem;
    if (!IsFlower(flowerIndex))
        problem = "[FlowerCoopEvent] SetFlowerForTag: flowerIndex " + index + " is out of bounds.";
    else if (!taken.empty())
        problem = "[FlowerCoopEvent] SetFlowerForTag: Index " + index +
                  " already has a tag assigned with  the value: " + taken;
    else if (std::ranges::count(tags, playerTag) > 0)
        problem = "[FlowerCoopEvent] Player " + playerTag + " is already assigned to a slot.";
    if (!problem.empty()) {
        LogError(problem);
        return FromResult(EventRequestResponse::InvalidEventStatus);
    }
    return ChangeState(evt.Id(), [&](State& state) { state.FlowerToTagMapping[flowerIndex] = playerTag; });
}

bool FlowerCoopEventManager::HasFlower(const FlowerCoopEvent& evt, const std::string& playerTag) {
    return std::ranges::count(StateOf(evt)->FlowerToTagMapping, playerTag) > 0;
}

void FlowerCoopEventManager::PlantPartners(const FlowerCoopEvent& evt) {
    for (auto& tag : GetAllPairedPlayerTags(evt)) {
        auto tags = StateOf(evt)->FlowerToTagMapping;
        auto free = std::ranges::find(tags, "");
        if (!HasFlower(evt, tag) && free != tags.end())
            SetPlayerInviteAccepted(evt, tag, static_cast<int>(free - tags.begin())).Forget();
    }
}

bool FlowerCoopEventManager::HasFriendProgressedInSlot(const FlowerCoopEvent& evt, int slotIndex) {
    auto slot = FindSlot(evt, slotIndex);
    if (!slot || IsSlotCompleted(evt, slotIndex)) return false;
    auto seen = GetLastSeenFlowerSlot(evt, slotIndex);
    return seen && slot->partner.score > seen->partner.score;
}

bool FlowerCoopEventManager::HasFriendUnlockedMilestoneRewardInSlot(const FlowerCoopEvent& evt, int slotIndex) {
    auto slot = FindSlot(evt, slotIndex);
    auto seen = slot ? GetLastSeenFlowerSlot(evt, slotIndex) : std::nullopt;
    if (!seen) return false;
    for (auto& reward : evt.milestoneRewards[slotIndex])
        if (reward.price > seen->GetTotalScore()) return slot->GetTotalScore() >= reward.price;
    return false;
}

int FlowerCoopEventManager::HowManyFriendsHaveProgressedInSlots(const FlowerCoopEvent& evt) {
    int count = 0;
    for (int slot = 0; slot < FLOWERS; ++slot) count += HasFriendProgressedInSlot(evt, slot);
    return count;
}

int FlowerCoopEventManager::HowManyFriendsHaveUnlockedMilestoneRewardsInSlots(const FlowerCoopEvent& evt) {
    int count = 0;
    for (int slot = 0; slot < FLOWERS; ++slot) count += HasFriendUnlockedMilestoneRewardInSlot(evt, slot);
    return count;
}

// --- What the player has seen or was given

bool FlowerCoopEventManager::IsMilestoneRewardShownAsClaimed(const FlowerCoopEvent& evt, int slotIndex,
                                                             int rewardIndex) {
    return IsFlower(slotIndex) && StateOf(evt)->MilestoneRewardsShownClaimed[slotIndex] > rewardIndex;
}

Saving FlowerCoopEventManager::SetMilestoneRewardShown(const FlowerCoopEvent& evt, int slotIndex, int rewardIndex) {
    if (!IsFlower(slotIndex) || IsMilestoneRewardShownAsClaimed(evt, slotIndex, rewardIndex))
        return FromResult(EventRequestResponse::InvalidEventStatus);
    return ChangeState(evt.Id(),
                       [&](State& state) { state.MilestoneRewardsShownClaimed[slotIndex] = rewardIndex + 1; });
}

Saving FlowerCoopEventManager::SetInfogramShown(const FlowerCoopEvent& evt) {
    return ChangeState(evt.Id(), [](State& state) { state.InfogramShown = true; });
}

Saving FlowerCoopEventManager::SetLevelComplete(const FlowerCoopEvent& evt) {
    return ChangeState(evt.Id(), [](State& state) { ++state.LevelsComplete; });
}

Saving FlowerCoopEventManager::UpdateBadgeInviteNotificationShown(const FlowerCoopEvent& evt) {
    return ChangeState(evt.Id(), [](State& state) { state.LastTimeBadgeInviteShown = state.LevelsComplete; });
}

int FlowerCoopEventManager::GetTimesPlayAreaOpened(const FlowerCoopEvent& evt) {
    return StateOf(evt)->TimesPlayAreaOpened;
}

Saving FlowerCoopEventManager::UpdateTimesPlayAreaOpened(const FlowerCoopEvent& evt) {
    return ChangeState(evt.Id(), [](State& state) { ++state.TimesPlayAreaOpened; });
}

Saving FlowerCoopEventManager::GiveFreeSpins(const FlowerCoopEvent& evt, int count) {
    return ChangeState(evt.Id(), [count](State& state) {
        if (!std::exchange(state.ExtraSpinsGiven, true)) state.ExtraTutorialSpins = count;
    });
}

Saving FlowerCoopEventManager::GiveTutorialSpinsIfNotGiven(const FlowerCoopEvent& evt) {
    return GiveFreeSpins(evt, evt.tutorialInitialTokens);
}

Saving FlowerCoopEventManager::GiveInitialSpinsIfNotGiven(const FlowerCoopEvent& evt) {
    if (GetTimesPlayAreaOpened(evt) > 0) return FromResult(EventRequestResponse::NoError);
    return GiveFreeSpins(evt, evt.initialTokens);
}

Saving FlowerCoopEventManager::GiveFreeTutorialSuperSpin(const FlowerCoopEvent& evt) {
    if (GetTimesPlayAreaOpened(evt) > 1) return FromResult(EventRequestResponse::NoError);
    return ChangeState(evt.Id(), [](State& state) { state.ExtraTutorialSuperSpin = true; });
}

// --- What the hub and the levels ask

namespace {

class FlowerSpinOperation : public server::EventOperation {
public:
    std::string pairedPlayerId;
    int tokensUsed, scoreIncrement;

    explicit FlowerSpinOperation(std::string eventId = "", std::string pairedPlayerId = "", int tokensUsed = 0,
                                 int scoreIncrement = 0)
        : EventOperation(FlowerCoopEventManager::SPIN_OPERATION, std::move(eventId)),
          pairedPlayerId(std::move(pairedPlayerId)),
          tokensUsed(tokensUsed),
          scoreIncrement(scoreIncrement) {}

protected:
    void DescribePayload(Fields& f) override { STORED(pairedPlayerId, tokensUsed, scoreIncrement); }
};

class FlowerCoopRules : public EventRules {
public:
    FlowerCoopRules() : EventRules(EventType::FlowerCoop) {}

    bool IsOngoing(const Ref<Event>& ev) override {
        if (!Garden(*ev).HasTeamToPlayWith()) return false;
        return m_hub->GetViewCount(ev) > 0 ||
               (m_userPrefs->GetInt(FlowerCoopEvent::TutorialStartedPrefsKey) == 0 && ev->score > 0);
    }

    int Points(const Ref<Event>& ev, const Stats&) override {
        return Garden(*ev).GetPointsForDifficulty(static_cast<int>(m_coreManager->CurrentDifficultyLabel()));
    }

    bool CountsAsLoss(const Event&) override { return false; }

    bool ShowsLostTokens(const Event& ev) override { return Garden(ev).HasTeamToPlayWith(); }

    std::optional<bool> ShowsTokens(const Event& ev, TokenList) override {
        return Garden(ev).HasTeamToPlayWith() ? std::nullopt : std::optional(false);
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool, int difficulty) override {
        return PreLevelEntry{.amount = Garden(ev).GetPointsForDifficulty(difficulty), .showsAmount = true};
    }

    // The last rewards are claimed before the end is reported. Without the report, the next garden would begin without
    // its introduction.
    bool ReportsEndWithoutBundle() override { return true; }

    Ref<EventEndStrategyBase> MakeEndStrategy(const Ref<Event>& ev) override {
        return m_container->Create<FlowerCoopEventEndStrategy>(ev->Id());
    }

private:
    static const FlowerCoopEvent& Garden(const Event& ev) { return dynamic_cast<const FlowerCoopEvent&>(ev); }

    Inject<Container> m_container;
    Inject<EventManager> m_hub;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

class FlowerCoopCoreEvent : public bases::CoreEventBase, public contracts::IFlowerCoopCoreEvent {
public:
    void Init() override {
        if (IsInit()) return;
        CoreEventBase::Init();
        Signals::Connect<contracts::LevelCompleted>(this, &FlowerCoopCoreEvent::OnLevelCompleted);
    }

    void Reset() override {
        CoreEventBase::Reset();
        Signals::Disconnect<contracts::LevelCompleted>(this, &FlowerCoopCoreEvent::OnLevelCompleted);
    }

    void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) override {
        if (auto garden = m_manager->FindEvent(eventId))
            m_hub->SendEventReport("event_action", *garden,
                                   {{"action", actionName}, {"event_start_time", std::to_string(garden->start)}});
    }

private:
    void OnLevelCompleted() {
        if (auto garden = m_eventQuery->GetCurrentEvent<FlowerCoopEvent>())
            m_manager->SetLevelComplete(*garden).Forget();
    }

    Inject<FlowerCoopEventManager> m_manager;
    Inject<EventManager> m_hub;
};

void InstallFlowerCoop(Container& c) {
    c.Single<FlowerCoopEventManager, EventKindManager>();
    c.Single<FlowerCoopRules, EventRules>();
    c.Single<FlowerCoopCoreEvent, contracts::IFlowerCoopCoreEvent>();
}

EVENT_CLASS(FlowerCoopEvent);
EVENT_LIST(30, "flowerCoopEvents", FlowerCoopEvent);
OPERATION(FlowerSpinOperation, "m_flowerCoopSpinOperations");
EVENT_OPERATION(FlowerCoopEventManager::SPIN_OPERATION, FlowerSpinOperation, payload.Text("pairedPlayerId"),
                payload.Int("tokensUsed"), payload.Int("scoreIncrement"));
INSTALLER("App", InstallFlowerCoop, 1039);
START_UP(49, contracts::IFlowerCoopCoreEvent);

}  // namespace
}  // namespace flowercoop
}  // namespace game::events
