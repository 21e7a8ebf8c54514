// The contracts for booster advice, sponsored campaigns and booster skins.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/Initializable.h"

namespace game::signals {
template <class... A> class IObservableFromEvent;
}

namespace game::contracts {

class IBoosterAdviceManager {
public:
    virtual ~IBoosterAdviceManager() = default;
    virtual bool ShouldShowBoosterAdvice(bool isExitLevel) = 0;
};

class IBoosterAdviceManagerCheats {
public:
    virtual ~IBoosterAdviceManagerCheats() = default;
    virtual void ResetStats() = 0;
};

class IBoosterManagerCheats {
public:
    virtual ~IBoosterManagerCheats() = default;
    virtual Ref<Entity> CreateBooster(records::BlastFlag boosterType, int matched, Vec2 position,
                                      records::BoosterFormType createType, bool isBrandedSpell, bool isMergeable) = 0;
};

class IBrandedSpellManager : public virtual runtime::IInitializable {  // Manages a booster that a partner sponsors.
public:
    virtual bool IsActive() = 0;
    virtual Ref<Entity> CreateBooster() = 0;                     // Returns the template.
    virtual void SetBoosterSprite(const Ref<Image>& image) = 0;  // Does nothing without a campaign.
    virtual bool SetBannerSprite(const Ref<Image>& image) = 0;   // Returns whether the sprite was set.
    virtual std::string GetBrandUrl() = 0;
    virtual bool IsNonAdSpell() = 0;
    virtual std::string GetCampaignName() = 0;
    virtual int GetSpawnedBoostersCount() = 0;
    virtual Ref<signals::IObservableFromEvent<bool>> OnStateActivated() = 0;
};

class IBoosterCollectEffect {  // It is implemented by the effect that an event shows where boosters form.
public:
    virtual ~IBoosterCollectEffect() = default;
    virtual Vec2 BoosterSpawned(int boosterType, Vec2 position) = 0;  // Returns the position where the effect plays.
};

class ISuperBombEvent {  // The live event whose reward is a stronger third bird.
public:
    virtual ~ISuperBombEvent() = default;
    virtual bool SuperBombActive() = 0;     // True while it is charged.
    virtual float WaitBeforeExplode() = 0;  // The least wait in seconds after the bird was set off.
    virtual float SizeModifier() = 0;
};

// Provides the pictures of boosters. The third bird uses the super bomb's while that is active.
class IBoosterSkinHandler {
public:
    virtual ~IBoosterSkinHandler() = default;
    virtual Ref<Sprite> GetBoosterIcon(records::BoosterType type) = 0;
    virtual Ref<Sprite> GetBoosterIcon(records::PreLevelBoosterID id) = 0;
    virtual Ref<Sprite> GetBoosterIcon(const std::string& itemId) = 0;
    virtual Ref<Sprite> GetSuperBombBackgroundIcon(const std::string& booster, bool isSelected) = 0;
    virtual Ref<Sprite> GetSuperBombFlyerIcon() = 0;
    virtual Ref<Sprite> GetGuskIcon() = 0;
    virtual Ref<Sprite> GetGuskSprite() = 0;  // Ignores the super bomb.
    virtual Ref<PuppetData> GetGuskSkeletalAnimation() = 0;
    virtual Ref<Sprite> GetUnlimitedGuskIcon() = 0;
    virtual Ref<Sprite> GetBoosterShopIcon(const std::string& shopItemId) = 0;
    virtual Ref<PuppetData> GetBoosterSkeletalAnimation(const std::string& itemId) = 0;
};

}  // namespace game::contracts
