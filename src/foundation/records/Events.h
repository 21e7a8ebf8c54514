// What all live events share: their kinds and their standing.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

// The names are keys of stored states and of analytics.
ENUM(EventType, None, NimbraPeak, Level, Rusk, Quillo, Gusk, Special, Shop, SinglePlayer, Team, TeamVersus, FlashRace,
     SoloRace, CoinShop, RollingOffer, PiggyBank, SeasonPass, Promotion, XDayOffer, Wager, MiniGame, Baking,
     NimbraHeist, KiteFestival, MusicBoxes, QuestOffer, WinStreakRefreshed, Photoshoot, Slam, ChooseBundle, ReverOzuz,
     SuperBomb, RankedLeague, Milestone, HatchlingHideaway, ChargedBooster, WinStreak, RaceEvent, ProgressOffer,
     Invalid, FlockRush, ZodidozUvovo, FlowerCoop, NimbraPass, NimbraAlbum, TowerOfFortune, ExpertMode)

ENUM(EventStatus, None, Joined, OnTime, PlayerLevelEligible = 4, SagaLevelEligible = 8, EventEligible = 16,
     Joinable = 30, Ended = 32, Concluded = 64, Invalid = 128, InfoSeen = 256, StartSeen = 512)
FLAGS(EventStatus)

}  // namespace game::records
