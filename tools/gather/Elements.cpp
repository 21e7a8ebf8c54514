// Makes the tables of the level elements from the entries beside their templates. See content/README.md.
#include "engine/core/Game.h"
#include "gather/Gather.h"

namespace gather {
namespace {

using namespace game;

struct Goal {
    std::string sprite, flyer;
    std::string type = "Collect";
    std::string target;  // Without one, the goal holds for placed and for spawned objects.
    int id = -1, health = 1;

    void Describe(Fields& f) {
        f("sprite", sprite)("flyer", flyer)("type", type)("target", target)("id", id)("health", health);
    }
};

struct Element {
    std::string path, guid, tag, countedAs, sameAs;
    std::vector<std::string> lists{"templates"};
    int index = 0;
    bool countsAsMatchable = false, containsSpawnInfo = false;
    std::vector<Goal> goals;

    void Describe(Fields& f) {
        f("guid", guid)("tag", tag)("lists", lists)("index", index)("countedAs", countedAs)("sameAs", sameAs);
        f("countsAsMatchable", countsAsMatchable)("containsSpawnInfo", containsSpawnInfo)("goals", goals);
    }

    [[noreturn]] void Fail(const std::string& problem) const { throw Error(path + ".element.json: " + problem); }
};

Json Record(std::initializer_list<Json::Member> members) {
    Json record;
    for (auto& member : members) record.Set(member.name, member.value);
    return record;
}

void Append(Json& record, const std::string& list, Json item) {
    Json items = record[list];
    items.Add(std::move(item));
    record.Set(list, std::move(items));
}

Element Read(const std::string& path, const Json& entry) {
    Element element{.path = path};
    std::vector<std::string> problems;
    Fields fields(entry, nullptr, &problems);
    fields.Strict();
    element.Describe(fields);
    fields.End();
    if (!problems.empty()) element.Fail(problems.front());
    if (element.guid.size() != 32) element.Fail("a guid has 32 digits");
    for (auto& list : element.lists)
        if (list != "templates" && list != "spawnables" && list != "rescuables" && list != "boosters")
            element.Fail("there is no list " + list);
    for (auto& goal : element.goals)
        if (goal.sprite.empty()) element.Fail("a goal has no sprite");
    return element;
}

class Tables {
public:
    explicit Tables(const Documents& authored) {
        constexpr std::string_view ENTRY = ".element", BASE = ".base";
        std::map<std::string, std::string> pathByGuid;
        for (auto& [name, json] : authored) {
            if (name.ends_with(BASE)) m_made[name.substr(0, name.size() - BASE.size())] = json;
            if (!name.ends_with(ENTRY)) continue;
            auto& element = m_elements.emplace_back(Read(name.substr(0, name.size() - ENTRY.size()), json));
            auto [other, isNew] = pathByGuid.emplace(element.guid, element.path);
            if (!isNew) element.Fail(other->second + " has the same guid");
        }
        std::ranges::stable_sort(m_elements, {}, &Element::index);
    }

    Documents Make() {
        m_made["core/Equality"].Set("asset", "LevelElementEqualityMapping");
        for (auto& element : m_elements) {
            for (auto& list : element.lists)
                Append(m_made["core/Templates"], list,
                       Record({{"guid", element.guid}, {"tag", element.tag}, {"templateReference", element.path}}));
            AddEquality(element);
            auto& goals = element.goals.empty() ? Representative(element).goals : element.goals;
            for (auto& goal : goals) AddGoal(element, goal);
        }
        return m_made;
    }

private:
    const Element& Representative(const Element& element) const {
        if (element.sameAs.empty()) return element;
        auto found = std::ranges::find(m_elements, element.sameAs, &Element::path);
        if (found == m_elements.end()) element.Fail(element.sameAs + " has no element entry");
        if (!found->sameAs.empty()) element.Fail("sameAs must name " + found->sameAs + " itself");
        return *found;
    }

    void AddEquality(const Element& element) {
        auto pair = [](const Element& e) { return Record({{"sceneObject", e.path}, {"guid", e.guid}}); };
        auto& equality = m_made["core/Equality"];
        if (element.countsAsMatchable) Append(equality, "m_countAsMatchables", pair(element));
        if (element.containsSpawnInfo) Append(equality, "m_containsSpawnInfo", pair(element));

        Json group;
        group.Add(pair(element));
        for (auto& other : m_elements)
            if (&other != &element && &Representative(other) == &element) group.Add(pair(other));
        if (group.Size() > 1) Append(equality, "m_countAsSame", Record({{"Objects", group}}));
    }

    void AddGoal(const Element& element, const Goal& goal) {
        bool isBubble = goal.target == "Matchable";  // Bubbles are told apart by colour, not by guid.
        if (!isBubble)
            Append(m_made["core/flyers/GoalSprites"], "guidSpriteMapping",
                   Record({{"guid", element.guid}, {"id", goal.id}, {"health", goal.health}, {"sprite", goal.sprite}}));

        auto flyer = goal.flyer;
        if (flyer.empty()) {
            flyer = "core/flyers/" + goal.sprite;
            m_made[flyer] = Record({{"use", "core/flyers/Icon"}, {"Image", Record({{"sprite", goal.sprite}})}});
        }
        auto& flights = m_made["core/flyers/GoalFlights"];
        Json manager = flights["FlyingGoalObjectManager"];
        std::vector<std::string> targets{goal.target};
        if (goal.target.empty()) targets = {"LevelObject", "Spawnable"};
        for (auto& target : targets) {
            auto wanted = Record({{"goalType", goal.type}, {"goalTarget", target}, {"targetId", goal.id}});
            if (!isBubble) wanted.Set("targetGuid", element.guid);
            Append(manager, "Targets", Record({{"Goal", wanted}, {"Template", flyer}}));
        }
        flights.Set("FlyingGoalObjectManager", std::move(manager));
    }

    std::vector<Element> m_elements;
    Documents m_made;
};

}  // namespace

Documents Elements(const Documents& authored) { return Tables(authored).Make(); }

}  // namespace gather
