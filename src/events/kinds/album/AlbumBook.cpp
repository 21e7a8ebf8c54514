/*
 * Builds the models that the album's tab and set pages show, from the current event, its saved
 * state and the content of its skin. The builders first take a Look, a bundle of state and
 * configurations, and read from it so that the parts of one model agree. Snaps are numbered
 * through the whole album, set after set, and that flat number links rarities, definitions and
 * saved counts. If the skin's content is missing, models are still built, but without titles and
 * pictures.
 */
#include "events/kinds/album/AlbumBook.h"

#include "engine/render/Sprite.h"
#include "events/hub/EventManager.h"
#include "events/kinds/album/AlbumLook.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/skins/NimbraAlbumContent.h"

namespace game::events::album {

using progression::NimbraAlbumSnapKey;
using progression::NimbraAlbumTierRules;

static void InstallAlbumBook(Container& c) { c.Single<NimbraAlbumBookModels>(); }

INSTALLER("App", InstallAlbumBook);

// What one build needs, fetched once and handed to the helpers. Content, Snaps and Chapters may be
// null, so read the last two through Chapter and Snap, which check for it.
struct NimbraAlbumBookModels::Look {
    NimbraAlbumEventState State;
    Ref<skins::NimbraAlbumContent> Content;
    Ref<NimbraAlbumSnapConfig> Snaps;
    Ref<NimbraAlbumChaptersConfig> Chapters;

    const ChapterVisualDefinition* Chapter(int index) const { return Chapters ? Chapters->Find(index) : nullptr; }

    // The flat number counts across sets: with 9 snaps in set 0, the third snap of set 1 is 9 + 2
    // = 11. Only the upper end is checked, so the number must not be negative.
    const SnapVisualDefinition* Snap(int flatIndex) const {
        return Snaps && flatIndex < std::ssize(Snaps->Snaps()) ? &Snaps->Snaps()[static_cast<std::size_t>(flatIndex)]
                                                               : nullptr;
    }

