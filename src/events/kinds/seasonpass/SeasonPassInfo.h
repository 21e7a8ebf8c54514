// What the game keeps about the player's latest season pass, on the server: which of its introductions were shown, and
// how far its popup has been. A writer that names another event than the stored one begins a fresh record.
#pragma once
#include "shared/contracts/IPlayerProfile.h"

namespace game::events::seasonpass {

struct SeasonPassInfo {
    using UserData = contracts::IUserData;
    using EventId = const std::string&;

    static constexpr const char* KEY = "SeasonPassInfoKey";

    std::string id;
    bool isTutorialShown = false;
    bool premiumProcessed = false;  // The golden gifts of a bought pass have been opened for the player.
    bool isSeasonPassBeenPromoted = false;
    int Tier = 0;  // The last tier that the popup has shown. It only rises.
    int ShownMetaTier = 0;

    void Describe(Fields& f);

    static SeasonPassInfo GetSeasonPassInfo(UserData& userData,
                                            EventId eventId);  // It is fresh unless it names the event.

    static bool GetTutorial(UserData& userData, EventId eventId) {
        return GetSeasonPassInfo(userData, eventId).isTutorialShown;
    }

    static void SetInfoTutorial(UserData& userData, EventId eventId, bool isShown);  // False also forgets the tiers.
    static void SetTier(UserData& userData, EventId eventId, int index);

    static bool GetPremiumCollected(UserData& userData, EventId eventId) {
        return GetSeasonPassInfo(userData, eventId).premiumProcessed;
    }

    static void SetPremiumCollected(UserData& userData, EventId eventId);

    static bool IsSeasonPassBeenPromoted(UserData& userData, EventId eventId) {
        return GetSeasonPassInfo(userData, eventId).isSeasonPassBeenPromoted;
    }

    static void SetSeasonPassBeenPromoted(UserData& userData, EventId eventId);
    static void Delete(UserData& userData, EventId eventId);  // Does nothing if the record is another event's.
};

struct UpdatedSeasonPassInfo {  // This signal is sent when the stored tier has risen.
    int Tier = 0;
};

}  // namespace game::events::seasonpass
