#include "framework/ui/localisation/Localization.h"

#include "engine/core/Game.h"
#include "framework/data/DictionaryHelper.h"

namespace game::ui {

const Json* Localization::Find(std::string_view id) const {
    const Json* found = &strings;
    for (auto& step : Split(id, '/')) found = &(*found)[step];
    return *found ? found : nullptr;
}

std::optional<std::string> Localization::GetString(std::string_view id) const {
    auto* found = Find(id);
    if (!found || found->GetKind() != Json::Text) return {};
    return std::string(found->AsText());
}

const Json* Localization::FindGroup(std::string_view id) const {
    if (id.find_first_not_of(" \t\r\n") == id.npos) return &strings;
    auto* found = Find(id);
    return found && found->GetKind() == Json::Object ? found : nullptr;
}

static void Visit(const Json& group, const std::string& path,
                  const Action<const std::string&, std::string_view>& text) {
    for (auto& member : group.Members()) {
        auto key = path + member.name;
        if (member.value.GetKind() == Json::Text)
            text(key, member.value.AsText());
        else
            Visit(member.value, key + '/', text);
    }
}

std::string Localization::AllStrings() const {
    std::string all;
    Visit(strings, "", [&](const std::string&, std::string_view text) { all += text; });
    return all;
}

OrderedMap<std::string, std::string> Localization::FlatStrings() const {
    OrderedMap<std::string, std::string> flat;
    Visit(strings, "", [&](const std::string& key, std::string_view text) { flat[key] = text; });
    return flat;
}

// Into the group at the end of the path, which is made when there is none.
static void CopyInto(Json& group, std::string_view path, const Json& source) {
    if (!group) group.MakeObject();
    if (group.GetKind() != Json::Object) throw Error("Invalid localizer path");
    if (path.empty()) {
        for (auto& member : source.Members()) group.Set(member.name, member.value);
        return;
    }
    auto end = std::min(path.find('/'), path.size());
    Json next = group[path.substr(0, end)];
    CopyInto(next, path.substr(std::min(end + 1, path.size())), source);
    group.Set(path.substr(0, end), std::move(next));
}

void Localization::AddStringsFromGroup(const std::string& sourceGroup, const Localization& from) {
    auto* source = from.FindGroup(sourceGroup);
    if (!source) return;
    try {
        CopyInto(strings, source == &from.strings ? "" : sourceGroup, *source);
    } catch (const Error& e) { throw Error(e.what() + (" " + sourceGroup)); }
}

void Localization::Merge(const Localization& additional) {
    for (auto& [key, value] : additional.strings.Members()) {
        auto& mine = strings[key];
        if (!mine || mine.GetKind() == Json::Text) {
            strings.Set(key, value);
        } else if (mine.GetKind() != Json::Object) {
            LogError("Unknown object type in localizer with key : " + key);
        } else if (value.GetKind() != Json::Object) {
            LogError("Texts were sent with a text where there is a group: " + key);
        } else {
            Json merged = mine;
            data::DictionaryHelper::MergeDictionary(merged, value, /*recursive=*/true);
            strings.Set(key, std::move(merged));
        }
    }
}

}  // namespace game::ui
