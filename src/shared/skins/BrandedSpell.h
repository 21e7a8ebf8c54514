// A booster that a partner pays for: the rules of its campaign, and its look, which comes in a bundle of its own.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Presentation.h"
#include "shared/Forward.h"

namespace game::skins {

inline const std::string BRANDED_SPELL_PLACEMENT = "InGameNative.Brandedspell";

class BrandedSpellSkin : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    const Ref<Sprite>& BoosterSprite() const { return m_boosterSprite; }

    const Ref<Sprite>& BannerSprite() const { return m_bannerSprite; }

    const Ref<Entity>& JoinPopup() const { return m_joinPopup; }

    const Ref<Entity>& CompletedPopup() const { return m_completedPopup; }

    const Ref<Entity>& InfogramPopup() const { return m_infogramPopup; }

    const Ref<Entity>& BoosterTemplate() const { return m_boosterTemplate; }

private:
    Ref<Sprite> m_boosterSprite, m_bannerSprite;
    Ref<Entity> m_joinPopup, m_completedPopup, m_infogramPopup, m_boosterTemplate;
};

struct BrandedSpellData {
    Ref<records::SpellData> SpellData;  // It is null without a campaign.
    Ref<BrandedSpellSkin> Skin;         // It is null until its bundle is loaded.

    void Describe(Fields& f) { f("spell", SpellData); }

    std::string CampaignName() const { return Name().value_or(""); }

    std::string BrandUrl() const { return SpellData ? SpellData->brandUrl : ""; }

    bool NonAdVersion() const { return BrandUrl().empty(); }

    std::string TutorialKey() const { return Name().value_or("BrandedSpell"); }

    std::string StartPopupKey() const { return TutorialKey() + "Start"; }

    int MovesBeforeNewBooster() const { return SpellData ? SpellData->movesBeforeNewBooster : 4; }

    bool IsAllowedDifficulty(int difficulty) const;
    bool IsAllowedLevel(int level) const;
    bool ShouldStartLoading(int level) const;  // Loading starts one level before the campaign.
    bool RequirementsMeet(int difficulty, int sagaLevel, int completedLevels) const;

    void SetupBrandedAdAssets(const bundles::ContentBundle& bundle);  // Takes the look from the bundle.

private:
    std::optional<std::string> Name() const { return SpellData ? SpellData->campaignName : std::nullopt; }

    const std::vector<int>* Range() const;  // Null means all levels.
};

// Loads the campaign's bundle, after a download unless it ships with the game, and takes the skin from it.
// onDone gets whether the bundle was loaded, perhaps inside the call.
void LoadBrandedSpellSkin(const Ref<bundles::AssetBundleManager>& manager, const Ref<BrandedSpellData>& campaign,
                          Action<bool> onDone);

}  // namespace game::skins
