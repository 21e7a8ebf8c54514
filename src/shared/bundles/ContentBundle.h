// ContentBundle: a part of the content that comes and goes as a whole, and says what others may take from it.
//   auto bundle = ContentBundle::OpenFile("event-kite", downloadedFile);            null when it cannot be read
//   bundle->LoadAsset<Entity>("JoinPopup")   bundle->LoadAllAssets<Font>()
// A built-in bundle is the folder content/bundles/NAME, a downloaded one a zip of what such a folder holds. Its files
// are named as all content is, "bundles/event-kite/JoinPopup"; its atlases stand in its folder atlas/ and the names of
// their sprites begin with "bundles/event-kite/", too. Bundle.json says what it offers, by class:
//   { "asset": "BundleContents", "assets": { "Entity": [ "JoinPopup" ], "SpriteAtlas": [ "Kite" ] } }
#pragma once
#include "engine/scene/Assets.h"

namespace game::bundles {

class BundleContents : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("assets", assets)("needs", needs); }

    OrderedMap<std::string, std::vector<std::string>> assets;  // Names by the class of the asset.
    std::vector<std::string> needs;  // Other bundles. The build makes the manifest from these lists.
};

class ContentBundle : public Object {
public:
    static Ref<ContentBundle> OpenBuiltIn(const std::string& name);
    static Ref<ContentBundle> OpenFile(const std::string& name, const std::string& path);
    ~ContentBundle() override;

    const std::string& Name() const { return m_name; }

    std::vector<std::string> AssetNames(std::string_view type) const;  // A closed one has none.

    template <class T> Ref<T> LoadAsset(const std::string& name) const {
        return m_contents ? Assets::TryGet<T>(m_start + name) : nullptr;
    }

    // Loads those that are listed for exactly this class.
    template <class T> std::vector<Ref<T>> LoadAllAssets() const {
        std::vector<Ref<T>> all;
        for (auto& name : AssetNames(TypeName<T>()))
            if (auto asset = LoadAsset<T>(name)) all.push_back(asset);
        return all;
    }

    // From now on it gives nothing, and the bundle of that name can be opened anew. What was taken from it lives on.
    void Close();

    bool IsClosed() const { return !m_contents; }

    void DestroyAssets();  // This includes assets that others have taken.

private:
    ContentBundle(std::string name, std::string folder);
    template <class T, class... A> friend Ref<T> game::New(A&&... args);
    static Ref<ContentBundle> Open(const std::string& name, const std::string& folder);

    std::string m_name, m_start;  // The start is that of its assets' paths.
    std::string m_folder;         // A downloaded one was unpacked there.
    Ref<BundleContents> m_contents;
    std::vector<Ref<Object>> m_taken;  // These were loaded before it was closed.
};

// Which bundles need which others. Stands in the built-in bundle that is named after the platform.
class AssetBundleManifest : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("dependencies", dependencies); }

    // At all levels, each after those that it needs itself.
    std::vector<std::string> GetAllDependencies(const std::string& assetBundleName) const;
    OrderedMap<std::string, std::vector<std::string>> dependencies;
};

}  // namespace game::bundles
