#include "platform/account/AccountSettings.h"

#include "engine/net/UrlText.h"
#include "framework/data/StoredFields.h"
#include "platform/account/AccountTokens.h"

namespace game::account {

void AccountSettings::Describe(Fields& f) {
    STORED(redirectUri, privacyPolicyUrl, HalvexDomain, HalvexAccountServiceUrl, EnvironmentAccountServiceUrls);
}

bool WebRedirectUtility::IsRedirectionWithLoginSupported(const std::string& targetUri) {
    return IsHttpsInDomain(targetUri, AccountSettings::Current()->HalvexDomain);
}

std::string WebRedirectUtility::GetAccountServiceUrl(const std::string& targetUrl) {
    auto settings = AccountSettings::Current();
    auto host = HttpsHost(targetUrl);
    auto& urls = settings->EnvironmentAccountServiceUrls;
    auto found = urls.find(host.substr(0, host.find('.')));
    return found == urls.end() ? settings->HalvexAccountServiceUrl : found->second;
}

std::string WebRedirectUtility::GenerateRedirectionUrlWithLogin(const std::string& targetUrl) {
    return UrlProvider::GetRedirectUrl(GetAccountServiceUrl(targetUrl), targetUrl, AccountTokens::AccessToken());
}

CONFIG_ASSET(AccountSettings);

}  // namespace game::account
