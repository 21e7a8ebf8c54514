/*
 * Answers questions of language for text layout through ICU: where a line may begin, which way
 * characters run, and which plural form suits a number. Text comes in as UTF-32 while ICU counts
 * UTF-16 units, so LineStarts and Directions map its answers back to characters through Utf16. The
 * list from Directions feeds VisualOrder, and both treat an empty one as plain left to right. The
 * break iterator and the plural rules live in static variables for the language used last, so
 * calls must not overlap on several threads.
 */
#include "engine/text/Wording.h"

#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/upluralrules.h>

#include <numeric>

#include "engine/core/Game.h"

namespace game {
namespace {

// The library counts in units of UTF-16.
struct Utf16 {
    std::u16string text;
    std::vector<int> character;  // The character of each unit.

    explicit Utf16(std::u32string_view source) {
        for (std::size_t i = 0; i < source.size(); ++i) {
            char32_t c = source[i];
            if (c > 0xFFFF) {
                // Makes the first half of a surrogate pair. 0xD7C0 is 0xD800 less 0x10000 >> 10,
                // so U+1F600 gives 0xD7C0 + 0x7D = 0xD83D here and 0xDC00 | 0x200 = 0xDE00 below.
                // Both units record the same character.
                text += static_cast<char16_t>(0xD7C0 + (c >> 10));
                character.push_back(static_cast<int>(i));
            }
            text += static_cast<char16_t>(c > 0xFFFF ? 0xDC00 | (c & 0x3FF) : c);
            character.push_back(static_cast<int>(i));
        }
    }

    int Size() const { return static_cast<int>(text.size()); }
};

UBreakIterator* Breaker(const std::string& language) {
    static UBreakIterator* breaker = nullptr;
    static std::string current;
    // ICU's rules are reopened only when the language changes; the iterator gets its text anew in
    // each call of LineStarts.
    if (breaker && current == language) return breaker;
    if (breaker) ubrk_close(breaker);
    UErrorCode error = U_ZERO_ERROR;
    // Short Japanese texts read better when their lines end between phrases than inside a word.
    std::string rules = language.starts_with("ja") ? "ja@lw=phrase" : language;
    breaker = ubrk_open(UBRK_LINE, rules.c_str(), nullptr, 0, &error);
    if (U_FAILURE(error)) throw Error("the rules for line breaks are missing: " + std::string(u_errorName(error)));
    current = language;
    return breaker;
}

UPluralRules* PluralRules(const std::string& language) {
    static UPluralRules* rules = nullptr;
    static std::string current;
    if (rules && current == language) return rules;
    if (rules) uplrules_close(rules);
    UErrorCode error = U_ZERO_ERROR;
    rules = uplrules_open(language.c_str(), &error);
    if (U_FAILURE(error)) throw Error("the rules for plural forms are missing: " + std::string(u_errorName(error)));
    current = language;
    return rules;
}

bool IsHangul(char32_t c) { return c >= 0xAC00 && c <= 0xD7A3; }

bool RunsLeft(char32_t c) {
    // These coarse ranges only decide whether ICU is asked at all. A character counted here by
    // excess costs time, not correctness, since ICU sets the real levels.
    return (c >= 0x590 && c < 0x900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFF00) ||
           (c >= 0x10800 && c < 0x11000) || (c >= 0x1E800 && c < 0x1F000);
}
}  // namespace

std::vector<char> LineStarts(std::u32string_view text, const std::string& language) {
    std::vector<char> starts(text.size() + 1);
    Utf16 units(text);
    auto* breaker = Breaker(language);
    UErrorCode error = U_ZERO_ERROR;
    ubrk_setText(breaker, units.text.data(), units.Size(), &error);
    if (U_FAILURE(error)) return starts;
    // The first boundary comes after the start of the text, so i - 1 stays in range and starts[0]
    // stays 0. The boundary at the very end is left out because no unit stands there.
    for (int at = ubrk_next(breaker); at != UBRK_DONE && at < units.Size(); at = ubrk_next(breaker)) {
        auto i = static_cast<std::size_t>(units.character[static_cast<std::size_t>(at)]);
        // The standard would cut Korean between any two syllables; readers expect whole words.
        starts[i] = !(IsHangul(text[i]) && IsHangul(text[i - 1]));
    }
    // A number or a tiny word at the end of a sentence would look lost on a line of its own.
    constexpr std::size_t LONG_TEXT = 20, TINY = 3;
    // Clears the last three characters and the extra entry for the end: with 30 characters,
    // entries 27 to 30. The length test also keeps the fill inside the list.
    if (text.size() > LONG_TEXT) std::fill(starts.end() - 1 - TINY, starts.end(), 0);
    return starts;
}

std::vector<uint8_t> Directions(std::u32string_view text) {
    if (std::none_of(text.begin(), text.end(), RunsLeft)) return {};
    std::vector<uint8_t> directions(text.size());
    Utf16 units(text);
    UErrorCode error = U_ZERO_ERROR;
    auto* bidi = ubidi_open();
    // The base direction comes from the first strongly directed character, or is left to right if
    // there is none.
    ubidi_setPara(bidi, units.text.data(), units.Size(), UBIDI_DEFAULT_LTR, nullptr, &error);
    const auto* levels = ubidi_getLevels(bidi, &error);
    // Both halves of a pair write the same level to one character. If ICU failed, levels is not
    // read and the zeros stand, which means left to right.
    for (std::size_t i = 0; U_SUCCESS(error) && i < units.character.size(); ++i)
        directions[static_cast<std::size_t>(units.character[i])] = levels[i];
    ubidi_close(bidi);
    return directions;
}

std::vector<int> VisualOrder(const std::vector<uint8_t>& directions, int first, int end) {
    std::vector<int> order(static_cast<std::size_t>(end - first));
    if (directions.empty())
        std::iota(order.begin(), order.end(), 0);
    else
        ubidi_reorderVisual(directions.data() + first, end - first, order.data());
    // The order so far counts from the line's start. With first = 4 and levels 0, 1, 1 it is 0, 2,
    // 1 and becomes 4, 6, 5.
    for (int& i : order) i += first;
    return order;
}

std::string_view PluralForm(std::string_view number, const std::vector<std::string_view>& forms,
                            const std::string& language) {
    double count = 0;
    for (char c : number)  // A large number may have separators.
        if (c >= '0' && c <= '9') count = count * 10 + (c - '0');
    char16_t rule[16]{};
    UErrorCode error = U_ZERO_ERROR;
    uplrules_select(PluralRules(language), count, rule, std::size(rule), &error);
    std::u16string_view name(rule);
    // ICU names the class of the count, and the clamp below fits it to the forms given. In Russian
    // 3 is "few" and takes form 1; in English 5 is "other", so 2 is cut to 1, the last of two
    // forms.
    std::size_t form = name == u"one" ? 0 : name == u"few" ? 1 : 2;
    return forms.empty() ? "" : forms[std::min(form, forms.size() - 1)];
}

}  // namespace game
