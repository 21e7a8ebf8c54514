#include "shared/prefs/PlayerPrefs.h"

#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/StringUtils.h"

namespace game::prefs {

using data::JsonHelper, data::StringUtils;

std::string EnginePlayerPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    return DeviceSettings::GetText(key, defaultValue);
}

void EnginePlayerPrefs::SetString(const std::string& key, const std::string& value) {
    DeviceSettings::SetText(key, value);
}

void EnginePlayerPrefs::SetInt(const std::string& key, int value) { DeviceSettings::SetInt(key, value); }

int EnginePlayerPrefs::GetInt(const std::string& key, int defaultValue) {
    return DeviceSettings::GetInt(key, defaultValue);
}

bool EnginePlayerPrefs::Save() {
    auto saved = DeviceSettings::SaveNow();
    if (!saved) LogError(saved.message);
    return bool(saved);
}

bool EnginePlayerPrefs::HasKey(const std::string& key) { return DeviceSettings::Has(key); }

void EnginePlayerPrefs::DeleteKey(const std::string& key) { DeviceSettings::Delete(key); }

void EnginePlayerPrefs::DeleteAll() { DeviceSettings::DeleteAll(); }

LocalPlayerPrefs::LocalPlayerPrefs(const std::string& folder) : m_saveFilename(folder + "/playerPrefs.json") {
    auto file = Files::Read(m_saveFilename);
    if (!file) return;
    try {
        m_values = JsonHelper::Deserialize<decltype(m_values)>(file.text);
    } catch (const Error&) { Files::PutAside(m_saveFilename); }
}

std::string LocalPlayerPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    return m_values.Get(key, defaultValue);
}

void LocalPlayerPrefs::SetString(const std::string& key, const std::string& value) {
    m_values.Set(key, value);
    Save();
}

void LocalPlayerPrefs::SetInt(const std::string& key, int value) { SetString(key, std::to_string(value)); }

int LocalPlayerPrefs::GetInt(const std::string& key, int defaultValue) {
    return StringUtils::ParseInt(GetString(key)).value_or(defaultValue);
}

bool LocalPlayerPrefs::Save() {
    auto saved = Files::WriteDurably(m_saveFilename, JsonHelper::Serialize(m_values));
    if (!saved) LogError("Failed to write local userprefs to " + m_saveFilename + " " + saved.message);
    return bool(saved);
}

bool LocalPlayerPrefs::HasKey(const std::string& key) { return m_values.Contains(key); }

void LocalPlayerPrefs::DeleteKey(const std::string& key) {
    m_values.Remove(key);
    Save();
}

void LocalPlayerPrefs::DeleteAll() {
    m_values.Clear();
    Save();
}

}  // namespace game::prefs
