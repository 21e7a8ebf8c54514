// Draws the snaps of an envelope. The same seed, rules and album always give the same snaps, so that an opening which
// was interrupted shows them again. The order in which random numbers are taken must therefore never change.
#pragma once
#include <optional>

#include "shared/progression/AlbumRules.h"

namespace game::events::album {

struct NimbraAlbumSeed {
    static int64_t Build(const std::string& eventId, const std::string& playerUserId, int envelopeOpenCounter,
                         int albumTierIndex);  // It is never 0.
};

struct SnapDrawResult {  // The lists have an entry for each snap of the envelope.
    std::vector<std::string> SnapIds;
    std::vector<int> SnapIndices;  // Their places among all snaps of the album.
    std::vector<bool> IsNewSnap;
    std::vector<int> DrawnRarities;
    int UpdatedPityCounter = 0;
    bool PityFired = false, HadNaturalNewSnap = false;
};

class NimbraAlbumSnapDrawer {
public:
    static constexpr int ALL_CHAPTERS = -1;

    struct Snap {
        std::string Id;
        int Chapter = -1, IndexInChapter = -1;  // They are -1 for a snap beyond the album's layout.
        int Rarity = 1;
    };

    // The rules must outlive the drawer. Only the first chapters are drawn from, unless the count is ALL_CHAPTERS.
    NimbraAlbumSnapDrawer(const progression::NimbraAlbumRulesData& rules, const std::vector<std::string>& snapIds,
                          const progression::ChapterRarities& chapterSnapRarities, int drawableChapterCount,
                          int albumTierIndex);

    // Returns nothing if the rules leave no snap to draw.
    std::optional<SnapDrawResult> DrawSnaps(int64_t seed, const progression::EnvelopeDefinition& envelope,
                                            const progression::OwnedSnaps& owned, int pityCounter,
                                            const std::vector<int>& completedChapters) const;

    const std::vector<Snap>& Snaps() const { return m_snaps; }

    static double GetPityProbability(int pityCounter, const progression::EnvelopeDefinition& envelope);

private:
    class Draw;

    const progression::NimbraAlbumRulesData& m_rules;
    std::vector<Snap> m_snaps;
    int m_drawableChapterCount, m_albumTierIndex, m_highestRarity = 1;
};

}  // namespace game::events::album
