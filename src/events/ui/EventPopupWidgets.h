// Small components of event popups: the podium, an avatar that is a prize, a link to another event, and a tooltip.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/signals/Disposables.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class EventRewardService;
struct Leaderboard;

class EventPodium : public Component {  // Its template is ui/events/Podium.
public:
    void Describe(Fields& f) override;
    void Setup(const Leaderboard& leaderboard, bool isNimbraPeak);  // A place without a player stays as it is.

private:
    std::vector<Ref<RichText>> m_podiumNames;
    std::vector<Ref<shell::FrameBadge>> m_podiumAvatars;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

class EventFrameBadge : public shell::FrameBadge {  // Its template is ui/events/AvatarPrize.
public:
    void Describe(Fields& f) override;
    void SetupBadge(const Ref<records::BadgeData>& badgeData, bool collected, int tier);  // The tier counts from 0.
    void ShowAvatarOnly(const Ref<records::BadgeData>& badgeData);

private:
    Ref<Entity> m_check, m_lock;
    Ref<RichText> m_tierTxt;
};

// Replaces its popup with that of a related event, or with another one of the same event. Whatever waited for the first
// popup then waits for the second.
class EventPopupSwapButton : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Setup(const Ref<Event>& targetEvent);                                    // Without an event, the button hides.
    void Setup(const Ref<Event>& targetEvent, const Ref<Entity>& popupTemplate);  // It also hides without a template.
    void UpdateNotificationIcon();
    void UpdateOfflineStatus();
    Ref<ui::Popup> SwitchPopup();  // It returns the new popup, or null if this one stays.

private:
    void SetTarget(const Ref<Event>& targetEvent);
    Ref<Event> TargetEvent();
    bool ShowsOfflineNotice(const Ref<Event>& target);
    Ref<ui::Popup> OpenTarget(const Ref<Event>& target);

    Ref<ui::Popup> m_parentPopup;
    Ref<Image> m_notificationIcon, m_offlineIcon;
    Ref<Button> m_button;
    ui::LocalizationKey m_offlineLocalizationKey{"EVENTS/POPUPS/offline"};
    std::string m_targetEventId;
    Ref<Entity> m_targetTemplate;  // If it is null, the event chooses its popup.
    signals::CompositeDisposable m_subscriptions;

    Inject<EventManager> m_eventManager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IPopupService> m_popupService;
    Inject<EventRewardService> m_eventRewardService;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

// The template binds it:  "Button": { "onClick": [ "TooltipTrigger.TriggerTooltip" ] }
class TooltipTrigger : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void TriggerTooltip();

private:
    ui::LocalizationKey m_tooltipLocalizationKey;
    Ref<ui::ToolTip> m_toolTipPrefab;
};

}  // namespace game::events
