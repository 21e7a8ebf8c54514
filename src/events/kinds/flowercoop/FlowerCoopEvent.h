// The garden for two: each of its four flowers grows with one partner. Won levels earn tokens, tokens spin a wheel, and
// the points of both partners water the flower.
// A flower's index, 0 to 3, is its position on the screen. A slot's index is the partner's place on the server. The
// state maps each flower to its partner's tag, and the manager converts between the two.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/SinglePlayerEvent.h"
#include "shared/Forward.h"

namespace game::events {

namespace flowercoop {

constexpr int FLOWERS = 4, MILESTONES = 3, SECTORS = 8;  // The milestones are those of one flower.

struct SpinnerSector {
    int value = 0;        // The points for each token. A negative value marks the sector that wins a super spin.
    int probability = 0;  // Its weight among all sectors.

    void Describe(Fields& f) { f("value", value)("probability", probability); }

    bool IsSuperSpin() const { return value < 0; }
};

struct SlotPlayer {
    std::string playerTag, name;
    int avatar = 0, avatarFrameType = 0, rankId = 0, score = 0, sagaLevel = 1;
    bool bot = false;

    void Describe(Fields& f);
};

struct FlowerSlot {
    int score = 0;  // The player's own points. The partner has the others.
    SlotPlayer partner;

    void Describe(Fields& f) { f("score", score)("friend", partner); }

    int GetTotalScore() const { return score + partner.score; }
};

struct FlowerCoopEventState : CoreEventState {
    bool InfogramShown = false;
    int MultiplierIndex = 0;
    std::vector<int> SuperSpinSlots;                             // The slots whose next spin is a super spin.
    std::vector<std::optional<FlowerSlot>> LastSeenFlowerSlots;  // By slot, as the player last saw them.
    std::vector<int> MilestoneRewardsShownClaimed;               // By slot.
    int TimesPlayAreaOpened = 0, LevelsComplete = 0, LastTimeBadgeInviteShown = 0;
    std::vector<std::string> FlowerToTagMapping;   // The partners' tags by flower. A free flower has none.
    std::vector<int> SuperSpinMultipliersIndexes;  // By slot.
    int ExtraTutorialSpins = 0;                    // Tokens that the game gave away. They are spent first.
    bool ExtraSpinsGiven = false;
    bool ExtraTutorialSuperSpin = false;  // The next spin wins a super spin.

    FlowerCoopEventState() { FitSizes(); }

    void Describe(Fields& f) override;

private:
    void FitSizes();
};

class FlowerCoopEventManager;
class FlowerCoopInviteManager;

}  // namespace flowercoop

class FlowerCoopEvent : public Event {
public:
    using Sectors = std::vector<flowercoop::SpinnerSector>;

    static constexpr const char* TutorialStartedPrefsKey = "Tutorial_flower_coop_event_started";
    static constexpr int ShowBadgeInviteRate = 3;  // In won levels.

    int flowersToGrow = flowercoop::FLOWERS;
    int autoSpinTutorialTokens = 0, autoSpinTutorialPopupOpens = 0;
    std::map<std::string, int> levelDifficultyTokens;
    std::vector<int> multipliers;  // Each is the price of a spin in tokens, and the factor of the points that it wins.
    Sectors spinnerRewards, superSpinnerRewards;
    std::vector<std::vector<SinglePlayerEventReward>> milestoneRewards;  // By slot. The last one completes the flower.
    std::vector<records::InventoryItemStacked> completionReward;
    std::vector<flowercoop::FlowerSlot> slots;
    int tutorialInitialTokens = 0, initialTokens = 0;

    FlowerCoopEvent() { eventType = records::EventType::FlowerCoop; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "CoopEvent"; }

    bool DontClearOnEnd() const override { return true; }

    int NotificationCount() const override;
    NotificationType Notification() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastRewardClaimed) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

    bool HasTeamToPlayWith() const;  // Or a partner. Without either, levels earn no tokens.
    int GetTokenCount() const;
    int GetPointsForDifficulty(int difficulty) const;

private:
    Ref<flowercoop::FlowerCoopEventManager> Garden() const;
};

namespace flowercoop {

// A screen may keep a record that an answer of the server has replaced. So all that take an event use its newest
// record. The tasks save the state, and need not be awaited.
class FlowerCoopEventManager : public EventManagerBase<FlowerCoopEvent, FlowerCoopEventState> {
public:
    using Saving = Task<EventRequestResponse>;

    static constexpr const char* SPIN_OPERATION = "FlowerSpin";

    FlowerCoopEventManager() : EventManagerBase("FlowerCoopEventManager", records::EventType::FlowerCoop) {}

    void DropPlayer() override;

    bool HasTeam() { return m_teamManager->HasTeam(); }

    // Returns the given record if the event has left the list.
    const FlowerCoopEvent& Newest(const FlowerCoopEvent& evt);

    Ref<FlowerCoopEventState> StateOf(const FlowerCoopEvent& evt) { return GetEventState(Newest(evt)); }

