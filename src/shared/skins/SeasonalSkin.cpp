#include "shared/skins/SeasonalSkin.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteAtlas.h"
#include "framework/data/StoredFields.h"

namespace game::skins {

void SeasonalSkin::Describe(Fields& f) {
    STORED(Version, TransitionAtlas, TransitionBirds, TransitionMatchables, BoosterRusk, BoosterQuillo, BoosterGusk,
           ProgressRuskSkin, ProgressRusk, PigLockSkinPrefix);
}

CONFIG_ASSET(SeasonalSkin);

// --- what lies on this device

void SeasonalSkinData::Describe(Fields& f) {
    STORED(ActiveSkinName, ActiveSkinPath, DownloadedSkinName, DownloadedSkinPath);
}

std::string SeasonalSkinData::GetSkinPath(const std::string& skinName) {
    auto data = Get();
    if (skinName.empty() || skinName == data.ActiveSkinName) return data.ActiveSkinPath;
    return skinName == data.DownloadedSkinName ? data.DownloadedSkinPath : "";
}

void SeasonalSkinData::SetDownloadInfo(bool isActive, const std::string& skinName, const std::string& skinPath) {
    auto data = Get();
    auto& name = isActive ? data.ActiveSkinName : data.DownloadedSkinName;
    auto& path = isActive ? data.ActiveSkinPath : data.DownloadedSkinPath;
    if (name == skinName && path == skinPath) return;  // The disk is slow, and this runs at every start.
    name = skinName;
    path = skinPath;
    Set(data);
}

// --- what is worn

void SeasonalSkinHelper::Reset() {
    s_loadedSeasonalSkin = nullptr;
    s_debugLog.clear();
}

STATIC_RESET(TakeOffSeasonalSkin) { SeasonalSkinHelper::Reset(); }

std::string SeasonalSkinHelper::Status() {
    auto path = SeasonalSkinData::Get().ActiveSkinPath;
    std::string status = "activeSkinPath = " + (path.empty() ? "EMPTY" : path) +
                         ", isLoaded = " + (s_loadedSeasonalSkin ? "True" : "False");
    return s_debugLog.empty() ? status : status + ", " + s_debugLog;
}

static void Exchange(SeasonalSkinHelper::Sprites& sprites, const SeasonalSkinHelper::Sprites& by) {
    for (std::size_t i = 0; i < std::min(sprites.size(), by.size()); ++i)
        if (by[i]) sprites[i] = by[i];
}

void SeasonalSkinHelper::ApplyTransitionSprites(Sprites& birds, Sprites& matchables) {
    if (!s_loadedSeasonalSkin) return;
    Exchange(birds, s_loadedSeasonalSkin->TransitionBirds);
    Exchange(matchables, s_loadedSeasonalSkin->TransitionMatchables);
}

void SeasonalSkinHelper::ApplyBoostersSkins(const Ref<Puppet>& rusk, const Ref<Puppet>& quillo,
                                            const Ref<Puppet>& gusk) {
    if (!s_loadedSeasonalSkin) return;
    ApplyBoosterSkin(rusk, s_loadedSeasonalSkin->BoosterRusk);
    ApplyBoosterSkin(quillo, s_loadedSeasonalSkin->BoosterQuillo);
    ApplyBoosterSkin(gusk, s_loadedSeasonalSkin->BoosterGusk);
}

void SeasonalSkinHelper::ApplyBoosterSkin(const Ref<Puppet>& booster, const Skeleton& skin) {
    if (!skin) return;
    if (skin->SkeletonData) booster->SetData(skin->SkeletonData);
    if (skin->Material) booster->SetMaterial(skin->Material);
}

void SeasonalSkinHelper::ApplyProgressRuskSkin(const Ref<Puppet>& graphic) {
    if (!s_loadedSeasonalSkin) return;
    auto& skin = s_loadedSeasonalSkin->ProgressRusk;
    ApplyBoosterSkin(graphic, skin);
    if (skin && skin->SkeletonData) graphic->Restart();
    if (auto& name = s_loadedSeasonalSkin->ProgressRuskSkin; !name.empty()) graphic->SetSkin(name);
}

std::string SeasonalSkinHelper::PigLockSkinPrefix() {
    return s_loadedSeasonalSkin ? s_loadedSeasonalSkin->PigLockSkinPrefix : "";
}

}  // namespace game::skins
