// The main popup of the river rush. It plays what has happened on the river since the last visit, and then leads on: to
// the gifts at the top, to the next attempt after a loss, or back to the level.
#pragma once
#include "events/kinds/riverrush/ReverOzuzRewards.h"
#include "events/ui/EventPopup.h"
#include "shared/Forward.h"

namespace game::landing {
class LandingScreenManager;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events {
class EventInMemoryCache;
}

namespace game::events::riverrush {

class ReverOzuzStones;

class ReverOzuzEventPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void BackButtonPress() override;

protected:
    void OnDisappearing() override;

private:
    class Blocked {  // While it exists, taps do not reach the river. It also ends with a routine that fails.
    public:
        explicit Blocked(const Ref<CanvasGroup>& group);
        ~Blocked();
        Blocked(const Blocked&) = delete;

    private:
        Ref<CanvasGroup> m_group;
    };

    Ref<ReverOzuzEvent> River();  // The present record, or the last one if the event has gone.
    void BuildRiver();
    void RefreshTexts();
    void OnEventFinished();

    // --- what is played first
    Routine Play();
    Routine PlayLoss();
    Routine PlayRescue();
    void TapToSkip();  // It ends the animations of a loss, and afterwards closes the popup.

    // --- what follows
    Routine AskToCross();  // Ends when the player has decided. Whoever declines leaves the popup.
    Routine Celebrate();
    Routine ChooseGift();
    Routine TakeGift(std::string bundleId);
    Routine CrossToNextRiver(bool isOnOldRiver);
    void ShowNewRound(const std::string& text);
    Routine Fade(float from, float to);
    void ShowLostRound();
    void Rest();  // The player may look around, or the popup closes by itself after a level.

    // --- the view
    int PlaceAfterLevel();
    void ScrollTo(const Ref<Entity>& place);
    Routine Scroll(Ref<Entity> place);
    void GoToTopButtonClicked();
    void GoToPlayerButtonClicked();
    void ShowArrows();
    void ClickPlayButton();

    Ref<ReverOzuzStones> m_stones;
    Ref<ScrollView> m_scrollRect;
    Ref<CanvasGroup> m_scenery;  // The river and the buttons around it.
    Ref<Entity> m_playButton, m_topArrow, m_bottomArrow;
    Ref<ui::LocalizedRichText> m_roundText;
    Ref<RichText> m_roundProgressText;
    Ref<Entity> m_rewardSelectionPopup, m_optInPopup;  // Templates.
    Ref<Entity> m_tapToSkipOverlay;
    Ref<ClipPlayer> m_newRoundAnimation;
    Ref<ui::LocalizedRichText> m_newRoundTitle, m_newRoundContent;
    Ref<ClipPlayer> m_fallDownOverlay;  // The rescue.
    Ref<Puppet> m_playerRescuedAnimation;
    std::vector<Ref<ui::FrameBadgeBase>> m_ownBadges;  // They show the player's avatar outside the river.
    Ref<ClipPlayer> m_celebrationOverlay;
    Ref<ui::LocalizedRichText> m_celebrationTitle;
    Ref<Button> m_celebrationButton;
    std::vector<std::string> m_celebrationTitleKeys;  // For the first at the top, the second and so on.
    Ref<Image> m_fadeImage;
    float m_autoCloseDelay = 2.5f, m_newRoundAnimationDuration = 1.8f;  // In seconds.

    std::string m_eventId;
    bool m_isOpenedFromLevelEnd = false, m_isFalling = false, m_skipsLoss = false;
    bool m_isAtGifts = false;  // From the celebration on, until the next river.
    int m_newPositionAfterProgress = 0;
    RoutineHandle m_scrolling;

    Inject<ReverOzuzEventManager> m_manager;
    Inject<ReverOzuzCoreEvent> m_coreEvent;
    Inject<EventInMemoryCache> m_memory;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
    Inject<server::ClientOperationManager> m_operations;
};

}  // namespace game::events::riverrush
