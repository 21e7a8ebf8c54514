// Events in which the player is ranked among others.
#pragma once
#include "foundation/records/Players.h"
#include "shared/events/Event.h"

namespace game::events {

struct Leaderboard {
    std::vector<records::Player> players;

    void Describe(Fields& f) { f("players", players); }

    void Sort();  // By score, and then by name.
    // Counts from 1 in the present order. It is 0 for a player who is not listed, and -1 without a tag or a list.
    int GetPlayerPosition(const std::string& playerTag) const;
    const records::Player* GetPlayer(const std::string& playerTag) const;
};

// Returns the rewards of a place that counts from 0. They are empty outside the list.
inline std::vector<records::InventoryItemStacked> RewardsOfPlace(
    const std::vector<std::vector<records::InventoryItemStacked>>& rewards, int index) {
    return index >= 0 && index < std::ssize(rewards) ? rewards[index] : std::vector<records::InventoryItemStacked>();
}

class LeaderboardEvent : public Event {
public:
    std::optional<Leaderboard> leaderboard;  // There is none until the player is in a group.
    int leagueGroupSize = 0;

    void Describe(Fields& f) override;
    bool ShowMetaFlyers() const override;

    virtual void RefreshLeaderboard() {}

    // Copies the event's score into the player's own row, and moves that to its new place.
    void ShowOwnScore(const std::string& ownTag);

protected:
    bool HasLeaderboard() const override { return true; }
};

struct BoosterMultiplier {
    std::string item;  // The bird's key.
    int amount = 0;    // The points for one of its boosters.

    void Describe(Fields& f) { f("item", item)("amount", amount); }
};

class LevelCollectionEvent : public LeaderboardEvent {  // Its points are earned by playing levels.
public:
    static constexpr const char *RUSK_MULTIPLIER_KEY = "rusk", *QUILLO_MULTIPLIER_KEY = "quillo",
                                *GUSK_MULTIPLIER_KEY = "gusk";

    std::vector<std::vector<records::InventoryItemStacked>> rewards;  // One list for each final place.
    std::vector<BoosterMultiplier> boosterMultipliers;

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "LevelCollection"; }

    const std::vector<BoosterMultiplier>& BoosterMultipliers() const;

    bool HasLeaderboardReward() const { return position > 0 && position <= std::ssize(rewards); }

    bool ShowNotification() const { return HasLeaderboardReward() && StatusMatches(records::EventStatus::Ended); }

    int BadgeProgress() const override;
    int BadgePosition() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    std::optional<records::InventoryItemStacked> GetAvatarReward(
        Func<bool, const records::InventoryItemStacked&> isAvatar) const override;
};

}  // namespace game::events
