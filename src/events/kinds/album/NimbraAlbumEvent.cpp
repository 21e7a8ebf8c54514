#include "events/kinds/album/NimbraAlbumEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/hub/LevelFreeRules.h"
#include "events/kinds/album/AlbumAnalytics.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events::album {

using progression::ChapterRarities;
using progression::NimbraAlbumSnapKey;
using progression::OwnedSnaps;
using records::EventType;
using Recovery = NimbraAlbumCrashRecoveryType;

namespace {

template <class T> bool Contains(const std::vector<T>& list, const T& value) {
    return std::ranges::count(list, value) > 0;
}

template <class T> bool AddOnce(std::vector<T>& list, const T& value) {
    if (Contains(list, value)) return false;
    list.push_back(value);
    return true;
}

}  // namespace

// --- the record

NimbraAlbumEvent::NimbraAlbumEvent() {
    eventType = EventType::NimbraAlbum;
    configuration = "NimbraAlbum";
}

void NimbraAlbumEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(fomoTriggerHoursBeforeEnd, chapterSnapRarities, tiers, urgentTimerMinutes);
    STORED(ownedSnapCounts, claimedChapters, stars, currentTier, starterIsOpen, openedEnvelopes, lastChestNumber);
}

std::vector<std::string> NimbraAlbumEvent::AdditionalAssetBundles() const {
    if (assetBundle.empty()) return {CommonBundleName};
    return {CommonBundleName, SnapsBundleName()};
}

contracts::Parameters NimbraAlbumEvent::GetProgressAnalyticsParameters(int) const {
    return {{"event_name", "NimbraAlbum"}, {"event_id", Id()}, {"event_start_time", std::to_string(start)}};
}

// --- the state

void NimbraAlbumEventState::Describe(Fields& f) {
    STORED(AlbumTierIndex, OwnedSnapCounts, StarBalance, PityCounters, EnvelopeOpenCounter, CompletedChapterIndices,
           ClaimedChapterIndices, PendingClaimSetIndex, NewSnapIds, SetsWithUnseenContent);
    STORED(EnvelopeCrashRecoveryPending, PendingEnvelopeSeed, PendingEnvelopeDefinitionIndex, PendingEnvelopeHeader,
           PendingEnvelopeSpendsInventory, DeferredEnvelopeHeader, StarterRevealPending);
    STORED(ChapterCrashRecoveryPending, AlbumCrashRecoveryPending, ChestPurchaseCrashRecoveryPending,
           PendingChestBundleId, PendingChestTier, ChestPurchaseCounter);
    STORED(RegularBadgeUnlocked, GrandBadgeUnlocked, PlayerStartTime);
    STORED(StartPopupShownTierIndex, EmblemPopupShownTierIndex, InfogramShownTierIndex);
}

bool NimbraAlbumEventState::IsSetClaimed(int setIndex) const { return Contains(ClaimedChapterIndices, setIndex); }

std::vector<int> NimbraAlbumEventState::UnclaimedSets() const {
    auto sets = CompletedChapterIndices;
    std::erase_if(sets, [this](int set) { return IsSetClaimed(set); });
    std::ranges::sort(sets);
    return sets;
}

void NimbraAlbumEventState::SetTier(int targetTier) {
    if (targetTier != AlbumTierIndex) {
        RegularBadgeUnlocked = targetTier > 0;
        GrandBadgeUnlocked = targetTier > 1;
    }
    OwnedSnapCounts.clear();
    CompletedChapterIndices.clear();
    ClaimedChapterIndices.clear();
    PityCounters.clear();
    NewSnapIds.clear();
    SetsWithUnseenContent.clear();
    PendingClaimSetIndex = 0;
    AlbumTierIndex = targetTier;
}

Recovery NimbraAlbumEventState::PendingCrashRecovery() const {
    if (EnvelopeCrashRecoveryPending) return Recovery::Envelope;
    if (ChapterCrashRecoveryPending) return Recovery::Chapter;
    if (AlbumCrashRecoveryPending) return Recovery::Album;
    return ChestPurchaseCrashRecoveryPending ? Recovery::Chest : Recovery::None;
}

IntBoolean* NimbraAlbumEventState::RecoveryFlag(Recovery type) {
    switch (type) {
        case Recovery::Envelope: return &EnvelopeCrashRecoveryPending;
        case Recovery::Chapter: return &ChapterCrashRecoveryPending;
        case Recovery::Album: return &AlbumCrashRecoveryPending;
        case Recovery::Chest: return &ChestPurchaseCrashRecoveryPending;
        default: return nullptr;
    }
}

// --- the server's ledger

