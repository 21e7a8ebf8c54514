// Services inside a level that others reach by contract.
#pragma once
#include <string>
#include <vector>

#include "foundation/records/enums/MoveEnums.h"
#include "foundation/records/enums/StatisticEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/ISceneObject.h"
#include "shared/contracts/Parameters.h"

namespace game::records {
struct TemplateInfo;
}

namespace game::contracts {

struct TutorialStepStartedEvent;

class IMoveQualityTracker {
public:
    virtual ~IMoveQualityTracker() = default;
    virtual int GetLevelEndBadMoveCount() const = 0;
    virtual bool DoLastMovesContainQualityEvents(int lastN, const std::vector<records::MoveQualityEvent>& types) = 0;
};

class ITemplateManager {
public:
    virtual ~ITemplateManager() = default;
    virtual Ref<records::TemplateInfo> GetSpawnableTemplateByGuid(
        const std::string& guid) = 0;  // Returns null if no template has that guid.
    virtual std::string GetSpawnableTemplateGuid(const Ref<Entity>& sceneTemplate) = 0;
};

class ITutorialHandler : public virtual ISceneObject {
public:
    virtual bool IsTutorialRunning() = 0;
    virtual const TutorialStepStartedEvent* LastTutorialStepEvent() = 0;  // Returns null before the first step.
};

class IMechanicTutorialBundleHandler {  // Loads the pictures that explain a new mechanic.
public:
    virtual ~IMechanicTutorialBundleHandler() = default;
    virtual Ref<bundles::LoadedAssetBundle> AssetBundle() = 0;
    virtual Ref<Sprite> GetSprite(const std::string& spriteName, const std::string& atlasName) = 0;
};

class ILockBase {
public:
    virtual ~ILockBase() = default;
};

class IPowerUpGoalControl : public virtual ISceneObject {
public:
    virtual void Initialize(const std::string& state) = 0;  // The state is the power-up's name.
};

class ILevelSummaryAnalyticsHandler {
public:
    virtual ~ILevelSummaryAnalyticsHandler() = default;
    virtual void TrySendLevelSummaryAnalytics(records::SummaryTrigger summaryTrigger) = 0;
    // Keeps a summary, to be sent later should the game end without one.
    virtual void RefreshCachedLevelSummaryAnalytics(records::SummaryTrigger summaryTrigger) = 0;
    virtual void SendCachedLevelSummaryAnalyticsIfAny() = 0;
    virtual void SetAdButtonBoosterSeen(int value) = 0;
    virtual void ResetAdButtonBoosterUsed() = 0;
    virtual void SetAdButtonUsed(int boosterType) = 0;
    virtual void SetLevelLoadTime(float loadTime) = 0;  // In seconds.
    virtual void ResetMoveThrottleCounter() = 0;
};

class ICoreModifiersManagerForCore {  // Makes levels easier or harder for this player.
public:
    virtual ~ICoreModifiersManagerForCore() = default;
    virtual void ApplyCoreModifiers() = 0;
    virtual Parameters GetLevelSummaryAnalytics() = 0;
    virtual bool AnyModifierAffectedDuringLevel() = 0;
    virtual void AddPlayerStateAnalytics(Json& parameters) = 0;
};

class ILegacyDifficultyManagerForCore {
public:
    virtual ~ILegacyDifficultyManagerForCore() = default;
    virtual float GetCurrentMultiplier() = 0;
    virtual float GetCurrentBonusBoosterWidth() = 0;
    virtual float GetCurrentBonusGuskSize() = 0;
};

}  // namespace game::contracts
