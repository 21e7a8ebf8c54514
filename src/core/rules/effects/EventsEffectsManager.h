// EventsEffectsManager: shows in the level what live events count there.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::contracts {
class ICoreEventHooks;
class IEventQuery;
}  // namespace game::contracts

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class EventsEffectsManager : public runtime::SceneBehaviour {
public:
    virtual void Init(const Ref<level::TevikLevel>& level, const Ref<contracts::ICoreEventHooks>& coreEventHooks,
                      const Ref<contracts::IEventQuery>& eventQuery) = 0;
};

}  // namespace game::rules
