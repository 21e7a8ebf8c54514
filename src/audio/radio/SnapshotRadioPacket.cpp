/*
 * Binds the fields of a snapshot packet to keys with a leading underscore, which the authored
 * files must spell the same way.
 */
#include "audio/radio/SnapshotRadioPacket.h"

#include "engine/core/Game.h"

namespace game::audio {

void SnapshotRadioPacket::Describe(Fields& f) {
    f("_transitionPriority", TransitionPriority)("_transitionDelay", TransitionDelay);
    f("_targetSnapshot", TargetSnapshot)("_transitionTime", TransitionTime);
}

CONFIG_ASSET(SnapshotRadioPacket);
CONFIG_ASSET(SnapshotRadioPacketChannelAsset);

}  // namespace game::audio
