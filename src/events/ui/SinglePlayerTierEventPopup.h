// The popup of events with reward tiers. Each time it opens it replays what the player has achieved since it was last
// shown: the bar fills, tiers are revealed and paid, and the last tier brings a chest and concludes the event.
// Kinds start from the template ui/events/TierEventPopup, and change the steps through the virtual functions.
#pragma once
#include "events/ui/EventPopup.h"
#include "events/ui/TierEventServices.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::events {

class EventManagerMapping;
class ImageReveal;
class ProgressContainer;

class SinglePlayerTierEventPopup : public EventPopup {
public:
    using Step = Func<Routine>;  // It may be empty.

    static constexpr float ClaimTailTimeout = 20;  // Real seconds.
    static constexpr const char* MOVES_LEFT_TOOLTIP_SHOW = "MovesLeftTooltipShown";
    static constexpr int COMPLETION_REWARD = -1;  // It is used in place of the index of a tier.

    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;
    void Close() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void SetCompletedState() override;
    void SetEndedState() override;

    Color ChestPopupOverlayColor{0, 0, 0, 0.6f};
    Actions<> RaiseSequenceStart, RaiseSequenceEnd;

protected:
    virtual std::string ProgressKey() const { return "SinglePlayerTierEventProgressShown"; }

    virtual Ref<Entity> MainRewardChestRectTransform() { return nullptr; }

    virtual bool EndsWhenCompleted() const { return true; }  // If false, closing a completed popup keeps the event.

    virtual int ReachedScore();  // What the tiers are priced in. There must be an event.
    virtual int LastShownScore();
    virtual void SetLastShownScore(int score);
    virtual void SetBonusIcon(const Ref<Event>& ev);
    virtual bool EventHasEnded();
    virtual TierProgressState GetProgress();
    virtual void SetProgressBar(float fill, int collected, int max, int tier);
    virtual void InitProgressVisualisation(const TierProgressState& progress);
    virtual Routine AnimateProgressBar(int given, SinglePlayerEventReward nextReward);
    virtual Routine Sequence(Step onBeforeRewards, Step onBeforeCompletionReward);
    virtual void ClaimReward(int rewardIndex, Action<> callback);
    virtual bool HasReachedRewardScore(const std::optional<SinglePlayerEventReward>& nextReward);
    virtual Routine SetMidSequenceProgress(int rewardIndex);
    virtual void SetEndSequenceProgress(int tierScore, int previousRewardIndex);
    virtual Routine Advance(int index);
    virtual Routine AdvanceToCompletionReward();
    virtual void SetTierProgress(int index);  // Reveals the pictures up to this one at once.

    Ref<SinglePlayerEvent> TierEvent();  // It is the server's latest record, or the last one once the event is gone.
    void ShowTooltip();
    void SetClosable(bool isClosable);  // A sequence that locks the popup must release it however it ends.
    void ClaimAllPendingRewards();
    void ShowCompletionChest(const records::InventoryItemBundle& bundle, Action<> callback);  // It also concludes.
    void Conclude();  // Claims what is left and ends the event, once.

    Ref<ProgressContainer> m_progressContainer;
    Ref<Entity> m_messageContainer, m_completionRewardChestTemplate, m_completionRewardChestCustomParticles;
    Ref<ui::LocalizedRichText> m_messageBasic, m_messageEnd;
    ui::LocalizationKey m_messageBasicNoAvatar;
    std::vector<Ref<ImageReveal>> m_tiers;  // One with an item view shows the first item of its tier.
    std::string m_tierRevealAudioEvent;
    bool m_claimPendingRewards = true;  // Only derived popups read it.
    bool m_hideCloseButtonOnRewardProcess = true;
    records::ChestType m_rewardChestType = records::ChestType::SmallChest;
    records::ChestType m_completionRewardChestType = records::ChestType::BigChest;
    bool m_eventComplete = false, m_sequenceInProgress = false;

    Inject<bases::UserDataBase> m_userData;

private:
    void ShowPrizes();
    void InitProgress();
    void RewindToUnpaidTier();
    Routine ReplayTier(TierProgressState progress, Step onBeforeRewards, Step onBeforeCompletionReward);
    Routine ClaimCompletionReward();
    void RewardCollectWithoutChest(int rewardIndex);
};

}  // namespace game::events
