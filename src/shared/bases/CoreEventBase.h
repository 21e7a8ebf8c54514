// CoreEventBase: what live events that care how levels end have in common.
#pragma once
#include "engine/core/Container.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"

namespace game::bases {

class CoreEventBase : public Object, public runtime::IInitializableWithInit {
public:
    // Overrides call these first, then connect or disconnect their own signals.
    void Init() override { m_isInit = true; }

    void Reset() override { m_isInit = false; }

    void BeforeReset() override {}

    bool IsInit() const override { return m_isInit; }

protected:
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;

private:
    bool m_isInit = false;
};

}  // namespace game::bases
