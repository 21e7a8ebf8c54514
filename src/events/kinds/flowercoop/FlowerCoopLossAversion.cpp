// Warns that giving up a level loses the tokens for the garden.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ILossAversionPanel.h"

namespace game::events::flowercoop {
namespace {

using records::LossAversionState;

class LossAversionStateFlowerCoop : public hud::LossAversionStateBase {
public:
    LossAversionStateFlowerCoop()
        : LossAversionStateBase(LossAversionState::FlowerCoop, "events/flowercoop/LossPanel") {}

    bool CanBeShown() override { return m_eventManager->IsConfigurationParticipating("FlowerCoop") && AtStake(); }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return ScoreAnalytics(AtStake().value_or(0)); }

private:
    std::optional<int> AtStake() { return m_lossAversionChecker->CheckForFlowerCoopLossAversion(m_playerStatistics); }

    Inject<EventManager> m_eventManager;
};

class FlowerCoopLossAversionPanel : public Component, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_amountText); }

    void Setup(const Flow& flow) override {
        auto amount = m_lossAversionChecker->CheckForFlowerCoopLossAversion(flow.playerStats);
        m_amountText->SetText(amount ? std::to_string(*amount) : "");
    }

private:
    Ref<RichText> m_amountText;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
};

void InstallFlowerCoopLossAversion(Container& c) {
    hud::BindLossAversionState<LossAversionStateFlowerCoop>(c, LossAversionState::FlowerCoop);
}

COMPONENT(FlowerCoopLossAversionPanel);
INSTALLER("App", InstallFlowerCoopLossAversion);

}  // namespace
}  // namespace game::events::flowercoop
