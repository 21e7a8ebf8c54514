// RadialSettingsContainer: how a number of things is spread over an arc, for each number.
#pragma once
#include "engine/scene/Component.h"

namespace game::hud {

struct RadialData {  // The values are degrees.
    int startAngle = 0, minAngle = 0, maxAngle = 0;

    void Describe(Fields& f) { f("startAngle", startAngle)("minAngle", minAngle)("maxAngle", maxAngle); }
};

class RadialSettingsContainer : public Component {
public:
    void Describe(Fields& f) override { f("perElementRadialSettings", m_perElementRadialSettings); }

    RadialData GetRadialData(int numElements) const;  // Returns zeros for an unknown number.

private:
    std::vector<RadialData> m_perElementRadialSettings;  // The index is the number.
};

}  // namespace game::hud
