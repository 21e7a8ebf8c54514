// Enumerations for the sticker album.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(AlbumAction, ExchangeStars, OpenAlbum, OpenSet, OpenSnap, OpenBigRewardChest)
ENUM(AlbumLocation, InSetView, InSetName, InBigRewardChest)
ENUM(EnvelopeTier, Common, Uncommon, Rare, Epic, Legendary)
ENUM(NimbraAlbumChestTier, Bronze, Silver, Gold)

}  // namespace game::records
