/*
 * Turns a level number into the chapter and the world that contain it, by arithmetic on a single
 * size: a chapter has Size() levels and a world has Size() chapters. GetChapter and GetWorld
 * reduce the level to an index counted from 0; GenerateChapter and GenerateWorld build the record,
 * whose numbers count from 1. Rewards come from the configuration: the loop that covers a
 * chapter's index names a list, and the list repeats over the chapters. With an invalid
 * configuration a chapter still has its number and levels, but no rewards.
 */
#include "foundation/records/Chapters.h"

#include "engine/core/Game.h"

namespace game::records {
namespace {

constexpr int LARGEST_CHAPTER = 1000;  // This keeps the level numbers of a world within 32 bits.

// Both ends are included, so LastOf(11, 10) is 20. The sum is made in 64 bits and capped, because
// a first value near INT32_MAX would overflow an int.
int LastOf(int first, int size) { return static_cast<int>(std::min<int64_t>(int64_t{first} + size - 1, INT32_MAX)); }

}  // namespace

std::string ChapterData::GetAvatarId() const {
    // The first avatar in the list wins. Items hold their type as text, so the enum value is
    // turned into its name for the comparison.
    auto avatar = std::ranges::find(Rewards, ToString(ItemType::Avatar), &InventoryItemStacked::ItemType);
    return avatar == Rewards.end() ? "" : avatar->itemID;
}

void ChapterData::UpdateStartAndEndLevels(int startLevel) {
    StartLevel = startLevel;
    EndLevel = LastOf(startLevel, Size);
}

std::optional<InventoryItemBundle> ChapterData::CompletionBundle() const {
    if (Rewards.empty()) return {};
    Json sourceData;
    sourceData.Set("chapterId", Id);
    // Chapter 12 gives the id "ChapterCompletionReward_12".
    return InventoryItemBundle{"ChapterCompletionReward_" + std::to_string(Number),
                               InventoryItemBundleSourceType::SagaProgress, sourceData.Write(), "", Rewards};
}

void WorldData::UpdateStartAndEndChapters(int startChapter) {
    StartChapter = startChapter;
    EndChapter = LastOf(startChapter, Size);
}

void ChapterRewardConfigData::Describe(Fields& f) {
    f("Id", Id)("FeatureEnabled", FeatureEnabled)("OnboardingLevel", OnboardingLevel);
    f("ShowJourneyMapOnlyOnWorldUnlock", ShowJourneyMapOnlyOnWorldUnlock)("ChapterSize", ChapterSize);
    f("RewardLoops", RewardLoops)("Rewards", Rewards);
}

bool ChapterRewardConfigData::IsValid() const {
    auto hasRewards = [this](const ChapterRewardLoop& loop) {
        // A negative index becomes a very large number here, so the one comparison with
        // Rewards.size() rejects it too.
        auto index = static_cast<std::size_t>(loop.RewardsIndex);
        return index < Rewards.size() && !Rewards[index].Rewards.empty();
    };
    // ChapterSize equals Size() only if the clamp left it alone, which means that it is between 1
    // and LARGEST_CHAPTER.
    return ChapterSize == Size() && !RewardLoops.empty() && std::ranges::all_of(RewardLoops, hasRewards);
}

// The result is at least 1 even for bad data, so the divisions by Size() cannot divide by zero.
int ChapterRewardConfigData::Size() const { return std::clamp(ChapterSize, 1, LARGEST_CHAPTER); }

ChapterData ChapterRewardConfigData::GetChapter(int currentLevelNumber) const {
    // With a size of 10, level 11 gives (11 - 1) / 10 = 1, which is chapter 2 with the levels 11
    // to 20. Levels below 1 count as level 1.
    return GenerateChapter((std::max(currentLevelNumber, 1) - 1) / Size());
}

WorldData ChapterRewardConfigData::GetWorld(int currentLevelNumber) const {
    // The first division gives the chapter index and the second the world index. With a size of
    // 10, level 101 gives 100 / 10 / 10 = 1, the second world.
    return GenerateWorld((std::max(currentLevelNumber, 1) - 1) / Size() / Size());
}

std::vector<ChapterData> ChapterRewardConfigData::GetChapters(const WorldData& world) const {
    std::vector<ChapterData> chapters;
    // Chapter numbers count from 1 and indices from 0, so a world of the chapters 11 to 20 asks
    // for the indices 10 to 19.
    for (int index = world.StartChapter - 1; index < world.EndChapter; ++index)
        chapters.push_back(GenerateChapter(index));
    return chapters;
}

bool ChapterRewardConfigData::WorldExists(std::string_view themeId) { return std::ranges::count(WorldNames, themeId); }

ChapterData ChapterRewardConfigData::GenerateChapter(int index) const {
    ChapterData chapter;
    chapter.Number = index + 1;
    chapter.Id = "Chapter" + std::to_string(chapter.Number);
    chapter.Size = Size();
    chapter.UpdateStartAndEndLevels(index * Size() + 1);
    // The code below depends on this check: it steps back from the end of RewardLoops and takes a
    // remainder by list.size(), so neither may be empty.
    if (!IsValid()) return chapter;

    auto loop =
        std::ranges::find_if(RewardLoops, [&](auto& l) { return l.StartChapter <= index && index <= l.EndChapter; });
    // A chapter that no loop covers, such as one past the last bound, uses the last loop in the
    // list.
    if (loop == RewardLoops.end()) --loop;
    auto& list = Rewards[static_cast<std::size_t>(loop->RewardsIndex)].Rewards;
    // The position comes from the chapter's index in the whole saga and not from the start of the
    // loop. With 5 rewards, index 12 takes entry 2 even if its loop starts at 10.
    auto& reward = list[static_cast<std::size_t>(index) % list.size()];
    chapter.RewardId = reward.RewardChestId;
    chapter.Rewards = reward.Rewards;
    return chapter;
}

WorldData ChapterRewardConfigData::GenerateWorld(int index) const {
    // GetWorldForNumber(0) arrives here as -1 and gets the first world.
    index = std::max(index, 0);
    WorldData world;
    // Index 1 is "Pillow" and index 6 is "Canyon"; index 7 gives (7 - 1) % 6 = 0 and starts again
    // with "Pillow".
    world.Id = index == 0 ? "Intro" : WorldNames[static_cast<std::size_t>(index - 1) % WorldNames.size()];
    world.Number = index + 1;
    world.Size = Size();
    world.UpdateStartAndEndChapters(index * Size() + 1);
    return world;
}

}  // namespace game::records
