// Small records of single screens: story reveals, offers bought, chests, the orb room, sponsored boosters, templates.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "foundation/records/Display.h"
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::records {

struct RevealPopupData {
    std::string StoryBeatAssetBundle;
    std::vector<int> UnviewedStories;
    bool AutoScrollingEnabled = false, ClosingAllowed = false;
    StoryBeatRevealMode RevealMode = StoryBeatRevealMode::MaskReveal;
    int StartIndex = 0;
};

struct PurchaseAnalyticsData {
    std::string OfferPurchased, OfferPrice, OfferNumber, OfferLength, CampaignID, OfferTier, EventName;
    OrderedMap<std::string, std::string> AdditionalData;
};

struct SagaChestSourceData {
    bool surpriseChest = false;
    std::string chapterId;

    void Describe(Fields& f) { f("surpriseChest", surpriseChest)("chapterId", chapterId); }
};

struct OrbRoomLocalData {
    std::vector<OrbUnlockData> OrbsData;
    std::string PlayerId;

    void Describe(Fields& f) { f("OrbsData", OrbsData)("PlayerId", PlayerId); }
};

struct TemplateInfo {  // Levels name templates by their guid.
    std::string Guid, Tag;
    Ref<Entity> TemplateReference;
    void Describe(Fields& f);

    bool IsNotValid() const { return !TemplateReference; }
};

struct SkeletalData {
    Ref<PuppetData> SkeletonData;
    Ref<game::Material> Material;
    void Describe(Fields& f);
};

struct Matchable {  // A bubble that falls across the screen between two levels.
    Ref<Entity> Transform;
    Vec2 MidPosition;
    float InTimeOffset = 0;
    Vec2 InFallPosition, OutFallPosition;
    bool IsSlowFaller = false;
};

struct SpellData {                            // A sponsored booster, as its campaign describes it.
    std::optional<std::string> campaignName;  // An empty name is a name, too.
    std::string brandUrl;                     // Without it, there is no advertisement.
    std::vector<int> difficultiesNotAllowed;
    int requiredLevelsBeforeImpression = 0, movesBeforeNewBooster = 0;
    std::string assetBundle;
    std::vector<int> levelsRange;  // It holds the first and the last level.
    void Describe(Fields& f);
};

}  // namespace game::records
