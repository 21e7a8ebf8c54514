// The attribution events, their names on the wire, and the record of those that a player has already caused.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Fields.h"

namespace game::attribution {

// The numbers are stored in the history and must not change.
ENUM(SingularEvents, None, IsPayer, Payer5, Payer20, PayerCoins, PayerBundle, PayerSeasonPass, PayerBundle1,
     PayerBundle2, PayerBundle3, PayerBundle4, PayerBundle5, PayerBundle6, PayerBundle7, PayerBundle8, PayerBundle9,
     PayerXsCoins, PayerSCoins, PayerMCoins, PayerLCoins, PayerXlCoins, PayerXxlCoins, PayerHardLevelOffer,
     RetentionDay3, RetentionDay7, RetentionDay30, LevelPassed, LevelPassedFirst24h, LevelPassedFirstSession, Level200,
     Level250, Level300, Level350, Level390, Level400, Level450, Level490, Level500, Level570, Level700, Level770,
     Level900, PlayedAnyEvent, TutorialCompleted, JoinedTeam, TradedInPimsysStore, UsedCoinsExtraMoves, AdViewed,
     IAPAttempt, IAPAttemptFirst24h, ExtraMovesAdAttempt, ExtraMovesAdAttemptFirst24h, PlayedMinutesTotal,
     PlayedMinutesFirst24h, SessionCountFirst24h, LevelPassOrIAPAttempt, LevelPassOrIAPAttemptFirst24h, OpenedShop,
     OpenedShopFirst24h, IAPFirst7Days2, IAPFirst7Days3, NimbraPeakReached, NimbraPassStage10, NimbraPassStage20,
     NimbraPassStage30, BirdChallengeReward, BirdChallengeWinner, PlayerSkillP90, PlayerSkillP75, SKA_MoneySpent = 1000,
     SKA_TimeSpent, SKA_AvgBoostersPerAttempt, SKA_BoostersActivated, SKA_LevelAttempts, SKA_SessionCount,
     SKA_TotalHcSpent, SKA_MaxSagaLevel, RegularPlayerDay2, RegularPlayerDay3, RegularPlayerDay4, RegularPlayerDay5,
     RegularPlayerDay6, RegularPlayerDay7, DollarSpent = 1020)

// Some events are only counted and have no name. "{value}" in a name stands for a number.
std::optional<std::string> GetEventName(SingularEvents event);
std::optional<SingularEvents> FindSingularEventByName(const std::string& name);

// These events count only during the first hours after the installation.
inline bool IsSkaEvent(SingularEvents event) {
    return event >= SingularEvents::SKA_MoneySpent && event <= SingularEvents::SKA_MaxSagaLevel;
}

struct TrackedEvent {
    SingularEvents eventType = SingularEvents::None;
    int currentValue = 0;
    int lastSentValue = 0;  // The last threshold that was reported.

    void Describe(Fields& f);
};

struct SingularUserHistory {
    bool isPayer = false, payer5 = false, payer20 = false, payerGreatBundle = false;
    bool retentionDay3 = false, retentionDay7 = false, retentionDay30 = false;
    bool level200 = false, level250 = false, level300 = false, level350 = false, level390 = false, level400 = false;
    bool level450 = false, level490 = false, level500 = false, level570 = false, level700 = false, level770 = false;
    bool level900 = false;
    bool joinedTeam = false, tradedInPimsysStore = false, usedCoinsExtraMoves = false, adViewed = false;
    bool nimbraPeakReached = false, nimbraPassStage10 = false, nimbraPassStage20 = false, nimbraPassStage30 = false;
    bool birdChallengeReward = false, birdChallengeWinner = false;
    bool IAPAttempt = false, IAPAttemptFirst24h = false, IAPFirst7Days2 = false, IAPFirst7Days3 = false;
    bool openedShop = false, openedShopFirst24h = false;
    bool extraMovesAdAttempt = false, extraMovesAdAttemptFirst24h = false;
    bool regularPlayerDay2 = false, regularPlayerDay3 = false, regularPlayerDay4 = false;
    bool regularPlayerDay5 = false, regularPlayerDay6 = false, regularPlayerDay7 = false;
    int playerSkillLevelsCompleted = 0;
    bool playerSkillRetried = false;
    int playerSkillTotalMovesUsed = 0;
    std::vector<TrackedEvent> trackedEventHistory;
    std::string firstInitializeDate;  // For example, "2027/01/15 08:00:00", in UTC.

    void Describe(Fields& f);

    // Both return -1 for an event that was never counted.
    int CurrentValue(SingularEvents event) const;
    int LastSentValue(SingularEvents event) const;
    TrackedEvent& Entry(SingularEvents event);  // Adds the entry if it is missing.

    double AgeInDays() const;  // Returns 0 if the first date is missing or unreadable.
    void SetFirstInitializeDateToNow();

    bool IsFirst24h() const { return AgeInDays() < 1; }
};

}  // namespace game::attribution
