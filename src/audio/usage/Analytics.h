// Analytics: measures how the player hears the game, and posts the totals as "audio_events" every ten minutes or when
// the game context changes. Content files call this component "AudioAnalytics".
#pragma once
#include "audio/usage/DeviceStatus.h"
#include "engine/scene/Component.h"

namespace game::audio {

struct AudioPreferences {
    bool AmbienceEnabled = false, MusicEnabled = false, SfxEnabled = false;

    bool AudioEnabled() const { return AmbienceEnabled || MusicEnabled || SfxEnabled; }
};

struct SessionData {  // The sums of one period. Times are in seconds, and only SessionTime runs on across periods.
    float SessionTime = 0, SampleCount = 0;
    float AvgAmbienceVolumeSum = 0, AvgSfxVolumeSum = 0, AvgMusicVolumeSum = 0, AvgDeviceMediaVolumeSum = 0;
    float AudioMeasuredTime = 0, AudioActiveTime = 0;
    float MutedHardwareTime = 0, MutedAmbienceTime = 0, MutedSfxTime = 0, MutedMusicTime = 0;
    float HeadphonesTimes = 0, CastingTime = 0, BluetoothTotalTime = 0, BluetoothHeadphonesTime = 0;
};

class Analytics : public Component {
public:
    using EventParameters = OrderedMap<std::string, std::string>;

    // The period so far is posted under the context that this one replaces.
    static void AnnounceGameContextChange(const std::string& newContext);

    static void Flush(const SessionData& samples, const std::string& gameContext);
    static void LogEventToConsole(const std::string& eventName, const EventParameters& eventParameters);
    static std::string EventParametersToString(const EventParameters& parameters);

    // Unless the game sets this, the event only goes to the audio log.
    static inline Action<const std::string&, const EventParameters&> PostAnalyticsEvent;

    void OnStart() override;
    void OnFrame() override;

    const DeviceStatus& GetDeviceStatus() const { return m_deviceStatus; }

    Ref<IDeviceStatusSource> Device = New<DesktopDevice>();

private:
    void SampleVolumes();
    void SampleDeviceStatus();
    void AddTime(float seconds);

    DeviceStatus m_deviceStatus;
    AudioPreferences m_preferences;
    SessionData m_session;
    double m_lastUpdateTime = 0;  // By the mixer's clock, which stands still while the application is paused.
    float m_warmUp = 0, m_postingCountdown = 0, m_sampleCountdown = 0;
    int m_samplesUntilDeviceStatus = 0;
};

}  // namespace game::audio
