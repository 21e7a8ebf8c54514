// sheet OUT.png CONTENT [--zoom=2] [--on=#4a90d0] [--parts] NAME...    lays all pictures whose name begins with one of
// the words side by side, as large as the game shows them. What is sliced appears once more, stretched.
#include <cairo.h>

#include <cmath>
#include <iostream>
#include <set>

#include "Files.h"
#include "engine/core/Log.h"

namespace fs = std::filesystem;
using namespace game;
using namespace game::art;

namespace {
constexpr double WIDTH = 1500, GAP = 18, CAPTION = 16;

struct Item {
    const Picture* picture;
    double x, y, width, height;
};

void Fill(cairo_t* canvas, uint32_t rgb) {
    cairo_set_source_rgb(canvas, (rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0);
}

// One of nine fields; without a border the middle one is everything.
void DrawField(cairo_t* canvas, cairo_surface_t* from, double scale, const double source[4], const double target[4]) {
    if (source[2] <= source[0] || source[3] <= source[1] || target[2] <= target[0] || target[3] <= target[1]) return;
    cairo_save(canvas);
    cairo_rectangle(canvas, target[0], target[1], target[2] - target[0], target[3] - target[1]);
    cairo_clip(canvas);
    cairo_translate(canvas, target[0], target[1]);
    cairo_scale(canvas, (target[2] - target[0]) / (source[2] - source[0]),
                (target[3] - target[1]) / (source[3] - source[1]));
    cairo_translate(canvas, -source[0], -source[1]);
    cairo_scale(canvas, 1 / scale, 1 / scale);
    cairo_set_source_surface(canvas, from, 0, 0);
    cairo_pattern_set_extend(cairo_get_source(canvas), CAIRO_EXTEND_PAD);
    cairo_paint(canvas);
    cairo_restore(canvas);
}

void Draw(cairo_t* canvas, const Item& item) {
    auto& p = *item.picture;
    auto pixels = p.pixels;
    auto* from = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                     CAIRO_FORMAT_ARGB32, p.width, p.height, p.width * 4);
    double w = p.width / p.scale, h = p.height / p.scale;
    auto& [min, max] = p.border;
    double xs[] = {0, min.x, w - max.x, w}, ys[] = {0, max.y, h - min.y, h};
    double xt[] = {item.x, item.x + min.x, item.x + item.width - max.x, item.x + item.width};
    double yt[] = {item.y, item.y + max.y, item.y + item.height - min.y, item.y + item.height};
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            double source[] = {xs[i], ys[j], xs[i + 1], ys[j + 1]}, target[] = {xt[i], yt[j], xt[i + 1], yt[j + 1]};
            DrawField(canvas, from, p.scale, source, target);
        }
    cairo_surface_destroy(from);
    Fill(canvas, 0xffffff);
    cairo_move_to(canvas, item.x, item.y + item.height + CAPTION - 4);
    cairo_show_text(canvas, p.name.substr(p.name.rfind('/') + 1).c_str());
}
}  // namespace

int main(int argc, char** argv) {
    double zoom = 1;
    bool parts = false;
    uint32_t ground = 0x4a90d0;
    std::vector<std::string> wanted;
    for (int i = 3; i < argc; ++i) {
        std::string word = argv[i];
        if (word.starts_with("--zoom="))
            zoom = std::stod(word.substr(7));
        else if (word == "--parts")
            parts = true;
        else if (word.starts_with("--on=#"))
            ground = static_cast<uint32_t>(std::stoul(word.substr(6), nullptr, 16));
        else
            wanted.push_back(word.starts_with("events/") || word.starts_with("bundles/") ? word : "art/" + word);
    }
    if (wanted.empty()) {
        std::cerr << "sheet OUT.png CONTENT [--zoom=2] [--on=#4a90d0] [--parts] NAME...\n";
        return 2;
    }
    std::vector<Picture> pictures;
    std::set<fs::path> files;
    for (auto& file : fs::recursive_directory_iterator(argv[2])) files.insert(file.path());
    for (auto& file : files) try {
            for (auto& drawing : ReadDrawings(argv[2], file))
                if (std::ranges::any_of(wanted, [&](auto& w) { return drawing.name.starts_with(w); }))
                    std::ranges::move(Render(drawing), std::back_inserter(pictures));
        } catch (const Error& e) { std::cerr << "error: " << e.what() << "\n"; }
    if (!parts) std::erase_if(pictures, [](auto& p) { return p.name.find('#') != p.name.npos; });
    if (pictures.empty()) {
        std::cerr << "No picture has a name that begins with";
        for (auto& word : wanted) std::cerr << " " << word;
        std::cerr << ".\n";
        return 1;
    }

    std::vector<Item> items;
    double x = GAP, y = GAP, row = 0, right = 0;
    auto place = [&](const Picture& p, double width, double height) {
        if (x > GAP && x + width > WIDTH / zoom) {
            x = GAP;
            y += row + GAP + CAPTION;
            row = 0;
        }
        items.push_back({&p, x, y, width, height});
        x += width + GAP;
        row = std::max(row, height);
        right = std::max(right, x);
    };
    for (auto& p : pictures) {
        double w = p.width / p.scale, h = p.height / p.scale;
        place(p, w, h);
        if (p.border != Area()) place(p, w * 2 + 60, h + 60);
    }
    int width = static_cast<int>(right * zoom), height = static_cast<int>((y + row + GAP + CAPTION) * zoom);
    auto* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    auto* canvas = cairo_create(surface);
    Fill(canvas, ground);
    cairo_paint(canvas);
    cairo_scale(canvas, zoom, zoom);
    cairo_set_font_size(canvas, 11);
    for (auto& item : items) Draw(canvas, item);
    cairo_destroy(canvas);
    auto status = cairo_surface_write_to_png(surface, argv[1]);
    cairo_surface_destroy(surface);
    if (status != CAIRO_STATUS_SUCCESS) std::cerr << argv[1] << ": " << cairo_status_to_string(status) << "\n";
    return status == CAIRO_STATUS_SUCCESS ? 0 : 1;
}
