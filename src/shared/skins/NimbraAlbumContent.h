// What the sticker album looks like. Templates, popups and pictures stand in its bundles and go by their names there.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/enums/AlbumEnums.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::contracts {
class INimbraAlbumVariantAssetProvider;
}

namespace game::skins {

class NimbraAlbumCommonContent : public ConfigAsset {  // All albums share it.
public:
    void Describe(Fields& f) override;
    std::string SnapControlTemplateName, NavigationTabMainTemplateName, SetPopupName, EnvelopeRevealPopupName;
    std::string BigRewardChestPopupName, SetCompletedPopupName, EmblemPopupName, AlbumCompletedPopupName, EndPopupName;
    std::string InfogramName, BigRewardChestInfogramPopupName, NavigationTutorialName, BigRewardChestSkeletonDataName;
    std::string BigRewardChestOpenParticlesSmallName, BigRewardChestOpenParticlesMediumName;
    std::string BigRewardChestOpenParticlesLargeName;

    struct ChestVisuals {
        std::string State, Particles;  // They are empty for an unknown tier.
    };

    ChestVisuals GetBigRewardChestVisuals(records::NimbraAlbumChestTier tier) const;
};

class NimbraAlbumContent : public ConfigAsset {  // It belongs to one album.
public:
    static constexpr auto EmblemTag = "emblem", TitleTag = "title";
    static constexpr int GrandTierIndex = 1, SuperiorTierStartIndex = 2;

    struct EmblemPreview {
        std::string BadgeId, SpriteName;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    const ui::LocalizationKey& GetTitle(int tierIndex) const;
    std::string GetEmblemPreviewSpriteName(const std::string& badgeId) const;  // It may be empty.
    // Fills the tags "emblem" and "title" below the target, inactive ones too.
    void ApplyContent(const Ref<Component>& target, const std::string& badgeId, int tierIndex,
                      const Ref<contracts::INimbraAlbumVariantAssetProvider>& variantAssetProvider) const;

    Ref<ConfigAsset> SnapConfig, ChaptersConfig, AlbumViewConfig;  // Their classes are those of the album.
    std::string SpecialChestSkeletonDataName;
    // Empty: the common one.
    std::string SnapControlTemplateNameOverride, NavigationTabMainTemplateNameOverride, SetPopupNameOverride;
    std::string SetCompletedPopupNameOverride, AlbumCompletedPopupNameOverride, EndPopupNameOverride;
    std::string InfogramNameOverride;
    std::vector<EmblemPreview> EmblemPreviews;
    ui::LocalizationKey Title, GrandTitle, SuperiorTitle;
};

}  // namespace game::skins
