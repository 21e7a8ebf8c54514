#include "shared/contracts/signals/MetaSignals.h"

#include <ctime>

#include "engine/core/Game.h"

namespace game::contracts {

std::string NotificationRequestEvent::Text() const {
    auto seconds = static_cast<std::time_t>(DeliveryTime);
    std::tm local{};
    localtime_r(&seconds, &local);
    char time[32];
    std::strftime(time, sizeof time, "%m/%d/%Y %H:%M:%S", &local);
    return "NotificationId: " + NotificationId + "\nDeliveryTime: " + time;
}

}  // namespace game::contracts
