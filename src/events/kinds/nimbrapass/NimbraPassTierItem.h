// One tier of the Nimbra pass's track: its number, the free gift on the left and the golden one on the right. A golden
// gate closes off the tier in progress. Some tiers have a picture of the story. The template is events/nimbrapass/Tier.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Task.h"
#include "engine/scene/Entity.h"
#include "engine/tween/Ease.h"

namespace game::events {

class NimbraPassEvent;
class PassTierSide;

namespace nimbrapass {

class NimbraPassNarrativeTier;
struct NimbraPassTierData;

class GoldenGateAnimator : public Component {  // Two doors that slide apart, out of the screen.
public:
    void Describe(Fields& f) override;

    void SetVisible(bool visible) { m_gate->SetActive(visible); }

    Task<> AnimateOpenAsync(CancelToken ct);
    Task<> AnimateCloseAsync(CancelToken ct);  // From the open position, wherever the doors are now.

private:
    void CaptureClosedPositions();
    float CanvasHalfWidth() const;
    Task<> MoveDoorsAsync(float outwards, Ease ease, CancelToken ct);

    Ref<Entity> m_gate;  // Its first two children are the left and the right door.
    float m_animationDuration = 0.5f;
    std::optional<std::array<float, 2>> m_closedPositions;
};

class NimbraPassTierItem : public Component {
public:
    struct Handlers {
        Action<int> ClaimFree, ClaimVip;  // They get the tier.
        Action<> BuyPass;
    };

    void Describe(Fields& f) override;

    void Setup(const Ref<NimbraPassEvent>& pass, const NimbraPassTierData& tier, Handlers handlers);
    // The golden gifts can be taken only once their locks have sprung open.
    void Refresh(const NimbraPassTierData& tier, bool isVipOpen);

    // --- for the film of what was reached
    Task<> FillRailAsync(CancelToken ct);  // The way up to this tier.

    Task<> AnimateOpenGateAsync(CancelToken ct) { return m_goldenGate->AnimateOpenAsync(ct); }

    Task<> AnimateCloseGateAsync(CancelToken ct) { return m_goldenGate->AnimateCloseAsync(ct); }

    void Burst();

    Routine OpenVipLock();

private:
    enum class Look { Locked, Active, Claimed };

    void SetLook(Look look);
    void RefreshSide(const Ref<PassTierSide>& side, bool isClaimable, bool isClaimed, const Action<int>& onClaim);
    void SetRailFill(float amount);

    Ref<PassTierSide> m_free, m_paid;
    Ref<Button> m_vipOverlayButton;
    Ref<RichText> m_number;
    Ref<Entity> m_locked, m_active, m_claimed;  // The disc behind the number.
    Ref<Image> m_railFill;
    Ref<GoldenGateAnimator> m_goldenGate;
    Ref<NimbraPassNarrativeTier> m_story;  // These three are missing in a tier without a picture.
    Ref<Entity> m_storyLocked, m_storyUnlocked;
    Ref<Entity> m_burstParticle;

    int m_tier = -1;
    Handlers m_handlers;
};

}  // namespace nimbrapass
}  // namespace game::events
