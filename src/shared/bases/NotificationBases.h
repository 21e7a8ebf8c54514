// What reaches the game from outside: links that open it, messages of the device, and the support desk.
#pragma once
#include "framework/data/Values.h"
#include "framework/runtime/Initializable.h"

namespace game::bases {

class DeeplinkManagerBase : public Object, public runtime::IInitializableWithInit {
public:
    // Facts about the player that a link may ask for.
    virtual void AddCustomCriteria(Json& fields) = 0;
    virtual Task<> HandleDeferredDeeplinkAsync() = 0;  // This link has led to the installation.
};

class PushNotificationsManagerBase : public Object, public runtime::IInitializableWithInit {
public:
    virtual void Register(bool enabled) = 0;
};

class HelpshiftManagerBase : public Object, public runtime::IInitializableWithInit {  // It opens the support desk.
public:
    virtual void ShowFAQs() = 0;
    virtual void ShowFAQSection(const std::string& sectionId) = 0;
    virtual void RegisterPushToken(const std::string& token) = 0;
    virtual void HandlePushNotification(const data::Values& pushNotificationData) = 0;
};

}  // namespace game::bases
