// What the album's book shows: the tab with all sets, and the pages of each set. Both are built anew from the state of
// the album whenever they are shown.
#pragma once
#include "engine/core/Math.h"
#include "events/kinds/album/AlbumContracts.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::contracts {
class INimbraAlbumCommonAssetProvider;
class INimbraAlbumSnapSpriteMapping;
}  // namespace game::contracts

namespace game::events {
class EventManager;
}

namespace game::events::album {

class NimbraAlbumChaptersConfig;
class NimbraAlbumDataProvider;
class NimbraAlbumEventManager;
class NimbraAlbumSnapConfig;

using Rewards = std::vector<records::InventoryItemStacked>;

struct NimbraAlbumNavigationSetModel {
    int SetNumber = 0;  // It counts from 1.
    std::string SetTitleKey;
    Ref<Sprite> CoverSprite;
    int CollectedCount = 0, SnapsPerSet = 0;
    bool HasUnseenContent = false;
    Action<> OnClick;
    std::optional<Color> SetColor;

    bool IsComplete() const { return SnapsPerSet > 0 && CollectedCount >= SnapsPerSet; }
};

struct NimbraAlbumBigRewardChestModel {
    int StarBalance = 0;
    bool CanPurchaseChest = false;
};

struct NimbraAlbumGrandPrizeModel {  // What the present round of the album is played for.
    Ref<Sprite> EmblemSprite;
    Rewards SecondaryRewards;
    bool IsGrandEmblem = false, HasEmblem = false;
};

struct NimbraAlbumNavigationTabModel {
    int TotalCollected = 0, TotalSnaps = 0;
    double TimeLeft = 0;  // In seconds.
    std::vector<Ref<NimbraAlbumNavigationSetModel>> Sets;
    Ref<NimbraAlbumBigRewardChestModel> BigRewardChest;
    Ref<NimbraAlbumGrandPrizeModel> GrandPrize;
    Ref<Sprite> HeroArt, SpecialChestSprite, TabBackgroundSprite;
    std::string AlbumTitleKey;
};

struct NimbraAlbumSetPopupModel {  // One page.
    std::string SetTitle;
    std::optional<Color> SetColor;
    int SetNumber = 0, SetCount = 0, CollectedCount = 0, SnapsPerSet = 0;
    std::vector<Ref<NimbraAlbumSnapModel>> Snaps;
    Rewards SetReward;
    Action<> OnPrev, OnNext;

    bool IsComplete() const { return SnapsPerSet > 0 && CollectedCount >= SnapsPerSet; }
};

class NimbraAlbumBookModels : public Object {
public:
    // Each is null if there is nothing to show. Only a call that should not have been made is logged.
    Ref<NimbraAlbumNavigationTabModel> BuildTab();
    Ref<NimbraAlbumNavigationSetModel> BuildSet(const Ref<NimbraAlbumEvent>& evt, int setIndex);
    Ref<NimbraAlbumSetPopupModel> BuildPage(int setIndex);

    int GetSetCount();
    std::vector<std::string> GetSnapKeysForSet(int setIndex);

    // The last page is followed by the first one.
    int NextSetIndex(int current) { return Turn(current, 1); }

    int PrevSetIndex(int current) { return Turn(current, -1); }

private:
    struct Look;  // What the album's content says, as far as it has been loaded.

    Look LookOf(const Ref<NimbraAlbumEvent>& evt);
    Ref<NimbraAlbumNavigationSetModel> BuildSet(const NimbraAlbumEvent& evt, int setIndex, const Look& look);
    Ref<NimbraAlbumGrandPrizeModel> BuildGrandPrize(const NimbraAlbumEvent& evt, const Look& look);
    int Turn(int current, int step);

    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<EventManager> m_eventManager;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<contracts::INimbraAlbumSnapSpriteMapping> m_sprites;
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblems;
};

}  // namespace game::events::album
