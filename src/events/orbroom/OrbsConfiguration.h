// OrbsConfiguration: all orbs that can be won, in the order of the orb room. It lies in the orb room's bundle.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Display.h"

namespace game::orbroom {

class OrbsConfiguration : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    const std::vector<records::OrbUIData>& OrbsUIData() const { return m_orbsUIData; }

    const Ref<Entity>& OrbRevealPopup() const { return m_orbRevealPopup; }

    const Ref<Entity>& OrbTokenFloater() const { return m_orbTokenFloater; }  // Carries a revealed orb to its room.

    records::OrbUIData GetOrbUIData(const std::string& orbType) const;  // An unknown orb has an empty record.

private:
    std::vector<records::OrbUIData> m_orbsUIData;
    Ref<Entity> m_orbRevealPopup, m_orbTokenFloater;
};

}  // namespace game::orbroom
