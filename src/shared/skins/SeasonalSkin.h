// What the screens outside levels wear for a season: the look, where its bundles lie on this device, and who is dressed
// by it. Without a season all keep their own look.
//   SeasonalSkinHelper::ApplyBoostersSkins(rusk, quillo, gusk);
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"
#include "foundation/records/Presentation.h"
#include "shared/skins/DeviceRecord.h"

namespace game {
class SpriteAtlas;
}  // namespace game

namespace game::skins {

class SeasonalSkin : public ConfigAsset {
public:
    static constexpr int CurrentVersion = 1;
    void Describe(Fields& f) override;
    int Version = CurrentVersion;      // A skin of another version was made for other builds and is not used.
    Ref<SpriteAtlas> TransitionAtlas;  // The transition's sprites come from here. It may be missing.
    std::vector<Ref<Sprite>> TransitionBirds;
    std::vector<Ref<Sprite>> TransitionMatchables;  // The colours are red, green, blue, purple, orange and pink.
    Ref<records::SkeletalData> BoosterRusk, BoosterQuillo, BoosterGusk;
    std::string ProgressRuskSkin;  // The skin of the figure on the map.
    Ref<records::SkeletalData> ProgressRusk;
    std::string PigLockSkinPrefix;
};

// Kept with the device: the bundles of the present season and of the next.
struct SeasonalSkinData : DeviceRecord<SeasonalSkinData> {
    static constexpr auto Key = "SeasonalSkinData";
    std::string ActiveSkinName, ActiveSkinPath, DownloadedSkinName, DownloadedSkinPath;
    void Describe(Fields& f);

    static std::string GetSkinPath(const std::string& skinName);  // "": the active one's; empty when it is not here

    static std::string GetActiveSkinName() { return Get().ActiveSkinName; }

    static void SetDownloadInfo(bool isActive, const std::string& skinName, const std::string& skinPath);
};

class SeasonalSkinHelper {
public:
    static const Ref<SeasonalSkin>& LoadedSkin() { return s_loadedSeasonalSkin; }

    static void SetLoadedSkin(const Ref<SeasonalSkin>& skin) { s_loadedSeasonalSkin = skin; }

    static void SetDebugLog(std::string text) { s_debugLog = std::move(text); }

    static void Reset();
    static std::string Status();  // It is for developers.

    using Sprites = std::vector<Ref<Sprite>>;
    using Skeleton = Ref<records::SkeletalData>;
    static void ApplyTransitionSprites(Sprites& birds, Sprites& matchables);
    static void ApplyBoostersSkins(const Ref<Puppet>& rusk, const Ref<Puppet>& quillo, const Ref<Puppet>& gusk);
    static void ApplyBoosterSkin(const Ref<Puppet>& booster, const Skeleton& skin);
    static void ApplyProgressRuskSkin(const Ref<Puppet>& graphic);
    static std::string PigLockSkinPrefix();  // It may be empty.

private:
    static inline Ref<SeasonalSkin> s_loadedSeasonalSkin;
    static inline std::string s_debugLog;
};

}  // namespace game::skins
