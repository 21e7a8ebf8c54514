#include "shared/assets/ContainerExtensions.h"

#include "engine/core/Game.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IEventConfiguration.h"

namespace game::assets {

Ref<bundles::ContentBundle> ContainerExtensions::LoadBundle(Container& container, const std::string& assetBundleName) {
    auto loaded = container.Resolve<bundles::AssetBundleManager>()->LoadAssetBundle(assetBundleName);
    return loaded ? loaded->AssetBundle() : nullptr;
}

Ref<skins::EventSkin> ContainerExtensions::ResolveEventSkin(Container& container, const Ref<contracts::IEvent>& ev) {
    auto configuration = container.Resolve<contracts::IEventConfigurationProvider>()->GetConfiguration(ev);
    return configuration ? configuration->Skin() : nullptr;
}

}  // namespace game::assets
