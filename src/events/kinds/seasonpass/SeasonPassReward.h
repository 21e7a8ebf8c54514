// One tier of the track: its number, the free gift on the left and the golden one on the right. Until the tier is
// reached, a bar lies across the next one. Its template is events/seasonpass/Tier.
#pragma once
#include "events/ui/ImageReveal.h"
#include "shared/Forward.h"

namespace game::events {

class PassTierSide;
class SeasonPassEvent;

namespace seasonpass {

class SeasonPassReward : public ImageReveal {
public:
    enum class Side { Free, Paid };
    using Claim = Action<int, Side>;  // Takes the tier, counted from 0.

    void Describe(Fields& f) override;

    void Setup(const SeasonPassEvent& pass, int index, Claim onClaim, Action<> onBuyPass);
    void SetShown(bool isShown);  // Hides all that costs time to draw. Its place in the track stays.

    bool IsShown() const { return m_body->IsActiveSelf(); }

    void Reveal() override;
    Routine RevealSequence(std::string audioEvent) override;  // The bar drains away. A touch skips that.

    bool WasSkipped() const { return m_wasSkipped; }

    void SetLockBar(bool value);
    void SetClaimable(Side side, bool isClaimable);  // A gift that was claimable counts as collected afterwards.
    void SetCollected(Side side);
    Routine UntilTaken();  // Waits for the player to take what can be claimed, and for its items to arrive.

    void SetLock(bool value);  // Over the golden gift, with a tap to buy the pass.
    Routine OpenLock();

    int TierIndex() const { return m_index; }

    const Ref<PassTierSide>& Free() const { return m_free; }

private:
    const Ref<PassTierSide>& At(Side side) const { return side == Side::Free ? m_free : m_paid; }

    Ref<Entity> m_body, m_lockBar, m_particleLockBar, m_door;
    Ref<RichText> m_dayTxt;
    Ref<PassTierSide> m_free, m_paid;
    Ref<Button> m_vipOverlayButton;

    int m_index = -1;
    bool m_wasSkipped = false;
    Claim m_onClaim;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace seasonpass
}  // namespace game::events
