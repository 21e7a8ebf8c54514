// The journey's small popups: its cutscenes, its introduction, and what it tells about a chapter.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::journey {

class JourneySpriteMapping;

// Base of the popups that play a timed scene and then close themselves. The subclasses supply the
// sounds through the two hooks.
class TimedCutscenePopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    // It is rewritten after each waited frame, and stays true when a key or touch has ended the
    // scene early.
    bool UserSkipped = false;

protected:
    virtual void HandleAudioStart() {}

    // Runs just before Close, both after the full time and after a skip.
    virtual void HandleAudioClose() {}

private:
    // Without allowSkip, input is ignored and the full time passes.
    Routine CloseAfterWait(bool allowSkip);

    float m_showTime = 0;  // In real seconds.
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class JourneyInsertCloudPopup : public TimedCutscenePopup {
protected:
    void HandleAudioStart() override;
    void HandleAudioClose() override;
};

// It differs from the cloud scene in its starting sound. Both send the same signal at the end.
class JourneyInsertVortexPopup : public TimedCutscenePopup {
protected:
    void HandleAudioStart() override;
    void HandleAudioClose() override;
};

class JourneyIntroPopup : public ui::Popup {};

class MechanicUnlockPopup : public ui::Popup {
public:
    // Calls back when the popup has closed, or at once if the chapter introduces no mechanic.
    static Routine Show(records::ChapterData chapter, Action<> onComplete);

    void Describe(Fields& f) override;
    void Setup(const records::ChapterData& chapter);

private:
    Ref<Image> m_mechanicIcon;
    Inject<JourneySpriteMapping> m_sprites;
};

class ChapterInfoPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    // Reads the player's level once, so an open popup does not follow later progress. Call it once
    // per popup, because it adds reward icons and clears none.
    void Setup(const records::ChapterData& chapter);

private:
    void ShowRewards(const records::ChapterData& chapter);

    Ref<RichText> m_chapterNumber, m_chapterProgress;
    Ref<Image> m_chapterProgressFill, m_mechanicIcon;
    Ref<GridLayout> m_rewardsLayout;
    // ShowRewards copies it for each reward and then hides it.
    Ref<ui::RewardObjectFloater> m_rewardObjectTemplate;
    Ref<Entity> m_rewardsContainer, m_mechanicContainer, m_rewardLevelContainer, m_lockContainer, m_promptContainer;
    Inject<JourneySpriteMapping> m_sprites;
    Inject<economy::ShopSpriteMapping> m_itemSprites;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<contracts::IRewardManager> m_rewards;
};

class RotateRectTransform : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_speed", m_speed); }

    // Updates are registered only while the component is enabled, so the angle stands still when
    // it is not.
    void OnEnabled() override { RegisterUpdate(); }

    void OnDisabled() override { UnregisterUpdate(); }

    void OnUpdate() override;

private:
    float m_speed = 0;  // In degrees per second.
};

}  // namespace game::journey
