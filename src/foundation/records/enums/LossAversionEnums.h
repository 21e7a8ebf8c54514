// Enumerations for the warnings shown before a level is lost.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(LossAversionPlayerAction, Open, Close, ExtraMovesPurchase, ExtraMovesVideo, PurchasedScrollingOffer)
ENUM(LossAversionState, None, OutOfMoves, ExitLevel, Wager, FirstAttempt, EventReward, EventProgress, End, NimbraHeist,
     Jigsaw, KiteFestival, GusksBallet, WinStreakRefreshed, Photoshoot, ReverOzuz, SuperBomb, Milestone,
     HatchlingHideaway, FlockRush, ZodidozUvovo, MultiToken, FlowerCoop, NimbraPass, ExpertMode)

}  // namespace game::records
