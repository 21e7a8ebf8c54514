// The rules that group the saga's levels into chapters and worlds. The game and the backend both use them.
// Chapters and worlds are generated when they are asked for, so they continue past the last level.
#pragma once
#include <array>

#include "foundation/records/Items.h"
#include "framework/runtime/Config.h"

namespace game::records {

struct ChapterData {
    static constexpr int REWARD_LEVEL_REWARD_ID = 5;  // Such a chapter pays with a reward level instead of a chest.

    std::string Id;
    int Number = 0, Size = 0, StartLevel = 0, EndLevel = 0;
    int RewardId = 0;        // The chest: 1 is a gift box, and 2 to 4 are the small, medium and large chests.
    std::string MechanicId;  // Names the mechanic that the chapter introduces, if any.
    std::vector<InventoryItemStacked> Rewards;

    std::string GetAvatarId() const;  // Returns "" if no reward is an avatar.
    void UpdateStartAndEndLevels(int startLevel);
    // Returns the bundle that the chapter's last level pays. A chapter without rewards has none.
    std::optional<InventoryItemBundle> CompletionBundle() const;
};

struct WorldData {
    std::string Id;
    int Number = 0, Size = 0, StartChapter = 0, EndChapter = 0;

    void UpdateStartAndEndChapters(int startChapter);
};

struct ChapterRewardLoop {  // The bounds are chapter indices, counted from 0, and both are included.
    int StartChapter = 0, EndChapter = 0, RewardsIndex = 0;

    void Describe(Fields& f) {
        f("StartChapter", StartChapter)("EndChapter", EndChapter)("RewardsIndex", RewardsIndex);
    }
};

struct ChapterReward {
    int RewardChestId = 0;
    std::vector<InventoryItemStacked> Rewards;

    void Describe(Fields& f) { f("RewardChestId", RewardChestId)("Rewards", Rewards); }
};

struct ChapterRewardList {  // The list repeats over the chapters of its loop.
    std::vector<ChapterReward> Rewards;

    void Describe(Fields& f) { f("Rewards", Rewards); }
};

struct ChapterRewardConfigData : runtime::IConfigurable {
    // These repeat after the first world, which is named "Intro".
    static constexpr std::array<std::string_view, 6> WorldNames{"Pillow", "Garden", "Forest",
                                                                "Beach",  "Magic",  "Canyon"};

    std::string Id;
    bool FeatureEnabled = true;
    int OnboardingLevel = 4;
    bool ShowJourneyMapOnlyOnWorldUnlock = false;
    int ChapterSize = 10;  // It is also the number of chapters in a world.
    std::vector<ChapterRewardLoop> RewardLoops;
    std::vector<ChapterRewardList> Rewards;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { Id = newID; }

    // The data may come from a server. If it is not valid, the feature is off and chapters have no rewards.
    bool IsValid() const;

    bool IsEnabled() const { return FeatureEnabled && IsValid(); }

    ChapterData GetChapter(int currentLevelNumber) const;
    WorldData GetWorld(int currentLevelNumber) const;

    WorldData GetWorldForNumber(int worldNumber) const { return GenerateWorld(worldNumber - 1); }

    std::vector<ChapterData> GetChapters(const WorldData& world) const;
    static bool WorldExists(std::string_view themeId);
    ChapterData GenerateChapter(int index) const;
    WorldData GenerateWorld(int index) const;

private:
    int Size() const;
};

}  // namespace game::records
