// The signals and contracts by which the parts of the season pass meet: its popup, its banner and the home screen.
#pragma once
#include "engine/core/Delegate.h"
#include "events/framework/EventInMemoryCache.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::events {

class SeasonPassEvent;

namespace seasonpass {

// Asks the home screen to wake up the pieces that were won since it was last shown.
struct StartReveal {
    Action<> OnComplete;   // It runs when the pieces are awake, or at once if there are none.
    bool IsTaken = false;  // The background sets this. Then it must call back, also if it is destroyed meanwhile.

    // Calls back at once if no background listens, as while another event has dressed the home screen.
    static void Send(Action<> onComplete);
};

struct DoublerReceived {};  // A doubler has flown into the banner.

class ISeasonPassBanner {  // The defaults are those of the locked banner.
public:
    using Analytics = const contracts::Parameters&;

    virtual ~ISeasonPassBanner() = default;
    virtual void Setup(const Ref<SeasonPassEvent>& ev) = 0;
    virtual Ref<Event> SelectedEvent() = 0;  // The pass, or its challenge after the last tier.
    virtual Ref<Entity> SceneObject() = 0;

    virtual Ref<Event> MainEvent() { return nullptr; }  // The pass. It is null for a locked banner.

    // Both callbacks run after the popup has closed, and receive whether one was shown.
    virtual void ShowEventPopup(Action<bool> callback, Analytics) { callback(false); }

    virtual void ShowStartEvent(Action<bool> callback, Analytics) { callback(false); }

    virtual void OnEventUpdate() {}

    virtual bool ChallengeModeActive() { return false; }

    virtual void RefreshSelectedEvent() {}

    virtual Ref<Entity> FlyersTarget() { return nullptr; }

    virtual EventInMemoryCache::ScoreAndPosition GetLastShownValues() { return {0, 0}; }

    virtual void UpdateProgress(int /*selectedEventScore*/, int /*selectedEventPosition*/) {}

    virtual void ShowDoublerIfPossible() {}
};

}  // namespace seasonpass
}  // namespace game::events