    int GetBundlesCount(const FlowerCoopEvent& evt);
    int GetTokenCount(const FlowerCoopEvent& evt);

    // --- the wheel
    int GetMultiplier(const FlowerCoopEvent& evt, int multiplierIndex);
    int GetMultiplierIndex(const FlowerCoopEvent& evt, int slotIndex);
    Saving SetMultiplierIndex(const FlowerCoopEvent& evt, int multiplierIndex);
    std::vector<int> GetSuperSpinMultiplierIndexes(const FlowerCoopEvent& evt);
    Saving SaveSuperSpinMultiplierIndex(const FlowerCoopEvent& evt, int slotIndex, int multiplierIndex);
    bool IsSuperSpinEnabled(const FlowerCoopEvent& evt, int slotIndex);
    // Pays for a spin, grows the flower and tells the server. Returns the sector, or -1 if the spin is refused.
    int SpinWheel(const FlowerCoopEvent& evt, int slotIndex, int multiplier, bool skipSuperSpin);
    static int GetSectorIndex(const FlowerCoopEvent::Sectors& sectors, bool skipSuperSpin, bool forceSuperSpin);

    // --- the flowers
    bool IsSlotFilled(const FlowerCoopEvent& evt, int slotIndex);  // Whether the slot has a partner.
    bool IsAllSlotsFilled(const FlowerCoopEvent& evt);
    bool IsSlotCompleted(const FlowerCoopEvent& evt, int slotIndex);
    bool IsSlotCompletedShown(const FlowerCoopEvent& evt, int slotIndex);  // By the points that the player has seen.
    int GetScoreToCompleteFlower(const FlowerCoopEvent& evt, int slotIndex);
    static int GetFlowerState(const FlowerCoopEvent& evt, int slotIndex, int totalScore);  // The milestones reached.
    std::optional<FlowerSlot> GetLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex);
    // These two return false if there is no such slot.
    bool CreateLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex);  // Without the partner's points.
    bool UpdateLastSeenFlowerSlot(const FlowerCoopEvent& evt, int slotIndex);

    // --- the partners
    std::vector<std::string> GetAllPairedPlayerTags(const FlowerCoopEvent& evt);
    std::string GetTagForFlower(const FlowerCoopEvent& evt, int flowerIndex);  // It is empty for a free flower.
    int GetSlotForFlower(const FlowerCoopEvent& evt, int flowerIndex);         // These two return -1 if there is none.
    int GetFlowerForSlot(const FlowerCoopEvent& evt, int slotIndex);
    Saving SetPlayerInviteAccepted(const FlowerCoopEvent& evt, const std::string& playerTag, int flowerIndex);
    bool HasFlower(const FlowerCoopEvent& evt, const std::string& playerTag);
    // Gives a free flower to each partner without one: somebody who has accepted an invitation of this player, or whom
    // a game that has crashed since had accepted.
    void PlantPartners(const FlowerCoopEvent& evt);
    // Since the player last left the flower.
    bool HasFriendProgressedInSlot(const FlowerCoopEvent& evt, int slotIndex);
    bool HasFriendUnlockedMilestoneRewardInSlot(const FlowerCoopEvent& evt, int slotIndex);
    int HowManyFriendsHaveProgressedInSlots(const FlowerCoopEvent& evt);
    int HowManyFriendsHaveUnlockedMilestoneRewardsInSlots(const FlowerCoopEvent& evt);

    // --- what the player has seen or was given
    bool IsMilestoneRewardShownAsClaimed(const FlowerCoopEvent& evt, int slotIndex, int rewardIndex);
    Saving SetMilestoneRewardShown(const FlowerCoopEvent& evt, int slotIndex, int rewardIndex);
    Saving SetInfogramShown(const FlowerCoopEvent& evt);
    Saving SetLevelComplete(const FlowerCoopEvent& evt);
    Saving UpdateBadgeInviteNotificationShown(const FlowerCoopEvent& evt);
    int GetTimesPlayAreaOpened(const FlowerCoopEvent& evt);
    Saving UpdateTimesPlayAreaOpened(const FlowerCoopEvent& evt);
    // A player gets free tokens once, either with the tutorial or before the first visit to a flower.
    Saving GiveTutorialSpinsIfNotGiven(const FlowerCoopEvent& evt);
    Saving GiveInitialSpinsIfNotGiven(const FlowerCoopEvent& evt);
    Saving GiveFreeTutorialSuperSpin(const FlowerCoopEvent& evt);

protected:
    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

private:
    const FlowerSlot* FindSlot(const FlowerCoopEvent& evt, int slotIndex);  // Returns null if it has no partner.
    Saving GiveFreeSpins(const FlowerCoopEvent& evt, int count);
    bool StoreLastSeen(const FlowerCoopEvent& evt, int slotIndex, bool withPartnersPoints);

    Inject<IEventTeamManager> m_teamManager;
    Inject<contracts::IEventInventory> m_inventory;
    Inject<FlowerCoopInviteManager> m_invites;
};

}  // namespace flowercoop
}  // namespace game::events
