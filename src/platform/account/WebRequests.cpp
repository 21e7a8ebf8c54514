#include "platform/account/WebRequests.h"

#include <unicode/smpdtfmt.h>

#include "engine/core/Statics.h"
#include "engine/net/Transport.h"
#include "engine/net/UrlText.h"

namespace game::account {

STATIC_RESET(DisableAccountLog) { Logger::Enabled = false; }

static std::string LineOf(const std::string& tag, const std::string& message) {
    return "[CorvaneAccountSDK/" + tag + "]: " + message;
}

void Logger::Log(const std::string& tag, const std::string& message) {
    if (Enabled) LogInfo(LineOf(tag, message));
}

void Logger::Warn(const std::string& tag, const std::string& message) { LogWarning(LineOf(tag, message)); }

// --- Util

std::string Util::UrlEncode(std::initializer_list<std::pair<const char*, std::string>> queryParams) {
    std::string query;
    for (auto& [key, value] : queryParams)
        query += (query.empty() ? "" : "&") + EscapeUrl(key) + "=" + EscapeUrl(value);
    return query;
}

bool Util::ValidateEmail(std::string_view email) {
    return email.find('@') != email.npos && email.find('.') != email.npos;
}

std::string Util::TimeToString(int64_t time, std::string_view format, const std::string& locale) {
    UErrorCode status = U_ZERO_ERROR;
    if (time == 0) return "n/a";
    icu::SimpleDateFormat formatter(icu::UnicodeString::fromUTF8(format), icu::Locale(locale.c_str()), status);
    if (U_FAILURE(status)) return "n/a";
    formatter.setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString written;
    std::string text;
    return formatter.format(static_cast<UDate>(time), written).toUTF8String(text);
}

// --- UrlProvider

std::string UrlProvider::GetPasscodeUrl(const std::string& serverUrl, const std::string& appID, AuthenticationType type,
                                        const char* step) {
    auto way = type == AuthenticationType::Registration ? "/register" : "/signin";
    return serverUrl + "/account/1/apps/" + EscapeUrl(appID) + way + "/passwordless/" + step;
}

std::string UrlProvider::GetAccountUrl(const std::string& serverUrl, const std::string& accountId) {
    return serverUrl + "/account/1/accounts/" + EscapeUrl(accountId);
}

std::string UrlProvider::GetTokenInfoUrl(const std::string& serverUrl) {
    return serverUrl + "/account/1/oauth/tokeninfo";
}

std::string UrlProvider::GetRedirectUrl(const std::string& serverUrl, const std::string& targetUrl,
                                        const std::string& token) {
    return serverUrl + "/account/1/accounts/web/redirect?" + Util::UrlEncode({{"target", targetUrl}, {"token", token}});
}

// --- EngineWebRequestWrapper

Task<HttpAnswer> EngineWebRequestWrapper::SendRequestAsync(HttpRequest request, CancelToken ct) {
    Dispose();
    auto own = m_running.Token();
    auto either = CancelSource::Linked({ct, own});
    auto sending = Transport::Send(std::move(request), either.Token());
    co_await Settled(sending);
    ct.ThrowIfCancelled();
    if (own.IsCancelled()) co_return HttpAnswer{.problem = "The request was aborted."};
    co_return sending.Result();
}

std::optional<ErrorResponse> EngineWebRequestWrapper::Read(const HttpAnswer& answer,
                                                           const std::function<void()>& readRecord) {
    if (!answer && answer.body.empty()) return ErrorResponse{answer.status, answer.problem};
    try {
        if (!answer) return FromJson<ErrorResponse>(answer.body);
        readRecord();
        return std::nullopt;
    } catch (const Error& problem) { return ErrorResponse{0, std::string("An error occurred: ") + problem.what()}; }
}

}  // namespace game::account
