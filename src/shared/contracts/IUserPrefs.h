// What every feature keeps for the current player on this device: counters, flags, times, documents.
//   Inject<IUserPrefs> m_prefs;   int shown = m_prefs->GetInt("PassInfoShown");   m_prefs->SetInt("PassInfoShown", 1);
#pragma once
#include <optional>
#include <string>

#include "engine/core/Delegate.h"

namespace game::signals {
template <class... A> class IObservableFromEvent;
}

namespace game::contracts {

class IUserPrefs {
public:
    virtual ~IUserPrefs() = default;
    virtual bool IsInit() const = 0;
    virtual Actions<>& OnInit() = 0;        // Fires once the player and the version are known.
    virtual Actions<>& OnBeforeSave() = 0;  // This is the last moment to write state before a save.
    virtual Ref<signals::IObservableFromEvent<>> OnBeforeResetObservable() = 0;
    virtual std::string GetUserId() const = 0;

    // A missing value, and one that does not convert, reads as the default.
    virtual std::string GetString(const std::string& key, const std::string& defaultValue = "") = 0;
    virtual bool HasString(const std::string& key) = 0;  // It is true for a value of any type.
    virtual void SetString(const std::string& key, const std::optional<std::string>& value) = 0;
    virtual int GetInt(const std::string& key, int defaultValue = 0) = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual int64_t GetLong(const std::string& key, int64_t defaultValue = 0) = 0;
    virtual void SetLong(const std::string& key, int64_t value) = 0;
    virtual void SetFloat(const std::string& key, float value) = 0;
    virtual float GetFloat(const std::string& key, float defaultValue = 0) = 0;
    virtual void SetBool(const std::string& key, bool value) = 0;
    virtual bool GetBool(const std::string& key, bool defaultValue = false) = 0;
    virtual void DeleteKey(const std::string& key) = 0;

    // Saves now. Otherwise changes are saved within about half a minute, on pause and on quit.
    virtual void Save() = 0;
};

class IUserAccount {
public:
    // This preference is set while a new account has taken over a save whose contents the server does not know yet.
    static constexpr const char* ADOPTED_KEY = "AdoptedByNewAccount";

    virtual ~IUserAccount() = default;
    virtual std::string CurrentUserId() const = 0;
    // Returns the folder of that player's files.
    virtual std::string GetUserDataPath(const std::string& userId) const = 0;
};

}  // namespace game::contracts
