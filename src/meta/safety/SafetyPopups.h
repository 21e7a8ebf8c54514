// The popups of a ban, and the form that reports another player.
#pragma once
#include <array>

#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::safety {

class PlayerSafetyManager;

class PlayerBannedPopup : public ui::Popup {  // Shows a sanction with its reason and the time that is left.
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnFrame() override;

    void Setup(const std::string& reason, int64_t endTime);  // Milliseconds since 1970, or 0 for no end.
    int64_t GetBanLeftSeconds() const;
    bool CanOpenSupport();
    void ContactSupport();
    void Close() override;  // Quits the game unless the ban is over.

    void BackButtonPress() override {}

private:
    Ref<ui::LocalizedRichText> m_title, m_playerBannedPopupContent;
    Ref<Entity> m_supportButton;
    std::string m_bannedTitleKey, m_bannedForDurationKey, m_permanentBanKey;
    int64_t m_endTime = 0, m_shownSeconds = -1;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

class PlayerBanPopup : public ui::Popup {  // Holds the start-up of a player whom the game server has banned.
public:
    static constexpr const char* DefaultMessage =
        "We have detected activity in your game which breaches our Terms of Service and your access has been blocked. "
        "Please use the button below to contact support.";

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OpenCustomerSupport();

    void BackButtonPress() override {}

private:
    Ref<RichText> m_popupMessage;
    std::string m_supportUrl;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

class ReportPlayerReasonNeededPopup : public ui::Popup {};

class ReportPlayerPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Setup(const std::string& name, const std::string& tag, const std::string& teamId);

    void SelectReason(int reason);  // Toggles the reason of that number.
    bool IsValidReason() const;
    void Submit();

private:
    void OnReportActionCompleted(bool success);
    void ShowAlreadyReported();

    Ref<ui::LocalizedRichText> m_notificationText;
    Ref<InputField> m_commentInput;
    std::vector<Ref<Entity>> m_reasonButtons;  // In the order of the reasons.
    Color m_notSelectedButtonColor, m_selectedButtonColor;
    std::string m_reportSuccessTitle, m_reportSuccessContent, m_reportFailedTitle, m_reportFailedContent;
    std::string m_alreadyReportedTitle, m_alreadyReportedContent;

    std::array<bool, 4> m_isSelected{};
    std::string m_name, m_tag, m_teamId;
    bool m_isSending = false;
    Inject<PlayerSafetyManager> m_playerSafetyManager;
};

}  // namespace game::safety
