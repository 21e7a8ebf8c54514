// Information: a summary of the audio log, with one record for each type of entry.
#pragma once
#include "audio/log/LogInfo.h"
#include "engine/core/OrderedMap.h"

namespace game::audio {

struct Record {  // All of its lists are in order of first appearance.
    InfoType Type = InfoType::GenericInfo;
    LogLevel Level = LogLevel::Debug;  // The level of the most recent entry.
    std::vector<Ref<AudioNode>> AffectedAudioNodes;
    std::vector<std::pair<Ref<NodeAction>, int>> AffectedNodeActions;
    OrderedMap<std::string, int> AffectedAudioEvents, AffectedAudioClipKeys;
    std::vector<std::string> RealtimeParameterNames, SoundBankNames;
    double Sum = 0;
    int Count = 0;
};

class Information {
public:
    static const Record& GetRecord(InfoType type);
    static double LastModifiedTime();  // The time stamp of the last entry that was stored.
    static void StoreInformation(const LogInfo& info);
};

}  // namespace game::audio
