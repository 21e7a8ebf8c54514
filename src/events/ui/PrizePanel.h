// A panel of an event's popup that hands over what was won there, so that no other popup has to open for it. The
// template is ui/events/PrizePanel.
//   m_prizes->Show(items, "You finished #1!", [this] { ClaimAndEnd(); }, [this] { Close(); });
#pragma once
#include "engine/core/Container.h"
#include "events/ui/FlyingRewards.h"
#include "shared/Forward.h"

namespace game::events {

class PrizePanel : public Component {
public:
    using Items = FlyingRewards::Items;

    void Describe(Fields& f) override;

    // The claim runs at the player's tap, and onTaken once the items have flown away.
    void Show(const Items& items, const std::string& title, Action<> claim, Action<> onTaken);
    void Take();  // As the player's tap does. It does nothing while there is nothing to take.

    bool IsWaiting() const { return m_isWaiting; }

private:
    Ref<RichText> m_title;
    Ref<FlyingRewards> m_items;
    Ref<Entity> m_button;
    Action<> m_claim, m_onTaken;
    bool m_isWaiting = false;
};

}  // namespace game::events
