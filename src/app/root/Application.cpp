/*
 * Sets up the game's service container and the server it talks to, either a local one in the user
 * folder or a remote one by its URL. The constructor picks the server first, then binds and starts
 * the services, and may then create the loader that carries out the login. The helpers for
 * developers change a value twice, on the device through the resolved services and on the local
 * server by a command that carries the player's tag. They find the services through the container
 * of Scenes, so they need a live Application but no pointer to it.
 */
#include "app/root/Application.h"

#include "backend/local/LocalBackend.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::root {
namespace {

using namespace contracts;
using bases::GameLoaderBase;

template <class T> Ref<T> Service() { return Scenes::Services()->Resolve<T>(); }

// An empty tag also covers the case without a local server, since PlayerTag() returns "" then.
// That is why Current() is used here without a check of its own. Without a tag only the device is
// changed.
void SetOnServer(records::ItemType type, const std::string& id, int count) {
    if (auto tag = Application::PlayerTag(); !tag.empty())
        backend::LocalBackend::Current()->Command({"set", tag, ToString(type), id, std::to_string(count)});
}

Task<> OpenLevel(int number) {
    // The loader's token is read before the first wait, so the loader must exist by then.
    // PlayLevel() calls StartServices() first for that reason. If the loader is destroyed, its
    // token ends the wait.
    co_await WaitUntil(&Application::HasSettled, GameLoaderBase::LoaderInstance()->DestroyToken());
    if (number > 0) Application::SetNextLevel(number);
    auto seasons = Service<skins::SeasonalSkinManagerBase>();
    seasons->SetupSeasonalSkin();
    seasons->StartDownloadSeasonalSkins({});
    Signals::Send<BeforeGameStartEvent>();
    Signals::Send<LoadCoreLevelEvent>();
}

}  // namespace

Application::Application(const ApplicationOptions& options) {
    if (options.serverUrl.empty())
        m_backend = std::make_unique<backend::LocalBackend>(Files::UserFolder() + "/server");
    else
        Transport::SetServerUrl(options.serverUrl);
    auto& services = *Scenes::Services();
    services.AllowMissing(false);
    Installer::Run("App", services);
    // The provider has to be bound before Start(), so that services can ask for it, and is filled
    // only afterwards from the started container.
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

// --- For developers and tests

bool Application::HasSettled() {
    // The order of the conditions matters: the services are resolved only once the loader exists
    // and is initialised.
    auto loader = GameLoaderBase::LoaderInstance();
    return loader && loader->IsInitialized() && !Service<IOsprinServices>()->IsLoginInProgress() &&
           !Service<server::ClientOperationManager>()->IsFlushing();
}

void Application::PlayLevel(int number) {
    StartServices();
    OpenLevel(number).Forget();
}

void Application::SetNextLevel(int number) {
    Service<ICoreProgress>()->SetCurrentLevelNumber(number);
    SetOnServer(records::ItemType::Progress, "SagaLevel", number);
}

void Application::SetItemCount(records::ItemType type, const std::string& id, int count) {
    Service<inventory::InventoryBase>()->SetItemCount(type, id, count);
    SetOnServer(type, id, count);
}

std::string Application::PlayerTag() {
    auto* server = backend::LocalBackend::Current();
    if (!server) return "";
    if (auto tag = Service<bases::PlayerProfileBase>()->GetPlayerTag(); !tag.empty()) return tag;
    return NewestTag(server->Command({"players"}));  // The profile learns its tag only with the first sync.
}

std::string Application::NewestTag(const std::string& players) {
    // The tag is what stands before the first two spaces. "A1B2  7" has them at position 4 and
    // gives "A1B2", while a text with single spaces only gives "".
    auto end = players.find("  ");  // Without players, the list is a sentence.
    return end == players.npos ? "" : players.substr(0, end);
}

}  // namespace game::root
