// What a live event implements to fill its screen of the loss-aversion flow.
#pragma once
#include "shared/contracts/ILossAversion.h"

namespace game::contracts {

// The flow handler finds the panels among the children of its popup.
class ILossAversionPanel {
public:
    struct Flow {
        Ref<IPlayerStatistics> playerStats;
        Ref<std::vector<std::string>> eventsShown;  // A panel adds the event configurations that it presents.
        std::string preferredEvent;                 // If it is not empty, the panel presents this configuration.
    };

    virtual ~ILossAversionPanel() = default;
    virtual records::LossAversionState State() const = 0;
    virtual void Setup(const Flow& flow) = 0;
    virtual std::string ShownEventConfiguration() const = 0;  // It is empty if the panel shows no event.
};

}  // namespace game::contracts
