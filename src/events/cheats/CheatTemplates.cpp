#include "events/cheats/CheatTemplates.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"
#include "framework/data/ContentListing.h"

namespace game::events {
namespace {

const std::map<std::string_view, const char*> TYPES{
    {"LifeReward", "Progress"},      {"SeasonPassToken", "Progress"}, {"NimbraPassToken", "Progress"},
    {"UnlimitedLives", "Progress"},  {"Booster1", "PreLevelBooster"}, {"Booster2", "PreLevelBooster"},
    {"Booster3", "PreLevelBooster"}, {"Shuffle", "PowerUp"},          {"Hammer", "PowerUp"},
    {"CherryBomb", "PowerUp"},       {"HardCoin", "Currency"},        {"UnlimitedBooster1", "Timed"},
    {"UnlimitedBooster2", "Timed"},  {"UnlimitedBooster3", "Timed"}};
const std::map<std::string_view, const char*> BIRDS{
    {"Pre-Rusk", "Booster1"}, {"Pre-Quillo", "Booster2"}, {"Pre-Gusk", "Booster3"}};
constexpr std::string_view AVATAR = "Avatar";

bool IsShortItem(const Json& json) { return json.Members().size() == 2 && json["item"] && json["amount"]; }

// Replaces the short form of items in whatever the record names a reward. Elsewhere, as in the birds' multipliers, a
// record of its own may look the same.
Json WithItems(const Json& json, bool isReward = false) {
    Json converted;
    if (json.GetKind() == Json::Object) {
        converted.MakeObject();
        for (auto& [name, value] : json.Members())
            converted.Append(name, WithItems(value, isReward || ToLower(name).ends_with("reward") ||
                                                        ToLower(name).ends_with("rewards")));
        return converted;
    }
    if (json.GetKind() != Json::Array) return json;
    if (isReward && json.Size() > 0 && std::ranges::all_of(json.Items(), IsShortItem)) {
        std::vector<InventoryItem> items;
        ReadJson(json, items);
        return WriteJson(EventsCheatHelper::ConvertToInventoryItemStacked(items));
    }
    converted.MakeArray();
    for (auto& item : json.Items()) converted.Add(WithItems(item, isReward));
    return converted;
}

// A test event is there for every player, so it has no required level unless a template of its own asks for one.
Json FromSchedule(const std::string& name) {
    for (auto& path : data::ContentListing::In("events")) {
        if (!path.ends_with(".schedule")) continue;
        auto record = (*Content::ReadJson(path))["record"];
        if (!path.ends_with("/" + name + ".schedule") && record["configuration"].AsText() != name) continue;
        for (auto* level : {"requiredSagaLevel", "requiredPlayerLevel"}) record.Set(level, 0);
        return record;
    }
    return {};
}

}  // namespace

Json EventsCheatHelper::GetEventFileFromResources(const std::string& templateName) {
    if (templateName.empty()) return {};
    auto path = data::ContentListing::Find(templateName, {"events/*/cheats"});
    return WithItems(path.empty() ? FromSchedule(templateName) : *Content::ReadJson(path));
}

void EventsCheatHelper::Read(const std::string& templateName, const std::function<void(const Json&)>& read) {
    try {
        if (auto record = GetEventFileFromResources(templateName)) read(record);
    } catch (const Error& problem) { LogError("Could not parse the template: " + templateName + " " + problem.what()); }
}

std::string EventsCheatHelper::GetEventName(const std::string& configName, const std::string& assetBundle) {
    return "test-event-" + configName + (assetBundle.empty() ? "" : "-" + assetBundle);
}

std::vector<records::InventoryItemStacked> EventsCheatHelper::ConvertToInventoryItemStacked(
    const std::vector<InventoryItem>& items) {
    std::vector<records::InventoryItemStacked> converted;
    for (auto& [name, amount] : items) {
        auto bird = BIRDS.find(name);
        std::string id = bird == BIRDS.end() ? name : bird->second;
        if (auto type = TYPES.find(id); type != TYPES.end()) {
            converted.emplace_back(type->second, id, amount);
        } else if (id.find(AVATAR) != id.npos) {
            for (std::size_t at; (at = id.find(AVATAR)) != id.npos;) id.erase(at, AVATAR.size());
            converted.emplace_back("Avatar", id, amount);
        } else {
            LogError("Missing matching type for " + id);
        }
    }
    return converted;
}

}  // namespace game::events
