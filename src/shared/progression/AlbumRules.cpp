#include "shared/progression/AlbumRules.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <numeric>

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "framework/data/StoredFields.h"

namespace game::progression {
namespace {

constexpr std::string_view CHEST_MARK = "_purchase_chest_";

const std::vector<float>& WeightsForTier(const std::vector<ChapterWeightTier>& tiers, int albumTierIndex) {
    static const std::vector<float> NONE;
    if (tiers.empty()) return NONE;
    return tiers[static_cast<std::size_t>(std::clamp<int>(albumTierIndex, 0, std::ssize(tiers) - 1))].Weights;
}

template <class List, class Test> auto* FirstThat(const List& list, Test test) {
    auto found = std::ranges::find_if(list, test);
    return found == list.end() ? nullptr : &*found;
}

}  // namespace

void EnvelopeDefinition::Describe(Fields& f) {
    STORED(EnvelopeTier, SnapRarityWeights, GuaranteedMinRarity, GuaranteedNewSnap, SnapCount, PityProbabilities,
           PityForceHighestRarity);
}

records::EnvelopeTier EnvelopeDefinition::Tier() const {
    auto tier = records::EnvelopeTier::Common;
    return TryParseEnum(EnvelopeTier, tier) ? tier : records::EnvelopeTier::Common;
}

bool EnvelopeDefinition::IsNamed(std::string_view name) const {
    return EqualsIgnoreCase(name, EnvelopeTier) || EqualsIgnoreCase(name, InventoryItemId());
}

void NimbraAlbumRulesData::Describe(Fields& f) {
    STORED(ID, AlbumEnabled, EnvelopeDefinitions, HelpshiftFaqSectionId, PoolCopiesPerRarity, StarConversionRates);
    STORED(ChapterWeights, ChapterWeightsAfterCompletion, NimbraAlbumChestTierDefinitions);
}

const std::vector<float>& NimbraAlbumRulesData::ChapterWeightsForTier(int albumTierIndex) const {
    return WeightsForTier(ChapterWeights, albumTierIndex);
}

const std::vector<float>& NimbraAlbumRulesData::ChapterWeightsAfterCompletionForTier(int albumTierIndex) const {
    return WeightsForTier(ChapterWeightsAfterCompletion, albumTierIndex);
}

int NimbraAlbumRulesData::AmountForRarity(const std::vector<int>& amounts, int rarity) {
    return rarity >= 1 && rarity <= std::ssize(amounts) ? amounts[static_cast<std::size_t>(rarity) - 1] : 0;
}

std::string NimbraAlbumRulesData::GetHelpshiftFaqSectionId() const {
    return HelpshiftFaqSectionId.empty() ? DefaultHelpshiftSection : HelpshiftFaqSectionId;
}

const EnvelopeDefinition* NimbraAlbumRulesData::FindEnvelope(int definitionIndex) const {
    bool exists = definitionIndex >= 0 && definitionIndex < std::ssize(EnvelopeDefinitions);
    return exists ? &EnvelopeDefinitions[static_cast<std::size_t>(definitionIndex)] : nullptr;
}

const EnvelopeDefinition* NimbraAlbumRulesData::FindEnvelope(std::string_view itemId) const {
    return FirstThat(EnvelopeDefinitions, [&](auto& each) { return each.InventoryItemId() == itemId; });
}

const NimbraAlbumChestTierDefinition* NimbraAlbumRulesData::FindChest(records::NimbraAlbumChestTier tier) const {
    return FirstThat(NimbraAlbumChestTierDefinitions, [&](auto& each) { return each.Tier == tier; });
}

bool NimbraAlbumRulesData::IsUsable() const {
    auto fits = [](auto& byRarity) { return std::ssize(byRarity) <= HIGHEST_RARITY; };
    auto isSound = [&](auto& each) {
        return each.SnapCount >= 1 && each.SnapCount <= MOST_SNAPS_IN_ENVELOPE && fits(each.SnapRarityWeights) &&
               each.GuaranteedMinRarity >= 0 && each.GuaranteedMinRarity <= HIGHEST_RARITY;
    };
    auto hasPrice = [](auto& chest) { return chest.StarCost > 0; };
    return fits(PoolCopiesPerRarity) && fits(StarConversionRates) &&
           std::ranges::all_of(EnvelopeDefinitions, isSound) &&
           std::ranges::all_of(NimbraAlbumChestTierDefinitions, hasPrice);
}

void ReportStrangeRules(const NimbraAlbumRulesData& rules, int albumTierIndex) {
    auto checkWeights = [&](const std::vector<float>& weights, const char* name) {
        for (std::size_t chapter = 0; chapter < weights.size(); ++chapter)
            if (weights[chapter] < 0)
                LogError(fmt::format("The album's {} of tier {} for chapter {} are negative ({}).", name,
                                     albumTierIndex, chapter, weights[chapter]));
    };
    checkWeights(rules.ChapterWeightsForTier(albumTierIndex), "ChapterWeights");
    checkWeights(rules.ChapterWeightsAfterCompletionForTier(albumTierIndex), "ChapterWeightsAfterCompletion");
    for (auto& envelope : rules.EnvelopeDefinitions) {
        auto& weights = envelope.SnapRarityWeights;
        if (std::accumulate(weights.begin(), weights.end(), 0.0f) <= 0)
            LogError("The envelope " + envelope.EnvelopeTier +
                     " has no positive SnapRarityWeights, so it draws the lowest rarity that is left.");
    }
}

// --- tiers

void NimbraAlbumTier::Describe(Fields& f) {
    STORED(tierId, badgeId, startingFreeEnvelopeType, completionReward, chapterRewards);
}

int NimbraAlbumTierRules::RewardTierIndex(const Tiers& tiers, int tierIndex) {
    return tiers.empty() ? tierIndex : std::clamp<int>(tierIndex, 0, std::ssize(tiers) - 1);
}

const NimbraAlbumTier* NimbraAlbumTierRules::RewardTier(const Tiers& tiers, int tierIndex) {
    return tiers.empty() ? nullptr : &tiers[static_cast<std::size_t>(RewardTierIndex(tiers, tierIndex))];
}

AlbumItems NimbraAlbumTierRules::ChapterReward(const Tiers& tiers, int tierIndex, int chapterIndex) {
    auto* tier = RewardTier(tiers, tierIndex);
    bool hasOne = tier && chapterIndex >= 0 && chapterIndex < std::ssize(tier->chapterRewards);
    return hasOne ? tier->chapterRewards[static_cast<std::size_t>(chapterIndex)] : AlbumItems();
}

std::string NimbraAlbumTierRules::EmblemIdFor(const Tiers& tiers, int tierIndex) {
    constexpr int TIERS_WITH_EMBLEM = 2;
    bool hasOne = tierIndex >= 0 && tierIndex < std::min<int>(TIERS_WITH_EMBLEM, std::ssize(tiers));
    return hasOne ? tiers[static_cast<std::size_t>(tierIndex)].badgeId : "";
}

int NimbraAlbumTierRules::StarterEnvelope(const Tiers& tiers, int tierIndex,
                                          const std::vector<EnvelopeDefinition>& envelopes) {
    auto* tier = RewardTier(tiers, tierIndex);
    auto isNamed = [&](auto& envelope) { return tier && envelope.IsNamed(tier->startingFreeEnvelopeType); };
    auto named = std::ranges::find_if(envelopes, isNamed);
    return named == envelopes.end() ? 0 : static_cast<int>(named - envelopes.begin());
}

// --- bundles

std::string NimbraAlbumBundleIds::ResolveTierId(const NimbraAlbumTierRules::Tiers& tiers, int tierIndex) {
    if (tiers.empty() || tierIndex < 0) return "";
    if (tierIndex < std::ssize(tiers)) return tiers[static_cast<std::size_t>(tierIndex)].tierId;
    return "loop" + std::to_string(tierIndex) + tiers.back().tierId;
}

std::string NimbraAlbumBundleIds::ChapterReward(const std::string& eventId, const std::string& tierId,
                                                int chapterIndex) {
    return eventId + "_" + tierId + "_" + std::to_string(chapterIndex);
}

std::string NimbraAlbumBundleIds::TierReward(const std::string& eventId, const std::string& tierId) {
    return eventId + "_" + tierId;
}

std::string NimbraAlbumBundleIds::ChestReward(const std::string& eventId, records::NimbraAlbumChestTier tier,
                                              int purchaseCounter) {
    return fmt::format("{}{}{}_{}", eventId, CHEST_MARK, static_cast<int>(tier), purchaseCounter);
}

bool NimbraAlbumBundleIds::IsChestReward(std::string_view bundleId) {
    return bundleId.find(CHEST_MARK) != std::string_view::npos;
}

// --- snaps

bool NimbraAlbumSnapKey::TryParse(std::string_view key, int& flatIndex) {
    constexpr std::string_view SPACES = " \t\r\n\f\v";
    auto first = key.find_first_not_of(SPACES);
    if (first == key.npos) return false;
    key = key.substr(first, key.find_last_not_of(SPACES) - first + 1);
    if (key.starts_with('+') && !key.starts_with("+-")) key.remove_prefix(1);
    auto [end, problem] = std::from_chars(key.data(), key.data() + key.size(), flatIndex);
    return problem == std::errc() && end == key.data() + key.size();
}

int CountSnaps(const ChapterRarities& chapters) { return FirstSnapOf(chapters, static_cast<int>(chapters.size())); }

int FirstSnapOf(const ChapterRarities& chapters, int chapter) {
    int first = 0;
    for (int i = 0; i < chapter; ++i) first += static_cast<int>(chapters[static_cast<std::size_t>(i)].size());
    return first;
}

bool IsChapterComplete(const ChapterRarities& chapters, int chapter, const OwnedSnaps& owned) {
    int first = FirstSnapOf(chapters, chapter), end = FirstSnapOf(chapters, chapter + 1);
    for (int snap = first; snap < end; ++snap) {
        auto copies = owned.find(NimbraAlbumSnapKey::Format(snap));
        if (copies == owned.end() || copies->second < 1) return false;
    }
    return end > first;
}

}  // namespace game::progression
