#include "levels/Document.h"

#include <fmt/format.h>

#include "core/level/format/LevelCheck.h"
#include "core/level/format/LevelSummary.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "levels/HudAreas.h"

using namespace game;
using namespace game::level;

static Json ReadJsonFile(const std::string& path) {
    auto file = Files::Read(path);
    if (!file) throw Error(file.message);
    try {
        return Json::Parse(file.text);
    } catch (const JsonError& e) { throw Error(path + ": " + e.what()); }
}

Document::Names Document::ReadNames(const std::string& contentFolder) {
    return NamesIn(ReadJsonFile(contentFolder + "/core/Templates.json"));
}

Document::Names Document::NamesIn(const Json& registry) {
    Names names;
    for (auto list : {"rescuables", "spawnables", "templates"})
        for (auto& entry : registry[list].Items())
            names[std::string(entry["templateReference"].AsText())] = entry["guid"];
    auto& colors = EnumOf(MatchableColor());
    for (std::size_t i = 0; i < colors.names.size(); ++i) names[colors.names[i]] = colors.values[i];
    return names;
}

void Document::Add(const std::string& folder, const std::string& name) {
    AddContents(folder, ReadJsonFile(folder + "/" + name + ".json"));
}

void Document::AddContents(const std::string& folder, const Json& json) {
    if (auto& used = json["use"]) Add(folder, std::string(used.AsText()));
    for (auto& [key, value] : json.Members()) {
        if (key == "objects")
            for (auto& object : value.Items()) Place(object);
        else if (key != "use")
            Lay(m_members[key], value);
    }
}

// Objects are joined member by member, anything else takes the place of what was there.
void Document::Lay(Json& below, const Json& value) const {
    if (value.GetKind() != Json::Object) {
        below = Named(value);
        return;
    }
    if (below.GetKind() != Json::Object) below = Json().MakeObject();
    for (auto& [key, inner] : value.Members()) {
        auto joined = below[key];
        Lay(joined, inner);
        below.Set(key, joined);
    }
}

Json Document::Named(const Json& value) const {
    if (value.GetKind() == Json::Text) {
        auto named = m_names.find(value.AsText());
        return named == m_names.end() ? value : named->second;
    }
    Json result = value;
    if (value.GetKind() == Json::Array) {
        result = Json().MakeArray();
        for (auto& item : value.Items()) result.Add(Named(item));
    }
    for (auto& [key, inner] : value.Members()) result.Set(key, Named(inner));
    return result;
}

// [x, y], and for what is no smooth point its kind and, of a rounded corner, the radius.
static Json TerrainOf(const Json& points) {
    TerrainPathData terrain{.Path = TerrainPathPoints(), .Terrain = TerrainPathModes()};
    for (auto& point : points.Items()) {
        terrain.Path->PositionList.emplace_back(static_cast<float>(point[0].AsNumber()),
                                                static_cast<float>(point[1].AsNumber()));
        auto& control = terrain.Path->PointControlList.emplace_back();
        if (point[2]) control.type = ParseEnum<PathPointType>(point[2].AsText());
        control.radius = static_cast<float>(point[3].AsNumber());
        terrain.Path->PointList.emplace_back();
    }
    terrain.Terrain->ColliderMode = PathColliderMode::Polygon2D;
    return WriteJson(terrain, JsonForm::Plain);
}

void Document::Place(Json object) {
    // A record that the game requires but the designer has left out gets its default values.
    if (std::string list(ListCountedFor(Named(object["template"]).AsText())); !list.empty() && !object[list])
        object.Set(list, Json().MakeObject());
    auto id = object["id"].AsInt(m_lastId + 1);
    m_lastId = std::max(m_lastId, id);
    Json placed;
    placed.Set("templateGuid", Named(object["template"]));
    placed.Set("instanceId", id);
    placed.Set("layer", object["layer"].AsInt(PLAY_AREA));
    placed.Set("position", object["at"]);
    placed.Set("scale", object["scale"] ? object["scale"] : Json::Parse("[1, 1]"));
    placed.Set("rotation", object["turn"].AsNumber());
    m_members["levelObjectDatas"].Add(placed);
    for (auto& [key, value] : object.Members()) {
        static const std::set<std::string, std::less<>> PLACE{"id", "template", "layer", "at", "scale", "turn"};
        if (PLACE.contains(key)) continue;
        bool isPath = key == "path";
        auto record = isPath ? TerrainOf(value) : Named(value);
        bool spawnsWhenBroken = key == "m_DandelionDatas" || key == "m_beehiveDatas";
        record.Set(spawnsWhenBroken ? "m_instanceId" : "instanceId", id);
        m_members[isPath ? "terrainPathDatas" : key].Add(record);
    }
}

// The game would play such a level with a part missing, so only the build refuses it.
static std::string FindBrokenReferences(const LevelData& level) {
    std::string problems;
    std::set<int> ids;
    for (auto& object : level.LevelObjectDatas)
        if (!ids.insert(object.InstanceId).second)
            problems += fmt::format("\nThe id {} is used twice. An object without an id gets the next free number.",
                                    object.InstanceId);
    auto check = [&](const char* kind, int id, int named) {
        if (!ids.contains(named)) problems += fmt::format("\nThe {} {} names the unknown id {}.", kind, id, named);
    };
    for (auto& chain : level.ChainDatas)
        for (int anchor : {chain.AnchorOne, chain.AnchorTwo}) check("chain", chain.InstanceId, anchor);
    for (auto& blastSwitch : level.BlastSwitchDatas)
        if (blastSwitch.ConnectedActivableId > 0)
            check("switch", blastSwitch.InstanceId, blastSwitch.ConnectedActivableId);
    return problems;
}

// A player could neither see nor tap a piece that the HUD covers.
static std::string FindHiddenPieces(const LevelData& level) {
    std::vector<float> screens{0};
    if (auto camera = level.LevelCameraData())
        for (auto& waypoint : camera->Waypoints) screens.push_back(waypoint.depth);
    std::string problems;
    for (auto& object : level.LevelObjectDatas) {
        Vec2 at = object.Position.XY();
        float screen = *std::ranges::min_element(screens, {}, [&](float middle) { return std::abs(at.y - middle); });
        if (object.Layer == PLAY_AREA && IsUnderHud(at - Vec2(0, screen)))
            problems += fmt::format("\nThe goals, buttons or power-ups hide the object at {}, {}.", at.x, at.y);
    }
    return problems;
}

Ref<LevelData> Document::Read() const {
    Json json;
    for (auto& [name, value] : m_members) json.Set(name, value);
    auto level = New<LevelData>();
    std::vector<std::string> problems;
    Fields fields(json, nullptr, &problems);
    fields.SetForm(JsonForm::Plain);
    fields.Strict();
    level->Describe(fields);
    fields.End();

    std::string all;
    for (auto& problem : problems) all += "\n" + problem;
    all += FindLevelProblems(*level, [&](auto& guid) {
        return std::any_of(m_names.begin(), m_names.end(), [&](auto& known) { return known.second.AsText() == guid; });
    });
    all += FindBrokenReferences(*level) + FindHiddenPieces(*level);
    if (!all.empty()) throw Error(all);
    return level;
}
