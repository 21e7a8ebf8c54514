// The phone's library for help pages and for writing to the support desk.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Ref.h"
#include "framework/data/Values.h"

namespace game::support {

class ISupportDeskListener {
public:
    virtual ~ISupportDeskListener() = default;
    virtual void HandleHelpshiftEvent(const std::string& eventName, const Json& eventData) = 0;
    virtual void AuthenticationFailedForUser(const std::string& reason) = 0;
};

class ISupportDesk {
public:
    virtual ~ISupportDesk() = default;
    virtual bool IsAvailable() = 0;  // The other calls are made only if this is true.
    virtual void Install(const std::string& platformId, const std::string& domain, const Json& configuration) = 0;
    virtual void SetEventsListener(const Ref<ISupportDeskListener>& listener) = 0;
    virtual void Login(const Json& user) = 0;
    virtual void ShowFAQs(const Json& configuration) = 0;
    virtual void ShowFAQSection(const std::string& sectionId, const Json& configuration) = 0;
    virtual void RegisterPushToken(const std::string& token) = 0;
    virtual void HandlePushNotification(const data::Values& data) = 0;
    virtual void RequestUnreadMessageCount(bool fetchFromServer) = 0;
};

}  // namespace game::support
