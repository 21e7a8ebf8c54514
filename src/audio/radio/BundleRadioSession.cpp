/*
 * Waits over several frames for the master bundle and then loads the other bundles in one pass.
 * Connect checks the settings and sets m_isWaiting; from then on LateTick adds up the time and
 * calls TryLoadAllBundleDependencies until it succeeds or the time runs out. Each failed attempt
 * leaves its reason in m_lastDeferReason, which the timeout message reports.
 */
#include "audio/radio/BundleRadioSession.h"

#include <cstdio>

#include "audio/banks/AudioBundle.h"
#include "audio/log/Logger.h"
#include "audio/player/AudioManager.h"
#include "engine/core/Game.h"

namespace game::audio {

// With a DeferTimeout of 0 the session still waits 0.1 seconds instead of giving up after the
// first failed attempt.
static constexpr float SHORTEST_TIMEOUT = 0.1f;

void BundleRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("SpawnAndPersistAudioManager", SpawnAndPersistAudioManager)("MasterBundle", MasterBundle);
    f("DeferTimeout", DeferTimeout)("RuntimeBundleDependencies", RuntimeBundleDependencies);
}

Ref<IRadioSession> BundleRadioModule::InstantiateSession() {
    return New<BundleRadioSession>(Ref<BundleRadioModule>(this));
}

void BundleRadioSession::Connect() {
    if (!Mod()->MasterBundle) return LogError("Connect: Master AudioBundle is null");
    if (Mod()->SpawnAndPersistAudioManager) AudioManager::ActiveAudioPlayer();
    Logger::logger().Info("Connect: Started loading audio-bundle dependencies");
    // A missing MasterBundle returns before this line, so LateTick then stays idle.
    m_isWaiting = true;
}

void BundleRadioSession::LateTick() {
    if (!m_isWaiting) return;
    m_elapsed += Time::Delta();
    // The attempt comes before the timeout test. If one long frame takes m_elapsed from 0.2 to 0.5
    // with a timeout of 0.3, a master bundle that is ready by then still counts.
    if (TryLoadAllBundleDependencies()) {
        m_isWaiting = false;
        char seconds[32];
        std::snprintf(seconds, sizeof seconds, "%.3f", static_cast<double>(m_elapsed));
        Logger::logger().Info(std::string("LateTick: MasterBundle ready after ") + seconds + "s");
    } else if (m_elapsed >= std::max(Mod()->DeferTimeout, SHORTEST_TIMEOUT)) {
        m_isWaiting = false;
        LogError("LateTick: Timeout after " + ToJson(Mod()->DeferTimeout) + "s. Last reason: " + m_lastDeferReason);
    }
}

// False means try again next frame. True means that the master bundle was there and the list has
// been worked through; a dependency that fails is logged and not retried.
bool BundleRadioSession::TryLoadAllBundleDependencies() {
    if (!AudioManager::IsInitialized()) {
        m_lastDeferReason = "AudioManager was not initialized";
        return false;
    }
    if (!AudioManager::IsAudioBundleLoaded(Mod()->MasterBundle)) {
        m_lastDeferReason = "MasterBundle '" + Mod()->MasterBundle->Path() + "' was not loaded";
        return false;
    }
    auto& bundles = Mod()->RuntimeBundleDependencies;
    for (auto bundle = bundles.begin(); bundle != bundles.end(); ++bundle) {
        if (!*bundle)
            LogWarning("TryLoadAllBundleDependencies: Null bundle reference in RuntimeBundleDependencies at index " +
                       std::to_string(bundle - bundles.begin()));
        else if (std::find(bundles.begin(), bundle, *bundle) != bundle)
            LogWarning("TryLoadAllBundleDependencies: There is more than one bundle of same type " + (*bundle)->Path() +
                       ". Only reference unique objects");
        else
            LoadDependency(*bundle);
    }
    Logger::logger().Info("TryLoadAllBundleDependencies: Finished loading all bundle dependencies");
    return true;
}

void BundleRadioSession::LoadDependency(const Ref<AudioBundle>& bundle) {
    if (AudioManager::IsAudioBundleLoaded(bundle))
        return LogWarning("TryLoadAllBundleDependencies: Bundle was already loaded " + bundle->Path());
    AudioManager::LoadAudioBundle(bundle);
    // The outcome of the load is read by asking again.
    if (AudioManager::IsAudioBundleLoaded(bundle))
        Logger::logger().Info("TryLoadAllBundleDependencies: Loaded " + bundle->Path());
    else
        LogError("TryLoadAllBundleDependencies: Bundle failed to load " + bundle->Path());
}

CONFIG_ASSET(BundleRadioModule);

}  // namespace game::audio
