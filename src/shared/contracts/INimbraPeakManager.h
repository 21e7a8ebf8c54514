// The peak: levels for those who have played all others, while its event runs.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "shared/Forward.h"

namespace game::events {
class NimbraPeakEvent;
}

namespace game::contracts {

class INimbraPeakManager {
public:
    virtual ~INimbraPeakManager() = default;
    virtual bool IsParticipatingInEvent() = 0;
    virtual Ref<events::NimbraPeakEvent> GetCurrentEvent() = 0;
    virtual std::string GetCurrentLevelName() = 0;
    virtual int GetCurrentLevelNumber() = 0;  // Returns -1 without an event.
    virtual bool IsCurrentEventActive(int levelNumber) = 0;
    virtual std::vector<int> GetNextLevelsList() = 0;
    virtual Ref<ui::IPopup> OpenNimbraPeakPlayPopup() = 0;
    virtual int CachedMaxSagaLevel() = 0;  // The last level of the saga.
    virtual int CurrentEventLevelCount() = 0;
    virtual void SetCurrentEventLevelCount(int count) = 0;
    virtual bool UseNewNimbraPeak() = 0;
    virtual void LoadLevelInfo() = 0;
    virtual std::string GetLevelTagForCurrentLevel() = 0;
    virtual bool HasLevelContentForEvent() = 0;
    virtual bool IsNimbraPeakThemingActive() = 0;  // The event names a world, and the player takes part in it.
    virtual std::string GetThemeWorldId() = 0;
};

}  // namespace game::contracts
