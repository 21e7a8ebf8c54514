// The screen of a run: the doors of the floor where the player stands, the prizes so far, and the tower above.
#pragma once
#include "events/kinds/tower/TowerDoors.h"
#include "events/kinds/tower/TowerStages.h"
#include "events/ui/EventPopup.h"
#include "shared/Forward.h"

namespace game::events::tower {

class TowerOfFortuneEventPopup;

class ITowerOfFortuneControls {  // The developers' buttons. They are bound only in their builds.
public:
    virtual ~ITowerOfFortuneControls() = default;
    virtual void Setup(const Ref<TowerOfFortuneEventPopup>& popup, const std::string& eventId) = 0;
};

class TowerOfFortuneEventPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;

    void ShowRunAsItIs();  // After each floor, and when a choice was refused.
    // Without an answer, the door may have been opened all the same. While the server stays away, the tower closes.
    void GoOnAfterError();
    void ShowSelectionOverLay(bool show);

    const Ref<TowerOfFortuneCardSelector>& CardSelector() const { return m_cardSelector; }

protected:
    void OnAppeared() override;
    void OnDisappearing() override;

    bool CoversHomeScreen() const override { return true; }

private:
    void ShowRun(const TowerOfFortuneEvent& evt);
    void ResumePig(const TowerOfFortuneEvent& evt);
    void OnCardSelected(int localCardIndex, bool wasPig, PrizeItem resultItem);
    Routine RewardAnimationRoutine(int localCardIndex);
    Routine ShowFailRoutine(int localCardIndex);
    Routine ShowPigSequence(int localCardIndex);
    Routine ShowPigSequenceWithPigFlyingAway(int localCardIndex);
    void SendPigAway(float delay);
    Routine FlyToPrizePool(int localCardIndex, PrizeItem item);
    void ShowCompletion(const std::string& eventId);
    void OnContinue(int coinCost);
    void OnConnectionLost();
    void OnCashOutSelected();
    void OnLootInfoButtonPressed();
    void ShowQuitPopup();
    void SetSafeStageIndicatorVisible(bool visible, const std::string& textKey = "");
    void SetHostAnimation(const std::string& appearAnimation, const std::string& idleAnimation);

    Ref<TowerOfFortunePrizePool> m_prizePool;
    Ref<TowerOfFortuneCardSelector> m_cardSelector;
    Ref<TowerOfFortuneStageProgressView> m_stageProgressView;
    Ref<Entity> m_quitPopupTemplate, m_failPopupTemplate, m_completionPopup;
    Ref<Puppet> m_oltmarkSkeleton;
    Ref<Entity> m_safeStageIndicator, m_claimButton, m_dontShowWhenExitBlocked;
    Ref<ui::LocalizedRichText> m_speechBubbleText;
    Ref<Image> m_selectionOverlay;
    float m_waitBeforeNextRound = 0.5f, m_waitAfterPigReveal = 1;
    float m_safeStageIndicatorShowDuration = 0.3f, m_safeStageIndicatorHideDuration = 0.2f;
    Ref<TowerOfFortuneStageLightController> m_lightController;

    bool m_flowActive = false, m_isSafeStageIndicatorHiding = false;
    std::optional<PrizeItem> m_justAddedReward;  // It bounces when the next floor shows.
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<TowerOfFortuneAnalytics> m_analytics;
    Inject<TowerOfFortuneAudioHandler> m_audio;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<ITowerOfFortuneControls> m_controls{Optional};
};

}  // namespace game::events::tower
