// SnapshotRadioPacket: asks the mixer session for a snapshot of content/sounds/Mixer.json.
//   { "asset": "SnapshotRadioPacket", "_targetSnapshot": "Popup", "_transitionTime": 0.3 }
#pragma once
#include "audio/radio/RadioPacket.h"

namespace game::audio {

class SnapshotRadioPacket : public RadioPacket<SnapshotRadioPacket> {
public:
    void Describe(Fields& f) override;

    int TransitionPriority = 0;  // A snapshot of lower priority waits until this one is undone.
    float TransitionDelay = 0;   // Seconds of game time.
    std::string TargetSnapshot;  // Empty means the previous snapshot.
    float TransitionTime = 0.5f;
};

class SnapshotRadioPacketChannelAsset : public RadioChannelAsset<SnapshotRadioPacket> {};

}  // namespace game::audio
