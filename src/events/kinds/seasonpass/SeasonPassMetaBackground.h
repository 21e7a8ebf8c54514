// The home screen's background during a season pass. Its pieces wake up one by one as gifts are taken. Each adds its
// voice to the music, and answers taps with a bubble.
#pragma once
#include "events/kinds/seasonpass/SeasonPassSignals.h"
#include "events/ui/MetaScreenReveal.h"
#include "meta/shell/screen/PlayScreen.h"
#include "shared/Forward.h"

namespace game::events {

class EventManager;
class EventRewardService;
class ImageReveal;
class MultiTierReveal;

namespace seasonpass {

class SeasonPassDataProvider;

class SeasonPassAnimationController : public Component {  // A figure of the scene. It moves when it is tapped.
public:
    void Describe(Fields& f) override;

    bool ShowTooltip() const { return m_tooltipRoot && m_tooltipButton; }

    const Ref<Entity>& GetTooltipRoot() const { return m_tooltipRoot; }

    const Ref<Button>& GetTooltipButton() const { return m_tooltipButton; }

    // Returns false if there is no such animation. The figure then goes on as if it had never stopped.
    bool PlayTooltipAnimation(float startTime);
    void RestartAnimation(float startTime);  // Figures that are restarted with the same time stay in step.

private:
    Ref<Puppet> m_skeletalGraphic;
    std::string m_tapAnimationName;
    Ref<Entity> m_tooltipRoot;
    Ref<Button> m_tooltipButton;
};

class SeasonPassMetaBackground : public Component, public shell::ISinglePlayerEventMetaBackground {
public:
    static constexpr const char *ToolTipObjectName = "Tooltip", *ToolTipKey = "SeasonPassMetaTooltip",
                                *ToolTipCharacterKey = "SeasonPassMetaCharacterTooltip";

    struct MetaMusic {               // A voice of the music.
        std::string EventName;       // Its event with "_stop" ends it.
        std::vector<int> Overrides;  // The voices that fall silent for this one.

        void Describe(Fields& f) { f("EventName", EventName)("Overrides", Overrides); }
    };

    // The number of pieces that are awake: one for each such tier that is reached, and whose free gift was taken.
    static int GetMetaRevealClaimedTier(const SeasonPassEvent& ev, EventRewardService& rewards);

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void Setup(const Ref<contracts::IEvent>& event) override;

private:
    void OnStartReveal(StartReveal& signal);
    void Finish();
    Routine RevealRoutine();
    Routine RevealFlow(int tier);

    void PlayMusic();
    void StopMusic();

    float MusicTime() const { return static_cast<float>(Time::SinceSceneLoad() - m_metaMusicStartTime); }

    void SetupTooltip(const Ref<ImageReveal>& item);
    void SetupSleepingTooltip(const Ref<ImageReveal>& item);
    void ShowSleepingTooltip(const Ref<Entity>& piece, const Ref<Entity>& place);
    void ShowCharacterTooltip(const Ref<SeasonPassAnimationController>& figure);
    std::string NextText(bool isAwake);
    static void AnimateTooltipHit(const Ref<Entity>& root);

    using Keys = std::vector<std::string>;
    Keys m_tooltipLocalizations, m_tooltipLocalizationsVIP;  // Of pieces that sleep.
    Keys m_tooltipCharacterLocalizations, m_tooltipCharacterLocalizationsVIP;
    std::vector<Ref<ImageReveal>> m_reveals;  // In the order of the tiers.
    Ref<ImageReveal> m_finalReveal;
    std::vector<Ref<MultiTierReveal>> m_multiTierReveals;
    // The first one plays before any piece is awake. Each piece adds the next, and the final reveal the last one.
    std::vector<MetaMusic> m_metaMusic;
    std::vector<Ref<SeasonPassAnimationController>> m_animationControllers;

    std::string m_eventId;
    int m_openCount = 0;
    double m_metaMusicStartTime = 0;
    Action<> m_onRevealed;
    Ref<MetaScreenRevealAnimationController> m_film = New<MetaScreenRevealAnimationController>();
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<SeasonPassDataProvider> m_dataProvider;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace seasonpass
}  // namespace game::events
