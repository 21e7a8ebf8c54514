#include "core/mechanics/obstacles/BirdBlock.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "engine/core/Game.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/data/ListExt.h"
#include "shared/parameters/BuildConfig.h"

namespace game::mechanics {

using records::BlastFlag;

static constexpr std::array BIRDS{BlastFlag::Horizontal, BlastFlag::FourWay, BlastFlag::Circle};

void BirdBlock::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_animators", m_animators)("m_visualsRoot", m_visualsRoot);
}

void BirdBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetMatchIndex(Clamp(m_matchIndex, 0, static_cast<int>(BIRDS.size()) - 1));
    if (auto spawnable = GetSpawnable()) spawnable->SetIndex(m_matchIndex);
    Destroyable::LevelDataLoaded(level);
}

void BirdBlock::UpdateVisuals() {
    auto shown = data::ListExt::At(m_animators, m_matchIndex);
    for (auto& animator : m_animators) animator->Owner()->SetActive(animator == shown);
    if (shown) shown->Frozen();
}

void BirdBlock::DestroySelf() {
    if (!m_destroyed) SpawnBooster();
    Destroyable::DestroySelf();
}

void BirdBlock::SpawnBooster() {
    if (!Level() || !Level()->Boosters()->InitDone()) return;
    Level()->Boosters()->CreateBooster(
        BIRDS.at(static_cast<std::size_t>(m_matchIndex)), parameters::BoosterConstraints::NormalMatch,
        Owner()->Position(), records::BoosterFormType::Unfrozen, /*isBrandedSpell=*/false, /*isMergeable=*/true);
}

COMPONENT(BirdBlock);

}  // namespace game::mechanics
