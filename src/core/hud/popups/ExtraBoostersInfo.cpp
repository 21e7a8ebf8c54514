#include "core/hud/popups/ExtraBoostersInfo.h"

#include "core/boosters/BoosterManager.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "shared/contracts/IBoosters.h"

namespace game::hud {

void ExtraBoostersInfo::Describe(Fields& f) { f("m_ExtraBoosterImages", m_ExtraBoosterImages)("m_spacing", m_spacing); }

void ExtraBoostersInfo::SetupExtraBoosters(const std::vector<records::BoosterType>& extraBoosters) {
    float width = m_baseSize;
    for (std::size_t i = 0; i < m_ExtraBoosterImages.size(); ++i) {
        auto& image = m_ExtraBoosterImages[i];
        bool isShown =
            i < extraBoosters.size() && boosters::BoosterManager::GetLevelBoosterDefinition(extraBoosters[i]);
        image->Owner()->Parent()->SetActive(isShown);
        if (!isShown) continue;
        image->SetSprite(m_boosterSkinHandler->GetBoosterIcon(extraBoosters[i]));
        width += image->Owner()->Rect().Size().x + m_spacing;
    }
    auto& rect = OwnerPtr()->Rect();
    if (!extraBoosters.empty()) rect.SetSize({width, rect.Size().y});
}

COMPONENT(ExtraBoostersInfo);

}  // namespace game::hud
