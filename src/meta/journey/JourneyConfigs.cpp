/*
 * Supplies the chapter rules and the reward icons as configuration assets, and translates between
 * a reward's id, its chest name and its chest type. CHESTS serves both directions, by index for an
 * id and by text for a name. Ids out of range and unknown chest names get a fallback, not an
 * error.
 */
#include "meta/journey/JourneyConfigs.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/runtime/StartUp.h"

namespace game::journey {
namespace {

using records::ChestType;

struct Chest {
    const char* name;
    ChestType type;
};

// The index is the chest's id. Every other id shows the first entry.
constexpr Chest CHESTS[] = {
    {"ChapterCompletionChest", ChestType::Chapter},         {"ChapterCompletionChestGiftBox", ChestType::GiftBox},
    {"ChapterCompletionChestSmall", ChestType::SmallChest}, {"ChapterCompletionChestMedium", ChestType::MediumChest},
    {"ChapterCompletionChestLarge", ChestType::BigChest},
};

void InstallJourneyConfigs(Container& c) {
    c.TransientFrom<ChaptersConfig>([](Container&) { return Assets::Get<ChaptersConfig>("config/ChaptersConfig"); });
    c.TransientFrom<JourneySpriteMapping>(
        [](Container&) { return Assets::Get<JourneySpriteMapping>("config/JourneySpriteMapping"); });
}

}  // namespace

void ChaptersConfig::CopyFrom(const runtime::IConfigurable* fromData) {
    // The cast gives null for a null pointer and also for data of another type. Both keep the old
    // rules.
    if (auto data = dynamic_cast<const records::ChapterRewardConfigData*>(fromData))
        m_data = *data;
    else
        LogError("Could not copy from null data");
}

void JourneySpriteMapping::Describe(Fields& f) {
    f("m_rewardIcons", m_rewardIcons)("m_mechanicIcons", m_mechanicIcons);
}

void JourneySpriteMapping::Init() { m_isInit = true; }

// Ids are clamped to the range from 1 to the last index: with four entries, -3 and 0 give entry 1,
// and 9 gives entry 3. Fewer than two entries leave no icon to show.
Ref<Sprite> JourneySpriteMapping::GetRewardIcon(int id) const {
    if (m_rewardIcons.size() < 2) return nullptr;
    return m_rewardIcons[std::min(static_cast<std::size_t>(std::max(id, 1)), m_rewardIcons.size() - 1)];
}

Ref<Sprite> JourneySpriteMapping::GetMechanicIcon(const std::string& id) const { return m_mechanicIcons.Get(id); }

std::string JourneySpriteMapping::GetChestType(int rewardId) {
    // Id 3 gives ChapterCompletionChestMedium, while 5 and -1 give ChapterCompletionChest.
    return CHESTS[rewardId > 0 && rewardId < std::ssize(CHESTS) ? rewardId : 0].name;
}

// The string_view makes this a comparison of text, not of pointers. An empty or unknown name gives
// Saga.
ChestType JourneySpriteMapping::GetChestTypeForReward(std::string_view chestType) {
    for (auto& chest : CHESTS)
        if (chest.name == chestType) return chest.type;
    return ChestType::Saga;
}

CONFIG_ASSET(ChaptersConfig);
CONFIG_ASSET(JourneySpriteMapping);
INSTALLER("App", InstallJourneyConfigs);
START_UP(11, JourneySpriteMapping);

}  // namespace game::journey
