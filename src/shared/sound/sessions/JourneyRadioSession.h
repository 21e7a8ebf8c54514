// JourneyRadioSession: the sounds of the journey map and of its short story scenes.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::audio {
// Both types are held only through Ref here, and the source file includes what it needs to use
// them.
class PostResult;
class SnapshotRadioPacket;
}  // namespace game::audio

namespace game::sound {

class JourneyRadioModule : public audio::RadioModule {
public:
    struct Strings {
        void Describe(Fields& f);

        std::string CutsceneVortex = "cutscene_journey_vortex";
        std::string CutsceneCloud = "cutscene_journey_cloud";
        std::string VortexHighlight = "ui_journey_vortex_highlight";
        std::string VortexClose = "ui_journey_vortex_close";
        std::string VortexOpen = "ui_journey_vortex_open";
        std::string NodeAppear = "ui_journey_node_appear";
        std::string BirdsMove = "ui_journey_birds_move";
    };

    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    float NodePitchStep = 0.1f;  // Each node of the map sounds this much lower than the one before it.
    // Sent at the start of either story scene, before its sound is posted.
    Ref<audio::SnapshotRadioPacket> CutscenePacket;
    // Sent when a scene ends, to take over from CutscenePacket.
    Ref<audio::SnapshotRadioPacket> DefaultPacket;
    Strings Events;
};

class JourneyRadioSession : public audio::RadioSession<JourneyRadioModule> {
public:
    // Leads to the BirdsMove event after a short delay, while OnBirdsMove posts it without one.
    struct OnBirdsAppear {};

    struct OnBirdsMove {};

    struct OnNodeAppear {
        // Index counts from zero and Max is the number of nodes, so the last node has Index Max -
        // 1. With Max 3 the raises are two steps, one step and none.
        int Index = 0, Max = 0;
    };

    struct OnCutsceneCloud {};

    struct OnCutsceneVortex {};

    // Ends the vortex scene and the cloud scene alike.
    struct OnCutsceneEnd {};

    struct OnVortexHighlight {};

    struct OnVortexOpen {};

    struct OnVortexClose {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void Disconnect() override;
    void HandleCutsceneVortex();
    void HandleCutsceneCloud();
    void HandleCutsceneEnd();
    void HandleNodeAppear(const OnNodeAppear& signal);
    void HandleBirdsAppear();
    void StartCutscene(const std::string& eventName);

    // The sound of the current story scene. Both kinds share it, so starting one replaces the
    // other.
    Ref<audio::PostResult> m_cutscenePostResult;
};

}  // namespace game::sound
