#include "events/kinds/album/SnapDraw.h"

#include "framework/data/FNVHash32.h"
#include "framework/data/GameRandom.h"

namespace game::events::album {

using progression::EnvelopeDefinition;
using progression::NimbraAlbumSnapKey;

namespace {

constexpr int NONE = -1, ANY_RARITY = -1, NO_FLOOR = 0;

using Counts = std::vector<int>;  // By rarity. The entry 0 stays 0.

std::size_t At(int index) { return static_cast<std::size_t>(index); }

int LowestRarityIn(const Counts& counts, int floor) {
    int size = static_cast<int>(counts.size()), start = std::max(floor, 1);
    for (int rarity = start; rarity < size; ++rarity)
        if (counts[At(rarity)] > 0) return rarity;
    for (int rarity = 1; rarity < std::min(start, size); ++rarity)
        if (counts[At(rarity)] > 0) return rarity;
    return NONE;
}

}  // namespace

int64_t NimbraAlbumSeed::Build(const std::string& eventId, const std::string& playerUserId, int envelopeOpenCounter,
                               int albumTierIndex) {
    constexpr uint64_t INSTEAD_OF_ZERO = 0x9E3779B97F4A7C15;
    data::FNVHash32 hash;
    hash.InputString(eventId);
    hash.InputString(playerUserId);
    hash.InputInt(envelopeOpenCounter);
    hash.InputInt(albumTierIndex);
    uint64_t low = hash.Value;
    hash.InputInt(1);
    uint64_t seed = uint64_t{hash.Value} << 32 | low;
    return static_cast<int64_t>(seed ? seed : INSTEAD_OF_ZERO);
}

// One envelope in the making.
class NimbraAlbumSnapDrawer::Draw {
public:
    Draw(const NimbraAlbumSnapDrawer& drawer, int64_t seed, const EnvelopeDefinition& envelope,
         const progression::OwnedSnaps& owned, const std::vector<int>& completedChapters)
        : m_drawer(drawer),
          m_snaps(drawer.m_snaps),
          m_envelope(envelope),
          m_random(seed),
          m_owned(m_snaps.size()),
          m_isInEnvelope(m_snaps.size()) {
        for (auto& [key, count] : owned)
            if (int snap = NONE; NimbraAlbumSnapKey::TryParse(key, snap) && snap >= 0 && snap < Size())
                m_owned[At(snap)] = count;
        auto& weights = drawer.m_rules.ChapterWeightsForTier(drawer.m_albumTierIndex);
        auto& after = drawer.m_rules.ChapterWeightsAfterCompletionForTier(drawer.m_albumTierIndex);
        for (auto& snap : m_snaps) {
            auto& list = std::ranges::count(completedChapters, snap.Chapter) > 0 ? after : weights;
            bool isListed = snap.Chapter >= 0 && snap.Chapter < std::ssize(list);
            m_weights.push_back(isListed ? list[At(snap.Chapter)] : 1);
        }
    }

    std::optional<SnapDrawResult> Run(int pityCounter) {
        SnapDrawResult result;
        result.PityFired = NextDouble() < GetPityProbability(pityCounter, m_envelope);
        for (int slot = 0; slot < m_envelope.SnapCount; ++slot) {
            bool isLast = slot == m_envelope.SnapCount - 1;
            int snap = DrawOneSnap(isLast ? MissingFloor(result.DrawnRarities) : NO_FLOOR);
            if (snap == NONE) return {};
            result.SnapIndices.push_back(snap);
            result.IsNewSnap.push_back(m_owned[At(snap)] == 0);
            result.DrawnRarities.push_back(m_snaps[At(snap)].Rarity);
            ++m_owned[At(snap)];
            m_isInEnvelope[At(snap)] = true;
        }
        auto hasNew = [&] { return std::ranges::count(result.IsNewSnap, true) > 0; };
        result.HadNaturalNewSnap = hasNew();
        if (!hasNew() && !result.SnapIndices.empty() && (result.PityFired || m_envelope.GuaranteedNewSnap))
            ForceNewSnap(result);
        result.UpdatedPityCounter = hasNew() ? 0 : pityCounter + 1;
        for (int snap : result.SnapIndices) result.SnapIds.push_back(m_snaps[At(snap)].Id);
        return result;
    }

private:
    int Size() const { return static_cast<int>(m_snaps.size()); }

