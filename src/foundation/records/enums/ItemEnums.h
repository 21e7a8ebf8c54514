// Enumerations for items, lives and offers.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(AddLifeUpdateMode, None, Immediate, WaitForFloating)
ENUM(ItemType, Currency, PowerUp, Progress, ChestToken, Avatar, PreLevelBooster, Timed, EventItem, Orb, Envelope)
ENUM(OfferType, Small_2, Medium_3, Big_4, Common_1, Free_0, All_5, All_Dummy)
ENUM(UnlockType, PlayerLevel)

}  // namespace game::records
