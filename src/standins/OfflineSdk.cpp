// The platform's services while there is no network: nobody logs in, nothing can be downloaded, no advertisement comes.
#include "engine/files/Files.h"
#include "engine/net/Network.h"
#include "foundation/signals/Payloads.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class OfflineStore : public Object, public IRemoteAssetStore {
public:
    void Load(const Names& assets, SuccessCallback, ErrorCallback onError, ProgressCallback) override {
        if (onError) onError(assets, assets, ErrorCode::ErrorOther, OFFLINE);
    }

    Task<LoadOperationResult> LoadAsync(Names assets, ProgressCallback, CancelToken) override {
        LoadOperationResult result;
        result.AssetsRequested = result.AssetsMissing = assets;
        result.ErrorCode = ErrorCode::ErrorOther;
        result.DebugMessage = OFFLINE;
        return FromResult(std::move(result));
    }

    std::optional<std::string> Get(const std::string&) override { return {}; }

    std::optional<std::string> GetChecksum(const std::string&) override { return {}; }

    bool Remove(const std::string&) override { return false; }

private:
    static inline const std::string OFFLINE = "there is no connection";
};

class OfflineAssets : public Object, public IOsprinAssets {
public:
    using Store = IRemoteAssetStore;

    void Load(const Store::Names& assetList, Store::SuccessCallback onSuccess, Store::ErrorCallback onError,
              Store::ProgressCallback onProgress) override {
        m_store->Load(assetList, std::move(onSuccess), std::move(onError), std::move(onProgress));
    }

    Task<Store::Names> LoadFileList() override { return FromResult(Store::Names()); }

    Task<std::optional<MetaData>> LoadMetaDataAsync() override { return FromResult(std::optional<MetaData>()); }

    Task<bool> RemoveObsoleteAssets(CancelToken) override { return FromResult(true); }

    bool RemoveAsset(const std::string&, const std::string& assetPath) override {
        return assetPath.empty() || Files::Delete(assetPath);
    }

    Ref<IRemoteAssetStore> Assets() override { return m_store; }

private:
    Ref<OfflineStore> m_store = New<OfflineStore>();
};

class NoAds : public Object, public IOsprinAds {
public:
    bool IsAdsReady(const std::string&) override { return false; }

    bool ShowAds(const std::string&) override { return false; }

    void ShowInterstitial(const std::string&, Action<> onClose) override {
        if (onClose) onClose();
    }

    void ShowVideoForReward(const std::string&, Action<>, Action<> onFail) override {
        if (onFail) onFail();
    }

    void HideAds(const std::string&) override {}

    bool IsAnyAdVisible() override { return false; }

    bool IsAdsReadyOrHidden(const std::string&) override { return false; }

    bool IsAdsFailed(const std::string&) override { return true; }

    Area GetNewsFeedSize(float, float) override { return {}; }

    std::string GetAdsStatesPrint() override { return ""; }

    void AdsPlacementShown(const std::string&) override {}

    void AdsPlacementImpression(const std::string&) override {}

    void AdsHandleClick(const std::string&) override {}
};

class NoAnalytics : public Object, public IOsprinAnalytics {
public:
    void Log(const std::string&, const Parameters&) override {}

    void LogPostInstallEvent(const std::string&) override {}
};

class OfflineSession : public Object, public IOsprinSessionManager {
public:
    bool IsLoggedIn() const override { return false; }

    bool IsLoggingIn() const override { return loggingIn; }

    bool IsReloadingFromCloudSave() const override { return false; }

    bool IsPlayerBanned() const override { return false; }

    void SetIsPlayerBanned(bool) override {}

    bool ShouldRunStartupConsentCheck() const override { return false; }

    bool IsAnyNetworkConnected() override { return false; }

    bool loggingIn = false;
};

class OfflineServices : public Object, public IOsprinServices, public IOsprinServiceServiceLocator {
public:
    // Fails one frame later, when those who wait for the outcome have connected.
    void RetryLogin(bool) override {
        if (!std::exchange(m_session->loggingIn, true)) Login().Forget();
    }

