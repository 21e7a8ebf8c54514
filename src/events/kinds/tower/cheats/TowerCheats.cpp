// The tower's test event, and the developers' buttons in the popup of a run.
#include "engine/core/Random.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Button.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/tower/TowerOfFortuneEventPopup.h"
#include "framework/data/StoredFields.h"
#include "shared/parameters/BuildConfig.h"

namespace game::events::tower {
namespace {

// The buttons open the first door that is still closed. They are hidden until the small button beside them is tapped.
class TowerOfFortuneCheats : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        STORED(m_selectRewardButton, m_selectPigButton, m_skipStagesButton);
        f.Operation("Toggle", this, &TowerOfFortuneCheats::Toggle);
    }

    void OnAwake() override {
        Owner()->SetActive(false);
        m_selectRewardButton->OnClick().Add([this] { Select(/*pig=*/false); });
        m_selectPigButton->OnClick().Add([this] { Select(/*pig=*/true); });
    }

    void Toggle() { Owner()->SetActive(!Owner()->IsActiveSelf()); }

    void Setup(const Ref<TowerOfFortuneEventPopup>& popup, const std::string& eventId) {
        m_popup = popup;
        m_eventId = eventId;
        auto evt = m_manager->FindEvent(eventId);
        m_selectPigButton->Owner()->SetActive(evt && evt->CurrentStageHasPig());
        m_skipStagesButton->Owner()->SetActive(false);
    }

private:
    void Select(bool pig) {
        auto evt = m_manager->FindEvent(m_eventId);
        auto floor = evt ? evt->CurrentStage() : nullptr;
        if (!floor) return;
        int item = pig ? floor->PigIndex() : TowerOfFortuneEvent::SelectItemByWeight(floor, /*excludePig=*/true);
        auto selector = m_popup->CardSelector();
        for (int door = 0; selector->DoorAt(door); ++door)
            if (selector->DoorAt(door)->Owner()->IsActive() && selector->DoorAt(door)->IsClosed())
                return selector->SelectDoorByLocalIndex(door, item);
    }

    Ref<Button> m_selectRewardButton, m_selectPigButton, m_skipStagesButton;
    Ref<TowerOfFortuneEventPopup> m_popup;
    std::string m_eventId;
    Inject<TowerOfFortuneEventManager> m_manager;
};

class TowerOfFortuneControls : public Object, public ITowerOfFortuneControls {
public:
    void Setup(const Ref<TowerOfFortuneEventPopup>& popup, const std::string& eventId) override {
        if (!parameters::BuildConfig::Cheats) return;
        auto buttons = popup->Owner()->FindInChildren<TowerOfFortuneCheats>(Include::Inactive);
        if (!buttons)
            buttons = Instantiate(Assets::Get<Entity>("events/tower/cheats/Controls"), popup->Owner())
                          ->FindInChildren<TowerOfFortuneCheats>(Include::Inactive);
        buttons->Setup(popup, eventId);
    }
};

void InstallTowerCheats(Container& c) { c.Single<TowerOfFortuneControls, ITowerOfFortuneControls>(); }

COMPONENT(TowerOfFortuneCheats);
INSTALLER("App", InstallTowerCheats);
CHEAT_EVENT(AddCheatEventStrategyBase<TowerOfFortuneEvent>, Source::TowerEvent);

}  // namespace
}  // namespace game::events::tower
