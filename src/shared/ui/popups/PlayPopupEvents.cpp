// GenericPlayPopup: what the win streak, the super bomb and the wager show on it.
#include "engine/core/Game.h"
#include "framework/data/InputBridge.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPlayPopupEvents.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/events/Event.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/popups/GenericPlayPopup.h"

namespace game::events {
class SuperBombEvent;
}

namespace game::ui {

using namespace contracts;

static bool RunsWithinADay(const Ref<IEvent>& announced) {
    constexpr int64_t DAY = 24LL * 60 * 60 * 1000;
    auto event = announced.As<events::Event>();
    int64_t now = bases::ClientOperationManagerBase::ServerUtcTime();
    // Asking with a time one day ahead makes an event count as started up to 24 hours early, while
    // its end is tested against the present. An event that starts in 10 hours passes; one that
    // starts in 30 does not. The times are in milliseconds.
    return event && event->HasEventStarted(now + DAY) && !event->HasEventEnded(now);
}

void GenericPlayPopup::ShowWinStreakState() {
    auto streak = m_winStreakEventManager->GetParticipatingEvent();
    // Only this type gets the combined layout. Another streak type, or none, shows the boosters
    // alone.
    bool hasStreak = streak && streak->EventType() == records::EventType::WinStreakRefreshed;
    m_uiStateSwitcher->ChangeState(hasStreak ? "WinstreakAndBoosters" : "Boosters");
}

void GenericPlayPopup::WinStreakInfoPressed() { m_winStreakEventManager->ShowInfoPopup({}, {}); }

// Adds a badge for the current event, or for one that starts within a day and that IsForeshadowed
// accepts. Having no event, configuration or skin is normal and ends quietly; a missing root is
// logged only once there is a skin to show.
void GenericPlayPopup::ShowSuperBombBadge() {
    auto bomb = m_eventQuery->GetFirstEventOfType<ISuperBombEvent>().As<IEvent>();
    auto configuration = bomb ? m_eventConfigurationProvider->GetConfiguration(bomb) : nullptr;
    auto skin = configuration ? configuration->Skin() : nullptr;
    if (!skin || !skin->SuperBombConfigs) return;
    if (!m_superBombRoot) return LogError("GenericPlayPopup Superbomb Root for badge is not assigned!");
    bool isCurrent = bomb == m_eventQuery->GetEndedOrCurrentEvent<events::SuperBombEvent>();
    if (!isCurrent && !(RunsWithinADay(bomb) && IsForeshadowed(*bomb))) return;

    // The finger is the root's first child in the template. It must be fetched before the badge is
    // added, because SetFirstSibling then gives that place to the badge.
    if (m_superBombRoot->ChildCount() > 0) m_superBombFinger = m_superBombRoot->Child(0);
    auto badge = Instantiate(skin->SuperBombConfigs->PlayPopupTemplate, m_superBombRoot, m_diContainer);
    badge->SetFirstSibling();
    m_popupSuperBombIndicator = badge->FindInChildren<IPlayPopupSuperBombIndicator>(Include::Inactive);
    m_popupSuperBombIndicator->Setup(bomb, isCurrent);
    if (m_superBombFinger) m_superBombFinger->SetActive(ShouldShowSuperBombTutorial());
}

// An upcoming event is shown a few levels ahead of time.
bool GenericPlayPopup::IsForeshadowed(const IEvent& upcoming) const {
    int levelsAhead = m_gameParameters->Data()->superBombForeshadowingThresholdLevels;
    // With a threshold of 3 and a required level of 20, the badge shows on levels 17 to 19. On 16
    // it is too early, and on 20 no levels are left, so this returns false. The player level is a
    // separate condition.
    int levelsLeft = upcoming.RequiredSagaLevel() - m_coreProgress->CurrentLevelNumber();
    return m_coreProgress->PlayerLevel() >= upcoming.RequiredPlayerLevel() && levelsLeft > 0 &&
           levelsLeft <= levelsAhead;
}

void GenericPlayPopup::ShowWagerLossAversion() {
    if (!m_wagerEventManager->NeedsLossAversionAnimation()) return;
    auto wager = m_eventQuery->GetActiveEvent(records::EventType::Wager);
    if (!wager) return;
    // The animation may finish after the popup is gone, hence the check. The flag is polled by
    // RemoveWhenSeen, which does the removal.
    auto onDone = [self = Ref(this)] {
        if (self) self->m_lossAversionEnded = true;
    };
    if (auto animation = m_coreEventHooks->CreateLossAversionAnimation(wager, Owner(), onDone))
        StartRoutine(RemoveWhenSeen(animation));
}

Routine GenericPlayPopup::RemoveWhenSeen(Ref<Entity> animation) {
    constexpr float SHORTEST = 0.2f, LONGEST = 6;
    // Lasts 6 seconds at most. The end of the animation or a held key or touch cuts it short, but
    // not within the first 0.2 seconds, so a touch still held from before does not skip it at
    // once. Unscaled time keeps the limit independent of the game's time scale.
    for (float timer = 0; timer < LONGEST; timer += Time::UnscaledDelta()) {
        if (timer > SHORTEST && (m_lossAversionEnded || data::InputBridge::AnyKeyOrTouchHeld())) break;
        co_await Frames();
    }
    // Something else may have destroyed the animation while the routine waited.
    if (!animation) co_return;
    animation->SetActive(false);
    Destroy(animation);
}

}  // namespace game::ui
