/*
 * Holds the configured regions, finds the text key for a code, and sorts the regions by their
 * names in the player's language. The sorted list is a copy, made at the first request and then
 * reused. The configured list keeps its own order, because its first entry is the fallback for
 * unknown codes.
 */
#include "meta/choices/TeamCountryMapping.h"

#include <unicode/coll.h>

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::choices {

void TeamCountryMapping::RegionLocalization::Describe(Fields& f) {
    STORED(englishName, code, nameLocalization, sortingPriority);
}

void TeamCountryMapping::Describe(Fields& f) {
    f("m_internationalCode", m_internationalCode)("regionLocalizations", m_regionLocalizations);
}

TeamCountryMapping::RegionLocalization TeamCountryMapping::GetRegionAny() {
    return {.englishName = "Any", .code = "", .nameLocalization = "REGIONS/ANY", .sortingPriority = 10};
}

// An empty code means any region only if showAny is set; otherwise it is looked up like the rest.
// The test for an empty list must come first, since front() needs an element.
std::string TeamCountryMapping::GetLocalizationKey(const std::string& code, bool showAny) const {
    if ((showAny && code.empty()) || m_regionLocalizations.empty()) return GetRegionAny().nameLocalization;
    auto found = std::ranges::find(m_regionLocalizations, code, &RegionLocalization::code);
    return (found == m_regionLocalizations.end() ? m_regionLocalizations.front() : *found).nameLocalization;
}

const TeamCountryMapping::Regions& TeamCountryMapping::GetSortedRegions() {
    if (!m_cachedSortedList.empty()) return m_cachedSortedList;
    m_cachedSortedList = m_regionLocalizations;
    // The collator wants "de_DE" where the game says "de-DE".
    std::string locale = ui::Localizer::Instance()->CurrentLocale();
    std::ranges::replace(locale, '-', '_');
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(icu::Locale(locale.c_str()), status));
    // Priority outweighs the name: a region with 5 comes before one with 0, whatever they are
    // called.
    std::ranges::stable_sort(m_cachedSortedList, [&](auto& a, auto& b) {
        if (a.sortingPriority != b.sortingPriority) return a.sortingPriority > b.sortingPriority;
        auto first = ui::Localizer::Localize(a.nameLocalization), second = ui::Localizer::Localize(b.nameLocalization);
        // If ICU gives no collator, the names are compared byte by byte, which puts accented
        // letters after plain ones.
        return collator ? collator->compareUTF8(first, second, status) == UCOL_LESS : first < second;
    });
    return m_cachedSortedList;
}

bool TeamCountryMapping::ContainsRegion(const std::string& code) const {
    return std::ranges::count(m_regionLocalizations, code, &RegionLocalization::code) > 0;
}

CONFIG_ASSET(TeamCountryMapping);

}  // namespace game::choices
