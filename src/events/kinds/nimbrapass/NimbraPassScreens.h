// The small screens of the Nimbra pass: the one that invites the player, and the one that explains the pass.
#pragma once
#include "events/ui/EventInfoPopup.h"
#include "shared/Forward.h"

namespace game::events {

class NimbraPassEvent;

namespace nimbrapass {

class NimbraPassDataProvider;
class NimbraPassNarrativeTier;

class NimbraPassJoinPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void Setup(const Ref<Event>& ev) override;

private:
    Ref<ui::TimerAsync> m_timerAsync;
    Ref<IDisposable> m_timerSubscription;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class NimbraPassInfogram : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<NimbraPassEvent>& evt);

private:
    Ref<NimbraPassNarrativeTier> m_narrativeTier;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace nimbrapass
}  // namespace game::events
