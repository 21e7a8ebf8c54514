// A live event that may show its popup between a level and what follows binds itself as one of these. All of them are
// asked after each level, in binding order.
#pragma once
#include "engine/core/Delegate.h"
#include "shared/Forward.h"

namespace game::contracts {

class ILevelEndPopup {
public:
    virtual ~ILevelEndPopup() = default;
    virtual Ref<IEvent> LevelEndEvent() = 0;  // By its type and the time left, the most urgent popup comes first.

    virtual bool NeedsLevelCompleteInteraction() { return false; }  // After a won level.

    virtual bool ShouldShowPopupAfterFailure() { return false; }  // After a lost one.

    virtual void ShowEventPopup(Action<bool> onComplete) = 0;  // It must call back even if there is nothing to show.
};

}  // namespace game::contracts
