#include "events/kinds/flowercoop/FlowerCoopAudio.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::events::flowercoop {

static void Post(const std::string& name, std::optional<float> delay = {}) {
    audio::Core::PostEvent("event/bloomtogether/" + name, /*trackedSceneObject=*/nullptr, delay);
}

static std::string Variant(const std::string& name, bool isSuper) { return isSuper ? name + "_super" : name; }

void FlowerCoopAudioStatics::OnSpinButtonClicked() { audio::Core::PostEvent("ui/ui_select"); }

void FlowerCoopAudioStatics::OnSpinButtonSwitched() { Post("popup_wheel_button_switch"); }

void FlowerCoopAudioStatics::OnWheelSpin() { Post("popup_wheel_spin"); }

void FlowerCoopAudioStatics::OnWheelStop() {
    Post("popup_wheel_score_fly");
    Post("popup_wheel_stop");
}

void FlowerCoopAudioStatics::OnFlapperTick(bool isSuper) { Post(Variant("popup_wheel_tick", isSuper)); }

void FlowerCoopAudioStatics::OnWheelTransition(bool isSuper) { Post(Variant("popup_wheel_transition", isSuper)); }

// There is no sound for the factor 1, to which the button returns after the largest one.
void FlowerCoopAudioStatics::OnMultiplierButtonClicked(int multiplier) {
    Post("popup_multiplier_" + std::to_string(multiplier == 1 ? 3 : multiplier) + "x");
}

void FlowerCoopAudioStatics::OnFlowerGrow(int stage) {
    Post(std::string("popup_flower_grow_") + (stage == 1 ? "one" : stage == 2 ? "two" : "three"));
}

void FlowerCoopAudioStatics::OnHatchlingTapped() { Post("popup_hatchling_tapped"); }

void FlowerCoopAudioStatics::OnFlowerTapped() { Post("popup_flower_tapped"); }

void FlowerCoopAudioStatics::OnHatchlingWaterPlant() { Post("popup_hatchling_water"); }

void FlowerCoopAudioStatics::OnHatchlingJump() { Post("popup_hatchling_jump"); }

void FlowerCoopAudioStatics::OnSeedFlyBegin() { Post("popup_seed_fly", 0.25f); }

void FlowerCoopAudioStatics::OnSeedDestinationReached() {
    Post("popup_seed_place");
    Post("popup_seed_activate", 0.1f);
}

void FlowerCoopAudioStatics::OnMilestoneUnlocked(int rewardIndex) {
    Post("popup_milestone_unlocked_" + std::to_string(rewardIndex + 1));
}

void FlowerCoopAudioStatics::OnFinalFlowerOpen() { Post("popup_lotus_open"); }

}  // namespace game::events::flowercoop
