// The tabs about levels and speed.
#include <fmt/format.h>

#include "core/level/root/TevikLevel.h"
#include "devtools/cheats/level/DebugLevelInfo.h"
#include "devtools/cheats/level/InGameCheatPopup.h"
#include "devtools/cheats/menu/BaseCheatTab.h"
#include "devtools/cheats/menu/CheatPopups.h"
#include "devtools/cheats/menu/CheatWidgets.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/net/Network.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/rewards/RewardManager.h"
#include "platform/recommendation/MachineLearning.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/difficulty/LegacyDynamicDifficultyManager.h"
#include "shared/prefs/UserPreferences.h"
#include "shared/services/DevicePerformanceManager.h"
#include "shared/services/PerformanceLiveMonitor.h"
#include "shared/ui/popups/GenericPlayPopup.h"

namespace game::devtools {

using namespace contracts;

static void PlayLevel() {
    ui::PopupHost::CloseAll(/*closeImmediately=*/true, /*clearOnClose=*/true);
    Signals::Send<LoadCoreLevelEvent>();
}

class CoreCheatTab : public BaseCheatTab {
public:
    bool IsInLevel() const { return bool(m_tevikLevel); }

    void CreateWidgets() override {
        m_tevikLevel = Scenes::Find<level::TevikLevel>();
        m_coreLevelInfoLabel = AddWideInfoLabel("Collecting info...", 2, 3);
        UpdateCoreLevelInfoLabel();
        AddButton("Dynamic difficulty", [this] { PrintDynamicDifficultyInfo(); });
        AddButton("Level info", [this] { UpdateCoreLevelInfoLabel(); });
        AddToggleButton("Show progress", DebugLevelInfo::DEBUG_LEVEL_PROGRESS_INFO_ENABLED, false, [](bool) {
            if (auto overlay = Scenes::Find<DebugLevelInfo>()) overlay->UpdateLevelProgressText();
        });
        using ui::GenericPlayPopup;
        AddToggle("All as reward levels", GenericPlayPopup::CheatShowRewardLevelSkin(),
                  [](bool isOn) { GenericPlayPopup::SetCheatShowRewardLevelSkin(isOn); });
        if (!IsInLevel()) return;
        AddButton("Make boosters", [] { CheatPopup::CloseAndRun([] { ui::PopupHost::Show<InGameCheatPopup>(); }); });
        AddButton("Win level", [level = m_tevikLevel] {
            CheatPopup::CloseAndRun([level] {
                if (level) level->LevelCompleted(/*debug=*/true);
            });
        });
    }

    void UpdateCoreLevelInfoLabel() {
        if (m_coreLevelInfoLabel) m_coreLevelInfoLabel->SetText(GetInfoLabelContent());
    }

    void PrintDynamicDifficultyInfo() {
        if (m_coreLevelInfoLabel) m_coreLevelInfoLabel->SetText(m_legacyDifficulty->GetDebugInfo());
    }

    void AddToggleButton(const std::string& name, const std::string& userPrefsKey, bool defaultValue,
                         Action<bool> action) {
        AddToggle(name, m_userPrefs->GetBool(userPrefsKey, defaultValue), [=, this](bool isOn) {
            m_userPrefs->SetBool(userPrefsKey, isOn);
            if (action) action(isOn);
        });
    }

private:
    std::string GetInfoLabelContent() {
        std::string text;
        int number = m_coreManager->LastLoadedLevelNumber();
        auto path = m_analytics->GetLastLoadedLevelPath();
        if (IsInLevel())
            text += fmt::format("Current Level Type: {}\nCurrent Level Number: {}\nCurrent Level Loaded: {}\n",
                                ToString(m_coreManager->CurrentLevelType()), number, path);
        else
            text += fmt::format("Last Level Number: {}\nLast Level Played: {}\n", number, path);
        if (int moves = m_coreManager->TotalDynamicMoves().value_or(0); moves != 0)
            text += fmt::format("Dynamic Moves Added: {}\n", moves);
        text += fmt::format("Level Content Source: {}\nLevel Tag: {}\nCurrent Difficulty: {}\n",
                            ToString(m_levels->CurrentLevelContentType()), m_coreManager->GetCurrentLevelTagDebug(),
                            m_coreManager->CurrentDifficulty().value_or(-1));
        return text;
    }

