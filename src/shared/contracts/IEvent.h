// One live event, as everybody outside the events sees it.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Delegate.h"
#include "foundation/records/Events.h"
#include "shared/Forward.h"

namespace game::contracts {

class IEvent {
public:
    virtual ~IEvent() = default;
    virtual std::string Id() const = 0;
    virtual std::string Configuration() const = 0;  // Names the configuration that holds the event's look and content.
    virtual void SetConfiguration(const std::string& configuration) = 0;
    virtual std::string AssetBundle() const = 0;
    virtual std::string PlayerPrefsName() const = 0;
    virtual int Score() const = 0;
    virtual void SetScore(int score) = 0;
    virtual int MovesLeftMax() const = 0;  // If above 0, moves left at the end of a level count, up to this many.
    virtual int64_t End() const = 0;       // Milliseconds since 1970, UTC.
    virtual void SetEnd(int64_t end) = 0;
    virtual int RequiredPlayerLevel() const = 0;
    virtual int RequiredSagaLevel() const = 0;
    virtual records::EventType EventType() const = 0;
    virtual void SetEventType(records::EventType type) = 0;
    virtual double GetTimeLeft(int64_t serverTime) const = 0;  // In seconds. It is negative after the end.
    virtual void ClearState() = 0;
    virtual const Json& State() const = 0;  // Holds named values, as the server keeps them.
    // Returns the first reward that passes the test for avatars, if there is one.
    virtual std::optional<records::InventoryItemStacked> GetAvatarReward(
        Func<bool, const records::InventoryItemStacked&> isAvatar) const = 0;
    virtual int GetMaxScore() const = 0;
};

}  // namespace game::contracts
