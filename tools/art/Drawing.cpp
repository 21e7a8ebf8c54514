/*
 * Turns the text of an SVG into sprite pictures, and a template with its table into one such text
 * for each row. Render first gives the text to Outline, which checks it and keeps the settings of
 * the root element. Load then puts the pictures it shows into the text and hands it to librsvg,
 * and Draw paints the whole and each part at the same size. TextOf goes back through ReadDrawings
 * to FillTemplate, so a shown picture may itself come from a template. Mistakes are thrown as
 * Errors that name the file.
 */
#include "Drawing.h"

#include <librsvg/rsvg.h>

#include <charconv>
#include <cmath>
#include <map>
#include <memory>
#include <regex>
#include <set>

#include "Files.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace game::art {
namespace {

// The free function is part of the type, so a Handle need not store it. unique_ptr does not call
// it for null, so an empty Rsvg() can be dropped like any other.
template <auto Free> struct Freed {
    template <class T> void operator()(T* p) const { Free(p); }
};
template <class T, auto Free> using Handle = std::unique_ptr<T, Freed<Free>>;
using Rsvg = Handle<RsvgHandle, g_object_unref>;

// Callers that know no better line pass 1.
[[noreturn]] void Fail(const Drawing& drawing, int line, const std::string& problem) {
    throw Error(drawing.file + ":" + std::to_string(line) + ": " + problem);
}

// What the renderer would pass over in silence: names given twice, references that lead nowhere, settings misspelt.
class Outline {
public:
    // Parses the text to its end and throws if anything was wrong, so an Outline that exists has
    // passed these checks. It keeps a reference to the drawing, which must outlive it.
    explicit Outline(const Drawing& drawing) : m_drawing(drawing) {
        GMarkupParser parser{};
        // GLib takes a plain function, so the lambda captures nothing; the object comes back as
        // self, the "this" that is passed below.
        parser.start_element = [](GMarkupParseContext*, const char* element, const char** names, const char** values,
                                  void* self,
                                  GError**) { static_cast<Outline*>(self)->Element(element, names, values); };
        Handle<GMarkupParseContext, g_markup_parse_context_free> context(
            g_markup_parse_context_new(&parser, GMarkupParseFlags(0), this, nullptr));
        GError* error = nullptr;
        bool sound = true;  // It is fed line by line, since the parser itself gives a tag the line after it.
        for (auto line : Split(drawing.text, '\n')) {
            ++m_line;
            auto text = std::string(line) + "\n";
            // Element is called from in here, so a tag that spans several lines gets the line on
            // which it ends.
            sound = g_markup_parse_context_parse(context.get(), text.data(), gssize(text.size()), &error);
            if (!sound) break;
        }
        if (!sound || !g_markup_parse_context_end_parse(context.get(), &error)) {
            // Only what follows the first ": " is kept, because Fail puts file and m_line in
            // front.
            std::string problem = error->message;  // "Error on line 5 char 7: ..."
            g_error_free(error);
            Fail(drawing, m_line, problem.substr(problem.find(": ") + 2));
        }
        // This waits for the end of the text, since a reference may stand before the element it
        // names.
        for (auto& [id, line] : m_references)
            if (!m_ids.contains(id)) m_problems.insert({line, "nothing here has the id \"" + id + "\""});
        // The map is sorted by line, so the uppermost mistake is the one reported.
        if (!m_problems.empty()) Fail(drawing, m_problems.begin()->first, m_problems.begin()->second);
    }

    bool Has(const std::string& id) const { return m_ids.contains(id); }

    std::string Text(const std::string& setting) const {
        auto found = m_root.find(setting);
        return found == m_root.end() ? "" : found->second;
    }

    // The default also sets how many numbers are expected: data-pivot has a default of two, so
    // "0.5 0" passes and "0.5" fails. A setting that is there but empty fails too.
    std::vector<float> Numbers(const std::string& setting, std::vector<float> otherwise) const {
        if (!m_root.contains(setting)) return otherwise;
        std::vector<float> numbers;
        bool sound = true;
        for (auto word : Words(setting)) {
            auto* end = word.data() + word.size();
            // A word must be read to its last character, so "100px" is refused.
            sound &= std::from_chars(word.data(), end, numbers.emplace_back()).ptr == end;
        }
        if (!sound || numbers.size() != otherwise.size())
            Fail(m_drawing, 1, setting + " must be " + std::to_string(otherwise.size()) + " number(s)");
        return numbers;
    }