OwnedSnaps NimbraAlbumServerStateSync::ParseLedger(const OwnedSnaps& ledger, int totalSnaps) {
    OwnedSnaps owned;
    for (auto& [key, count] : ledger) {
        if (count < 1) continue;
        int index = -1;  // The number may follow a label, as in "Snap 12".
        if (!NimbraAlbumSnapKey::TryParse(key.substr(key.rfind(' ') + 1), index) || index < 0 || index >= totalSnaps)
            LogError(fmt::format("The server's album has {} snaps and no \"{}\", which is skipped.", totalSnaps, key));
        else
            owned[NimbraAlbumSnapKey::Format(index)] = count;
    }
    return owned;
}

void NimbraAlbumServerStateSync::ApplySnaps(const NimbraAlbumEvent& evt, NimbraAlbumEventState& state,
                                            bool isUnconfirmed) {
    int total = progression::CountSnaps(evt.chapterSnapRarities);
    auto owned = ParseLedger(*evt.ownedSnapCounts, total);
    if (evt.currentTier != state.AlbumTierIndex) {
        state.SetTier(evt.currentTier);
    } else if (isUnconfirmed) {
        for (auto& [key, count] : state.OwnedSnapCounts) {
            int index = -1;
            if (count < 1 || !NimbraAlbumSnapKey::TryParse(key, index) || index < 0 || index >= total) continue;
            owned[key] = std::max(owned[key], count);
        }
    }
    state.OwnedSnapCounts = std::move(owned);
    std::erase_if(state.NewSnapIds, [&](auto& key) { return !state.OwnedSnapCounts.contains(key); });
    for (int chapter = 0; chapter < std::ssize(evt.chapterSnapRarities); ++chapter)
        if (progression::IsChapterComplete(evt.chapterSnapRarities, chapter, state.OwnedSnapCounts))
            AddOnce(state.CompletedChapterIndices, chapter);
}

bool NimbraAlbumServerStateSync::Apply(const NimbraAlbumEvent& evt, NimbraAlbumEventState& state, bool isUnconfirmed) {
    if (!evt.ownedSnapCounts) return false;
    // The server has not heard yet that the player has gone on to another tier.
    if (isUnconfirmed && evt.currentTier < state.AlbumTierIndex) return false;
    auto before = ToJson(state);
    ApplySnaps(evt, state, isUnconfirmed);
    // Another device may have claimed a set. Without this, its feast would come again, with a reward that then
    // vanishes.
    for (int chapter : evt.claimedChapters) {
        AddOnce(state.ClaimedChapterIndices, chapter);
        if (state.PendingClaimSetIndex == chapter) state.ChapterCrashRecoveryPending = false;
    }
    if (!isUnconfirmed) state.StarBalance = evt.stars;
    // A device that was offline for long may have stored an old state. The start would come again with a pack that then
    // vanishes, and so would a chest that takes the number of an earlier one.
    if (evt.starterIsOpen) {
        state.StartPopupShownTierIndex = std::max(state.StartPopupShownTierIndex, evt.currentTier);
        state.StarterRevealPending = false;
    }
    state.EnvelopeOpenCounter = std::max(state.EnvelopeOpenCounter, evt.openedEnvelopes);
    state.ChestPurchaseCounter = std::max(state.ChestPurchaseCounter, evt.lastChestNumber);
    return ToJson(state) != before;
}

// --- the manager

bool NimbraAlbumEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& album = Typed(evt);
    auto isRarity = [](int rarity) { return rarity >= 1 && rarity <= progression::HIGHEST_RARITY; };
    auto isChapter = [&](auto& snaps) { return !snaps.empty() && std::ranges::all_of(snaps, isRarity); };
    bool isComplete = !album.chapterSnapRarities.empty() && std::ranges::all_of(album.chapterSnapRarities, isChapter) &&
                      !album.tiers.empty() &&
                      std::ranges::none_of(album.tiers, [](auto& tier) { return tier.tierId.empty(); }) &&
                      album.currentTier >= 0;
    if (!isComplete)
        LogWarning("The album " + evt.Id() + " has no snaps, no tiers or unknown rarities, and is skipped.");
    return isComplete;
}

// Only answers of the server come here. What the device has stored is newer than the ledger in the same record.
void NimbraAlbumEventManager::OnEventsReceived(const EventList& events) {
    for (auto& evt : events)
        if (auto album = evt.As<NimbraAlbumEvent>())
            Guarded("the server's ledger of an album", [&] { ReconcileServerSnapState(*album); });
    EventManagerBase::OnEventsReceived(events);
}