    double NextDouble() { return m_random.NextInt() / 2147483648.0; }

    bool IsDrawable(int snap) const {
        int chapter = m_snaps[At(snap)].Chapter, count = m_drawer.m_drawableChapterCount;
        return count < 0 || (chapter >= 0 && chapter < count);
    }

    bool IsEligible(int snap) const { return IsDrawable(snap) && m_weights[At(snap)] > 0; }

    int CopiesLeft(int snap) const {
        return m_drawer.m_rules.PoolCopiesForRarity(m_snaps[At(snap)].Rarity) - m_owned[At(snap)];
    }

    // The floor holds until a snap of that rarity has been drawn.
    int MissingFloor(const std::vector<int>& drawnRarities) const {
        int floor = m_envelope.GuaranteedMinRarity;
        bool isReached = std::ranges::any_of(drawnRarities, [&](int rarity) { return rarity >= floor; });
        return isReached ? NO_FLOOR : floor;
    }

    // Returns an index below the size, or NONE if all weights are 0. Only then, no random number is taken.
    template <class Weight> int PickWeighted(int size, Weight weight) {
        double sum = 0, total = 0;
        for (int i = 0; i < size; ++i) sum += weight(i);
        if (sum <= 0) return NONE;
        double threshold = sum * NextDouble();
        int last = NONE;
        for (int i = 0; i < size; ++i) {
            double each = weight(i);
            if (each <= 0) continue;
            last = i;
            total += each;
            if (threshold < total) break;
        }
        return last;
    }

    template <class Test> int PickByChapter(Test test) {
        return PickWeighted(
            Size(), [&](int snap) -> double { return IsDrawable(snap) && test(snap) ? m_weights[At(snap)] : 0; });
    }

    // The floor is given up if nothing else is left.
    int PickRarity(const Counts& counts, int floor) {
        auto& weights = m_envelope.SnapRarityWeights;
        int index = PickWeighted(static_cast<int>(weights.size()), [&](int i) -> double {
            int rarity = i + 1;
            bool isOut = rarity < floor || weights[At(i)] <= 0 || rarity >= std::ssize(counts);
            return isOut ? 0 : weights[At(i)] * static_cast<float>(std::max(counts[At(rarity)], 0));
        });
        return index == NONE ? LowestRarityIn(counts, floor) : index + 1;
    }

    int PickUniform(const std::vector<bool>& excluded, int rarity) {
        std::vector<int> candidates;
        for (int snap = 0; snap < Size(); ++snap)
            if (IsEligible(snap) && (excluded.empty() || !excluded[At(snap)]) &&
                (rarity == ANY_RARITY || m_snaps[At(snap)].Rarity == rarity))
                candidates.push_back(snap);
        return candidates.empty() ? NONE : candidates[At(m_random.NextInt(static_cast<int>(candidates.size())))];
    }

    template <class Amount> Counts CountByRarity(Amount amount) const {
        Counts counts(At(m_drawer.m_highestRarity + 1));
        for (int snap = 0; snap < Size(); ++snap)
            if (IsEligible(snap)) counts[At(m_snaps[At(snap)].Rarity)] += amount(snap);
        return counts;
    }

    int DrawOneSnap(int floor) {
        auto pool =
            CountByRarity([&](int snap) { return m_isInEnvelope[At(snap)] ? 0 : std::max(CopiesLeft(snap), 0); });
        if (int rarity = PickRarity(pool, floor); rarity != NONE) {
            int drawn = PickWeighted(Size(), [&](int snap) -> double {
                bool isOut = m_isInEnvelope[At(snap)] || m_snaps[At(snap)].Rarity != rarity || !IsDrawable(snap);
                return isOut ? 0 : m_weights[At(snap)] * static_cast<float>(std::max(CopiesLeft(snap), 0));
            });
            if (drawn != NONE) return drawn;
        }
        // The pool is empty, so any snap will do that is not in the envelope yet.
        auto left = CountByRarity([&](int snap) { return m_isInEnvelope[At(snap)] ? 0 : 1; });
        for (int& count : left) count = std::min(count, 1);
        int rarity = PickRarity(left, floor);
        int drawn = rarity == NONE ? NONE : PickUniform(m_isInEnvelope, rarity);
        return drawn == NONE ? PickUniform({}, ANY_RARITY) : drawn;
    }

