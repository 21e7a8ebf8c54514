#include "events/kinds/album/NimbraAlbumEnvelopeOpener.h"

#include <fmt/format.h>

#include "engine/core/Text.h"
#include "events/hub/EventManager.h"
#include "events/kinds/album/AlbumAnalytics.h"
#include "events/kinds/album/AlbumOperations.h"
#include "events/kinds/album/SnapDraw.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::album {

using contracts::EnvelopeRevealHeader;
using progression::NimbraAlbumBundleIds;
using progression::NimbraAlbumSnapKey;
using Recovery = NimbraAlbumCrashRecoveryType;

namespace {

constexpr int CHAPTERS_FOR_THE_FIRST_SNAPS = 6;
constexpr const char* CLAIMED_SEEDS_KEY = "NimbraAlbum_ClaimedEnvelopeSeeds";
constexpr std::size_t MOST_CLAIMED_SEEDS = 16;

void InstallEnvelopeOpener(Container& c) { c.Single<NimbraAlbumEnvelopeOpener>(); }

INSTALLER("App", InstallEnvelopeOpener);

}  // namespace

OpenEnvelopeResult NimbraAlbumEnvelopeOpener::OpenEnvelope(int envelopeDefinitionIndex, EnvelopeRevealHeader header,
                                                           bool spendsInventory) {
    Opening opening{.event = m_dataProvider->CurrentEvent(), .rules = m_dataProvider->GetRulesData()};
    if (!opening.event) return {};
    auto album = m_albums->StateOf(*opening.event);
    if (album.PendingCrashRecovery() == Recovery::Envelope) return {};
    opening.envelope = opening.rules->FindEnvelope(envelopeDefinitionIndex);
    if (!opening.envelope) {
        LogError(fmt::format("The album's rules have no envelope {}.", envelopeDefinitionIndex));
        return {};
    }
    auto seed = NimbraAlbumSeed::Build(opening.event->Id(), m_dataProvider->GetPlayerUserId(),
                                       album.EnvelopeOpenCounter, album.AlbumTierIndex);
    opening.pending = {seed, envelopeDefinitionIndex, header, spendsInventory};
    if (!Draw(opening) || !m_albums->BeginEnvelopeOpen(*opening.event, opening.pending)) return {};
    m_armedSeed = seed;
    if (header == EnvelopeRevealHeader::AlbumStart) m_albums->SetStarterRevealPending(*opening.event, false);
    m_userPrefs->Save();  // The player is about to see the snaps.
    return opening.result;
}

OpenEnvelopeResult NimbraAlbumEnvelopeOpener::ResumePendingOpen() {
    auto opening = ResolvePendingOpen();
    return opening ? opening->result : OpenEnvelopeResult();
}

OpenEnvelopeResult NimbraAlbumEnvelopeOpener::ClaimEnvelope(bool cheat) {
    auto opening = ResolvePendingOpen();
    if (!opening) return {};
    int pityCounter = m_albums->GetPityCounter(*opening->event, opening->envelope->PityCounterKey());
    if (!m_albums->CommitEnvelopeOpen(*opening->event, opening->commit)) return {};
    // Nothing may wait between these steps. Then one save holds them all, and the envelope counts once.
    QueueOperation(*opening, cheat);
    m_armedSeed = 0;
    MarkSeedClaimed(opening->pending.Seed);
    SendAnalytics(*opening, pityCounter);
    return opening->result;
}

std::optional<NimbraAlbumEnvelopeOpener::Opening> NimbraAlbumEnvelopeOpener::ResolvePendingOpen() {
    Opening opening{.event = m_dataProvider->CurrentEvent(), .rules = m_dataProvider->GetRulesData()};
    if (!opening.event || m_albums->GetPendingCrashRecovery(*opening.event) != Recovery::Envelope) return {};
    auto& pending = opening.pending = m_albums->GetPendingEnvelopeData(*opening.event);
    // An older copy of the album can still hold an opening that was claimed before the game ended.
    if (pending.Seed != m_armedSeed && std::ranges::count(ReadClaimedSeeds(), std::to_string(pending.Seed)) > 0) {
        m_albums->ClearCrashRecoveryFlag(*opening.event, Recovery::Envelope);
        return {};
    }
    if (!m_dataProvider->GetSnapConfig(opening.event)) return {};  // The album's pictures are still loading.
    opening.envelope = opening.rules->FindEnvelope(pending.DefinitionIndex);
    if (opening.envelope && Draw(opening)) return opening;
    LogError(fmt::format("The envelope {} that was being opened cannot be drawn, and stays closed.",
                         pending.DefinitionIndex));
    DropPendingOpen(*opening.event, pending);
    return {};
}

void NimbraAlbumEnvelopeOpener::DropPendingOpen(const NimbraAlbumEvent& evt, const PendingEnvelope& pending) {
    m_albums->ClearCrashRecoveryFlag(evt, Recovery::Envelope);
    if (pending.Header == EnvelopeRevealHeader::AlbumStart) m_albums->SetStarterRevealPending(evt, true);
}

