// ExtraBoostersInfo: the row of birds that come with a repeated purchase of extra moves.
#pragma once
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::hud {

class ExtraBoostersInfo : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void SetupExtraBoosters(const std::vector<records::BoosterType>& extraBoosters);

private:
    std::vector<Ref<Image>> m_ExtraBoosterImages;  // The parent of each image is its slot.
    float m_spacing = 15, m_baseSize = 110;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
};

}  // namespace game::hud
