// The phone's messaging adapter, which obtains the device token and receives push messages.
#pragma once
#include <memory>
#include <string>

namespace game::push {

class IPushListener {  // The adapter calls it on a thread of its own.
public:
    virtual ~IPushListener() = default;
    virtual void OnTokenReceived(const std::string& deviceToken, bool isEnabled) = 0;
    virtual void OnRegistrationFailed(const std::string& errorMessage) = 0;
    virtual void OnNotification(const std::string& payload) = 0;
};

class IPushAdapter {
public:
    virtual ~IPushAdapter() = default;
    virtual bool IsAvailable() = 0;  // The other calls are made only if this is true.
    virtual void Initialize(std::shared_ptr<IPushListener> listener) = 0;
    virtual void ProcessActivityExtras() = 0;  // Delivers the message whose tap opened the game.
    virtual void Dispose() = 0;
};

}  // namespace game::push
