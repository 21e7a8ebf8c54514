// The game server is never reached; the device's own clock holds, and nothing asks the player for permission.
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IPlatformServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Platform : public Object,
                 public IClientOperationManager,
                 public IGameNotificationsManager,
                 public IServicePaymentActProvider,
                 public ISeamlessSurveyController {
public:
    float TimeSinceLastSync() override { return 0; }

    records::SyncStatus LastSyncStatus() override { return records::SyncStatus::Failed; }

    bool IsSending() override { return false; }

    int64_t JoinTeamBanExpiryTime() override { return 0; }

    bool NotificationsAllowed() override { return false; }

    bool NeedsPermissionAsking() override { return false; }

    void CommitPermissionAskedTimestamp() override {}

    void ShowNotificationsPermissionPopup(Action<bool> onAnswer) override {
        if (onAnswer) onAnswer(false);
    }

    void SetNotificationsPermission(bool, Action<> callback) override {
        if (callback) callback();
    }

    bool IsServicePaymentActEnabled() override { return false; }

    void ShowCoinBalancePopup(const std::string&) override {}

    bool TryToShowSurveyForPlacement(records::SurveyPlacement) override { return false; }
};

void InstallPlatform(Container& c) {
    c.Single<bases::TrustedTimeProvider, ITrustedTimeProvider>();
    c.Single<Platform, IClientOperationManager, IGameNotificationsManager, IServicePaymentActProvider,
             ISeamlessSurveyController>();
}

STAND_IN(InstallPlatform);

}  // namespace
}  // namespace game::standins
