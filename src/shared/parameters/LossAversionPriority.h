// The configured order of the live events and of the states that warn a player of a loss: the most important first.
#pragma once
#include "framework/runtime/Config.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::records {

struct LossAversionPriorityData {
    std::string stateName;  // The name of an EventType or a LossAversionState.

    void Describe(Fields& f) { f("stateName", stateName); }

    const std::string& GetName() const { return stateName; }
};

struct LossAversionPriorityConfigData : runtime::IConfigurable, contracts::ILossAversionConfigData {
    std::string ID;
    std::vector<records::LossAversionPriorityData> LossAversionPriorityData;

    void Describe(Fields& f) { f("ID", ID)("LossAversionPriorityData", LossAversionPriorityData); }

    void SetID(const std::string& newID) override { ID = newID; }

    int GetPriorityForEvent(const std::string& eventType) const;  // -1: not listed

    int GetPriorityForEvent(EventType eventType) const { return GetPriorityForEvent(ToString(eventType)); }
};

class LossAversionPriorityConfig : public runtime::ConfigContainerBase<LossAversionPriorityConfigData>,
                                   public contracts::ILossAversionPriority {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    int GetPriorityForEvent(EventType eventType) override;  // Without any list, all have 0.
    std::vector<std::string> GetEventPriorityList() override;
};

}  // namespace game::records
