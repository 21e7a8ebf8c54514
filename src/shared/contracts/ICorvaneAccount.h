// The maker's own web account: its sign-in window, its profile window and its way into the loyalty club.
#pragma once
#include <string>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game::osprin {
class Session;
struct IdentitySessionParameters;
}  // namespace game::osprin

namespace game::contracts {

ENUM(StartingScreen, Main, Registration, Login)

struct CorvaneAccountResult {
    ENUM_MEMBER(ResultCode, Success, NetworkError, TokenExpired, Dismissed, UnknownError, Exception)
    ResultCode Code = ResultCode::Dismissed;
    std::string Message;  // After a successful sign-in it holds the access token.
    std::exception_ptr Exception{};

    bool IsSuccessful() const { return !Exception && Code == ResultCode::Success; }
};

class ICorvaneAccount {
public:
    virtual ~ICorvaneAccount() = default;
    virtual Task<CorvaneAccountResult> ShowAuthenticationViewAsync(Ref<osprin::Session> session,
                                                                   StartingScreen startingScreen, std::string locale,
                                                                   CancelToken ct = {}) = 0;
    virtual Task<CorvaneAccountResult> ShowProfileAsync(const osprin::IdentitySessionParameters& parameters,
                                                        std::string locale, CancelToken ct = {}) = 0;
    virtual void ClearAccountTokens() = 0;
    virtual void EnableLogging(bool logMessages) = 0;
};

// Makes web addresses that carry the player's sign-in.
class ICorvaneAccountRedirects {
public:
    virtual ~ICorvaneAccountRedirects() = default;
    virtual bool IsRedirectionWithLoginSupported(const std::string& uri) = 0;
    virtual Task<std::string> GenerateRedirectionUrlWithLoginAsync(Ref<osprin::Session> session,
                                                                   std::string targetUrl) = 0;
};

}  // namespace game::contracts