    std::vector<std::string> Words(const std::string& setting) const {
        std::vector<std::string> words;
        auto text = Text(setting);
        for (auto word : Split(text, ' '))
            if (!word.empty()) words.emplace_back(word);
        return words;
    }

private:
    // GLib passes names and values as two arrays of equal length, with a null at the end, so they
    // are walked side by side.
    void Element(const char* element, const char** names, const char** values) {
        static const std::set<std::string> settings{"data-scale",   "data-pivot", "data-border", "data-parts",
                                                    "data-repeats", "data-table", "data-name"};
        // Settings count only on the first element, and only if it is svg. With another root
        // m_root stays empty, and Render then fails for want of a width.
        bool root = m_first && std::string_view(element) == "svg";
        m_first = false;
        for (; *names; ++names, ++values) {
            std::string name = *names, value = *values;
            if (name == "id" && !m_ids.insert(value).second)
                m_problems.insert({m_line, "the id \"" + value + "\" is taken"});
            // In "url(#glow)" open is 0 and the bracket stands at 9, so 9 - 0 - 5 = 4 characters
            // are taken from position 5: glow.
            if (auto open = value.find("url(#"); open != value.npos)
                m_references.emplace_back(value.substr(open + 5, value.find(')', open) - open - 5), m_line);
            // Matches xlink:href as well. Values that name an SVG file are left to WithPictures.
            if (name.ends_with("href") && value.starts_with('#')) m_references.emplace_back(value.substr(1), m_line);
            if (!root) continue;
            if (name.starts_with("data-") && !settings.contains(name))
                m_problems.insert({m_line, "there is no setting " + name});
            m_root[name] = value;
        }
    }

