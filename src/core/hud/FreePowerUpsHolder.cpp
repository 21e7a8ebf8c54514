#include "core/hud/FreePowerUpsHolder.h"

#include "core/boosters/powerups/PowerUpButton.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/ShopSpriteMappingBase.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::hud {
namespace {

using PowerUp = contracts::IPowerUpFreeProvider::PowerUp;

int PriorityOf(PowerUp powerUp) {
    constexpr PowerUp ORDER[] = {PowerUp::CherryBomb, PowerUp::Hammer, PowerUp::Shuffle};
    return static_cast<int>(std::ranges::find(ORDER, powerUp) - std::begin(ORDER));
}

}  // namespace

void FreePowerUpsHolder::Describe(Fields& f) { STORED(m_powerUpTemplate, m_powerUpsHolder); }

void FreePowerUpsHolder::OnEnabled() {
    OnDisableDisposables.Add(Signals::Connect<contracts::CoreLevelLoaded>([this] { StartRoutine(ShowAndFly()); }));
}

Routine FreePowerUpsHolder::ShowAndFly() {
    constexpr float SHOWN_SECONDS = 1.2f;
    auto free = m_freePowerUps->GetAvailableFreePowerUps();
    auto manager = Scenes::Find<boosters::PowerUpManager>();
    if (free.empty() || !manager) co_return;
    while (ui::PopupHost::AnyPopupVisible()) co_await Frames(1);
    SetModel(New<FreePowerUpsHolderModel>(free, manager));
    co_await Seconds(SHOWN_SECONDS);
    SpawnFlyers();
    for (auto& view : std::exchange(m_powerUps, {})) Destroy(view);
}

void FreePowerUpsHolder::OnModelUpdate(const Ref<FreePowerUpsHolderModel>& model) {
    std::ranges::stable_sort(model->PowerUpItemIds, {}, PriorityOf);
    for (auto& view : std::exchange(m_powerUps, {})) Destroy(view);
    for (auto powerUp : model->PowerUpItemIds) {
        m_powerUps.push_back(Instantiate(m_powerUpTemplate, m_powerUpsHolder));
        m_powerUps.back()->Find<contracts::IPowerUpGoalControl>()->Initialize(ToString(powerUp));
    }
}

void FreePowerUpsHolder::SpawnFlyers() {
    if (!Model()) return;
    auto manager = Model()->PowerUpManager;
    for (auto powerUp : Model()->PowerUpItemIds) {
        auto button = manager->GetPowerUpButton(powerUp);
        if (!button) continue;
        auto flight = New<records::TrophiesSpawnerData>();
        flight->FloaterImage = m_sprites->GetItemSprite(ToString(records::ItemType::PowerUp), ToString(powerUp), 1,
                                                        /*checkSuperBomb=*/false);
        flight->Count = 1;
        flight->OnTrophyReachedTarget = [manager] {
            if (manager) manager->UpdatePowerButtonsState(/*showFree=*/true);
        };
        flight->Parent = manager->Owner();
        flight->TargetPos = button->Owner()->Position();
        flight->StartPos = m_powerUpsHolder->Position();
        m_flyingTrophiesSpawner->SpawnFliersAsync(flight, OnModelTokenSource.Token(), /*clearPrevious=*/false).Forget();
    }
}

COMPONENT(FreePowerUpsHolder);

}  // namespace game::hud
