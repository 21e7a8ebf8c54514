// CloudTransitionPopupTutorialHandler: the tip about a bird that replaces the bubble wall around chosen levels.
#pragma once
#include "engine/scene/Component.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "shared/Forward.h"

namespace game::ui {

class CloudTransitionPopupTutorialHandler : public Component {
public:
    ENUM_MEMBER(LoadingTutorialState, None, Rusk, Quillo, Gusk, BigRusk)

    void Describe(Fields& f) override;
    bool Setup(records::TransitionSource source);  // Returns whether there is a tip for this transition.

private:
    std::string FindStateName(records::TransitionSource source);

    Ref<CompositeStateSwitcher> m_stateSwitcher;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::ui
