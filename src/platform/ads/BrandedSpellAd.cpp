#include "platform/ads/BrandedSpellAd.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/skins/BrandedSpell.h"

namespace game::ads {

using skins::BRANDED_SPELL_PLACEMENT;

BrandedSpellAd::BrandedSpellAd(const Ref<OsprinAds>& service)
    : m_brandedSpellAd(New<CustomJsonAd<Data>>(BRANDED_SPELL_PLACEMENT, service)) {
    service->AddPlacement(BRANDED_SPELL_PLACEMENT, {m_brandedSpellAd, &CustomBrandedAd<Data>::OnRenderableReadyData});
    Signals::Connect<OsprinAds::AdStateChanged>(this, &BrandedSpellAd::OnAdStateChanged);
}

void BrandedSpellAd::Dispose() {
    Signals::Disconnect<OsprinAds::AdStateChanged>(this, &BrandedSpellAd::OnAdStateChanged);
}

void BrandedSpellAd::OnAdStateChanged(const OsprinAds::AdStateChanged& signal) {
    if (signal.Placement != BRANDED_SPELL_PLACEMENT) return;
    m_brandedSpellAd->OnStateChanged(signal.State);
    if (!HasBrandedSpell() || std::exchange(m_brandedSpellInitialised, true)) return;
    auto data = GetBrandedSpellData();
    skins::LoadBrandedSpellSkin(m_assetBundleManager, data,
                                [self = Ref(this), data](bool isLoaded) { self->OnAssetsLoaded(data, isLoaded); });
}

void BrandedSpellAd::OnAssetsLoaded(const Data& data, bool isLoaded) {
    m_brandedDataOk = isLoaded && VerifyBrandedSpellData(data);
    if (isLoaded) Signals::Send(contracts::BrandedSpellDataUpdated{data});
    UpdateBrandedSpellState();
}

bool BrandedSpellAd::VerifyBrandedSpellData(const Data& brandData) {
    if (!brandData || !brandData->SpellData) return false;
    if (brandData->SpellData->assetBundle.empty() || !brandData->SpellData->campaignName) return false;
    return brandData->Skin && brandData->Skin->BoosterSprite() && brandData->Skin->BannerSprite();
}

// A session keeps to its first campaign. Once that ends or changes, there is none until the next login.
void BrandedSpellAd::UpdateBrandedSpellState() {
    if (m_campaignChanged) return;
    auto data = GetBrandedSpellData();
    if (HaveBrandedSpell()) {
        if (!m_sessionBrandedSpellCampaign) m_sessionBrandedSpellCampaign = data->CampaignName();
        m_campaignChanged = m_sessionBrandedSpellCampaign != data->CampaignName();
    } else if (m_sessionBrandedSpellCampaign) {
        if (data && data->SpellData)
            m_assetBundleLocalRepository->UnloadAssetBundle(data->SpellData->assetBundle, /*forceUnload=*/false);
        m_campaignChanged = true;
    }
}

}  // namespace game::ads
