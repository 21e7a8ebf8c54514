#include "platform/account/ProfileRequests.h"

#include "framework/data/StoredFields.h"

namespace game::account {

void ProfileResponse::Describe(Fields& f) {
    STORED(id, email, isMarketingAllowed, isDeletionScheduled, isMarketingDisabled, isUaTargetingAllowed);
}

void PlayerSummaryResponse::Describe(Fields& f) {
    STORED(id, state, details, url, requested, estimatedCompletion, completed, expiresAt);
}

void ErasureResponse::Describe(Fields& f) { STORED(created, lastModified, scheduledErasure, state, failedEventually); }

Task<AccountResponse<TokenInfoResponse>> ProfileVerificationHandler::GetAccountIdAsync(std::string tokenInfoUrl,
                                                                                       std::string accessToken,
                                                                                       CancelToken ct) {
    auto client = New<EngineWebRequestWrapper>();
    HttpRequest request{.url = tokenInfoUrl, .headers = {{"Authorization", "Bearer " + accessToken}}};
    co_return co_await client->Ask<TokenInfoResponse>(request, ct);
}

HttpRequest ProfileRequestHandler::RequestFor(HttpMethod method, const char* pathBelowAccount, std::string body) const {
    return {.method = method,
            .url = UrlProvider::GetAccountUrl(m_data.ServerUrl, m_data.AccountId) + pathBelowAccount + "?" +
                   Util::UrlEncode({{"accessToken", m_data.AccessToken}}),
            .headers = {{"Content-Type", "application/json"}},
            .body = std::move(body)};
}

Task<AccountResponse<ProfileResponse>> ProfileRequestHandler::GetPlayerInfoAsync(CancelToken ct) {
    return m_requestHandler->Ask<ProfileResponse>(RequestFor(HttpMethod::Get, ""), ct);
}

Task<AccountResponse<>> ProfileRequestHandler::UpdatePlayerInfoAsync(bool isMarketingAllowed, bool isUaTargetingAllowed,
                                                                     CancelToken ct) {
    Json body;
    body.Set("isMarketingAllowed", isMarketingAllowed);
    body.Set("isUaTargetingAllowed", isUaTargetingAllowed);
    return m_requestHandler->Ask<Nothing>(RequestFor(HttpMethod::Put, "", body.Write()), ct);
}

Task<AccountResponse<PlayerSummaryResponse>> ProfileRequestHandler::RequestAccountSummaryAsync(CancelToken ct) {
    return m_requestHandler->Ask<PlayerSummaryResponse>(RequestFor(HttpMethod::Put, "/summary"), ct);
}

Task<AccountResponse<PlayerSummaryResponse>> ProfileRequestHandler::GetAccountSummaryAsync(CancelToken ct) {
    auto response = co_await m_requestHandler->Ask<PlayerSummaryResponse>(RequestFor(HttpMethod::Get, "/summary"), ct);
    auto& summary = response.Record;
    summary.expiresAt =
        std::min(summary.completed, INT64_MAX - SummaryRetentionMilliseconds) + SummaryRetentionMilliseconds;
    co_return response;
}

Task<AccountResponse<ErasureResponse>> ProfileRequestHandler::RequestErasureAsync(CancelToken ct) {
    return m_requestHandler->Ask<ErasureResponse>(RequestFor(HttpMethod::Put, "/erasure"), ct);
}

Task<AccountResponse<ErasureResponse>> ProfileRequestHandler::CancelErasureAsync(CancelToken ct) {
    return m_requestHandler->Ask<ErasureResponse>(RequestFor(HttpMethod::Put, "/erasure/cancel"), ct);
}

Task<AccountResponse<ErasureResponse>> ProfileRequestHandler::GetErasureStateAsync(CancelToken ct) {
    return m_requestHandler->Ask<ErasureResponse>(RequestFor(HttpMethod::Get, "/erasure"), ct);
}

}  // namespace game::account
