#include "engine/core/Game.h"
#include "engine/render/ImageFile.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

struct Entry {
    int page = 0;
    Vec2 at, size, pivot{0.5f, 0.5f};
    Area border;
    float scale = 1;
    bool repeats = false;
    void Describe(Fields& f) {
        f("page", page)("at", at)("size", size)("pivot", pivot)("border", border)("scale", scale)("repeats", repeats);
    }
};
struct Index {
    std::string name;
    std::vector<std::string> pages;
    OrderedMap<std::string, Entry> sprites;
    std::vector<Ref<Texture>> textures;  // loaded when one of their sprites is first asked for
    void Describe(Fields& f) { f("pages", pages)("sprites", sprites); }
    Ref<Texture> Page(int page);
};
std::optional<std::vector<Index>> s_all;

std::vector<Index>& All() {
    if (s_all) return *s_all;
    s_all.emplace();
    for (auto& name : Content::List(".json")) {
        if (!name.starts_with("atlas/")) continue;
        Guarded(name.c_str(), [&] {
            auto index = FromJson<Index>(*Content::Read(name + ".json"));
            index.name = name.substr(6);
            s_all->push_back(std::move(index));
        });
    }
    return *s_all;
}
Ref<Texture> Index::Page(int page) {
    textures.resize(pages.size());
    auto& texture = textures.at(static_cast<std::size_t>(page));
    if (texture) return texture;
    auto file = "atlas/" + pages.at(static_cast<std::size_t>(page));
    auto data = Content::Read(file);
    int width, height;
    if (!data || !ReadImageSize(*data, width, height)) throw Error(file + " cannot be read as a picture");
    texture = Texture::From(width, height, [file]() -> Texture::Bytes {
        auto data = Content::Read(file);
        auto image = data ? ReadImage(*data) : nullptr;
        if (!image) LogError(file + " cannot be read as a picture");
        return image ? image->Pixels() : Texture::Bytes();
    });
    texture->shrinks = true;
    return texture;
}

Ref<Object> LoadSprite(const std::string& path) { return Atlas::Find(path); }
ASSET_LOADER(LoadSprite);
STATIC_RESET(ForgetAtlases)
{ s_all.reset(); }
}  // namespace

Ref<Sprite> Atlas::Find(const std::string& name) {
    for (auto& index : All()) {
        auto* entry = index.sprites.Find(name);
        if (!entry) continue;
        auto sprite = New<Sprite>();
        sprite->name = name;
        sprite->atlas = index.name;
        sprite->texture = index.Page(entry->page);
        sprite->texture->repeats = entry->repeats;
        Vec2 page(static_cast<float>(sprite->texture->Width()), static_cast<float>(sprite->texture->Height()));
        Vec2 end = entry->at + entry->size;
        sprite->uv = {{entry->at.x / page.x, entry->at.y / page.y}, {end.x / page.x, end.y / page.y}};
        sprite->pixels = entry->size / entry->scale;
        sprite->pivot = entry->pivot;
        sprite->border = entry->border;
        return sprite;
    }
    return nullptr;
}
std::vector<std::string> Atlas::Names() {
    std::vector<std::string> names;
    for (auto& index : All())
        for (auto& [name, entry] : index.sprites) names.push_back(name);
    return names;
}

}  // namespace game
