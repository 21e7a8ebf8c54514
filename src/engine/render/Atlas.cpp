/*
 * Turns a sprite's name into a sprite that points at a piece of an atlas page. The indexes are
 * read from JSON when All is first called, and lookups by sprite name search them in order. A
 * page's texture is made on the first request for one of its sprites, from the picture's size
 * alone; its pixels come later through a function the texture carries, or from a read that
 * ReadAhead has started. Adding or removing an index moves others in the list, so references to an
 * Index must not be kept across that.
 */
#include <fstream>
#include <future>

#include "engine/core/Game.h"
#include "engine/render/ImageFile.h"
#include "engine/render/PageFiles.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteAtlas.h"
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
    std::string name, folder;  // Sprites' names begin with the folder. The game's own has none.
    std::vector<std::string> pages;
    OrderedMap<std::string, Entry> sprites;
    std::vector<Ref<Texture>> textures;  // A texture is loaded when one of its sprites is first used.

    void Describe(Fields& f) { f("pages", pages)("sprites", sprites); }

    Ref<Texture> Page(int page);
    std::string FileOf(int page) const;
};

std::optional<std::vector<Index>> s_all;

// s_all must already hold a list. The index joins it only after parsing, so a failed read leaves
// no half-filled entry.
void ReadIndex(const std::string& folder, const std::string& name) {
    auto file = folder + "atlas/" + name + ".json";
    Guarded(file.c_str(), [&] {
        auto text = Content::Read(file);
        if (!text) throw Error("there is no such file");
        auto index = FromJson<Index>(*text);
        index.name = name;
        index.folder = folder;
        s_all->push_back(std::move(index));
    });
}

std::vector<Index>& All() {
    if (s_all) return *s_all;
    // The list must exist before ReadIndex pushes into it. A name like "atlas/birds" is then cut
    // to "birds"; one without a slash stays whole, since npos + 1 is 0.
    s_all.emplace();
    for (auto& name : Content::List(".json", "atlas")) ReadIndex("", name.substr(name.find('/') + 1));
    return *s_all;
}

Ref<Texture> Index::Page(int page) {
    // The list is empty at first and again after ForgetPages, so it gets its null entries here. A
    // page number outside the index makes at() throw.
    textures.resize(pages.size());
    auto& texture = textures.at(static_cast<std::size_t>(page));
    if (texture) return texture;
    return texture = PageFiles::Open(FileOf(page));
}

// It is the whole path, because a bundle's picture may still be read when a newer release has taken its name.
std::string Index::FileOf(int page) const {
    return Content::Find(folder + "atlas/" + pages.at(static_cast<std::size_t>(page)));
}

// The key is the whole path. Open takes the entry out, so one read serves one texture.
std::map<std::string, std::shared_ptr<std::future<Texture::Bytes>>> s_readAhead;

Ref<Object> LoadSprite(const std::string& path) { return Atlas::Find(path); }

ASSET_LOADER(LoadSprite);

STATIC_RESET(ForgetAtlases) { s_all.reset(); }
}  // namespace

// A sprite's name gives its one page. An atlas's name gives the pages that hold at least two
// sprites: with three on page 0 and one on page 1, only page 0. Comparing with exactly 2 lists a
// page once, however many sprites follow.
std::vector<std::string> PageFiles::Of(const std::string& spriteOrAtlas) {
    std::vector<std::string> files;
    for (auto& index : All()) {
        if (auto* entry = index.sprites.Find(spriteOrAtlas)) return {index.FileOf(entry->page)};
        if (index.name != spriteOrAtlas) continue;
        std::map<int, int> spritesByPage;
        for (auto& [name, entry] : index.sprites)
            if (++spritesByPage[entry.page] == 2) files.push_back(index.FileOf(entry.page));
    }
    return files;
}

Texture::Bytes PageFiles::Read(const std::string& file) {
    auto data = Content::Read(file);
    auto pixels = data ? ReadImagePixels(*data) : Texture::Bytes();
    if (pixels.empty()) LogError(file + " cannot be read as a picture");
    return pixels;
}

