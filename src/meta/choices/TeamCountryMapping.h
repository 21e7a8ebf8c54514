// TeamCountryMapping lists the regions that a team can name. Its asset is config/TeamCountryMapping.
#pragma once
#include "engine/scene/Assets.h"

namespace game::choices {

class TeamCountryMapping : public ConfigAsset {
public:
    struct RegionLocalization {
        std::string englishName, code, nameLocalization;
        int sortingPriority = 0;  // Higher ones come first.

        void Describe(Fields& f);
    };

    using Regions = std::vector<RegionLocalization>;

    void Describe(Fields& f) override;

    std::string GetLocalizationKey(const std::string& code,
                                   bool showAny) const;  // An unknown code gets the first region.
    static RegionLocalization GetRegionAny();
    const Regions& GetSortedRegions();  // The order is that of the language at the first call.
    bool ContainsRegion(const std::string& code) const;

    const Regions& GetRegions() const { return m_regionLocalizations; }

    void SetRegionLocalizations(Regions regions) { m_regionLocalizations = std::move(regions); }

    const std::string& GetInternationalCode() const { return m_internationalCode; }

private:
    std::string m_internationalCode = "XD";
    Regions m_regionLocalizations, m_cachedSortedList;
};

}  // namespace game::choices
