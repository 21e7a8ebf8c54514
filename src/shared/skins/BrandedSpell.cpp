/*
 * Decides for which levels a campaign's booster comes into play, and fetches the look that goes
 * with it. The checks read SpellData and cope with its absence, and RequirementsMeet joins them
 * into one answer. LoadBrandedSpellSkin asks the bundle manager to prepare the campaign's bundle,
 * and its callback fills Skin through SetupBrandedAdAssets before it reports to onDone.
 */
#include "shared/skins/BrandedSpell.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/bundles/ContentBundle.h"

namespace game::skins {

void BrandedSpellSkin::Describe(Fields& f) {
    STORED(m_boosterSprite, m_bannerSprite, m_joinPopup, m_completedPopup, m_infogramPopup, m_boosterTemplate);
}

CONFIG_ASSET(BrandedSpellSkin);

const std::vector<int>* BrandedSpellData::Range() const {
    return SpellData && !SpellData->levelsRange.empty() ? &SpellData->levelsRange : nullptr;
}

bool BrandedSpellData::IsAllowedDifficulty(int difficulty) const {
    return !SpellData || std::ranges::count(SpellData->difficultiesNotAllowed, difficulty) == 0;
}

// Both ends count: with {20, 40}, levels 20 and 40 pass and 41 does not. A list that has any
// length but two admits no level.
bool BrandedSpellData::IsAllowedLevel(int level) const {
    auto range = Range();
    return !range || (range->size() == 2 && range->front() <= level && level <= range->back());
}

// Without a brand URL an allowed level is enough, even when there is no range. Otherwise {20, 40}
// starts the loading at 19, which IsAllowedLevel still refuses.
bool BrandedSpellData::ShouldStartLoading(int level) const {
    if (NonAdVersion() && IsAllowedLevel(level)) return true;
    auto range = Range();
    return range && range->size() == 2 && level >= range->front() - 1;
}

bool BrandedSpellData::RequirementsMeet(int difficulty, int sagaLevel, int completedLevels) const {
    return SpellData && IsAllowedLevel(sagaLevel) && completedLevels >= SpellData->requiredLevelsBeforeImpression &&
           IsAllowedDifficulty(difficulty);
}

void BrandedSpellData::SetupBrandedAdAssets(const bundles::ContentBundle& bundle) {
    auto skins = bundle.LoadAllAssets<BrandedSpellSkin>();
    // A bundle without a skin leaves Skin as it was.
    if (!skins.empty()) Skin = skins.front();
}

void LoadBrandedSpellSkin(const Ref<bundles::AssetBundleManager>& manager, const Ref<BrandedSpellData>& campaign,
                          Action<bool> onDone) {
    if (!campaign || !campaign->SpellData || campaign->SpellData->assetBundle.empty()) return onDone(false);
    std::string name = campaign->SpellData->assetBundle;
    // The callback may run after this function has returned, so it captures its own copies of
    // manager, campaign, name and onDone.
    auto onPrepared = [=](bundles::BundleState state) {
        auto loaded = state == bundles::BundleState::Failed ? nullptr : manager->LoadAssetBundle(name);
        auto bundle = loaded ? loaded->AssetBundle() : nullptr;
        if (bundle) campaign->SetupBrandedAdAssets(*bundle);
        // True stands for the bundle, not for the skin: callers still have to check Skin for null.
        onDone(static_cast<bool>(bundle));
    };
    manager->LoadAssetBundle(name, onPrepared, /*forceUpdate=*/false, /*initializeBundle=*/true);
}

}  // namespace game::skins
