/*
 * Condenses typed log entries into one record for each InfoType. StoreInformation updates the
 * record under s_lock, and GetRecord hands out a reference to it.
 */
#include "audio/log/Information.h"

#include <mutex>

namespace game::audio {
namespace {

std::mutex s_lock;
std::map<InfoType, Record> s_records;
double s_lastModifiedTime = 0;

STATIC_RESET(ForgetInformation) {
    s_records.clear();
    s_lastModifiedTime = 0;
}

// The caller must hold s_lock. An unseen type gets an empty record with a count of 0. References
// stay valid as other types are added, because a map does not move its elements.
Record& RecordOf(InfoType type) {
    auto& record = s_records[type];
    record.Type = type;
    return record;
}

template <class T> void AddOnce(std::vector<T>& list, const T& item) {
    if (std::find(list.begin(), list.end(), item) == list.end()) list.push_back(item);
}

void CountAction(Record& record, const Ref<NodeAction>& action) {
    for (auto& [known, count] : record.AffectedNodeActions)
        if (known == action) return void(++count);
    record.AffectedNodeActions.emplace_back(action, 1);
}

}  // namespace

const Record& Information::GetRecord(InfoType type) {
    std::lock_guard lock(s_lock);
    return RecordOf(type);
}

double Information::LastModifiedTime() { return s_lastModifiedTime; }

void Information::StoreInformation(const LogInfo& info) {
    auto entry = info.ForStorage(info.Level);
    std::lock_guard lock(s_lock);
    auto& record = RecordOf(entry.Type);
    record.Level = entry.Level;
    if (entry.Node) AddOnce(record.AffectedAudioNodes, entry.Node);
    if (entry.Action) CountAction(record, entry.Action);
    if (entry.AudioEventName) ++record.AffectedAudioEvents[*entry.AudioEventName];
    if (entry.AudioClipKey) ++record.AffectedAudioClipKeys[*entry.AudioClipKey];
    if (entry.RealtimeParameterName) AddOnce(record.RealtimeParameterNames, *entry.RealtimeParameterName);
    if (entry.SoundBankName) AddOnce(record.SoundBankNames, *entry.SoundBankName);
    ++record.Count;
    // An entry without a number adds 0 but still counts: 2, none and 4 give a sum of 6 and a count
    // of 3.
    record.Sum += entry.GetNumericalValue();
    s_lastModifiedTime = entry.Timestamp;
}

}  // namespace game::audio
