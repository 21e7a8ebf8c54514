#include "platform/links/DeeplinkManager.h"

#include <fmt/format.h>

#include "engine/app/Links.h"
#include "engine/core/Text.h"
#include "engine/net/UrlText.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "platform/osprin/Analytics.h"
#include "platform/sdk/OsprinServices.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::links {
namespace {

using contracts::Parameters;

constexpr int DeeplinkKeyMaxLength = 32, DeeplinkValueMaxLength = 128;  // Characters.
const std::string CustomCriteriaPrefix = "deeplink_";

// A link may hold any bytes. What is not text is replaced, so that the stored criteria stay readable.
std::string Substring(std::string_view text, int length) {
    std::string start;
    for (std::size_t at = 0; at < text.size() && length > 0; --length) AppendUtf8(start, NextCodePoint(text, at));
    return start;
}

Parameters CriteriaOf(const Parameters& query) {
    Parameters criteria;
    for (auto& [key, value] : query)
        if (!key.empty() && !value.empty())
            criteria[CustomCriteriaPrefix + Substring(key, DeeplinkKeyMaxLength)] =
                Substring(value, DeeplinkValueMaxLength);
    return criteria;
}

}  // namespace

void DeeplinkManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    Links::OnActivated().Add(this, &DeeplinkManager::OnDeepLinkActivated);
    if (auto url = Links::TakeUnheard(); !url.empty()) OnDeepLinkActivated(url);
}

void DeeplinkManager::Reset() {
    m_isInit = false;
    std::exchange(m_cts, CancelSource()).Cancel();
    Links::OnActivated().Remove(this, &DeeplinkManager::OnDeepLinkActivated);
}

// --- Reading a link

std::string DeeplinkManager::ResolveDeeplinkRedirect(const std::string& url) {
    auto mark = url.find('?');
    if (!EqualsIgnoreCase(url.substr(0, DeeplinkUrl.size()), DeeplinkUrl) || mark == std::string::npos) return url;
    auto query = DecodeForm(url.substr(mark + 1));
    std::string target = query.Get("_dl");
    if (target.empty()) return url;
    for (auto& [key, value] : query) {
        if (key.empty() || key == "_dl") continue;
        target += target.find('?') == std::string::npos ? '?' : '&';
        target += EscapeUrl(key) + "=" + EscapeUrl(value);
    }
    return target;
}

Parameters DeeplinkManager::ParseDeeplink(std::string_view url) {
    url = Trim(url);
    if (!url.starts_with(DeeplinkUrl)) return {};
    auto mark = url.find('?');
    return CriteriaOf(DecodeForm(url.substr(mark == url.npos ? DeeplinkUrl.size() : mark + 1)));
}

Parameters DeeplinkManager::ParsePassthrough(std::string_view passthrough) {
    auto query = DecodeForm(Trim(passthrough));
    if (query.Size() == 1 && query.Contains("")) return CriteriaOf({{"_passthrough", query.Get("")}});
    return CriteriaOf(query);
}

// --- The stored criteria

Json DeeplinkManager::StoredCriteria() {
    auto stored = data::JsonHelper::DeserializeNoThrow<Json>(m_userPrefs->GetString(CustomCriteriaUserPrefsKey, "{}"));
    return stored.GetKind() == Json::Object ? stored : Json::Parse("{}");
}

void DeeplinkManager::AddCustomCriteria(Json& fields) {
    auto stored = StoredCriteria();
    for (auto& criterion : stored.Members()) fields.Set(criterion.name, criterion.value);
}

void DeeplinkManager::HandleDeeplink(const std::string& url, bool isDeferred, const std::string& passthrough) {
    auto resolved = ResolveDeeplinkRedirect(url);
    auto stored = StoredCriteria();
    for (auto& criteria : {ParseDeeplink(resolved), ParsePassthrough(passthrough)})
        for (auto& [key, value] : criteria) stored.Set(key, value);
    m_userPrefs->SetString(CustomCriteriaUserPrefsKey, stored.Write());
    m_analyticsManager->SendAnalyticsEvent(
        "deeplink_activated",
        {{"url", resolved}, {"type", isDeferred ? "deferred" : "regular"}, {"passthrough", passthrough}});
}

Task<> DeeplinkManager::HandleDeferredDeeplinkAsync() {
    if (!m_isInit || !m_osprinServices->IsLoggedIn() ||
        m_gameParameters->Data()->forceDisableCallsToAttributionService || !osprin::Attribution::IsAvailable())
        co_return;
    auto ct = m_cts.Token();
    try {
        auto result = co_await osprin::Attribution::LaunchAsync(m_osprinServices->Session(), ct);
        if (!result.IsSuccessful())
            co_return LogError(fmt::format("HandleDeferredDeeplink - {} - {} - {}", result.IsNetworkError(),
                                           Describe(result.Exception), result.DebugMessage));
        if (result.Deeplink.empty()) co_return;
        HandleDeeplink(result.Deeplink, /*isDeferred=*/true, result.Passthrough);
        co_await m_osprinServices->LoadAppConfigDataAsync(ct);
    } catch (const CancelledError&) {
        co_return;  // A re-login has begun, and its splash screen asks again.
    } catch (const std::exception& failure) {
        LogError(fmt::format("HandleDeferredDeeplink - {} - {}", TypeName(typeid(failure)), failure.what()));
    }
}

static void InstallDeeplinks(Container& c) { c.Single<DeeplinkManager, bases::DeeplinkManagerBase>(); }

INSTALLER("App", InstallDeeplinks);
START_UP(16, bases::DeeplinkManagerBase);

}  // namespace game::links
