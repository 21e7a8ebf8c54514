#include "meta/journey/WorldsVisualData.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/sound/sessions/AmbienceRadioSession.h"

namespace game::journey {

using bundles::BundleState;

void WorldSkin::Describe(Fields& f) { STORED(MetaBackgroundTemplate, CoreLevelSkin, FurtherLevelSkins); }

Ref<skins::CoreLevelSkin> WorldSkin::LevelSkinForPack(int packNumber) const {
    auto turn = static_cast<std::size_t>(std::max(packNumber, 1) - 1) % (FurtherLevelSkins.size() + 1);
    return turn == 0 ? CoreLevelSkin : FurtherLevelSkins[turn - 1];
}

void WorldVisualData::Describe(Fields& f) {
    STORED(Id, TitleLocalizationKey, MapTemplate, SkinAssetBundleName, RadioPacket);
    f("m_skin", Skin);
}

void WorldsVisualData::Describe(Fields& f) { STORED(m_defaultWorldSkin, m_defaultNimbraPeakWorldSkin, m_worlds); }

void WorldsVisualData::SetDependencies(Ref<bundles::AssetBundleManager> bundles,
                                       Ref<contracts::IAssetBundleLocalRepository> store) {
    m_bundles = std::move(bundles);
    m_store = std::move(store);
}

WorldsVisualData::World WorldsVisualData::GetWorldVisualData(const std::string& id) const {
    auto found = std::ranges::find_if(m_worlds, [&](auto& world) { return world->Id == id; });
    return found == m_worlds.end() ? nullptr : *found;
}

WorldsVisualData::World WorldsVisualData::GetWorldVisualDataForIndex(int index) const {
    if (m_worlds.empty()) return nullptr;
    return m_worlds[std::min(static_cast<std::size_t>(std::max(index, 0)), m_worlds.size() - 1)];
}

bool WorldsVisualData::IsSkinAssetBundleReady(const World& world) const {
    return world->SkinAssetBundleName.empty() || m_bundles->IsAssetBundleReady(world->SkinAssetBundleName);
}

bool WorldsVisualData::IsOnDevice(const std::string& bundleName) const {
    return m_store->IsAssetBundleIncluded(bundleName) || m_bundles->Downloader()->GetDownloadedBundle(bundleName);
}

Ref<WorldSkin> WorldsVisualData::FirstSkinIn(const Ref<bundles::LoadedAssetBundle>& loaded) {
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    auto skins = bundle ? bundle->LoadAllAssets<WorldSkin>() : std::vector<Ref<WorldSkin>>();
    return skins.empty() ? nullptr : skins.front();
}

void WorldsVisualData::DownloadWorldSkin(const World& world, Action<bool> onDone) {
    auto& name = world->SkinAssetBundleName;
    if (world->Skin) return onDone(true);
    if (name.empty()) {
        LogError("No asset bundle name defined for world '" + world->Id + "'");
        return onDone(false);
    }
    if (IsOnDevice(name)) return onDone(true);
    m_bundles->Downloader()->PrepareBundle(name, /*initializeBundle=*/false,
                                           [onDone](BundleState state) { onDone(state != BundleState::Failed); });
}

Task<> WorldsVisualData::DownloadWorldSkinAsync(World world, CancelToken ct) {
    auto finished = New<bool>(false);
    DownloadWorldSkin(world, [finished](bool) { *finished = true; });
    co_await WaitUntil([finished] { return *finished; }, ct);
}

void WorldsVisualData::TryAssignLoadedSkin(const World& world) {
    if (!world || world->Skin || world->SkinAssetBundleName.empty() || !IsOnDevice(world->SkinAssetBundleName)) return;
    world->Skin = FirstSkinIn(m_bundles->LoadAssetBundle(world->SkinAssetBundleName));
}

void WorldsVisualData::PrepareSkin(const World& world) {
    if (m_preparation && !m_preparation.IsDone()) return;
    m_preparation = PrepareSkinAssets(world, m_cancel.Token());
    m_preparation.Forget();
}

void WorldsVisualData::CancelPreparation() {
    std::exchange(m_cancel, {}).Cancel();
    m_preparation = {};
}

Task<> WorldsVisualData::PrepareSkinAssets(World world, CancelToken ct) {
    const std::string name = world->SkinAssetBundleName;
    if (!IsSkinAssetBundleReady(world)) {
        co_await DownloadWorldSkinAsync(world, ct);
        auto state = New<BundleState>(BundleState::Loading);
        m_bundles->LoadAssetBundle(name, [state](BundleState reached) { *state = reached; });
        co_await WaitUntil([state] { return *state != BundleState::Loading; }, ct);
        if (!IsSkinAssetBundleReady(world)) co_return;
        if (auto skin = FirstSkinIn(m_store->GetLoadedAssetBundle(name)))
            world->Skin = skin;
        else
            LogError("World skin data not found from bundle " + name);
    }

    int next = 0;
    for (int i = 0; auto& other : m_worlds) {
        ++i;
        if (other->Id == world->Id)
            next = i;
        else if (!other->SkinAssetBundleName.empty())
            m_store->UnloadAssetBundle(other->SkinAssetBundleName, /*forceUnload=*/false);
    }
    if (auto ahead = GetWorldVisualDataForIndex(next)) co_await DownloadWorldSkinAsync(ahead, ct);
}

// The asset gets its services once all are constructed, because some of those need the asset in turn.
class WorldsWiring : public Object, public IInitialize {
public:
    void Initialize() override { m_worlds->SetDependencies(m_bundles, m_store); }

private:
    Inject<WorldsVisualData> m_worlds;
    Inject<bundles::AssetBundleManager> m_bundles;
    Inject<contracts::IAssetBundleLocalRepository> m_store;
};

static void InstallWorlds(Container& c) {
    c.TransientFrom<WorldsVisualData>(
        [](Container&) { return Assets::Get<WorldsVisualData>("config/WorldsVisualData"); });
    c.Single<WorldsWiring>();
}

CONFIG_ASSET(WorldSkin);
CONFIG_ASSET(WorldsVisualData);
INSTALLER("App", InstallWorlds);

}  // namespace game::journey
