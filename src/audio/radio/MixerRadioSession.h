// MixerRadioSession: moves the mixer between its snapshots, and remembers the last ones so that it can go back.
#pragma once
#include "audio/radio/RadioSession.h"
#include "audio/radio/SnapshotRadioPacket.h"

namespace game {
class MixerSetup;
}

namespace game::audio {

class MixerRadioModule : public RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<IRadioSession> InstantiateSession() override;

    Ref<MixerSetup> Mixer;
    Ref<SnapshotRadioPacket> DefaultSnapshotRadioPacket;  // The first entry of the history.
};

class MixerRadioSession : public RadioSession<MixerRadioModule> {
public:
    static constexpr std::size_t MAX_HISTORY_ENTRIES = 8;

    using RadioSession::RadioSession;
    Ref<SnapshotRadioPacket> CurrentSnapshot() const;
    Ref<SnapshotRadioPacket> PreviousSnapshot() const;
    bool IsSnapshotSameAsCurrent(const std::string& name) const;
    // Without a time, the move takes the transition time of the snapshot that it returns to.
    void UndoTransition(std::optional<float> transitionTime = {});

private:
    using History = std::vector<Ref<SnapshotRadioPacket>>;

    void Connect() override;
    void Disconnect() override;
    void RunSnapshotAction(const Ref<SnapshotRadioPacket>& packet);
    void KeepForLater(const Ref<SnapshotRadioPacket>& packet);
    void Remember(const Ref<SnapshotRadioPacket>& packet, History::const_iterator place);
    Routine Transition(Ref<SnapshotRadioPacket> packet);
    void CancelTransition();
    bool TryFindSnapshotFromAction(const std::string& name) const;

    History m_snapshotHistory;  // The last entry is the current snapshot.
    RoutineHandle m_coTransitionTask;
    Ref<SnapshotRadioPacket> m_currentSnapshotNode;  // The packet that waits for its delay.
};

}  // namespace game::audio
