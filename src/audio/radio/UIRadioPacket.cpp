/*
 * Binds the fields of UI packets, their categories and the default packets to the keys of the
 * authored files.
 */
#include "audio/radio/UIRadioPacket.h"

#include "audio/radio/SnapshotRadioPacket.h"
#include "engine/core/Game.h"

namespace game::audio {

// The duration belongs to the category that is blocked. If A lists B and has 0.5, a sound of A is
// dropped for 0.5 seconds after one of B.
void UICategory::Describe(Fields& f) { f("_blockers", Blockers)("_blockDuration", BlockDuration); }

void UIRadioPacket::Describe(Fields& f) {
    f("SnapshotRadioPacket", SnapshotRadioPacket)("Category", Category);
    f("EventName", EventName)("AlwaysUseSnapshot", AlwaysUseSnapshot);
}

void UIRadioPacketSettings::Describe(Fields& f) { f("Packet", Packet)("NameKeys", NameKeys); }

void RadioSettings::Describe(Fields& f) {
    // These keys differ from the member names, so neither can be derived from the other.
    f("m_defaultPopupOpenUISignal", DefaultPopupOpenUISignal);
    f("m_defaultPopupCloseUISignal", DefaultPopupCloseUISignal);
    f("m_defaultButtonUISignal", DefaultButtonUISignal)("m_uiSignalSettings", UIRadioPacketSettings);
}

CONFIG_ASSET(UICategory);
CONFIG_ASSET(UIRadioPacket);
CONFIG_ASSET(UIRadioPacketChannelAsset);
CONFIG_ASSET(RadioSettings);

}  // namespace game::audio
