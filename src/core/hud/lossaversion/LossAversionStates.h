// The screens that the loss-aversion flow can show. A live event adds its own state in its installer:
//   BindLossAversionState<WagerState>(c, LossAversionState::Wager);
#pragma once
#include "shared/Forward.h"
#include "shared/assets/IndexedFactory.h"
#include "shared/contracts/ILossAversion.h"

namespace game::hud {

using EventsShown = std::vector<std::string>;  // The event configurations that a flow has presented.

class LossAversionStateBase : public Object, public contracts::IState {
public:
    static constexpr int MaxScreens = 3;  // A flow ends after this many.

    explicit LossAversionStateBase(records::LossAversionState state, std::string panelTemplate = "")
        : m_state(state), m_panelTemplate(std::move(panelTemplate)) {}

    std::string PanelTemplate() const override { return m_panelTemplate; }

    records::LossAversionState State() const override { return m_state; }

    int Priority() const override { return m_priority; }

    void SetPriority(int priority) override { m_priority = priority; }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return {}; }

    bool NeedToShowFirstTry(int, const EventsShown&) override { return false; }

protected:
    static contracts::Parameters ScoreAnalytics(int amount) {
        return {{"popup_loss_aversion_event_score", std::to_string(amount)}};
    }

    bool IsFirstTryAttempt() const;
    bool HasFirstTryBonus() const;
    bool NeedsShowingEventProgress(int lossAversionShownAmount, const EventsShown& eventsShown) const;

    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<bases::CoreManagerBase> m_coreManager;
    Inject<parameters::GameParametersBase> m_gameParameters;

private:
    records::LossAversionState m_state;
    std::string m_panelTemplate;
    int m_priority = 0;
};

template <class T> void BindLossAversionState(Container& c, records::LossAversionState state) {
    assets::InjectionIndexedFactory<records::LossAversionState, contracts::IState>(c).BindFor<T>(state).FromNew();
}

class LossAversionStateNone : public LossAversionStateBase {
public:
    LossAversionStateNone() : LossAversionStateBase(records::LossAversionState::None) {}

    bool CanBeShown() override { return false; }
};

class LossAversionStateOutOfMoves : public LossAversionStateBase {
public:
    LossAversionStateOutOfMoves() : LossAversionStateBase(records::LossAversionState::OutOfMoves) {}

    bool CanBeShown() override { return true; }

    bool NeedToShowFirstTry(int, const EventsShown&) override { return HasFirstTryBonus(); }
};

class LossAversionStateExitLevel : public LossAversionStateBase {
public:
    LossAversionStateExitLevel() : LossAversionStateBase(records::LossAversionState::ExitLevel) {}

    bool CanBeShown() override { return true; }
};

class LossAversionStateEnd : public LossAversionStateBase {
public:
    LossAversionStateEnd() : LossAversionStateBase(records::LossAversionState::End) {}

    bool CanBeShown() override { return true; }
};

class LossAversionStateFirstAttempt : public LossAversionStateBase {
public:
    LossAversionStateFirstAttempt()
        : LossAversionStateBase(records::LossAversionState::FirstAttempt, "ui/loss/FirstAttempt") {}

    bool CanBeShown() override;
};

class LossAversionStateEventReward : public LossAversionStateBase {
public:
    LossAversionStateEventReward()
        : LossAversionStateBase(records::LossAversionState::EventReward, "ui/loss/EventReward") {}

    bool CanBeShown() override;
    bool NeedToShowFirstTry(int lossAversionShownAmount, const EventsShown& eventsShown) override;
};

class LossAversionStateEventProgress : public LossAversionStateBase {
public:
    LossAversionStateEventProgress()
        : LossAversionStateBase(records::LossAversionState::EventProgress, "ui/loss/EventProgress") {}

    bool CanBeShown() override;

    bool NeedToShowFirstTry(int, const EventsShown&) override { return HasFirstTryBonus(); }

    void UpdateEventsShown(const Ref<EventsShown>& eventsShown) { m_eventsShown = eventsShown; }

private:
    Ref<EventsShown> m_eventsShown = New<EventsShown>();
};

class LossAversionStateMultiToken : public LossAversionStateBase {
public:
    LossAversionStateMultiToken()
        : LossAversionStateBase(records::LossAversionState::MultiToken, "ui/loss/MultiToken") {}

    bool CanBeShown() override;

    bool NeedToShowFirstTry(int, const EventsShown&) override { return HasFirstTryBonus(); }

private:
    Inject<contracts::IEventTokenInfoProvider> m_tokenInfoProvider;
};

}  // namespace game::hud
