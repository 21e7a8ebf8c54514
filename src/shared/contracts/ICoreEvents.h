// The contracts of the live events that need to know how a level ended.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::events {
// A declaration is enough here, because the states are only named inside Ref. Code that reads
// their fields must include the full definitions.
struct CoreEventState;
struct PhotoshootEventState;
}  // namespace game::events

namespace game::contracts {

class IKiteFestivalCoreEvent {
public:
    virtual ~IKiteFestivalCoreEvent() = default;
    // Takes no event id, unlike SubmitScore, so the implementation itself must know which event is
    // meant.
    virtual int RewardLevel() = 0;
    virtual bool LossAversionCanBeShown() = 0;
    virtual void SubmitScore(const std::string& eventId) = 0;
    virtual void SetTutorialShown() = 0;
    virtual Ref<events::CoreEventState> GetEventState(const std::string& eventId) = 0;
    virtual void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) = 0;
};

class IWagerCoreEvent {
public:
    virtual ~IWagerCoreEvent() = default;
    virtual void SubmitScore(const std::string& eventId) = 0;
    virtual void KeepGoing(const std::string& eventId) = 0;
    virtual int GetCurrentPlayerLeaderboardScore(const Ref<IEvent>& eventReference) = 0;
    // The list is only lent for the call. An implementation that needs it later must keep a copy.
    virtual void SetWagerEventLevelScore(const std::vector<Ref<records::TokenInfo>>& tokens) = 0;
    virtual bool NeedsLossAversionAnimation() = 0;
    virtual Ref<events::CoreEventState> GetEventState(const std::string& eventId) = 0;
};

class IPhotoshootCoreEvent {
public:
    virtual ~IPhotoshootCoreEvent() = default;
    virtual bool LossAversionCanBeShown() = 0;
    // The data is passed as a mutable reference, so the implementation may change what the caller
    // goes on to use.
    virtual void OnLevelFailed(LevelFailed& data) = 0;
    virtual Ref<events::PhotoshootEventState> GetPhotoshootEventState(const std::string& eventId) = 0;
    virtual void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) = 0;
};

class IMilestoneCoreEvent {
public:
    virtual ~IMilestoneCoreEvent() = default;
    // The kite festival and wager contracts declare this same signature, so a class that
    // implements several of them answers for all with one override.
    virtual Ref<events::CoreEventState> GetEventState(const std::string& eventId) = 0;
};

class IFlowerCoopCoreEvent {
public:
    virtual ~IFlowerCoopCoreEvent() = default;
    virtual void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) = 0;
};

}  // namespace game::contracts
