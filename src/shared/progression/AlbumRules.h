// The rules of the sticker album: its envelopes, stars, chests and tiers. The game draws and pays by them, and the
// backend checks what the game reports. Rarities count from 1, and a list by rarity begins with the value of rarity 1.
#pragma once
#include <map>

#include "foundation/records/Items.h"
#include "foundation/records/enums/AlbumEnums.h"
#include "framework/runtime/Config.h"

namespace game::progression {

constexpr int HIGHEST_RARITY = 6, MOST_SNAPS_IN_ENVELOPE = 12;

using AlbumItems = std::vector<records::InventoryItemStacked>;
using ChapterRarities = std::vector<std::vector<int>>;  // The layout of an album: the rarities of each set's snaps.

struct EnvelopeDefinition {
    std::string EnvelopeTier;  // A name of records::EnvelopeTier, in any case.
    std::vector<float> SnapRarityWeights;
    int GuaranteedMinRarity = 0;  // The envelope holds a snap of this rarity or a higher one, if there is any.
    bool GuaranteedNewSnap = false;
    int SnapCount = 0;
    std::vector<float> PityProbabilities;  // By the number of envelopes without a new snap. The last entry stays.
    bool PityForceHighestRarity = false;

    void Describe(Fields& f);

    records::EnvelopeTier Tier() const;  // An unknown name reads as Common.

    std::string InventoryItemId() const { return "Envelope" + ToString(Tier()); }

    std::string PityCounterKey() const { return ToString(Tier()); }

    bool IsNamed(std::string_view name) const;  // By its tier or its item, in any case.
};

struct ChapterWeightTier {
    std::vector<float> Weights;  // By chapter.

    void Describe(Fields& f) { f("Weights", Weights); }
};

struct NimbraAlbumChestTierDefinition {
    records::NimbraAlbumChestTier Tier = records::NimbraAlbumChestTier::Bronze;
    int StarCost = 0;
    AlbumItems Rewards;

    void Describe(Fields& f) { f("Tier", Tier)("StarCost", StarCost)("Rewards", Rewards); }
};

struct NimbraAlbumRulesData : runtime::IConfigurable {
    static constexpr const char* DefaultHelpshiftSection = "357";

    std::string ID;
    bool AlbumEnabled = false;
    std::vector<EnvelopeDefinition> EnvelopeDefinitions;
    std::string HelpshiftFaqSectionId;
    std::vector<int> PoolCopiesPerRarity;  // Of each snap, for the pool from which envelopes are drawn.
    std::vector<int> StarConversionRates;  // What a double is worth.
    std::vector<ChapterWeightTier> ChapterWeights, ChapterWeightsAfterCompletion;  // By the album's tier.
    std::vector<NimbraAlbumChestTierDefinition> NimbraAlbumChestTierDefinitions;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }

    // Chapters without an entry weigh 1. Tiers beyond the list use its last entry.
    const std::vector<float>& ChapterWeightsForTier(int albumTierIndex) const;
    const std::vector<float>& ChapterWeightsAfterCompletionForTier(int albumTierIndex) const;

    int StarsForRarity(int rarity) const { return AmountForRarity(StarConversionRates, rarity); }

    int PoolCopiesForRarity(int rarity) const { return AmountForRarity(PoolCopiesPerRarity, rarity); }

    static int AmountForRarity(const std::vector<int>& amounts, int rarity);

    std::string GetHelpshiftFaqSectionId() const;
    const EnvelopeDefinition* FindEnvelope(int definitionIndex) const;  // Both return null if there is none.
    const EnvelopeDefinition* FindEnvelope(std::string_view itemId) const;
    const NimbraAlbumChestTierDefinition* FindChest(records::NimbraAlbumChestTier tier) const;

    // Whether all rarities and envelopes are within the limits above. Other rules must not be used.
    bool IsUsable() const;
};

// Logs what makes the draw strange without stopping it: negative weights, and envelopes without any rarity.
void ReportStrangeRules(const NimbraAlbumRulesData& rules, int albumTierIndex);

struct NimbraAlbumTier {  // One round of an album.
    std::string tierId, badgeId;
    std::string startingFreeEnvelopeType;  // The tier or the item of the envelope with which the round starts.
    AlbumItems completionReward;
    std::vector<AlbumItems> chapterRewards;

    void Describe(Fields& f);
};

struct NimbraAlbumTierRules {
    using Tiers = std::vector<NimbraAlbumTier>;

    // Rounds beyond the list repeat the last entry.
    static int RewardTierIndex(const Tiers& tiers, int tierIndex);
    static const NimbraAlbumTier* RewardTier(const Tiers& tiers, int tierIndex);           // Null if the list is empty.
    static AlbumItems ChapterReward(const Tiers& tiers, int tierIndex, int chapterIndex);  // Empty without one.
    static std::string EmblemIdFor(const Tiers& tiers, int tierIndex);  // Only the first two rounds have an emblem.
    // The free envelope with which a round starts. It is the first one if the round names none that is known.
    static int StarterEnvelope(const Tiers& tiers, int tierIndex, const std::vector<EnvelopeDefinition>& envelopes);
};

struct NimbraAlbumBundleIds {  // The rewards of an album reach the player in bundles of these names.
    // Repeated rounds have names of their own, such as "loop3C". It is empty if there is no such round.
    static std::string ResolveTierId(const NimbraAlbumTierRules::Tiers& tiers, int tierIndex);
    static std::string ChapterReward(const std::string& eventId, const std::string& tierId, int chapterIndex);
    static std::string TierReward(const std::string& eventId, const std::string& tierId);
    static std::string ChestReward(const std::string& eventId, records::NimbraAlbumChestTier tier, int purchaseCounter);
    static bool IsChestReward(std::string_view bundleId);
};

// A snap goes by its place among all snaps of the album, counted from 0 set by set.
struct NimbraAlbumSnapKey {
    static std::string Format(int flatIndex) { return std::to_string(flatIndex); }

    static bool TryParse(std::string_view key, int& flatIndex);  // It allows spaces around the number, and a sign.
};

using OwnedSnaps = std::map<std::string, int>;  // Copies by snap key.

int CountSnaps(const ChapterRarities& chapters);
int FirstSnapOf(const ChapterRarities& chapters, int chapter);  // The flat index.
bool IsChapterComplete(const ChapterRarities& chapters, int chapter, const OwnedSnaps& owned);

}  // namespace game::progression
