/*
 * Turns layer names into indices and bit masks, and answers which layers touch. Settings() reads
 * the declared names at the first request and keeps them in s_settings; the lookups go through it,
 * and Place() searches the lists. The two field types at the end store layers in content files by
 * name rather than by index. ForgetLayers drops the cached state.
 */
#include "engine/scene/Layers.h"

#include "engine/core/Statics.h"
#include "engine/scene/Content.h"

namespace game {
namespace {
struct LayerSettings {
    std::vector<std::string> layers{"Default"};
    std::vector<std::string> sortingLayers{"Default"};
    std::vector<std::vector<std::string>> apart;  // These pairs of groups never touch.

    void Describe(Fields& f) { f("layers", layers)("sortingLayers", sortingLayers)("apart", apart); }

    // Bit b of meets[a] tells whether layers a and b touch. It is worked out from apart, not read.
    std::array<uint32_t, Layers::MOST> meets;
};

std::optional<LayerSettings> s_settings;
std::set<std::string> s_unknown;

int Place(const std::vector<std::string>& names, std::string_view name) {
    auto it = std::find(names.begin(), names.end(), name);
    if (it != names.end()) return static_cast<int>(it - names.begin());
    if (s_unknown.insert(std::string(name)).second) LogError("no layer is named \"" + std::string(name) + "\"");
    return 0;
}

LayerSettings& Settings() {
    if (s_settings) return *s_settings;
    // The settings exist before the file is read, so a missing file leaves just "Default" in both
    // lists and is not looked for again.
    auto& s = s_settings.emplace();
    if (auto text = Content::Read("settings/Layers.json"))
        Guarded("settings/Layers.json", [&] { ReadJson(Json::Parse(*text), s); });
    if (s.layers.size() > Layers::MOST) {
        LogError("settings/Layers.json: there are more than 32 layers");
        // A layer needs a bit in a 32-bit mask and an entry in meets, so names past the limit are
        // dropped.
        s.layers.resize(Layers::MOST);
    }
    s.meets.fill(~0u);
    // The first name of a group is set apart from each later one, but those can still meet: with
    // indices 1, 2 and 3, meets[1] loses bits 2 and 3, while meets[2] and meets[3] lose bit 1.
    for (auto& pair : s.apart)
        for (std::size_t i = 1; i < pair.size(); ++i) {
            int a = Place(s.layers, pair[0]), b = Place(s.layers, pair[i]);
            s.meets[static_cast<std::size_t>(a)] &= ~(1u << b);
            s.meets[static_cast<std::size_t>(b)] &= ~(1u << a);
        }
    return s;
}
}  // namespace

int Layers::Find(std::string_view name) { return Place(Settings().layers, name); }

const std::string& Layers::Name(int layer) { return Settings().layers.at(static_cast<std::size_t>(layer)); }

// Layers 0 and 3 give 1 | 8 = 9. An empty list gives 0.
uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (auto name : names) mask |= 1u << Find(name);
    return mask;
}

bool Layers::Meet(int a, int b) { return Settings().meets[static_cast<std::size_t>(a)] >> b & 1; }

int Layers::FindSorting(std::string_view name) { return Place(Settings().sortingLayers, name); }

const std::string& Layers::SortingName(int layer) {
    return Settings().sortingLayers.at(static_cast<std::size_t>(layer));
}

STATIC_RESET(ForgetLayers) {
    s_settings.reset();
    s_unknown.clear();
}

namespace detail {
const FieldType sortingLayerType = {
    [](Fields&, const Json& j, void* p) {
        if (j) static_cast<Layers::Sorting*>(p)->index = Layers::FindSorting(j.AsText());
    },
    [](Fields&, Json& j, const void* p) { j = Layers::SortingName(static_cast<const Layers::Sorting*>(p)->index); },
    &Assign<Layers::Sorting>};
// Reading replaces the whole mask, so an empty list gives 0. Writing goes through the declared
// layers: ALL with three layers becomes three names, which read back as 7.
const FieldType layerMaskType = {[](Fields& f, const Json& j, void* p) {
                                     if (!j) return;
                                     std::vector<std::string> names;
                                     FieldTypeOf<std::vector<std::string>>::value.read(f, j, &names);
                                     auto& mask = static_cast<LayerMask*>(p)->bits;
                                     mask = 0;
                                     for (auto& name : names) mask |= 1u << Layers::Find(name);
                                 },
                                 [](Fields&, Json& j, const void* p) {
                                     j.MakeArray();
                                     for (int i = 0; i < static_cast<int>(Settings().layers.size()); ++i)
                                         if (static_cast<const LayerMask*>(p)->bits >> i & 1) j.Add(Layers::Name(i));
                                 },
                                 &Assign<LayerMask>};
}  // namespace detail

}  // namespace game
