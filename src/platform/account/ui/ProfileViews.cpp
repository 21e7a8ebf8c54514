#include "platform/account/ui/ProfileViews.h"

#include "engine/text/Markup.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "framework/data/StoredFields.h"
#include "platform/account/ui/ProfileMenuPresenter.h"

namespace game::account {

static void TogglePanelState(Entity& panel, Entity& bullet) {
    panel.SetActive(!panel.IsActiveSelf());
    bullet.SetLocalAngle(panel.IsActiveSelf() ? -90 : 0);
}

ProfileView::~ProfileView() = default;

void ProfileView::SetPresenter(const Ref<ProfileMenuPresenter>& presenter) { m_presenter = presenter; }

// --- The frame

void MainProfileView::Describe(Fields& f) {
    STORED(backGround);
    f.Operation("OnCloseButtonPressed", this, &MainProfileView::OnCloseButtonPressed);
}

void MainProfileView::SetViewState(bool isShowing) {
    if (!isShowing) CloseWindow();
    AccountView::SetViewState(isShowing);
    backGround->SetActive(isShowing);
}

void MainProfileView::OnCloseButtonPressed() {
    if (m_presenter) m_presenter->CloseMenu();
}

// --- The account's details

void AccountDetailsView::Describe(Fields& f) {
    AccountView::Describe(f);
    STORED(optionsPanel, openSummaryPanel, summaryPanel, requestErasurePanel, requestSummaryPanel, summaryLabel);
    STORED(marketingToggle, uaToggle, emailValue, erasureBulletSign, summaryBulletSign);
    STORED(requestErasureButton, requestSummaryButton, openSummaryButton);
    f.Operation("OnSummaryLabelClicked", this, &AccountDetailsView::OnSummaryLabelClicked);
    f.Operation("OnErasureLabelClicked", this, &AccountDetailsView::OnErasureLabelClicked);
}

void AccountDetailsView::OnAwake() {
    requestErasureButton->OnClick().Add([this] { m_presenter->OpenErasureMenu(); });
    requestSummaryButton->OnClick().Add([this] { m_presenter->RequestAccountSummaryAsync().Forget(); });
    openSummaryButton->OnClick().Add([this] { m_presenter->DownloadSummary(); });
    for (auto& toggle : {marketingToggle, uaToggle})
        toggle->OnChanged().Add([this](bool) {
            m_presenter->UpdatePlayerConsentsAsync(marketingToggle->IsOn(), uaToggle->IsOn()).Forget();
        });
}

void AccountDetailsView::UpdateViewModel(const ProfileViewModel& data) {
    emailValue->SetText(MarkedText::Escape(data.Email));
    optionsPanel->SetActive(!data.IsMarketingDisabled);
    marketingToggle->SetSilently(data.IsMarketingAllowed);
    uaToggle->SetSilently(data.IsUaTargetingAllowed);

    bool isReady = data.SummaryCurrentState == SummaryState::StateSucceeded;
    if (!isReady && data.SummaryCurrentState != SummaryState::StateScheduled) return;
    AddDateToUIElement(isReady ? "OpenSummaryDescription" : "SummaryValue", data.SummaryCompletionTime);
    summaryPanel->SetActive(!isReady);
    openSummaryPanel->SetActive(isReady);
    summaryLabel->SetActive(false);
    requestSummaryPanel->SetActive(false);
}

void AccountDetailsView::OnSummaryLabelClicked() { TogglePanelState(*requestSummaryPanel, *summaryBulletSign); }

void AccountDetailsView::OnErasureLabelClicked() { TogglePanelState(*requestErasurePanel, *erasureBulletSign); }

// --- Erasure

void ErasureView::Describe(Fields& f) {
    AccountView::Describe(f);
    STORED(emailValue, requestErasurePanel, cancelErasurePanel, requestErasureButton, cancelErasureButton);
}

void ErasureView::OnAwake() {
    requestErasureButton->OnClick().Add([this] { m_presenter->RequestErasureAsync().Forget(); });
    cancelErasureButton->OnClick().Add([this] { m_presenter->CancelErasureAsync().Forget(); });
}

void ErasureView::UpdateViewModel(const ProfileViewModel& data) {
    bool isScheduled = data.ErasureCurrentState != ErasureState::StateNotScheduled;
    emailValue->SetText(MarkedText::Escape(data.Email));
    AddDateToUIElement("Details", data.ErasureCompletionTime);
    requestErasurePanel->SetActive(!isScheduled);
    cancelErasurePanel->SetActive(isScheduled);
}

COMPONENT(MainProfileView);
COMPONENT(AccountDetailsView);
COMPONENT(ErasureView);

}  // namespace game::account