    Ref<IOsprinServices> Services() override { return this; }

    Ref<IOsprinAnalytics> Analytics() override { return m_analytics; }

    Ref<IOsprinSessionManager> OsprinSessionManager() override { return m_session; }

    Ref<IOsprinAssets> OsprinAssets() override { return m_assets; }

    Ref<IOsprinAds> OsprinAds() override { return m_ads; }

    Ref<osprin::Session> Session() override { return nullptr; }

    bool IsAppleSignInConnected() override { return false; }

    bool IsGooglePlayConnected() override { return false; }

    bool IsFBConnected() override { return false; }

    bool IsCorvaneAccountConnected() override { return false; }

    bool IsCorvaneAccountLoggedIn() override { return false; }

    bool IsLoggedIn() override { return false; }

    bool IsLoginInProgress() override { return m_session->loggingIn; }

    Actions<>& OnLogin() override { return m_onLogin; }

    std::string GetAccessToken() override { return ""; }

    std::string GetAppEnv() override { return ""; }

    std::string GetAccountId() override { return ""; }

    std::string GetCustomerId() override { return ""; }

    Reachability InternetReachability() override { return Reachability::None; }

    AppConfigStatus CurrentAppConfigStatus() override { return AppConfigStatus::Built; }

    PaymentStatus CurrentPaymentStatus() override { return PaymentStatus::Failed; }

    int SessionCount() override { return m_prefs ? m_prefs->GetInt(SESSION_COUNT) : 0; }

    void SetSessionCount(int count) override {
        if (m_prefs) m_prefs->SetInt(SESSION_COUNT, count);
    }

    std::vector<Ref<osprin::ManageRule>> ManageRules() override { return {}; }

    void SetProfileFields(const Json&) override {}

    Json GetProfileFields() override { return {}; }

    std::string AppConfigSignature() override { return ""; }

    Task<> GdprConsentFlowAsync(GdprConsentPlacement, CancelToken) override { return CompletedTask(); }

    Task<bool> RunConsentCheckAsync(CancelToken) override { return FromResult(true); }

    void SetPlayerAge(int, Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    Task<Ref<osprin::ConsentsOperationResult>> HandleAgeAndTosCombinedAcceptance(Ref<osprin::Consent>, int,
                                                                                 CancelToken) override {
        return FromResult(Ref<osprin::ConsentsOperationResult>());
    }

    Ref<osprin::Consent> TosConsent() override { return nullptr; }

    Ref<osprin::Consent> AgeCheckConsent() override { return nullptr; }

    void LogPostInstallEvent(const std::string&) override {}

    Actions<>& OnAppConfigFetched() override { return m_onAppConfigFetched; }

    Ref<ICoreModifiersConfigData> CoreModifiersConfigData() override { return nullptr; }

    Ref<IDynamicMovesConfigData> DynamicMovesConfigData() override { return nullptr; }

    Ref<ILossAversionConfigData> LossAversionConfigData() override { return nullptr; }

private:
    static constexpr const char* SESSION_COUNT = "OsprinSessionCount";

    Task<> Login() {
        co_await NextFrame();
        if (!Ref<OfflineServices>(this)) co_return;
        m_session->loggingIn = false;
        m_onAppConfigFetched();
        Signals::Send(signals::EventKeyOnOsprinLoginFailed);
        m_onLogin();
    }

    Inject<IUserPrefs> m_prefs;
    Ref<NoAnalytics> m_analytics = New<NoAnalytics>();
    Ref<OfflineSession> m_session = New<OfflineSession>();
    Ref<OfflineAssets> m_assets = New<OfflineAssets>();
    Ref<NoAds> m_ads = New<NoAds>();
    Actions<> m_onLogin, m_onAppConfigFetched;
};

void InstallOfflineSdk(Container& c) { c.Single<OfflineServices, IOsprinServices, IOsprinServiceServiceLocator>(); }

STAND_IN(InstallOfflineSdk);

}  // namespace
}  // namespace game::standins
