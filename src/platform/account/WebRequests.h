// What all requests to the account server share: the client, the addresses, the form of an answer and the log.
#pragma once
#include "engine/core/Fields.h"
#include "engine/net/Http.h"
#include "shared/contracts/ICorvaneAccount.h"

namespace game::account {

using Result = contracts::CorvaneAccountResult;
using ResultCode = Result::ResultCode;

ENUM(AuthenticationType, Registration, Login)

struct InvalidSessionException : Error {
    using Error::Error;
};

// No line may hold a token, a code or an e-mail address.
struct Logger {
    static inline bool Enabled = false;

    static void Log(const std::string& tag, const std::string& message);  // It writes only while Enabled is set.
    static void Warn(const std::string& tag, const std::string& message);
};

struct Util {
    static std::string UrlEncode(std::initializer_list<std::pair<const char*, std::string>> queryParams);
    static bool ValidateEmail(std::string_view email);
    // The time is in milliseconds since 1970 and is written in UTC. The format is a Unicode date pattern.
    static std::string TimeToString(int64_t time, std::string_view format, const std::string& locale);
};

struct UrlProvider {
    // The step is "start", "verify" or "resend".
    static std::string GetPasscodeUrl(const std::string& serverUrl, const std::string& appID, AuthenticationType type,
                                      const char* step);
    static std::string GetAccountUrl(const std::string& serverUrl, const std::string& accountId);
    static std::string GetTokenInfoUrl(const std::string& serverUrl);
    static std::string GetRedirectUrl(const std::string& serverUrl, const std::string& targetUrl,
                                      const std::string& token);
};

struct ErrorResponse {
    int64_t status = 0;  // It is 0 for a failure on this side.
    std::string message{};

    void Describe(Fields& f) { f("status", status)("message", message); }
};

// The outcome of one request. The record is filled only on success, and the error only on failure.
template <class T = Nothing> struct AccountResponse {
    bool IsSuccess = false;
    ErrorResponse Error;
    T Record;
};

// Sends one request at a time. A request that is ended by the next one, or by Dispose, fails without an answer.
class EngineWebRequestWrapper : public Object {
public:
    Task<HttpAnswer> SendRequestAsync(HttpRequest request, CancelToken ct);

    void Dispose() { std::exchange(m_running, CancelSource()).Cancel(); }

    // Sends a request and reads the record from its answer. Only a cancellation is thrown.
    template <class T> Task<AccountResponse<T>> Ask(HttpRequest request, CancelToken ct) {
        auto answer = co_await SendRequestAsync(std::move(request), ct);
        AccountResponse<T> response;
        auto error = Read(answer, [&] {
            if constexpr (!std::is_same_v<T, Nothing>) response.Record = FromJson<T>(answer.body);
        });
        response.IsSuccess = !error;
        response.Error = error.value_or(ErrorResponse());
        co_return response;
    }

private:
    static std::optional<ErrorResponse> Read(const HttpAnswer& answer, const std::function<void()>& readRecord);

    CancelSource m_running;
};

}  // namespace game::account
