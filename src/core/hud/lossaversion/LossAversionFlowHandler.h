// LossAversionFlowHandler: before a level is given up, shows up to three screens of what that would cost.
// It lives in the out-of-moves popup and in the exit-level popup.
#pragma once
#include "core/hud/lossaversion/LossAversionStates.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class IEventTokenInfoProvider;
class ILossAversionPanel;
}  // namespace game::contracts

namespace game::level {
class CoreManager;
class OutOfMovesFlow;
}  // namespace game::level

namespace game::hud {

class ExtraMovesFloater;
class ILossAversionStatePriorityContext;

class LossAversionFlowHandler : public runtime::SceneBehaviour, public contracts::ILossAversionFlowHandler {
public:
    void Describe(Fields& f) override;

    // The end callback runs when the popup has closed after the last screen.
    void InitLossAversionFlow(const Ref<contracts::IPlayerStatistics>& playerStats, Action<> onLossAversionEndCallback,
                              records::DifficultyLabelType difficultyLabel,
                              records::LossAversionState initialState) override;
    void AdvanceState() override;
    void SendAnalytics(records::LossAversionPlayerAction playerAction) override;

    void ExtraMovesCelebration(Action<> callback, bool showFlyingMoves);
    void ShowRewardLevelLossAversion();

private:
    records::LossAversionState NextState();
    bool HasNews(records::LossAversionState state) const;
    bool ShowState(records::LossAversionState stateType);  // Returns false if the flow has ended instead.
    void PrepareScreen(records::LossAversionState state);
    void ShowPanel(const std::string& panelTemplate);  // An empty name brings back the popup's own picture.
    void SetAnimationState();
    void EndLossAversion();
    bool NeedsShowingEventProgress() const;
    std::string PreferredEvent(records::LossAversionState state) const;
    std::string PopupTrigger() const;
    Routine AnimateExtraMovesCelebration(Action<> callback, bool showFlyingMoves);

    Ref<ui::Popup> m_parentPopup;
    Ref<ui::CompositeStateSwitcher> m_lossAversionStateSwitcher;
    Ref<Puppet> m_lossAversionCharacterAnimation;
    Ref<ExtraMovesFloater> m_extraMovesFloater;
    Ref<Entity> m_movesAddedParticles, m_eventCollectableFirstTry;
    Ref<Entity> m_panelContainer;
    std::vector<Ref<Entity>> m_shownWithPanel, m_hiddenByPanel;
    Ref<Puppet> m_characterBesidePanel;

    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IEventTokenInfoProvider> m_tokenInfoProvider;
    Inject<contracts::IPlayerStatistics> m_playerStatisticsBase;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<level::CoreManager> m_coreManager;
    Inject<level::OutOfMovesFlow> m_outOfMoves;
    Inject<ILossAversionStatePriorityContext> m_priorityContext;

    Ref<contracts::ILossAversionPanel> m_panel;
    Action<> m_onLossAversionEndCallback;
    Ref<contracts::IPlayerStatistics> m_playerStats;
    Ref<EventsShown> m_eventsShownInLossAversion = New<EventsShown>();
    records::DifficultyLabelType m_difficulty{};
    int m_lossAversionShownAmount = 0;
};

}  // namespace game::hud
