// The small popups of the river rush: the invitation, the question before each attempt, and the end.
#pragma once
#include "events/ui/EventInfoPopup.h"
#include "events/ui/EventPopup.h"
#include "shared/Forward.h"

namespace game::events {
class FlyingRewards;
}

namespace game::events::riverrush {

class ReverOzuzEvent;
class ReverOzuzEventManager;

class ReverOzuzOptInPopup : public ui::Popup {  // Closing it declines.
public:
    void Describe(Fields& f) override;

    void Setup(const ReverOzuzEvent& evt);

private:
    void OptIn();

    Ref<ui::LocalizedRichText> m_message;
    std::string m_eventId;
    Inject<ReverOzuzEventManager> m_manager;
};

// Whoever accepts the invitation is led on to the river.
class ReverOzuzEventJoinPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev) override;

    void SetCloseButton() override {}  // The template says what each button does.

protected:
    void OnDisappearing() override;

private:
    void OptIn();
    void ShowInfo();

    Ref<Entity> m_customInfoPopup;
    std::string m_eventId;
    bool m_hasAccepted = false;
    Inject<ReverOzuzEventManager> m_manager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::IEventUserPrefs> m_userPrefs;
    Inject<contracts::ITrustedTimeProvider> m_time;
};

class ReverOzuzEventEndPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;

protected:
    void OnDisappearing() override;

private:
    Ref<ui::LocalizedRichText> m_contentText;
    Ref<FlyingRewards> m_gift;  // For a player who had reached the top, but not chosen yet.
    Ref<Entity> m_giftTitle;
};

}  // namespace game::events::riverrush
