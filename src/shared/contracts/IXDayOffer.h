// The offer that gives something every day for some days.
#pragma once
#include "engine/core/Enum.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPowerUps.h"

namespace game::contracts {

ENUM(XDayEventStates, Available, ReadyToClaimTransition, ReadyToClaim, CompleteReadyToClaim, Claimed,
     CompletedRewardsLeft, CompletedNoStreak, CompletedWithStreak, Purchase, None)
ENUM(ClaimedStatus, NotClaimedAnything, ClaimedCoins, AllClaimed, None)

class IXDayOfferDataProvider : public virtual IEventDataProvider, public virtual IPowerUpFreeProvider {
public:
    virtual XDayEventStates GetCurrentEventState() = 0;
    virtual Ref<signals::IObservableFromEvent<XDayEventStates>> CreateStateUpdateObservable() = 0;
};

class IXDayLocalNotificationsScheduler {
public:
    virtual ~IXDayLocalNotificationsScheduler() = default;
    virtual void UpdateLocalNotifications(XDayEventStates state) = 0;
    virtual double GetTimeLeft(const std::string& timeString, ClaimedStatus claimedStatus) = 0;  // In seconds.
};

}  // namespace game::contracts
