// BoosterSkinHandler: the pictures and puppets of boosters. The third bird wears the super bomb's while that is active.
// Its asset: content/config/BoosterSkins.json
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "shared/Forward.h"
#include "shared/contracts/IBoosters.h"

namespace game::difficulty {

class BoosterSkinHandler : public ConfigAsset, public contracts::IBoosterSkinHandler {
public:
    void Describe(Fields& f) override;
    bool IsSuperBombActive() const;
    Ref<Sprite> GetBoosterIcon(records::BoosterType type) override;
    Ref<Sprite> GetBoosterIcon(records::PreLevelBoosterID id) override;
    Ref<Sprite> GetBoosterIcon(const std::string& itemId) override;
    Ref<Sprite> GetGuskIcon() override;

    Ref<Sprite> GetGuskSprite() override { return m_guskIcon; }

    Ref<Sprite> GetBoosterShopIcon(const std::string& shopItemId) override;
    Ref<PuppetData> GetBoosterSkeletalAnimation(const std::string& itemId) override;
    Ref<PuppetData> GetGuskSkeletalAnimation() override;
    // Null while the super bomb is not active.
    Ref<Sprite> GetSuperBombBackgroundIcon(const std::string& booster, bool isSelected) override;
    Ref<Sprite> GetSuperBombFlyerIcon() override;
    Ref<Sprite> GetUnlimitedGuskIcon() override;

private:
    Ref<Sprite> m_defaultIcon, m_ruskIcon, m_quilloIcon, m_guskIcon;
    Ref<Sprite> m_superBombIcon, m_superbombUnlimitedIcon;
    Ref<Sprite> m_ruskShopIcon, m_quilloShopIcon, m_guskShopIcon;
    Ref<Sprite> m_superbombBackgroundIcon, m_superbombBackgroundSelectedIcon, m_superBombFlyerIcon;
    Ref<PuppetData> m_ruskSkeleton, m_quilloSkeleton, m_guskSkeleton, m_superBombSkeleton;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IGameModeService> m_gameModeService;
};

}  // namespace game::difficulty
