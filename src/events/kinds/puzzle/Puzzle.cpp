#include "events/kinds/puzzle/Puzzle.h"

#include "core/hud/lossaversion/LossAversionStates.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/ui/MultiplierLosingLossAversion.h"
#include "foundation/records/Display.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "server/operations/LevelCompleteOperations.h"
#include "shared/contracts/ILossAversionPanel.h"

namespace game::events::puzzle {
namespace {

using records::LossAversionState;

class PuzzleRules : public EventRules {
public:
    PuzzleRules() : EventRules(records::EventType::Special, CONFIGURATION) {}

    int Points(const Ref<Event>&, const Stats& stats) override {
        return stats.stats.Get(server::LevelCompleteOperationBase::SpecialKey);
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool firstAttempt, int) override {
        if (!firstAttempt || !ev.scoreDoubler) return PreLevelEntry{};
        return PreLevelEntry{.multiplier = std::max(ev.tokenMultiplier, 2), .isDoubled = true};
    }
};

// --- The warning that a loss costs the doubled tokens of the first try

std::optional<records::EventProgressLossAversion> TokensAtStake(contracts::ILossAversionChecker& checker,
                                                                const Ref<contracts::IPlayerStatistics>& stats) {
    for (auto& entry : checker.GetProgressLossAversion(stats, {}))
        if (entry.eventConfig == CONFIGURATION && entry.amount > 0) return entry;
    return {};
}

class LossAversionStateJigsaw : public hud::LossAversionStateBase {
public:
    LossAversionStateJigsaw() : LossAversionStateBase(LossAversionState::Jigsaw, "events/puzzle/LossPanel") {}

    bool CanBeShown() override {
        if (!m_eventManager->IsConfigurationParticipating(CONFIGURATION)) return false;
        auto entry = TokensAtStake(*m_lossAversionChecker, m_playerStatistics);
        return entry && entry->doubler;
    }

private:
    Inject<EventManager> m_eventManager;
};

class JigsawLossAversion : public WinLoseTokensLossAversionBaseInfo, public contracts::ILossAversionPanel {
public:
    void Setup(const Flow& flow) override {
        auto entry = TokensAtStake(*m_lossAversionChecker, flow.playerStats);
        if (!entry) return;
        auto model = New<WinLoseTokensLossAversionModel>();
        *model = {.AmountToWin = entry->multiplier * entry->amount,
                  .AmountAfterLose = entry->amount,
                  .EventNameKey = entry->eventNameKey.Value,
                  .EventLoseDescription = ui::Localizer::Localize("EVENTS/JIGSAW/EventLossAversion")};
        SetModel(model);
    }

    std::string ShownEventConfiguration() const override { return CONFIGURATION; }

private:
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
};

void InstallPuzzle(Container& c) {
    c.Single<SpecialEventManager, EventKindManager>();
    c.Single<PuzzleRules, EventRules>();
    hud::BindLossAversionState<LossAversionStateJigsaw>(c, LossAversionState::Jigsaw);
}

COMPONENT(JigsawLossAversion);
INSTALLER("App", InstallPuzzle, 1023);

}  // namespace
}  // namespace game::events::puzzle
