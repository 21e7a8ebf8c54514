/*
 * Samples mute settings and device status, adds up the seconds spent under each condition, and
 * posts the totals at intervals or after a change of game context. OnFrame drives this once the
 * warm-up is over: it samples when due, adds the elapsed time according to the latest sample, and
 * flushes. AnnounceGameContextChange just records the new context in statics; a later update
 * notices the difference and posts the finished period under the previous one.
 */
#include "audio/usage/Analytics.h"

#include "audio/Core.h"
#include "audio/log/Logger.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {

using AudioAnalytics = Analytics;  // The game's own analytics component has the short name.
COMPONENT(AudioAnalytics);

namespace {

// All times are in seconds.
constexpr float WARM_UP = 10, FIRST_POSTING = 50, POSTING_INTERVAL = 600;
constexpr float SHORTEST_UPDATE = 0.1f, SAMPLE_PAUSE = 0.0625f;
constexpr int SAMPLES_BETWEEN_DEVICE_READS = 16;
constexpr const char* VERSION = "v2.1.0";

// A difference between the two is the signal to post. After posting they are made equal again.
std::string s_gameContext, s_previousGameContext;

// With the handler cleared, the next OnStart installs the console log unless another handler has
// been set by then.
STATIC_RESET(ForgetAudioAnalytics) {
    s_gameContext = s_previousGameContext = "";
    Analytics::PostAnalyticsEvent = nullptr;
}

// The averages divide by SampleCount, which must be above 0; Flush checks this first.
Analytics::EventParameters ParametersOf(const SessionData& samples, const std::string& gameContext) {
    auto whole = [](float value) { return std::to_string(ToInt(value)); };
    return {
        {"avg_ambient_volume", whole(samples.AvgAmbienceVolumeSum / samples.SampleCount)},
        {"avg_sfx_volume", whole(samples.AvgSfxVolumeSum / samples.SampleCount)},
        {"avg_music_volume", whole(samples.AvgMusicVolumeSum / samples.SampleCount)},
        {"avg_device_media_volume", whole(samples.AvgDeviceMediaVolumeSum / samples.SampleCount)},
        {"session_time", whole(samples.SessionTime)},
        {"audio_measured_time", whole(samples.AudioMeasuredTime)},
        {"audio_active_time", whole(samples.AudioActiveTime)},
        {"muted_hardware_time", whole(samples.MutedHardwareTime)},
        {"muted_ambient_time", whole(samples.MutedAmbienceTime)},
        {"muted_sfx_time", whole(samples.MutedSfxTime)},
        {"muted_music_time", whole(samples.MutedMusicTime)},
        {"headphones_time", whole(samples.HeadphonesTimes)},
        {"game_context", gameContext},
        {"cast_time", whole(samples.CastingTime)},
        {"bluetooth_total_time", whole(samples.BluetoothTotalTime)},
        {"bluetooth_headphones_time", whole(samples.BluetoothHeadphonesTime)},
        {"version", VERSION},
    };
}

}  // namespace

void Analytics::AnnounceGameContextChange(const std::string& newContext) {
    // From "menu" to "level", exchange stores "level" and hands back "menu" as the previous
    // context. Announcing the current context again changes nothing and so triggers no posting.
    if (newContext != s_gameContext) s_previousGameContext = std::exchange(s_gameContext, newContext);
}

void Analytics::Flush(const SessionData& samples, const std::string& gameContext) {
    if (samples.SampleCount <= 0) return;
    if (!PostAnalyticsEvent) return Logger::logger().Info("PostAnalyticsEvent is not set");
    try {
        PostAnalyticsEvent("audio_events", ParametersOf(samples, gameContext));
    } catch (const std::exception&) {
        // A period that cannot be posted is dropped. The player must not be troubled with it.
    }
}

void Analytics::LogEventToConsole(const std::string& eventName, const EventParameters& eventParameters) {
    Logger::logger().Info("Posting event '" + eventName + "'");
    Logger::logger().Info(EventParametersToString(eventParameters));
}

std::string Analytics::EventParametersToString(const EventParameters& parameters) {
    std::string text;
    for (auto& [key, value] : parameters) text += key + ": '" + value + "'\n";
    return text;
}

void Analytics::OnStart() {
    m_warmUp = WARM_UP;
    m_postingCountdown = FIRST_POSTING;
    m_deviceStatus = {};
    m_preferences = {};
    m_session = {};
    // Starting from the current clock keeps the time before the start out of the first update.
    m_lastUpdateTime = AudioOutput::GetMixer().Clock();
    s_gameContext = s_previousGameContext = "menu";
    if (!PostAnalyticsEvent) PostAnalyticsEvent = &LogEventToConsole;
}