Ref<Texture> PageFiles::Open(const std::string& file) {
    // The size has to be found within the first 1024 bytes; the rest of a shorter file's header
    // stays zero.
    std::string header(1024, '\0');
    std::ifstream(file, std::ios::binary).read(header.data(), std::ssize(header));
    int width, height;
    if (!ReadImageSize(header, width, height)) throw Error(file + " cannot be read as a picture");
    auto early = s_readAhead.extract(file);
    auto texture = Texture::From(width, height, [file, reading = early ? early.mapped() : nullptr] {
        // A future gives its result once. If the pixels are wanted again, it is no longer valid
        // and the file is read anew.
        return reading && reading->valid() ? reading->get() : Read(file);
    });
    texture->shrinks = true;
    // Drawing::ReadPages passes over textures without a file name, so a page that is already being
    // read is not read twice.
    if (!early) texture->file = file;
    return texture;
}

void PageFiles::ReadAhead(const std::string& file) {
    s_readAhead[file] = std::make_shared<std::future<Texture::Bytes>>(std::async(std::launch::async, &Read, file));
}

// Finds a sprite by its full name. Returns null for the entry if there is none.
static std::pair<Index*, Entry*> FindEntry(const std::string& name) {
    // In an index with the folder "x/", the sprite "x/birds/chick" is looked up as "birds/chick".
    // The first index that has it wins.
    for (auto& index : All())
        if (name.starts_with(index.folder))
            if (auto* entry = index.sprites.Find(name.substr(index.folder.size()))) return {&index, entry};
    return {};
}

void PageFiles::ReadAheadFor(const std::string& sprite) {
    auto [index, entry] = FindEntry(sprite);
    auto page = entry ? static_cast<std::size_t>(entry->page) : 0;
    // The textures have no entries until Page is first called, hence the check of the size before
    // the access.
    bool isOpen = entry && page < index->textures.size() && index->textures[page];
    if (entry && !isOpen) ReadAhead(index->FileOf(entry->page));
}

Ref<Sprite> Atlas::Find(const std::string& name) {
    auto [index, entry] = FindEntry(name);
    if (!entry) return nullptr;
    auto sprite = New<Sprite>();
    sprite->name = name;
    sprite->atlas = index->name;
    sprite->texture = index->Page(entry->page);
    // The setting belongs to the texture, so it holds for whatever else lies on the page.
    sprite->texture->repeats = entry->repeats;
    Vec2 page(static_cast<float>(sprite->texture->Width()), static_cast<float>(sprite->texture->Height()));
    Vec2 end = entry->at + entry->size;
    // A sprite of 128 x 64 at (256, 0) on a page of 1024 x 512 gets uv (0.25, 0) to (0.375,
    // 0.125).
    sprite->uv = {{entry->at.x / page.x, entry->at.y / page.y}, {end.x / page.x, end.y / page.y}};
    // Undoes the scale at which the picture was packed: 100 pixels at scale 0.5 count as 200.
    sprite->pixels = entry->size / entry->scale;
    sprite->pivot = entry->pivot;
    sprite->border = entry->border;
    return sprite;
}

std::vector<std::string> Atlas::Names() {
    std::vector<std::string> names;
    for (auto& index : All())
        for (auto& [name, entry] : index.sprites) names.push_back(index.folder + name);
    return names;
}

void SpriteAtlas::Add(const std::string& folder, const std::string& name) {
    // Makes sure the list exists, because ReadIndex writes to it without asking.
    All();
    ReadIndex(folder, name);
}

void SpriteAtlas::RemoveAll(const std::string& folder) {
    std::erase_if(All(), [&](auto& index) { return index.folder == folder; });
}

Ref<Sprite> SpriteAtlas::GetSprite(const std::string& spriteName) const {
    for (auto& sprite : sprites)
        if (sprite == spriteName || sprite.ends_with('/' + spriteName)) return Assets::TryGet<Sprite>(sprite);
    return nullptr;
}

// Sprites made earlier keep their texture through their own reference; the next Find opens the
// page again.
void SpriteAtlas::ForgetPages() const {
    for (auto& index : All())
        if (index.folder + index.name == path) index.textures.clear();
}

static Ref<Object> LoadSpriteAtlas(const std::string& path) {
    for (auto& index : All()) {
        if (index.folder + index.name != path) continue;
        auto atlas = New<SpriteAtlas>();
        atlas->name = index.name;
        atlas->path = path;
        for (auto& [name, entry] : index.sprites) atlas->sprites.push_back(index.folder + name);
        return atlas;
    }
    return nullptr;
}

ASSET_LOADER(LoadSpriteAtlas);

}  // namespace game
