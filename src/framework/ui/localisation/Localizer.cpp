#include "framework/ui/localisation/Localizer.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"

namespace game::ui {

static std::optional<Json> s_table;
STATIC_RESET(ForgetTexts)
{ s_table.reset(); }

static const Json& Table() {
    if (!s_table) {
        s_table.emplace();
        Guarded("texts/en-EN.json", [] {
            if (auto text = Content::Read("texts/en-EN.json")) s_table = Json::Parse(*text);
        });
    }
    return *s_table;
}

std::string Localizer::Localize(std::string_view key, const Arguments& arguments) {
    const Json* found = &Table()["strings"];
    for (auto group : Split(key, '/')) found = &(*found)[group];
    std::string text(found->AsText());
    for (auto& [name, argument] : arguments) {
        std::string place = '{' + name + '}', value = argument.Text();
        for (auto at = text.find(place); at != text.npos; at = text.find(place, at + value.size()))
            text.replace(at, place.size(), value);
    }
    return text;
}

}  // namespace game::ui
