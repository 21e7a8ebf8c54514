// Services that tests look into: what analytics were told, and preferences in memory.
#pragma once
#include "Support.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game {

struct RecordingAnalytics : Object, contracts::IAnalyticsManager {
    std::vector<std::string> events;  // "name key=value key=value"

    void SendAnalyticsEvent(const std::string& eventName, const contracts::Parameters& parameters) override {
        events.push_back(eventName);
        for (auto& [key, value] : parameters) events.back() += ' ' + key + '=' + value;
    }

    void SendItemUseAnalytics(const contracts::ItemUseAnalyticsData& data) override { events.push_back(data.ItemID); }

    std::string GetLastLoadedLevelPath() override { return ""; }

    void SetLastLoadedLevelPath(const std::string&) override {}

    std::optional<contracts::CurrentLevelInfo> GetCachedCurrentLevelInfo() override { return {}; }
};

struct MemoryPrefs : Object, contracts::IUserPrefs {
    std::map<std::string, std::string> values;
    Actions<> onInit, onBeforeSave;

    bool IsInit() const override { return true; }

    Actions<>& OnInit() override { return onInit; }

    Actions<>& OnBeforeSave() override { return onBeforeSave; }

    Ref<signals::IObservableFromEvent<>> OnBeforeResetObservable() override { return nullptr; }

    std::string GetUserId() const override { return "player"; }

    std::string GetString(const std::string& key, const std::string& otherwise) override {
        return HasString(key) ? values[key] : otherwise;
    }

    bool HasString(const std::string& key) override { return values.count(key) > 0; }

    void SetString(const std::string& key, const std::optional<std::string>& v) override {
        values[key] = v.value_or("");
    }

    int64_t GetLong(const std::string& key, int64_t otherwise) override {
        return HasString(key) ? std::stoll(values[key]) : otherwise;
    }

    void SetLong(const std::string& key, int64_t value) override { values[key] = std::to_string(value); }

    int GetInt(const std::string& key, int otherwise) override { return static_cast<int>(GetLong(key, otherwise)); }

    void SetInt(const std::string& key, int value) override { SetLong(key, value); }

    float GetFloat(const std::string& key, float otherwise) override {
        return HasString(key) ? std::stof(values[key]) : otherwise;
    }

    void SetFloat(const std::string& key, float value) override { values[key] = std::to_string(value); }

    bool GetBool(const std::string& key, bool otherwise) override { return GetLong(key, otherwise) != 0; }

    void SetBool(const std::string& key, bool value) override { SetLong(key, value); }

    void DeleteKey(const std::string& key) override { values.erase(key); }

    void Save() override {}
};

}  // namespace game
