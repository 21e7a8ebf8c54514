/*
 * Tracks the state of each bank and hands out the clips of the loaded ones. Loading and unloading
 * do not set their results directly: they queue state changes, which UpdateSoundBankStates applies
 * in order to m_banks and m_loadedAudioContent and then logs. GetBankState empties that queue
 * before it answers, so callers see the latest state. A request for a clip enters through
 * GetAudioHandle, which asks the hierarchy for the bank, loads it if needed and keeps one handle
 * for each clip key. Update drops idle handles and, where enabled, idle banks, so it has to be
 * called regularly.
 */
#include "audio/banks/SoundBankManager.h"

#include <fmt/format.h>

#include "audio/banks/AudioBundle.h"
#include "audio/log/Logger.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"
#include "audio/player/AudioPlayer.h"

namespace game::audio {

CONFIG_ASSET(SoundBank);

namespace {

using State = SoundBankState;

void LogBank(LogLevel level, InfoType type, const std::string& bankName) {
    // Checked first, so that no LogInfo or LogSource is built for a message nobody will see.
    if (!Logger::logger().ShouldLog(level)) return;
    LogInfo info{.Type = type, .SoundBankName = bankName, .Description = bankName};
    Logger::logger().Log(level, "", &info, LogSource().Name());
}

void LogStateChange(State state, const std::string& bankName) {
    struct Report {
        State state;
        LogLevel level;
        InfoType type;
    };

    // A state can have two rows, a detailed one for Debug and a general one for Info, and both are
    // logged. A state without a row, such as LocalLoading, passes silently.
    constexpr Report REPORTS[] = {
        {State::LocalLoaded, LogLevel::Debug, InfoType::LocalSoundBankLoaded},
        {State::LocalLoaded, LogLevel::Info, InfoType::SoundBankLoaded},
        {State::RemoteLoaded, LogLevel::Debug, InfoType::RemoteSoundBankLoaded},
        {State::RemoteLoaded, LogLevel::Info, InfoType::SoundBankLoaded},
        {State::LocalUnloaded, LogLevel::Debug, InfoType::LocalSoundBankUnloaded},
        {State::LocalUnloaded, LogLevel::Info, InfoType::SoundBankUnloaded},
        {State::RemoteUnloaded, LogLevel::Debug, InfoType::RemoteSoundBankUnloaded},
        {State::RemoteUnloaded, LogLevel::Info, InfoType::SoundBankUnloaded},
        {State::DownloadingFailed, LogLevel::Error, InfoType::SoundBankDownloadingFailed},
        {State::SoundBankNotFound, LogLevel::Error, InfoType::SoundBankNotFound},
    };
    for (auto& report : REPORTS)
        if (report.state == state) LogBank(report.level, report.type, bankName);
}

}  // namespace

Ref<SoundBankManager> SoundBankManager::Instance() { return AudioManager::ActiveAudioPlayer()->GetSoundBankManager(); }

// Not const, because it applies pending changes first. Asking for an unknown name creates no
// entry.
State SoundBankManager::GetBankState(const std::string& bankName) {
    UpdateSoundBankStates();
    auto found = m_banks.find(bankName);
    return found == m_banks.end() ? State::Unknown : found->second.state;
}

int SoundBankManager::GetBankReferenceCount(const std::string& bankName) const {
    return static_cast<int>(
        std::ranges::count_if(m_audioHandles, [&](auto& entry) { return entry.second->SoundBankName == bankName; }));
}

State SoundBankManager::LoadSoundBank(const std::string& bankName, SoundBankLoading loadingMode) {
    if (bankName.empty()) {
        LogBank(LogLevel::Error, InfoType::SoundBankNotFound, bankName);
        return State::SoundBankNotFound;
    }
    State state = GetBankState(bankName);
    // A second request during a load just gets the current state, so a bank is not read twice at
    // the same time.
    if (IsInProgress(state) || IsLoaded(state)) {
        LogBank(LogLevel::Debug, IsLoaded(state) ? InfoType::SoundBankAlreadyLoaded : InfoType::SoundBankAlreadyLoading,
                bankName);
        return state;
    }
    // Set before the task starts, so that the bank already counts as in progress.
    m_banks[bankName].state = State::Searching;
    KeepActive(bankName);
    LoadBankTask(bankName, loadingMode).Forget();
    // Applies what the task has queued so far. A load that did not have to wait is thus reported
    // as finished right here.
    return GetBankState(bankName);
}

// A bank file only lists its clips, so an asynchronous load just leaves the reading to the next frame.
Task<> SoundBankManager::LoadBankTask(std::string bankName, SoundBankLoading loadingMode) {
    // The name is taken by value because the task can outlive the caller's string when it waits
    // for the next frame.
    m_asyncSoundBankStateChanges.push_back({bankName, State::LocalLoading, {}});
    // A registered bundle takes precedence over a bank file of the same name, and it is served
    // without waiting, even in asynchronous mode.
    if (auto bundle = TryGetAudioBundle(bankName)) {
        m_asyncSoundBankStateChanges.push_back({bankName, State::LocalLoaded, bundle->AudioContents});
        co_return;
    }
    if (loadingMode == SoundBankLoading::Asynchronous) {
        co_await NextFrame();
        if (!IsInProgress(GetBankState(bankName))) co_return;  // It was unloaded in the meantime.
    }
    if (auto bank = Assets::TryGet<SoundBank>(SoundBank::ADDRESSABLE_SOUND_BANK_PREFIX + bankName))
        m_asyncSoundBankStateChanges.push_back({bankName, State::LocalLoaded, bank->AudioContents});
    else
        m_asyncSoundBankStateChanges.push_back({bankName, State::SoundBankNotFound, {}});
}

Task<bool> SoundBankManager::LoadSoundBankAsync(std::string bankName) {
    State state = LoadSoundBank(bankName, SoundBankLoading::Asynchronous);
    for (; IsInProgress(state); state = GetBankState(bankName)) co_await NextFrame();
    // Unknown counts as a failure because UnloadSoundBank leaves that state when it interrupts a
    // load.
    bool hasFailed = state == State::Unknown || state == State::DownloadingFailed || state == State::SoundBankNotFound;
    co_return !hasFailed;
}

void SoundBankManager::UpdateSoundBankStates() {
    while (!m_asyncSoundBankStateChanges.empty()) {
        // The change leaves the queue before it is applied, so the code below never sees it as
        // still pending.
        auto change = std::move(m_asyncSoundBankStateChanges.front());
        m_asyncSoundBankStateChanges.pop_front();
        m_banks[change.SoundBankName].state = change.NewState;
        if (IsLoaded(change.NewState)) UpdateLoadedSoundBank(change);
        LogStateChange(change.NewState, change.SoundBankName);
    }
}

void SoundBankManager::UpdateLoadedSoundBank(const SoundBankStateChange& change) {
    // The idle time starts again when the load completes, so a slow load does not use up the
    // bank's timeout.
    KeepActive(change.SoundBankName);
    ForgetContentOfHandles();
    for (auto& content : change.AudioContents) {
        if (!content) continue;
        // The entry records which bank it came from, since UnloadSoundBank picks clips by this
        // name. If two banks share a key, the one loaded last takes its place in the table.
        content->LoadedSoundBankName = change.SoundBankName;
        m_loadedAudioContent[content->AudioClipKey()] = content;
    }
}

void SoundBankManager::UnloadSoundBank(const std::string& bankName) {
    // Reading the state also applies pending changes, so clips that are just arriving are in the
    // table before it is searched.
    State state = GetBankState(bankName);
    ForgetContentOfHandles();
    std::erase_if(m_loadedAudioContent, [&](auto& entry) {
        if (entry.second->LoadedSoundBankName != bankName) return false;
        entry.second->ReleaseAudioClip();
        return true;
    });
    // The handles go even while ReferenceCount is above zero. Whoever still holds one finds its
    // Content null, as it was cleared above.
    std::erase_if(m_audioHandles, [&](auto& entry) { return entry.second->SoundBankName == bankName; });
    LogBank(LogLevel::Info, InfoType::SoundBankUnloading, bankName);
    State unloaded = state == State::LocalLoaded ? State::LocalUnloaded : State::RemoteUnloaded;
    // A bank that was still loading becomes Unknown instead of unloaded. LoadBankTask sees this
    // after its wait and stops.
    m_asyncSoundBankStateChanges.push_back({bankName, IsLoaded(state) ? unloaded : State::Unknown, {}});
    UpdateSoundBankStates();
}

// A bank that comes or goes may replace or remove a clip whose handle belongs to another bank.
void SoundBankManager::ForgetContentOfHandles() {
    for (auto& [key, handle] : m_audioHandles) handle->Content = nullptr;
}

// Creates an entry in the state Unknown if the name is new.
void SoundBankManager::KeepActive(const std::string& bankName) { m_banks[bankName].timeoutStarted = Clock::Now(); }

void SoundBankManager::RegisterAudioBundle(const std::string& bankName, const Ref<AudioBundle>& audioBundle) {
    // A newer version of a bundle has the same bank name, and must not play the clips of the older one.
    if (IsSoundBankLoaded(bankName) && TryGetAudioBundle(bankName) != audioBundle) UnloadSoundBank(bankName);
    // Registering loads nothing; LoadBankTask finds the bundle under this name when a clip is
    // needed. UnloadSoundBank keeps the reference, so the bank can be loaded again from the same
    // bundle.
    m_banks[bankName].bundle = audioBundle;
    Logger::logger().Info(fmt::format("AudioBundle {} registered with {} AudioClips as {} in SoundBankManager.",
                                      audioBundle->Path(), audioBundle->AudioContents.size(), bankName));
}

Ref<AudioBundle> SoundBankManager::TryGetAudioBundle(const std::string& bankName) const {
    auto found = m_banks.find(bankName);
    return found == m_banks.end() ? nullptr : found->second.bundle;
}

Ref<AudioClipHandle> SoundBankManager::GetAudioHandle(const std::string& audioClipKey, const Hierarchy& hierarchy) {
    if (auto found = m_audioHandles.find(audioClipKey); found != m_audioHandles.end()) {
        auto& handle = found->second;
        // ForgetContentOfHandles may have cleared the content, so it is looked up again. If it is
        // gone, the code below loads the bank and puts a new handle in place of this one.
        if (!handle->Content) handle->Content = GetAudioContent(audioClipKey);
        handle->KeepActive();
        if (handle->Content) return handle;
    }
    bool hasContent = m_loadedAudioContent.contains(audioClipKey);
    auto bankName = hierarchy.GetAudioContentSoundBankName(audioClipKey);
    // Another bank with the same key may have replaced the content and then taken it away.
    if (!hasContent && IsSoundBankLoaded(bankName)) m_banks[bankName].state = State::Unknown;
    // LoadBankTask waits a frame only in asynchronous mode, so with this mode the clip can be
    // available in the same call. An empty bank name ends as SoundBankNotFound and leads to the
    // error below.
    if (IsLoaded(LoadSoundBank(bankName, SoundBankLoading::WaitIfLocal))) {
        auto handle = m_audioHandles[audioClipKey] = New<AudioClipHandle>(audioClipKey, bankName);
        handle->Content = GetAudioContent(audioClipKey);
        return handle;
    }
    Logger::logger().Error({.Type = InfoType::NoSoundBankForAudioClip, .AudioClipKey = audioClipKey});
    return nullptr;
}

Ref<AudioContent> SoundBankManager::GetAudioContent(const std::string& audioClipKey) const {
    auto found = m_loadedAudioContent.find(audioClipKey);
    return found == m_loadedAudioContent.end() ? nullptr : found->second;
}

void SoundBankManager::Update() {
    if (LocalBankAutoUnload || RemoteBankAutoUnload) UnloadUnusedBanksAfterTimeout();
    if (Clock::Now() <= m_nextInactiveAudioHandleCheck) return;
    // Handles are checked once per lifetime, not every frame. With the default of 5 seconds, an
    // idle handle therefore goes between about 5 and 10 seconds after its last use.
    m_nextInactiveAudioHandleCheck = Clock::Now() + AudioHandleInactiveLifetime;
    RemoveInactiveAudioHandles();
}

void SoundBankManager::UnloadUnusedBanksAfterTimeout() {
    UpdateSoundBankStates();
    // A bank with a handle left is not idle, so its timeout runs from the removal of its last
    // handle. With the defaults of 5 and 20 seconds, a local bank with auto unload goes roughly 25
    // to 30 seconds after its last use.
    for (auto& [key, handle] : m_audioHandles) KeepActive(handle->SoundBankName);
    // UnloadSoundBank writes to m_banks during this loop. It does not erase entries, and std::map
    // keeps its iterators valid on insertion.
    for (auto& [name, bank] : m_banks) {
        double idle = Clock::Now() - bank.timeoutStarted;
        if ((bank.state == State::LocalLoaded && LocalBankAutoUnload && idle > LocalBankAutoUnloadingSeconds) ||
            (bank.state == State::RemoteLoaded && RemoteBankAutoUnload && idle > RemoteBankAutoUnloadingSeconds))
            UnloadSoundBank(name);
    }
}

void SoundBankManager::RemoveInactiveAudioHandles() {
    double activeSince = Clock::Now() - AudioHandleInactiveLifetime;
    std::erase_if(m_audioHandles, [&](auto& entry) {
        // A handle in use stays however long its clip plays, since both conditions must hold.
        return entry.second->ReferenceCount < 1 && entry.second->LastTimeActive <= activeSince;
    });
}

}  // namespace game::audio