    // A saved count is not enough: the snap also needs a definition. Without a snap configuration
    // nothing counts as owned, and the collected totals are 0.
    bool Owns(int flatIndex) const {
        auto owned = State.OwnedSnapCounts.find(NimbraAlbumSnapKey::Format(flatIndex));
        return Snap(flatIndex) && owned != State.OwnedSnapCounts.end() && owned->second > 0;
    }
};

// The event must not be null, which the callers check first. Without content it returns early,
// because the configurations are read from that content.
NimbraAlbumBookModels::Look NimbraAlbumBookModels::LookOf(const Ref<NimbraAlbumEvent>& evt) {
    Look look{m_albums->StateOf(*evt), m_contentProvider->GetContent(evt), nullptr, nullptr};
    if (!look.Content) return look;
    look.Snaps = look.Content->SnapConfig.As<NimbraAlbumSnapConfig>();
    look.Chapters = look.Content->ChaptersConfig.As<NimbraAlbumChaptersConfig>();
    return look;
}

// The set index must already be checked against the number of sets, as the access here is
// unchecked.
static int SnapsPerSet(const NimbraAlbumEvent& evt, int setIndex) {
    return static_cast<int>(evt.chapterSnapRarities[static_cast<std::size_t>(setIndex)].size());
}

// --- the tab

Ref<NimbraAlbumNavigationTabModel> NimbraAlbumBookModels::BuildTab() {
    auto album = m_dataProvider->CurrentEvent();
    if (!album) return nullptr;
    // One look serves all the sets, so the state and the configurations are not fetched again for
    // each.
    auto look = LookOf(album);
    auto model = New<NimbraAlbumNavigationTabModel>();
    for (int i = 0; i < std::ssize(album->chapterSnapRarities); ++i) {
        auto set = BuildSet(*album, i, look);
        // The totals are summed from the set models, so they match what the sets show: 5 of 9 and
        // 3 of 9 give 8 of 18.
        model->TotalCollected += set->CollectedCount;
        model->TotalSnaps += set->SnapsPerSet;
        model->Sets.push_back(set);
    }
    model->TimeLeft = m_eventManager->GetTimeLeft(album);
    model->BigRewardChest = New<NimbraAlbumBigRewardChestModel>();
    model->BigRewardChest->StarBalance = look.State.StarBalance;
    model->BigRewardChest->CanPurchaseChest = m_dataProvider->CanBuyChest(look.State.StarBalance);
    model->GrandPrize = BuildGrandPrize(*album, look);
    // What follows comes from the skin alone. Without it the tab still has its sets, time, chest
    // and prize.
    if (!look.Content) return model;
    model->AlbumTitleKey = look.Content->GetTitle(look.State.AlbumTierIndex).Value;
    if (auto view = look.Content->AlbumViewConfig.As<NimbraAlbumAlbumViewConfig>()) {
        model->HeroArt = view->HeroArt();
        model->SpecialChestSprite = view->SpecialChestSprite();
        model->TabBackgroundSprite = view->TabBackgroundSprite();
    }
    return model;
}

Ref<NimbraAlbumNavigationSetModel> NimbraAlbumBookModels::BuildSet(const Ref<NimbraAlbumEvent>& evt, int setIndex) {
    if (!evt) return nullptr;
    // An index outside the album is logged as an error, while a missing event above is passed over
    // silently.
    if (setIndex >= 0 && setIndex < std::ssize(evt->chapterSnapRarities)) return BuildSet(*evt, setIndex, LookOf(evt));
    LogError("The album has no set " + std::to_string(setIndex) + ".");
    return nullptr;
}

Ref<NimbraAlbumNavigationSetModel> NimbraAlbumBookModels::BuildSet(const NimbraAlbumEvent& evt, int setIndex,
                                                                   const Look& look) {
    auto set = New<NimbraAlbumNavigationSetModel>();
    // Only the shown number starts at 1. The index used for lookups and for SetsWithUnseenContent
    // starts at 0.
    set->SetNumber = setIndex + 1;
    set->SnapsPerSet = SnapsPerSet(evt, setIndex);
    int first = progression::FirstSnapOf(evt.chapterSnapRarities, setIndex);
    for (int i = 0; i < set->SnapsPerSet; ++i) set->CollectedCount += look.Owns(first + i) ? 1 : 0;
    set->HasUnseenContent = std::ranges::count(look.State.SetsWithUnseenContent, setIndex) > 0;
    if (auto* chapter = look.Chapter(setIndex)) {
        set->SetTitleKey = chapter->DisplayNameKey.Value;
        set->CoverSprite = m_sprites->GetCoverSprite(chapter->CoverArtName);
        set->SetColor = chapter->SetColor;
    }
    return set;
}

Ref<NimbraAlbumGrandPrizeModel> NimbraAlbumBookModels::BuildGrandPrize(const NimbraAlbumEvent& evt, const Look& look) {
    auto prize = New<NimbraAlbumGrandPrizeModel>();
    // The mapped index is used from here on, because the album's own tier index can go beyond the
    // listed tiers when the last one repeats.
    int tierIndex = NimbraAlbumTierRules::RewardTierIndex(evt.tiers, look.State.AlbumTierIndex);
    auto badgeId = NimbraAlbumTierRules::EmblemIdFor(evt.tiers, tierIndex);
    prize->EmblemSprite = m_emblems->GetEmblemSprite(badgeId);
    if (auto* tier = NimbraAlbumTierRules::RewardTier(evt.tiers, tierIndex))
        prize->SecondaryRewards = tier->completionReward;
    prize->IsGrandEmblem = tierIndex >= skins::NimbraAlbumContent::GrandTierIndex;
    // This follows the id and not the sprite, so it stays true when the emblem's picture could not
    // be found.
    prize->HasEmblem = !badgeId.empty();
    return prize;
}

// --- the pages

Ref<NimbraAlbumSetPopupModel> NimbraAlbumBookModels::BuildPage(int setIndex) {
    auto album = m_dataProvider->CurrentEvent();
    // Unlike BuildSet, a wrong index gives null here without a log entry.
    if (!album || setIndex < 0 || setIndex >= std::ssize(album->chapterSnapRarities)) return nullptr;
    auto look = LookOf(album);
    auto page = New<NimbraAlbumSetPopupModel>();
    page->SetNumber = setIndex + 1;
    page->SetCount = GetSetCount();
    page->SnapsPerSet = SnapsPerSet(*album, setIndex);
    if (auto* chapter = look.Chapter(setIndex)) {
        page->SetTitle = ui::Localizer::Localize(chapter->DisplayNameKey.Value);
        page->SetColor = chapter->SetColor;
    }
    int first = progression::FirstSnapOf(album->chapterSnapRarities, setIndex);
    for (int i = 0; i < page->SnapsPerSet; ++i) {
        auto snap = New<NimbraAlbumSnapModel>();
        snap->Rarity = album->chapterSnapRarities[static_cast<std::size_t>(setIndex)][static_cast<std::size_t>(i)];
        // A snap without a definition still gets its place and rarity on the page, but stays
        // unnamed and not owned, so the page keeps SnapsPerSet entries.
        if (auto* definition = look.Snap(first + i)) {
            snap->SnapId = definition->SnapId;
            snap->SnapNameKey = definition->DisplayNameKey.Value;
            snap->SnapSprite = m_sprites->GetSnapSprite(definition->SnapId);
            snap->Owned = look.Owns(first + i);
            // New snaps are saved under the key made from the flat number, not under the
            // definition's SnapId.
            snap->IsNew = std::ranges::count(look.State.NewSnapIds, NimbraAlbumSnapKey::Format(first + i)) > 0;
        }
        page->CollectedCount += snap->Owned ? 1 : 0;
        page->Snaps.push_back(snap);
    }
    page->SetReward = NimbraAlbumTierRules::ChapterReward(album->tiers, look.State.AlbumTierIndex, setIndex);
    return page;
}

int NimbraAlbumBookModels::GetSetCount() {
    auto album = m_dataProvider->CurrentEvent();
    return album ? static_cast<int>(album->chapterSnapRarities.size()) : 0;
}

std::vector<std::string> NimbraAlbumBookModels::GetSnapKeysForSet(int setIndex) {
    auto album = m_dataProvider->CurrentEvent();
    if (!album || setIndex < 0 || setIndex >= std::ssize(album->chapterSnapRarities)) return {};
    int first = progression::FirstSnapOf(album->chapterSnapRarities, setIndex);
    std::vector<std::string> keys;
    // For a set of 3 snaps whose first flat number is 18, these are the keys of 18, 19 and 20.
    for (int i = 0; i < SnapsPerSet(*album, setIndex); ++i) keys.push_back(NimbraAlbumSnapKey::Format(first + i));
    return keys;
}

// Wraps around at both ends. The count is added before the remainder because % keeps a negative
// sign in C++: with 9 sets, going back from 0 gives (0 - 1 + 9) % 9 = 8, and going on from 8 gives
// 18 % 9 = 0. This holds while current + step is not below -count. Without sets, current is
// returned, which also avoids dividing by zero.
int NimbraAlbumBookModels::Turn(int current, int step) {
    int count = GetSetCount();
    return count < 1 ? current : (current + step + count) % count;
}

}  // namespace game::events::album
