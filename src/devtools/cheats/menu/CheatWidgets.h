// Widgets of the developers' menu that do more than one thing.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::events {
class EventManager;
}  // namespace game::events

namespace game::records {
struct LevelPerformanceStats;
class RewardItem;
}  // namespace game::records

namespace game::devtools {

class AddTokensCheatButton : public Component {
public:
    void Describe(Fields& f) override { f("m_tokensCountToAdd", m_tokensCountToAdd)("m_button", m_button); }

    void Initialize(Action<int> onClick);

private:
    int m_tokensCountToAdd = 0;
    Ref<Button> m_button;
};

class ScoreCheatPanel : public Component {  // Collects a number of points, and gives them to one event.
public:
    static constexpr int MULTIPLY_AMOUNT = 10;

    void Describe(Fields& f) override;
    void Initialize(const Ref<contracts::IPlayerStatistics>& playerStatistics,
                    const Ref<events::EventManager>& eventManager);
    void Submit();
    void OnDropDownItemChanged(int itemIndex);  // The index wraps around.
    void OnTokenButtonPressed(int value);
    void OnMultiplyButtonPressed();

private:
    void UpdateTokensTotalText();

    Ref<Button> m_eventsDropdown, m_multiplyTokensButton, m_submitButton;
    Ref<RichText> m_tokensTotalText;
    std::vector<Ref<AddTokensCheatButton>> m_addTokensCheatButtons;
    std::vector<Ref<events::Event>> m_activeEvents;
    int m_tokensToChange = 0, m_selectedIndex = 0;
    Ref<contracts::IPlayerStatistics> m_playerStatistics;
    Ref<events::EventManager> m_eventManager;
};

class LevelsPerformancePopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(const std::vector<records::LevelPerformanceStats>& stats);
    void CopyStats();
    void PrintStats();

private:
    std::string Text() const;

    Ref<Entity> m_rowTemplate, m_contentParent;
    Ref<Button> m_printStatsButton, m_copyStatsButton;
    std::vector<records::LevelPerformanceStats> m_currentStats;
};

class FeatureEligibilityCheatPopup : public ui::Popup {  // Says which features the player's age allows.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Refresh();

private:
    Ref<RichText> m_isEnabledText;
    Ref<Entity> m_container, m_entryTemplate;
};

struct TestData {
    static std::vector<Ref<records::RewardItem>> TestRewardItems();
    static std::vector<Ref<records::RewardItem>> TestRewardItemsRandomized();
};

}  // namespace game::devtools
