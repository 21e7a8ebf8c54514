// The requests of the profile window: the account, its consents, the summary of its data and its erasure.
#pragma once
#include "platform/account/WebRequests.h"

namespace game::account {

// All times in these records are milliseconds since 1970, and 0 when they are not set.
struct ProfileResponse {
    std::string id, email;
    bool isMarketingAllowed = false, isDeletionScheduled = false, isMarketingDisabled = false;
    bool isUaTargetingAllowed = false;

    void Describe(Fields& f);
};

struct PlayerSummaryResponse {
    std::string id, state, details, url;
    int64_t requested = 0, estimatedCompletion = 0, completed = 0, expiresAt = 0;

    void Describe(Fields& f);
};

struct ErasureResponse {
    int64_t created = 0, lastModified = 0, scheduledErasure = 0;
    std::string state;
    bool failedEventually = false;

    void Describe(Fields& f);
};

struct TokenInfoResponse {
    std::string subject;  // It is the account's id.

    void Describe(Fields& f) { f("subject", subject); }
};

struct ProfileVerificationHandler {
    static Task<AccountResponse<TokenInfoResponse>> GetAccountIdAsync(std::string tokenInfoUrl, std::string accessToken,
                                                                      CancelToken ct);
};

struct ProfileRequestData {
    std::string AccessToken, AccountId, ServerUrl;
};

class ProfileRequestHandler : public Object {
public:
    static constexpr int64_t SummaryRetentionMilliseconds = 3'456'000'000;  // This is 40 days.

    explicit ProfileRequestHandler(ProfileRequestData data) : m_data(std::move(data)) {}

    void Dispose() { m_requestHandler->Dispose(); }

    Task<AccountResponse<ProfileResponse>> GetPlayerInfoAsync(CancelToken ct);
    Task<AccountResponse<>> UpdatePlayerInfoAsync(bool isMarketingAllowed, bool isUaTargetingAllowed, CancelToken ct);
    Task<AccountResponse<PlayerSummaryResponse>> RequestAccountSummaryAsync(CancelToken ct);
    Task<AccountResponse<PlayerSummaryResponse>> GetAccountSummaryAsync(CancelToken ct);
    Task<AccountResponse<ErasureResponse>> RequestErasureAsync(CancelToken ct);
    Task<AccountResponse<ErasureResponse>> CancelErasureAsync(CancelToken ct);
    Task<AccountResponse<ErasureResponse>> GetErasureStateAsync(CancelToken ct);

private:
    HttpRequest RequestFor(HttpMethod method, const char* pathBelowAccount, std::string body = "") const;

    ProfileRequestData m_data;
    Ref<EngineWebRequestWrapper> m_requestHandler = New<EngineWebRequestWrapper>();
};

}  // namespace game::account
