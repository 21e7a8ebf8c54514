/*
 * Packs pictures into pages and writes these as numbered PNG files, with a JSON index that tells
 * where each sprite lies. WriteAtlas sorts the pictures, Distribute gives them places, WritePage
 * paints a page and Entry describes a place for the index. Along this way a picture is known by
 * its position in the sorted vector, kept as the id of its rectangle, so that order must not
 * change after the sort.
 */
#include "Pages.h"

#include <cairo.h>
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>

#include "engine/core/Json.h"

namespace game::art {
namespace {

// A page is read as a whole, so a large picture gets one of its own: a screen then reads only those that it shows.
constexpr int MOST_PIXELS_ON_A_SHARED_PAGE = 100'000;

struct Page {
    int width = 0, height = 0;
    std::vector<stbrp_rect> places;  // Each has the picture with its id in the middle.
};

// Rectangles that find no room stay in the list with was_packed 0. The page is only as high as its
// lowest picture needs. There is one node for each pixel of width, as stb_rect_pack advises for
// full precision.
Page Pack(std::vector<stbrp_rect> places, int width) {
    stbrp_context context;
    std::vector<stbrp_node> nodes(static_cast<std::size_t>(width));
    stbrp_init_target(&context, width, PAGE_SIZE, nodes.data(), width);
    stbrp_pack_rects(&context, places.data(), static_cast<int>(places.size()));
    Page page{width, 0, std::move(places)};
    for (auto& p : page.places)
        if (p.was_packed) page.height = std::max(page.height, p.y + p.h);
    return page;
}

// The smallest page that holds everything, else a full one.
Page BestPage(const std::vector<stbrp_rect>& places) {
    // A width of 0 means that nothing has held all places yet. Of two equal areas the narrower
    // page stays, since it was tried first.
    Page best;
    for (int width = 64; width <= PAGE_SIZE; width += 64) {
        auto page = Pack(places, width);
        bool all = std::all_of(page.places.begin(), page.places.end(), [](auto& p) { return p.was_packed; });
        if (all && (!best.width || page.width * page.height < best.width * best.height)) best = std::move(page);
    }
    return best.width ? best : Pack(places, PAGE_SIZE);
}

std::vector<Page> Distribute(const std::vector<Picture>& pictures) {
    std::vector<Page> pages;
    std::vector<stbrp_rect> left;
    for (auto& p : pictures) {
        int id = static_cast<int>(&p - pictures.data());
        // A repeating picture gets no edge, because its own opposite side has to follow directly.
        int edges = p.repeats ? 0 : 2 * REPEAT, width = p.width + edges, height = p.height + edges;
        // 300 x 400 is 120000 pixels and gets a page of its own; 300 x 300 is 90000 and shares
        // one. Such a page skips Pack, so was_packed is set to 1 by hand.
        if (p.repeats || p.width * p.height > MOST_PIXELS_ON_A_SHARED_PAGE)
            pages.push_back({width, height, {{id, width, height, 0, 0, 1}}});
        else
            left.push_back({id, width, height, 0, 0, 0});
    }
    // What found no room goes into the next round. Each round must place something for this to
    // end, so a picture with its edges has to fit on an empty page of full size.
    while (!left.empty()) {
        auto& page = pages.emplace_back(BestPage(left));
        left.clear();
        std::ranges::copy_if(page.places, std::back_inserter(left), [](auto& p) { return !p.was_packed; });
        std::erase_if(page.places, [](auto& p) { return !p.was_packed; });
    }
    return pages;
}

void WritePage(const std::string& file, const Page& page, const std::vector<Picture>& pictures) {
    std::vector<uint32_t> pixels(static_cast<std::size_t>(page.width) * static_cast<std::size_t>(page.height));
    for (auto& place : page.places) {
        auto& from = pictures[static_cast<std::size_t>(place.id)];
        int edge = (place.w - from.width) / 2;
        for (int y = 0; y < place.h; ++y)
            for (int x = 0; x < place.w; ++x) {
                // Outside the picture its nearest border pixel is repeated. With an edge of 2 and
                // a width of 10, x = 0 gives -2, held at 0, and x = 13 gives 11, held at 9.
                int sx = std::clamp(x - edge, 0, from.width - 1), sy = std::clamp(y - edge, 0, from.height - 1);
                pixels[static_cast<std::size_t>((place.y + y) * page.width + place.x + x)] =
                    from.pixels[static_cast<std::size_t>(sy * from.width + sx)];
            }
    }
    auto* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                        CAIRO_FORMAT_ARGB32, page.width, page.height, page.width * 4);
    auto status = cairo_surface_write_to_png(surface, file.c_str());
    // Destroyed before the status is tested, so that the throw does not leak it.
    cairo_surface_destroy(surface);
    if (status != CAIRO_STATUS_SUCCESS) throw Error(file + ": " + cairo_status_to_string(status));
}

template <class T> Json Numbers(std::initializer_list<T> numbers) {
    Json list;
    for (T n : numbers) list.Add(n);
    return list;
}

// Default values are left out, so whoever reads the index must assume the same: pivot in the
// middle, no border, no repeating, scale 1. The position is that of the picture itself, inside its
// edge.
Json Entry(const Picture& picture, const stbrp_rect& place, int page) {
    Json entry;
    int edge = (place.w - picture.width) / 2;
    entry.Set("page", page);
    entry.Set("at", Numbers({place.x + edge, place.y + edge}));
    entry.Set("size", Numbers({picture.width, picture.height}));
    if (picture.pivot != Vec2{0.5f, 0.5f}) entry.Set("pivot", Numbers({picture.pivot.x, picture.pivot.y}));
    auto& [min, max] = picture.border;
    if (picture.border != Area()) entry.Set("border", Numbers({min.x, min.y, max.x, max.y}));
    if (picture.repeats) entry.Set("repeats", true);
    if (picture.scale != 1) entry.Set("scale", static_cast<double>(picture.scale));
    return entry;
}
}  // namespace

void WriteAtlas(const std::string& folder, const std::string& name, std::vector<Picture> pictures) {
    // Makes the atlas independent of the order of the files and puts equal names side by side for
    // the check below. It has to happen before Distribute, which stores positions as ids.
    std::sort(pictures.begin(), pictures.end(), [](auto& a, auto& b) { return a.name < b.name; });
    for (std::size_t i = 1; i < pictures.size(); ++i)
        if (pictures[i - 1].name == pictures[i].name) throw Error("two sprites are called " + pictures[i].name);

    std::filesystem::create_directories(folder);
    Json pages, entries;
    std::map<std::string, Json> byName;
    for (auto& page : Distribute(pictures)) {
        // Taken before pages.Add, so numbers begin at 0 and match the position in the list of
        // pages.
        int number = static_cast<int>(pages.Size());
        for (auto& place : page.places) {
            auto& picture = pictures[static_cast<std::size_t>(place.id)];
            byName[picture.name] = Entry(picture, place, number);
        }
        auto file = name + "-" + std::to_string(number) + ".png";
        WritePage(folder + "/" + file, page, pictures);
        pages.Add(file);
    }
    entries.MakeObject();
    for (auto& [sprite, entry] : byName) entries.Append(sprite, std::move(entry));
    Json index;
    index.Set("pages", std::move(pages));
    index.Set("sprites", std::move(entries));
    std::ofstream file(folder + "/" + name + ".json", std::ios::binary);
    // std::endl also flushes, so a failed write is seen by the test that follows.
    file << index.Write() << std::endl;
    if (!file) throw Error(folder + "/" + name + ".json cannot be written");
}

}  // namespace game::art
