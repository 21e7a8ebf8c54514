// Loads the account's data into the profile window, and answers the window's buttons. It is used once.
#pragma once
#include "platform/account/ProfileRequests.h"
#include "platform/account/ui/AccountWindow.h"

namespace game::account {

ENUM(SummaryState, StateNotScheduled, StateScheduled, StateSucceeded, StateFailed)
ENUM(ErasureState, StateNotScheduled, StateScheduled, StateInProgress, StateSucceeded, StateFailed)

struct ProfileViewModel {
    std::string Locale, Email;
    bool IsMarketingDisabled = false, IsMarketingAllowed = false, IsUaTargetingAllowed = false;
    ErasureState ErasureCurrentState = ErasureState::StateNotScheduled;
    SummaryState SummaryCurrentState = SummaryState::StateNotScheduled;
    std::string ErasureCompletionTime, SummaryCompletionTime, SummaryUrl;

    void SetProfile(const ProfileResponse& profile);
    void SetErasureData(const ErasureResponse& erasure);
    void SetPlayerSummaryData(const PlayerSummaryResponse& summary);
};

class ProfileMenuPresenter : public Object {
public:
    ProfileMenuPresenter(Ref<ProfileRequestHandler> requestHandler, Ref<LocalizationManager> localizationManager,
                         CancelToken ct);

    // The window opens once the data has arrived. A cancellation of the token closes it and is thrown.
    Task<Result> ShowProfileMenuAsync();

    void OpenErasureMenu() { ShowScreen(/*isErasure=*/true); }

    void OpenAccountDetailsMenu() { ShowScreen(/*isErasure=*/false); }

    Task<> RequestAccountSummaryAsync();
    Task<> RequestErasureAsync();
    Task<> CancelErasureAsync();
    Task<> UpdatePlayerConsentsAsync(bool isMarketingAllowed, bool isUaTargetingAllowed);
    void DownloadSummary();
    void CloseMenu();

private:
    void OpenWindow(const AccountProfileWindow& window);
    void ShowScreen(bool isErasure);
    void UpdateViews();
    template <class T> bool IsAccepted(const AccountResponse<T>& response, const char* failureText) const;

    Ref<ProfileRequestHandler> m_requestHandler;
    Ref<LocalizationManager> m_localizationManager;
    CancelToken m_cancellationToken;
    ProfileViews m_views;
    ProfileViewModel m_profileViewModel;
    CompletionSource<Result> m_tcs;
    Ref<AsyncGate> m_requests =
        New<AsyncGate>();  // A second request would abort the first, whose outcome is then unknown.
    int m_pendingConsentUpdates = 0;
    bool m_isClosed = false;
};

}  // namespace game::account
