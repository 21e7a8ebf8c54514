// The popups around a run: before it, after the pig, before leaving with the prizes, and at the top.
#pragma once
#include "events/kinds/tower/TowerPrizePool.h"
#include "events/ui/EventPopup.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::events::tower {

class TowerOfFortuneIntroPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void StartRunButtonPressed();

private:
    Task<> StartRunAsync();

    Ref<Button> m_startRunButton;
    Ref<ui::LocalizedRichText> m_startRunButtonText;
    Ref<RichText> m_ticketCountText;
    bool m_isStarting = false;
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<TowerOfFortuneAnalytics> m_analytics;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

class TowerOfFortuneFailPopup : public ui::Popup {
public:
    struct Choices {
        Action<int> onContinue;  // Gets the coins that were spent.
        Action<> onLeave, onConnectionMissing;
        Action<> onRefused;  // The run has changed meanwhile.
    };

    void Describe(Fields& f) override;
    void OnStart() override;

    void BackButtonPress() override {}

    void Setup(const std::string& eventId, Choices choices);
    void ContinueButtonPressed();
    void LeaveButtonPressed();

private:
    Task<> ContinueAsync();
    Task<> LeaveAsync();
    bool LeavesWithoutConnection(const std::string& wish);

    Ref<Button> m_continueButton, m_leaveButton;
    Ref<ui::LocalizedRichText> m_bodyText, m_continueButtonText;
    ui::LocalizationKey m_bodyTextKeyWithContinue, m_bodyTextKeyNoContinue;
    Ref<TowerOfFortunePrizePool> m_prizePool;

    std::string m_eventId;
    Choices m_choices;
    bool m_isWaiting = false;
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<inventory::InventoryBase> m_inventory;
};

class TowerOfFortuneQuitPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void Setup(const std::string& eventId, Action<> onLeave);

    void StayButtonPressed() { Close(); }

    void LeaveButtonPressed();

private:
    Task<> LeaveAsync();

    Ref<Button> m_stayButton, m_leaveButton;
    Ref<TowerOfFortunePrizePool> m_prizePool;
    std::string m_eventId;
    Action<> m_onLeave;
    bool m_isLeaving = false;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<TowerOfFortuneAudioHandler> m_audio;
};

// Ends a run at the top, and then closes by itself.
class TowerOfFortuneCompletedPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Close() override;
    void Setup(const std::string& eventId);

private:
    Task<> LeaveAsync();

    Ref<Entity> m_feast;
    std::string m_eventId;
    bool m_isClosing = false;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<TowerOfFortuneAudioHandler> m_audio;
};

}  // namespace game::events::tower
