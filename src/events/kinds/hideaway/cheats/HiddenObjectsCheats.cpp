// The treasure's test event, and the developers' buttons in its main screen.
#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Button.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/hideaway/HiddenObjectsControls.h"
#include "framework/data/StoredFields.h"
#include "shared/parameters/BuildConfig.h"

namespace game::events::hideaway {
namespace {

// The buttons add hammers. They are hidden until the small button beside them is tapped.
class HiddenObjectsEventPopupCheats : public Component {
public:
    void Describe(Fields& f) override {
        STORED(m_scoreDebugButtons);
        f.Operation("Toggle", this, &HiddenObjectsEventPopupCheats::Toggle);
        f.Operation("AddHammers", this, &HiddenObjectsEventPopupCheats::AddHammers);
    }

    void OnAwake() override { Toggle(); }

    void Setup(const Ref<HiddenObjectsEventState>& state, Action<> onChanged) {
        m_state = state;
        m_onChanged = std::move(onChanged);
    }

private:
    void Toggle() {
        for (auto& button : m_scoreDebugButtons) button->Owner()->SetActive(!button->Owner()->IsActiveSelf());
    }

    void AddHammers(int count) {
        m_state->CurrentScore += count;
        m_state->TotalScore += count;
        m_onChanged();
    }

    std::vector<Ref<Button>> m_scoreDebugButtons;
    Ref<HiddenObjectsEventState> m_state;
    Action<> m_onChanged;
};

class HiddenObjectsControls : public Object, public IHiddenObjectsControls {
public:
    void Setup(const Ref<Entity>& popup, const Ref<HiddenObjectsEventState>& state, Action<> onChanged) override {
        if (!parameters::BuildConfig::Cheats) return;
        Instantiate(Assets::Get<HiddenObjectsEventPopupCheats>("events/hideaway/cheats/Controls"), popup)
            ->Setup(state, std::move(onChanged));
    }
};

void InstallHideawayCheats(Container& c) { c.Single<HiddenObjectsControls, IHiddenObjectsControls>(); }

COMPONENT(HiddenObjectsEventPopupCheats);
INSTALLER("App", InstallHideawayCheats);
CHEAT_EVENT(AddCheatEventStrategyBase<HiddenObjectsEvent>, Source::HatchlingHideaway);

}  // namespace
}  // namespace game::events::hideaway
