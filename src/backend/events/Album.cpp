// The sticker album. The game draws the snaps, and the server keeps a ledger of them. The game's own state is written
// as a whole, so without the ledger a second device would erase what the first one has found.
#include "backend/events/Calendar.h"
#include "backend/profile/Profile.h"
#include "shared/progression/AlbumRules.h"

namespace game::backend {
namespace {

using namespace progression;

const NimbraAlbumRulesData& RulesOf(Call& call) { return call.Config<NimbraAlbumRulesData>("NimbraAlbumRulesConfig"); }

// The schedule's "emblems" take turns. Each entry has those of the first tiers.
Json TiersOf(const PlayerEvent& event) {
    auto& emblems = event.EditionIn("emblems");
    Json tiers;
    for (auto& content : event.record["tiers"].Items()) {
        Json tier = content;
        if (auto& emblem = emblems[tiers.Size()]) tier.Set("badgeId", emblem);
        tiers.Add(std::move(tier));
    }
    return tiers;
}

struct AlbumLayout {  // The members of the record that the server needs.
    ChapterRarities chapterSnapRarities;
    std::vector<NimbraAlbumTier> tiers;

    explicit AlbumLayout(const PlayerEvent& event) {
        Json record;
        record.Set("chapterSnapRarities", event.record["chapterSnapRarities"]);
        record.Set("tiers", TiersOf(event));
        ReadJson(record, *this);
    }

    void Describe(Fields& f) { f("chapterSnapRarities", chapterSnapRarities)("tiers", tiers); }
};

struct AlbumLedger {
    OwnedSnaps snaps;
    int stars = 0, tier = 0, wonLevels = 0, openedEnvelopes = 0;
    bool starterIsOpen = false;                      // The starter of the tier has been opened.
    std::vector<int> paidChapters, claimedChapters;  // Of the tier. Their rewards wait in bundles, or were taken.
    std::vector<std::string> boughtChests;           // The ids of their bundles.

    void Describe(Fields& f) {
        f("snaps", snaps)("stars", stars)("tier", tier)("wonLevels", wonLevels)("starterIsOpen", starterIsOpen);
        f("openedEnvelopes", openedEnvelopes);
        f("paidChapters", paidChapters)("claimedChapters", claimedChapters)("boughtChests", boughtChests);
    }

    static AlbumLedger Of(const PlayerEvent& event) {
        AlbumLedger ledger;
        if (event.notes) ReadJson(event.notes, ledger);
        return ledger;
    }

    void Save(PlayerEvent& event) const { event.notes = WriteJson(*this); }

    void Add(int snap, int starsForDouble) {
        if (snaps[NimbraAlbumSnapKey::Format(snap)]++ > 0) stars += starsForDouble;
    }

    int LastChestNumber() const {
        int last = 0;
        for (auto& id : boughtChests) last = std::max(last, ChestNumber(id));
        return last;
    }

    static int ChestNumber(std::string_view bundleId) {
        return static_cast<int>(Json(bundleId.substr(bundleId.rfind('_') + 1)).AsInt());
    }

    void BeginTier(int next) {
        tier = next;
        snaps.clear();
        paidChapters.clear();
        claimedChapters.clear();
        starterIsOpen = false;
    }
};

class Album : public EventKind {
public:
    bool IsOffered(Call& call) const override { return RulesOf(call).AlbumEnabled; }

    bool WasPlayed(PlayerEvent& event) const override {
        auto ledger = AlbumLedger::Of(event);
        return !ledger.snaps.empty() || ledger.tier > 0;
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        auto ledger = AlbumLedger::Of(event);
        record.Set("tiers", TiersOf(event));
        record.Set("ownedSnapCounts", WriteJson(ledger.snaps));
        record.Set("claimedChapters", WriteJson(ledger.claimedChapters));
        record.Set("stars", ledger.stars);
        record.Set("currentTier", ledger.tier);
        record.Set("starterIsOpen", ledger.starterIsOpen);
        record.Set("openedEnvelopes", ledger.openedEnvelopes);
        record.Set("lastChestNumber", ledger.LastChestNumber());
    }

