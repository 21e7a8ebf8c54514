// The contracts for the popups and bars of live events.
#pragma once
#include <vector>

#include "engine/core/Task.h"
#include "shared/Forward.h"
#include "shared/contracts/ISceneObject.h"
#include "shared/contracts/Parameters.h"

namespace game::events {
enum class BadgePosition : int;
}  // namespace game::events

namespace game::contracts {

class IEventPopupService {
public:
    using Event = const Ref<events::Event>&;
    virtual ~IEventPopupService() = default;
    // onComplete gets true when the popup closes, false when there was none to show.
    virtual void ShowEventPopup(Event ev, Action<bool> onComplete, const Parameters& analytics) = 0;
    virtual Ref<ui::IPopup> ShowJoinPopup(Event ev, Action<bool> onDone, const Parameters& analytics) = 0;
    virtual bool RequiresPopupVisualization(Event ev) = 0;
    virtual bool IsAnyEventPopupOpen() = 0;
    virtual bool RequiresTutorialPopup(Event ev) = 0;
    virtual void ShowTutorialPopup(Event ev, const Ref<Entity>& target, events::BadgePosition position) = 0;
};

class IEventDataProvider {
public:
    virtual ~IEventDataProvider() = default;
    virtual Ref<IEvent> PlimvaleEvent() = 0;  // Returns null while the event does not run.
};

class ILeaguesDataProvider : public virtual IEventDataProvider {
public:
    virtual int GetLeaderboardCurrentPosition() = 0;
    virtual Ref<IEvent> GetEvent(bool includeInactive) = 0;
    virtual bool AvatarFrameEnabled() = 0;
};

class ILeaguesDataContainer {
public:
    virtual ~ILeaguesDataContainer() = default;
    virtual void SetLastSeenRank(int rank) = 0;
    virtual int GetLastSeenRank() = 0;
    virtual void SetTutorialShown(bool shown) = 0;
    virtual int GetHighestRankSeen() = 0;
    virtual void SetHighestRankSeen(int rank) = 0;  // It never lowers the rank.
};

class IPassDoublerService {
public:
    virtual ~IPassDoublerService() = default;
    virtual bool IsDoublerEnabled() = 0;
    virtual bool WasDoublerEnabledAtLevelStart() = 0;
    virtual double GetDoublerTimeLeft() = 0;  // In seconds.
};

class IMilestoneBar : public virtual ISceneObject {
public:
    virtual void UpdateBar(Action<bool> onComplete) = 0;
};

class IStreakMultiplierBar : public virtual ISceneObject {
public:
    virtual void AnimateLossAversion(int winStreak, const std::vector<int>& multipliers) = 0;
};

}  // namespace game::contracts
