// What a thing on the board is and what it can do: one bit each, so that the rules of play ask for several at once.
#pragma once
#include "engine/core/Enum.h"

namespace game::objects {

// First the kinds of elements, from bit 48 on the abilities, which follow from the contracts in LevelElement.h.
ENUM_OF(ComponentType, uint64_t, None = 0, LevelObject = 0x1, Spawnable = 0x2, Matchable = 0x4, Destroyable = 0x8,
        Booster = 0x10, Rescuable = 0x20, BoosterBlock = 0x40, TrappedMatchable = 0x80, Coin = 0x100,
        Interactable = 0x200, Bag = 0x400, PlusMovesBlock = 0x800, DestroyablePopcorn = 0x1000, PopcornBag = 0x2000,
        Lock = 0x4000, ObjectLock = 0x8000, ObjectDispenser = 0x10000, Chain = 0x20000, Rope = 0x40000,
        HoneyBlock = 0x80000, PufferfishDispenser = 0x100000, Jelly = 0x200000, Mud = 0x400000, Rock = 0x800000,
        DestroyableGround = 0x1000000, PaintObject = 0x2000000, MagicBall = 0x4000000, NestedDestroyable = 0x8000000,
        SpawningDestroyable = 0x10000000, Beehive = 0x20000000, BeePig = 0x40000000, PaintBall = 0x80000000,
        BrambleBird = 0x100000000, RockCandy = 0x200000000, Dandelion = 0x400000000, LockMechanism = 0x800000000,
        IsBlastable = 0x1000000000000, IsCleanable = 0x2000000000000, IsCriticalForCamera = 0x4000000000000,
        IsStatic = 0x8000000000000, HasHealth = 0x10000000000000, IsColorable = 0x20000000000000,
        IsLevelGoal = 0x40000000000000, IsPortalAccessible = 0x80000000000000)
FLAGS(ComponentType)

constexpr bool HasAny(ComponentType set, ComponentType mask) { return (set & mask) != ComponentType::None; }

}  // namespace game::objects