    const Drawing& m_drawing;
    bool m_first = true;
    int m_line = 0;
    std::map<std::string, std::string> m_root;
    std::set<std::string> m_ids;
    std::vector<std::pair<std::string, int>> m_references;
    // One for each line: insert keeps the first mistake found there.
    std::map<int, std::string> m_problems;
};

// Returns the text of FILE.svg, or of the row of a template in the same folder that has this name.
std::string TextOf(const std::filesystem::path& path) {
    // With the picture's own folder as the content folder, names come out without a path. So the
    // row cloud_big can be compared with the stem of cloud_big.svg.
    auto folder = path.parent_path();
    if (std::filesystem::exists(path)) return ReadDrawings(folder, path).front().text;
    for (auto& file : std::filesystem::directory_iterator(folder)) {
        // For FILE.svg.in the extension is .in alone.
        if (file.path().extension() != ".in") continue;
        for (auto& row : ReadDrawings(folder, file.path()))
            if (row.name == path.stem()) return row.text;
    }
    throw Error(path.string() + ": there is no such picture");
}

// A drawing can show others: <image href="cloud.svg"/> lies beside it, and href="/art/birds/chick.svg" anywhere in the
// content. They become part of the text, because the library reads no files for a drawing inside another one.
std::string WithPictures(const std::string& text, const std::string& root, const std::string& folder) {
    // Leaving out # and : keeps references to elements, data: URIs and web addresses from
    // matching. The first group is the slash that stands for the root of the content.
    static const std::regex PICTURE(R"re(href="(/?)([^"#:]+\.svg)")re");
    std::string whole;
    auto rest = text.cbegin();
    for (std::sregex_iterator found(text.begin(), text.end(), PICTURE), end; found != end; ++found) {
        auto path = (found->length(1) ? root : folder) + found->str(2);
        // A shown picture may show others, and their relative paths start from its own folder and
        // not from this one.
        auto picture = WithPictures(TextOf(path), root, path.substr(0, path.rfind('/') + 1));
        Handle<char, g_free> encoded(g_base64_encode(reinterpret_cast<const guchar*>(picture.data()), picture.size()));
        // Copies the text since the last match, then writes the attribute anew. Base64 contains no
        // quotes or angle brackets, so nothing has to be escaped.
        whole.append(rest, (*found)[0].first).append("href=\"data:image/svg+xml;base64,").append(encoded.get()) += '"';
        rest = (*found)[0].second;
    }
    return whole.append(rest, text.cend());
}

Rsvg Load(const Drawing& drawing, const std::string& style = "") {
    auto folder = drawing.file.substr(0, drawing.file.rfind('/') + 1);
    auto inAtlas = drawing.name.substr(0, drawing.name.rfind('/') + 1);
    // For content/art/birds/chick.svg with the name art/birds/chick, folder is content/art/birds/
    // and inAtlas is art/birds/, which leaves content/.
    auto root = folder.substr(0, folder.size() - std::min(folder.size(), inAtlas.size()));
    root = root.substr(0, root.rfind("bundles/"));  // The names of a bundle's drawings begin in its own folder.
    auto svg = WithPictures(drawing.text, root, folder);
    // The stream does not copy the bytes, so svg has to live until the handle has been read from
    // it.
    Handle<GInputStream, g_object_unref> text(
        g_memory_input_stream_new_from_data(svg.data(), gssize(svg.size()), nullptr));
    GError* error = nullptr;
    // No base file is given, so the library could not resolve relative paths by itself. UNLIMITED
    // lifts the size limits of the XML parser, which long embedded pictures could reach.
    Rsvg handle(rsvg_handle_new_from_stream_sync(text.get(), nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, &error));
    if (handle && !style.empty())
        rsvg_handle_set_stylesheet(handle.get(), reinterpret_cast<const guint8*>(style.data()), style.size(), &error);
    // One check serves both calls, as either leaves its reason in error.
    if (error) {
        std::string problem = error->message;
        g_error_free(error);
        Fail(drawing, 1, problem);
    }
    return handle;
}

// Draws the whole picture, or one element of it in its place.
Picture Draw(const Drawing& drawing, RsvgHandle* handle, int width, int height, const char* element = nullptr) {
    Picture picture;
    picture.width = width;
    picture.height = height;
    picture.pixels.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    // Cairo paints straight into picture.pixels, which resize has filled with transparent zeros.
    // ARGB32 is already the premultiplied format of Picture, so nothing is converted.
    Handle<cairo_surface_t, cairo_surface_destroy> surface(cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(picture.pixels.data()), CAIRO_FORMAT_ARGB32, width, height, width * 4));
    Handle<cairo_t, cairo_destroy> canvas(cairo_create(surface.get()));
    // The drawing is fitted into this rectangle, which is how data-scale takes effect.
    RsvgRectangle all{0, 0, static_cast<double>(width), static_cast<double>(height)};
    GError* error = nullptr;
    bool drawn = element ? rsvg_handle_render_layer(handle, canvas.get(), element, &all, &error)
                         : rsvg_handle_render_document(handle, canvas.get(), &all, &error);
    if (!drawn) {
        std::string problem = error->message;
        g_error_free(error);
        Fail(drawing, 1, problem);
    }
    cairo_surface_flush(surface.get());
    return picture;
}

// Cuts off what is empty, but for one pixel: so the edge stays smooth when the part is turned. The pivot keeps its
// place.
void Trim(Picture& p) {
    int left = p.width, right = -1, top = p.height, bottom = -1;
    for (int y = 0; y < p.height; ++y)
        for (int x = 0; x < p.width; ++x)
            if (p.pixels[static_cast<std::size_t>(y * p.width + x)] >> 24) {
                left = std::min(left, x);
                right = std::max(right, x);
                top = std::min(top, y);
                bottom = std::max(bottom, y);
            }
    // No pixel had any alpha. The size of 0 tells Render that the part is empty.
    if (right < 0) {
        p.width = p.height = 0;
        return;
    }
    // Both ends count and each side gets one transparent pixel: columns 2 to 4 make 4 - 2 + 3 = 5.
    int width = right - left + 3, height = bottom - top + 3;
    std::vector<uint32_t> pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    for (int y = top; y <= bottom; ++y)
        std::copy_n(&p.pixels[static_cast<std::size_t>(y * p.width + left)], right - left + 1,
                    &pixels[static_cast<std::size_t>((y - top + 1) * width + 1)]);
    auto size = [](int w, int h) { return Vec2(static_cast<float>(w), static_cast<float>(h)); };
    // The pivot counts from below but rows from the top, hence p.height - bottom. Take a 10 x 10
    // picture with columns 2 to 4 and rows 3 to 5 filled and its pivot in the middle: (5, 5) - (1,
    // 3) = (4, 2), which is (0.8, 0.4) of the new 5 x 5.
    Vec2 at = p.pivot * size(p.width, p.height) - size(left - 1, p.height - bottom - 2);
    p.pivot = {at.x / static_cast<float>(width), at.y / static_cast<float>(height)};
    p.width = width;
    p.height = height;
    p.pixels = std::move(pixels);
}

// Goes on behind the inserted text, so a value that contains its own placeholder does not cause an
// endless loop.
void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
}
}  // namespace

