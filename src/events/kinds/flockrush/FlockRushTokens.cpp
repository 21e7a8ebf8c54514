// The points of the flock rush around a level: their token on the play popup, and the warning before they are lost.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flockrush/FlockRushEvent.h"
#include "events/ui/MultiplierLosingLossAversion.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "server/operations/LevelCompleteOperations.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/ui/effects/ScoreChangeAnimation.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::events::flockrush {
namespace {

using records::DifficultyLabelType;
using records::LossAversionState;

// It says how much more a hard level is worth.
class FlockRushEventIcon : public ui::EventTokenIcon {
public:
    void Describe(Fields& f) override {
        EventTokenIcon::Describe(f);
        STORED(m_stateSwitcher, m_multiplierText);
    }

    void Setup(const EventTokenDetail& tokenDetail, double duration, int amount, const LevelComplete& levelComplete,
               bool hideAmount) override {
        EventTokenIcon::Setup(tokenDetail, duration, amount, levelComplete, hideAmount);
        auto difficulty = tokenDetail.LevelDifficulty;
        m_stateSwitcher->ChangeState(ToString(difficulty));
        auto rush = m_manager->GetEvent();
        int multiplier = rush ? rush->DifficultyMultiplier(difficulty) : 0;
        bool isWorthSaying = multiplier > 1 || (multiplier == 1 && difficulty != DifficultyLabelType::Normal);
        m_multiplierText->SetText(isWorthSaying ? "x" + std::to_string(multiplier) : "");
    }

private:
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<RichText> m_multiplierText;
    Inject<FlockRushEventManager> m_manager;
};

int PointsAtStake(FlockRushEventManager& manager, EventManager& hub, const Ref<contracts::IPlayerStatistics>& stats) {
    auto rush = manager.GetEvent();
    if (!manager.HasJoined(rush) || hub.HasEventEnded(rush)) return 0;
    return hub.ScoreForLevel(rush, server::LevelCompleteOperationBase::ParseCollectableStatistics(stats),
                             /*endOfLevelSeasonPassTokens=*/false);
}

class LossAversionStateFlockRush : public hud::LossAversionStateBase {
public:
    LossAversionStateFlockRush() : LossAversionStateBase(LossAversionState::FlockRush, "events/flockrush/LossPanel") {}

    bool CanBeShown() override { return m_hub->IsConfigurationParticipating("FlockRush") && AtStake() > 0; }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return ScoreAnalytics(AtStake()); }

private:
    int AtStake() { return PointsAtStake(*m_manager, *m_hub, m_playerStatistics); }

    Inject<EventManager> m_hub;
    Inject<FlockRushEventManager> m_manager;
};

class FlockRushLossAversion : public WinLoseTokensLossAversionBaseInfo, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override {
        WinLoseTokensLossAversionBaseInfo::Describe(f);
        STORED(m_scoreChangeAnimation);
    }

    void Setup(const Flow& flow) override {
        int amount = PointsAtStake(*m_manager, *m_hub, flow.playerStats);
        if (amount == 0) return;
        ShowLossOf(amount, m_manager->GetEvent(), "EVENTS/FLOCK_RUSH_EVENT/FlockRushLossAversionText");
        m_scoreChangeAnimation->StartScoreChangeAnimation(amount, /*newScore=*/0).Forget();
    }

    std::string ShownEventConfiguration() const override { return "FlockRush"; }

private:
    Ref<ui::ScoreChangeAnimation> m_scoreChangeAnimation;
    Inject<EventManager> m_hub;
    Inject<FlockRushEventManager> m_manager;
};

void InstallFlockRushWarning(Container& c) {
    hud::BindLossAversionState<LossAversionStateFlockRush>(c, LossAversionState::FlockRush);
}

COMPONENT(FlockRushEventIcon);
COMPONENT(FlockRushLossAversion);
INSTALLER("App", InstallFlockRushWarning);

}  // namespace
}  // namespace game::events::flockrush
