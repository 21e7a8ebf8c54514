// Levels won in a row, and the boosters they give.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LiveEventEnums.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/contracts/ISceneObject.h"
#include "shared/contracts/Parameters.h"

namespace game::records {
struct WinStreakSpawnData;
}

namespace game::contracts {

ENUM(WinStreakType, WinStreakRefreshed, HatchlingWinStreak, TovinWinStreak)

class IWinStreakForCore {
public:
    struct BoosterDefinition {
        int BlastFlagIndex = 0, MatchCount = 0;
    };

    virtual ~IWinStreakForCore() = default;
    virtual void LevelFailed() = 0;
    virtual int GetStreak(bool limitToEventBoosterAmount) = 0;
    virtual void SetStreak(int streak) = 0;
    virtual int LastShownTokensPlayButtonCount() = 0;
    virtual void SetLastShownTokensPlayButtonCount(int count) = 0;
    virtual bool HasWinStreak() = 0;
    // The index is the length of the streak.
    virtual std::optional<BoosterDefinition> GetEventDefinitionForIndex(int index) = 0;
    virtual std::vector<records::WinStreakSpawnData> GetBoosterSpawnData() = 0;
    virtual WinStreakType GetWinStreakType() = 0;
};

class IWinStreakEventManager : public virtual IWinStreakForCore {
public:
    virtual bool HasLossAversion() = 0;
    virtual void LevelCompleted() = 0;
    virtual bool UseNewWinStreakBanner() = 0;
    virtual bool UseTovinWinStreak() = 0;
    virtual Ref<IEvent> GetParticipatingEvent() = 0;
    virtual int TiersCount() = 0;  // It is 0 without an event.
    virtual bool HasEventInfoBeenShown(const Ref<IEvent>& ev) = 0;
    virtual bool HasEventTutorialBeenShown(const Ref<IEvent>& ev) = 0;
    virtual void SetEventTutorialShown(const Ref<IEvent>& ev, bool shown) = 0;
    virtual int LastShownStreak() = 0;
    virtual void SetLastShownStreak(int streak) = 0;
    virtual void ShowInfoPopup(Action<bool> callback, const Parameters& analytics) = 0;
    virtual void JoinEvent(const Ref<IEvent>& ev, int popupLimitCount, Action<bool> callback) = 0;
    virtual int GetFlagIndex(records::BoosterType type) = 0;  // Returns the index of its BlastFlag.
};

class IWinStreakEventRefreshedManager {
public:
    virtual ~IWinStreakEventRefreshedManager() = default;
    virtual ui::LocalizationKey LossAversionText() = 0;  // It is empty without an event.
};

class IWinStreakBannerForCore : public virtual ISceneObject {
public:
    virtual void SetupCore(const Ref<IEvent>& ev, records::EventBannerLocation location) = 0;
};

}  // namespace game::contracts