    Ref<level::TevikLevel> m_tevikLevel;
    Ref<RichText> m_coreLevelInfoLabel;
    Inject<ICoreManager> m_coreManager;
    Inject<ILevelLibrary> m_levels;
    Inject<IAnalyticsManager> m_analytics;
    Inject<difficulty::LegacyDynamicDifficultyManager> m_legacyDifficulty;
};

COMPONENT(CoreCheatTab);

class MetaCheatTab : public BaseCheatTab {
public:
    void CreateWidgets() override {
        m_infoLabel = AddWideInfoLabel("Collecting info...", 2, 3);
        UpdateCoreLevelInfoLabel();
        AddLabeledNumberInputField("Next level", m_coreProgress->CurrentLevelNumber(), 1,
                                   static_cast<float>(m_levels->TotalLevelCount()),
                                   [this](int level) { m_progression->SetCurrentLevelIndex(level); });
        AddLabeledNumberInputField("Player level", m_coreProgress->PlayerLevel(), 1, 999,
                                   [this](int level) { m_progression->SetPlayerLevel(level); });
        AddLabeledNumberInputField("XP", m_coreProgress->PlayerXp(), 0, 99'999,
                                   [this](int xp) { m_progression->SetXp(xp); });
        ChangeLine();
        AddButton("Level back", [this] { m_progression->DecreaseCurrentLevelIndex(); });
        AddButton("Level on", [this] { m_progression->IncreaseCurrentLevelIndex(); });
        AddButton("Play level", [] { CheatPopup::CloseAndRun(&PlayLevel); });
        AddButton("Refresh", [this] { UpdateCoreLevelInfoLabel(); });
    }

    void UpdateCoreLevelInfoLabel() {
        if (std::exchange(m_isCollecting, true)) return;
        m_infoLabel->SetText("Updating info...");
        ShowInfoAsync().Forget();
    }

private:
    Task<> ShowInfoAsync() {
        auto self = Ref(this);
        auto text = GetInfoLabelContent();
        co_await Settled(text);
        if (!self) co_return;
        m_isCollecting = false;
        if (m_infoLabel) m_infoLabel->SetText(text.Result());
    }

    Task<std::string> GetInfoLabelContent() {
        std::string text = fmt::format("Current Saga Level Number: {}\nLocally available Levels: {}\n",
                                       m_coreProgress->CurrentLevelNumber(), m_levels->TotalLevelCount());
        if (m_osprinServices->IsLoggedIn() && m_osprinServices->InternetReachability() != Reachability::None)
            text +=
                fmt::format("Remotely available Levels: {}\n",
                            co_await m_levels->TotalAvailableLevelCountAsync(records::LevelContentType::OsprinAssets));
        auto recommendation = m_machineLearning->GetCurrentRuleRecommendationId();
        text += fmt::format("Saga Reward Progress: {}\nPlayer Level: {}\nPlayer Xp: {}\nML Recommendation Id: {}\n",
                            m_rewardManager->CurrentSagaRewardProgress(), m_coreProgress->PlayerLevel(),
                            m_coreProgress->PlayerXp(), recommendation.empty() ? "NONE" : recommendation);
        co_return text;
    }

    Ref<RichText> m_infoLabel;
    bool m_isCollecting = false;
    Inject<ILevelLibrary> m_levels;
    Inject<ICoreProgress> m_coreProgress;
    Inject<rewards::RewardManager> m_rewardManager;
    Inject<recommendation::MachineLearning> m_machineLearning;
    Inject<IOsprinServices> m_osprinServices;
    Inject<IPlayerProgressionCheats> m_progression;
};

COMPONENT(MetaCheatTab);

class PerformanceCheatTab : public BaseCheatTab {
public:
    void CreateWidgets() override {
        static const std::string KEY = services::PerformanceLiveMonitor::KeyLowFramesTrackingEnabled;
        AddWideInfoLabel(m_devicePerformance->GetDeviceInfoString(), 2, 4);
        ChangeLine(-1);
        AddToggle("Show FPS", DeviceSettings::GetInt(KEY) == 1, [](bool isOn) {
            DeviceSettings::SetInt(KEY, isOn ? 1 : 0);
            DeviceSettings::Save();
        });
        AddButton("Show Performance Stats", [this] {
            auto popup = ui::PopupHost::Show<LevelsPerformancePopup>();
            popup->OverrideSorting("Debug", 1);
            popup->Setup(m_dataStorage->SessionLevelStats());
        });
    }

private:
    Inject<services::PerformanceDataStorage> m_dataStorage;
    Inject<services::DevicePerformanceManager> m_devicePerformance;
};

COMPONENT(PerformanceCheatTab);

class LevelMechanicsCheatTab : public BaseCheatTab {  // Jumps to the level that introduces an element.
public:
    static constexpr const char* LevelMechanicsFileName = "cheats/LevelMechanicIntroLevels.txt";

    void CreateWidgets() override {
        SetupButtonGridAndSearchBar(1, Vec2{700, 100});
        auto levels = Content::Read(LevelMechanicsFileName).value_or("");
        for (auto line : Split(levels, '\n')) TryAddButton(line);
    }

private:
    void TryAddButton(std::string_view line) {
        auto fields = Split(line, ',');
        auto level = fields.size() < 3 ? std::nullopt : data::StringUtils::ParseInt(fields[0]);
        if (!level) return;
        AddButton(fmt::format("{}: {}", *level, fields[1]), [this, level = *level] {
            m_progression->SetCurrentLevelIndex(level);
            CheatPopup::CloseAndRun(&PlayLevel);
        });
    }

    Inject<IPlayerProgressionCheats> m_progression;
};

COMPONENT(LevelMechanicsCheatTab);

}  // namespace game::devtools
