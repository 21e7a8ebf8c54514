#include "app/root/Application.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::root {
namespace {

using namespace contracts;
using bases::GameLoaderBase;

Task<> OpenLevel(Ref<GameLoaderBase> loader) {
    auto sdk = Scenes::Services()->Resolve<IOsprinServices>();
    co_await WaitUntil([=] { return loader->IsInitialized() && !sdk->IsLoginInProgress(); }, loader->DestroyToken());
    auto seasons = Scenes::Services()->Resolve<skins::SeasonalSkinManagerBase>();
    seasons->SetupSeasonalSkin();
    seasons->StartDownloadSeasonalSkins({});
    Signals::Send<BeforeGameStartEvent>();
    Signals::Send<LoadCoreLevelEvent>();
}

}  // namespace

Application::Application(const ApplicationOptions& options) {
    auto& services = *Scenes::Services();
    services.AllowMissing(false);
    Installer::Run("App", services);
    auto startUpList = New<runtime::InitializableListProvider>();
    services.Instance<runtime::InitializableListProvider>(startUpList);
    services.Start();
    startUpList->Setup(services);
    if (options.startsServices) StartServices();
}

// The services are reset only now, because components still use them when they hear that the application quits.
Application::~Application() {
    if (auto loader = GameLoaderBase::LoaderInstance()) loader->ResetIInitializables();
    Scenes::Clear();
}

void Application::StartServices() {
    if (!GameLoaderBase::LoaderInstance())
        Instantiate(Assets::Get<Entity>("app/GameLoader"), nullptr, Scenes::Services());
}

void Application::Play() { Scenes::Load("Boot"); }

void Application::PlayLevel() {
    StartServices();
    OpenLevel(GameLoaderBase::LoaderInstance()).Forget();
}

}  // namespace game::root
