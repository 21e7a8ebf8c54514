/*
 * Posts the sounds of the hideaway and keeps hold of those that must change later. Ambience layers
 * go into m_layers, where StopAll can fade them out, and effects into m_effects, where SetSpeed
 * can change their pitch. A gate change runs in two steps: OnGateTransition replaces the old
 * ambience with the door layers, and ResumeGateTransition adds the chest layers. During a fast
 * forward both only note the gate, and OnFastForwardEnd starts all its layers.
 */
#include "events/kinds/hideaway/HiddenObjectsAudio.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/core/Time.h"

namespace game::events::hideaway {

using audio::Core;

struct HiddenObjectsAudioHandler::Layer {
    std::string name;
    Trigger trigger = Trigger::Door;
    bool startsQuickly = true;  // Otherwise most of the volume comes at the end.
    float seconds = 3;
};

const std::vector<HiddenObjectsAudioHandler::Layer>& HiddenObjectsAudioHandler::LayersOf(int gate) {
    // These must stand before the table, which copies them when it is first built.
    static const Layer shimmer{"amb_hatchlinghideaway_shimmer", Trigger::Chest, false};
    static const Layer water{"amb_hatchlinghideaway_water", Trigger::Chest, false};
    static const Layer fire{"amb_hatchlinghideaway_fire", Trigger::Chest, false};
    static const std::array<std::vector<Layer>, GATES + 1> all{{
        {{"amb_hatchlinghideaway_shimmer", Trigger::Door, false},
         {"amb_hatchlinghideaway_gate0", Trigger::Door, true, 0.4f}},
        {shimmer, water, {"amb_hatchlinghideaway_gate1"}},
        {shimmer, {"amb_hatchlinghideaway_gate2"}},
        {shimmer, fire, {"amb_hatchlinghideaway_gate3"}},
        {shimmer, fire, {"amb_hatchlinghideaway_gate4"}},
        {{"amb_hatchlinghideaway_gate5", Trigger::Door, false}},
    }};
    // A gate outside the table gets the nearest ambience instead of an exception.
    return all.at(std::clamp(gate, 0, GATES));
}

void HiddenObjectsAudioHandler::PostEffect(const std::string& name) {
    // Finished effects are dropped at each post, so the list does not grow without end.
    std::erase_if(m_effects, [](auto& effect) { return !effect->HasPlayback(); });
    auto effect = Core::PostEvent(name);
    if (IsFastForwarding()) effect->SetPitch(m_speed);
    m_effects.push_back(effect);
}

// --- The ambience

void HiddenObjectsAudioHandler::OpenPopup(int gate, bool isFreshStart) {
    m_gate = gate;
    if (isFreshStart) {
        PostEffect("ui_hatchlinghideaway_windthrows");
        ChangeAmbienceAsync(gate, m_fades.Token()).Forget();
    } else {
        // A popup opened again gets all layers at once, without a fade and whatever their trigger.
        for (auto& layer : LayersOf(gate)) m_layers.push_back(Core::PostEvent(layer.name));
    }
}

void HiddenObjectsAudioHandler::OnGateTransition(int gate) {
    // The gate is noted even during a fast forward, because OnFastForwardEnd needs it.
    m_gate = gate;
    if (!IsFastForwarding()) ChangeAmbienceAsync(gate, m_fades.Token()).Forget();
}

Task<> HiddenObjectsAudioHandler::ChangeAmbienceAsync(int gate, CancelToken ct) {
    constexpr float OPENING_SECONDS = 2;
    co_await Delay(OPENING_SECONDS, ct);
    // StopAll cancels the very source that ct came from. That does no harm here because nothing
    // waits on ct afterwards, and StartLayers takes a token from the new source. Started before
    // StopAll, the new layers would be stopped with the old.
    StopAll();
    StartLayers(gate, Trigger::Door);
}

void HiddenObjectsAudioHandler::ResumeGateTransition(int gate) {
    m_gate = gate;
    if (IsFastForwarding()) return;
    Core::PostEvent("ui_hatchlinghideaway_camera_move");
    StartLayers(gate, Trigger::Chest);
}

void HiddenObjectsAudioHandler::StartLayers(int gate, Trigger trigger) {
    for (auto& layer : LayersOf(gate))
        if (layer.trigger == trigger) FadeInAsync(layer, m_fades.Token()).Forget();
}

Task<> HiddenObjectsAudioHandler::FadeInAsync(Layer layer, CancelToken ct) {
    auto sound = Core::PostEvent(layer.name);
    // The sound is listed before the fade, so that StopAll also reaches a layer that is still
    // rising.
    m_layers.push_back(sound);
    sound->SetVolume(0);
    for (float time = 0; time < layer.seconds;) {
        co_await NextFrame(ct);
        time += Time::Delta();
        float t = Clamp01(time / layer.seconds);
        // Halfway through the fade, t = 0.5, a quick layer is at 0.75 of its volume and a slow one
        // at 0.25.
        sound->SetVolume(layer.startsQuickly ? 1 - (1 - t) * (1 - t) : t * t);
    }
}

void HiddenObjectsAudioHandler::OpenGate() {
    Core::PostEvent(IsFastForwarding() ? "ui_hatchlinghideaway_fastforward_gate_open"
                                       : "ui_hatchlinghideaway_gate_open");
}

void HiddenObjectsAudioHandler::StopAll() {
    constexpr float FADE_SECONDS = 1.5f;
    if (auto rumble = std::exchange(m_rumble, nullptr)) rumble->StopAllPlayback();
    m_speed = 1;
    // The source is replaced before it is cancelled, so later fades get a token that is still
    // valid.
    std::exchange(m_fades, {}).Cancel();
    for (auto& layer : std::exchange(m_layers, {})) {
        // Playback that has not started yet is called off, and what already sounds fades out.
        layer->CancelPendingPlayback();
        for (auto& playback : layer->GetLaunchedPlaybackInstances()) playback->Stop(FADE_SECONDS);
    }
}

// --- The wall

void HiddenObjectsAudioHandler::OnTileHit(bool isBroken) {
    PostEffect(isBroken ? "ui_hatchlinghideaway_tile_stone_destroyed" : "ui_hatchlinghideaway_tile_stone_damaged");
}

static std::string GemSound(GemShape shape, const char* moment) {
    constexpr int MEDIUM = 6, LARGE = 9;
    // Areas of 5, 6 and 9 give sm, md and lg.
    auto size = shape.Area() < MEDIUM ? "sm" : shape.Area() < LARGE ? "md" : "lg";
    return std::string("ui_hatchlinghideaway_gem_") + size + moment;
}

void HiddenObjectsAudioHandler::OnGemMove(GemShape shape) { PostEffect(GemSound(shape, "_move")); }

void HiddenObjectsAudioHandler::OnGemStop(GemShape shape) { PostEffect(GemSound(shape, "_gain")); }

void HiddenObjectsAudioHandler::OnGridClear(int stones) {
    constexpr int MANY = 50;
    PostEffect(stones > MANY ? "ui_hatchlinghideaway_grid_clear_lg" : "ui_hatchlinghideaway_grid_clear_md");
}

void HiddenObjectsAudioHandler::OnChestGain() {
    if (!IsFastForwarding()) PostEffect("ui_hatchlinghideaway_chest_gain");
}

// --- The fast forward

void HiddenObjectsAudioHandler::SetSpeed(float speed) {
    // Only the first speed above 1 silences the ambience. Later changes keep the rumble as long as
    // it plays.
    if (speed > 1 && !(m_rumble && m_rumble->HasPlayback())) {
        StopAll();
        m_rumble = Core::PostEvent("ui_hatchlinghideaway_fastforward_start");
    }
    // This must follow StopAll, which sets the speed back to 1.
    m_speed = speed;
    std::erase_if(m_effects, [](auto& effect) { return !effect->HasPlayback(); });
    for (auto& effect : m_effects) effect->SetPitch(speed);
}

void HiddenObjectsAudioHandler::OnFastForwardEnd() {
    // Call this while the speed is still above 1. After SetSpeed(1) it would return here, and the
    // ambience would not come back.
    if (!IsFastForwarding()) return;
    StopAll();
    for (auto trigger : {Trigger::Door, Trigger::Chest}) StartLayers(m_gate, trigger);
}

// One shared instance, since the doors, the animations and the loss panel must act on the same
// speed and layers.
static void InstallHideawayAudio(Container& c) { c.Single<HiddenObjectsAudioHandler>(); }

INSTALLER("App", InstallHideawayAudio);

}  // namespace game::events::hideaway