// The whole picture comes first, then the parts in the order of data-parts.
std::vector<Picture> Render(const Drawing& drawing) {
    Outline outline(drawing);
    float scale = outline.Numbers("data-scale", {1})[0];
    auto texels = [&](const char* side) {
        // Width 100 at scale 0.5 gives 50; width 101 gives 50.5 and is refused. The 0.001 allows
        // for float rounding. A side that is left out counts as 0 and fails too.
        float length = outline.Numbers(side, {0})[0] * scale, whole = std::round(length);
        if (whole < 1 || whole > 2044 || std::abs(whole - length) > 0.001f)
            Fail(drawing, 1, std::string(side) + " times data-scale must be a whole number from 1 to 2044");
        return static_cast<int>(whole);
    };
    int width = texels("width"), height = texels("height");
    auto pivot = outline.Numbers("data-pivot", {0.5f, 0.5f}), border = outline.Numbers("data-border", {0, 0, 0, 0});

    std::vector<Picture> pictures;
    // The reference holds only until the next add, which may move the contents of the vector. So
    // the whole is finished before the first part is added.
    auto add = [&](Picture picture, const std::string& name) -> Picture& {
        picture.name = name;
        picture.scale = scale;
        picture.pivot = {pivot[0], pivot[1]};
        return pictures.emplace_back(std::move(picture));
    };
    auto& whole = add(Draw(drawing, Load(drawing).get(), width, height), drawing.name);
    whole.border = {{border[0], border[1]}, {border[2], border[3]}};
    whole.repeats = outline.Text("data-repeats") == "yes";

    auto parts = outline.Words("data-parts");
    std::string shown;
    // A style rule outweighs the attribute display="none", so hidden parts are drawn from this
    // handle. The whole above was loaded without these rules and leaves them out.
    for (auto& part : parts) shown += "#" + part + "{display:inline}";
    auto handle = parts.empty() ? Rsvg() : Load(drawing, shown);
    for (auto& part : parts) {
        if (!outline.Has(part)) Fail(drawing, 1, "data-parts: nothing here has the id \"" + part + "\"");
        auto& picture =
            add(Draw(drawing, handle.get(), width, height, ("#" + part).c_str()), drawing.name + "#" + part);
        // Must come after add, which sets the pivot of the full size. Trim then shifts it, so that
        // the part still fits when laid over the whole at the same point.
        Trim(picture);
        if (!picture.width) Fail(drawing, 1, "the part \"" + part + "\" is empty");
    }
    return pictures;
}

// The name art/ui/button gives button.json, and data-table="kinds" gives kinds.json. A name
// without a slash is taken whole, since npos + 1 is 0.
std::string TableOf(const Drawing& form) {
    auto named = Outline(form).Text("data-table");
    return (named.empty() ? form.name.substr(form.name.rfind('/') + 1) : named) + ".json";
}

std::vector<Drawing> FillTemplate(const Drawing& form, const std::string& table) {
    Json rows;
    try {
        rows = Json::Parse(table);
    } catch (const JsonError& e) { throw Error(form.file + ": " + TableOf(form) + ": " + e.what()); }
    std::string name = Outline(form).Text("data-name");
    if (name.empty()) name = form.name.substr(form.name.rfind('/') + 1) + "_@row@";
    std::vector<Drawing> drawings;
    for (auto& row : rows.Members()) {
        // For art/ui/button.svg.in and the row green, the name starts as art/ui/button_@row@ and
        // ends as art/ui/button_green. The row is added to the file so that messages tell which
        // one failed.
        Drawing filled{form.name.substr(0, form.name.rfind('/') + 1) + name, form.file + " (" + row.name + ")",
                       form.text};
        for (auto& value : row.value.Members())
            Replace(filled.text, "@" + value.name + "@", std::string(value.value.AsText()));
        // Filled after the columns, so that a value can itself contain @row@.
        Replace(filled.text, "@row@", row.name);
        Replace(filled.name, "@row@", row.name);
        // Any @ still left counts as a placeholder without a value, so a template cannot use the
        // sign for anything else.
        if (auto open = filled.text.find('@'); open != filled.text.npos) {
            auto line = 1 + std::count(filled.text.begin(), filled.text.begin() + static_cast<long>(open), '\n');
            auto word = filled.text.substr(open, filled.text.find_first_of("@\"'<> \n", open + 1) - open + 1);
            Fail(filled, static_cast<int>(line), "the table has no value for " + word);
        }
        drawings.push_back(std::move(filled));
    }
    return drawings;
}

}  // namespace game::art
