// subsets CONTENT OUT    makes the font files that content/fonts describes, with the characters that the texts of the
// game need and those that a font is to have always. Files that would come out the same are left alone.
//   "made": { "from": "Mplus1-Black.otf", "index": 0, "always": [ "0020-024F", "EUC-JP:B0A1-CFD3" ] }
// always: code points, or the letters of an older character set between two of its codes.
#include <fontconfig/fontconfig.h>
#include <hb-subset.h>
#include <unicode/ucnv.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>
#include <set>

#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/text/Language.h"

namespace fs = std::filesystem;
using namespace game;

namespace {

std::string Read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

template <auto END> struct Ender {
    template <class T> void operator()(T* t) const { END(t); }
};

using Blob = std::unique_ptr<hb_blob_t, Ender<hb_blob_destroy>>;
using Face = std::unique_ptr<hb_face_t, Ender<hb_face_destroy>>;
using Set = std::unique_ptr<hb_set_t, Ender<hb_set_destroy>>;

struct FontFile {
    std::string name;  // Other fonts use this name.
    Json asset;
    Face source;
    Set all{hb_set_create()};     // The source has these.
    Set wanted{hb_set_create()};  // The game gets these of them.
};

std::string FindInstalled(const std::string& name) {
    auto* pattern = FcPatternCreate();
    auto* wanted = FcObjectSetBuild(FC_FILE, nullptr);
    auto* all = FcFontList(nullptr, pattern, wanted);
    std::string found;
    for (int i = 0; all && i < all->nfont; ++i) {
        FcChar8* file;
        if (FcPatternGetString(all->fonts[i], FC_FILE, 0, &file) != FcResultMatch) continue;
        std::string path(reinterpret_cast<const char*>(file));
        if (fs::path(path).filename() == name) found = path;
    }
    FcFontSetDestroy(all);
    FcObjectSetDestroy(wanted);
    FcPatternDestroy(pattern);
    FcFini();
    if (found.empty()) throw Error("the font file " + name + " is not installed");
    return found;
}

unsigned Hex(std::string_view text) {
    try {
        return static_cast<unsigned>(std::stoul(std::string(text), nullptr, 16));
    } catch (const std::exception&) { throw Error("\"" + std::string(text) + "\" is no code"); }
}

void AddCharacters(const std::string& range, hb_set_t* to) {
    auto colon = range.find(':');
    auto codes = Split(std::string_view(range).substr(colon + 1), '-');
    unsigned first = Hex(codes.front()), last = Hex(codes.back());
    if (colon == range.npos) {
        hb_set_add_range(to, first, last);
        return;
    }
    auto charset = range.substr(0, colon);
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<UConverter, Ender<ucnv_close>> decoder(ucnv_open(charset.c_str(), &error));
    if (U_FAILURE(error)) throw Error("no character set is named " + charset);
    for (unsigned code = first; code <= last; ++code) {
        const char bytes[] = {static_cast<char>(code >> 8), static_cast<char>(code)};
        const char* from = bytes;
        ucnv_reset(decoder.get());
        auto letter = ucnv_getNextUChar(decoder.get(), &from, bytes + 2, &error);
        if (U_SUCCESS(error) && from == bytes + 2 && letter != 0xFFFD) hb_set_add(to, static_cast<char32_t>(letter));
        error = U_ZERO_ERROR;
    }
}

// The characters of each language. "" is for none in particular.
using Texts = std::map<std::string, std::set<char32_t>>;

void Collect(const Json& json, std::string language, Texts& texts) {
    if (auto own = json["language"].AsText(); !own.empty()) language = own;
    auto text = json.AsText();
    for (std::size_t at = 0; at < text.size();) texts[language].insert(NextCodePoint(text, at));
    for (auto& item : json.Items()) Collect(item, language, texts);
    for (auto& member : json.Members()) Collect(member.value, language, texts);
}

// A table of texts is named after its language: de.json, zh-Hant.json.
std::string LanguageOf(const fs::path& file) {
    auto name = file.stem().string();
    auto end = name.find_first_of("-_");
    bool two = (end == name.npos ? name.size() : end) == 2 && std::islower(name[0]) && std::islower(name[1]);
    return two ? name : "";
}

class Fonts {
public:
    explicit Fonts(const fs::path& content) {
        for (auto& entry : fs::directory_iterator(content / "fonts")) {
            if (entry.path().extension() != ".json") continue;
            FontFile font{.name = "fonts/" + entry.path().stem().string(), .asset = Json::Parse(Read(entry.path()))};
            auto& made = font.asset["made"];
            if (!made) continue;
            Blob file(hb_blob_create_from_file_or_fail(FindInstalled(std::string(made["from"].AsText())).c_str()));
            font.source.reset(hb_face_create(file.get(), static_cast<unsigned>(made["index"].AsInt())));
            hb_face_collect_unicodes(font.source.get(), font.all.get());
            for (auto& range : made["always"].Items()) AddCharacters(std::string(range.AsText()), font.wanted.get());
            m_all.emplace(font.name, std::move(font));
        }
    }

