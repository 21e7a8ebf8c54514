// The sounds of the hidden treasure. Each gate has an ambience of several layers, which fade in when its door opens and
// when its chest has jumped. While the player speeds everything up, a rumble takes its place and effects get higher.
#pragma once
#include "engine/core/Task.h"
#include "events/kinds/hideaway/HiddenObjectsGrid.h"

namespace game::audio {
class PostResult;
}

namespace game::events::hideaway {

class HiddenObjectsAudioHandler : public Object {
public:
    // --- the gates, from 0 on. The one after the last is the treasure chamber.
    void OpenPopup(int gate, bool isFreshStart);  // A fresh start begins with wind.
    void OnGateTransition(int gate);              // The door before this gate begins to open.
    void ResumeGateTransition(int gate);          // The chest has jumped.
    void OpenGate();
    void StopAll();  // Effects play to their end.

    // --- the wall
    void OnTileHit(bool isBroken);
    void OnGemMove(GemShape shape);
    void OnGemStop(GemShape shape);
    void OnGridClear(int stones);

    // --- the chests and the hammers
    void OnChestMove() { PostEffect("ui_hatchlinghideaway_chest_move"); }

    void OnChestGain();

    void OnChestSlide() { PostEffect("ui_hatchlinghideaway_chest_slide"); }

    void OnRewardClaimed() { PostEffect("ui_hatchlinghideaway_rewards_claim"); }

    void OnLossAversionOpen() { PostEffect("ui_hatchlinghideaway_lossaversion"); }

    void SetSpeed(float speed);
    void OnFastForwardEnd();

private:
    struct Layer;
    enum class Trigger { Door, Chest };

    static const std::vector<Layer>& LayersOf(int gate);

    bool IsFastForwarding() const { return m_speed > 1; }

    void PostEffect(const std::string& name);
    Task<> ChangeAmbienceAsync(int gate, CancelToken ct);
    void StartLayers(int gate, Trigger trigger);
    Task<> FadeInAsync(Layer layer, CancelToken ct);

    std::vector<Ref<audio::PostResult>> m_layers, m_effects;
    Ref<audio::PostResult> m_rumble;
    CancelSource m_fades;  // It is replaced whenever everything stops.
    float m_speed = 1;
    int m_gate = 0;
};

}  // namespace game::events::hideaway
