#include "meta/safety/SafetyPopups.h"

#include "engine/app/Machine.h"
#include "engine/scene/Frame.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "framework/data/DateTime.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/safety/PlayerSafetyManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/NotificationBases.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::safety {

using ui::Localizer;
using ui::PopupHost;

// --- Bans

void PlayerBannedPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_title, m_playerBannedPopupContent, m_supportButton, m_bannedTitleKey, m_bannedForDurationKey,
           m_permanentBanKey);
    f.Operation("ContactSupport", this, &PlayerBannedPopup::ContactSupport);
}

void PlayerBannedPopup::OnEnabled() {
    Popup::OnEnabled();
    m_supportButton->SetActive(CanOpenSupport());
}

void PlayerBannedPopup::Setup(const std::string& reason, int64_t endTime) {
    m_endTime = endTime;
    m_title->SetKey(m_bannedTitleKey);
    m_playerBannedPopupContent->SetKey(endTime > 0 ? m_bannedForDurationKey : m_permanentBanKey);
    m_playerBannedPopupContent->SetArgument("Reason", reason);
    OnFrame();
}

void PlayerBannedPopup::OnFrame() {
    int64_t left = GetBanLeftSeconds();
    if (m_endTime > 0 && std::exchange(m_shownSeconds, left) != left)
        m_playerBannedPopupContent->SetArgument("Date", Localizer::GetLocalizedTimeSpan(static_cast<double>(left)));
}

int64_t PlayerBannedPopup::GetBanLeftSeconds() const {
    if (m_endTime <= 0) return INT64_MAX;
    return std::max<int64_t>(0, (m_endTime - bases::ClientOperationManagerBase::ServerUtcTime()) / 1000);
}

bool PlayerBannedPopup::CanOpenSupport() { return static_cast<bool>(m_osprinServices->Session()); }

void PlayerBannedPopup::ContactSupport() { m_helpshiftManager->ShowFAQs(); }

void PlayerBannedPopup::Close() {
    if (GetBanLeftSeconds() > 0)
        Frame::Quit();
    else
        Popup::Close();
}

void PlayerBanPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("PopupMessage", m_popupMessage)("m_supportUrl", m_supportUrl);
    f.Operation("OpenCustomerSupport", this, &PlayerBanPopup::OpenCustomerSupport);
}

void PlayerBanPopup::OnEnabled() {
    Popup::OnEnabled();
    constexpr auto KEY = server::ClientOperationManager::KeyPlayerBannedMessage;
    m_popupMessage->SetText(m_userPrefs->IsInit() ? m_userPrefs->GetString(KEY, DefaultMessage) : DefaultMessage);
}

void PlayerBanPopup::OpenCustomerSupport() { Machine::OpenUrl(m_supportUrl); }

// --- Reports

void ReportPlayerPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_notificationText, m_commentInput, m_reasonButtons, m_notSelectedButtonColor, m_selectedButtonColor);
    STORED(m_reportSuccessTitle, m_reportSuccessContent, m_reportFailedTitle, m_reportFailedContent);
    STORED(m_alreadyReportedTitle, m_alreadyReportedContent);
    f.Operation("SelectReason", this, &ReportPlayerPopup::SelectReason);
    f.Operation("Submit", this, &ReportPlayerPopup::Submit);
}

void ReportPlayerPopup::Setup(const std::string& name, const std::string& tag, const std::string& teamId) {
    m_name = name;
    m_tag = tag;
    m_teamId = teamId;
    m_commentInput->SetText("");
    m_notificationText->SetArgument("Name", name);
}

void ReportPlayerPopup::SelectReason(int reason) {
    auto index = static_cast<std::size_t>(reason);
    bool isSelected = m_isSelected.at(index) = !m_isSelected.at(index);
    m_reasonButtons[index]->Find<Image>()->SetTint(isSelected ? m_selectedButtonColor : m_notSelectedButtonColor);
    m_reasonButtons[index]->FindChild("Tick")->SetActive(isSelected);
}

bool ReportPlayerPopup::IsValidReason() const {
    return !m_commentInput->Text().empty() && std::ranges::count(m_isSelected, true) > 0;
}

void ReportPlayerPopup::Submit() {
    if (m_isSending) return;
    if (!IsValidReason()) {
        PopupHost::Show<ReportPlayerReasonNeededPopup>();
        return;
    }
    if (!m_playerSafetyManager->IsReportAllowed(m_tag)) return ShowAlreadyReported();

    std::vector<ReportPlayerRequest::Reason> reasons;
    for (std::size_t i = 0; i < m_isSelected.size(); ++i)
        if (m_isSelected[i]) reasons.push_back(static_cast<ReportPlayerRequest::Reason>(i));
    m_isSending = true;
    auto onAnswer = [self = Ref<ReportPlayerPopup>(this), spinner = PopupHost::Show<ui::SpinnerPopup>()](bool success) {
        if (spinner) spinner->CloseImmediate();
        if (self) self->OnReportActionCompleted(success);
    };
    m_playerSafetyManager->ReportPlayer(m_name, m_tag, reasons, m_commentInput->Text(), m_teamId, onAnswer);
}

void ReportPlayerPopup::ShowAlreadyReported() {
    int64_t untilMidnight = DAY - data::DateTime::Now().ticks / (data::DateTime::TICKS_A_SECOND / SECOND) % DAY;
    auto message = PopupHost::Show<ui::MessagePopup>(m_alreadyReportedTitle, m_alreadyReportedContent)->Message();
    message->SetArgument("Cooldown", Localizer::GetLocalizedTimeSpan(InSeconds(untilMidnight)));
}

void ReportPlayerPopup::OnReportActionCompleted(bool success) {
    Close();
    if (success)
        PopupHost::Show<ui::MessagePopup>(m_reportSuccessTitle, m_reportSuccessContent);
    else
        PopupHost::Show<ui::TroubleMessagePopup>(m_reportFailedTitle, m_reportFailedContent);
}

COMPONENT(PlayerBannedPopup);
COMPONENT(PlayerBanPopup);
COMPONENT(ReportPlayerReasonNeededPopup);
COMPONENT(ReportPlayerPopup);

}  // namespace game::safety
