#include "shared/skins/SeasonalSkinManagers.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteAtlas.h"
#include "framework/runtime/StartUp.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/SeasonalSkin.h"

namespace game::skins {

using bundles::BundleState;
using contracts::BeforeGameStartEvent;

void SeasonalSkinManager::Init() {
    if (m_isInit) return;
    m_isInit = true;
    m_downloads.clear();  // Downloads from before a reset get no answer.
}

// --- putting it on

void SeasonalSkinManager::SetupSeasonalSkin() {
    auto name = m_gameParameters->Data()->SeasonalSkinActive;
    if (name.empty()) return SeasonalSkinHelper::Reset();
    if (SeasonalSkinData::GetActiveSkinName() != name) SeasonalSkinHelper::Reset();
    LoadSeasonalSkin(name);
}

void SeasonalSkinManager::LoadSeasonalSkin(const std::string& name) {
    auto path = SeasonalSkinData::GetSkinPath(name);
    if (path.empty() && !m_assetBundleManager->IsBuiltIn(name)) return;
    if (SeasonalSkinHelper::LoadedSkin()) return;  // It is of this season, since others were taken off.
    try {
        PutOn(name, path);
    } catch (const std::exception& problem) {
        SeasonalSkinHelper::SetDebugLog(problem.what());
        LogError(problem.what());
        SeasonalSkinData::Reset();  // The next start downloads it again.
    }
}

static void TakeAnewFrom(const SpriteAtlas& atlas, SeasonalSkinHelper::Sprites& sprites) {
    for (auto& sprite : sprites)
        if (sprite) sprite = atlas.GetSprite(sprite->name);
}

void SeasonalSkinManager::PutOn(const std::string& name, const std::string& path) {
    double start = Time::Real();
    auto loaded = m_assetBundleManager->LoadAssetBundle(name);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (!bundle) throw Error("Seasonal Skin asset bundle loading failed '" + path + "'");
    auto skins = bundle->LoadAllAssets<SeasonalSkin>();
    if (skins.empty()) throw Error("Seasonal Skin asset bundle loaded, but no SeasonalSkin found.");
    auto& skin = skins.front();
    if (skin->Version != SeasonalSkin::CurrentVersion)
        throw Error("Seasonal Skin asset bundle loaded, but version mismatch. " + std::to_string(skin->Version) +
                    " != " + std::to_string(SeasonalSkin::CurrentVersion));
    if (skin->TransitionAtlas) {
        TakeAnewFrom(*skin->TransitionAtlas, skin->TransitionBirds);
        TakeAnewFrom(*skin->TransitionAtlas, skin->TransitionMatchables);
    }
    SeasonalSkinHelper::SetLoadedSkin(skin);
    auto milliseconds = static_cast<int>((Time::Real() - start) * 1000);
    SeasonalSkinHelper::SetDebugLog("load time = " + std::to_string(milliseconds) + "ms");
}

// --- downloads

void SeasonalSkinManager::StartDownloadSeasonalSkins(Action<> onComplete) {
    if (!m_downloads.empty()) return;
    auto active = m_gameParameters->Data()->SeasonalSkinActive, next = m_gameParameters->Data()->SeasonalSkinDownload;
    if (active.empty()) SeasonalSkinData::SetDownloadInfo(/*isActive=*/true, "", "");
    if (next.empty()) SeasonalSkinData::SetDownloadInfo(/*isActive=*/false, "", "");
    if (!active.empty()) m_downloads.push_back({active, true});
    if (!next.empty() && next != active) m_downloads.push_back({next, false});
    m_onDownloaded = std::move(onComplete);
    DownloadNext();
}

void SeasonalSkinManager::DownloadNext() {
    if (m_downloads.empty()) return;
    m_assetBundleManager->Downloader()->PrepareBundle(m_downloads.front().name, /*initializeBundle=*/true,
                                                      Action<BundleState>(this, &SeasonalSkinManager::OnDownloaded));
}

void SeasonalSkinManager::OnDownloaded(BundleState state) {
    if (m_downloads.empty()) return;  // Another login has begun.
    auto [name, isActive] = m_downloads.front();
    auto file = state != BundleState::Failed ? m_assetBundleManager->Downloader()->GetDownloadedBundle(name) : nullptr;
    if (file) {
        SeasonalSkinData::SetDownloadInfo(isActive, name, file->LocalPath);
        if (m_onDownloaded) Guarded("after the download of a seasonal skin", [this] { m_onDownloaded(); });
    }
    m_downloads.erase(m_downloads.begin());
    DownloadNext();
}

// --- levels

void SeasonalCoreSkinManager::Init() {
    if (m_isInit) return;
    m_isInit = true;
    Signals::Connect<BeforeGameStartEvent>(this, &SeasonalCoreSkinManager::PrepareBundles);
}

void SeasonalCoreSkinManager::Reset() {
    Signals::Disconnect<BeforeGameStartEvent>(this, &SeasonalCoreSkinManager::PrepareBundles);
    m_isInit = false;
}

void SeasonalCoreSkinManager::PrepareBundles() {
    auto active = m_gameParameters->Data()->SeasonalCoreSkinActive;
    auto next = m_gameParameters->Data()->SeasonalCoreSkinDownload;
    if (!active.empty()) m_assetBundleManager->LoadAssetBundle(active);
    if (!next.empty() && next != active) m_assetBundleManager->LoadAssetBundle(next);
}

Ref<CoreLevelSkin> SeasonalCoreSkinManager::ActiveCoreLevelSkin() {
    auto name = m_gameParameters->Data()->SeasonalCoreSkinActive;
    if (name.empty() || !m_assetBundleManager->IsAssetBundleReady(name)) return nullptr;
    auto loaded = m_assetBundleManager->LoadAssetBundle(name);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (!bundle) return nullptr;
    auto skins = bundle->LoadAllAssets<CoreLevelSkin>();
    if (!skins.empty()) return skins.front();
    LogError("Seasonal core skin bundle (" + name + ") loaded, but no CoreLevelSkin found.");
    return nullptr;
}

static void InstallSeasonalSkins(Container& c) {
    c.Single<SeasonalSkinManager, SeasonalSkinManagerBase>();
    c.Single<SeasonalCoreSkinManager, SeasonalCoreSkinManagerBase>();
}

INSTALLER("App", InstallSeasonalSkins);
START_UP(25, SeasonalSkinManagerBase);
START_UP(26, SeasonalCoreSkinManagerBase);

}  // namespace game::skins
