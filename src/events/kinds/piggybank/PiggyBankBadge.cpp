// The pig on the badge changes once it can be bought, and again when it is full.
#include "events/badges/AnimatedEventBadge.h"
#include "events/kinds/piggybank/PiggyBankEvent.h"
#include "framework/data/StoredFields.h"

namespace game::events::piggybank {
namespace {

class PiggyBankEventBadgeAnimationController : public EventBadgeAnimationController {
public:
    void Describe(Fields& f) override {
        EventBadgeAnimationController::Describe(f);
        STORED(m_idleHalf, m_collectingHalf, m_idleFull, m_collectingFull);
    }

protected:
    Animation GetIdle(const Ref<Event>& ev) override {
        auto pig = ev.As<PiggyBankEvent>();
        if (!pig || !pig->CanBeBought()) return EventBadgeAnimationController::GetIdle(ev);
        return pig->IsFull() ? m_idleFull : m_idleHalf;
    }

    Animation GetCollecting(const Ref<Event>& ev) override {
        auto pig = ev.As<PiggyBankEvent>();
        if (!pig || !pig->CanBeBought()) return EventBadgeAnimationController::GetCollecting(ev);
        return pig->IsFull() ? m_collectingFull : m_collectingHalf;
    }

private:
    Animation m_idleHalf, m_collectingHalf, m_idleFull, m_collectingFull;
};

COMPONENT(PiggyBankEventBadgeAnimationController);

}  // namespace
}  // namespace game::events::piggybank
