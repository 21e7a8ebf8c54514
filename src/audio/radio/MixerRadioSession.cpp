/*
 * Moves the mixer between snapshots on request and remembers the way back. RunSnapshotAction
 * receives each packet and either undoes the last step, files the packet for later or starts
 * Transition. The last entry of m_snapshotHistory is the current snapshot, while
 * m_currentSnapshotNode holds a packet whose delay is still running and which is not in the
 * history yet. Both must be considered when finding out what is on top.
 */
#include "audio/radio/MixerRadioSession.h"

#include "audio/log/Logger.h"
#include "engine/core/Game.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/MixerSetup.h"

namespace game::audio {

void MixerRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("Mixer", Mixer)("DefaultSnapshotRadioPacket", DefaultSnapshotRadioPacket);
}

Ref<IRadioSession> MixerRadioModule::InstantiateSession() {
    return New<MixerRadioSession>(Ref<MixerRadioModule>(this));
}

void MixerRadioSession::Connect() {
    Bind<SnapshotRadioPacket>(this, &MixerRadioSession::RunSnapshotAction);
    auto& first = Mod()->DefaultSnapshotRadioPacket;
    if (!first) return LogWarning("Default SnapshotRadioPacket is missing it's TargetSnapshot");
    m_snapshotHistory.push_back(first);
    Logger::logger().Info("Initialize: Success. m_snapshotHistory has [" + std::to_string(m_snapshotHistory.size()) +
                          "] items");
    // The mixer outlives a session. After a new login it may still be in the snapshot of a popup that is gone.
    if (TryFindSnapshotFromAction(first->TargetSnapshot))
        AudioOutput::SetSnapshot(first->TargetSnapshot, /*seconds=*/0);
}

// Stops only a transition that still waits; the mixer stays in its present snapshot.
void MixerRadioSession::Disconnect() { CancelTransition(); }

Ref<SnapshotRadioPacket> MixerRadioSession::CurrentSnapshot() const {
    return m_snapshotHistory.empty() ? nullptr : m_snapshotHistory.back();
}

Ref<SnapshotRadioPacket> MixerRadioSession::PreviousSnapshot() const {
    return m_snapshotHistory.size() < 2 ? nullptr : m_snapshotHistory[m_snapshotHistory.size() - 2];
}

bool MixerRadioSession::IsSnapshotSameAsCurrent(const std::string& name) const {
    auto current = CurrentSnapshot();
    return current && current->TargetSnapshot == name;
}

void MixerRadioSession::RunSnapshotAction(const Ref<SnapshotRadioPacket>& packet) {
    Logger::logger().Info("AudioMixerSystem.RunSnapshotAction => Attempting to process " + packet->TargetSnapshot);
    // An empty target is the request to undo.
    if (packet->TargetSnapshot.empty()) return UndoTransition(packet->TransitionTime);
    auto top = m_currentSnapshotNode ? m_currentSnapshotNode : CurrentSnapshot();
    // Equal priority replaces. Against a top of priority 5, a packet with 3 is kept for later and
    // one with 5 starts its transition.
    if (top && top->TransitionPriority > packet->TransitionPriority) return KeepForLater(packet);
    CancelTransition();
    m_coTransitionTask = StartRoutine(Transition(packet));
}

// Takes the packet by value, so that the routine holds its own reference during the delay.
Routine MixerRadioSession::Transition(Ref<SnapshotRadioPacket> packet) {
    m_currentSnapshotNode = packet;
    co_await Seconds(packet->TransitionDelay);
    // Cleared before the lookup, because a packet left here after a failure would make the next
    // undo cancel it instead of stepping back.
    m_currentSnapshotNode = nullptr;
    if (!packet || !TryFindSnapshotFromAction(packet->TargetSnapshot)) co_return;
    AudioOutput::SetSnapshot(packet->TargetSnapshot, packet->TransitionTime);
    Remember(packet, m_snapshotHistory.end());
}

// The undo that ends the more important snapshot then leads to this one.
void MixerRadioSession::KeepForLater(const Ref<SnapshotRadioPacket>& packet) {
    if (!TryFindSnapshotFromAction(packet->TargetSnapshot)) return;
    bool isTopInHistory = !m_currentSnapshotNode;
    // With history A, B and B on top, a less important C goes in before B, giving A, C, B. If B
    // still waits, the history is only A; C goes to the end, and B follows when its delay is over.
    // Without a waiting packet the top came from the history, so there is an entry to step back
    // over.
    Remember(packet, m_snapshotHistory.end() - (isTopInHistory ? 1 : 0));
}

void MixerRadioSession::Remember(const Ref<SnapshotRadioPacket>& packet, History::const_iterator place) {
    m_snapshotHistory.insert(place, packet);
    // The oldest entry makes way. The insertion may have invalidated place, so it must not be used
    // from here on.
    if (m_snapshotHistory.size() > MAX_HISTORY_ENTRIES) m_snapshotHistory.erase(m_snapshotHistory.begin());
}

void MixerRadioSession::CancelTransition() {
    StopRoutine(m_coTransitionTask);
    m_currentSnapshotNode = nullptr;
}

void MixerRadioSession::UndoTransition(std::optional<float> transitionTime) {
    // A transition that still waits is the last step, and it has not reached the history yet.
    if (m_currentSnapshotNode) return CancelTransition();
    // The last remaining entry is never removed, so there is always a snapshot to return to.
    if (m_snapshotHistory.size() < 2) return;
    m_snapshotHistory.pop_back();
    auto target = CurrentSnapshot();
    if (!target) return LogWarning("UndoTransition: Could not find previous: SnapshotRadioPacket");
    if (!TryFindSnapshotFromAction(target->TargetSnapshot))
        return LogError("UndoTransition: Could not find snapshot with name: " + target->TargetSnapshot);
    // The time given with the undo wins, even when it is 0; otherwise the target's own time
    // applies.
    AudioOutput::SetSnapshot(target->TargetSnapshot, transitionTime.value_or(target->TransitionTime));
}

bool MixerRadioSession::TryFindSnapshotFromAction(const std::string& name) const {
    if (Mod()->Mixer && Mod()->Mixer->snapshots.contains(name)) return true;
    LogWarning("TryFindSnapshotFromAction Failed to get a snapshot called: " + name);
    return false;
}

CONFIG_ASSET(MixerRadioModule);

}  // namespace game::audio
