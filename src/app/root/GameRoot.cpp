/*
 * Starts the services without the loader or the splash scene, and then sends the player to the
 * home scene or into a level. The constructor initialises the services one after the other in the
 * order of the start-up list and keeps them in m_started, which the destructor needs to reset
 * them. Open() shows the boot scene, prepares the season and sends the signal that loads the next
 * scene. The answer to the home signal is here, in OnLoadMetaScene(), so it has to be connected
 * before Open() runs.
 */
#include "app/root/GameRoot.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::root {

using namespace contracts;

GameRoot::GameRoot() {
    auto& services = *Scenes::Services();
    services.AllowMissing(false);
    Installer::Run("App", services);
    services.Start();
    m_started = runtime::StartUp::List(services);
    for (auto& service : m_started) {
        auto atOnce = service.As<runtime::IInitializableWithInit>();
        auto later = service.As<runtime::IInitializableWithInitCallback>();
        if (!atOnce && !later) continue;  // it only wants to hear of the end
        // Through a reference to the object, typeid gives the service's real class. On the handle
        // it would name the handle's type.
        auto& itself = *service;
        std::string name = TypeName(typeid(itself));
        // A service that offers both interfaces is started with the plain Init(). The other kind
        // gets an empty callback, because nobody here waits for it, and IsInit() is asked straight
        // afterwards.
        Guarded(name.c_str(), [&] { atOnce ? atOnce->Init() : later->Init({}); });
        if (!service->IsInit()) LogError(name + " IS NOT INIT!");
    }
    Signals::Connect<LoadMetaSceneEvent>(this, &GameRoot::OnLoadMetaScene);
}

GameRoot::~GameRoot() {
    // A reference can have become empty by now. Both loops below call through it without a check,
    // so the empty ones go first.
    std::erase_if(m_started, [](auto& service) { return !service; });
    // Two passes, so that during BeforeReset() no other service of the list has been reset by this
    // destructor yet. Both run in the order of the start, not in reverse.
    for (auto& service : m_started) Guarded("before the end", [&] { service->BeforeReset(); });
    for (auto& service : m_started) Guarded("the end", [&] { service->Reset(); });
    Scenes::Clear();
}

static void DressForSeason() {
    auto seasons = Scenes::Services()->Resolve<skins::SeasonalSkinManagerBase>();
    seasons->SetupSeasonalSkin();
    seasons->StartDownloadSeasonalSkins({});
}

// Being static, this coroutine holds no pointer to the GameRoot, which Play() does not wait for.
Task<> GameRoot::Open() {
    co_await Scenes::Load("Boot")->Done();  // something to see while the level loads
    Guarded("seasonal looks", &DressForSeason);
    Guarded("the start of the game", [] { Signals::Send<BeforeGameStartEvent>(); });
    if (Scenes::Services()->Resolve<IJourneyManagerForCore>()->IsOnboardingDone())
        Signals::Send<LoadMetaSceneEvent>();
    else
        Signals::Send<LoadCoreLevelEvent>();
}

void GameRoot::OnLoadMetaScene() { Scenes::Load("DezeroRava"); }

}  // namespace game::root
