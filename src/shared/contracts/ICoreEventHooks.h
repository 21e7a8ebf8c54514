// The questions and notifications that a running level has for the live events.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::events {
struct EventStateBase;
}

namespace game::contracts {

class IEventSkin;

class ICoreEventHooks {
public:
    virtual ~ICoreEventHooks() = default;
    virtual Ref<IEventSkin> GetSpecialIEventSkin() = 0;
    // Returns the templates that events spawn into levels.
    virtual std::vector<std::string> GetSpecialCollectiblesGuids() = 0;
    // Returns the birds whose creation counts for an event.
    virtual std::vector<int> GetCountCreatedBoosterTypes() = 0;
    // These return templates, or null if the event has none.
    virtual Ref<Entity> GetBoosterCollectEffect(const Ref<IEvent>& ev) = 0;
    virtual Ref<Entity> GetMatchMadeEffect(const Ref<IEvent>& ev) = 0;
    virtual Ref<Entity> CreateLossAversionAnimation(const Ref<IEvent>& ev, const Ref<Entity>& parent,
                                                    Action<> callback) = 0;
    virtual void LevelFailed() = 0;
    // Returns whether an operation was queued.
    virtual bool SubmitScoreOperation(const Ref<IEvent>& ev, Action<bool> onComplete) = 0;
    virtual void ClaimNimbraHeistReward(const std::string& eventId, int roundIndex, int pathIndex, int nodeIndex) = 0;
    virtual void SendKiteFestivalEventProgressAnalytics(const std::string& eventId) = 0;
    virtual void SendReverOzuzEventProgressAnalytics(const std::string& eventId) = 0;
    virtual void SendReverOzuzLevelFailed(const std::string& eventId, int sagaLevel) = 0;
};

class IEventStateStore {  // Stores the player's state in each event.
public:
    virtual ~IEventStateStore() = default;

    template <class T> Ref<T> GetEventState(const Ref<IEvent>& ev, const std::string& stateKey) {
        return FindEventState(ev, stateKey).template As<T>();
    }

    virtual void SetEventState(const std::string& eventId, const Parameters& state) = 0;
    virtual void AddToEventState(const std::string& eventId, const Json& data, const std::string& key) = 0;

protected:
    virtual Ref<events::EventStateBase> FindEventState(const Ref<IEvent>& ev, const std::string& stateKey) = 0;
};

}  // namespace game::contracts
