// Services around the game: crash reports, learning, the operations sent to the server, notifications, accessibility.
#pragma once
#include <string>

#include "engine/core/Delegate.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "foundation/records/enums/ServerEnums.h"

namespace game::contracts {

class ICrashlyticsPlayerHistory {  // Records the player's last actions for crash reports.
public:
    virtual ~ICrashlyticsPlayerHistory() = default;
    virtual void RecordAction(const std::string& category, const std::string& name) = 0;
    virtual void RecordAnalyticsEvent(const std::string& eventName) = 0;
};

class IMachineLearning {
public:
    virtual ~IMachineLearning() = default;
    virtual void SendLevelStartImpression(int level, records::LevelContentType contentType) = 0;
};

class IClientOperationManager {
public:
    virtual ~IClientOperationManager() = default;
    virtual float TimeSinceLastSync() = 0;  // In seconds.
    virtual records::SyncStatus LastSyncStatus() = 0;
    virtual bool IsSending() = 0;
    virtual int64_t JoinTeamBanExpiryTime() = 0;  // Milliseconds since 1970, UTC.
};

class IGameNotificationsManager {
public:
    virtual ~IGameNotificationsManager() = default;
    virtual bool NotificationsAllowed() = 0;
    virtual bool NeedsPermissionAsking() = 0;
    virtual void CommitPermissionAskedTimestamp() = 0;
    virtual void ShowNotificationsPermissionPopup(Action<bool> onAnswer) = 0;
    virtual void SetNotificationsPermission(bool enabled, Action<> callback) = 0;
};

class IAccessibilityManager {
public:
    virtual ~IAccessibilityManager() = default;
    virtual bool ColorBlindnessEnabled() = 0;
};

class IServicePaymentActProvider {  // Implements a law on paid services that some countries have.
public:
    virtual ~IServicePaymentActProvider() = default;
    virtual bool IsServicePaymentActEnabled() = 0;
    virtual void ShowCoinBalancePopup(const std::string& triggerPlace) = 0;
};

class ISeamlessSurveyController {
public:
    virtual ~ISeamlessSurveyController() = default;
    // Returns whether a survey was shown.
    virtual bool TryToShowSurveyForPlacement(records::SurveyPlacement placement) = 0;
};

}  // namespace game::contracts
