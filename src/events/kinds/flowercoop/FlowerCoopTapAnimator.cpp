#include "events/kinds/flowercoop/FlowerCoopTapAnimator.h"

#include "engine/puppet/Puppet.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "framework/data/StoredFields.h"

namespace game::events::flowercoop {

std::string FlowerStage(int flowerState) {
    constexpr const char* STAGES[] = {"Bulb", "Baby", "Young", "Adult"};
    return STAGES[std::clamp(flowerState, 0, 3)];
}

void FlowerCoopTapAnimatorController::Describe(Fields& f) {
    STORED(m_tapAnimationNames, m_skeletonGraphic, m_isHatchling);
    f.Operation("OnTap", this, &FlowerCoopTapAnimatorController::OnTap);
}

void FlowerCoopTapAnimatorController::SetUp(const std::string& originalAnimation, int flowerState) {
    m_originalAnimation = originalAnimation;
    if (flowerState >= 0 && flowerState < std::ssize(m_tapAnimationNames)) m_flowerState = flowerState;
}

void FlowerCoopTapAnimatorController::ShowFlower(int flowerState) {
    auto stage = FlowerStage(flowerState), idle = stage + "_Idle";
    auto playing = m_skeletonGraphic->Current();
    // A blend from another stage would show the flower in pieces.
    if (playing && playing->Name().find(stage) == std::string::npos) m_skeletonGraphic->ClearTracks();
    if (!playing || playing->Name() != idle) m_skeletonGraphic->Set(idle, /*loop=*/true);
    SetUp(idle, flowerState);
    SetTapState(true);
}

void FlowerCoopTapAnimatorController::OnTap() {
    if (!m_tapEnabled || m_tapAnimationNames.empty()) return;
    auto& tapAnimation = m_tapAnimationNames[m_flowerState];
    if (!m_skeletonGraphic->HasAnimation(tapAnimation)) return;
    m_skeletonGraphic->Set(tapAnimation);
    m_skeletonGraphic->Queue(m_originalAnimation, /*loop=*/true);
    if (m_isHatchling)
        FlowerCoopAudioStatics::OnHatchlingTapped();
    else if (m_flowerState < 2)
        FlowerCoopAudioStatics::OnFlowerGrow(0);
    else
        FlowerCoopAudioStatics::OnFlowerTapped();
}

COMPONENT(FlowerCoopTapAnimatorController);

}  // namespace game::events::flowercoop
