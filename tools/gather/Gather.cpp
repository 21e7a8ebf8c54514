#include "gather/Gather.h"

#include "engine/core/Text.h"

namespace gather {

using game::Error;
using game::Json;

static Json Merged(Json group, const Json& added, const std::string& file, const std::string& path) {
    for (auto& [key, value] : added.Members()) {
        bool isGroup = value.GetKind() == Json::Object;
        if (group[key] && !(isGroup && group[key].GetKind() == Json::Object))
            throw Error(file + ".json: the key " + path + key + " is defined twice");
        group.Set(key, isGroup ? Merged(group[key], value, file, path + key + "/") : value);
    }
    return group;
}

bool IsTextFile(const std::string& name) {
    auto steps = game::Split(name, '/');
    return name.starts_with("texts/") || (steps.size() == 4 && steps[0] == "events" && steps[2] == "texts");
}

Documents Texts(const Documents& authored) {
    Documents tables;
    for (auto& [name, texts] : authored) {
        if (!IsTextFile(name)) continue;
        if (game::Split(name, '/').size() < 3) throw Error(name + ".json: texts belong in the folder of a feature");
        auto language = name.substr(name.rfind('/') + 1);
        auto& table = tables["texts/" + language];
        table.Set("name", language);
        table.Set("strings", Merged(table["strings"], texts, name, ""));
    }
    return tables;
}

Documents Bundles(const Documents& authored) {
    Json included, dependencies;
    for (auto& [name, contents] : authored) {
        auto steps = game::Split(name, '/');
        if (steps.size() != 3 || steps[0] != "bundles" || steps[2] != "Bundle") continue;
        included.Add(steps[1]);
        for (auto& needed : contents["needs"].Items())
            if (!authored.contains("bundles/" + std::string(needed.AsText()) + "/Bundle"))
                throw Error(name + ".json: there is no bundle " + needed.Write());
        dependencies.Set(steps[1], contents["needs"] ? contents["needs"] : Json().MakeArray());
    }
    Documents lists;
    auto& shipped = lists["resources/IncludedAssetBundles"];
    shipped.Set("asset", "IncludedAssetBundles");
    shipped.Set("included", included);
    auto& manifest = lists["bundles/Linux/AssetBundleManifest"];
    manifest.Set("asset", "AssetBundleManifest");
    manifest.Set("dependencies", dependencies);
    return lists;
}

}  // namespace gather
