// DeviceStatus: how the device plays sound, and where that answer comes from.
#pragma once

namespace game::audio {

struct DeviceStatus {
    bool WiredHeadphonesOn = false, BluetoothHeadphonesOn = false, BluetoothSpeakerOn = false, CastingOn = false;
    bool HardwareMuted = false;
    int MediaVolume = 0;  // A step of the device's own scale, not a percentage.

    bool HeadphonesOn() const { return WiredHeadphonesOn || BluetoothHeadphonesOn; }

    bool BluetoothAudioOn() const { return BluetoothSpeakerOn || BluetoothHeadphonesOn; }

    bool AudioEnabled() const { return !HardwareMuted && MediaVolume > 0; }
};

class IDeviceStatusSource {
public:
    virtual ~IDeviceStatusSource() = default;
    virtual DeviceStatus GetDeviceStatus() = 0;  // It may throw.
};

// A desktop does not tell a game about its volume or its headphones, so it counts as a loudspeaker at full volume.
class DesktopDevice : public IDeviceStatusSource {
public:
    static constexpr int FULL_VOLUME = 15;

    DeviceStatus GetDeviceStatus() override { return {.MediaVolume = FULL_VOLUME}; }
};

}  // namespace game::audio