    void OnClaim(PlayerEvent& event, const std::string& suffix) const override {
        AlbumLayout layout(event);
        auto ledger = AlbumLedger::Of(event);
        auto tierId = NimbraAlbumBundleIds::ResolveTierId(layout.tiers, ledger.tier);
        if (suffix == NimbraAlbumBundleIds::TierReward("", tierId)) ledger.BeginTier(ledger.tier + 1);
        for (int chapter : ledger.paidChapters)
            if (suffix == NimbraAlbumBundleIds::ChapterReward("", tierId, chapter))
                ledger.claimedChapters.push_back(chapter);
        ledger.Save(event);
    }
};

// The flat indices of the reported snaps that belong to the album's present tier.
std::vector<int> SnapsIn(const Json& operation, const AlbumLayout& layout, const std::string& tierId) {
    std::vector<int> found;
    for (auto& snap : operation["snapsFound"].Items()) {
        int chapter = CountIn(snap, "chapter"), place = CountIn(snap, "snap");
        if (TextIn(snap, "tier") != tierId || chapter >= std::ssize(layout.chapterSnapRarities)) continue;
        if (place < std::ssize(layout.chapterSnapRarities[static_cast<std::size_t>(chapter)]))
            found.push_back(FirstSnapOf(layout.chapterSnapRarities, chapter) + place);
    }
    return found;
}

int RarityOf(const AlbumLayout& layout, int snap) {
    for (auto& chapter : layout.chapterSnapRarities) {
        if (snap < std::ssize(chapter)) return chapter[static_cast<std::size_t>(snap)];
        snap -= static_cast<int>(chapter.size());
    }
    return 0;
}

bool IsStarter(Call& call, const EnvelopeDefinition& envelope, const AlbumLayout& layout, int tier) {
    auto& rules = RulesOf(call);
    auto* starter =
        rules.FindEnvelope(NimbraAlbumTierRules::StarterEnvelope(layout.tiers, tier, rules.EnvelopeDefinitions));
    return starter && starter->InventoryItemId() == envelope.InventoryItemId();
}

void PayFullChapters(PlayerEvent& event, const AlbumLayout& layout, AlbumLedger& ledger) {
    auto* content = NimbraAlbumTierRules::RewardTier(layout.tiers, ledger.tier);
    auto tierId = NimbraAlbumBundleIds::ResolveTierId(layout.tiers, ledger.tier);
    for (int index = 0; index < std::ssize(layout.chapterSnapRarities); ++index) {
        if (std::ranges::count(ledger.paidChapters, index) > 0 ||
            !IsChapterComplete(layout.chapterSnapRarities, index, ledger.snaps))
            continue;
        ledger.paidChapters.push_back(index);
        event.AddBundle(NimbraAlbumBundleIds::ChapterReward("", tierId, index),
                        Bundle{.Items = NimbraAlbumTierRules::ChapterReward(layout.tiers, ledger.tier, index)});
        if (ledger.paidChapters.size() == layout.chapterSnapRarities.size())
            event.AddBundle(NimbraAlbumBundleIds::TierReward("", tierId), Bundle{.Items = content->completionReward});
    }
}

void OpenEnvelope(Call& call, const Json& operation) {
    auto* envelope = RulesOf(call).FindEnvelope(TextIn(operation, "envelopeRarity"));
    if (!envelope) return;
    WithEventOrPast<Album>(call, operation, [&](PlayerEvent& event) {
        AlbumLayout layout(event);
        auto ledger = AlbumLedger::Of(event);
        auto snaps = SnapsIn(operation, layout, NimbraAlbumBundleIds::ResolveTierId(layout.tiers, ledger.tier));
        if (snaps.empty()) return;  // Another device has finished that tier. The envelope stays for the next one.
        bool isFree = !operation["spendsInventory"].AsBool(true) && !ledger.starterIsOpen &&
                      IsStarter(call, *envelope, layout, ledger.tier);
        if (isFree)
            ledger.starterIsOpen = true;
        else if (!call.Me().stock.Take("Envelope", envelope->InventoryItemId(), 1))
            return;
        ++ledger.openedEnvelopes;
        snaps.resize(std::min(snaps.size(), static_cast<std::size_t>(envelope->SnapCount)));
        for (int snap : snaps) ledger.Add(snap, RulesOf(call).StarsForRarity(RarityOf(layout, snap)));
        PayFullChapters(event, layout, ledger);
        ledger.Save(event);
    });
}

// What a chest costs and holds is in the rules, whatever the operation says.
void BuyChest(Call& call, const Json& operation) {
    auto tier = static_cast<records::NimbraAlbumChestTier>(CountIn(operation, "chestTier"));
    auto* chest = RulesOf(call).FindChest(tier);
    if (!chest) return;
    WithEventOrPast<Album>(call, operation, [&](PlayerEvent& event) {
        auto ledger = AlbumLedger::Of(event);
        auto id = TextIn(operation, "bundleId");
        bool isNew = id == NimbraAlbumBundleIds::ChestReward(event.id, tier, AlbumLedger::ChestNumber(id)) &&
                     std::ranges::count(ledger.boughtChests, id) == 0;
        if (!isNew || ledger.stars < chest->StarCost) return;
        ledger.stars -= chest->StarCost;
        ledger.boughtChests.push_back(id);
        event.AddBundle(id.substr(event.id.size()), Bundle{.Items = chest->Rewards});
        ledger.Save(event);
    });
}

// Only those who have finished a tier may show its emblem to others.
void EquipEmblem(Call& call, const Json& operation) {
    WithEventOrPast<Album>(call, operation, [&](PlayerEvent& event) {
        AlbumLayout layout(event);
        auto emblem = TextIn(operation, "badgeId");
        int finished = AlbumLedger::Of(event).tier;
        for (int tier = 0; tier < finished && !emblem.empty(); ++tier) {
            if (NimbraAlbumTierRules::EmblemIdFor(layout.tiers, tier) != emblem) continue;
            auto looks = Looks::Of(call.Me());
            looks.emblem = emblem;
            return call.Me().Write("looks", looks);
        }
    });
}

// The schedule's "levelEnvelopes" says after how many won levels each kind of envelope comes.
void GiveEnvelopes(Call& call, const Json& operation, int) {
    auto time = operation["timestamp"].AsInt();
    WithEventAt(call, "album", time, [&](PlayerEvent& event) {
        auto ledger = AlbumLedger::Of(event);
        ++ledger.wonLevels;
        ledger.Save(event);
        for (auto& [envelope, levels] : event.schedule["levelEnvelopes"].Members())
            if (levels.AsInt() > 0 && ledger.wonLevels % levels.AsInt() == 0)
                call.Me().Give({"Envelope", std::string(envelope), 1}, time);
    });
}

BACKEND_OPERATION("EnvelopeOpen", OpenEnvelope);
BACKEND_OPERATION("NimbraAlbumPurchaseChest", BuyChest);
BACKEND_OPERATION("NimbraAlbumEquipBadge", EquipEmblem);
BACKEND_LEVEL_WON(410, GiveEnvelopes);

}  // namespace

BACKEND_EVENT(Album, .name = "album", .schedule = "events/album/Album.schedule", .list = "nimbraAlbumEvents",
              .source = BundleSource::NimbraAlbum);

}  // namespace game::backend
