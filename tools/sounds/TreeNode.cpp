/*
 * Gives the words of the tree files their effect on a node. ApplySetting takes one setting from
 * the front of the words: a few change fields of the node, and the rest become stored entries,
 * mostly by way of the SETTINGS table. ApplyStyle lays the settings of one node over another.
 * Numbers pass through ReadNumber and are stored by StoredNumber, except in entries given by their
 * stored names, which are kept as written.
 */
#include "sounds/TreeNode.h"

#include <charconv>
#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game::synth {
namespace {

// The whole word must be a finite number: "", "0.5x" and "inf" are all refused. The computer's
// locale plays no part.
float ReadNumber(std::string_view word) {
    float value = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size() || !std::isfinite(value))
        throw Error("\"" + std::string(word) + "\" is no number");
    return value;
}

std::string Number(const std::string& word) { return StoredNumber(ReadNumber(word)); }

std::string StoredRange(float from, float to) { return StoredNumber(from) + "|" + StoredNumber(to); }

// A range is written "0..0.2", or as one number.
std::string Range(const std::string& word) {
    // "0..0.2" becomes "0|0.2", and a single "3" becomes "3|3".
    auto dots = word.find("..");
    if (dots == word.npos) return StoredRange(ReadNumber(word), ReadNumber(word));
    return StoredRange(ReadNumber(word.substr(0, dots)), ReadNumber(word.substr(dots + 2)));
}

// The word is the distance in semitones to either side: 12 gives the factor 2 and so "0.5|2".
std::string Variation(const std::string& word) {
    float factor = std::exp2(ReadNumber(word) / 12);
    return StoredRange(1 / factor, factor);
}

std::string Category(const std::string& word) {
    static const std::map<std::string, std::string> NUMBERS = {
        {"Sfx", "1"}, {"Music", "2"}, {"Ambience", "3"}, {"Master", "4"}};
    auto found = NUMBERS.find(word);
    if (found == NUMBERS.end()) throw Error("\"" + word + "\" is no category");
    return found->second;
}

// Some entries need a second one that switches them on: "low 800" sets LowPassCutoff to 800 and
// LowPassFilter to 1.
struct Setting {
    const char* entry;
    std::string (*read)(const std::string& word);
    const char* enables = nullptr;
};

// A setting with one value needs only a line here. ApplySetting tests its own words, such as
// volume and bus, first, so a line with one of those names would have no effect.
const std::map<std::string, Setting> SETTINGS = {
    {"vary", {"PitchRandomization", Variation}},
    {"delay", {"Delay", Range}},
    {"cooldown", {"NodeActionCooldown", Range}},
    {"most", {"MaxActionInstances", Number}},
    {"chance", {"Probability", Number}},
    {"fadein", {"FadeIn", Number}},
    {"fadeout", {"FadeOut", Number}},
    {"width", {"SpatialBlend", Number}},
    {"priority", {"Priority", Number}},
    {"low", {"LowPassCutoff", Number, "LowPassFilter"}},
    {"high", {"HighPassCutoff", Number, "HighPassFilter"}},
    {"category", {"Category", Category}},
};

}  // namespace

// Seven significant digits hide the rounding of a float: 0.1 is stored as "0.1", not as
// 0.100000001. The text has no closing zero, so the returned end marks its length.
std::string StoredNumber(float value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::general, 7).ptr};
}

// There must be at least one word. Words after the setting and its value are left for the next
// call.
std::size_t TreeNode::ApplySetting(std::span<const std::string> words) {
    auto& word = words[0];
    // Checked only when called, so loop and remote can stand last without a value.
    auto value = [&]() -> const std::string& {
        if (words.size() < 2) throw Error(word + " needs a value");
        return words[1];
    };
    if (word == "loop") {
        entries["LoopClip"] = "1";
        entries["Indestructible"] = "0";  // A loop ends with the object that it was posted for.
        return 1;
    }
    if (word == "remote") {
        isRemote = true;
        return 1;
    }
    if (word == "volume") {
        // Multiplies instead of replacing, so "volume 0.5" on top of a family with 0.5 gives 0.25.
        // Pitch adds semitones to the same end.
        volume *= ReadNumber(value());
    } else if (word == "pitch") {
        semitones += ReadNumber(value());
    } else if (word == "bus") {
        bus = value();
    } else if (word == "climb") {
        climb.clear();
        for (auto step : Split(value(), ',')) climb.push_back(ReadNumber(step));
    } else if (auto setting = SETTINGS.find(word); setting != SETTINGS.end()) {
        entries[setting->second.entry] = setting->second.read(value());
        if (setting->second.enables) entries[setting->second.enables] = "1";
    } else if (word[0] >= 'A' && word[0] <= 'Z') {
        // A capital letter marks the stored name of an entry. Neither name nor value is checked,
        // so a misspelt one is stored too.
        entries[word] = value();
    } else {
        return 0;
    }
    return 2;
}

// The clip, children and play type of the style are left out, so a family named after a source
// lends its settings and not its sound. An empty bus or climb counts as not set and keeps the
// node's own.
void TreeNode::ApplyStyle(const TreeNode& style) {
    volume *= style.volume;
    semitones += style.semitones;
    for (auto& [key, value] : style.entries) entries[key] = value;
    if (!style.bus.empty()) bus = style.bus;
    if (!style.climb.empty()) climb = style.climb;
}

}  // namespace game::synth
