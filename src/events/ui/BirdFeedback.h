// The character in the popup of a tiered event. It talks in a bubble, cheers, and fills the bar of a bonus chest.
// The popup decides when each reaction happens. Its template is ui/events/BirdFeedback.
#pragma once
#include "engine/core/Curve.h"
#include "engine/scene/Entity.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::events {

class BirdFeedback : public Component {
public:
    ENUM_MEMBER(InfoText, None, EventGenericMessage, EventEncourageMessage, EventTierReachedMessage, EventBonusMessage,
                EventCompletedStateMessage, EventEndedStateMessage)

    struct AnimationNames {
        std::string Idle = "Idle", Celebrate = "ThankYou", Wave = "Waving";

        void Describe(Fields& f) { f("Idle", Idle)("Celebrate", Celebrate)("Wave", Wave); }
    };

    struct Feedback {  // Send this signal to make the character react. Either member may be empty.
        ui::LocalizationKey LocalizationKey;
        std::string BirdAnimation;
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void InitFeedback(int maxTier, int count, const Ref<Sprite>& token);
    void SetBonusChestSection(int currentTier);

    // --- The bubble
    void SetAdviceText(InfoText infoText);
    void SetAdviceText(const ui::LocalizationKey& localizationKey);
    void ShowBubble();
    void HideBubble(Action<> onComplete, bool hideBubbleOnCompletion);  // It does nothing while the object is inactive.
    void UpdateBubble(InfoText text, bool setTextOnly);

    const Ref<Entity>& BubbleContainer() const { return m_bubbleContainer; }

    // --- Reactions. The delays are in seconds.
    void SetBirdAnimation(const std::string& anim, const std::string& nextAnim);
    void SetBirdAnimation(const std::string& animation, bool loop, Action<> onComplete);
    void Celebrate(const std::string& audioEvent, float audioEventDelay);
    void CelebrateBonus(const std::string& audioEvent, float audioEventDelay);
    void SetCompletedState(const std::string& audioEvent, float audioEventDelay);
    void SetEndedState();
    void BirdCelebrate(bool onlyWhenIdle);
    void SetFinale();
    static void PlaySound(const std::string& audioEvent, float audioEventDelay);

    // A token flies from a place in the world into the chest. Without a token or a place, the bar is only set.
    void SetFlyingItem(int count, Vec2 startPos, const Ref<Sprite>& tokenSprite, Action<> onCompletion);

private:
    void OnFeedbackSignal(const Feedback& data);
    void Cheer(InfoText text);
    void ShowCount(int tier);
    float FillOf(int tier) const;
    Routine AnimateSpeechBubble(bool show, Action<> onComplete);
    Routine DeliverToken(Ref<Entity> icon, Vec2 startPos, int count, Action<> onCompletion);
    Routine FlyIconToChest(Ref<Entity> icon, Vec2 startPos);
    Routine AnimateChestAndProgressOnFlyIcon(int currentTier);

    std::string m_localizationTextParent = "EVENTS/PUZZLEVALENTINE/";
    Ref<Entity> m_bubbleContainer, m_chestTr;  // The chest's parent is the whole section of the chest.
    Curve m_bubbleSpeechAnimationAppear, m_bubbleSpeechAnimationDisappear, m_chestCurve;
    bool m_useOnlySingleLocalization = false;
    InfoText m_singleLocalization = InfoText::None;
    Ref<RichText> m_bonusProgressText;
    Ref<Image> m_bonusProgressBar;
    std::vector<std::string> m_idleAnimationNames, m_celebrateAnimationNames, m_waveAnimationNames;

    AnimationNames m_animationNames;
    Ref<Puppet> m_birdAnimation;
    Ref<ui::LocalizedRichText> m_adviceTxt;
    Ref<Sprite> m_token;
    int m_maxTier = 0;
    Token m_subscription;
};

}  // namespace game::events
