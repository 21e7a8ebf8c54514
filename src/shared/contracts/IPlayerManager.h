// The contracts for the device's current player: the data folder, the server environment and the settings.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Enum.h"
#include "engine/core/Ref.h"

namespace game::contracts {

class IPlayerPrefs {  // The device's settings, as texts and numbers.
public:
    virtual ~IPlayerPrefs() = default;
    virtual std::string GetString(const std::string& key, const std::string& defaultValue = "") = 0;
    virtual void SetString(const std::string& key, const std::string& value) = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual int GetInt(const std::string& key, int defaultValue = 0) = 0;
    virtual bool Save() = 0;  // On failure it returns false, logs why, and the disk keeps the old settings.
    virtual bool HasKey(const std::string& key) = 0;
    virtual void DeleteKey(const std::string& key) = 0;
    virtual void DeleteAll() = 0;
};

class IPlayerManager {
public:
    ENUM_MEMBER(Environment, NA, Dev, Stage, Production)

    struct OsprinAppKeys {
        std::string ClientId, ClientSecret;
    };

    virtual ~IPlayerManager() = default;
    virtual Environment GetCurrentEnvironment() = 0;
    virtual std::string GetPlayerDataPath() = 0;
    virtual OsprinAppKeys GetOsprinAppKeys() = 0;
    virtual Ref<IPlayerPrefs> GetPlayerPrefs() = 0;
    virtual bool IsDefaultUser() = 0;
    virtual std::string GetCurrentUser() = 0;  // Returns "" for the default user.
    virtual bool HasRefreshToken() = 0;
    virtual std::optional<std::string> GetRefreshToken() = 0;
    virtual void SetRefreshToken(const std::optional<std::string>& token) = 0;  // A missing or empty token clears it.
};

}  // namespace game::contracts