void NimbraAlbumEventManager::ReconcileServerSnapState(NimbraAlbumEvent& evt) {
    bool isUnconfirmed = m_operationManager->HasPendingOperationsForEvent(evt.Id()) ||
                         m_inventory->GetBundlesCountForBadges(evt.Id(), /*includeFinal=*/true) > 0;
    auto state = GetEventState(evt);
    if (NimbraAlbumServerStateSync::Apply(evt, *state, isUnconfirmed))
        evt.SetState(CreateNewStatePayload(evt, *state, /*merge=*/true));
}

NimbraAlbumEventState NimbraAlbumEventManager::StateOf(const Event& evt) {
    auto state = TryGetEventState(evt.Id()).As<State>();  // It is a copy.
    return state ? std::move(*state) : State();
}

int NimbraAlbumEventManager::GetPityCounter(const Event& evt, const std::string& envelopeTier) {
    auto state = StateOf(evt);
    auto counter = state.PityCounters.find(envelopeTier);
    return counter == state.PityCounters.end() ? 0 : counter->second;
}

bool NimbraAlbumEventManager::IsBadgeUnlocked(const Event& evt, int tierIndex) {
    auto state = StateOf(evt);
    return tierIndex == 0 ? state.RegularBadgeUnlocked : state.GrandBadgeUnlocked;
}

bool NimbraAlbumEventManager::IsSetClaimed(const Event& evt, int setIndex) {
    return StateOf(evt).IsSetClaimed(setIndex);
}

PendingEnvelope NimbraAlbumEventManager::GetPendingEnvelopeData(const Event& evt) {
    auto state = StateOf(evt);
    return {state.PendingEnvelopeSeed, state.PendingEnvelopeDefinitionIndex,
            static_cast<contracts::EnvelopeRevealHeader>(state.PendingEnvelopeHeader),
            state.PendingEnvelopeSpendsInventory};
}

// An edit that returns false refuses the change, and must not have begun it.
template <class Edit> bool NimbraAlbumEventManager::Change(const Event& evt, Edit edit) {
    bool isRefused = false;
    int gained = 0, stars = 0;
    auto writing = ChangeState(evt.Id(), [&](State& state) {
        gained = -state.StarBalance;
        if constexpr (std::is_void_v<decltype(edit(state))>)
            edit(state);
        else
            isRefused = !edit(state);
        stars = state.StarBalance;
        gained += stars;
    });
    // Writing a state does not wait for the server.
    bool isWritten = writing.Status() == TaskStatus::Succeeded && writing.Result() == EventRequestResponse::NoError;
    if (!isWritten || isRefused) return false;
    if (gained != 0) m_onStarBalanceChanged(stars);
    return true;
}

bool NimbraAlbumEventManager::ClearNewSnapIds(const Event& evt, const std::vector<std::string>& snapKeys) {
    return Change(evt, [&](State& state) {
        std::erase_if(state.NewSnapIds, [&](auto& key) { return Contains(snapKeys, key); });
    });
}

bool NimbraAlbumEventManager::ClearSetUnseenContent(const Event& evt, int setIndex) {
    return Change(evt, [&](State& state) { std::erase(state.SetsWithUnseenContent, setIndex); });
}

bool NimbraAlbumEventManager::AdvanceTier(const Event& evt) {
    return Change(evt, [&](State& state) {
        state.SetTier(state.AlbumTierIndex + 1);
        state.AlbumCrashRecoveryPending = false;
    });
}

bool NimbraAlbumEventManager::SetPlayerStartedTime(const Event& evt) {
    return Change(evt, [&](State& state) {
        if (state.PlayerStartTime == 0) state.PlayerStartTime = m_timeProvider->GetTimeMs();
    });
}

bool NimbraAlbumEventManager::MarkStartPopupShown(const Event& evt, int tierIndex) {
    return Raise(evt, &State::StartPopupShownTierIndex, tierIndex);
}

bool NimbraAlbumEventManager::MarkEmblemPopupShown(const Event& evt, int tierIndex) {
    return Raise(evt, &State::EmblemPopupShownTierIndex, tierIndex);
}

bool NimbraAlbumEventManager::MarkInfogramShown(const Event& evt, int tierIndex) {
    return Raise(evt, &State::InfogramShownTierIndex, tierIndex);
}

bool NimbraAlbumEventManager::Raise(const Event& evt, int State::* marker, int tierIndex) {
    return Change(evt, [&](State& state) { state.*marker = std::max(state.*marker, tierIndex); });
}

bool NimbraAlbumEventManager::SetCrashRecoveryFlag(const Event& evt, Recovery type) {
    return Change(evt, [&](State& state) {
        if (auto flag = state.RecoveryFlag(type)) *flag = true;
    });
}

