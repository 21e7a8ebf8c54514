// MagicManager: where magic bubbles fly to when they are removed, and what they do there.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {
class Matchable;
}

namespace game::rules {

class MagicManager : public runtime::SceneBehaviour {
public:
    using Matchables = std::vector<Ref<objects::Matchable>>;
    virtual void OnLevelLoaded() = 0;
    virtual bool IsMagicRunning() const = 0;  // until the last flyer has landed
    virtual void MagicAttackFromMatchableLists(const Matchables& largeMatchables, const Matchables& matchables) = 0;
    virtual void QueueAutomaticMagicAttacks(const Ref<Entity>& startObject, int amount, Action<> endCallback) = 0;
};

}  // namespace game::rules
