// The meta game and the platform: modes, consents, screens, offers, notifications, cutscenes.
#pragma once
#include "engine/core/Delegate.h"
#include "foundation/records/GameModes.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::contracts {

enum class ConsentAnswer : int;

struct ActiveGameModeChangedSignal {
    records::LevelType Mode;
    records::GameModeRules Rules;
};

struct RequestConsentsUpdate {};

struct GdprConsentUpdated {
    ConsentAnswer Answer{};
};

struct GooglePlayAuthenticated {};

struct MetaScreenChangedSignal {
    int MetaScreenIndex = 0;
    bool IsDrag = false;
};

struct EventJoinedSignal {};

struct TeamJoinedSignal {};

struct LifeSentSignal {};

struct UIVisibilityEvent {
    bool Visible = false;
};

struct Pressed {};

struct BannerHighlightOpen {};

struct BannerHightlightClosed {};

struct SoftForceUpdateEvent {};

struct RequestUnreadMessageCount {};

struct UnreadMessageCountUpdated {
    int UnreadMessageCount = 0;
};

struct NotificationRequestEvent {  // Asks the device to show a notification while the game is not running.
    std::string NotificationId, TitleOverride, MessageOverride;
    int InternalIdOverride = 0;
    bool ForceSchedule = false;
    double DeliveryTime = 0;  // Seconds since 1970, UTC.
    std::string Text() const;
};

struct NotificationCancelEvent {
    std::string NotificationId;
    int InternalNotificationId = 0;
};

struct OfferBannerEvent {
    Ref<ui::IPopup> ParentPopup;
    std::string ScreenName, OfferGroup;
};

struct OffersUpdatedEvent {};

struct GameStartOfferTriggeredEvent {};

struct OpenReceivedLivesPopupEvent {
    std::string Placement;
    Parameters Analytics;
    Action<int> OnClosed;  // Passes the number of lives received.
};

struct OpenCutsceneEvent {
    std::string AnalyticsEventName, SceneName;
    bool ActivatedByPlayer = false;
    Action<> OnClose;
};

struct CloseCutsceneEvent {
    bool Skipped = false;
};

}  // namespace game::contracts
