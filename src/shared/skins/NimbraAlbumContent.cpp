#include "shared/skins/NimbraAlbumContent.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/UIView.h"
#include "shared/contracts/INimbraAlbum.h"

namespace game::skins {

// --- all albums

void NimbraAlbumCommonContent::Describe(Fields& f) {
    STORED(SnapControlTemplateName, NavigationTabMainTemplateName, SetPopupName, EnvelopeRevealPopupName,
           BigRewardChestPopupName, SetCompletedPopupName, EmblemPopupName, AlbumCompletedPopupName, EndPopupName,
           InfogramName, BigRewardChestInfogramPopupName, NavigationTutorialName, BigRewardChestSkeletonDataName,
           BigRewardChestOpenParticlesSmallName, BigRewardChestOpenParticlesMediumName,
           BigRewardChestOpenParticlesLargeName);
}

NimbraAlbumCommonContent::ChestVisuals NimbraAlbumCommonContent::GetBigRewardChestVisuals(
    records::NimbraAlbumChestTier tier) const {
    switch (tier) {
        case records::NimbraAlbumChestTier::Gold: return {"Large", BigRewardChestOpenParticlesLargeName};
        case records::NimbraAlbumChestTier::Silver: return {"Medium", BigRewardChestOpenParticlesMediumName};
        case records::NimbraAlbumChestTier::Bronze: return {"Small", BigRewardChestOpenParticlesSmallName};
    }
    return {};
}

CONFIG_ASSET(NimbraAlbumCommonContent);

// --- one album

void NimbraAlbumContent::EmblemPreview::Describe(Fields& f) { STORED(BadgeId, SpriteName); }

void NimbraAlbumContent::Describe(Fields& f) {
    STORED(SnapConfig, ChaptersConfig, AlbumViewConfig, SpecialChestSkeletonDataName, SnapControlTemplateNameOverride,
           NavigationTabMainTemplateNameOverride, SetPopupNameOverride, SetCompletedPopupNameOverride,
           AlbumCompletedPopupNameOverride, EndPopupNameOverride, InfogramNameOverride, EmblemPreviews, Title,
           GrandTitle, SuperiorTitle);
}

const ui::LocalizationKey& NimbraAlbumContent::GetTitle(int tierIndex) const {
    auto& title = tierIndex >= SuperiorTierStartIndex ? SuperiorTitle
                  : tierIndex == GrandTierIndex       ? GrandTitle
                                                      : Title;
    return title.Empty() ? Title : title;
}

std::string NimbraAlbumContent::GetEmblemPreviewSpriteName(const std::string& badgeId) const {
    if (badgeId.empty()) return "";
    for (auto& preview : EmblemPreviews)
        if (preview.BadgeId == badgeId) return preview.SpriteName;
    return "";
}

void NimbraAlbumContent::ApplyContent(
    const Ref<Component>& target, const std::string& badgeId, int tierIndex,
    const Ref<contracts::INimbraAlbumVariantAssetProvider>& variantAssetProvider) const {
    if (!target) return;
    auto emblem =
        variantAssetProvider ? variantAssetProvider->GetEmblemPreview(GetEmblemPreviewSpriteName(badgeId)) : nullptr;
    auto& title = GetTitle(tierIndex);
    for (auto& tag : target->Owner()->FindAllInChildren<ui::ContentTag>(Include::Inactive)) {
        if (emblem && tag->Tag() == EmblemTag) tag->SetContent(emblem);
        if (!title.Empty() && tag->Tag() == TitleTag) tag->SetContent(title.Value);
    }
}

CONFIG_ASSET(NimbraAlbumContent);

}  // namespace game::skins
