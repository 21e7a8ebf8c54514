/*
 * Enabling requests the listed banks first, then the banks of each used event, and every frame
 * renews all that was requested. The list of requests links the two steps.
 */
#include "audio/scene/AudioContext.h"

#include "audio/Core.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/log/Logger.h"

namespace game::audio {

COMPONENT(AudioContext);

void AudioContext::Request(const std::string& bankName) {
    Core::LoadSoundBank(bankName, SoundBankLoading::WaitIfLocal);
    m_requestedSoundBanks.push_back(bankName);
}

void AudioContext::OnEnabled() {
    // Each enabling starts the list afresh, so that it does not grow when the component is enabled
    // again.
    m_requestedSoundBanks.clear();
    for (auto& bankName : SoundBanksToLoad) Request(bankName);
    for (auto& eventName : UsedAudioEvents) {
        auto bankNames = Core::GetSoundBankNamesForEvent(eventName);
        if (bankNames.empty())
            Logger::logger().Warning({.Type = InfoType::NoSoundBanksForAudioEvent, .AudioEventName = eventName});
        // A bank that the list or an earlier event already requested is skipped here.
        for (auto& bankName : bankNames)
            if (!std::ranges::count(m_requestedSoundBanks, bankName)) Request(bankName);
    }
}

void AudioContext::OnFrame() {
    for (auto& bankName : m_requestedSoundBanks) SoundBankManager::Instance()->KeepActive(bankName);
}

}  // namespace game::audio
