#include "devtools/cheats/menu/CheatWidgets.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "foundation/records/Levels.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/ListExt.h"
#include "framework/data/StoredFields.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::devtools {

using sdk::FeatureEligibilityHelper;

// --- Points for events

void AddTokensCheatButton::Initialize(Action<int> onClick) {
    m_button->OnClick().Clear();
    m_button->OnClick().Add([onClick, count = m_tokensCountToAdd] {
        if (onClick) onClick(count);
    });
}

COMPONENT(AddTokensCheatButton);

void ScoreCheatPanel::Describe(Fields& f) {
    STORED(m_eventsDropdown, m_tokensTotalText, m_addTokensCheatButtons, m_multiplyTokensButton, m_submitButton);
}

void ScoreCheatPanel::Initialize(const Ref<contracts::IPlayerStatistics>& playerStatistics,
                                 const Ref<events::EventManager>& eventManager) {
    m_playerStatistics = playerStatistics;
    m_eventManager = eventManager;
    m_activeEvents = eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true);
    for (auto& button : {m_eventsDropdown, m_submitButton, m_multiplyTokensButton}) button->OnClick().Clear();
    m_eventsDropdown->OnClick().Add([this] { OnDropDownItemChanged(m_selectedIndex + 1); });
    m_submitButton->OnClick().Add(this, &ScoreCheatPanel::Submit);
    m_multiplyTokensButton->OnClick().Add(this, &ScoreCheatPanel::OnMultiplyButtonPressed);
    for (auto& button : m_addTokensCheatButtons) button->Initialize({this, &ScoreCheatPanel::OnTokenButtonPressed});
    OnDropDownItemChanged(0);
    UpdateTokensTotalText();
}

void ScoreCheatPanel::Submit() {
    if (m_activeEvents.empty()) return;
    // The record may have been replaced since the panel was filled.
    auto ev = m_eventManager->GetEventById(m_activeEvents[static_cast<std::size_t>(m_selectedIndex)]->Id());
    if (!ev) return;
    m_playerStatistics->IncreaseEventCheatStat(ev->configuration, m_tokensToChange);
    m_eventManager->CheatAddEventScore(ev, m_tokensToChange);
    Signals::Send<server::ClientOperationManager::OperationQueueSuccessEvent>();  // Whoever shows the score reads it.
}

void ScoreCheatPanel::OnDropDownItemChanged(int itemIndex) {
    int count = static_cast<int>(m_activeEvents.size());
    m_selectedIndex = count > 0 ? itemIndex % count : 0;
    m_eventsDropdown->Owner()
        ->FindInChildren<RichText>(Include::Inactive)
        ->SetText(count > 0 ? m_activeEvents[static_cast<std::size_t>(m_selectedIndex)]->configuration
                            : "No event runs");
}

void ScoreCheatPanel::OnTokenButtonPressed(int value) {
    m_tokensToChange += value;
    UpdateTokensTotalText();
}

void ScoreCheatPanel::OnMultiplyButtonPressed() {
    constexpr int MOST = 1'000'000;
    m_tokensToChange = std::min(m_tokensToChange * MULTIPLY_AMOUNT, MOST);
    UpdateTokensTotalText();
}

void ScoreCheatPanel::UpdateTokensTotalText() { m_tokensTotalText->SetText(std::to_string(m_tokensToChange)); }

COMPONENT(ScoreCheatPanel);

// --- Popups

void LevelsPerformancePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_rowTemplate, m_contentParent, m_printStatsButton, m_copyStatsButton);
}

void LevelsPerformancePopup::OnAwake() {
    Popup::OnAwake();
    m_printStatsButton->OnClick().Add(this, &LevelsPerformancePopup::PrintStats);
    m_copyStatsButton->OnClick().Add(this, &LevelsPerformancePopup::CopyStats);
}

void LevelsPerformancePopup::Setup(const std::vector<records::LevelPerformanceStats>& stats) {
    m_currentStats = stats;
    m_contentParent->ClearChildren();
    for (auto& level : stats)
        for (auto& text : level.ToStringArray()) {
            auto row = Instantiate(m_rowTemplate, m_contentParent);
            row->SetActive(true);
            row->FindInChildren<RichText>()->SetText(text);
        }
}

std::string LevelsPerformancePopup::Text() const {
    std::string text;
    for (auto& level : m_currentStats) text += level.Text() + "\n";
    return text;
}

void LevelsPerformancePopup::CopyStats() { Machine::SetClipboard(Text()); }

void LevelsPerformancePopup::PrintStats() { LogInfo(Text()); }

COMPONENT(LevelsPerformancePopup);

void FeatureEligibilityCheatPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_isEnabledText, m_container, m_entryTemplate);
}

void FeatureEligibilityCheatPopup::OnAwake() {
    Popup::OnAwake();
    Refresh();
}

void FeatureEligibilityCheatPopup::Refresh() {
    m_isEnabledText->SetText(std::string("RespectFEVs = ") +
                             (FeatureEligibilityHelper::RespectFEVs ? "True" : "False"));
    m_container->ClearChildren();
    auto& features = EnumOf(sdk::FeatureEligibilityValue());
    for (std::size_t i = 0; i < features.names.size(); ++i) {
        auto feature = static_cast<sdk::FeatureEligibilityValue>(features.values[i]);
        auto row = Instantiate(m_entryTemplate, m_container);
        row->SetActive(true);
        row->FindInChildren<RichText>()->SetText(features.names[i] + std::string(": ") +
                                                 (FeatureEligibilityHelper::IsEligible(feature) ? "yes" : "no"));
    }
}

COMPONENT(FeatureEligibilityCheatPopup);

// --- Rewards to try screens with

std::vector<Ref<records::RewardItem>> TestData::TestRewardItems() {
    using enum records::ItemType;

    const struct {
        records::ItemType type;
        int amount;
        const char* id;
    } ITEMS[] = {{Currency, 67, "HardCoin"},       {PowerUp, 5, "Hammer"},           {PowerUp, 3, "CherryBomb"},
                 {PowerUp, 2, "Shuffle"},          {Progress, 5, "LifeReward"},      {Progress, 15, "UnlimitedLives"},
                 {Timed, 16, "UnlimitedBooster1"}, {Timed, 10, "UnlimitedBooster2"}, {Timed, 4, "UnlimitedBooster3"},
                 {Progress, 7, "SeasonPassToken"}, {EventItem, 2, "TowerTicket"}};

    std::vector<Ref<records::RewardItem>> items;
    for (auto& [type, amount, id] : ITEMS) items.push_back(New<records::RewardItem>(type, amount, id));
    return items;
}

std::vector<Ref<records::RewardItem>> TestData::TestRewardItemsRandomized() {
    return data::ListExt::Shuffled(TestRewardItems());
}

}  // namespace game::devtools
