// The phone's libraries for signing in with Facebook, Google Play Games and Apple. All call back on the main thread.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "engine/core/Json.h"

namespace game::social {

class IFacebookClient {
public:
    struct GraphResult {
        std::string Error;  // It is empty after a success.
        Json Body;
    };

    virtual ~IFacebookClient() = default;
    virtual bool IsAvailable() = 0;
    virtual bool IsInitialized() = 0;
    // onGameShown gets false while the library's own screens cover the game.
    virtual void Init(Action<> onInitialized, Action<bool> onGameShown) = 0;
    virtual void ActivateApp() = 0;
    virtual void SetDataProcessingOptions(const std::vector<std::string>& options) = 0;

    virtual bool IsLoggedIn() = 0;
    virtual void LogInWithReadPermissions(const std::vector<std::string>& permissions, Action<> onResult) = 0;
    virtual void LogOut() = 0;
    virtual std::string UserId() = 0;
    virtual std::string AccessToken() = 0;
    virtual void GraphGet(const std::string& path, Action<const GraphResult&> onResult) = 0;
};

class IGooglePlaySignIn {
public:
    virtual ~IGooglePlaySignIn() = default;
    virtual bool IsAvailable() = 0;
    virtual void AuthenticateSilently(Action<bool> onResult) = 0;
    virtual void AuthenticateManually(Action<bool> onResult) = 0;
    virtual std::string UserId() = 0;
    virtual std::string WebClientId() = 0;
    // The authorisation code is empty after a failure.
    virtual void RequestServerSideAccess(bool forceRefreshToken, Action<std::string> onAuthCode) = 0;
};

class ISignInWithApple {
public:
    struct CallbackArgs {
        std::string CredentialState, UserId, IdentityToken, AuthorizationCode, Error;
    };

    virtual ~ISignInWithApple() = default;
    virtual bool IsAvailable() = 0;
    virtual void Login(Action<const CallbackArgs&> onResult) = 0;
};

}  // namespace game::social
