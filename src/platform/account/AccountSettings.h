// The maker's web addresses that the account needs, and the loyalty club's links that carry a sign-in.
#pragma once
#include "engine/scene/Assets.h"

namespace game::account {

class AccountSettings : public ConfigAsset {
public:
    static Ref<AccountSettings> Current() { return Assets::Get<AccountSettings>("settings/Account"); }

    void Describe(Fields& f) override;

    std::string redirectUri, privacyPolicyUrl;
    std::string HalvexDomain, HalvexAccountServiceUrl;
    std::map<std::string, std::string> EnvironmentAccountServiceUrls;  // The key is the first label of a host.
};

class WebRedirectUtility {
public:
    static bool IsRedirectionWithLoginSupported(const std::string& targetUri);
    static std::string GetAccountServiceUrl(const std::string& targetUrl);
    static std::string GenerateRedirectionUrlWithLogin(const std::string& targetUrl);
};

}  // namespace game::account
