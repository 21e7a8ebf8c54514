// The look of each world. Most skins are in content bundles, and only the current world's bundle stays loaded.
#pragma once
#include "engine/core/Task.h"
#include "engine/scene/Assets.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::sound {
class WorldRadioPacket;
}

namespace game::journey {

class WorldSkin : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    // The packs of levels take turns with CoreLevelSkin and the further skins. The first pack has the number 1.
    Ref<skins::CoreLevelSkin> LevelSkinForPack(int packNumber) const;

    Ref<Entity> MetaBackgroundTemplate;
    Ref<skins::CoreLevelSkin> CoreLevelSkin;
    std::vector<Ref<skins::CoreLevelSkin>> FurtherLevelSkins;
};

struct WorldVisualData {
    std::string Id;
    ui::LocalizationKey TitleLocalizationKey;
    std::string MapTemplate;          // This is a path, so that the map is read only when it is shown.
    std::string SkinAssetBundleName;  // It is empty if the asset names the skin directly.
    Ref<sound::WorldRadioPacket> RadioPacket;
    Ref<WorldSkin> Skin;  // It is null until the bundle was loaded, and then stays for the run.

    void Describe(Fields& f);
};

class WorldsVisualData : public ConfigAsset {
public:
    using World = Ref<WorldVisualData>;

    void Describe(Fields& f) override;
    void SetDependencies(Ref<bundles::AssetBundleManager> bundles, Ref<contracts::IAssetBundleLocalRepository> store);

    const Ref<WorldSkin>& DefaultWorldSkin() const { return m_defaultWorldSkin; }

    const Ref<WorldSkin>& DefaultNimbraPeakWorldSkin() const { return m_defaultNimbraPeakWorldSkin; }

    World GetWorldVisualData(const std::string& id) const;  // Returns null for an unknown id.
    World GetWorldVisualDataForIndex(int index) const;
    bool IsSkinAssetBundleReady(const World& world) const;
    void DownloadWorldSkin(const World& world, Action<bool> onDone);
    void TryAssignLoadedSkin(const World& world);  // It loads the skin at once if its bundle is on the device.

    // Loads the world's skin, unloads the others and downloads the next one. It does nothing during a preparation.
    void PrepareSkin(const World& world);
    void CancelPreparation();  // A new login drops the answers for which a preparation waits.

private:
    Task<> PrepareSkinAssets(World world, CancelToken ct);
    Task<> DownloadWorldSkinAsync(World world, CancelToken ct);
    bool IsOnDevice(const std::string& bundleName) const;
    static Ref<WorldSkin> FirstSkinIn(const Ref<bundles::LoadedAssetBundle>& loaded);

    Ref<WorldSkin> m_defaultWorldSkin, m_defaultNimbraPeakWorldSkin;
    std::vector<World> m_worlds;
    Ref<bundles::AssetBundleManager> m_bundles;
    Ref<contracts::IAssetBundleLocalRepository> m_store;
    Task<> m_preparation;
    CancelSource m_cancel;
};

}  // namespace game::journey