void Analytics::OnFrame() {
    double now = AudioOutput::GetMixer().Clock();
    // The difference is taken in double and narrowed afterwards, so a large clock value does not
    // cost precision.
    auto elapsed = static_cast<float>(now - m_lastUpdateTime);
    // Returning before m_lastUpdateTime moves lets short frames add up. With frames of 0.016
    // seconds, the seventh reaches 0.112 and is processed.
    if (elapsed < SHORTEST_UPDATE) return;
    m_lastUpdateTime = now;
    // Warm-up time goes into no total and does not run down the posting countdown, so the first
    // regular posting comes about 60 seconds after the start.
    if (m_warmUp > 0) {
        m_warmUp -= elapsed;
        return;
    }

    // An update lasts at least 0.1 seconds, longer than the pause of 0.0625. One update therefore
    // uses up the pause and the next one samples, which makes it every second update.
    if (m_sampleCountdown > 0)
        m_sampleCountdown -= elapsed;
    else
        SampleVolumes();
    AddTime(elapsed);

    m_postingCountdown -= elapsed;
    if (m_postingCountdown > 0 && s_previousGameContext == s_gameContext) return;
    // When the interval triggers the posting, both contexts are equal, so this is also the current
    // one.
    Flush(m_session, s_previousGameContext);
    m_postingCountdown = POSTING_INTERVAL;
    // The session time carries over and keeps growing from posting to posting, while the other
    // sums cover one period each.
    m_session = {.SessionTime = m_session.SessionTime};
    s_previousGameContext = s_gameContext;
}

void Analytics::SampleVolumes() {
    // The test uses the value before the decrement. From 16, sixteen samples pass without a read,
    // and the seventeenth reads the device again.
    if (m_samplesUntilDeviceStatus-- < 1) SampleDeviceStatus();
    m_preferences = {!Core::IsAmbienceMuted(), !Core::IsMusicMuted(), !Core::IsSfxMuted()};
    m_session.SampleCount += 1;
    // Each sample counts as 100 or 0, so the average is the percentage of samples with the sound
    // on: three of four give 300 / 4 = 75.
    m_session.AvgAmbienceVolumeSum += m_preferences.AmbienceEnabled ? 100 : 0;
    m_session.AvgSfxVolumeSum += m_preferences.SfxEnabled ? 100 : 0;
    m_session.AvgMusicVolumeSum += m_preferences.MusicEnabled ? 100 : 0;
    m_session.AvgDeviceMediaVolumeSum += static_cast<float>(m_deviceStatus.MediaVolume);
    m_sampleCountdown = SAMPLE_PAUSE;
}

void Analytics::SampleDeviceStatus() {
    // The countdown is set before the read, so a read that throws also waits its full turn. The
    // last good status stays in use meanwhile.
    m_samplesUntilDeviceStatus = SAMPLES_BETWEEN_DEVICE_READS;
    try {
        m_deviceStatus = Device->GetDeviceStatus();
    } catch (const std::exception& error) { Logger::logger().Error(error.what()); }
}

// The conditions overlap, so one update can add its seconds to several sums, and these do not add
// up to the session time.
void Analytics::AddTime(float seconds) {
    const std::pair<float*, bool> sums[] = {
        {&m_session.SessionTime, true},
        {&m_session.AudioMeasuredTime, true},
        {&m_session.MutedHardwareTime, m_deviceStatus.HardwareMuted},
        {&m_session.AudioActiveTime, m_deviceStatus.AudioEnabled() && m_preferences.AudioEnabled()},
        {&m_session.HeadphonesTimes, m_deviceStatus.HeadphonesOn()},
        {&m_session.CastingTime, m_deviceStatus.CastingOn},
        {&m_session.BluetoothHeadphonesTime, m_deviceStatus.BluetoothHeadphonesOn},
        {&m_session.BluetoothTotalTime, m_deviceStatus.BluetoothAudioOn()},
        {&m_session.MutedAmbienceTime, !m_preferences.AmbienceEnabled},
        {&m_session.MutedMusicTime, !m_preferences.MusicEnabled},
        {&m_session.MutedSfxTime, !m_preferences.SfxEnabled},
    };
    for (auto [sum, applies] : sums)
        if (applies) *sum += seconds;
}

}  // namespace game::audio