bool NimbraAlbumEnvelopeOpener::Draw(Opening& opening) {
    auto config = m_dataProvider->GetSnapConfig(opening.event);
    auto album = m_albums->StateOf(*opening.event);
    std::vector<std::string> snapIds;
    if (config)
        for (auto& snap : config->Snaps()) snapIds.push_back(snap.SnapId);

    auto& key = opening.commit.PityCounterEnvelopeTier = opening.envelope->PityCounterKey();
    progression::ReportStrangeRules(*opening.rules, album.AlbumTierIndex);
    NimbraAlbumSnapDrawer drawer(
        *opening.rules, snapIds, opening.event->chapterSnapRarities,
        album.OwnedSnapCounts.empty() ? CHAPTERS_FOR_THE_FIRST_SNAPS : NimbraAlbumSnapDrawer::ALL_CHAPTERS,
        album.AlbumTierIndex);
    auto drawn = drawer.DrawSnaps(opening.pending.Seed, *opening.envelope, album.OwnedSnapCounts,
                                  album.PityCounters[key], album.CompletedChapterIndices);
    if (!drawn) {
        LogError("The album " + opening.event->Id() + " has no snap for an envelope.");
        return false;
    }
    NoteSnaps(opening, drawer, *drawn, album);
    opening.commit.ResolvedPityCounter = drawn->UpdatedPityCounter;
    opening.commit.EnvelopeOpenCounterIncrement = 1;
    opening.result = {/*Success=*/true, drawn->SnapIds, drawn->IsNewSnap, drawn->DrawnRarities,
                      opening.commit.StarsDelta};
    return true;
}

// Adds the snaps to this copy of the album, to find the sets that they fill.
void NimbraAlbumEnvelopeOpener::NoteSnaps(Opening& opening, const NimbraAlbumSnapDrawer& drawer,
                                          const SnapDrawResult& drawn, NimbraAlbumEventState& album) {
    auto& commit = opening.commit;
    auto& chapters = opening.event->chapterSnapRarities;
    auto tierId = NimbraAlbumBundleIds::ResolveTierId(opening.event->tiers, album.AlbumTierIndex);
    for (std::size_t slot = 0; slot < drawn.SnapIndices.size(); ++slot) {
        auto snapKey = NimbraAlbumSnapKey::Format(drawn.SnapIndices[slot]);
        auto& snap = drawer.Snaps()[static_cast<std::size_t>(drawn.SnapIndices[slot])];
        if (snap.Chapter >= 0)
            opening.reveals.push_back({tierId, snap.Chapter, snap.IndexInChapter});
        else
            LogError("The album's layout has no place for the snap " + snap.Id +
                     ", so the server does not learn of it.");
        ++album.OwnedSnapCounts[snapKey];
        commit.OwnedSnapIdsToAdd.push_back(snapKey);
        if (!drawn.IsNewSnap[slot]) {
            commit.StarsDelta += opening.rules->StarsForRarity(drawn.DrawnRarities[slot]);
            continue;
        }
        commit.NewSnapIds.push_back(snapKey);
        if (snap.Chapter >= 0) commit.SetsWithUnseenContentToMark.push_back(snap.Chapter);
    }
    for (int chapter = 0; chapter < std::ssize(chapters); ++chapter)
        if (progression::IsChapterComplete(chapters, chapter, album.OwnedSnapCounts))
            commit.CompletedChapterIndices.push_back(chapter);
}

void NimbraAlbumEnvelopeOpener::QueueOperation(const Opening& opening, bool cheat) {
    auto operation = New<EnvelopeOpenOperation>();
    operation->eventId = opening.event->Id();
    operation->envelopeRarity = opening.envelope->InventoryItemId();
    operation->cheat = cheat;
    operation->spendsInventory = opening.pending.SpendsInventory;
    operation->snapsFound = opening.reveals;
    m_clientOperations->ApplyOperation(operation);
}

// --- claimed seeds, the oldest first

std::vector<std::string> NimbraAlbumEnvelopeOpener::ReadClaimedSeeds() {
    std::vector<std::string> seeds;
    auto text = m_userPrefs->GetString(CLAIMED_SEEDS_KEY);
    for (auto seed : Split(text, ','))
        if (!seed.empty()) seeds.emplace_back(seed);
    return seeds;
}

void NimbraAlbumEnvelopeOpener::MarkSeedClaimed(int64_t seed) {
    auto seeds = ReadClaimedSeeds();
    std::erase(seeds, std::to_string(seed));
    seeds.push_back(std::to_string(seed));
    if (seeds.size() > MOST_CLAIMED_SEEDS) seeds.erase(seeds.begin());
    m_userPrefs->SetString(CLAIMED_SEEDS_KEY, fmt::format("{}", fmt::join(seeds, ",")));
    m_userPrefs->Save();
}

void NimbraAlbumEnvelopeOpener::SendAnalytics(const Opening& opening, int pityCounter) {
    records::BundleAnalyticsMetadata source{"reward_event", "NimbraAlbum", opening.event->Id(), ""};
    m_inventory->SendItemGainAnalytics("stars", "stars", opening.result.StarsGained, source);
    m_analyticsManager->SendItemUseAnalytics(
        {.ItemType = records::ItemType::Envelope, .ItemID = opening.envelope->InventoryItemId(), .Amount = 1});
    for (auto& id : opening.result.SnapIds)
        if (!id.empty()) m_inventory->SendItemGainAnalytics("snap", id, 1, source);
    m_eventManager->SendEventProgressAnalytics(
        opening.event,
        {.additional = AlbumAnalytics::GetProgressOpenEnvelopeAnalytics(
             *opening.envelope, opening.result.SnapIds, opening.result.IsNewSnap, opening.result.StarsGained,
             NimbraAlbumSnapDrawer::GetPityProbability(pityCounter, *opening.envelope))});
}

}  // namespace game::events::album