bool NimbraAlbumEventManager::ClearCrashRecoveryFlag(const Event& evt, Recovery type) {
    return Change(evt, [&](State& state) {
        if (auto flag = state.RecoveryFlag(type)) *flag = false;
        if (type == Recovery::Chest) {
            state.PendingChestBundleId.reset();
            state.PendingChestTier = 0;
        }
    });
}

bool NimbraAlbumEventManager::BeginEnvelopeOpen(const Event& evt, const PendingEnvelope& envelope) {
    return Change(evt, [&](State& state) {
        state.EnvelopeCrashRecoveryPending = true;
        state.PendingEnvelopeSeed = envelope.Seed;
        state.PendingEnvelopeDefinitionIndex = envelope.DefinitionIndex;
        state.PendingEnvelopeHeader = static_cast<int>(envelope.Header);
        state.PendingEnvelopeSpendsInventory = envelope.SpendsInventory;
    });
}

bool NimbraAlbumEventManager::CommitEnvelopeOpen(const Event& evt, const EnvelopeOpenCommit& commit) {
    return Change(evt, [&](State& state) {
        for (auto& key : commit.OwnedSnapIdsToAdd) ++state.OwnedSnapCounts[key];
        state.NewSnapIds.insert(state.NewSnapIds.end(), commit.NewSnapIds.begin(), commit.NewSnapIds.end());
        state.StarBalance += commit.StarsDelta;
        if (!commit.PityCounterEnvelopeTier.empty())
            state.PityCounters[commit.PityCounterEnvelopeTier] = commit.ResolvedPityCounter;
        state.EnvelopeOpenCounter += commit.EnvelopeOpenCounterIncrement;
        for (int chapter : commit.CompletedChapterIndices) AddOnce(state.CompletedChapterIndices, chapter);
        for (int chapter : commit.SetsWithUnseenContentToMark) AddOnce(state.SetsWithUnseenContent, chapter);
        state.EnvelopeCrashRecoveryPending = false;
    });
}

bool NimbraAlbumEventManager::SetDeferredEnvelopeHeader(const Event& evt, contracts::EnvelopeRevealHeader header) {
    return Change(evt, [&](State& state) { state.DeferredEnvelopeHeader = static_cast<int>(header); });
}

bool NimbraAlbumEventManager::SetStarterRevealPending(const Event& evt, bool pending) {
    return Change(evt, [&](State& state) { state.StarterRevealPending = pending; });
}

bool NimbraAlbumEventManager::BeginSetClaim(const Event& evt, int setIndex) {
    return Change(evt, [&](State& state) {
        state.PendingClaimSetIndex = setIndex;
        state.ChapterCrashRecoveryPending = true;
    });
}

bool NimbraAlbumEventManager::MarkSetClaimed(const Event& evt, int setIndex) {
    return Change(evt, [&](State& state) {
        AddOnce(state.ClaimedChapterIndices, setIndex);
        state.ChapterCrashRecoveryPending = false;
    });
}

bool NimbraAlbumEventManager::BeginChestPurchase(const Event& evt, int starCost, const std::string& bundleId,
                                                 records::NimbraAlbumChestTier chestTier) {
    return Change(evt, [&](State& state) {
        if (state.StarBalance < starCost) return false;
        state.StarBalance -= starCost;
        state.PendingChestBundleId = bundleId;
        state.PendingChestTier = static_cast<int>(chestTier);
        ++state.ChestPurchaseCounter;
        state.ChestPurchaseCrashRecoveryPending = true;
        return true;
    });
}

// --- what the hub asks

namespace {

// The album has a tab of its own instead of a badge, and its flow opens all of its popups.
class AlbumRules : public LevelFreeRules {
public:
    AlbumRules() : LevelFreeRules(EventType::NimbraAlbum) {}

    bool IsOngoing(const Ref<Event>&) override { return true; }

    bool EndsItself(const Event&) override { return true; }

    bool ReportsEndWithoutBundle() override { return true; }

    Parameters ProgressParameters(const Event& ev, int) override {
        return AlbumAnalytics::GetProgressAnalytics(dynamic_cast<const NimbraAlbumEvent&>(ev), *m_albums);
    }

private:
    Inject<NimbraAlbumEventManager> m_albums;
};

void InstallAlbum(Container& c) {
    c.Single<NimbraAlbumEventManager, EventKindManager, contracts::INimbraAlbumEventManager>();
    c.Single<AlbumRules, EventRules>();
}

EVENT_CLASS(NimbraAlbumEvent);
EVENT_LIST(33, "nimbraAlbumEvents", NimbraAlbumEvent);
INSTALLER("App", InstallAlbum, 1041);

}  // namespace
}  // namespace game::events::album
