// The signals that reach and leave the attribution analytics.
#pragma once
#include <string>

namespace game::attribution {

struct SingularEventSent {
    std::string EventName;
};

struct SingularAdImpression {
    std::string Placement, AdType, NetworkName, EcpmSource;
    double Ecpm = 0;  // US dollars for a thousand impressions.
};

struct IAPAttemptEvent {};

struct ShopOpenedEvent {};

}  // namespace game::attribution
