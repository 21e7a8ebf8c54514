// Makes the table of mechanic tutorials from the entries beside the elements. See content/README.md.
#include "engine/core/Game.h"
#include "gather/Gather.h"

namespace gather {
namespace {

using namespace game;

constexpr std::string_view ENTRY = ".tutorial", ELEMENT = ".element";

struct Tutorial {
    std::string path, topic, picture, object;
    std::vector<std::string> steps;
    std::optional<std::vector<std::string>> elements;
    bool hand = true;
    float scale = 1;

    void Describe(Fields& f) {
        f("topic", topic)("picture", picture)("object", object)("scale", scale)("steps", steps)("hand", hand);
        f("elements", elements);
    }

    [[noreturn]] void Fail(const std::string& problem) const { throw Error(path + ".tutorial.json: " + problem); }
};

Tutorial Read(const std::string& path, const Json& entry) {
    Tutorial tutorial{.path = path};
    std::vector<std::string> problems;
    Fields fields(entry, nullptr, &problems);
    fields.Strict();
    tutorial.Describe(fields);
    fields.End();
    if (!problems.empty()) tutorial.Fail(problems.front());
    if (tutorial.topic.empty()) tutorial.Fail("the topic is missing");
    if (tutorial.picture.empty() == tutorial.object.empty()) tutorial.Fail("give either a picture or an object");
    if (tutorial.steps.empty() && !tutorial.picture.empty())
        tutorial.steps = {"art/tutorials/match", tutorial.picture, "art/tutorials/gone"};
    if (tutorial.steps.size() != 2 && tutorial.steps.size() != 3) tutorial.Fail("steps needs two or three pictures");
    return tutorial;
}

// The named elements, and all that are the same as one of them.
Json Guids(const Tutorial& tutorial, const Documents& authored) {
    auto named = tutorial.elements.value_or(std::vector{tutorial.path});
    for (auto& path : named)
        if (tutorial.elements && !authored.contains(path + std::string(ELEMENT)))
            tutorial.Fail(path + " has no element entry");
    auto isNamed = [&](std::string_view path) { return std::ranges::find(named, path) != named.end(); };
    Json guids;
    guids.MakeArray();
    for (auto& [name, element] : authored) {
        if (!name.ends_with(ELEMENT)) continue;
        if (isNamed(name.substr(0, name.size() - ELEMENT.size())) ||
            (element["sameAs"] && isNamed(element["sameAs"].AsText())))
            guids.Add(element["guid"]);
    }
    return guids;
}

Json Record(const Tutorial& tutorial, const Documents& authored) {
    bool hasThree = tutorial.steps.size() == 3;
    Json record;
    record.Set("m_typeCore", tutorial.topic);
    record.Set("nameKey", "TUTORIAL/" + tutorial.topic);
    record.Set("descriptionKey", "TUTORIAL/" + tutorial.topic + "Help");
    record.Set("mechanicSpriteName", tutorial.picture);
    if (!tutorial.object.empty()) record.Set("mechanicObject", tutorial.object);
    record.Set("mechanicObjectScale", WriteJson(tutorial.scale));
    record.Set("tutorialSpriteName", tutorial.steps[0]);
    record.Set("tutorialSpriteName2", tutorial.steps[1]);
    if (hasThree) record.Set("tutorialSpriteName3", tutorial.steps[2]);
    record.Set("isHandVisible", WriteJson(tutorial.hand));
    record.Set("handOffset", WriteJson(Vec2(hasThree ? -265 : -200, 0)));  // The middle of the first picture.
    record.Set("guids", Guids(tutorial, authored));
    return record;
}

}  // namespace

Documents Tutorials(const Documents& authored) {
    std::map<std::string, std::string> pathByTopic;
    Json tutorials;
    tutorials.MakeArray();
    for (auto& [name, json] : authored) {
        if (!name.ends_with(ENTRY)) continue;
        auto tutorial = Read(name.substr(0, name.size() - ENTRY.size()), json);
        auto [other, isNew] = pathByTopic.emplace(tutorial.topic, tutorial.path);
        if (!isNew) tutorial.Fail(other->second + " has the same topic");
        tutorials.Add(Record(tutorial, authored));
    }
    Documents made;
    made["core/MechanicTutorials"].Set("asset", "MechanicTutorialData");
    made["core/MechanicTutorials"].Set("m_tutorials", tutorials);
    return made;
}

}  // namespace gather
