// UIRadioPacket: the sound of a popup or a control, with the mixer snapshot that goes with it.
//   { "asset": "UIRadioPacket", "EventName": "ui/ui_popup_open", "Category": "sounds/radio/categories/PopupOpen",
//     "SnapshotRadioPacket": "sounds/radio/snapshots/Popup", "AlwaysUseSnapshot": true }
#pragma once
#include "audio/radio/RadioPacket.h"

namespace game::audio {

class SnapshotRadioPacket;

// A sound of this category is dropped for a while after one of its blockers played. A category may list itself.
class UICategory : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    std::vector<Ref<UICategory>> Blockers;
    float BlockDuration = 0;  // Seconds of unscaled time.
};

class UIRadioPacket : public RadioPacket<UIRadioPacket> {
public:
    void Describe(Fields& f) override;

    Ref<audio::SnapshotRadioPacket> SnapshotRadioPacket;
    Ref<UICategory> Category;
    std::string EventName;
    bool AlwaysUseSnapshot = false;  // The snapshot is sent even when the sound is blocked.
};

class UIRadioPacketChannelAsset : public RadioChannelAsset<UIRadioPacket> {};

struct UIRadioPacketSettings {
    void Describe(Fields& f);

    Ref<UIRadioPacket> Packet;
    std::vector<std::string> NameKeys;
};

// Default packets for authoring tools. The UI session takes its own from its module.
class RadioSettings : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    Ref<UIRadioPacket> DefaultPopupOpenUISignal, DefaultPopupCloseUISignal, DefaultButtonUISignal;
    std::vector<audio::UIRadioPacketSettings> UIRadioPacketSettings;
};

}  // namespace game::audio
