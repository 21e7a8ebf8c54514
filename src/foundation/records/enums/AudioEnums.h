// Enumerations for sounds and vibrations.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(AudioBoosterType, ShootingStar = -7, Shuffle, Slingshot, Spell, Winstreak, SuperBomb, None, Rusk, Quillo, Gusk)
ENUM(AudioGameplayTrigger, Custom = -1, Animated, Damaged, Destroyed, Healed, Collision)
ENUM(AudioMusicContext, None, Meta, Core, Victory, OutOfMoves)
ENUM(AudioWorldContext, View, Meta, Core)
ENUM(HapticEffect, Selection, Light, Medium, Heavy, Rigid)

}  // namespace game::records
