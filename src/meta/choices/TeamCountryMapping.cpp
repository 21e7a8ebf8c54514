#include "meta/choices/TeamCountryMapping.h"

#include "engine/core/Game.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/parameters/StoredFields.h"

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

std::string TeamCountryMapping::GetLocalizationKey(const std::string& code, bool showAny) const {
    if ((showAny && code.empty()) || m_regionLocalizations.empty()) return GetRegionAny().nameLocalization;
    auto found = std::ranges::find(m_regionLocalizations, code, &RegionLocalization::code);
    return (found == m_regionLocalizations.end() ? m_regionLocalizations.front() : *found).nameLocalization;
}

const TeamCountryMapping::Regions& TeamCountryMapping::GetSortedRegions() {
    if (!m_cachedSortedList.empty()) return m_cachedSortedList;
    m_cachedSortedList = m_regionLocalizations;
    std::ranges::stable_sort(m_cachedSortedList, {}, [](auto& region) {
        return std::pair(-region.sortingPriority, ui::Localizer::Localize(region.nameLocalization));
    });
    return m_cachedSortedList;
}

bool TeamCountryMapping::ContainsRegion(const std::string& code) const {
    return std::ranges::count(m_regionLocalizations, code, &RegionLocalization::code) > 0;
}

CONFIG_ASSET(TeamCountryMapping);

}  // namespace game::choices
