// A sponsored booster arrives as a native advert whose content is a JSON document. This loads its look and announces
// it.
#pragma once
#include "platform/ads/OsprinAds.h"
#include "shared/Forward.h"

namespace game::ads {

// Holds the content and the readiness of one native placement.
template <class T> class CustomBrandedAd : public Object {
public:
    CustomBrandedAd(std::string identifier, const Ref<OsprinAds>& adsService)
        : Identifier(std::move(identifier)), m_adsService(adsService) {}

    bool OnRenderableReadyData(const std::string& /*placement*/, const std::string& contentType,
                               const std::string& data) {
        ContentType = contentType;
        m_customBrandedData = Parse(data);
        return true;
    }

    // The game draws the content itself, so a placement that is shown is hidden again.
    void OnStateChanged(OsprinAds::State state) {
        if (auto ads = m_adsService.Lock(); ads && state == OsprinAds::State::Shown) ads->HideAds(Identifier);
        IsReady = state == OsprinAds::State::Ready;
        if (auto callback = std::exchange(DataRefreshedCallback, {})) callback();
    }

    const T& GetData() const { return m_customBrandedData; }

    void Clear() {
        m_customBrandedData = {};
        IsReady = false;
    }

    const std::string Identifier;
    std::string ContentType;
    bool IsReady = false;
    Action<> DataRefreshedCallback;  // It runs once, at the next change of the state.

protected:
    virtual T Parse(const std::string& data) = 0;

private:
    T m_customBrandedData{};
    Weak<OsprinAds> m_adsService;
};

template <class T> class CustomJsonAd : public CustomBrandedAd<T> {
public:
    using CustomBrandedAd<T>::CustomBrandedAd;

protected:
    T Parse(const std::string& data) override {
        try {
            if (!data.empty()) return FromJson<T>(data);
        } catch (const std::exception& e) {
            LogError(std::string("Branded json data could not be deserialized. ") + e.what());
        }
        return {};
    }
};

class BrandedSpellAd : public Object {
public:
    using Data = Ref<skins::BrandedSpellData>;

    explicit BrandedSpellAd(const Ref<OsprinAds>& service);
    void Dispose();

    bool HasBrandedSpell() const { return m_brandedSpellAd->IsReady; }

    // True only if its look is complete too, and the session's campaign has not ended.
    bool HaveBrandedSpell() const { return m_brandedDataOk && !m_campaignChanged && HasBrandedSpell(); }

    Data GetBrandedSpellData() const { return m_brandedSpellAd->GetData(); }

    const Ref<CustomBrandedAd<Data>>& Placement() const { return m_brandedSpellAd; }

    static bool VerifyBrandedSpellData(const Data& brandData);

private:
    void OnAdStateChanged(const OsprinAds::AdStateChanged& signal);
    void OnAssetsLoaded(const Data& data, bool isLoaded);
    void UpdateBrandedSpellState();

    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IAssetBundleLocalRepository> m_assetBundleLocalRepository;
    bool m_brandedDataOk = false, m_campaignChanged = false, m_brandedSpellInitialised = false;
    std::optional<std::string> m_sessionBrandedSpellCampaign;  // The first campaign that this session saw.
    Ref<CustomBrandedAd<Data>> m_brandedSpellAd;
};

}  // namespace game::ads
