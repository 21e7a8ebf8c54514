// The game's looks for a season, without an update: the remote configuration names the content bundles that hold them,
// the present ones and those to have ready for the next season.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/skins/SeasonalCoreSkinManagerBase.h"

namespace game::bundles {
enum class BundleState : int;
}  // namespace game::bundles

namespace game::skins {

// It serves the game outside levels.
class SeasonalSkinManagerBase : public Object, public runtime::IInitializableWithInit {
public:
    virtual void SetupSeasonalSkin() = 0;  // A season is seen from the first start that finds its bundle here.
    // onComplete: after each bundle that has come. While a download runs, another call does nothing.
    virtual void StartDownloadSeasonalSkins(Action<> onComplete) = 0;
};

class SeasonalSkinManager : public SeasonalSkinManagerBase {
public:
    bool IsInit() const override { return m_isInit; }

    void Init() override;

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    void SetupSeasonalSkin() override;
    void StartDownloadSeasonalSkins(Action<> onComplete) override;

private:
    void LoadSeasonalSkin(const std::string& name);
    void PutOn(const std::string& name, const std::string& path);  // Throws if the bundle is faulty.
    void DownloadNext();
    void OnDownloaded(bundles::BundleState state);

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;

    struct Download {
        std::string name;
        bool isActive;  // It belongs to the present season.
    };

    std::vector<Download> m_downloads;  // The first of them is running.
    Action<> m_onDownloaded;
    bool m_isInit = false;
};

class SeasonalCoreSkinManager : public SeasonalCoreSkinManagerBase {
public:
    bool IsInit() const override { return m_isInit; }

    void Init() override;

    void BeforeReset() override {}

    void Reset() override;
    Ref<CoreLevelSkin> ActiveCoreLevelSkin() override;

private:
    void PrepareBundles();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    bool m_isInit = false;
};

}  // namespace game::skins
