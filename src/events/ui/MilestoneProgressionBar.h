// The bar of every tiered feature. A feature derives the model; the control shows it at once or through an animator.
// The template is ui/events/MilestoneProgressionBar.
#pragma once
#include <optional>

#include "foundation/records/Items.h"
#include "framework/signals/Reactive.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::ui {
class BaseAnimator;
}

namespace game::events {

class SeasonPassItemReward;

// Describes the change that a bar shows.
struct ProgressionBarAnimatorData {
    std::vector<float> TierPricesToAnimate;  // The maximum of each tier that the animation passes through.
    float InitialProgress = 0;
    int StartTier = 0;
    float TiersCap = 0;  // The highest tier that the bar may reach.
    float ProgressTo = 0;

    void Describe(Fields& f);
};

class MilestoneProgressionBarModel : public Object {
public:
    using Reward = std::optional<records::InventoryItemStacked>;
    using RewardOfTier = Func<Reward, int>;  // Returns nothing if no reward lies beyond the tier, which is the cap.
    static constexpr const char* ProgressBarCompletedLocalizationKey = "EVENTS/SEASONPASS/ProgressBarCompleted";

    MilestoneProgressionBarModel(events::ProgressionBarAnimatorData data, Reward previousReward, bool animated,
                                 RewardOfTier rewardFactory, float preAnimationDelaySec);

    virtual int GetFinalTierToShow() = 0;
    virtual int GetInitialTierToShow() = 0;
    virtual int GetTierMaxProgress() = 0;

    virtual void OnReset() {}  // Called before the user's preferences are reset.

    virtual void OnAnimationFinished() {}  // It is not called for a cancelled animation.

    virtual std::string GetCompletedText();

    virtual void OnControlDestroy() {}

    virtual std::string GetText(int current, int total) = 0;

    events::ProgressionBarAnimatorData ProgressionBarAnimatorData;
    bool Animated;
    Reward PreviousReward;
    RewardOfTier RewardFactory;  // It may be empty.
    float PreAnimationDelaySec;
    // Raised with true when the animator has ended in any way, and with false when a showing is complete.
    signals::ReactiveActionEvent<bool> OnAnimationFinishedEvent;
    signals::ReactiveActionEvent<> OnAnimationStartedEvent;
};

class IMilestoneAnimator {
public:
    using ValueCallback = Action<float, float>;  // Takes the progress and the maximum of the tier.
    using TierCallback = Action<int>;

    virtual ~IMilestoneAnimator() = default;
    virtual Task<> AnimateAsync(Ref<MilestoneProgressionBarModel> model, ValueCallback onValueChanged,
                                TierCallback onTierChanged, CancelToken ct) = 0;
};

class MilestoneProgressionBarControl : public ui::ModelControlBase<MilestoneProgressionBarModel> {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    void FillAmount(float amount);
    void UpdateText(float current, float total);
    void StopAnimation();

    bool IsAnimating = false;

protected:
    void OnModelUpdate(const Ref<MilestoneProgressionBarModel>& model) override;
    virtual IMilestoneAnimator::ValueCallback CreateValueChangedCallback();
    virtual Task<> SetupAnimatorAsync(Action<> onFinished);
    virtual void OnTierChanged(int tier);

    // Returns false if the animator failed, which is logged. A cancellation is not a failure.
    Task<bool> RunAnimatorAsync(Ref<IMilestoneAnimator> animator, CancelToken ct);
    void SetupRewardSlot(const Ref<SeasonPassItemReward>& slot, const MilestoneProgressionBarModel::Reward& reward);
    void PlayParticle();
    void OnCapReached();

    Ref<SeasonPassItemReward> m_leftReward, m_nextReward;
    Ref<ui::BaseAnimator> m_animator;
    CancelSource m_cts;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;

private:
    void ShowFinalState(MilestoneProgressionBarModel& model);

    Ref<Image> m_progressionFill;
    Ref<Slider> m_progressionFillSlider;
    Ref<RichText> m_amountText, m_nextRewardText;
    Ref<Entity> m_newRewardEffect;
    Ref<LayoutGroup> m_paddingLayoutReference;

    bool m_capReached = false;
    signals::CompositeDisposable m_resetSubscriptions;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IUserPrefs> m_userData;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events