    // Replaces the last snap.
    void ForceNewSnap(SnapDrawResult& result) {
        int& last = result.SnapIndices.back();
        if (m_owned[At(last)] > 0) --m_owned[At(last)];
        std::vector<int> otherRarities(result.DrawnRarities.begin(), result.DrawnRarities.end() - 1);
        last = FindNewSnap(MissingFloor(otherRarities));
        if (last == NONE) {
            std::vector<bool> others(m_snaps.size());
            for (std::size_t slot = 0; slot + 1 < result.SnapIndices.size(); ++slot)
                others[At(result.SnapIndices[slot])] = true;
            last = PickUniform(others, ANY_RARITY);
        }
        if (last == NONE) last = m_random.NextInt(Size());
        result.IsNewSnap.back() = m_owned[At(last)] == 0;
        result.DrawnRarities.back() = m_snaps[At(last)].Rarity;
    }

    int FindNewSnap(int floor) {
        auto isNew = [&](int snap) { return m_owned[At(snap)] == 0; };
        auto pickNew = [&](int rarity) {
            return PickByChapter([&](int snap) { return isNew(snap) && m_snaps[At(snap)].Rarity == rarity; });
        };
        if (m_envelope.PityForceHighestRarity) {
            int highest = NONE;
            for (int snap = 0; snap < Size(); ++snap)
                if (isNew(snap) && IsDrawable(snap)) highest = std::max(highest, m_snaps[At(snap)].Rarity);
            return highest == NONE ? NONE : pickNew(highest);
        }
        int rarity = PickRarity(CountByRarity([&](int snap) { return isNew(snap) ? 1 : 0; }), floor);
        int found = rarity == NONE ? NONE : pickNew(rarity);
        return found == NONE ? PickByChapter(isNew) : found;
    }

    const NimbraAlbumSnapDrawer& m_drawer;
    const std::vector<Snap>& m_snaps;
    const EnvelopeDefinition& m_envelope;
    data::GameRandom m_random;
    std::vector<int> m_owned;  // The player's copies, with those in the envelope.
    std::vector<bool> m_isInEnvelope;
    std::vector<float> m_weights;  // Each snap has that of its chapter.
};

NimbraAlbumSnapDrawer::NimbraAlbumSnapDrawer(const progression::NimbraAlbumRulesData& rules,
                                             const std::vector<std::string>& snapIds,
                                             const progression::ChapterRarities& chapterSnapRarities,
                                             int drawableChapterCount, int albumTierIndex)
    : m_rules(rules), m_drawableChapterCount(drawableChapterCount), m_albumTierIndex(albumTierIndex) {
    for (auto& id : snapIds) m_snaps.push_back({.Id = id});
    std::size_t next = 0;
    for (std::size_t chapter = 0; chapter < chapterSnapRarities.size(); ++chapter)
        for (std::size_t i = 0; i < chapterSnapRarities[chapter].size() && next < m_snaps.size(); ++i, ++next) {
            auto& snap = m_snaps[next];
            snap.Chapter = static_cast<int>(chapter);
            snap.IndexInChapter = static_cast<int>(i);
            snap.Rarity = chapterSnapRarities[chapter][i];
            m_highestRarity = std::max(m_highestRarity, snap.Rarity);
        }
}

std::optional<SnapDrawResult> NimbraAlbumSnapDrawer::DrawSnaps(int64_t seed, const EnvelopeDefinition& envelope,
                                                               const progression::OwnedSnaps& owned, int pityCounter,
                                                               const std::vector<int>& completedChapters) const {
    return Draw(*this, seed, envelope, owned, completedChapters).Run(pityCounter);
}

double NimbraAlbumSnapDrawer::GetPityProbability(int pityCounter, const EnvelopeDefinition& envelope) {
    auto& chances = envelope.PityProbabilities;
    if (chances.empty()) return 0;
    return chances[At(std::clamp<int>(pityCounter, 0, std::ssize(chances) - 1))];
}

}  // namespace game::events::album