    // Each character goes to the font that will show it: the first that has it, in the order of the game.
    void Share(const Texts& texts) {
        std::set<std::string> fallbacks;
        for (auto& [name, font] : m_all)
            for (auto& f : font.asset["fallbacks"].Items()) fallbacks.emplace(f.AsText());
        for (auto& [name, font] : m_all)
            if (!fallbacks.count(name))
                for (auto& [language, characters] : texts) {
                    auto chain = Chain(font, language);
                    for (char32_t c : characters)
                        for (auto* f : chain)
                            if (hb_set_has(f->all.get(), c)) {
                                hb_set_add(f->wanted.get(), c);
                                break;
                            }
                }
    }

    void Write(const fs::path& out) {
        for (auto& [name, font] : m_all) Write(font, out / font.asset["file"].AsText());
    }

private:
    std::vector<FontFile*> Chain(FontFile& first, const std::string& language) {
        std::vector<FontFile*> chain;
        auto add = [&](auto& self, FontFile& font) -> void {
            if (std::ranges::find(chain, &font) != chain.end()) return;
            chain.push_back(&font);
            for (auto& f : font.asset["fallbacks"].Items())
                if (auto it = m_all.find(std::string(f.AsText())); it != m_all.end()) self(self, it->second);
        };
        add(add, first);
        auto fit = [&](FontFile* font) {
            std::size_t best = 0;
            for (auto& l : font->asset["languages"].Items()) best = std::max(best, LanguageFit(l.AsText(), language));
            return best;
        };
        std::ranges::stable_sort(chain, std::greater(), fit);
        return chain;
    }

    static void Write(FontFile& font, const fs::path& path) {
        hb_set_intersect(font.wanted.get(), font.all.get());
        std::string recipe = font.asset["made"].Write();  // A change of these settings makes the font file again.
        for (hb_codepoint_t c = HB_SET_VALUE_INVALID; hb_set_next(font.wanted.get(), &c);) AppendUtf8(recipe, c);
        auto note = fs::path(path).replace_extension(".made");
        if (fs::exists(path) && Read(note) == recipe) return;

        std::unique_ptr<hb_subset_input_t, Ender<hb_subset_input_destroy>> input(hb_subset_input_create_or_fail());
        hb_set_union(hb_subset_input_unicode_set(input.get()), font.wanted.get());
        auto* features = hb_subset_input_set(input.get(), HB_SUBSET_SETS_LAYOUT_FEATURE_TAG);
        hb_set_clear(features);
        for (auto* tag : {"kern", "mark", "mkmk", "ccmp", "locl", "rlig", "calt", "isol", "init", "medi", "fina"})
            hb_set_add(features, hb_tag_from_string(tag, 4));
        Face subset(hb_subset_or_fail(font.source.get(), input.get()));
        if (!subset) throw Error(font.name + ": the font cannot be cut");
        Blob blob(hb_face_reference_blob(subset.get()));
        unsigned size = 0;
        auto* data = hb_blob_get_data(blob.get(), &size);
        fs::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary).write(data, size);
        if (fs::file_size(path) != size) throw Error(path.string() + " cannot be written");
        std::ofstream(note, std::ios::binary) << recipe;
    }

    std::map<std::string, FontFile> m_all;
};
}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "subsets CONTENT OUT\n";
        return 2;
    }
    try {
        Texts texts;
        for (auto& entry : fs::recursive_directory_iterator(argv[1]))
            if (entry.path().extension() == ".json") {
                try {
                    Collect(Json::Parse(Read(entry.path())), LanguageOf(entry.path()), texts);
                } catch (const JsonError&) {}  // Whoever uses the file reports it.
            }
        Fonts fonts(argv[1]);
        fonts.Share(texts);
        fonts.Write(argv[2]);
        return 0;
    } catch (const std::exception& e) {
        std::cerr << "error: " << e.what() << "\n";
        return 1;
    }
}
