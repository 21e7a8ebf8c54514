// The topics of the lessons that explain the level elements, one for each mechanic.
// Their names and numbers appear in levels and in analytics, so they must not change. New ones are added at the end.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(TutorialTypeCore, CombineRusk, EscortEgg, PigBalloons, PigLockBall, NightmareCloud, MatchFourForRusk,
     CombineQuillo, PigLockKey, ChainedBalls, Rock, Jelly, Hummingbird, Glass, PaintJar, PaintSpinner, BirdProof,
     GlassWall, MagicMatchable, GlassBlock, BirdOnIce, Block2Hp, PigBell, MagicJar, MultiHPGlass, MultiHPRock, TNTBlock,
     TNTBlockGlass, TNTBlockChain, BirdProofChain, ObjectLockBlocks, ObjectDispenserBubbles, ObjectDispenserBlocks,
     Jawbreaker, Popcorn1, Popcorn2, MagicSpinner, PaintSpinnerNew, BreakableGroundBasic, BreakableGroundBuried,
     BreakableGroundHealth, Rope, RopeBirdProof, JellyHP, JellyRainbow, LargeMatchable, LargeMakingJar, FragilePigs,
     Wind, RewardCoin, JellyChain, RescueDuck, WaterBalloon, ColorlessWaterBalloon, WaterVault, Sponge, SpongeColorless,
     Pufferfish, GemBlock, PigBerry, RainbowLock, Honey, PlusMoves, KrindleBlock, Dandelion, JumboRock, JumboIce,
     JumboBush, KrindleTNT, KrindleRock, BrambleBird, Portals, Portals2, MagicCloud, FireSpirit, HolderClam, BoomClam,
     ShrinkingObjectBirdProof, PortalsBirdProof, KrindleBirdProof, Quilt, KrindleJelly, JumboJelly, RockHoneycomb,
     JellyHoneycomb, HoneycombHP, RockhiveHP, MegaBomb, PopcornBag, Beehive, JumboPaintJar, RockCandy, JumboMagicJar,
     BlastStopperClam, NimbraPulse, BlastSwitch, Chain, MovingPlatform, GlassCase, PerchedBird)

}  // namespace game::records
