// DeeplinkManager stores the parameters of the links that open the game, so that a campaign can select a configuration.
#pragma once
#include "shared/Forward.h"
#include "shared/bases/NotificationBases.h"
#include "shared/contracts/Parameters.h"

namespace game::sdk {
class OsprinServices;
}

namespace game::links {

class DeeplinkManager : public bases::DeeplinkManagerBase {
public:
    static constexpr std::string_view DeeplinkUrl = "corvaneplimvale://";
    static constexpr const char* CustomCriteriaUserPrefsKey = "deeplink_criteria";

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    void AddCustomCriteria(Json& fields) override;
    Task<> HandleDeferredDeeplinkAsync() override;
    void HandleDeeplink(const std::string& url, bool isDeferred, const std::string& passthrough);

    static std::string ResolveDeeplinkRedirect(const std::string& url);  // Follows the parameter "_dl".
    static contracts::Parameters ParseDeeplink(std::string_view url);
    static contracts::Parameters ParsePassthrough(std::string_view passthrough);

private:
    void OnDeepLinkActivated(const std::string& url) { HandleDeeplink(url, /*isDeferred=*/false, ""); }

    Json StoredCriteria();

    bool m_isInit = false;
    CancelSource m_cts;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<sdk::OsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::links
