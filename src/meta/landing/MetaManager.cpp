#include "meta/landing/MetaManager.h"

#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::landing {

using namespace contracts;

void MetaManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    Signals::Connect<LoadMetaSceneEvent>(this, &MetaManager::OnLoadMetaScene);
    Signals::Connect<SoftForceUpdateEvent>(this, &MetaManager::OnSoftForceUpdate);
}

void MetaManager::Reset() {
    if (!std::exchange(m_isInit, false)) return;
    Signals::Disconnect<LoadMetaSceneEvent>(this, &MetaManager::OnLoadMetaScene);
    Signals::Disconnect<SoftForceUpdateEvent>(this, &MetaManager::OnSoftForceUpdate);
}

bool MetaManager::IsOnMetaScene() { return Scenes::Active()->Name() == META_SCENE; }

Task<> MetaManager::LoadLevelAsync() {
    co_await Scenes::Load(META_SCENE)->Done();
    co_await NextFrame();
}

void MetaManager::OnLoadMetaScene() {
    Run([load = LoadLevelAsync()](Async) -> Task<> {
        try {
            co_await load;
        } catch (const CancelledError&) { throw; } catch (const std::exception& error) {
            LogError(std::string("MetaManager: Failed to load scene ") + META_SCENE + ". " + error.what());
        }
    }).Forget();
}

void MetaManager::OnSoftForceUpdate() { ui::PopupHost::Show<ui::SoftForceUpdatePopup>(); }

static void InstallMetaManager(Container& c) { c.Single<MetaManager>(); }

INSTALLER("App", InstallMetaManager);
START_UP(36, MetaManager);

}  // namespace game::landing
