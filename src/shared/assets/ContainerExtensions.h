// Loads assets and templates from content bundles, with the services of a container.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Display.h"
#include "shared/Forward.h"
#include "shared/bundles/ContentBundle.h"

namespace game::assets {

// The download priority of an event's content bundle.
struct AssetBundleDownloadPriorityData {
    std::string EventName;
    int Priority = 0;

    void Describe(Fields& f) { f("EventName", EventName)("Priority", Priority); }
};

// The type of a configuration field that names an asset of the given class inside a content bundle.
template <class AssetType> using AssetName = std::string;

class ContainerExtensions {
public:
    using Path = records::AssetBundleTemplatePath;
    static constexpr const char* X_DAY_OFFER_BUNDLE = "event-xday-offer";

    // Returns null when the bundle or the asset is missing.
    template <class T>
    static Ref<T> GetAsset(Container& container, const std::string& path, const std::string& assetBundleName) {
        auto bundle = LoadBundle(container, assetBundleName);
        return bundle ? bundle->template LoadAsset<T>(path) : nullptr;
    }

    template <class T>
    static Ref<T> GetMetaObjectAsset(Container& container, const Path& path, const std::string& assetBundleName) {
        return GetAsset<T>(container, path.GetPath(assetBundleName), assetBundleName);
    }

    // Copies a template and returns the copy's component. Throws a NullReferenceError when either is missing.
    template <class T>
    static Ref<T> GetMetaSceneObject(Container& container, const Path& path, const std::string& assetBundleName) {
        auto original = GetMetaObjectAsset<Entity>(container, path, assetBundleName);
        std::string where = path.AssetBunbleTemplateName + " in bundle : " + assetBundleName;
        if (!original) throw NullReferenceError("Failed to find a sceneobject: " + where);
        if (!original->template Find<T>())
            throw NullReferenceError("Sceneobject " + where + " does not have a component of type " + TypeName<T>());
        return Instantiate(original, nullptr, Ref<Container>(&container))->template Find<T>();
    }

    template <class T> static Ref<T> GetXDayOfferAsset(Container& container, const Path& path) {
        return GetMetaObjectAsset<T>(container, path, X_DAY_OFFER_BUNDLE);
    }

    template <class T> static Ref<T> GetXDayOfferSceneObject(Container& container, const Path& path) {
        return GetMetaSceneObject<T>(container, path, X_DAY_OFFER_BUNDLE);
    }

    // Returns null for an event without a configuration.
    static Ref<skins::EventSkin> ResolveEventSkin(Container& container, const Ref<contracts::IEvent>& ev);

private:
    static Ref<bundles::ContentBundle> LoadBundle(Container& container, const std::string& assetBundleName);
};

}  // namespace game::assets
