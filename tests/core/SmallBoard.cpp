#include "core/SmallBoard.h"

#include "core/level/format/LevelData.h"
#include "levels/Document.h"

namespace game::rules {

constexpr auto BASE = R"({
    "objects": [ { "template": "core/grounds/Terrain", "layer": 1, "path": [
        [ -4, -2.6, "Sharp" ], [ 4, -2.6, "Sharp" ], [ 4, -5, "Sharp" ], [ -4, -5, "Sharp" ] ] } ],
    "levelGoalData": { "movesAmount": 20, "goals": [ { "targetId": "Pink", "amount": 99 } ] },
    "spawnDefinition": { "totalAmount": 1, "matchables": [ { "matchIndex": "Pink", "spawnWeight": 1 } ] } })";

static Json Bubble(char letter) {
    return Json::Parse(fmt::format(R"({{ "template": "core/bubbles/PlacedBubble",
        "matchableDatas": {{ "matchableId": {}, "isChained": {} }} }})",
                                   std::tolower(letter) - 'a', std::isupper(letter) != 0));
}

SmallBoard::SmallBoard(Rows rows, const char* legend, const char* sections) : m_rows(std::move(rows)) {
    Scenes::Load("CoreLevel");
    Frame::Run(FRAME);
    Physics::SetGravity({});
    level = Scenes::Find<level::TevikLevel>();
    if (!level->CreateLevelFromJson(LevelText(Json::Parse(legend), Json::Parse(sections))))
        throw Error("The board was refused.");
    level->SpawnDefinitions()->Data()->TotalAmount = 0;
    ForEachCell([&](std::size_t x, std::size_t y) { m_pieces.emplace_back(Placed(x, y)); });
    level->SkipLevelStartTransitions();
    for (int i = 0; i < 200 && !level->IsLevelRunning(); ++i) Frame::Run(FRAME);
    Physics::SetRunning(false);
    Run(0.1);
}

std::string SmallBoard::LevelText(const Json& legend, const Json& sections) const {
    Json objects, pieces;
    objects.MakeArray();
    ForEachCell([&](std::size_t x, std::size_t y) {
        char sign = m_rows[y].at(x);
        if (sign == '.') return;
        Json object = std::isalpha(sign) ? Bubble(sign) : legend[std::string(1, sign)];
        object.Set("id", IdOf(x, y));
        object.Set("at", Json::Parse(fmt::format("[{}, {}]", At(x, y).x, At(x, y).y)));
        objects.Add(object);
    });
    pieces.Set("objects", objects);
    auto names = Document::NamesIn(Json::Parse(Content::Read("core/Templates.json").value()));
    Document document(names);
    for (auto& part : {Json::Parse(BASE), sections, pieces}) document.AddContents("", part);
    return ToJson(*document.Read(), /*pretty=*/false, JsonForm::Plain);
}

}  // namespace game::rules
