// Warns a player that giving up costs the flight.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/kite/KiteFestivalEvent.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/ILossAversionPanel.h"

namespace game::events::kite {
namespace {

using records::LossAversionState;

class LossAversionStateKiteFestival : public hud::LossAversionStateBase {
public:
    LossAversionStateKiteFestival() : LossAversionStateBase(LossAversionState::KiteFestival, "events/kite/LossPanel") {}

    // Both conditions must hold, and the festival is asked only if its configuration is taking
    // part.
    bool CanBeShown() override {
        return m_eventManager->IsConfigurationParticipating("KiteFestival") &&
               m_kiteFestivalCoreEvent->LossAversionCanBeShown();
    }

private:
    Inject<EventManager> m_eventManager;
    Inject<contracts::IKiteFestivalCoreEvent> m_kiteFestivalCoreEvent;
};

// Shows on the panel the points that have not been submitted yet, which are read once in Setup and
// do not follow later changes.
class KiteFestivalLossAversion : public Component, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_score); }

    void Setup(const Flow&) override {
        // With no current festival, the text keeps whatever it held before.
        auto evt = m_eventManager->GetCurrentEvent<KiteFestivalEvent>();
        if (evt) m_score->SetText("+" + std::to_string(m_manager->GetEventState(*evt)->UnsubmittedScore));
    }

    // The same configuration name that CanBeShown checks, so the two have to change together.
    std::string ShownEventConfiguration() const override { return "KiteFestival"; }

private:
    Ref<RichText> m_score;
    Inject<EventManager> m_eventManager;
    Inject<KiteFestivalEventManager> m_manager;
};

// The enum value here is the one that the state's constructor passes to its base. If they
// differed, the state would be bound under one value and report another.
void InstallKiteWarning(Container& c) {
    hud::BindLossAversionState<LossAversionStateKiteFestival>(c, LossAversionState::KiteFestival);
}

COMPONENT(KiteFestivalLossAversion);
INSTALLER("App", InstallKiteWarning);

}  // namespace
}  // namespace game::events::kite
