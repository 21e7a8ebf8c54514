// IntervalTicker calls actions at intervals of unscaled time, each at most once a frame.
#pragma once
#include "engine/core/Container.h"

namespace game::events {

class IntervalTicker : public Object, public ITickable {
public:
    Token Subscribe(float interval, Action<> action);

    void Tick() override { m_targets(); }

private:
    Actions<> m_targets;
};

}  // namespace game::events
