// Boosters as others ask for them: advice, campaigns with sponsors, looks.
#pragma once
#include <string>

#include "engine/core/Math.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/Initializable.h"

namespace game {
class Entity;
class Image;
class PuppetData;
class Sprite;
}  // namespace game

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

class IBrandedSpellManager : public virtual runtime::IInitializable {  // a booster that a partner pays for
public:
    virtual bool IsActive() = 0;
    virtual Ref<Entity> CreateBooster() = 0;                     // the template
    virtual void SetBoosterSprite(const Ref<Image>& image) = 0;  // nothing without a campaign
    virtual bool SetBannerSprite(const Ref<Image>& image) = 0;   // whether it was set
    virtual std::string GetBrandUrl() = 0;
    virtual bool IsNonAdSpell() = 0;
    virtual std::string GetCampaignName() = 0;
    virtual int GetSpawnedBoostersCount() = 0;
    virtual Ref<signals::IObservableFromEvent<bool>> OnStateActivated() = 0;
};

class IBoosterCollectEffect {  // on the effect that an event shows where boosters form
public:
    virtual ~IBoosterCollectEffect() = default;
    virtual Vec2 BoosterSpawned(int boosterType, Vec2 position) = 0;  // where the effect plays
};

class ISuperBombEvent {  // the event whose reward follows the third bird
public:
    virtual ~ISuperBombEvent() = default;
    virtual bool SuperBombActive() = 0;     // it is charged
    virtual float WaitBeforeExplode() = 0;  // seconds, at least, after the bird was set off
    virtual float SizeModifier() = 0;
};

// The pictures of boosters. The third bird wears the super bomb's while that is active.
class IBoosterSkinHandler {
public:
    virtual ~IBoosterSkinHandler() = default;
    virtual Ref<Sprite> GetBoosterIcon(records::BoosterType type) = 0;
    virtual Ref<Sprite> GetBoosterIcon(records::PreLevelBoosterID id) = 0;
    virtual Ref<Sprite> GetBoosterIcon(const std::string& itemId) = 0;
    virtual Ref<Sprite> GetSuperBombBackgroundIcon(const std::string& booster, bool isSelected) = 0;
    virtual Ref<Sprite> GetSuperBombFlyerIcon() = 0;
    virtual Ref<Sprite> GetGuskIcon() = 0;
    virtual Ref<Sprite> GetGuskSprite() = 0;  // always its own
    virtual Ref<PuppetData> GetGuskSkeletalAnimation() = 0;
    virtual Ref<Sprite> GetUnlimitedGuskIcon() = 0;
    virtual Ref<Sprite> GetBoosterShopIcon(const std::string& shopItemId) = 0;
    virtual Ref<PuppetData> GetBoosterSkeletalAnimation(const std::string& itemId) = 0;
};

}  // namespace game::contracts
