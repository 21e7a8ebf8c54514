// The settings of a device as services see them: those of the engine, or a file for one of a developer's test players.
#pragma once
#include "engine/core/OrderedMap.h"
#include "shared/contracts/IPlayerManager.h"

namespace game::prefs {

class EnginePlayerPrefs : public Object, public contracts::IPlayerPrefs {
public:
    std::string GetString(const std::string& key, const std::string& defaultValue = "") override;
    void SetString(const std::string& key, const std::string& value) override;
    void SetInt(const std::string& key, int value) override;
    int GetInt(const std::string& key, int defaultValue = 0) override;
    bool Save() override;
    bool HasKey(const std::string& key) override;
    void DeleteKey(const std::string& key) override;
    void DeleteAll() override;
};

class LocalPlayerPrefs : public Object, public contracts::IPlayerPrefs {  // It is saved after each change.
public:
    explicit LocalPlayerPrefs(const std::string& folder);

    explicit LocalPlayerPrefs(contracts::IPlayerManager& manager) : LocalPlayerPrefs(manager.GetPlayerDataPath()) {}

    std::string GetString(const std::string& key, const std::string& defaultValue = "") override;
    void SetString(const std::string& key, const std::string& value) override;
    void SetInt(const std::string& key, int value) override;
    int GetInt(const std::string& key, int defaultValue = 0) override;
    bool Save() override;
    bool HasKey(const std::string& key) override;
    void DeleteKey(const std::string& key) override;
    void DeleteAll() override;

private:
    OrderedMap<std::string, std::string> m_values;
    std::string m_saveFilename;
};

}  // namespace game::prefs
