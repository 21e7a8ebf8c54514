/*
 * Keeps the player's named texts in memory, with a JSON copy in the preferences. Init loads that
 * copy once and again at each UserSwitchedEvent. SetString and Delete change nothing themselves:
 * they hand an operation to ClientOperationManager, and the ApplyOperation overloads then change
 * the values and save them. SetData takes another path and replaces everything directly. Load and
 * SetData send UserDataUpdated; ApplyOperation does not.
 */
#include "server/state/UserData.h"

#include <charconv>

#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/assets/SmallUtilities.h"
#include "shared/contracts/signals/UserSignals.h"

namespace game::server {

using records::ClientOperationResult;

// The whole trimmed text must be a number that fits the type: " 12 " gives 12, while "12a", "+5",
// an empty text or an overflow gives the other value.
template <class Number> static Number ParseOr(std::string_view text, Number otherwise) {
    text = Trim(text);
    Number value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

void UserData::Init() {
    // The flag is set before Load runs, so a callback of Load that comes back here, for example
    // through Delete, returns at once.
    if (std::exchange(m_isInit, true)) return;
    Signals::Connect<contracts::UserSwitchedEvent>(this, &UserData::Load);
    Load();
}

// The values stay in memory; the next Init connects again and its Load replaces them.
void UserData::Reset() {
    m_isInit = false;
    Signals::Disconnect<contracts::UserSwitchedEvent>(this, &UserData::Load);
}

void UserData::Load() {
    auto stored = assets::UserPrefsExtensions::Deserialize<UserValues>(*m_userPrefs, "UserData", USERDATA_PREFS_KEY);
    // Merge leaves keys that it is not given, so without this the former user's values would
    // survive a switch.
    m_data.clear();
    if (stored) Merge(*stored);
    try {
        m_onDataLoaded();
        Signals::Send<UserDataUpdated>();
    } catch (...) { LogError("Exception while calling user data callbacks: " + Describe(std::current_exception())); }
}

void UserData::Save() { m_userPrefs->SetString(USERDATA_PREFS_KEY, ToJson(m_data)); }

// A key without a value is removed: merging a = "1" and b without a value into b = "2" leaves only
// a.
void UserData::Merge(const UserValues& values) {
    for (auto& [key, value] : values)
        if (value)
            m_data[key] = *value;
        else
            m_data.erase(key);
}

void UserData::SetData(const UserValues& values) {
    m_data.clear();
    Merge(values);
    // Saved before the signal, so the stored copy already agrees with memory when the receivers
    // run.
    Save();
    Signals::Send<UserDataUpdated>();
}

std::optional<std::string> UserData::Find(const std::string& key) const {
    auto found = m_data.find(key);
    return found == m_data.end() ? std::nullopt : std::optional(found->second);
}

std::vector<std::string> UserData::KeysWithPrefix(const std::string& prefix) const {
    std::vector<std::string> keys;
    for (auto& [key, value] : m_data)
        if (key.starts_with(prefix)) keys.push_back(key);
    return keys;
}

void UserData::SetString(const std::string& key, const std::optional<std::string>& value) {
    // Also covers removing a key that is absent: both sides are then empty, and no operation is
    // made.
    if (Find(key) == value) return;
    if (m_clientOperationManager->ApplyOperation(New<UserDataSetOperation>(key, value)) !=
        ClientOperationResult::Succeed)
        LogError("Failed to apply UserDataSetOperation (" + key + " = " + value.value_or("") + ")");
}

void UserData::Delete(const std::string& key) {
    // HasKey can only answer for the stored values once they are loaded.
    Init();
    if (!HasKey(key)) return;
    if (m_clientOperationManager->ApplyOperation(New<UserDataDeleteOperation>(key)) != ClientOperationResult::Succeed)
        LogError("Failed to apply UserDataDeleteOperation (" + key + ")");
}

std::string UserData::GetString(const std::string& key, const std::string& defaultValue) {
    return Find(key).value_or(defaultValue);
}

// A stored "3000000000" does not fit an int and gives the default here, while GetLong reads it.
int UserData::GetInt(const std::string& key, int defaultValue) { return ParseOr(GetString(key), defaultValue); }

// Any stored text but "0" is true, even "false"; the default serves only an absent key.
bool UserData::GetBool(const std::string& key, bool defaultValue) {
    return HasKey(key) ? GetString(key) != "0" : defaultValue;
}

int64_t UserData::GetLong(const std::string& key, int64_t defaultValue) {
    return ParseOr(GetString(key), defaultValue);
}

ClientOperationResult UserData::ApplyOperation(const UserDataSetOperation& operation) {
    // Must come first: without the load, Save would overwrite the stored copy with little more
    // than this operation's values.
    Init();
    Merge(operation.data);
    Save();
    return ClientOperationResult::Succeed;
}

ClientOperationResult UserData::ApplyOperation(const UserDataDeleteOperation& operation) {
    Init();
    // Keys that are absent are passed over, so the operation succeeds for them too.
    for (auto& key : operation.keys) m_data.erase(key);
    Save();
    return ClientOperationResult::Succeed;
}

static void InstallUserData(Container& c) {
    c.Single<UserData, bases::UserDataBase, contracts::IUserData, events::IEventUserPrefsRemote>();
}

INSTALLER("App", InstallUserData);
START_UP(29, events::IEventUserPrefsRemote);

}  // namespace game::server
