#include "core/hud/tutorials/MechanicAtlasHandler.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

void MechanicAtlasHandler::Initialize() {
    m_subscriptions.Add(Signals::Connect<contracts::BeforeGameStartEvent>(this, &MechanicAtlasHandler::Prepare));
    m_subscriptions.Add(Signals::Connect<contracts::LoadCoreLevelEvent>(this, &MechanicAtlasHandler::Prepare));
    m_subscriptions.Add(Signals::Connect<SceneLoaded>(this, &MechanicAtlasHandler::OnSceneLoaded));
}

void MechanicAtlasHandler::Dispose() {
    m_subscriptions.Clear();
    AtlasBundleHandlerBase::Dispose();
}

Ref<Sprite> MechanicAtlasHandler::GetSprite(const std::string& spriteName, const std::string& atlasName) {
    if (!atlasName.empty()) return AtlasBundleHandlerBase::GetSprite(spriteName, atlasName);
    auto sprite = Assets::TryGet<Sprite>(spriteName);
    if (!sprite) LogError("The tutorial picture " + spriteName + " does not exist.");
    return sprite;
}

void MechanicAtlasHandler::OnSceneLoaded(const SceneLoaded& loaded) {
    auto previous = std::exchange(m_currentScene, loaded.scene->Name());
    if (previous == "CoreLevel" && m_currentScene == "DezeroRava") UnloadAssets();
}

static void InstallMechanicAtlases(Container& c) {
    c.Single<MechanicAtlasHandler, contracts::IMechanicTutorialBundleHandler>();
}

INSTALLER("App", InstallMechanicAtlases);

}  // namespace game::hud
