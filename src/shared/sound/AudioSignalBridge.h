// AudioSignalBridge: passes the game's signals and the application's focus on to the radio.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::sound {

class AudioSignalBridge : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    template <class From, class To> void Forward();

    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    std::vector<Token> m_connections;
    Ref<IDisposable> m_focusSubscription;
};

}  // namespace game::sound
