// The main screen of the Nimbra pass: its track, the golden pass, and the way to the challenge. It plays what was
// reached since it was last open; then the player takes the gifts.
#pragma once
#include "events/ui/EventPopup.h"

namespace game::events {

class EventPopupSwapButton;
class NimbraPassEvent;

namespace nimbrapass {

class NimbraPassDataProvider;
class NimbraPassEventManager;
class NimbraPassPopupAnimator;
class NimbraPassRewardChallenge;
class NimbraPassRewardClaimer;
class NimbraPassScrollToTierButton;
class NimbraPassTierProgressBar;
class NimbraPassTrack;
class NimbraPassVipPurchaseView;

class NimbraPassPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void Close() override;  // While the track plays, this skips to its end. While the locks open, it does nothing.
    void OnInfoButtonClicked() override;
    void SetEndedState() override;
    Ref<contracts::IPopupContent> GetPopupContent() override;

protected:
    bool CoversHomeScreen() const override { return true; }

private:
    Ref<NimbraPassEvent> Pass();
    Ref<ui::Popup> ShowInfogram();
    Task<> ExplainFirstAsync();  // The track appears once the explanation closes.
    void SetupMainPopup(bool isNew);
    Task<> PlayProgressAsync(bool isNew);
    void ShowChallenge();
    void RememberShown();
    Task<> RevealOrbAsync();
    void ClaimFreeReward(int tier);
    void ClaimVipReward(int tier);

    Ref<Entity> m_mainPopup;
    Ref<NimbraPassTrack> m_track;
    Ref<NimbraPassPopupAnimator> m_animator;
    Ref<NimbraPassTierProgressBar> m_popupTierProgressBar;
    Ref<NimbraPassScrollToTierButton> m_scrollToOrbButton;
    Ref<NimbraPassVipPurchaseView> m_vipPurchaseView;
    Ref<NimbraPassRewardChallenge> m_challenge;
    Ref<EventPopupSwapButton> m_popupSwapButton;

    std::string m_eventId;
    bool m_isPlaying = false;  // The track still shows what was reached, or has yet to begin with it.
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<NimbraPassRewardClaimer> m_rewardClaimer;
};

}  // namespace nimbrapass
}  // namespace game::events
