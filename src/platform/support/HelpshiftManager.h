// HelpshiftManager logs the player in to the support desk, opens its help pages and passes push messages to it.
#pragma once
#include "engine/core/Container.h"
#include "platform/support/ISupportDesk.h"
#include "shared/Forward.h"
#include "shared/bases/NotificationBases.h"

namespace game::support {

// Turns the support desk's events into signals of the game.
class HelpshiftEventsListener : public Object, public ISupportDeskListener {
public:
    void HandleHelpshiftEvent(const std::string& eventName, const Json& eventData) override;
    void AuthenticationFailedForUser(const std::string& reason) override;
};

class HelpshiftManager : public bases::HelpshiftManagerBase {
public:
    bool IsInit() const override { return m_isInit; }

    void Init() override;

    void BeforeReset() override {}

    void Reset() override;

    void ShowFAQs() override { ShowFAQSection(""); }

    // On a device without a support desk, a message says so.
    void ShowFAQSection(const std::string& sectionId) override;
    void RegisterPushToken(const std::string& token) override;
    void HandlePushNotification(const data::Values& pushNotificationData) override;

private:
    void InitializeHelpshift();
    void OnRequestUnreadMessageCount();
    bool CheckInstalled() const;  // Logs an error if it is not.
    Json FaqConfiguration() const;

    Inject<ISupportDesk> m_support;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<contracts::IUserPrefs> m_userPrefs;
    bool m_isInit = false, m_isInstalled = false;
};

}  // namespace game::support
